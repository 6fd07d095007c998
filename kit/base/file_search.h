#pragma once

#include "kit/base/string.h"

#include <QStringList>

/// Finds a file by a path that was written on another system: backslashes count as slashes and case is forgiven.
/// Tries the path itself if it is absolute, then in each folder the relative path, the bare name and the path's ends.
/// Returns the path of an existing regular file, or an empty text.
OdString odFindFile(const QString& path, const QStringList& folders = {});

/// What follows the last slash, backslash or drive letter.
OdString odBareFileName(const QString& path);
