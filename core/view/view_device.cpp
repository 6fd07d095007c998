#include "core/view/view.h"

#include "core/drawing/drawing_helpers.h"
#include "core/drawing/navigation.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_rev_system.h"
#include "core/view/render_area.h"
#include "core/view/view_system.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/database.h"
#include "kit/db/subent_path.h"
#include "kit/ed/selection_set.h"
#include "kit/gs/layout_helper.h"
#include "kit/gs/module.h"

namespace {

std::vector<OdGsView*> gsViewsOf(const OdGsDevice* device) {
    std::vector<OdGsView*> views;
    for (int i = 0; device && i < device->numViews(); ++i)
        views.push_back(device->viewAt(i));
    return views;
}

void applyDeviceVariables(OdGsDevice& device) {
    constexpr struct {
        const char *property, *variable;
    } kVariables[] = {{"DiscardBackFaces", "Vars/discardbackfaces"},
                      {"UseVisualStyles", "Vars/usevs"},
                      {"UseOverlays", "Vars/useoverlays"}};
    for (const auto& [property, variable] : kVariables) {
        if (device.hasProperty(property))
            device.setProperty(property, getIqAppProps()->getBool(variable, device.property(property).getBool()));
    }
}

/// What is shown of boxes in the axes of the eye.
class ShownPart {
public:
    explicit ShownPart(const OdGsView& view)
        : m_view({-view.fieldWidth() / 2, -view.fieldHeight() / 2}, {view.fieldWidth() / 2, view.fieldHeight() / 2}) {}

    void add(const OdGeExtents3d& box) {
        const OdGePoint3d &min = box.minPoint(), &max = box.maxPoint();
        const OdGePoint2d &from = m_view.minPoint(), &to = m_view.maxPoint();
        const OdGeExtents2d shown({std::max(min.x, from.x), std::max(min.y, from.y)},
                                  {std::min(max.x, to.x), std::min(max.y, to.y)});
        if (shown.isValidExtents())
            m_shown.addExt(shown);
    }
    /// Whether one side of the box is in sight, where its entity touches it. Of a frame around the view, none is.
    bool holdsSideOf(const OdGeExtents3d& box) const {
        int corners = 0;
        for (const double x : {box.minPoint().x, box.maxPoint().x})
            for (const double y : {box.minPoint().y, box.maxPoint().y})
                corners += m_view.contains({x, y});
        return corners > 1;
    }
    /// A speck is no view that anybody has saved.
    bool isWorthSeeing() const {
        constexpr double kSpeck = 0.05;
        const OdGeVector2d size = m_shown.diagonal(), whole = m_view.diagonal();
        return size.x > whole.x * kSpeck || size.y > whole.y * kSpeck;
    }

private:
    OdGeExtents2d m_view, m_shown;
};

bool showsModel(const OdGsView& view, const OdDbDatabase& database) {
    // The first entities answer for most drawings, before any geometry is made for the picture.
    constexpr size_t kEnough = 100;
    const OdGeMatrix3d toEye = view.getWorldToEyeTransform();
    const OdDbObjectIdArray& entities = database.getModelSpaceId().data<BlockRecordData>()->entities;
    ShownPart first(view);
    for (const OdDbObjectId id : OdSpan<const OdDbObjectId>(entities).subspan(0, kEnough)) {
        const auto* entity = id.data<EntityData>();
        OdGeExtents3d box = entity && isShown(*entity) ? entityExtents(database, id.handle()) : OdGeExtents3d();
        box.transformBy(toEye);
        if (first.holdsSideOf(box))
            first.add(box);
        if (first.isWorthSeeing())
            return true;
    }
    ShownPart all(view);
    all.add(view.viewExtents().value_or(OdGeExtents3d()));
    return all.isWorthSeeing() && view.hasDrawingInSight();
}

} // namespace

OdGsDevice* OdqView::getGsDevice() const {
    return m_device;
}

void OdqView::createViewDevice() {
    const OdGsModulePtr module = m_system.getGsModule();
    if (!module)
        return;
    const OdGsDevicePtr device = module->createDevice();
    m_renderArea->attach(*device, m_database->currentLayoutId());
    const OdGiDefaultContextPtr context = OdGiContextForDbDatabase::createObject(m_database);
    if (IqRevDiff* comparison = comparisonOf(this))
        m_device = comparison->setupDevice(m_database, device, context);
    else
        m_device = OdGsLayoutHelper::setupActiveLayoutViews(device, context);

    beginAsInTab();
    m_renderArea->followWindow();

    applyDeviceVariables(*m_device);
    readSwitches();
    for (OdGsView* view : gsViewsOf(m_device)) {
        // A comparison may have given it its colours already.
        static_cast<OdGiSwitchOverride&>(installVectorizerOverride(*view)) = m_switches;
    }
    applyBackground();
    showExtentsAtFirst();
    explainEmptyPicture();
}

/// Until somebody moves a view, the drawing knows it as it was in its author's window.
void OdqView::beginAsInTab() {
    const IqView* tab = m_mode == kPrintPreview ? m_system.views(m_database).value(0) : nullptr;
    const auto* shown = tab ? odCast<OdGsLayoutHelper>(tab->getGsDevice()) : nullptr;
    for (OdGsView* view : gsViewsOf(shown ? m_device : nullptr)) {
        if (const OdGsView* inTab = shown->viewOf(view->clientViewInfo().viewportObjectId))
            view->setCamera(inTab->camera());
    }
}

void OdqView::explainEmptyPicture() const {
    const OdDbObjectId space = isModelLayoutShown() ? m_database->getModelSpaceId() : activeLayoutBlockId();
    const int count = m_mode == kTabView ? countWithoutPicture(*m_database, space) : 0;
    if (IqConsole* console = getIqConsole(); console && count > 0)
        console->putString(tr("当前布局中有 %1 个对象，但它们都没有可显示的图形。").arg(count), m_database);
}

void OdqView::releaseDevice() {
    if (!m_device)
        return;
    IqConsole* console = getIqConsole();
    const OdSmartPtr<OdDbSelectionSet> selected = console ? console->workingSelectionSet(m_database) : nullptr;
    if (selected && !selected->isEmpty())
        console->deselectAll(m_database);
    if (WfQuantityMarkManager* marks = markManager())
        marks->clearMarks(m_mode == kPrintPreview);
    m_device->releaseContext();
    m_transientModel = nullptr;
    m_device = nullptr;
}

/// A file that stores no view of its own may lie anywhere, and some programs store one that looks past the drawing.
void OdqView::showExtentsAtFirst() {
    // A comparison frames both its drawings by itself.
    if (m_mode == kComparison || !isModelLayoutShown() || std::exchange(m_hasShownModel, true))
        return;
    const bool followsTabView = m_mode != kTabView && !m_system.views(m_database).isEmpty();
    OdGsView* view = getActiveModelGsView();
    if (!view || followsTabView || (m_database->fileInfo().hasStoredView && showsModel(*view, *m_database)))
        return;
    if (view->zoomExtents())
        storeViewInDrawing(*this, *view);
}

OdGsModel* OdqView::getGsModel(bool create) {
    if (!create) {
        const auto* helper = odCast<OdGsLayoutHelper>(m_device.get());
        return helper ? helper->gsModel() : nullptr;
    }
    if (!m_transientModel && m_device) {
        m_transientModel = m_device->createModel();
        m_transientModel->setRenderType(OdGsModel::kDirect);
    }
    return m_transientModel;
}

// Looks

void OdqView::readSwitches() {
    // Paper has weights, whatever the author's screen showed.
    m_switches.lineWeightsOff = m_mode != kPrintPreview && !m_database->header().vars.lwdisplay;
    m_switches.polylineWidthsOff = false;
    if (const WfQuantityModel* document = quantityModelOf(m_database)) {
        const WfOptions& options = *document->options();
        m_switches.gray = options.value("DisplayGrayMode").toBool();
        m_switches.fillsOff = !options.value("FillAreaEnabled").toBool();
        if (options.isSet("LineWeightEnabled"))
            m_switches.lineWeightsOff = m_switches.polylineWidthsOff = !options.value("LineWeightEnabled").toBool();
    }
    if (m_mode == kPrintPreview) {
        m_switches.grayColor = OdCmEntityColor::fromRgb(0);
        m_switches.paperOff = true;
    }
}

void OdqView::setSwitch(bool IWfVectorizerOverride::*which, bool value) {
    m_switches.*which = value;
    for (OdGsView* view : gsViewsOf(m_device))
        installVectorizerOverride(*view, m_switches).*which = value;
}

bool OdqView::followDisplayOptions() {
    const auto state = [this] {
        return std::array{m_switches.gray, m_switches.fillsOff, m_switches.lineWeightsOff,
                          m_switches.polylineWidthsOff};
    };
    const auto before = state();
    readSwitches();
    for (OdGsView* view : gsViewsOf(m_device))
        static_cast<OdGiSwitchOverride&>(installVectorizerOverride(*view)) = m_switches;
    return state() != before;
}

void OdqView::applyBackground() {
    const QColor chosen = WfOptions::instance()->value("BackgroundColor").value<QColor>();
    setBackgroundColor(m_mode == kPrintPreview ? Qt::white : chosen, true);
}

bool OdqView::setBackgroundColor(const QColor& color, bool rebuildPalette) {
    m_background = color;
    if (!m_device)
        return false;
    const OdRgb rgb = color.rgb() & RGB_MASK;
    if (rebuildPalette) {
        OdPalette palette = odPaletteFor(rgb);
        palette[0] = rgb;
        m_device->setLogicalPalette(palette);
    }
    m_device->setBackgroundColor(rgb);
    updateViewportBorders();
    requestPaint();
    return true;
}

void OdqView::updateViewportBorders() {
    const auto* helper = odCast<OdGsLayoutHelper>(m_device.get());
    if (!helper || helper->numViews() < 2 || m_mode == kComparison)
        return;
    const OdRgb color = odPaletteFor(helper->getBackgroundColor())[7];
    const auto* paper = odCast<OdGsPaperLayoutHelper>(m_device.get());
    for (OdGsView* view : gsViewsOf(helper)) {
        const bool isActive = view == helper->activeView();
        view->setViewportBorderVisibility(!paper || (isActive && view != paper->overallView()));
        view->setViewportBorderProperties(color, isActive ? 3 : 1);
    }
}

// What lies over the drawing

WfQuantityMarkManager* OdqView::markManager() const {
    const WfQuantityModel* document = quantityModelOf(m_database);
    return document && m_mode != kComparison ? marksOf(document) : nullptr;
}

void OdqView::createMarks() {
    WfQuantityMarkManager* marks = markManager();
    if (!marks)
        return;
    if (m_mode == kPrintPreview)
        marks->setSecondView(this);
    else
        marks->setView(this);
    marks->createMarks(m_mode == kPrintPreview);
}

void OdqView::regenerate() {
    if (OdGsModel* model = getGsModel(false))
        model->invalidate(OdGsModel::kInvalidateAll);
    if (WfQuantityMarkManager* marks = markManager())
        marks->refreshMarks(m_mode == kPrintPreview);
    repaintNow();
}

void OdqView::highlightPath(bool highlight, OdDbObjectId entity, const OdDbFullSubentPath& path) {
    OdGsModel* model = getGsModel(false);
    if (model && entity.database() == m_database.get())
        model->highlight(path.objectIds.empty() ? OdDbObjectIdArray{entity} : path.objectIds, highlight);
}

void OdqView::addOrEraseDrawable(bool add, OdGiDrawable* drawable) {
    for (OdGsView* view : gsViewsOf(m_device)) {
        if (!add)
            view->erase(drawable);
        else if (isModelLayoutShown() || view == getActiveGsView() || view == m_device->viewAt(0))
            view->add(drawable, getGsModel(true));
    }
}
