#include "tests/support/paths.h"

#include <QDir>
#include <QDirIterator>

QString sourcePath(const QString& relative) {
    return QDir::cleanPath(QDir(SOURCE_FOLDER).filePath(relative));
}

QString buildPath(const QString& relative) {
    return QDir::cleanPath(QDir(BUILD_FOLDER).filePath(relative));
}

QString sharedPath(const QString& relative) {
    return QDir(qEnvironmentVariable("WRENFEL_SHARED", sourcePath("../shared"))).filePath(relative);
}

QStringList sampleFiles(const QStringList& wildcards) {
    QStringList files;
    for (QDirIterator it(sharedPath("samples"), wildcards, QDir::Files, QDirIterator::Subdirectories); it.hasNext();)
        files << it.next();
    files.sort();
    return files;
}
