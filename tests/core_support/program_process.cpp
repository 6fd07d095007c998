/*
 * Starts the program with its log sent to the standard error stream in a fixed pattern, and reads
 * from that what its console printed. The output is collected in `m_log`, and the transcript is
 * made anew from the whole of it at each call.
 */
#include "tests/core_support/program_process.h"

#include "tests/core_support/application_test.h"
#include "tests/support/paths.h"

ProgramProcess::ProgramProcess(const QStringList& arguments, const QString& workingFolder) {
    // Taken at this moment, so a `TemporaryHome` has to be there before.
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LC_ALL", "C.UTF-8");
    environment.insert("QT_LOGGING_RULES", "wrenfel.console=true");
    environment.insert("QT_MESSAGE_PATTERN", "%{category}|%{message}");
    environment.insert("QT_FORCE_STDERR_LOGGING", "1");
    setProcessEnvironment(environment);
    setWorkingDirectory(workingFolder);
    start(buildPath("bin/WrenfelCAD"), arguments);
    EXPECT_TRUE(waitForStarted());
}

ProgramProcess::~ProgramProcess() {
    kill();
    waitForFinished();
}

QString ProgramProcess::log() {
    // Reading empties the buffer of the process, so what has come is kept here.
    return m_log += readAllStandardError();
}

QStringList ProgramProcess::transcript() {
    const QString prefix = "wrenfel.console|";
    QStringList lines;
    for (const QString& line : log().split('\n')) {
        // From "wrenfel.console|Ready" remains "Ready". Further lines of one message have no
        // prefix and are left out.
        if (line.startsWith(prefix))
            lines << line.mid(prefix.size());
    }
    return lines;
}

bool ProgramProcess::waitForLine(const QString& text) {
    const auto isThere = [&] { return !transcript().filter(text).isEmpty(); };
    // The end of the program ends the wait too; the last look then decides, with the output that
    // came until then.
    return waitFor([&] { return isThere() || state() == NotRunning; }) && isThere();
}

int ProgramProcess::waitForExitCode() {
    return waitFor([this] { return state() == NotRunning; }) && exitStatus() == NormalExit ? exitCode() : -1;
}
