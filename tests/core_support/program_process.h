#pragma once

#include <QProcess>

/// The real program in a process of its own, with the home of the present `TemporaryHome`. Killed when this object
/// dies.
class ProgramProcess : public QProcess {
public:
    explicit ProgramProcess(const QStringList& arguments, const QString& workingFolder = {});
    ~ProgramProcess() override;

    /// Everything that its console has printed so far, line by line.
    QStringList transcript();
    /// Waits until a line of the transcript holds `text`.
    [[nodiscard]] bool waitForLine(const QString& text);
    /// Waits for the end; -1 when that is a crash or doesn't come.
    int waitForExitCode();
    /// All that it has written to the standard error stream.
    QString log();

private:
    QByteArray m_log;
};
