/*
 * Shows the two compared drawings in one view and carries out the commands of the window. read()
 * loads the files, compare() runs the comparer over them, and the result in the shared context
 * feeds an overlay that setupDevice() attaches to the view of drawing 1. The view is opened hidden
 * and shown after the first paint. recompare() makes a new result and, for replaced files, a new
 * view, then signals so that the lists reload. Modal dialogs run their own event loops, in which
 * the window may close, so the code checks its pointers again after them.
 */
#include "core/compare/diff_widget.h"

#include "core/compare/detail_panel.h"
#include "core/compare/engine/comparer.h"
#include "core/compare/layer_panel.h"
#include "core/compare/marking.h"
#include "core/compare/options_dialog.h"
#include "core/compare/prompt_dialogs.h"
#include "core/drawing/drawing_queries.h"
#include "core/drawing/navigation.h"
#include "core/filecmds/background_work.h"
#include "core/filecmds/open_drawing.h"
#include "core/filecmds/read_drawing.h"
#include "core/host/host_services.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "core/services/refresh_events.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/external_references.h"

#include <QApplication>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QPainter>
#include <QPushButton>
#include <QScopeGuard>
#include <QTimer>

namespace {

constexpr char kPromptOption[] = "ShowHiddenPrompt";
/// The windows of layers and details begin in the corners: in the middle is the chosen difference.
constexpr int kPanelGap = 12;

// An id that yields no entity data counts as shown, so an item with one empty side is judged by
// the other side alone. An entity is hidden by its own flag or by a layer that is off.
bool isShown(OdDbObjectId id) {
    const auto* entity = id.data<EntityData>();
    const auto* layer = entity ? entity->layer.data<LayerData>() : nullptr;
    return !entity || !(entity->invisible || (layer && layer->off));
}

/// Where only one drawing finds its external references, all that they hold is listed as a difference.
QString missingContentsText(const WfComparedDrawings& drawings) {
    QStringList missing;
    for (const OdDbDatabasePtr& drawing : {drawings.first, drawings.second})
        for (const OdString& path : odgiMissingExternalDrawings(*drawing))
            missing << "  " + QFileInfo(drawing->getFilename()).fileName() + ": " + path;
    return missing.isEmpty() ? QString()
                             : WfDiffViewWidget::tr("找不到以下外部参照，其内容无法对比，可能显示为新增或删除：") +
                                   '\n' + shortenedList(missing);
}

/// Runs a modal dialog, and `use` when the user accepts it. The window may be closed meanwhile, and takes the dialog
/// with it.
template <class Dialog, class Use> void runDialog(const QPointer<Dialog>& dialog, Use use) {
    // exec() returns even when the dialog was destroyed with its parent, and then the pointer is
    // null. It is tested again after `use`, which may open message boxes of its own.
    const int answer = dialog->exec();
    if (dialog && answer == QDialog::Accepted)
        use(*dialog);
    if (dialog)
        dialog->deleteLater();
}

} // namespace

WfDiffViewWidget::WfDiffViewWidget(WfDiffContext& context, WfComparedDrawings drawings)
    : m_context(context), m_drawings(std::move(drawings)) {
    // The removal of a view is reported to refresh(), by which the window learns that its view is
    // gone.
    getIqApplication()->registerSharedObject(RefreshEvent::windowRemoved, this);
    auto* row = new QHBoxLayout(this);
    row->setMargin(0);
    openView();
}

WfDiffViewWidget::~WfDiffViewWidget() {
    getIqApplication()->unregisterSharedObject(RefreshEvent::windowRemoved, this);
    closeView();
}

void WfDiffViewWidget::openView() {
    // In this order: console and view ask whether the drawing is compared, and the view sends its input to the console.
    revSystem()->registerDiff(m_drawings.first, this);
    getIqConsole()->addDatabase(m_drawings.first);
    QWidget* widget = nullptr;
    m_view = getIqViewSystem()->createComparisonView(m_drawings.first, &widget);
    m_viewWidget = widget;
    // showView() takes a hidden widget as the sign that the view has yet to be shown.
    m_viewWidget->hide();
    layout()->addWidget(m_viewWidget);
}

// m_view is cleared before the view is closed, so that refresh() ignores a removal reported
// meanwhile; otherwise replacing the drawings in recompare() would close the whole window.
void WfDiffViewWidget::closeView() {
    // This is no reason to close the window.
    m_view = nullptr;
    // A failure in here must not keep the steps below from running: the old view widget has to go
    // and the drawing has to be unregistered. The services are tested for null before use.
    guarded([this] {
        if (IqViewSystem* views = getIqViewSystem())
            views->closeComparisonView(m_drawings.first);
        if (IqConsole* console = getIqConsole())
            console->closeDatabase(m_drawings.first);
        m_overlay.clear();
    });
    // The system would let it stand until later, beside the next one.
    delete m_viewWidget;
    if (IqRevSystem* comparisons = revSystem())
        comparisons->unregisterDiff(m_drawings.first);
}

WfComparedDrawings WfDiffViewWidget::read(OdDbCommandContext* context, const QString& firstPath,
                                          const QString& secondPath) {
    WfComparedDrawings drawings;
    drawings.first = readDrawingFile(context, firstPath);
    // The second file isn't touched when the first can't be read. Either failure returns an empty
    // pair, so callers need to test just the second drawing.
    drawings.second = drawings.first ? readDrawingFile(context, secondPath) : nullptr;
    if (!drawings.second)
        return {};
    for (const OdDbDatabasePtr& drawing : {drawings.first, drawings.second}) {
        readExternalReferences(*drawing);
        resetUcsToWorld(*drawing);
        switchToModelLayout(*drawing);
        // What could not be read will show as added or deleted.
        tellAboutDamage(drawing);
    }
    if (const QString lacking = missingContentsText(drawings); !lacking.isEmpty())
        showInformationMessage(lacking);
    return drawings;
}

// The comparison reads from disk, so edits in an open drawing are not part of it. A path without
// an open drawing, or with an unedited one, is left out.
QString WfDiffViewWidget::unsavedChangesText(const QStringList& paths) {
    QStringList changed;
    for (const QString& path : paths)
        if (const OdDbDatabase* open = findOpenDrawing(path); open && open->isEdited())
            changed << path;
    return changed.isEmpty()
               ? QString()
               : tr("对比的是磁盘上的图纸文件，不包含以下图纸尚未保存的修改：") + '\n' + changed.join('\n');
}

WfDiffResult WfDiffViewWidget::compare(const WfComparedDrawings& drawings, const WfDiffOptions& options) {
    WfDiffResult result;
    // The work writes to a local variable through a reference, so the call has to last until the
    // work is done.
    runInBackground(tr("正在对比图纸"), [&] {
        const WfDrawingComparer comparer(*drawings.first, *drawings.second, options);
        result = comparer.run(getHostServices()->newProgressMeter());
    });
    return result;
}

// The view

/// Until the view is shown its place is empty, so that the window needn't wait for large drawings.
void WfDiffViewWidget::paintEvent(QPaintEvent*) {
    if (!m_view)
        return;
    QPainter(this).fillRect(rect(), m_view->backgroundColor());
    // The view is shown from the event loop and not from within the paint event. Several paints
    // may each start a timer; showView() returns at once when an earlier one has done the work.
    QTimer::singleShot(0, this, [this] { guarded([this] { showView(); }); });
}

void WfDiffViewWidget::showView() {
    if (!m_view || !m_viewWidget->isHidden())
        return;
    QApplication::setOverrideCursor(Qt::WaitCursor);
    const auto restore = qScopeGuard(&QApplication::restoreOverrideCursor);
    m_viewWidget->show();
    zoomViewExtents(*m_view);
}

OdGsDevicePtr WfDiffViewWidget::setupDevice(OdDbDatabase*, OdGsDevice* device, OdGiDefaultContext* context) {
    // The overlay is attached anew here, so the colors and the choice of entities for the current
    // mode have to be applied again after it.
    const OdGsDevicePtr shown = m_overlay.attach(m_drawings, device, context);
    m_overlay.setColors(m_context.result);
    m_overlay.show(m_context.result.modelSpace, m_viewMode);
    return shown;
}

void WfDiffViewWidget::beforePaint(OdDbDatabase*, OdGsDevice*) {
    if (m_overlay.isAttached())
        m_overlay.syncCamera();
}

void WfDiffViewWidget::reattachViews() {
    if (!m_view || !m_overlay.isAttached())
        return;
    m_view->getGsModel(false)->invalidate(OdGsModel::kInvalidateAll);
    m_view->repaintNow();
}

std::vector<OdDbObjectId> WfDiffViewWidget::shownEntities() const {
    return m_overlay.isAttached() ? m_overlay.shownEntities(m_context.result.modelSpace, m_viewMode)
                                  : std::vector<OdDbObjectId>();
}

// The argument is the address of the removed view as a decimal number. Removals of other views
// don't match and are ignored.
void WfDiffViewWidget::refresh(const QString&, const QString& argument) {
    if (!m_view || argument != QString::number(quintptr(m_view)))
        return;
    // The view no longer exists, so the pointer is cleared before anything else can use it. The
    // window is deleted later, because this may be running inside one of its own calls.
    m_view = nullptr;
    m_overlay.clear();
    window()->deleteLater();
}

// The toolbar

void WfDiffViewWidget::setViewMode(int mode) {
    if (!m_view || !m_overlay.isAttached())
        return;
    m_viewMode = WfDiffOverlay::ViewMode(mode);
    m_overlay.show(m_context.result.modelSpace, m_viewMode);
    m_view->requestPaint();
}

void WfDiffViewWidget::applyColors() {
    if (!m_view || !m_overlay.isAttached())
        return;
    m_overlay.setColors(m_context.result);
    m_view->requestPaint();
}

// The drawings are a parameter because recompare() needs a panel for the newly read ones while
// m_drawings still holds the old.
WfDiffViewLayerWidget* WfDiffViewWidget::createLayerPanel(const WfComparedDrawings& drawings) {
    auto* panel = new WfDiffViewLayerWidget(drawings.first, drawings.second, this);
    panel->move(mapToGlobal({kPanelGap, kPanelGap}));
    connect(panel, &WfDiffViewLayerWidget::layersChanged, this, [this] {
        if (m_view)
            m_view->requestPaint();
    });
    return panel;
}

void WfDiffViewWidget::showLayerPanel() {
    if (!m_layers)
        m_layers = createLayerPanel(m_drawings);
    m_layers->show();
    m_layers->raise();
}

void WfDiffViewWidget::recompare() {
    // The message box and the background work below can outlive this widget, so no member is
    // touched after them until `self` is tested.
    const QPointer<WfDiffViewWidget> self = this;
    // With this option off, hidden entities are left out, so layers switched in the panel change
    // the result. The user is asked before that happens.
    if (!m_context.options.isOn("HidenEntity")) {
        QMessageBox box(
            QMessageBox::Question, tr("重新对比"),
            tr("我们检测到对比选项中设置了不对比隐藏图形，因此对图层的开闭操作以及其他类似导致图形显示或隐藏的"
               "操作，均会影响到对比结果，请知晓！"),
            QMessageBox::NoButton, callingWindow());
        QPushButton* goOn = box.addButton(tr("继续对比"), QMessageBox::AcceptRole);
        box.setDefaultButton(goOn);
        box.addButton(tr("取消"), QMessageBox::RejectRole);
        box.exec();
        if (!self || box.clickedButton() != goOn)
            return;
    }
    // Unless a file is outdated these stay the drawings on show, which are compared again with
    // their present layer states.
    WfComparedDrawings drawings = m_drawings;
    const bool isReplaced =
        drawings.first->fileInfo().stamp.isOutdated() || drawings.second->fileInfo().stamp.isOutdated();
    const QStringList paths{m_drawings.first->getFilename(), m_drawings.second->getFilename()};
    WfDiffResult result;
    QPointer<WfDiffViewLayerWidget> layers;
    // Deletes the new panel when the function returns early. On success showInstead() takes it
    // over and the pointer is null by then.
    const auto dropUnused = qScopeGuard([&] { delete layers; });
    const auto compareAgain = [&] {
        if (isReplaced)
            drawings = read(nullptr, paths[0], paths[1]);
        // The new drawings get the layer states of the old panel before they are compared, because
        // a layer that is off can take its entities out of the result.
        if (isReplaced && self && drawings.second && m_layers) {
            layers = createLayerPanel(drawings);
            layers->switchAs(*m_layers);
        }
        if (self && drawings.second)
            result = compare(drawings, m_context.options);
    };
    {
        // The braces end the wait cursor before the closing message appears.
        QApplication::setOverrideCursor(Qt::WaitCursor);
        const auto restore = qScopeGuard(&QApplication::restoreOverrideCursor);
        // A cancel leaves the old result.
        if (!guarded(compareAgain) || !self || !m_view || !drawings.second)
            return;
    }
    // The list holds the old ones until it is made anew.
    const WfComparedDrawings before = m_drawings;
    // The result is replaced before showInstead() opens a new view, since setupDevice() fills the
    // overlay from it.
    m_context.result = std::move(result);
    if (isReplaced)
        showInstead(drawings, std::exchange(layers, nullptr));
    applyColors();
    // Applies the unchanged mode to the entities of the new result.
    setViewMode(m_viewMode);
    emit sig_rebuild_tree();
    const QString lacking = unsavedChangesText(paths);
    showInformationMessage(tr("重新对比完成！请查看对比结果。") + (lacking.isEmpty() ? lacking : '\n' + lacking));
}

// Takes over `layers`. The camera is read before closeView(), as the old view is gone after it;
// layer and detail windows are deleted because they belong to the old drawings.
void WfDiffViewWidget::showInstead(const WfComparedDrawings& drawings, WfDiffViewLayerWidget* layers) {
    std::optional<OdGsCamera> camera;
    if (const OdGsView* shown = navigatedGsView(*m_view))
        camera = shown->chosenCamera();
    delete m_layers;
    m_layers = layers;
    delete m_details;
    closeView();
    m_drawings = drawings;
    openView();
    showView();
    // Whoever looks at a change wants to see what has become of it.
    if (OdGsView* view = camera ? navigatedGsView(*m_view) : nullptr) {
        view->setCamera(*camera);
        finishCameraMove(*m_view);
    }
}

void WfDiffViewWidget::showOptions() {
    // The dialog is a child of this widget. If the widget goes, the dialog goes too and the
    // function isn't run, so `this` is valid inside it.
    runDialog<WfDiffViewSettingsDialog>(
        new WfDiffViewSettingsDialog(m_context.options, this),
        [this](const WfDiffViewSettingsDialog& dialog) { dialog.applyTo(m_context.options); });
}

void WfDiffViewWidget::markDrawings() {
    const QPointer<WfDiffViewWidget> self = this;
    runDialog<WfSaveDiffLabelDialog>(new WfSaveDiffLabelDialog(this), [&](const WfSaveDiffLabelDialog& dialog) {
        // These copies keep both drawings alive while they are being marked, even if the window
        // closes between the two.
        const std::pair<bool, OdDbDatabasePtr> wanted[] = {
            {dialog.isMarkDrawing2Checked(), m_drawings.second},
            {dialog.isMarkDrawing1Checked(), m_drawings.first},
        };
        bool isSaved = true;
        for (const auto& [isWanted, drawing] : wanted) {
            // The right side of &= is evaluated in any case, so the second marking is still tried
            // after the first has failed.
            if (isWanted && self && m_view)
                isSaved &=
                    markDifferences(m_context.result.modelSpace, *m_view, *drawing, drawing == m_drawings.second);
        }
        if (isSaved)
            showInformationMessage(tr("标记图纸保存成功！"));
    });
}

// The list of results

bool WfDiffViewWidget::isHidden(const WfDiffItem& item) const {
    if (!isShown(item.first) || !isShown(item.second))
        return true;
    switch (m_viewMode) {
    case WfDiffOverlay::kAll: return false;
    case WfDiffOverlay::kFirst: return !item.second.isNull();
    case WfDiffOverlay::kSecond: return !item.first.isNull();
    case WfDiffOverlay::kDifferences: return !isDifference(item.kind);
    }
    return false;
}

void WfDiffViewWidget::tellThatHidden() {
    runDialog<WfHiddenEntityPromptDialog>(new WfHiddenEntityPromptDialog(this),
                                          [](const WfHiddenEntityPromptDialog& dialog) {
                                              WfOptions::instance()->setValue(kPromptOption, dialog.promptAgain());
                                          });
}

void WfDiffViewWidget::showItem(const WfDiffItem& item) {
    // Copied because the prompt runs an event loop, in which the list that owns the item may be
    // rebuilt.
    const WfDiffItem chosen = item;
    const QPointer<WfDiffViewWidget> self = this;
    if (WfOptions::instance()->value(kPromptOption).toBool() && isHidden(chosen))
        tellThatHidden();
    if (!self)
        return;
    if (m_view && m_overlay.isAttached()) {
        m_overlay.focus(chosen);
        finishCameraMove(*m_view);
    }
    // An open detail window follows the choice, but choosing an item doesn't open one.
    if (m_details)
        showDetails(chosen);
}

// An empty item takes the focus off the old difference. An open detail window moves on to `next`,
// or closes when that has no entity on either side.
void WfDiffViewWidget::leaveItem(const WfDiffItem& next) {
    if (m_view && m_overlay.isAttached()) {
        m_overlay.focus({});
        m_view->requestPaint();
    }
    if (m_details && next.first.isNull() && next.second.isNull())
        m_details->close();
    else if (m_details)
        showDetails(next);
}

void WfDiffViewWidget::showDetails(const WfDiffItem& item) {
    if (item.first.isNull() && item.second.isNull())
        return;
    // The window is placed just when it is made, so it stays where the user has moved it while
    // items change.
    if (!m_details) {
        m_details = new WfDiffViewPropertyWidget(this);
        m_details->move(mapToGlobal({width() - m_details->width() - kPanelGap, kPanelGap}));
    }
    m_details->setEntities(item.first, item.second);
    m_details->show();
}
