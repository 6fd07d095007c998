/*
 * Fills a device with the views that a layout needs and returns a helper that can find them again.
 * Setting up checks the input, clears the device, hands it the context and plot styles, and then
 * adds either one view for each active tile of model space or the paper followed by its viewports.
 * Views are created with the id of their viewport, and the display filter, activeView() and
 * viewOf() all go by that id.
 */
#include "kit/gs/layout_helper.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/plot_style_table.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/view_p.h"

namespace {

/// Some references in model space belong to one viewport.
void hideWhatOtherViewportsShow(OdGsView& view, const OdDbDatabase& database) {
    if (database.fileInfo().viewReferences == OdDb::vUnknown)
        return;
    // The filter keeps its own copy of the id. Whatever is no entity or names no viewport passes;
    // in a view without a viewport, the entities bound to one are hidden.
    view.setDisplayFilter([viewport = view.clientViewInfo().viewportObjectId](const OdGiEntityPath& path) {
        const auto* entity = path.entity.data<EntityData>();
        return !entity || !entity->extra || entity->extra->onlyInViewport.isNull() ||
               entity->extra->onlyInViewport == viewport;
    });
}

/// A view of `shown` with the camera of a viewport object, or looking at all of it where there is none.
OdGsViewPtr addViewOf(OdGsLayoutHelper& helper, OdDbObjectId viewport, OdDbObjectId shown) {
    // The id has to be given here, since the filter set below reads it back from the view.
    const OdGsViewPtr view = helper.createView({viewport});
    helper.addView(view);
    view->add(shown.openObject(), helper.gsModel());
    hideWhatOtherViewportsShow(*view, *shown.database());
    const OdDbObjectPtr object = viewport.openObject();
    // The drawable was added above, so there is something to zoom to. Mode and visual style then
    // stay as the new view has them.
    if (!object || !OdAbstractViewPE(object).camera().isValid()) {
        view->zoomExtents();
        return view;
    }
    const OdAbstractViewPE stored(object);
    view->setCamera(stored.camera());
    view->setMode(stored.renderMode());
    view->setVisualStyle(stored.visualStyle());
    return view;
}

void addModelViews(OdGsLayoutHelper& helper, const OdDbDatabase& database) {
    for (const OdDbObjectId id : activeViewportRecords(database)) {
        const ViewportRecordData& record = *id.data<ViewportRecordData>();
        addViewOf(helper, id, database.getModelSpaceId())->setViewport(record.lowerLeft, record.upperRight);
    }
    // Counts on the device having been emptied before; a view left from earlier would suppress
    // this one. The null id leads addViewOf() to zoom to the extents.
    if (helper.numViews() == 0)
        addViewOf(helper, {}, database.getModelSpaceId());
}

/// Layouts may ask to be shown as their table plots them. Model space may have a dark ground, and keeps its colours.
OdGiPlotStyles stylesOnScreen(const OdDbLayout& layout) {
    const bool showsStyles = !layout.isModelLayout() && layout.data().flags & PlotSettingsData::ShowPlotStyles;
    return showsStyles ? odgiPlotStylesOf(layout.data(), *layout.database()) : OdGiPlotStyles();
}

void addPaperViews(OdGsLayoutHelper& helper, const OdDbLayout& layout) {
    // Added first to become view 0, which overallView() relies on. It shows the layout itself,
    // while the viewports below show model space.
    const OdGsViewPtr paper = addViewOf(helper, layout.overallVportId(), layout.objectId());
    for (const OdDbObjectId id : layout.viewportIds()) {
        gs::ViewState& state = addViewOf(helper, id, layout.database()->getModelSpaceId())->state();
        // The link to the paper and the switch are set before the first followViewport(), which
        // brings the view into line with its viewport.
        state.paper = paper;
        state.followsViewport = true;
        state.followViewport();
    }
}

} // namespace

OdGsLayoutHelper::OdGsLayoutHelper(OdGsDevice* device, OdDbObjectId layout)
    : OdGsDevice(*device), m_device(device), m_model(device->createModel()), m_layout(layout) {}

OdGsModelLayoutHelper::OdGsModelLayoutHelper(OdGsDevice* device, OdDbObjectId layout)
    : OdGsLayoutHelper(device, layout) {}

// Needs at least one view, which addModelViews() provides.
void OdGsModelLayoutHelper::keepActiveTile() {
    const OdGsViewPtr active = activeView();
    // Counts down, so that erasing a view does not shift the ones still to be looked at.
    for (int i = numViews() - 1; i >= 0; --i) {
        if (viewAt(i) != active)
            eraseView(viewAt(i));
    }
    active->setViewport({0, 0}, {1, 1});
    active->setViewportBorderVisibility(false);
}

OdGsPaperLayoutHelper::OdGsPaperLayoutHelper(OdGsDevice* device, OdDbObjectId layout)
    : OdGsLayoutHelper(device, layout) {}

OdGsLayoutHelperPtr OdGsLayoutHelper::setupActiveLayoutViews(OdGsDevice* device, OdGiDefaultContext* context) {
    // Stricter than setupLayoutViews(), which takes a null context: here the context's database
    // has to name the layout.
    if (!context || !context->database())
        throw OdError(eNoDatabase);
    return setupLayoutViews(context->database()->currentLayoutId(), device, context);
}

OdGsLayoutHelperPtr OdGsLayoutHelper::setupLayoutViews(OdDbObjectId layoutId, OdGsDevice* device,
                                                       OdGiDefaultContext* context) {
    const OdSmartPtr<OdDbLayout> layout = layoutId.open<OdDbLayout>();
    // Tested before anything is erased, so a call that fails here leaves the device as it was.
    if (!layout || !device)
        throw OdError(eInvalidInput);
    // The old views go before their context is replaced, because their drawables may need its
    // database when they die.
    device->eraseAllViews();
    device->setUserGiContext(context);
    // A context made for plotting keeps the styles it came with.
    if (context && !context->isPlotGeneration())
        context->setPlotStyles(stylesOnScreen(*layout));
    if (layout->isModelLayout()) {
        const OdGsLayoutHelperPtr helper = odCreate<OdGsModelLayoutHelper>(device, layoutId);
        addModelViews(*helper, *layout->database());
        return helper;
    }
    const OdGsLayoutHelperPtr helper = odCreate<OdGsPaperLayoutHelper>(device, layoutId);
    addPaperViews(*helper, *layout);
    return helper;
}

OdGsView* OdGsLayoutHelper::activeView() const {
    const OdSmartPtr<OdDbLayout> layout = m_layout.open<OdDbLayout>();
    OdGsView* const view = layout ? viewOf(layout->activeVportId()) : nullptr;
    // A hidden active viewport gives way to view 0. The result is null just when there are no
    // views.
    if (view && view->isVisible())
        return view;
    return numViews() > 0 ? viewAt(0) : nullptr;
}

// Returns the first match. A null id finds the view that model space gets when it has no active
// records.
OdGsView* OdGsLayoutHelper::viewOf(OdDbObjectId viewport) const {
    for (int i = 0; i < numViews(); ++i) {
        if (viewAt(i)->clientViewInfo().viewportObjectId == viewport)
            return viewAt(i);
    }
    return nullptr;
}
