#include "core/measure/measure_command.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/drawing/drawing_queries.h"
#include "core/measure/option_panel.h"
#include "core/measure/trackers.h"
#include "core/quantity/model/detail_table.h"
#include "core/selection/snap_manager.h"
#include "core/services/analytics.h"
#include "core/services/iq_prop_system.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopeGuard>

namespace {

constexpr double kMillimetresPerMetre = 1000;
constexpr char kRunningTypeKey[] = "CurrentMeasuerCmd";

/// Takes the next answer only when it is a number: anything else is left for the prompts.
std::optional<int> takeItemId(ExStringIO& pending) {
    bool isNumber = false;
    const int id = ExStringIO::create(pending.text())->nextWord().toInt(&isNumber);
    if (!isNumber)
        return {};
    pending.nextWord();
    return id;
}

} // namespace

WfMeasureCommand::WfMeasureCommand(WfItemType::Code type, const char* usageAction)
    : m_type(type), m_usageAction(usageAction) {}

WfMeasureCommand::~WfMeasureCommand() = default;

void WfMeasureCommand::run(OdDbCommandContext& context) {
    m_input.emplace(context, IqView::kHintWithNavigation);
    if (isMeasureCommandName(getIqConsole()->runningCommandName(context.database())))
        settleScale();
    trackUsage("Measure", m_usageAction);
    prepare();

    const QPointer<WfOptions> options = input().table().options();
    const auto finish = qScopeGuard([&] {
        if (options)
            options->setValue(kRunningTypeKey, int(WfItemType::none));
    });
    if (m_type != WfItemType::count) {
        options->setValue(kRunningTypeKey, int(m_type));
        if (IqPropSystem* properties = getIqPropSystem();
            properties && options->value("AutoShowPropertyPanel").toBool())
            properties->showPanel();
    }
    showPanel();

    for (bool goesOn = true; goesOn;) {
        const auto forgetPoints = qScopeGuard([] { clearPickedSnapPoints(); });
        if (outcomeOf({eModeChanged, eRightClick}, [&] { goesOn = measureFigure(); }) == eRightClick)
            return;
    }
}

/// Every layout is asked once, but never in the middle of answers that were given beforehand.
void WfMeasureCommand::settleScale() {
    const WfLayoutHandle layout = input().layout();
    WfQuantityScaleManager& scales = *input().table().scaleManager();
    if (scales.scalesOfLayout(layout).isEmpty())
        scales.setCurrentScale(layout, scales.addScale({}, layout, 1));

    OdqConsoleTab& tab = *consoleTabOf(input().view().getDatabase());
    if (scales.isScaleSetForLayout(layout) || !tab.commandState().pending->isEmpty())
        return;
    tab.executeCommand(CommandText::fromWords({"scale_drawing", "NotSet"}, tab.commandContext().isEchoShown()), true);
    input().table().scaleManager()->markScaleSetForLayout(layout);
}

void WfMeasureCommand::prepare() {
    WfQuantityDetailTable& table = input().table();
    OdqConsoleTab& tab = *consoleTabOf(input().view().getDatabase());
    const std::optional<int> id = takeItemId(*tab.commandState().pending);
    if (const WfQuantityDetailItem* item = id ? table.itemById(*id) : nullptr; item && item->type() == m_type)
        m_continueItemId = *id;

    if (!table.selectedItems().isEmpty()) {
        table.setSelectedItems({});
        tab.deselectAll();
    }
    // Whoever has typed the command may want to type its points, too.
    if (!tab.isAncestorOf(QApplication::focusWidget()))
        input().view().renderWidget()->parentWidget()->setFocus();
}

void WfMeasureCommand::showPanel() {
    m_panel = createPanel();
    if (!m_panel)
        return;
    QObject::connect(m_panel.get(), &WfMeasureOptionPanel::sigModeChanged, [this] { input().announceModeChange(); });
    QObject::connect(m_panel.get(), &WfMeasureOptionPanel::sigClosed, [this] { input().cancel(); });
    getIqConsole()->attachToDrawToolbar(m_panel.get());
}

bool WfMeasureCommand::keyPress(QKeyEvent* event, OdResult& code) {
    if (!m_panel)
        return false;
    switch (event->key()) {
    case Qt::Key_Space:
    case Qt::Key_Backspace: code = eStepBack; return true;
    case Qt::Key_Return:
    case Qt::Key_Enter: return true;
    default: return m_panel->handleKey(event->key(), event->modifiers());
    }
}

OdGePoint3d WfMeasureCommand::placeLabel(WfMeasureTracker& tracker) {
    OdGePoint3d position;
    const auto ask = [&] { position = input().getPoint(tr("点击左键指定文字位置。"), &tracker); };
    while (outcomeOf({eStepBack, eRightClick}, ask) != eOk) {
    }
    return position;
}

void WfMeasureCommand::record(const WfElevationCheck& elevation, const std::optional<OdGePoint3d>& labelPosition,
                              const std::function<void(WfQuantityDetailItem&)>& addParts) {
    WfQuantityDetailTable& table = input().table();
    std::unique_ptr<WfQuantityDetailItem> prepared = table.createItem(m_type);
    table.prepareItem(prepared.get(), &input().view());
    if (elevation.state == WfElevationCheck::kOneLevel)
        prepared->setValue("elev", elevation.z / kMillimetresPerMetre);
    {
        const WfQuantityChangeScope oneChange(table);
        WfQuantityDetailItem* item = table.addItem(std::move(prepared));
        table.setHighlightedItem(item);
        addParts(*item);
        if (labelPosition) {
            WfQuantityDetailSubItem* first = item->subItems().first();
            first->setLabelPosition(labelPosition->x, labelPosition->y);
            first->setLabelPlaced(true);
        }
    }
    input().view().requestPaint();
    getIqQuantityTableSystem()->showPanelOnce();
}
