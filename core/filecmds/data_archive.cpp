#include "core/filecmds/data_archive.h"

#include <QFile>

#include <zip.h>

#include <memory>

namespace {

constexpr zip_uint64_t largestEntry = 512 << 20;

using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;
using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;

Source memorySource(const QByteArray& bytes) {
    return {zip_source_buffer_create(bytes.constData(), zip_uint64_t(bytes.size()), 0, nullptr), zip_source_free};
}

/// Reads to the end, where an entry's checksum is tested.
template <class Read> std::optional<QByteArray> readAll(Read read) {
    QByteArray bytes;
    char buffer[1 << 16];
    while (zip_uint64_t(bytes.size()) <= largestEntry) {
        const zip_int64_t count = read(buffer, sizeof buffer);
        if (count <= 0)
            return count == 0 ? std::optional(bytes) : std::nullopt;
        bytes.append(buffer, int(count));
    }
    return std::nullopt;
}

} // namespace

std::optional<QByteArray> packDataArchive(const QString& entryName, const QByteArray& contents) {
    const Source target = memorySource({});
    Source entry = memorySource(contents);
    Archive archive(target && entry ? zip_open_from_source(target.get(), ZIP_TRUNCATE, nullptr) : nullptr, zip_discard);
    if (!archive)
        return std::nullopt;

    // An archive takes over the sources that it has accepted, and ends with a successful close.
    zip_source_keep(target.get());
    if (zip_file_add(archive.get(), entryName.toUtf8(), entry.get(), ZIP_FL_ENC_UTF_8) < 0)
        return std::nullopt;
    std::ignore = entry.release();
    if (zip_close(archive.get()) < 0)
        return std::nullopt;
    std::ignore = archive.release();

    if (zip_source_open(target.get()) < 0)
        return std::nullopt;
    return readAll([&](char* buffer, size_t size) { return zip_source_read(target.get(), buffer, size); });
}

std::optional<QByteArray> readDataArchive(const QString& path) {
    const Archive archive(zip_open(QFile::encodeName(path), ZIP_RDONLY, nullptr), zip_discard);
    zip_stat_t status;
    if (!archive || zip_get_num_entries(archive.get(), 0) != 1 || zip_stat_index(archive.get(), 0, 0, &status) < 0 ||
        status.size > largestEntry)
        return std::nullopt;
    const Entry entry(zip_fopen_index(archive.get(), 0, 0), zip_fclose);
    if (!entry)
        return std::nullopt;
    return readAll([&](char* buffer, size_t size) { return zip_fread(entry.get(), buffer, size); });
}
