/*
 * Moves the home of this process into a temporary folder by way of environment variables and the
 * settings path of Qt, and puts them back at the end. The outer environment is saved as the
 * members are made, before the constructor changes it.
 */
#include "tests/core_support/temporary_home.h"

#include "core/services/options.h"
#include "core/services/settings.h"

#include <QDir>
#include <QSettings>
#include <gtest/gtest.h>

namespace {

constexpr struct {
    const char* variable;
    const char* folder;
} kPlaces[] = {
    {"HOME", ""}, {"XDG_CONFIG_HOME", ".config"}, {"XDG_DATA_HOME", ".local/share"}, {"XDG_RUNTIME_DIR", ""}};

/// Qt looks at the environment only once.
void pointSettingsAtEnvironment() {
    QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, qEnvironmentVariable("XDG_CONFIG_HOME"));
}

} // namespace

TemporaryHome::TemporaryHome() {
    // The display's key stays where it is.
    if (!qEnvironmentVariableIsSet("XAUTHORITY"))
        qputenv("XAUTHORITY", QFile::encodeName(QDir::home().filePath(".Xauthority")));
    // Comes after the line above, which still needs the real home.
    for (const auto& place : kPlaces)
        qputenv(place.variable, QFile::encodeName(path(place.folder)));
    pointSettingsAtEnvironment();
    // Last, when variables and settings path already lead into the folder.
    WfSettings().setValue(kLanguageKey, "chs");
}

TemporaryHome::~TemporaryHome() {
    // First, while the environment still leads to the temporary folder.
    WfOptions::destroyInstance();
    for (const auto& place : kPlaces)
        qputenv(place.variable, QFile::encodeName(m_outerEnvironment.value(place.variable)));
    pointSettingsAtEnvironment();
}

QString TemporaryHome::path(const QString& relative) const {
    return QDir::cleanPath(m_folder.filePath(relative));
}

QString TemporaryHome::write(const QString& relative, const QByteArray& content) const {
    QFile file(path(relative));
    // Opening a file for writing doesn't create its folders.
    QDir().mkpath(QFileInfo(file).path());
    EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size()) << qPrintable(relative);
    return file.fileName();
}

QByteArray TemporaryHome::read(const QString& relative) const {
    QFile file(path(relative));
    // A file that can't be opened reads like an empty one.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
