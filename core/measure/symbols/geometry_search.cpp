#include "core/measure/symbols/geometry_collector_p.h"
#include "core/measure/symbols/point_grid_p.h"
#include "core/measure/symbols/searches_p.h"

#include <numeric>
#include <optional>

namespace {

/// Lays the sample's items over those of the drawing, each time moved so that the first one fits.
class GeometryMatcher {
public:
    GeometryMatcher(const WfGeometryItems& sample, const WfGeometryItems& drawing, double tolerance)
        : m_sample(sample), m_drawing(drawing), m_tolerance(tolerance), m_used(drawing.items.size()),
          m_found(sample.items.size()), m_order(sample.items.size() - 1),
          m_grid(tolerance, m_order.empty() ? 0 : 2 * drawing.items.size()) {
        std::iota(m_order.begin(), m_order.end(), 1u);
        if (m_order.empty())
            return;
        for (auto number = uint32_t(drawing.items.size()); number-- > 0;) {
            const WfGeometryItem& item = drawing.items[number];
            const OdSpan<const OdGePoint2d> points = drawing.pointsOf(item);
            m_grid.add(points.front(), groupOf(item), number);
            if (item.isCurve() && points.front() != points.back())
                m_grid.add(points.back(), groupOf(item), number);
        }
    }

    /// The numbers of one occurrence's items, one for each of the sample, and how far it lies from the sample.
    template <class Report> void run(Report&& report) {
        for (uint32_t number = 0; number < m_drawing.items.size(); ++number) {
            const std::optional<OdGeVector2d> offset = m_used[number] ? std::nullopt : offsetOfFirst(number);
            if (!offset || !findOthers(*offset))
                continue;
            m_found[0] = number;
            for (const uint32_t found : m_found)
                m_used[found] = true;
            report(m_found, *offset);
        }
    }

private:
    static uint64_t groupOf(const WfGeometryItem& item) {
        return uint64_t(item.kind) << 56 ^ uint64_t(item.name) << 32 ^ item.pointCount;
    }

    bool isAt(const OdGePoint2d& point, const OdGePoint2d& expected) const {
        return std::abs(point.x - expected.x) < m_tolerance && std::abs(point.y - expected.y) < m_tolerance;
    }

    bool fits(const WfGeometryItem& item, const WfGeometryItem& sample, const OdGeVector2d& offset,
              bool reversed) const {
        const OdSpan<const OdGePoint2d> points = m_drawing.pointsOf(item), expected = m_sample.pointsOf(sample);
        for (size_t i = 0; i < points.size(); ++i)
            if (!isAt(points[reversed ? points.size() - 1 - i : i], expected[i] + offset))
                return false;
        return true;
    }

    /// From the sample to the item, if that equals the sample's first one.
    std::optional<OdGeVector2d> offsetOfFirst(uint32_t number) const {
        const WfGeometryItem &item = m_drawing.items[number], &first = m_sample.items[0];
        if (!item.isLike(first))
            return {};
        const OdSpan<const OdGePoint2d> points = m_drawing.pointsOf(item);
        const OdGePoint2d start = m_sample.pointsOf(first).front();
        if (const OdGeVector2d offset = points.front() - start; fits(item, first, offset, false))
            return offset;
        if (const OdGeVector2d offset = points.back() - start; item.isCurve() && fits(item, first, offset, true))
            return offset;
        return {};
    }

    /// Most candidates fail, and mostly for lack of the same item. So that one is asked for first.
    bool findOthers(const OdGeVector2d& offset) {
        constexpr size_t kCrowd = 32;
        const std::pair place(offset.x, offset.y);
        if (!m_hopeless.empty() && m_hopeless.count(place))
            return false;
        size_t asked = 0;
        for (size_t i = 0; i < m_order.size(); ++i) {
            const uint32_t index = m_order[i];
            const WfGeometryItem& sample = m_sample.items[index];
            const auto isIt = [&](uint32_t number) {
                const WfGeometryItem& item = m_drawing.items[number];
                ++asked;
                return item.isLike(sample) &&
                       (fits(item, sample, offset, false) || (item.isCurve() && fits(item, sample, offset, true)));
            };
            m_found[index] = m_grid.first(m_sample.pointsOf(sample).front() + offset, groupOf(sample), m_used, isIt);
            if (m_found[index] == PointGrid::kNone) {
                std::rotate(m_order.begin(), m_order.begin() + long(i), m_order.begin() + long(i) + 1);
                if (asked > kCrowd)
                    m_hopeless.insert(place);
                return false;
            }
        }
        return true;
    }

    const WfGeometryItems &m_sample, &m_drawing;
    const double m_tolerance;
    std::vector<bool> m_used;
    std::vector<uint32_t> m_found; ///< By the sample's items.
    std::vector<uint32_t> m_order; ///< In which the sample's items behind the first are looked for.
    PointGrid m_grid;
    /// Offsets at which the rest was missing among a crowd. It won't come, and thousands of first items may lie there.
    std::set<std::pair<double, double>> m_hopeless;
};

/// An entity may have drawn several items.
void removeRepeated(std::vector<WfEntityPath>& paths) {
    std::set<WfEntityPath> known;
    const auto isKnown = [&](const WfEntityPath& path) { return !known.insert(path).second; };
    if (paths.size() > 1)
        paths.erase(std::remove_if(paths.begin(), paths.end(), isKnown), paths.end());
}

} // namespace

std::vector<WfSymbolHitGroup> matchEntities(const OdDbObjectIdArray& sample, double tolerance) {
    const WfEntityGeometryCollector collector(sample, tolerance);
    const WfGeometryItems& items = collector.sampleItems();
    if (items.items.empty())
        return {};
    std::vector<WfSymbolHitGroup> hits{sampleGroup(sample)};
    const OdGeExtents2d box = hits[0].box;
    const WfGeometryItems drawing = collector.collectFromModelSpace(*sample[0].database());
    GeometryMatcher(items, drawing, tolerance).run([&](const std::vector<uint32_t>& found, const OdGeVector2d& offset) {
        WfSymbolHitGroup& hit = hits.emplace_back();
        hit.box = {box.minPoint() + offset, box.maxPoint() + offset};
        for (const uint32_t number : found) {
            hit.isFrozen |= drawing.items[number].isFrozen;
            hit.paths.push_back(drawing.pathOf(drawing.items[number]));
        }
        removeRepeated(hit.paths);
    });
    return hits;
}
