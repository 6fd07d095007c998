#pragma once

#include "kit/base/string.h"

#include <QStringList>

/// Finds a file by a path that was written on another system: backslashes count as slashes and case is forgiven.
/// Tries the path itself if it is absolute, then in each folder the relative path, the bare name and the path's ends.
/// Returns the path of an existing regular file, or an empty text.
OdString odFindFile(const QString& path, const QStringList& folders = {});

/// What a relative path to a file reads when it is seen from another folder. It keeps its kind of slashes. Any other
/// path stays as it is, and so does one to a missing file on another drive.
OdString odMovedPath(const QString& path, const QString& oldFolder, const QString& newFolder);

/// How the names of drawings end, in small letters: DWG and DXF files, their standards and templates.
QStringList odDrawingExtensions();
/// Nothing but a drawing is written under such a name, lest it replaces one.
bool odIsDrawingName(const QString& path);

/// What follows the last slash, backslash or drive letter.
OdString odBareFileName(const QString& path);
