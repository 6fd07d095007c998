#pragma once

#include <memory>

struct CommandLineArguments;
class WfMainWindow;

/// The program from its start to its end; returns the exit code.
int runProgram(int argc, char** argv);

/// The program standing, with a hidden main window and all start-up modules, for as long as this object lives. Needs a
/// QApplication. The console is absent when its module could not be loaded.
class RunningProgram {
public:
    explicit RunningProgram(const CommandLineArguments& arguments);
    ~RunningProgram();

    WfMainWindow& mainWindow() const { return *m_mainWindow; }
    /// Ends all but the application object, which can be asked for the last time then.
    void destroyMainWindow();

private:
    /// Outlives the main window.
    struct Core {
        Core();
        ~Core();
    } m_core;
    std::unique_ptr<WfMainWindow> m_mainWindow;
};
