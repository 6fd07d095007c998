/*
 * Lets a test define commands, log what happens to them and act as the user while they wait.
 * define registers a command whose wrapper writes to notes; atWait queues acts, and a timer starts
 * the next one when some tab has a waiting command. Since the timer fires inside the event loop of
 * the wait, an act may start another command and have later acts run within that one.
 */
#include "tests/core_support/console_test.h"

#include "core/host/host_services.h"
#include "tests/core_support/hand.h"

#include <QLineEdit>
#include <QScopeGuard>
#include <QtTest/qtestkeyboard.h>

namespace {

constexpr char kGroup[] = "Test";

// Gives "keyword Next" for a chosen keyword, "empty", "cancel", or else the bare code, such as
// "468".
QString nameOf(const OdError& error) {
    if (const auto* chosen = dynamic_cast<const OdEdKeyword*>(&error))
        return "keyword " + chosen->keyword();
    if (dynamic_cast<const OdEdEmptyInput*>(&error))
        return "empty";
    return dynamic_cast<const OdEdCancel*>(&error) ? "cancel" : QString::number(error.code());
}

class TestCommand : public OdEdCommand {
public:
    TestCommand(const QString& name, uint32_t flags, const QString& key, std::function<void(OdDbCommandContext&)> work)
        : m_name(name), m_flags(flags), m_key(key), m_work(std::move(work)) {}

    QString groupName() const override { return kGroup; }
    QString globalName() const override { return m_name; }
    uint32_t flags() const override { return m_flags; }
    QString key() const override { return m_key; }
    void execute(OdEdCommandContext& context) override { m_work(consoleContext(context)); }

private:
    QString m_name;
    uint32_t m_flags;
    QString m_key;
    std::function<void(OdDbCommandContext&)> m_work;
};

// A wait that is already ending does not count, or an act meant for the next wait would be spent
// on it.
bool anyCommandWaits() {
    const QList<OdqConsoleTab*> tabs = getOdqConsole()->tabs();
    return !InputWait::isEnding() && std::any_of(tabs.begin(), tabs.end(), [](const OdqConsoleTab* tab) {
        return tab->commandState().wait != nullptr;
    });
}

} // namespace

ConsoleTest::ConsoleTest() = default;

ConsoleTest::~ConsoleTest() {
    EXPECT_TRUE(m_acts.empty()) << "no command has waited for the user's last acts";
    // The commands hold this fixture in their lambdas, so they must not stay registered after it.
    for (const QString& name : m_defined)
        odedRegCmds()->removeCmd(kGroup, name);
}

QLineEdit& ConsoleTest::commandLine() {
    return *tab().findChild<QLineEdit*>();
}

void ConsoleTest::define(const QString& name, const Work& work, uint32_t flags, const QString& key) {
    m_defined.append(name);
    odedRegCmds()->addCommand(odCreate<TestCommand>(name, flags, key, [=](OdDbCommandContext& context) {
        note(name + u'(');
        // Runs after the catch block has noted the error, which gives "pick(cancel)" in this
        // order.
        const auto end = qScopeGuard([this] { note(")"); });
        try {
            work(context);
        } catch (const OdError& error) {
            note(nameOf(error));
            // The console has to learn of the error too.
            throw;
        }
    }));
}

void ConsoleTest::atWait(std::function<void()> act) {
    m_acts.push_back(std::move(act));
    // Zero means that no timer runs.
    if (!m_timer)
        m_timer = startTimer(1);
}

void ConsoleTest::timerEvent(QTimerEvent*) {
    if (m_acts.empty() || Hand::isBusy() || !anyCommandWaits())
        return;
    // Taken off the queue before the call, since the act may wait itself and bring this method in
    // again for the next one.
    const std::function<void()> act = std::move(m_acts.front());
    m_acts.pop_front();
    // A new timer, since this one is silent until the act returns.
    killTimer(m_timer);
    m_timer = m_acts.empty() ? 0 : startTimer(1);
    act();
}

void ConsoleTest::type(const QString& text) {
    commandLine().setText(text);
    QTest::keyClick(&commandLine(), Qt::Key_Return);
}

QString ConsoleTest::writeScript(const QString& name, const QString& text) const {
    QFile file(m_folder.filePath(name));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text.toUtf8());
    return file.fileName();
}
