#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/records/objects.h"

/// The viewport entities of a paper space in storage order; the first is the overall one, which stands for the sheet.
OdDbObjectIdArray viewportsOfBlock(OdDbObjectId block);
/// For a reader: makes a viewport of a block the overall one.
void putFirstOfViewports(BlockRecordData& block, OdDbObjectId viewport);
/// One for a layout that has none.
ViewportData overallViewport(const OdGePoint2d& limitsMin, const OdGePoint2d& limitsMax);
/// The records named "*Active", the current one first.
OdDbObjectIdArray activeViewportRecords(const OdDbDatabase& database);

/// PSLTSCALE of a paper layout. The header repeats that of the current paper space; where it doesn't, it was set by a
/// program that knows no other, and holds for all.
bool scalesLinetypesToPaper(OdDbObjectId layout);

class OdDbPlotSettings : public OdDbObject {
    OD_DB_CLASS(OdDbPlotSettings, OdDbObject, "AcDbPlotSettings", PlotSettingsData);

    /// All plot values, from a page setup or a layout.
    void copyFrom(const OdDbPlotSettings& other);
};

class OdDbLayout : public OdDbPlotSettings {
    OD_DB_CLASS(OdDbLayout, OdDbPlotSettings, "AcDbLayout", LayoutData);

    OdString getLayoutName() const { return data().name; }
    bool isModelLayout() const;
    /// Null for the model, and for a layout that was never shown.
    OdDbObjectId overallVportId() const;
    /// Without the overall one.
    OdDbObjectIdArray viewportIds() const;
    /// A viewport record for the model, else an entity.
    OdDbObjectId activeVportId() const;
};
