#include "core/spreadsheet/zip_archive.h"

#include <zip.h>

#include <cstdlib>
#include <cstring>
#include <limits>

namespace {

constexpr zip_flags_t kAnyCase = ZIP_FL_NOCASE | ZIP_FL_ENC_GUESS;

using Entry = std::unique_ptr<zip_file_t, decltype(&zip_fclose)>;
using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;

Source memorySource(const QByteArray& bytes) {
    return {zip_source_buffer_create(bytes.constData(), zip_uint64_t(bytes.size()), 0, nullptr), zip_source_free};
}

/// Reads to the end, where an entry's checksum is tested.
template <class Read> std::optional<QByteArray> readAll(quint64 largest, Read read) {
    QByteArray bytes;
    char buffer[1 << 16];
    while (quint64(bytes.size()) <= largest) {
        const zip_int64_t count = read(buffer, sizeof buffer);
        if (count <= 0)
            return count == 0 ? std::optional(bytes) : std::nullopt;
        bytes.append(buffer, int(count));
    }
    return std::nullopt;
}

/// The library owns these bytes. When it writes an archive over itself it keeps the beginning of the old buffer, and
/// later frees that whoever it belonged to.
Source ownedSource(const QByteArray& bytes) {
    // It would forget a buffer that holds nothing.
    if (bytes.isEmpty())
        return {zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free};
    void* copy = std::malloc(size_t(bytes.size()));
    if (!copy)
        return {nullptr, zip_source_free};
    std::memcpy(copy, bytes.constData(), size_t(bytes.size()));
    Source source(zip_source_buffer_create(copy, zip_uint64_t(bytes.size()), 1, nullptr), zip_source_free);
    if (!source)
        std::free(copy);
    return source;
}

} // namespace

struct WfZipArchive::Data {
    QByteArrayList contents; ///< The archive reads them when it is closed.
    Source target{nullptr, zip_source_free};
    std::unique_ptr<zip_t, decltype(&zip_discard)> zip{nullptr, zip_discard};
};

std::optional<WfZipArchive> WfZipArchive::open(const QByteArray& bytes) {
    auto data = std::make_shared<Data>();
    data->target = ownedSource(bytes);
    if (data->target)
        data->zip.reset(zip_open_from_source(data->target.get(), bytes.isEmpty() ? ZIP_TRUNCATE : 0, nullptr));
    if (!data->zip)
        return std::nullopt;
    // An archive takes over the sources that it has accepted, and ends with a successful close.
    zip_source_keep(data->target.get());
    return WfZipArchive(std::move(data));
}

QStringList WfZipArchive::entryNames() const {
    QStringList names;
    for (zip_int64_t i = 0; i < zip_get_num_entries(m_data->zip.get(), 0); ++i)
        names << QString::fromUtf8(zip_get_name(m_data->zip.get(), zip_uint64_t(i), 0));
    return names;
}

bool WfZipArchive::contains(const QString& name) const {
    return zip_name_locate(m_data->zip.get(), name.toUtf8(), kAnyCase) >= 0;
}

std::optional<QByteArray> WfZipArchive::read(const QString& name, quint64 largest) const {
    zip_stat_t status;
    const zip_int64_t index = zip_name_locate(m_data->zip.get(), name.toUtf8(), kAnyCase);
    if (index < 0 || zip_stat_index(m_data->zip.get(), zip_uint64_t(index), 0, &status) < 0 || status.size > largest)
        return std::nullopt;
    const Entry entry(zip_fopen_index(m_data->zip.get(), zip_uint64_t(index), 0), zip_fclose);
    if (!entry)
        return std::nullopt;
    return readAll(largest, [&](char* buffer, size_t size) { return zip_fread(entry.get(), buffer, size); });
}

bool WfZipArchive::write(const QString& name, const QByteArray& contents) {
    m_data->contents << contents;
    Source source = memorySource(m_data->contents.last());
    if (!source)
        return false;
    const zip_int64_t index = zip_name_locate(m_data->zip.get(), name.toUtf8(), kAnyCase);
    const bool isTaken = index < 0 ? zip_file_add(m_data->zip.get(), name.toUtf8(), source.get(), ZIP_FL_ENC_UTF_8) >= 0
                                   : zip_file_replace(m_data->zip.get(), zip_uint64_t(index), source.get(), 0) == 0;
    if (isTaken)
        std::ignore = source.release();
    return isTaken;
}

std::optional<QByteArray> WfZipArchive::finish() {
    if (zip_close(m_data->zip.get()) < 0)
        return std::nullopt;
    std::ignore = m_data->zip.release();
    if (zip_source_open(m_data->target.get()) < 0)
        return std::nullopt;
    return readAll(std::numeric_limits<int>::max(),
                   [&](char* buffer, size_t size) { return zip_source_read(m_data->target.get(), buffer, size); });
}
