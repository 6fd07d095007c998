#include "core/measure/find/hit_panel.h"

#include "core/drawing/navigation.h"
#include "core/drawing/view_queries.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/iq_view.h"
#include "core/services/refresh_events.h"
#include "kit/db/records/symbols.h"
#include "kit/db/records/views.h"
#include "kit/gs/view.h"

#include <QKeyEvent>
#include <QLabel>
#include <QListView>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr int kLeastWidth = 300, kHeight = 440, kGap = 12;
/// Of the place's own size, on each side of it.
constexpr double kSurroundings = 4, kFrameGap = 0.15;

QLayout* createHead(const QString& title, QToolButton* closeButton) {
    auto* caption = new QLabel(title);
    caption->setObjectName("Caption");
    auto* head = new QHBoxLayout;
    head->addWidget(caption, 1);
    head->addWidget(closeButton);
    return head;
}

} // namespace

WfHitPanel::WfHitPanel(IqView& view, const QString& title)
    : QFrame(view.renderWidget()), m_view(view), m_database(view.getDatabase()), m_layout(view.activeLayoutBlockId()),
      m_column(new QVBoxLayout(this)), m_width(kLeastWidth) {
    setObjectName("HitPanel");
    // A click on it is no click in the drawing.
    setAttribute(Qt::WA_NoMousePropagation);
    setAutoFillBackground(true);
    setCursor(Qt::ArrowCursor);
    auto* closeButton = new QToolButton;
    closeButton->setIcon(QIcon(":/style/close.svg"));
    closeButton->setToolTip(tr("关闭"));
    closeButton->setFocusPolicy(Qt::NoFocus);
    connect(closeButton, &QToolButton::clicked, this, &QWidget::close);
    m_column->addLayout(createHead(title, closeButton));

    m_database->addReactor(this);
    parentWidget()->installEventFilter(this);
    getIqApplication()->registerSharedObject(RefreshEvent::dwgLayoutChanged, this);
    getIqApplication()->registerSharedObject(RefreshEvent::quitBegins, this);
    place();
}

WfHitPanel::~WfHitPanel() {
    // The view may be half destroyed by now.
    if (m_framedView)
        m_frame->removeFromView(*m_framedView);
    if (m_database)
        m_database->removeReactor(this);
}

void WfHitPanel::closePanel() {
    leaveDrawing();
    // Else Qt would give the keyboard to whichever widget comes next.
    if (isAncestorOf(window()->focusWidget()))
        parentWidget()->setFocus();
    hide();
    deleteLater();
}

void WfHitPanel::refresh(const QString& key, const QString&) {
    if (key == RefreshEvent::quitBegins)
        closePanel();
    else if (view() && m_view.activeLayoutBlockId() != std::exchange(m_layout, m_view.activeLayoutBlockId()))
        drawingChanged();
}

IqView* WfHitPanel::view() const {
    return m_view.getDatabase() ? &m_view : nullptr;
}

QListView* WfHitPanel::createList(QAbstractItemModel& model) {
    auto* list = new QListView;
    list->setUniformItemSizes(true);
    m_column->addWidget(list, 1);
    // The height of the rows is taken once, from the first that are there, and the style sheet adds to it.
    list->ensurePolished();
    list->setModel(&model);
    connect(list->selectionModel(), &QItemSelectionModel::currentChanged, this, [this](const QModelIndex& current) {
        if (current.isValid())
            showHit(current.row());
    });
    connect(list, &QListView::clicked, this, [this, list](const QModelIndex& index) {
        // A click on a check box chooses no row, and the user may have moved the drawing since he chose this one.
        if (list->currentIndex() == index)
            showHit(index.row());
        else
            list->setCurrentIndex(index);
    });
    return list;
}

void WfHitPanel::widenFor(const QListView& list) {
    const QMargins margins = m_column->contentsMargins();
    const int scrollBar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    m_width = std::max(kLeastWidth, list.sizeHintForColumn(0) + scrollBar + 2 * list.frameWidth() + margins.left() +
                                        margins.right());
    place();
}

void WfHitPanel::showHit(int row) {
    WfHitPanel::leaveDrawing();
    OdGsView* sheet = view() ? layoutGsView(m_view) : nullptr;
    if (!sheet)
        return;
    // What was found is placed as the sheet has it, not as a viewport does.
    activateViewport(m_view, *sheet);
    OdGeExtents2d place = boxInLayout(m_view, hitAt(row));
    if (!place.isValidExtents())
        return;
    // A point has no size to zoom to, so the view keeps its own.
    if (place.diagonal().isZeroLength())
        place.inflate(sheet->fieldHeight() / (2 * (1 + 2 * kSurroundings)));
    const OdGeExtents3d box(OdGePoint3d(place.minPoint()), OdGePoint3d(place.maxPoint()));
    zoomToBox(box, *sheet, kSurroundings);
    finishCameraMove(m_view);

    m_frame = WfRectangleDrawable::createObject(m_view.getGsModel(true));
    m_frame->setExtents(box, kFrameGap);
    m_frame->setLineWidth(kOdGiFirstPixelWeight + 1);
    m_frame->addToView(*sheet);
    m_framedView = sheet;
    m_view.requestPaint();
}

void WfHitPanel::leaveDrawing() {
    if (!m_framedView)
        return;
    m_frame->removeFromView(*m_framedView);
    m_framedView = nullptr;
    if (view())
        m_view.requestPaint();
}

/// Esc is the console's shortcut, and comes as a key only when it is claimed. A running command has the first right.
bool WfHitPanel::event(QEvent* event) {
    const bool isClaimed = event->type() == QEvent::ShortcutOverride &&
                           static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape &&
                           getIqConsole()->runningCommandName(m_database).isEmpty();
    if (isClaimed)
        event->accept();
    return isClaimed || QFrame::event(event);
}

bool WfHitPanel::eventFilter(QObject* watched, QEvent* event) {
    if (watched == parentWidget() && event->type() == QEvent::Resize)
        place();
    return QFrame::eventFilter(watched, event);
}

void WfHitPanel::place() {
    const QSize room = parentWidget()->size() - QSize(2 * kGap, 2 * kGap);
    const QSize size = QSize(m_width, kHeight).boundedTo(room);
    setGeometry({QPoint(parentWidget()->width() - size.width() - kGap, kGap), size});
}

void WfHitPanel::closeEvent(QCloseEvent*) {
    closePanel();
}

/// Keys of the view, such as Space, have no business here.
void WfHitPanel::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape)
        close();
    event->accept();
}

/// The camera of a sheet is stored in its viewports, which is no edit.
void WfHitPanel::noteChange(OdDbObjectId id) {
    const auto* entity = id.stub()->data ? id.stub()->data->as<EntityData>() : nullptr;
    if (entity && !entity->is<ViewportData>())
        tellLater(m_isChangeNoted, &WfHitPanel::drawingChanged);
}

void WfHitPanel::objectModified(OdDbObjectId id) {
    if (id.data<LayerData>())
        tellLater(m_isSwitchNoted, &WfHitPanel::layersSwitched);
    noteChange(id);
}

void WfHitPanel::tellLater(bool& isNoted, void (WfHitPanel::*tell)()) {
    if (std::exchange(isNoted, true))
        return;
    const auto tellOnce = [this, &isNoted, tell] {
        isNoted = false;
        if (view())
            guarded([&] { (this->*tell)(); });
    };
    QMetaObject::invokeMethod(this, tellOnce, Qt::QueuedConnection);
}
