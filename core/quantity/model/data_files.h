#pragma once

// Quantity files as files: where they lie, their versions, backups, and safe writing.

#include "kit/base/file_stamp.h"

#include <QJsonObject>

#include <functional>
#include <future>
#include <optional>

inline constexpr char kQuantityFileVersion[] = "1.4";

/// With a slash at its end; made when it is missing.
QString quantityDataFolder();
/// Absolute, clean, with slashes: the form in which the index holds a drawing's path.
QString normalizeQuantityPath(const QString& path);
/// Equal, or two ways to one file. Case matters, unless the path has a drive letter.
bool isSamePath(const QString& a, const QString& b);

/// The old file stays whole unless all bytes of the new one are on the disk.
bool writeFileSafely(const QString& path, const QByteArray& bytes, QString* error = nullptr);
std::optional<QByteArray> readWholeFile(const QString& path);

struct WfWrittenFile {
    OdFileStamp stamp;
    QString error; ///< Empty when the file is complete.
};
/// Does what writeFileSafely() does beside the calling thread, and calls `atEnd` there.
std::shared_future<WfWrittenFile> startWritingFile(const QString& path, const QByteArray& bytes,
                                                   const std::function<void()>& atEnd);

/// Copies a quantity file beside itself, unless such a copy is there, and keeps the ten newest. The copy's path, or
/// empty on failure.
QString backUpQuantityData(const QString& file);
bool isQuantityBackup(const QString& fileName);

/// Nothing unless the bytes are quantity data.
std::optional<QJsonObject> parseQuantityData(const QByteArray& bytes);
/// Nothing unless the file holds quantity data. The last one is kept, since opening a drawing asks several times.
std::optional<QJsonObject> readQuantityJson(const QString& file);
/// The same for the last time.
std::optional<QJsonObject> takeQuantityJson(const QString& file);

/// Whether there is more than the marks of a comparison; also where that can't be read. Most of our own files need not
/// be read whole.
bool holdsMeasurements(const QString& file);

/// A text at the top of a file: "Version", "AppVersion" or "Drawing". Our own files need not be read whole for it.
QString readQuantityFileHead(const QString& file, const QString& key);
QString readQuantityDataVersion(const QByteArray& bytes, QString& appVersion);
/// Below, at or above 0. No version is older than any.
int compareQuantityFileVersions(const QString& a, const QString& b);
