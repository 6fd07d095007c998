#pragma once

#include "core/app/main_routine.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/iq_console.h"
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
    static IqConsole& console() { return *getIqConsole(); }

    /// An empty one, open in the console but in no view.
    static OdDbDatabase* addDrawing(const QString& path = "/plans/a.dwg");
    /// What was measured in the current drawing.
    static WfQuantityDetailTable& table();
    /// Adds an item as the tools do; `fill` gives it its values and parts first.
    static WfQuantityDetailItem* addItem(int type, const std::function<void(WfQuantityDetailItem&)>& fill = {});
    static WfQuantityDetailItem* addLength(const OdGePoint3d& from, const OdGePoint3d& to);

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
