#pragma once

#include "core/app/main_routine.h"
#include "tests/core_support/temporary_home.h"

#include <QDialog>
#include <gtest/gtest.h>

#include <functional>
#include <optional>

/// The program standing as after its start, in a home of its own: kit, services, console and a hidden main window.
class ApplicationTest : public testing::Test {
protected:
    ApplicationTest();

    /// Ends the program, calls `meanwhile`, and starts it again in the same home.
    void restart(const std::function<void()>& meanwhile = [] {});
    WfMainWindow& mainWindow() const { return m_program->mainWindow(); }

    const TemporaryHome home;

private:
    std::optional<RunningProgram> m_program;
};

/// Plays the user at the next modal dialog that opens while this object lives: calls `act`, which closes the dialog.
/// The test fails when no dialog came.
class AtNextDialog : public QObject {
public:
    explicit AtNextDialog(std::function<void(QDialog&)> act);
    ~AtNextDialog() override;

private:
    void timerEvent(QTimerEvent* event) override;

    std::function<void(QDialog&)> m_act;
};

/// Runs the event loop until `condition` holds; false when that takes unreasonably long.
[[nodiscard]] bool waitFor(const std::function<bool()>& condition);
