#include "core/console/console.h"

#include "core/console/console_tab.h"
#include "core/console/variables.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_rev_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/widgets/input/input_rules.h"

#include <QApplication>
#include <QShortcut>

void OdqConsole::createShortcuts() {
    QWidget* window = dialogParent();
    if (!window)
        return;
    new WfInputRules(this);

    using Action = std::function<void(OdqConsoleTab&)>;
    const auto post = [this](const char* command, bool echo) -> Action {
        return [=](OdqConsoleTab& tab) { postponeCommand(command, echo, tab.database(), 0); };
    };
    struct Shortcut {
        const char* keys;
        Action action;
        bool isForComparisons = false;
    };
    const Shortcut shortcuts[] = {
        {"Ctrl+O", post("open", true)},
        {"Esc", &OdqConsoleTab::cancelCommand, true},
        {"Del", &OdqConsoleTab::eraseCommand},
        {"Ctrl+Z", &OdqConsoleTab::undoCommand},
        {"Ctrl+Y", &OdqConsoleTab::redoCommand},
        {"Ctrl+A", &OdqConsoleTab::selectAllCommand},
        {"Ctrl+F", [this](auto& tab) { runTool(tab, "find_text", true); }, true},
        {"F2", [this](auto&) { togglePanel("oda.IqQuantityTableSystem", "qtystate", "qty"); }},
        {"F3", [this](auto&) { togglePanel("oda.IqPropSystem", "opmstate", "properties"); }},
        {"F4", [this](auto&) { togglePanel("oda.IqLayerSystem", "layerstate", "layers"); }},
        {"F5", [post](auto& tab) { tab.database() ? post("regen", false)(tab) : void(); }, true},
        {"Ctrl+E", [this](auto&) { runInTabView("explode_drawing"); }},
        {"Ctrl+P", [this](auto&) { runInTabView("print_preview"); }},
    };
    for (const auto& [keys, action, isForComparisons] : shortcuts) {
        auto* shortcut = new QShortcut(QKeySequence(keys), window);
        shortcut->setContext(Qt::ApplicationShortcut);
        connect(this, &QObject::destroyed, shortcut, [shortcut] { delete shortcut; });
        connect(shortcut, &QShortcut::activated, this, [this, action = action, isForComparisons = isForComparisons] {
            OdqConsoleTab* tab = tabOfActiveWindow();
            if (tab && (isForComparisons || !isOnlyCompared(tab->database())))
                guarded([&] { action(*tab); });
        });
    }
}

/// A comparison stands in a window of its own, which has panels and dialogs. All others belong to the main window.
OdqConsoleTab* OdqConsole::tabOfActiveWindow() const {
    for (QWidget* window = QApplication::activeWindow(); window; window = window->parentWidget()) {
        for (OdqConsoleTab* tab : tabs()) {
            const IqView* view = isOnlyCompared(tab->database()) ? viewOf(tab->database()) : nullptr;
            if (view && view->renderWidget() && view->renderWidget()->window() == window)
                return tab;
        }
    }
    return currentTab();
}

/// For commands that make no sense in a print preview or a comparison.
void OdqConsole::runInTabView(const char* command) {
    const IqView* view = viewOf(currentDatabase());
    if (view && view->viewMode() == IqView::kTabView)
        runTool(*currentTab(), command, false);
}

/// The key of a tool that isn't there must not end the one that is at work.
void OdqConsole::runTool(OdqConsoleTab& tab, const char* command, bool echo) {
    if (!odedRegCmds()->lookupCmd(command))
        return;
    if (isOnlyCompared(tab.database()))
        executeCommand(command, echo, tab.database());
    else
        cancelThenRun(nullptr, CommandText::fromText(command, echo));
}

void OdqConsole::togglePanel(const char* service, const char* stateVariable, const QString& showCommand) {
    if (!currentDatabase() || !getIqApplication()->getSharedObject(service))
        return;
    const bool shown = variableText(*commandContext(), stateVariable).value_or("0") != u"0";
    postponeCommand(shown ? showCommand + "close" : showCommand, false, nullptr, 0);
}
