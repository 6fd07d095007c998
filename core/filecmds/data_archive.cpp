#include "core/filecmds/data_archive.h"

#include "core/spreadsheet/zip_archive.h"

#include <QFile>

std::optional<QByteArray> packDataArchive(const QString& entryName, const QByteArray& contents) {
    std::optional<WfZipArchive> archive = WfZipArchive::open({});
    return archive && archive->write(entryName, contents) ? archive->finish() : std::nullopt;
}

std::optional<QByteArray> readDataArchive(const QString& path) {
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    const std::optional<WfZipArchive> archive = bytes.isEmpty() ? std::nullopt : WfZipArchive::open(bytes);
    const QStringList names = archive ? archive->entryNames() : QStringList();
    return names.size() == 1 ? archive->read(names.first()) : std::nullopt;
}
