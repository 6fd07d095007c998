#pragma once

#include <QFileInfo>
#include <QString>
#include <QStringList>

/// A path below the root of the repository.
QString sourcePath(const QString& relative);

/// A path below the build folder; programs are in "bin".
QString buildPath(const QString& relative);

/// A path below the folder of real drawings and helper tools that lies outside the repository: $WRENFEL_SHARED, else
/// "shared" beside the repository.
QString sharedPath(const QString& relative);

/// Writes the generated floor plan, and what is true of it beside it as JSON. False when there is no generator; raises
/// std::runtime_error when that fails.
[[nodiscard]] bool writePlan(const QString& path);

/// The sample drawings whose names match one of the wildcards, at any depth, sorted: those of the repository, which are
/// always there, and the real ones.
QStringList sampleFiles(const QStringList& wildcards);

/// For tests of certain real drawings.
#define SKIP_WITHOUT_SAMPLES() \
    if (!QFileInfo::exists(sharedPath("samples"))) \
    GTEST_SKIP() << "no sample drawings in " << sharedPath("samples").toStdString()
