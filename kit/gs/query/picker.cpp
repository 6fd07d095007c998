#include "kit/gs/query/picker.h"

#include "kit/gs/paint/tracer.h"
#include "kit/gs/query/probe.h"
#include "kit/gs/selection.h"

#include <deque>
#include <map>
#include <set>

namespace gs {
namespace {

/// In pixels: up to here a square is an aperture, and what is nearest to its middle comes first.
constexpr double kLargestAperture = 80;

/// Fine enough to tell pixels apart, and rounded, so that lines which lie on each other are equally near.
double comparable(double distance) {
    return std::round(distance * 1024);
}

/// A place in which something was hit, kept for the report.
struct Nesting {
    uint32_t outer;
    const Instance* instance;
    OdDbObjectId reference;
    OdGeMatrix3d toWorld;
};

struct Hit {
    const Item* item;
    uint32_t nesting; ///< None at the top.
    uint32_t topEntity;
    OdDbObjectId entity;
    Part part;
    /// Of a small text or picture, which hardly leaves room for a click beside the lines near it: up to how near they
    /// go first, in pixels.
    std::optional<double> raise;
    bool isOpaque;
    double distance;

    auto drawable() const { return std::tuple(item, nesting, entity.stub(), part.entity.stub()); }
};

struct Hits {
    std::vector<Hit> all;
    std::vector<Nesting> nestings;
};

class Collector : public Walker {
public:
    Collector(const Shot& shot, Probe& probe, Tracer::Detail detail, bool byDistance, Hits& hits)
        : Walker(shot), m_probe(probe), m_tracer(shot, probe, detail), m_byDistance(byDistance), m_hits(hits) {
        setWindow(probe.extents(), kNudge);
        m_tracer.setWindow(probe.extents());
    }

    void collect(const Item& item) {
        m_item = &item;
        walk(item);
    }

private:
    void visit(const Sighting& sighting) override {
        Probe::Findings found{true};
        if (m_byDistance || !clips().empty() || !m_probe.surrounds(sighting.box.extents())) {
            m_tracer.trace(sighting, sighting.look, clips());
            found = m_probe.take();
        }
        if (!found.touched)
            return;
        const Batch& batch = sighting.batch;
        const Primitive& primitive = sighting.primitive;
        add({m_item, nestingOf(sighting.place), topEntity(), batch.entities[primitive.entity],
             primitive.part == kNone ? Part() : batch.parts[primitive.part], raiseOf(sighting),
             sighting.look.pen.alpha == 255, comparable(found.distance)});
    }

    std::optional<double> raiseOf(const Sighting& sighting) const {
        const Primitive& primitive = sighting.primitive;
        const double aperture = m_probe.extents().diagonal().y;
        if (primitive.kind == Primitive::Kind::Text) {
            constexpr double kRightUnder = 2; ///< As a hand strays.
            const Text& text = sighting.batch.texts[primitive.detail];
            const OdGeMatrix2d toDevice = sighting.place.projection(text.plane).near({});
            // From half of the height, what lies beside it is in reach.
            const bool isSmall = (text.high.y - text.low.y) * toDevice.getCsYAxis().length() <= 2 * aperture;
            return isSmall ? std::optional(kRightUnder) : std::nullopt;
        }
        if (primitive.kind != Primitive::Kind::Area || primitive.detail == kNone)
            return {};
        const Filling& filling = sighting.batch.fillings[primitive.detail];
        if (filling.picture.isNull())
            return {};
        // A sign hides the lines under it, while a scan is there to be drawn on, be it in low slices.
        const OdGeMatrix2d toDevice = sighting.place.projection(filling.plane).near({});
        const double size = std::max(toDevice.getCsXAxis().length(), toDevice.getCsYAxis().length());
        return size <= 4 * aperture ? std::optional(-1.) : std::nullopt;
    }

    void add(const Hit& hit) {
        // The primitives of an entity follow each other.
        for (auto known = m_hits.all.rbegin(); known != m_hits.all.rend() && known->drawable() == hit.drawable();
             ++known) {
            if (known->part.marker == hit.part.marker) {
                if (hit.raise && hit.distance <= known->distance)
                    known->raise = hit.raise;
                known->distance = std::min(known->distance, hit.distance);
                return;
            }
        }
        m_hits.all.push_back(hit);
    }

    uint32_t nestingOf(const Place& place) {
        if (!place.outer || place.tag != kNone)
            return place.tag;
        const uint32_t outer = nestingOf(*place.outer);
        const OdGeMatrix3d& transform = place.instance->transform;
        m_hits.nestings.push_back({outer, place.instance, place.path->entity,
                                   outer == kNone ? transform : m_hits.nestings[outer].toWorld * transform});
        return place.tag = uint32_t(m_hits.nestings.size() - 1);
    }

    Probe& m_probe;
    Tracer m_tracer;
    const bool m_byDistance;
    Hits& m_hits;
    const Item* m_item = nullptr;
};

/// Tells whether all that is shown of what was hit lies in the region: of the whole entity of the space, or, for parts,
/// of the one that was hit in it.
class Enclosure : public Walker {
public:
    Enclosure(const Shot& shot, Probe& probe, const std::vector<Nesting>& nestings, bool forParts)
        : Walker(shot), m_probe(probe), m_tracer(shot, probe, Tracer::Detail::Outline), m_forParts(forParts) {
        constexpr double kEverywhere = 1e15;
        m_prunes = true;
        setWindow({{-kEverywhere, -kEverywhere}, {kEverywhere, kEverywhere}}, 0);
        m_tracer.setWindow(probe.extents());
        for (uint32_t i = 0; forParts && i < nestings.size(); ++i)
            m_nestings.emplace(std::pair(nestings[i].outer, nestings[i].instance), i);
    }

    bool holds(const Hit& hit) {
        if (m_asked != std::pair(hit.item, hit.topEntity)) {
            m_asked = {hit.item, hit.topEntity};
            m_leaving.clear();
            walkEntity(*hit.item, hit.topEntity);
            std::sort(m_leaving.begin(), m_leaving.end());
        }
        return m_forParts ? !std::binary_search(m_leaving.begin(), m_leaving.end(), std::pair(hit.nesting, hit.entity))
                          : m_leaving.empty();
    }

private:
    bool skips(const ScreenBox& box) const override {
        return (!m_forParts && !m_leaving.empty()) || m_probe.surrounds(box.extents());
    }

    void visit(const Sighting& sighting) override {
        const OdGeExtents2d box = sighting.box.extents();
        bool leaves = shownPart(clips(), box).isValidExtents();
        if (box.intersects(m_probe.extents())) {
            m_tracer.trace(sighting, sighting.look, clips());
            leaves = m_probe.take().leaves;
        }
        if (leaves)
            m_leaving.emplace_back(nestingOf(sighting.place), sighting.batch.entities[sighting.primitive.entity]);
    }

    /// As the hits have it.
    uint32_t nestingOf(const Place& place) const {
        if (!m_forParts || !place.outer || place.tag != kNone)
            return place.tag;
        const auto known = m_nestings.find({nestingOf(*place.outer), place.instance});
        return place.tag = known == m_nestings.end() ? kWithoutHits : known->second;
    }

    static constexpr uint32_t kWithoutHits = kNone - 1;

    Probe& m_probe;
    Tracer m_tracer;
    const bool m_forParts;
    std::map<std::pair<uint32_t, const Instance*>, uint32_t> m_nestings;
    std::pair<const Item*, uint32_t> m_asked;
    std::vector<std::pair<uint32_t, OdDbObjectId>> m_leaving;
};

void keepEnclosed(Hits& hits, const Shot& shot, Probe& probe, bool forParts) {
    Enclosure enclosure(shot, probe, hits.nestings, forParts);
    const auto leaves = [&](const Hit& hit) { return !enclosure.holds(hit); };
    hits.all.erase(std::remove_if(hits.all.begin(), hits.all.end(), leaves), hits.all.end());
}

/// Who clicks on small letters means them, unless a line lies right under the pointer or an opaque area hides them.
/// Who clicks on a small picture always means that. The topmost hit comes first.
void raiseLabels(std::vector<Hit>& hits, double pixelRatio) {
    bool isOnArea = false;
    for (Hit& hit : hits) {
        if (hit.distance != comparable(kBehindCurves))
            continue;
        if (!hit.raise && hit.isOpaque)
            return;
        isOnArea |= !hit.raise;
        hit.distance = hit.raise ? comparable(*hit.raise * pixelRatio) : hit.distance;
    }
    // Nor does anyone who clicks beside small letters mean the area that shines through behind them.
    for (Hit& hit : hits) {
        if (isOnArea && hit.raise && hit.distance > comparable(kBehindCurves))
            hit.distance -= comparable(kLargestAperture);
    }
}

/// The nodes of one hit's path.
class PathNodes {
public:
    explicit PathNodes(const std::vector<Nesting>& nestings) : m_nestings(nestings) {}

    const OdGiPathNode& of(const Hit& hit) {
        m_nodes.clear();
        const OdGiPathNode* block = blockNode(*hit.item, hit.nesting);
        const bool inPart = !hit.part.entity.isNull();
        const OdGiPathNode* entity = add(*hit.item, hit.entity, block, hit.nesting, inPart ? -1 : hit.part.marker);
        return inPart ? *add(*hit.item, hit.part.entity, entity, hit.nesting, hit.part.marker) : *entity;
    }

private:
    const OdGiPathNode* blockNode(const Item& item, uint32_t index) {
        if (index == kNone)
            return item.transient ? nullptr : add(item, item.block, nullptr, kNone);
        const Nesting& nesting = m_nestings[index];
        return add(item, nesting.instance->blockId,
                   add(item, nesting.reference, blockNode(item, nesting.outer), nesting.outer), index);
    }

    const OdGiPathNode* add(const Item& item, OdDbObjectId id, const OdGiPathNode* parent, uint32_t nesting,
                            int64_t marker = -1) {
        return &m_nodes.emplace_back(id, id.isNull() ? item.transient : nullptr, parent,
                                     nesting == kNone ? nullptr : &m_nestings[nesting].toWorld, marker);
    }

    const std::vector<Nesting>& m_nestings;
    std::deque<OdGiPathNode> m_nodes;
};

bool askWithDescription(const OdGiPathNode& node, OdGsSelectionReactor& reactor) {
    std::vector<OdGiDrawableDesc> chain;
    for (const OdGiPathNode* step = &node; step; step = step->parent())
        chain.push_back({nullptr, step->persistentDrawableId(), step->transientDrawable()});
    for (size_t i = 1; i < chain.size(); ++i)
        chain[i - 1].parent = &chain[i];
    return reactor.selected(chain.front());
}

/// False when the reactor wants no more.
bool report(const Hits& hits, bool inDrawingOrder, bool atPoint, const OdGiViewport& viewport,
            OdGsSelectionReactor& reactor) {
    using Reactor = OdGsSelectionReactor;
    PathNodes nodes(hits.nestings);
    // In drawing order the hits of a drawable follow each other, and there may be a million.
    std::optional<decltype(Hit().drawable())> lastSkipped;
    std::set<decltype(Hit().drawable())> skipped;
    for (const Hit& hit : hits.all) {
        if (hit.drawable() == lastSkipped || skipped.count(hit.drawable()))
            continue;
        const OdGiPathNode& node = nodes.of(hit);
        const uint32_t answer = reactor.selected(node, viewport);
        if (answer == Reactor::kNotHandled ? !askWithDescription(node, reactor)
                                           : answer == Reactor::kStop || (answer == Reactor::kStopAtPoint && atPoint))
            return false;
        // Only a drawable with markers can be hit twice.
        if ((answer == Reactor::kSkipDrawable || answer == Reactor::kStopAtPoint) && !hit.item->batch->parts.empty()) {
            lastSkipped = hit.drawable();
            if (!inDrawingOrder)
                skipped.insert(*lastSkipped);
        }
    }
    return true;
}

} // namespace

void pick(const std::vector<Shot>& shots, OdSpan<const OdGsDCPoint> points, OdGsView::SelectionMode mode,
          const OdGiViewport& viewport, OdGsSelectionReactor& reactor) {
    const bool isPolygon = mode == OdGsView::kWPoly || mode == OdGsView::kCPoly;
    if (points.size() < (isPolygon ? 3u : 2u))
        return;
    Probe probe(points, mode);
    const OdGeVector2d size = probe.extents().diagonal();
    const bool enclosing = mode == OdGsView::kWindow || mode == OdGsView::kWPoly;
    const bool byDistance =
        mode == OdGsView::kPoint || (mode == OdGsView::kCrossing && std::max(size.x, size.y) <= kLargestAperture);

    Hits hits;
    for (const Shot& shot : shots) {
        Collector collector(shot, probe, enclosing ? Tracer::Detail::Outline : Tracer::Detail::Touch, byDistance, hits);
        for (const Item& item : shot.items) {
            collector.collect(item);
            if (byDistance || hits.all.empty())
                continue;
            // In drawing order each batch is reported at once: a window may hold millions, of which few are wanted.
            if (enclosing)
                keepEnclosed(hits, shot, probe, reactor.takesParts());
            if (!report(hits, true, false, viewport, reactor))
                return;
            hits.all.clear();
            hits.nestings.clear();
        }
    }
    std::reverse(hits.all.begin(), hits.all.end());
    if (!hits.all.empty())
        raiseLabels(hits.all, shots.front().pixelRatio);
    std::stable_sort(hits.all.begin(), hits.all.end(),
                     [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    report(hits, false, mode == OdGsView::kPoint, viewport, reactor);
}

} // namespace gs
