#pragma once

#include "kit/ge/point.h"

#include <cstdint>
#include <vector>

inline bool isNearBy(const OdGePoint2d& a, const OdGePoint2d& b, double tolerance) {
    return std::abs(a.x - b.x) < tolerance && std::abs(a.y - b.y) < tolerance;
}

/// Finds numbered things by points that may be off by a tolerance in x and in y. What is searched for together shares a
/// group, so that crowds of other things at the same place cost nothing.
class PointGrid {
public:
    static constexpr uint32_t kNone = UINT32_MAX;

    PointGrid(double tolerance, size_t expected) : m_tolerance(tolerance) {
        size_t buckets = 64;
        while (buckets < 2 * expected)
            buckets *= 2;
        m_heads.resize(buckets, kNone);
        m_entries.reserve(expected);
    }

    /// Add the highest number first. One thing may have several points.
    void add(const OdGePoint2d& point, uint64_t group, uint32_t number) {
        uint32_t& head = m_heads[bucketOf(cellOf(point.x), cellOf(point.y), group)];
        m_entries.push_back({number, head});
        head = uint32_t(m_entries.size() - 1);
    }

    /// The lowest number near the point that isn't used and passes the test, which also gets strangers. What is used
    /// stays so and is forgotten here, or thousands of equal things on one spot would be passed again and again.
    template <class Test>
    uint32_t first(const OdGePoint2d& point, uint64_t group, const std::vector<bool>& used, Test&& test) {
        uint32_t best = kNone;
        const double columns[] = {cellOf(point.x - m_tolerance), cellOf(point.x + m_tolerance)};
        const double rows[] = {cellOf(point.y - m_tolerance), cellOf(point.y + m_tolerance)};
        for (int cell = 0; cell < 4; ++cell) {
            const int x = cell & 1, y = cell >> 1;
            if ((x && columns[0] == columns[1]) || (y && rows[0] == rows[1]))
                continue;
            uint32_t* link = &m_heads[bucketOf(columns[x], rows[y], group)];
            while (*link != kNone && m_entries[*link].number < best) {
                Entry& entry = m_entries[*link];
                if (used[entry.number])
                    *link = entry.next;
                else if (test(entry.number))
                    best = entry.number;
                else
                    link = &entry.next;
            }
        }
        return best;
    }

private:
    struct Entry {
        uint32_t number, next;
    };

    /// Cells are somewhat wider than a search is, or rounding could make that reach over three of them.
    double cellOf(double coordinate) const { return std::floor(coordinate / (2.5 * m_tolerance)); }
    size_t bucketOf(double column, double row, uint64_t group) const {
        constexpr uint64_t kMix = 0x9E3779B97F4A7C15u;
        uint64_t hash = (group ^ uint64_t(int64_t(column))) * kMix;
        hash = (hash ^ hash >> 32 ^ uint64_t(int64_t(row))) * kMix;
        return (hash >> 32) & (m_heads.size() - 1);
    }

    double m_tolerance;
    std::vector<uint32_t> m_heads;
    std::vector<Entry> m_entries;
};
