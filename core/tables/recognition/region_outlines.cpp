/*
 * Settles who gets a text where the boxes of regions overlap. A region with such a box that isn't
 * a plain rectangle gets the convex hull of its line ends as an outline and gives its texts back
 * to the sheet. Then the sheet's loose texts are dealt out again among the overlapping regions,
 * and those that find no taker stay with the sheet. Outlines have to be set before texts are dealt
 * out, because a region with an empty outline is taken for a rectangle and wins at once.
 */
#include "core/tables/recognition/region_outlines.h"

#include "core/drawing/box_index.h"
#include "core/tables/recognition/debug_images.h"
#include "core/tables/recognition/frame_content.h"
#include "core/tables/recognition/geometry.h"
#include "kit/ge/polygon.h"

namespace {

std::vector<OdGePoint2d> linePoints(const WfTableLines& lines) {
    std::vector<OdGePoint2d> points;
    for (const WfTableLine& line : lines) {
        points.push_back(line.p1);
        points.push_back(line.p2);
    }
    return points;
}

/// Four corners always lie on the box of what they are a hull of, unless something is turned.
bool isPlainRectangle(const std::vector<OdGePoint2d>& hull, const OdGeExtents2d& rect) {
    // Compared exactly, without a tolerance. A hull of (0,0), (4,0), (3,2), (0,2) has four corners
    // too, but x = 3 is neither 0 nor 4, so it keeps its outline.
    const auto isCorner = [&](const OdGePoint2d& point) {
        return (point.x == rect.minPoint().x || point.x == rect.maxPoint().x) &&
               (point.y == rect.minPoint().y || point.y == rect.maxPoint().y);
    };
    return hull.size() == 4 && std::all_of(hull.begin(), hull.end(), isCorner);
}

// Adds the way across to the way up instead of measuring straight: from (0,0) to (3,4) it is 7,
// not 5.
double steps(const OdGePoint2d& a, const OdGePoint2d& b) {
    return std::abs(a.x - b.x) + std::abs(a.y - b.y);
}

/// Regions that overlap others, and who of them gets which text.
class OverlapResolver {
public:
    // The index and the marks go by positions in `regions`, so none may be added, removed or
    // reordered while the resolver is in use.
    explicit OverlapResolver(std::vector<WfTableRegion>& regions)
        : m_regions(regions), m_index(regions, [](const WfTableRegion& region) { return region.rect; }) {
        for (size_t i = 0; i < regions.size(); ++i) {
            const std::vector<size_t> near = m_index.near(regions[i].rect);
            // What the index finds is tested again, and i itself is left out, as its box meets
            // itself.
            const auto overlaps = [&](size_t j) { return j != i && regions[j].rect.intersects(regions[i].rect); };
            m_overlaps.push_back(std::any_of(near.begin(), near.end(), overlaps));
        }
    }

    bool hasOverlaps() const { return std::count(m_overlaps.begin(), m_overlaps.end(), true) > 0; }

    /// Those that are no rectangles give their texts back.
    void setOutlines(WfTableTexts& texts) {
        for (size_t i = 0; i < m_regions.size(); ++i) {
            WfTableRegion& region = m_regions[i];
            // A region without overlaps gets an empty hull here and is skipped by the size test
            // below. Points that all lie on one line leave a hull of two, which still counts as an
            // outline.
            const auto hull = m_overlaps[i] ? hullPolygon(linePoints(region.lines)) : std::vector<OdGePoint2d>();
            if (hull.size() < 2 || isPlainRectangle(hull, region.rect))
                continue;
            region.outline = hull;
            // Back on the sheet, they are dealt out by distribute() together with those that no
            // region had.
            std::move(region.texts.begin(), region.texts.end(), std::back_inserter(texts));
            region.texts.clear();
        }
    }

    void distribute(WfTableTexts& texts) {
        WfTableTexts left;
        for (WfTableText& text : texts) {
            if (WfTableRegion* region = regionFor(text.rect))
                region->texts.push_back(std::move(text));
            else
                left.push_back(std::move(text));
        }
        texts = std::move(left);
    }

private:
    // The first rectangle whose box meets the text takes it. Without one, a single outlined region
    // gets the text even if it lies outside the outline. Among several, the outline must hold the
    // centre of the text, and the nearest of those that do wins. Null if none is left.
    WfTableRegion* regionFor(const OdGeExtents2d& text) {
        std::vector<WfTableRegion*> outlined;
        for (const size_t i : m_index.near(text)) {
            WfTableRegion& region = m_regions[i];
            if (!m_overlaps[i] || !region.rect.intersects(text))
                continue;
            if (region.outline.empty())
                return &region;
            outlined.push_back(&region);
        }
        if (outlined.size() == 1)
            return outlined.front();
        const OdGePoint2d centre = text.center();
        const auto isOutside = [&](const WfTableRegion* region) { return !odPolygonContains(region->outline, centre); };
        outlined.erase(std::remove_if(outlined.begin(), outlined.end(), isOutside), outlined.end());
        const auto isNearer = [&](const WfTableRegion* a, const WfTableRegion* b) {
            return distanceTo(*a, centre) < distanceTo(*b, centre);
        };
        return outlined.empty() ? nullptr : *std::min_element(outlined.begin(), outlined.end(), isNearer);
    }

    // Goes by the ends of lines, not by what lies between them: a line from (0,0) to (100,0) is 51
    // away from the point (50,1).
    static double distanceTo(const WfTableRegion& region, const OdGePoint2d& point) {
        double nearest = HUGE_VAL;
        for (const WfTableLine& line : region.lines)
            nearest = std::min({nearest, steps(line.p1, point), steps(line.p2, point)});
        return nearest;
    }

    std::vector<WfTableRegion>& m_regions;
    WfBoxIndex m_index;
    std::vector<bool> m_overlaps;
};

} // namespace

// Fewer than three different points come back as they are, sorted. Of (0,0), (2,0), (4,0), (4,4),
// (0,4) the point (2,0) is dropped, since it lies on a straight side and doesn't turn the way.
std::vector<OdGePoint2d> hullPolygon(std::vector<OdGePoint2d> points) {
    const auto isBefore = [](const auto& a, const auto& b) { return std::pair(a.x, a.y) < std::pair(b.x, b.y); };
    std::sort(points.begin(), points.end(), isBefore);
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.size() < 3)
        return points;
    // The lower side from left to right, then the upper one back. A point must turn the way to the left to stay.
    std::vector<OdGePoint2d> hull;
    const auto addSide = [&hull](auto begin, auto end) {
        // Points before `start` belong to the finished side, and the loop below may not take them
        // away again.
        const size_t start = hull.size();
        for (auto point = begin; point != end; ++point) {
            while (hull.size() >= start + 2 &&
                   (hull.back() - hull[hull.size() - 2]).crossProduct(*point - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(*point);
        }
        // The last point of a side is the first of the other, so it would otherwise stand in the
        // hull twice.
        hull.pop_back();
    };
    addSide(points.begin(), points.end());
    addSide(points.rbegin(), points.rend());
    return hull;
}

void resolveOverlappingRegions(WfTableFrame& frame, std::vector<WfTableRegion>& regions, const QString& debugFolder) {
    OverlapResolver resolver(regions);
    if (!resolver.hasOverlaps())
        return;
    resolver.setOutlines(frame.texts);
    if (!debugFolder.isEmpty()) {
        WfDebugImage image(debugFolder, QString("frame_%1_sub_polygon").arg(frame.index), frame.frameRect);
        for (const WfTableRegion& region : regions) {
            WfTableLines edges;
            // The remainder leads from the last corner back to the first and closes the polygon.
            for (size_t i = 0; i < region.outline.size(); ++i)
                edges.push_back({region.outline[i], region.outline[(i + 1) % region.outline.size()]});
            if (!edges.empty())
                image.drawLines(region.lines, Qt::green);
            image.drawLines(edges, Qt::red);
        }
    }
    // A region may come out of this without texts; identifyRegions() drops such ones afterwards.
    resolver.distribute(frame.texts);
}
