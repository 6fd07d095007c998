#pragma once

#include <QDateTime>
#include <QFileInfo>

/// Whether two names lead to one file, by links or in any other way.
bool odIsSameFile(const QString& a, const QString& b);

/// Tells whether a file is still the one that was seen.
struct OdFileStamp {
    OdFileStamp() = default;
    explicit OdFileStamp(const QString& file) : path(file) {
        const QFileInfo info(file);
        size = info.size();
        modified = info.lastModified();
    }

    bool operator==(const OdFileStamp& other) const {
        return path == other.path && size == other.size && modified == other.modified;
    }
    bool operator!=(const OdFileStamp& other) const { return !(*this == other); }
    /// Whether somebody has written the file since.
    bool isOutdated() const { return OdFileStamp(path) != *this; }

    QString path;
    qint64 size = -1;
    QDateTime modified;
};
