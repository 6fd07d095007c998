#include "kit/plot/piece_p.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/plot_style_table.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/module.h"

namespace {

/// A piece of a drawing: what a camera looks at. One side of the field may be 0.
struct Piece {
    OdGsCamera camera;
    OdGeVector2d size;
    bool isCut = true;
};

Piece pieceSeenBy(const OdGsCamera& camera) {
    return {camera, {camera.fieldWidth, camera.fieldHeight}};
}

/// A rectangle in the coordinates of a view object's worldToEye().
Piece pieceOf(const OdAbstractViewPE& view, const OdGeExtents2d& box) {
    Piece piece{view.camera(), box.diagonal()};
    const OdGeVector2d middle = box.center().asVector() - view.viewOffset();
    piece.camera.dolly({middle.x, middle.y, 0});
    return piece;
}

OdGeExtents2d seenFrom(const OdAbstractViewPE& view, const OdGePoint2d& low, const OdGePoint2d& high) {
    OdGeExtents3d box{OdGePoint3d(low), OdGePoint3d(high)};
    box.transformBy(view.worldToEye());
    return box.convert2d();
}

bool isPlan(const OdAbstractViewPE& view) {
    return view.direction().isCodirectionalTo(OdGeVector3d::kZAxis, OdGeTol());
}

OdDbObjectPtr namedView(const OdDbDatabase& database, const OdString& name) {
    for (const OdDbObjectId id : database.symbols(OdDbTableType::View)) {
        if (const OdDbObjectPtr view = id.openObject(); view && id.data<ViewData>()->name.iEquals(name))
            return view;
    }
    throw OdError(eInvalidInput, "The view to plot doesn't exist.");
}

Piece extentsPiece(OdGsView& view) {
    Piece piece = pieceSeenBy(view.camera());
    piece.isCut = false;
    if (const std::optional<OdGeExtents3d> extents = view.viewExtents()) {
        piece.camera.frame(*extents, 1);
        piece.size = extents->convert2d().diagonal();
    }
    return piece;
}

Piece pieceToPlot(const PlotSettingsData& settings, const OdDbLayout& layout, OdGsView& view) {
    if (settings.plotType == kPlotLayout)
        return {OdGsCamera(), {}, false};
    if (settings.plotType == kPlotView)
        return pieceSeenBy(OdAbstractViewPE(namedView(*layout.database(), settings.viewName)).camera());
    // A layout that was never shown has no viewport; the Gs view then looks from above.
    const OdDbObjectPtr record = view.clientViewInfo().viewportObjectId.openObject();
    const OdAbstractViewPE stored(record ? static_cast<const OdRxObject*>(record.get()) : &view);
    const SpaceVars& model = layout.database()->header().model;
    switch (settings.plotType) {
    case kPlotDisplay: return pieceSeenBy(stored.camera());
    case kPlotLimits:
        if (!isPlan(stored))
            return extentsPiece(view);
        return layout.isModelLayout()
                   ? pieceOf(stored, seenFrom(stored, model.limmin, model.limmax))
                   : pieceOf(stored, seenFrom(stored, layout.data().limitsMin, layout.data().limitsMax));
    case kPlotWindow: return pieceOf(stored, {settings.windowMin, settings.windowMax});
    default: return extentsPiece(view);
    }
}

/// Their author may want views otherwise on paper than on the screen.
void chooseModes(OdGsLayoutHelper& device, const PlotSettingsData& settings) {
    constexpr OdGsView::RenderMode kModes[] = {OdGsView::kWireframe, OdGsView::kHiddenLine, OdGsView::kGouraudShaded};
    const bool isModel = device.isKindOf(OdGsModelLayoutHelper::desc());
    for (int i = 0; i < device.numViews(); ++i) {
        OdGsView& view = *device.viewAt(i);
        const auto* viewport = view.clientViewInfo().viewportObjectId.data<ViewportData>();
        const int choice = isModel ? settings.shadeMode : viewport ? viewport->shadePlotMode : 0;
        if (choice <= 0 || choice > int(std::size(kModes)))
            continue;
        view.setMode(kModes[choice - 1]);
        view.setVisualStyle({}); // It tells how to draw another mode.
    }
}

/// Gives the view its rectangle of a device that covers the printable area.
void placeView(OdGsLayoutHelper& device, const OdGsCamera& camera, const OdPlotPlace& place,
               const OdGeVector2d& printable, double dotsPerMillimetre) {
    const OdGeVector2d dots = printable * dotsPerMillimetre;
    const QSize size(int(std::ceil(dots.x)), int(std::ceil(dots.y)));
    device.onSize(size);
    // The device's upper left corner is that of the area, which may end within its last row and column.
    const auto onDevice = [&](const OdGePoint2d& point) {
        return OdGePoint2d(point.x * dotsPerMillimetre / size.width(),
                           1 - (dots.y - point.y * dotsPerMillimetre) / size.height());
    };
    OdGsView& view = *device.viewAt(0);
    view.setViewport(onDevice(place.shown.minPoint()), onDevice(place.shown.maxPoint()));
    OdGsCamera shown = camera;
    shown.dolly({place.shift.x, place.shift.y, 0});
    shown.fieldWidth = place.field.x;
    shown.fieldHeight = place.field.y;
    view.setCamera(shown);
}

} // namespace

OdGsLayoutHelperPtr odplotDevice(OdDbObjectId layout, const PlotSettingsData& settings, OdGiPlotStyles styles,
                                 int dpi) {
    constexpr int kWeights =
        PlotSettingsData::ShowPlotStyles | PlotSettingsData::UsePlotStyles | PlotSettingsData::PrintLineWeights;
    OdDbDatabase& database = *layout.database();
    const OdGiDefaultContextPtr context = OdGiContextForDbDatabase::createObject(&database);
    context->setPlotGeneration(true);
    context->setPlotStyles(std::move(styles));
    const OdGsDevicePtr device = OdGsBaseModule().createBitmapDevice();
    device->setBackgroundColor(0xFFFFFF);
    device->setDrawViewportsFirst(settings.flags & PlotSettingsData::DrawViewportsFirst);
    const OdGsLayoutHelperPtr helper = OdGsLayoutHelper::setupLayoutViews(layout, device, context);
    if (auto* model = odCast<OdGsModelLayoutHelper>(helper.get()))
        model->keepActiveTile();

    chooseModes(*helper, settings);
    helper->viewAt(0)->setLineweightToDcScale(settings.flags & kWeights ? dpi / kInchOfPaper / 100 : 0);
    return helper;
}

void odplotPlaceDrawing(OdGsLayoutHelper& device, const PlotSettingsData& settings, const OdGsPage& page, int dpi) {
    const Piece piece = pieceToPlot(settings, *device.layoutId().open<OdDbLayout>(), *device.viewAt(0));
    const OdPlotPlace place = odplotPlace(settings, page, piece.size, piece.isCut);
    placeView(device, piece.camera, place, odplotPrintableSize(page), dpi / kInchOfPaper);
}
