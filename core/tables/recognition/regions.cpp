/*
 * Finds the places of tables on a sheet by joining level and upright lines that touch into groups.
 * Groups that look like the sheet's border or have too few lines are dropped, and the others take
 * the texts that their boxes meet. Lines and texts move from the frame into its regions, while
 * slanted lines and unclaimed texts stay behind. A region can be grown later, once lines were
 * added to it. The order of the steps matters, since a region that is dropped takes along what it
 * already holds.
 */
#include "core/tables/recognition/regions.h"

#include "core/drawing/box_index.h"
#include "core/tables/recognition/debug_images.h"
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/region_outlines.h"

#include <map>
#include <numeric>

namespace {

/// Things that were found to belong together.
class Groups {
public:
    // Each item starts as a group of its own, led by itself.
    explicit Groups(size_t count) : m_leader(count) { std::iota(m_leader.begin(), m_leader.end(), size_t(0)); }

    /// The greatest of the group.
    size_t leaderOf(size_t i) {
        // On the way up each item passed is hung onto the leader of its leader, which shortens
        // later searches. That is why this can't be const.
        while (m_leader[i] != i)
            i = m_leader[i] = m_leader[m_leader[i]];
        return i;
    }
    // The greater leader wins, so a leader stays the greatest of its group: after join(2, 5) and
    // join(5, 9) all three are led by 9. The order of regions in groupConnectedLines() rests on
    // that.
    void join(size_t a, size_t b) {
        const size_t first = leaderOf(a), second = leaderOf(b);
        m_leader[std::min(first, second)] = std::max(first, second);
    }

private:
    std::vector<size_t> m_leader;
};

/// How far a line may lean and still be one of a table; below 0 for a slanted one.
double straightnessOf(const WfTableLine& line, double tolerance) {
    const double dx = std::abs(line.p1.x - line.p2.x), dy = std::abs(line.p1.y - line.p2.y);
    // The longer the line, the more it may lean, but never less than the tolerance. A line without
    // length counts as straight.
    const double allowed = std::max(tolerance, kTableSlope * std::max(dx, dy));
    return std::min(dx, dy) <= allowed ? allowed : -1;
}

// Takes the straight lines out of `lines` and leaves the slanted ones there, in their old order.
std::vector<WfTableRegion> groupConnectedLines(WfTableLines& lines, double tolerance) {
    const double distance = tolerance / 2;
    std::vector<double> straightness;
    for (const WfTableLine& line : lines)
        straightness.push_back(straightnessOf(line, tolerance));

    const WfBoxIndex index(lines, [](const WfTableLine& line) { return boxOf(line); });
    Groups groups(lines.size());
    for (size_t i = 0; i < lines.size(); ++i) {
        if (straightness[i] < 0)
            continue;
        // Each pair is looked at once, from its lower index. It is tested with the leeway of line
        // i, which is at least the full tolerance, and again with half the tolerance; one success
        // is enough to join them.
        index.forEachNear(grown(boxOf(lines[i]), distance), [&](size_t j) {
            if (j > i && straightness[j] >= 0 &&
                (segmentsTouch(lines[i], lines[j], straightness[i], distance) ||
                 segmentsTouch(lines[i], lines[j], distance, distance)))
                groups.join(i, j);
        });
    }

    // Regions, and the lines in them, come from the last to the first.
    std::map<size_t, WfTableRegion, std::greater<>> regionOf;
    WfTableLines slanted;
    // Counts down to 0 without letting the unsigned index wrap inside the loop. A slanted line
    // never reaches the map, so no empty region comes up for it.
    for (size_t i = lines.size(); i-- > 0;)
        (straightness[i] < 0 ? slanted : regionOf[groups.leaderOf(i)].lines).push_back(lines[i]);
    // They were gathered from the last to the first, so they are turned round again.
    lines.assign(slanted.rbegin(), slanted.rend());

    std::vector<WfTableRegion> regions;
    for (auto& [leader, region] : regionOf) {
        region.rect = boxOf(region.lines);
        regions.push_back(std::move(region));
    }
    return regions;
}

OdGePoint2d nearestIn(const OdGeExtents2d& rect, const OdGePoint2d& point) {
    return {std::clamp(point.x, rect.minPoint().x, rect.maxPoint().x),
            std::clamp(point.y, rect.minPoint().y, rect.maxPoint().y)};
}

/// The borders of a sheet and of its title block join no tables, but they close those that hang from them.
void closeAtBorders(std::vector<WfTableRegion>& regions, const WfTableFrame& frame, double tolerance) {
    // With a tolerance of 1 and a border along x = 0, a region with line ends at (0,50) and (0,80)
    // gets a line between these two. The added line counts as one of the region's own when small
    // regions are dropped later.
    WfTableLines borders = edgesOf(frame.innerRect);
    if (frame.cornerRect) {
        for (const WfTableLine& edge : edgesOf(*frame.cornerRect))
            borders.push_back(edge);
    }
    for (WfTableRegion& region : regions) {
        for (const WfTableLine& border : borders) {
            const OdGeExtents2d place = grown(boxOf(border), tolerance);
            OdGeExtents2d ends;
            for (const WfTableLine& line : region.lines) {
                for (const OdGePoint2d& end : {line.p1, line.p2}) {
                    if (place.contains(end))
                        ends.addPoint(end);
                }
            }
            // Ends that all lie at one spot span nothing that could be closed. The new line stays
            // within the box of ends that the region already has, so `rect` needs no update.
            if (ends.isValidExtents() && !pointsNear(ends.minPoint(), ends.maxPoint(), tolerance))
                region.lines.push_back({nearestIn(ends, border.p1), nearestIn(ends, border.p2)});
        }
    }
}

template <class Test> void dropRegions(std::vector<WfTableRegion>& regions, Test test) {
    regions.erase(std::remove_if(regions.begin(), regions.end(), test), regions.end());
}

/// What repeats the inner border, or on a sheet with a single border lies along its title block.
void dropFrameLikeRegions(std::vector<WfTableRegion>& regions, const WfTableFrame& frame, double tolerance) {
    // A sheet has a single border when its outer and inner rectangle are of the same size.
    const OdGeVector2d outer = frame.frameRect.diagonal(), inner = frame.innerRect.diagonal();
    const bool hasOneBorder = isWithin(outer.x, inner.x, kTableSame) && isWithin(outer.y, inner.y, kTableSame);
    dropRegions(regions, [&](const WfTableRegion& region) {
        const OdGePoint2d low = region.rect.minPoint(), high = region.rect.maxPoint();
        // One corner and both sides are enough to tell that two rectangles match.
        if (pointsNear(low, frame.innerRect.minPoint(), tolerance) &&
            isWithin(widthOf(region.rect), inner.x, tolerance) && isWithin(heightOf(region.rect), inner.y, tolerance))
            return true;
        if (!hasOneBorder || !frame.cornerArea)
            return false;
        // The right sides must match, and either the upper or the lower ones. Here twice the
        // tolerance is allowed.
        const OdGePoint2d cornerLow = frame.cornerArea->minPoint(), cornerHigh = frame.cornerArea->maxPoint();
        return isWithin(high.x, cornerHigh.x, 2 * tolerance) &&
               (isWithin(high.y, cornerHigh.y, 2 * tolerance) || isWithin(low.y, cornerLow.y, 2 * tolerance));
    });
}

/// A region without texts may still get some from one that it overlaps.
void dropLonelyTextlessRegions(std::vector<WfTableRegion>& regions) {
    const WfBoxIndex index(regions, [](const WfTableRegion& region) { return region.rect; });
    std::vector<bool> isDropped(regions.size());
    // Two textless regions that overlap keep each other here. If neither gets a text from a
    // neighbour later, the last step of identifyRegions() drops both.
    for (size_t i = regions.size(); i-- > 0;) {
        if (!regions[i].texts.empty())
            continue;
        isDropped[i] = true;
        index.forEachNear(regions[i].rect, [&](size_t j) {
            if (j != i && !isDropped[j] && regions[j].rect.intersects(regions[i].rect))
                isDropped[i] = false;
        });
    }
    removeMarked(regions, isDropped);
}

// Touching the box is enough for a text to be taken. Where several boxes meet it, the first region
// in order gets it, and resolveOverlappingRegions() may change that later.
void takeTexts(WfTableFrame& frame, std::vector<WfTableRegion>& regions) {
    const WfBoxIndex index(frame.texts, [](const WfTableText& text) { return text.rect; });
    std::vector<bool> isTaken(frame.texts.size());
    for (WfTableRegion& region : regions) {
        for (const size_t i : index.near(region.rect)) {
            if (isTaken[i] || !region.rect.intersects(frame.texts[i].rect))
                continue;
            isTaken[i] = true;
            region.texts.push_back(frame.texts[i]);
        }
    }
    // They go at the end, all at once, because the index and the marks count by the old positions.
    removeMarked(frame.texts, isTaken);
}

void dumpRegions(const WfTableFrame& frame, const std::vector<WfTableRegion>& regions, const QString& folder) {
    WfDebugImage image(folder, QString("frame_%1_sub_rects").arg(frame.index), frame.frameRect);
    for (const WfTableRegion& region : regions)
        image.drawLines(region.lines, Qt::green);
    for (const WfTableRegion& region : regions)
        image.drawRects({region.rect}, Qt::red);
}

} // namespace

void identifyRegions(WfTableFrame& frame, const WfTableIdentifyOptions& options) {
    // The four sides of a rectangle make no table; a fifth line can divide it.
    constexpr size_t kFewestLines = 5;
    const auto isDashed = [](const WfTableLine& line) { return line.dashed; };
    // Dashed lines leave the frame for good, not just for the grouping.
    frame.lines.erase(std::remove_if(frame.lines.begin(), frame.lines.end(), isDashed), frame.lines.end());
    WfDebugImage(options.debugFolder, QString("frame_%1_sub_lines").arg(frame.index), frame.frameRect)
        .drawLines(frame.lines, Qt::green);

    std::vector<WfTableRegion> regions = groupConnectedLines(frame.lines, options.tolerance);
    dropFrameLikeRegions(regions, frame, options.tolerance);
    closeAtBorders(regions, frame, options.tolerance);
    // Has to come after closeAtBorders(), whose lines count, and before takeTexts(), so that the
    // texts in a dropped region stay on the sheet. The later drops meet regions without texts.
    dropRegions(regions, [](const WfTableRegion& region) { return region.lines.size() < kFewestLines; });
    takeTexts(frame, regions);
    dropLonelyTextlessRegions(regions);
    resolveOverlappingRegions(frame, regions, options.debugFolder);
    dropRegions(regions, [](const WfTableRegion& region) { return region.texts.empty(); });
    if (!options.debugFolder.isEmpty())
        dumpRegions(frame, regions, options.debugFolder);
    sortForReading(regions, [](const WfTableRegion& region) { return region.rect; });
    frame.regions = std::move(regions);
}

void growRegion(WfTableFrame& frame, WfTableRegion& region) {
    // The box must be new before texts are looked for, since the test below goes by it.
    region.rect = boxOf(region.lines);
    moveItems(frame.texts, region.texts, [&](const WfTableText& text) { return region.rect.intersects(text.rect); });
}
