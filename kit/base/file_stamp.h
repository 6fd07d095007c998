#pragma once

#include <QDateTime>
#include <QFileInfo>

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

    QString path;
    qint64 size = -1;
    QDateTime modified;
};
