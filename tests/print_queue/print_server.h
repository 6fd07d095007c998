#pragma once

#include <QProcess>
#include <QTemporaryDir>

/// A CUPS server of the test's own, with a printer named "Test", and one named "Small" that has only A4 and no colours.
/// Both throw their pages away. It listens on a socket in a temporary folder only. From its start on, this process
/// knows no other server.
class PrintServer {
public:
    PrintServer();
    ~PrintServer();

    /// Empty when it runs.
    QString problem() const { return m_problem; }
    /// What the server got for a job, counted from 1.
    QString document(int job) const;
    QByteArray request(int job) const;

private:
    void writeConfiguration() const;
    void manage(const QString& admin, const QStringList& arguments);
    QString path(const QString& name) const { return m_folder.filePath(name); }
    void write(const QString& name, const QString& text) const;

    QTemporaryDir m_folder;
    QProcess m_server;
    QString m_problem;
};
