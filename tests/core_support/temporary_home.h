#pragma once

#include <QProcessEnvironment>
#include <QTemporaryDir>

/// While it lives, this process and those it starts have an empty home, settings, data and run-time folder. Only the
/// language is set: else it would be that of the machine's fonts.
class TemporaryHome {
public:
    static constexpr char kLanguageKey[] = "Options/opts/Language";

    TemporaryHome();
    ~TemporaryHome();

    QString path(const QString& relative = {}) const;
    /// Writes a file below the home, with the folders it needs, and answers its path.
    QString write(const QString& relative, const QByteArray& content = {}) const;
    QByteArray read(const QString& relative) const;

private:
    QTemporaryDir m_folder;
    QProcessEnvironment m_outerEnvironment = QProcessEnvironment::systemEnvironment();
};
