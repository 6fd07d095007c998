#pragma once

#include <QDateTime>
#include <QFileInfo>

/// Tells whether a file is still the one that was seen.
struct WfFileStamp {
    WfFileStamp() = default;
    explicit WfFileStamp(const QString& file) : path(file) {
        const QFileInfo info(file);
        size = info.size();
        modified = info.lastModified();
    }

    bool operator==(const WfFileStamp& other) const {
        return path == other.path && size == other.size && modified == other.modified;
    }

    QString path;
    qint64 size = -1;
    QDateTime modified;
};
