// Prints how long kit, settings, modules and the hidden main window take to come up. measure.sh runs it.

#include "core/app/main_routine.h"
#include "core/services/command_line_arguments.h"

#include <QApplication>
#include <QElapsedTimer>

#include <cstdio>

int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    QElapsedTimer timer;
    timer.start();
    const RunningProgram program({});
    std::printf("%lld\n", timer.elapsed());
}
