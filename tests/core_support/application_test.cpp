#include "tests/core_support/application_test.h"

#include "core/services/command_line_arguments.h"

#include <QApplication>
#include <QtCore/qtestsupport_core.h>

ApplicationTest::ApplicationTest() : m_program(std::in_place, CommandLineArguments()) {}

void ApplicationTest::restart(const std::function<void()>& meanwhile) {
    m_program.reset();
    meanwhile();
    m_program.emplace(CommandLineArguments());
}

AtNextDialog::AtNextDialog(std::function<void(QDialog&)> act) : m_act(std::move(act)) {
    startTimer(1);
}

AtNextDialog::~AtNextDialog() {
    EXPECT_FALSE(m_act) << "the expected dialog did not open";
}

void AtNextDialog::timerEvent(QTimerEvent* event) {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!dialog)
        return;
    killTimer(event->timerId());
    std::exchange(m_act, nullptr)(*dialog);
}

bool waitFor(const std::function<bool()>& condition) {
    return QTest::qWaitFor(condition, 60'000);
}
