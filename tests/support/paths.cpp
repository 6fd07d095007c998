#include "tests/support/paths.h"

#include <QDir>
#include <QDirIterator>
#include <QProcess>

#include <stdexcept>

QString sourcePath(const QString& relative) {
    return QDir::cleanPath(QDir(SOURCE_FOLDER).filePath(relative));
}

QString buildPath(const QString& relative) {
    return QDir::cleanPath(QDir(BUILD_FOLDER).filePath(relative));
}

QString sharedPath(const QString& relative) {
    return QDir(qEnvironmentVariable("WRENFEL_SHARED", sourcePath("../shared"))).filePath(relative);
}

bool writePlan(const QString& path) {
    const QString generator = sharedPath("tools/drawings/make_plan.py");
    if (!QFile::exists(generator))
        return false;
    if (QProcess::execute("/usr/bin/python3", {generator, "--out", path}) != 0)
        throw std::runtime_error("the plan generator has failed");
    return true;
}

QStringList sampleFiles(const QStringList& wildcards) {
    QStringList files;
    for (const QString& folder : {sourcePath("samples"), sharedPath("samples")})
        for (QDirIterator it(folder, wildcards, QDir::Files, QDirIterator::Subdirectories); it.hasNext();)
            files << it.next();
    files.sort();
    return files;
}
