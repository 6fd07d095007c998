#pragma once

#include "core/tables/recognition/records.h"

#include <optional>

/// What frame recognition finds of a drawing sheet.
struct WfFrameBorder {
    OdGeExtents2d frameRect;
    OdGeExtents2d innerRect;                 ///< Around the drawing's content; may be the same.
    std::optional<OdGeExtents2d> cornerRect; ///< The title block.
    double cornerHalfWidth = 0;              ///< Of the line around it.
    std::vector<OdGeExtents2d> subRects;     ///< Closed rectangles in it.
};

/// Lines that hang together, and the texts on them: what one table is made from.
struct WfTableRegion {
    OdGeExtents2d rect;
    WfTableLines lines;
    WfTableTexts texts;
    std::vector<OdGePoint2d> outline; ///< Only where its rectangle would claim the texts of another one.
};

/// A drawing sheet on its way through the stages. Each takes from the lists what it has dealt with.
struct WfTableFrame : WfFrameBorder {
    WfTableLines lines;
    WfTableTexts texts;
    std::vector<WfTableArc> arcs;
    WfTableLines arrowheads;

    std::optional<OdGeExtents2d> cornerArea;
    WfTableLines cornerLines;
    WfTableTexts cornerTexts;

    int index = 0;
    std::vector<WfTableRegion> regions; ///< In reading order, as are the tables.
    std::vector<WfTableData> tables;
    WfTableData cornerTable; ///< Without cells when the sheet has no name.
    WfTableTexts notes;
};
