#pragma once

#include "core/tables/recognition/frames/line_index.h"

#include <optional>

/// Rebuilds title blocks and inner borders that no closed rectangle shows from the loose lines that draw them. The
/// sizes of sheets and the widths of their margins are fixed ones.
class WfTitleBlockSearch {
public:
    struct Found {
        OdGeExtents2d titleBlock;
        std::optional<OdGeExtents2d> innerBorder;
    };

    WfTitleBlockSearch(const WfFrameLineIndex& lines, double tolerance) : m_lines(lines), m_tolerance(tolerance) {}

    /// In a sheet that holds labels in one place: to the right, or across the bottom.
    std::optional<Found> splitTitleBlock(const OdGeExtents2d& sheet, const OdGeExtents2d& labels) const;
    /// Around a title block in the right half of a sheet.
    std::optional<OdGeExtents2d> innerBorderFromCorner(const OdGeExtents2d& titleBlock,
                                                       const OdGeExtents2d& sheet) const;
    /// In a right corner of an inner border.
    std::optional<OdGeExtents2d> titleBlockInCorner(const OdGeExtents2d& innerBorder) const;

private:
    using Line = const WfTableLine*;
    using End = WfFrameLineIndex::End;
    struct BorderLines {
        Line left, right, bottom;
        OdGeExtents2d rect() const;
    };

    std::optional<Found> upperRightTitleBlock(const OdGeExtents2d& sheet, const OdGeExtents2d& labels) const;
    std::optional<Found> bottomStripTitleBlock(const OdGeExtents2d& sheet, const OdGeExtents2d& labels) const;
    std::optional<Found> lowerRightTitleBlock(const OdGeExtents2d& sheet, const OdGeExtents2d& labels) const;
    std::optional<BorderLines> innerBorderLines(const OdGeExtents2d& sheet) const;
    std::optional<BorderLines> innerBorderWithLeft(Line left, const OdGeExtents2d& sheet,
                                                   const std::vector<Line>& standing) const;
    /// The one level line that begins at a point.
    Line lineFrom(const OdGePoint2d& point) const;

    const WfFrameLineIndex& m_lines;
    double m_tolerance;
};
