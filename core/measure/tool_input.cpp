#include "core/measure/tool_input.h"

#include "core/drawing/view_queries.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/selection/entity_picker.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "core/widgets/message_boxes.h"
#include "kit/ed/command_context.h"

#include <QDialog>

namespace {

IqView* activeView(const OdDbCommandContext& context) {
    IqView* view = viewOf(context.database());
    if (!view || view->viewMode() != IqView::kTabView || !quantityModelOf(context.database()))
        throw OdEdCancel();
    return view;
}

} // namespace

WfToolInput::WfToolInput(OdDbCommandContext& context, IqView::HintKind hintKind, const QCursor& cursor)
    : m_context(context), m_hintKind(hintKind), m_view(activeView(context)), m_viewWidget(m_view->renderWidget()),
      m_table(quantityModelOf(context.database())->detailTable()), m_layout(m_view->activeLayoutBlockId().handle()),
      m_cursor(m_view, cursor) {
    // Through an active viewport the points would be those of the model, yet the items belong to the sheet.
    if (const OdGsView* gsView = layoutGsView(*m_view))
        activateViewport(*m_view, *gsView);
}

WfToolInput::~WfToolInput() {
    clearHint();
}

IqView& WfToolInput::view() const {
    if (!m_viewWidget || !m_view->getDatabase() || m_view->activeLayoutBlockId().handle() != m_layout)
        throw OdEdCancel();
    return *m_view;
}

WfQuantityDetailTable& WfToolInput::table() const {
    if (!m_table)
        throw OdEdCancel();
    return *m_table;
}

OdGePoint3d WfToolInput::getPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options) {
    const OdGePoint3d point = getSpatialPoint(prompt, tracker, options);
    return {point.x, point.y, 0};
}

OdGePoint3d WfToolInput::getSpatialPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options) {
    takeModeChange();
    OdGePoint3d point;
    ignoring({eModeChanged}, [&] { point = waitForPoint(prompt, tracker, options); });
    takeModeChange();
    view();
    return point;
}

bool WfToolInput::showBeside(QDialog& dialog, const QString& prompt) {
    takeModeChange();
    view().showHint(prompt, m_hintKind);
    const auto wake = [this] {
        getIqConsole()->interruptInput(std::make_exception_ptr(OdError(eModeChanged)), m_context.database());
    };
    QObject::connect(&dialog, &QDialog::finished, wake);
    dialog.show();
    // Text that is typed elsewhere meanwhile is no answer.
    const auto wait = [&] { m_context.userIO().getString(prompt, OdEd::kGstAllowSpaces); };
    while (dialog.isVisible() && outcomeOf({eModeChanged}, wait) == eOk) {
    }
    takeModeChange();
    view();
    return dialog.result() == QDialog::Accepted;
}

void WfToolInput::takeModeChange() {
    if (std::exchange(m_modeChanged, false))
        throw OdError(eModeChanged);
}

OdGePoint3d WfToolInput::waitForPoint(const QString& prompt, OdEdPointTracker* tracker, OdEd::Options options) {
    QString hint = prompt;
    if (m_measuresInPlan && !isTopView(view().getDatabase()))
        hint += u'\n' + WfCommandTr::tr("当前不是俯视图：测量的是从上往下看的投影，竖直的边长度为0。");
    if (std::exchange(m_hasMissedCurve, false))
        hint += u'\n' + WfCommandTr::tr("该处的样条、椭圆、三维多段线或多线无法测量。");
    view().showHint(hint, m_hintKind);
    try {
        return m_context.userIO().getPoint(prompt, options | OdEd::kInpThrowEmpty | OdEd::kGptNoLimCheck, {}, {},
                                           tracker);
    } catch (const OdEdEmptyInput&) {
        throw OdError(eRightClick);
    }
}

void WfToolInput::explainMiss(const OdGePoint3d& point) {
    m_hasMissedCurve = WfEntityPicker(&view(), point).isOnFreeCurve();
}

void WfToolInput::announceModeChange() {
    m_modeChanged = true;
    getIqConsole()->interruptInput(std::make_exception_ptr(OdError(eModeChanged)), m_context.database());
}

void WfToolInput::cancel() {
    getIqConsole()->cancelRunningCommand(m_context.database());
}

void WfToolInput::clearHint() {
    if (m_viewWidget)
        m_view->showHint({});
}

void refuseWithoutSize() {
    showFailureMessage(WfCommandTr::tr("从上往下看，该图形的大小为0，没有记录。"));
}

void refuseCrossed() {
    showFailureMessage(WfCommandTr::tr("面积的边出现交叉，这是不正确的形状，请重新测量。"));
}
