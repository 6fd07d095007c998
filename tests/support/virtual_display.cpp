#include "tests/support/virtual_display.h"

#include <csignal>
#include <stdexcept>
#include <sys/prctl.h>

VirtualDisplay::VirtualDisplay() {
    // It takes a free number, and says which when it is ready.
    start("Xvfb", {"-displayfd", "1", "-screen", "0", "1920x1080x24", "-noreset"});
    QByteArray number;
    while (!number.endsWith('\n') && waitForReadyRead(-1))
        number += readAllStandardOutput();
    if (!number.endsWith('\n'))
        throw std::runtime_error("Xvfb doesn't start (./test installs it): " + errorString().toStdString() + '\n' +
                                 readAllStandardError().toStdString());
    qputenv("DISPLAY", ':' + number.trimmed());
    qputenv("QT_QPA_PLATFORM", "xcb");
}

VirtualDisplay::~VirtualDisplay() {
    terminate();
    waitForFinished();
    qputenv("DISPLAY", m_outerDisplay);
    qputenv("QT_QPA_PLATFORM", m_outerPlatform);
}

/// It doesn't outlive a test that crashes.
void VirtualDisplay::setupChildProcess() {
    prctl(PR_SET_PDEATHSIG, SIGTERM);
}
