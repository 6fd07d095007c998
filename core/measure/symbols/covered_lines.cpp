#include "core/drawing/box_index.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/db/records/curves.h"
#include "kit/gi/vectorizer.h"

#include <unordered_map>

namespace {

struct Side {
    OdGePoint2d from, to;
    size_t owner;
    OdRgb color;
    bool isOfFill; ///< The border of an area that hides what lies under it.

    OdGeExtents2d box() const {
        OdGeExtents2d box;
        box.addPoint(from);
        box.addPoint(to);
        return box;
    }
    double length() const { return (to - from).length(); }
    bool hasNear(const OdGePoint2d& point, double tolerance) const {
        const OdGeVector2d along = to - from;
        const double square = along.dotProduct(along);
        const double share = square > 0 ? std::clamp((point - from).dotProduct(along) / square, 0.0, 1.0) : 0;
        return (from + along * share - point).length() < tolerance;
    }
};

/// Lists the straight sides of what is seen of entities, and counts what else each of them draws.
class SideSink : public OdGiPrimitiveSink {
public:
    explicit SideSink(const OdDbObjectIdArray& entities) : partCounts(entities.size()) {
        OdGiVectorizer vectorizer(*this, {kOdGiForExtents});
        for (; m_owner < entities.size(); ++m_owner)
            vectorizer.draw(entities[m_owner]);
    }

    std::vector<Side> sides;
    std::vector<size_t> partCounts; ///< Sides and all else, by entity.

private:
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        partCounts[m_owner] += std::max(points.size(), size_t(2)) - 1;
        addSides(at.toWorld, points, at.resolve(style), false);
    }
    void addSides(const OdGeMatrix3d& toWorld, OdSpan<const OdGePoint3d> points, const OdGiAppearance& look,
                  bool isOfFill) {
        for (size_t i = 1; i < points.size() && !look.off && !look.frozen; ++i) {
            const Side side{(toWorld * points[i - 1]).convert2d(), (toWorld * points[i]).convert2d(), m_owner,
                            look.color.rgb(), isOfFill};
            // What is further out is damage, and may be no number.
            if (side.from.asVector().length() < kOdGiFar && side.to.asVector().length() < kOdGiFar)
                sides.push_back(side);
        }
    }
    void path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle& style) override {
        const std::vector<OdGePoint3d>& points = path.points();
        for (size_t i = 1; i < points.size(); ++i) {
            if (path.bends().empty() || path.bends()[i].bulge == 0)
                polyline(at, OdSpan<const OdGePoint3d>(points).subspan(i - 1, 2), style);
            else
                ++partCounts[m_owner];
        }
    }
    void text(const OdGiTraversal&, const OdGiTextRun&, const OdGiStyle&) override { ++partCounts[m_owner]; }
    void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override {
        ++partCounts[m_owner];
        addFill(at.toWorld, loops, at.resolve(style));
    }
    void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) override {
        ++partCounts[m_owner];
        if (hatch.pattern.empty())
            addFill(at.toWorld * hatch.plane, hatch.loops, at.resolve(style));
    }
    void addFill(const OdGeMatrix3d& toWorld, OdSpan<const OdGiPath> loops, const OdGiAppearance& look) {
        for (const OdGiPath& loop : loops) {
            std::vector<OdGePoint3d> corners = loop.points();
            if (!loop.bends().empty() || corners.empty())
                continue;
            corners.push_back(corners.front());
            addSides(toWorld, corners, look, true);
        }
    }

    size_t m_owner = 0;
};

bool mayBeUnseen(OdDbObjectId entity) {
    return entity.data<LineData>() || entity.data<PolylineData>() || entity.data<ArcData>();
}

/// With a width or a weight it would be a dot.
bool isSpeck(OdDbObjectId id, double size) {
    constexpr int kLastThin = 25;
    const auto* entity = id.data<EntityData>();
    const auto* polyline = id.data<PolylineData>();
    return mayBeUnseen(id) && (!polyline || polyline->widthsAt(0).start + polyline->widthsAt(0).end == 0) &&
           odgiResolve({entity->layer, {}, {}, {}, 1, entity->lineWeight}, nullptr).lineWeight <= kLastThin &&
           entitiesExtents({id}).diagonal().length() < size;
}

/// Tells which of some entities of one space are drawn over others.
class DrawOrder {
public:
    explicit DrawOrder(const OdDbObjectIdArray& entities) : m_entities(entities) {}

    bool isOver(size_t upper, size_t lower) {
        if (m_ranks.empty())
            rank();
        return m_ranks[upper] > m_ranks[lower];
    }

private:
    void rank() {
        std::unordered_map<OdDbObjectId, size_t> numbers;
        for (const OdDbObjectId entity : m_entities)
            numbers.emplace(entity, numbers.size());
        m_ranks.resize(m_entities.size());
        size_t next = 0;
        for (const OdDbObjectId entity : odgiDrawOrder(m_entities[0].ownerId()))
            if (const auto found = numbers.find(entity); found != numbers.end())
                m_ranks[found->second] = next++;
    }

    const OdDbObjectIdArray& m_entities;
    std::vector<size_t> m_ranks; ///< Empty until somebody asks: a space may hold millions.
};

} // namespace

OdDbObjectIdArray withoutUnseenLines(const OdDbObjectIdArray& sample, double tolerance, double speck) {
    // One reference may hold a whole plan.
    if (sample.size() < 2 || std::none_of(sample.begin(), sample.end(), mayBeUnseen))
        return sample;
    const SideSink drawn(sample);
    const WfBoxIndex index(drawn.sides, [](const Side& side) { return side.box(); });
    DrawOrder order(sample);
    std::vector<bool> isCovered(sample.size());
    for (const Side& line : drawn.sides) {
        if (line.isOfFill || drawn.partCounts[line.owner] != 1 || !mayBeUnseen(sample[line.owner]))
            continue;
        // All that cover it reach its end. The boxes of long lines meet everywhere.
        OdGeExtents2d end(line.from, line.from);
        end.inflate(tolerance);
        bool isOnSide = false, isHidden = false;
        index.forEachNear(end, [&](size_t number) {
            const Side& side = drawn.sides[number];
            // Of two equal lines neither covers the other.
            const bool isMore = drawn.partCounts[side.owner] > 1 || side.length() > line.length() + tolerance;
            if (!(isMore || side.isOfFill) || !side.hasNear(line.from, tolerance) || !side.hasNear(line.to, tolerance))
                return;
            isOnSide |= !side.isOfFill;
            // A line of another colour is seen where it lies on the side, unless an area lies over both.
            isHidden |= (line.color == side.color && !side.isOfFill) || !order.isOver(line.owner, side.owner);
        });
        if (isOnSide && isHidden)
            isCovered[line.owner] = true;
    }
    OdDbObjectIdArray seen, specks;
    for (size_t i = 0; i < sample.size(); ++i)
        if (!isCovered[i])
            (isSpeck(sample[i], speck) ? specks : seen).push_back(sample[i]);
    if (seen.empty() || specks.size() > 4) // A window takes a few ends. More are a curve in pieces, or a pattern.
        seen.insert(seen.end(), specks.begin(), specks.end());
    return seen;
}
