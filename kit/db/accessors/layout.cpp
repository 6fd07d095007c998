/*
 * Keeps track of which layout and which viewport are current, and converts viewport settings to
 * and from their packed flags. The header, the layouts and the blocks repeat some of each other's
 * values, so much of the code decides which one counts or keeps them in step. A layout is accepted
 * where its block points back to it. In paper space the first viewport in the block's list is the
 * overall one, the sheet itself, so the order of entities carries meaning here.
 */
#include "kit/db/accessors/layout.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database_p.h"
#include "kit/ge/matrix.h"

namespace {

OdDbObjectId layoutOf(OdDbObjectId block) {
    const auto* record = block.data<BlockRecordData>();
    return record ? record->layout : OdDbObjectId();
}

OdDbObjectId firstViewport(OdDbObjectId block) {
    if (const auto* record = block.data<BlockRecordData>())
        for (const OdDbObjectId id : record->entities)
            if (id.data<ViewportData>())
                return id;
    return {};
}

// The stored id may be out of date. In model space it counts if it is one of the active records or
// if there are none. In paper space it must be a viewport of this very block that is switched on,
// or else the overall one takes its place.
OdDbObjectId activeViewportOf(const LayoutData& layout) {
    const OdDbDatabase* database = layout.block.database();
    if (database && layout.block == database->getModelSpaceId()) {
        const OdDbObjectIdArray tiles = activeViewportRecords(*database);
        const bool isTile = std::count(tiles.begin(), tiles.end(), layout.activeViewport) > 0;
        return isTile || tiles.empty() ? layout.activeViewport : tiles.front();
    }
    const auto* viewport = layout.activeViewport.data<ViewportData>();
    return viewport && viewport->owner == layout.block && !viewport->off ? layout.activeViewport
                                                                         : firstViewport(layout.block);
}

/// The header repeats some values of the current paper space's layout.
void takePaperVars(SpaceVars& vars, const LayoutData& layout) {
    vars.limmin = layout.limitsMin;
    vars.limmax = layout.limitsMax;
    vars.extmin = layout.extentsMin;
    vars.extmax = layout.extentsMax;
    vars.insbase = layout.insertionBase;
    vars.limcheck = layout.layoutFlags & 2;
    vars.ucsorg = layout.ucs.origin;
    vars.ucsxdir = layout.ucs.xAxis;
    vars.ucsydir = layout.ucs.yAxis;
    vars.elevation = layout.ucs.elevation;
}

// One table serves both directions: `of` gives a reference to the field, through which it is read
// or written. An inverted bit is set while its field is false.
struct StatusBit {
    uint32_t mask;
    bool& (*of)(ViewportData&);
    bool inverted = false;
};

constexpr StatusBit kStatusBits[] = {
    {0x1, [](ViewportData& v) -> bool& { return v.camera.perspective; }},
    {0x2, [](ViewportData& v) -> bool& { return v.camera.frontClipOn; }},
    {0x4, [](ViewportData& v) -> bool& { return v.camera.backClipOn; }},
    {0x8, [](ViewportData& v) -> bool& { return v.aids.ucsFollows; }},
    {0x10, [](ViewportData& v) -> bool& { return v.camera.frontClipAtEye; }, true},
    {0x20, [](ViewportData& v) -> bool& { return v.aids.iconVisible; }},
    {0x40, [](ViewportData& v) -> bool& { return v.aids.iconAtOrigin; }},
    {0x80, [](ViewportData& v) -> bool& { return v.aids.fastZoom; }},
    {0x100, [](ViewportData& v) -> bool& { return v.aids.snapOn; }},
    {0x200, [](ViewportData& v) -> bool& { return v.aids.gridOn; }},
    {0x400, [](ViewportData& v) -> bool& { return v.aids.isometricSnap; }},
    {0x800, [](ViewportData& v) -> bool& { return v.hideInPlot; }},
    {0x4000, [](ViewportData& v) -> bool& { return v.locked; }},
    {0x10000, [](ViewportData& v) -> bool& { return v.clipped; }},
    {0x20000, [](ViewportData& v) -> bool& { return v.off; }},
};
// Written with the flags, but ignored when they are read.
constexpr uint32_t kAlwaysSet = 0x8000;
// The two numbers use bits 12 to 13 and 18 to 21, which the table leaves free.
constexpr int kIsometricPlaneShift = 12, kGridFlagsShift = 18;

} // namespace

// Example: with plane 2, grid flags 5 and each switch false, the parts are 0x8000, 0x2000 and
// 0x140000. The inverted bit adds 0x10, which makes 0x14A010.
uint32_t viewportStatusFlags(const ViewportData& viewport) {
    uint32_t flags = kAlwaysSet | (viewport.aids.isometricPlane & 3) << kIsometricPlaneShift |
                     (viewport.aids.gridFlags & 15) << kGridFlagsShift;
    for (const StatusBit& bit : kStatusBits)
        flags |= bit.of(const_cast<ViewportData&>(viewport)) != bit.inverted ? bit.mask : 0;
    return flags;
}

// Replaces every switch in the table, so a bit that is missing from the flags clears its field, or
// sets it where inverted.
void setViewportStatusFlags(ViewportData& viewport, uint32_t flags) {
    for (const StatusBit& bit : kStatusBits)
        bit.of(viewport) = bool(flags & bit.mask) != bit.inverted;
    viewport.aids.isometricPlane = int16_t(flags >> kIsometricPlaneShift & 3);
    viewport.aids.gridFlags = int16_t(flags >> kGridFlagsShift & 15);
}

OdDbObjectIdArray viewportsOfBlock(OdDbObjectId block) {
    OdDbObjectIdArray viewports;
    if (const auto* record = block.data<BlockRecordData>())
        std::copy_if(record->entities.begin(), record->entities.end(), std::back_inserter(viewports),
                     [](OdDbObjectId id) { return id.data<ViewportData>(); });
    return viewports;
}

// Makes the viewport the overall one. It goes to the place of the first viewport, not to the front
// of the block: line, A, B, C becomes line, C, A, B. An id that the block lacks changes nothing.
void putFirstOfViewports(BlockRecordData& block, OdDbObjectId viewport) {
    OdDbObjectIdArray& ids = block.entities;
    const auto place = std::find(ids.begin(), ids.end(), viewport);
    if (place == ids.end())
        return;
    const auto first = std::find_if(ids.begin(), place, [](OdDbObjectId id) { return id.data<ViewportData>(); });
    std::rotate(first, place, place + 1);
}

// Several records may bear this one name, one for each tile of model space, so a lookup by name
// would not do.
OdDbObjectIdArray activeViewportRecords(const OdDbDatabase& database) {
    OdDbObjectIdArray tiles;
    for (const OdDbObjectId id : database.symbols(OdDbTableType::Viewport))
        if (symbolName(id).iEquals("*Active"))
            tiles.push_back(id);
    return tiles;
}

// Limits from (0, 0) to (10, 8) give a centre of (5, 4) and a size of 11 by 8.8. A width or height
// that is not positive is replaced on its own by 12 or 9.
ViewportData overallViewport(const OdGePoint2d& limitsMin, const OdGePoint2d& limitsMax) {
    constexpr double kMargin = 1.1;
    const OdGeVector2d size = limitsMax - limitsMin;
    ViewportData viewport;
    viewport.camera.center = odMidpoint(limitsMin, limitsMax);
    viewport.center = OdGePoint3d(viewport.camera.center);
    viewport.width = size.x > 0 ? size.x * kMargin : 12;
    viewport.height = viewport.camera.height = size.y > 0 ? size.y * kMargin : 9;
    return viewport;
}

// Does nothing for a block without a layout or with a viewport already. The new one is thus the
// first and becomes the overall one.
void addOverallViewport(OdDbObjectId block) {
    const auto* layout = layoutOf(block).data<LayoutData>();
    if (!layout || !firstViewport(block).isNull())
        return;
    // The limits of a layout that was never opened may begin in the printable area, a margin after the sheet.
    const double margin = std::max({layout->marginLeft, layout->marginBottom, layout->marginRight, layout->marginTop}) /
                          layout->paperUnit();
    block.database()->appendEntity(
        block, overallViewport(layout->limitsMin - OdGeVector2d(margin, margin), layout->limitsMax));
}

OdDbObjectId OdDbDatabase::getActiveLayoutBTRId() const {
    return header().vars.tilemode ? getModelSpaceId() : getPaperSpaceId();
}

OdDbObjectId OdDbDatabase::currentLayoutId() const {
    return layoutOf(getActiveLayoutBTRId());
}

// Skips entries whose block is missing or names another layout.
OdDbObjectIdArray OdDbDatabase::layouts() const {
    OdDbObjectIdArray ids;
    if (const auto* dictionary = getLayoutDictionaryId().data<DictionaryData>())
        for (const DictionaryData::Entry& entry : dictionary->entries)
            if (const auto* layout = entry.object.data<LayoutData>(); layout && layoutOf(layout->block) == entry.object)
                ids.push_back(entry.object);
    const auto place = [&](OdDbObjectId id) {
        const LayoutData& layout = *id.data<LayoutData>();
        // False sorts before true, so model space leads. The id settles equal tab orders and puts
        // repeated entries side by side, as the removal of duplicates needs.
        return std::tuple(layout.block != getModelSpaceId(), layout.tabOrder, id);
    };
    std::sort(ids.begin(), ids.end(), [&](OdDbObjectId a, OdDbObjectId b) { return place(a) < place(b); });
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

OdDbObjectId OdDbDatabase::findLayout(const OdString& name) const {
    for (const OdDbObjectId id : layouts())
        if (id.data<LayoutData>()->name.iEquals(name))
            return id;
    return {};
}

// The header repeats this flag for the current paper space. While both agree, each layout's own
// flag counts. If they differ, the header's value holds for all layouts.
bool scalesLinetypesToPaper(OdDbObjectId layoutId) {
    const auto* layout = layoutId.data<LayoutData>();
    if (!layout)
        return false;
    const HeaderData& header = layoutId.database()->header();
    const auto* current = layoutOf(header.paperSpace).data<LayoutData>();
    const bool headerRepeats = current && header.vars.psltscale == bool(current->layoutFlags & 1);
    return headerRepeats ? layout->layoutFlags & 1 : header.vars.psltscale;
}

// A layout that is unknown, of another database or not named by its block is refused before
// anything changes. Going to model space just sets tilemode and leaves the paper space as it is,
// so that it can be returned to.
void OdDbDatabase::setCurrentLayout(OdDbObjectId layoutId) {
    const auto* layout = layoutId.data<LayoutData>();
    if (!layout || layoutId.database() != this || layoutOf(layout->block) != layoutId)
        throw OdError(eKeyNotFound);
    const OdDbChangeScope quiet(*this, OdDbChangeMode::Quiet);
    const bool isModel = layout->block == getModelSpaceId();
    const bool isOtherPaper = !isModel && layout->block != getPaperSpaceId();
    if (!isModel)
        addOverallViewport(layout->block);
    if (isOtherPaper) {
        // Files know the current paper space by its name.
        const OdString currentName = symbolName(getPaperSpaceId());
        // The two blocks swap names, so the block of the new layout bears the current paper
        // space's name. The old name is read beforehand because this line overwrites it.
        edit<BlockRecordData>(getPaperSpaceId())->name = symbolName(layout->block);
        edit<BlockRecordData>(layout->block)->name = currentName;
    }
    const auto header = editHeader();
    header->vars.tilemode = isModel;
    if (isOtherPaper) {
        // Has to come before paperSpace is set, since the function compares the header's flag with
        // the layout that was current until now.
        header->vars.psltscale = scalesLinetypesToPaper(layoutId);
        header->paperSpace = layout->block;
        takePaperVars(header->paper, *layout);
    }
}

OdDbObjectId OdDbDatabase::activeViewportId() const {
    const auto* layout = currentLayoutId().data<LayoutData>();
    return layout ? activeViewportOf(*layout) : OdDbObjectId();
}

// Accepts the active tiles in model space, or any viewport of the current paper space including
// the overall one. Anything else throws before the edit.
void OdDbDatabase::setActiveViewport(OdDbObjectId viewport) {
    const OdDbObjectIdArray candidates =
        header().vars.tilemode ? activeViewportRecords(*this) : viewportsOfBlock(getPaperSpaceId());
    if (std::find(candidates.begin(), candidates.end(), viewport) == candidates.end())
        throw OdError(eInvalidInput);
    const OdDbChangeScope quiet(*this, OdDbChangeMode::Quiet);
    edit<LayoutData>(currentLayoutId())->activeViewport = viewport;
}

// Also true for a paper space without viewports, where both ids are null.
bool OdDbDatabase::isOverallViewportActive() const {
    return !header().vars.tilemode && activeViewportId() == firstViewport(getPaperSpaceId());
}

// The header's paper system applies on the sheet itself, and its model system in a tile or inside
// a window. A viewport that keeps its own system overrides either.
OdGeMatrix3d OdDbDatabase::ucsToWorld() const {
    const OdDbObjectId viewport = activeViewportId();
    const SpaceVars& space = isOverallViewportActive() ? header().paper : header().model;
    CoordinateSystemData ucs{space.ucsorg, space.ucsxdir, space.ucsydir};
    if (const auto* tile = viewport.data<ViewportRecordData>(); tile && tile->aids.ucsPerViewport)
        ucs = tile->ucs;
    else if (const auto* window = viewport.data<ViewportData>(); window && window->aids.ucsPerViewport)
        ucs = window->ucs;
    const OdGeVector3d z = ucs.xAxis.crossProduct(ucs.yAxis).normalOr({});
    // Axes that are parallel or zero span no plane, so just the origin is used.
    if (z == OdGeVector3d())
        return OdGeMatrix3d::translation(ucs.origin.asVector());
    const OdGeVector3d x = ucs.xAxis.normalOr(OdGeVector3d::kXAxis);
    // Y is computed anew to be perpendicular. Axes (2, 0, 0) and (1, 1, 0) give z (0, 0, 1), x (1,
    // 0, 0) and y (0, 1, 0).
    return OdGeMatrix3d::coordSystem(ucs.origin, x, z.crossProduct(x), z);
}

// The assignment overwrites the base part with that of the other object, so it is saved before and
// put back after. This object keeps its identity and takes just the settings.
void OdDbPlotSettings::copyFrom(const OdDbPlotSettings& other) {
    const auto settings = edit();
    ObjectData identity = *settings;
    *settings = other.data();
    static_cast<ObjectData&>(*settings) = std::move(identity);
}

bool OdDbLayout::isModelLayout() const {
    return database() && data().block == database()->getModelSpaceId();
}

OdDbObjectId OdDbLayout::overallVportId() const {
    return isModelLayout() ? OdDbObjectId() : firstViewport(data().block);
}

// Leaves out the first one, which is the sheet itself. Model space has none, as its tiles are
// records of a table and not entities.
OdDbObjectIdArray OdDbLayout::viewportIds() const {
    OdDbObjectIdArray viewports = isModelLayout() ? OdDbObjectIdArray() : viewportsOfBlock(data().block);
    if (!viewports.empty())
        viewports.erase(viewports.begin());
    return viewports;
}

OdDbObjectId OdDbLayout::activeVportId() const {
    return activeViewportOf(data());
}
