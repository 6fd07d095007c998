#pragma once

// The drawing data file, ".cbd": a ZIP archive with a quantity file as its only entry.

#include <QByteArray>
#include <QString>

#include <optional>

/// The bytes of the archive; nothing when it can't be made.
std::optional<QByteArray> packDataArchive(const QString& entryName, const QByteArray& contents);

/// The contents of the entry, whatever its name. Nothing unless the file is an archive of one entry that is whole and
/// of a believable size.
std::optional<QByteArray> readDataArchive(const QString& path);
