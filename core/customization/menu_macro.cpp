/*
 * Turns a click on a bound action into a console command. The click runs execute() at once; the
 * two view mode words are dealt with there, while any other command goes out as a queued signal
 * and starts in do_excute_cmd(). Command and image are kept as raw texts and evaluated anew at
 * each use, so the result follows the drawing.
 */
#include "core/customization/menu_macro.h"

#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"

#include <QAction>
#include <QFile>

namespace {

bool isExpression(const QString& text) {
    return text.contains(QLatin1String("$("));
}

} // namespace

QString evaluatedText(const QString& text) {
    IqConsole* console = isExpression(text) ? getIqConsole() : nullptr;
    return console ? console->evaluateDiesel(text) : text;
}

WfMenuMacro::WfMenuMacro(const QString& command, const QString& image) : m_command(command), m_image(image) {
    connect(this, &WfMenuMacro::delay_excute_cmd, this, &WfMenuMacro::do_excute_cmd, Qt::QueuedConnection);
}

void WfMenuMacro::bindMacroAction(QAction* action) {
    // With `this` as context the connection ends with the macro, and the captured action is the
    // sender itself, so it exists whenever this runs.
    connect(action, &QAction::triggered, this, [this, action] { guarded([&] { execute(action); }); });
    updateMacroIcon(action);
}

QString WfMenuMacro::macroCommand() const {
    return evaluatedText(m_command);
}

bool WfMenuMacro::hasImageExpression() const {
    return isExpression(m_image);
}

void WfMenuMacro::updateMacroIcon(QAction* action) const {
    // QFile and QIcon know resources as ":/", not as URLs: "qrc:/a.png" becomes ":/a.png".
    const QString path = evaluatedText(m_image).replace("qrc:/", ":/");
    if (QFile::exists(path))
        action->setIcon(QIcon(path));
}

void WfMenuMacro::execute(QAction* action) {
    IqConsole* console = getIqConsole();
    const QString command = macroCommand();
    if (!console || command.isEmpty())
        return;
    if (command == u"select" || command == u"viewmode") {
        // The bool becomes the mode: 1 for "viewmode", 0 for "select".
        chooseViewMode(command == u"viewmode");
        // The click has toggled the mark, also where it changed nothing.
        action->setChecked(console->currentCommandName() == command);
        return;
    }
    // A click on a marked button has just cleared the mark; it is set again because the command is
    // about to run.
    action->setChecked(true);
    emit delay_excute_cmd(command);
}

void WfMenuMacro::chooseViewMode(int mode) {
    IqConsole* console = getIqConsole();
    // A tool makes way, and gives the view its old cursor back when it ends.
    console->tryUntilDone(this, [=] {
        // A pass that had to cancel a command reports "not done", so the mode is set in a pass
        // that finds none running.
        if (console->cancelRunningCommand())
            return false;
        console->setViewMode(nullptr, mode);
        return true;
    });
}

void WfMenuMacro::do_excute_cmd(const QString& sCmd) {
    if (IqConsole* console = getIqConsole())
        guarded([&] { console->executeOrDefer(nullptr, sCmd); });
}
