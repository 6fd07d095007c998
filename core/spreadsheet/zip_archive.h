#pragma once

#include <QByteArrayList>
#include <QStringList>

#include <memory>
#include <optional>

/// A zip archive in memory. What is not replaced stays as it was packed.
class WfZipArchive {
public:
    /// More than anything that we read from one; a small archive may hold an endless file.
    static constexpr quint64 kLargestEntry = 512 << 20;

    /// A new one for no bytes; nothing for bytes that are no archive.
    static std::optional<WfZipArchive> open(const QByteArray& bytes);

    QStringList entryNames() const;
    /// Without regard to letter case.
    bool contains(const QString& name) const;
    /// Nothing when the entry is missing, damaged or too large.
    std::optional<QByteArray> read(const QString& name, quint64 largest = kLargestEntry) const;
    /// Adds an entry or replaces the one of that name.
    bool write(const QString& name, const QByteArray& contents);
    /// The finished archive; nothing on failure. Nothing else may be called afterwards.
    std::optional<QByteArray> finish();

private:
    struct Data;
    explicit WfZipArchive(std::shared_ptr<Data> data) : m_data(std::move(data)) {}

    std::shared_ptr<Data> m_data;
};
