/*
 * Adds up notices by type and text in a map behind a mutex. The readers work on a copy taken under
 * the lock, so they hold it only briefly.
 */
#include "kit/db/notices.h"

OdDbNotices::OdDbNotices(const OdDbNotices& other) : m_counts(other.counts()) {}

OdDbNotices& OdDbNotices::operator=(const OdDbNotices& other) {
    // Copied before locking, so that two locks are never held at once. Crosswise assignments can't
    // deadlock, and neither can self-assignment.
    Counts copy = other.counts();
    const std::lock_guard lock(m_mutex);
    m_counts = std::move(copy);
    return *this;
}

OdDbNotices::Counts OdDbNotices::counts() const {
    const std::lock_guard lock(m_mutex);
    return m_counts;
}

void OdDbNotices::add(Type type, const OdString& text, size_t count, bool isDrawn) {
    if (count == 0)
        return;
    const std::lock_guard lock(m_mutex);
    Count& entry = m_counts[{type, text}];
    entry.count += count;
    // The latest call decides for the whole entry.
    entry.isDrawn = isDrawn;
}

std::vector<OdDbNotices::Notice> OdDbNotices::all() const {
    std::vector<Notice> notices;
    for (const auto& [key, count] : counts())
        notices.push_back({key.first, key.second, count.count, count.isDrawn});
    return notices;
}

size_t OdDbNotices::count(Type type) const {
    size_t sum = 0;
    for (const auto& [key, count] : counts())
        sum += key.first == type ? count.count : 0;
    return sum;
}

const char* OdDbNotices::typeName(Type type) {
    // In the order of Type, which is the index.
    constexpr const char* kNames[] = {"skipped", "repaired", "unknown", "converted", "lost"};
    return kNames[type];
}
