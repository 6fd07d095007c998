#include "core/measure/find/smart_recognition.h"

#include "core/drawing/block_clips.h"
#include "core/measure/find/symbol_recognizer.h"
#include "kit/db/extra_values.h"
#include "kit/gi/vectorizer.h"

#include <map>
#include <set>

namespace {

using Paths = std::set<WfEntityPath>;

/// Lists the entities that something shows, as a window in the drawing would pick them.
class ShownParts : public OdGiPrimitiveSink {
public:
    explicit ShownParts(OdDbObjectId entity) : m_onlyScale(onlyScaleShown(*entity.database())) {
        OdGiVectorizer(*this, {kOdGiForExtents}).draw(entity);
    }

    Paths paths;

private:
    bool enter(const OdGiTraversal& at) override { return !isOfOtherScale({&at.entity, 1}, m_onlyScale); }

    bool instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle&) override {
        m_clips.enter(at, instance);
        return false;
    }

    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        if (at.entity == m_last && at.stack.size() == m_lastDepth)
            return;
        const OdGiAppearance look = at.resolve(style);
        if (look.off || look.frozen || style.role == OdGiRole::Mask)
            return;
        OdGePoint2dArray inWorld;
        for (const OdGePoint3d& point : points)
            inWorld.push_back((at.toWorld * point).convert2d());
        if (!m_clips.show(at, inWorld))
            return;
        m_last = at.entity;
        m_lastDepth = at.stack.size();
        WfEntityPath path;
        for (const OdGiContainer& container : at.stack)
            path.push_back(container.entity);
        path.push_back(at.entity);
        paths.insert(std::move(path));
    }
    /// Its outlines are enough.
    void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) override {
        for (OdGiPath loop : hatch.loops) {
            loop.transformBy(hatch.plane);
            path(at, loop, false, style);
        }
    }

    const OdDbObjectId m_onlyScale;
    WfBlockClips m_clips;
    OdDbObjectId m_last;
    size_t m_lastDepth = 0;
};

/// From a pick, whose path runs outwards and names the blocks too.
WfEntityPath pathOf(const WfPickRecord& record) {
    WfEntityPath path;
    std::copy_if(record.path.rbegin(), record.path.rend(), std::back_inserter(path),
                 [](OdDbObjectId id) { return id.data<EntityData>(); });
    return path;
}

/// A window picks what is inside a reference, not the reference: that is selected when all that it shows is.
bool isSelected(const WfEntityPath& path, const Paths& selected) {
    if (selected.count(path))
        return true;
    const auto firstInside = selected.lower_bound(path);
    if (path.size() != 1 || firstInside == selected.end() || firstInside->front() != path.front())
        return false;
    const Paths parts = ShownParts(path.front()).paths;
    return !parts.empty() && std::includes(selected.begin(), selected.end(), parts.begin(), parts.end());
}

bool allPathsSelected(const WfSymbolHitGroup& group, const Paths& selected) {
    return std::all_of(group.paths.begin(), group.paths.end(),
                       [&](const WfEntityPath& path) { return isSelected(path, selected); });
}

void keepGroupsInSelection(std::vector<WfSymbolHitGroup>& groups, const WfPickRecords& selection) {
    Paths selected;
    for (const WfPickRecord& record : selection)
        selected.insert(pathOf(record));
    const auto isOutside = [&](const WfSymbolHitGroup& group) { return !allPathsSelected(group, selected); };
    groups.erase(std::remove_if(groups.begin(), groups.end(), isOutside), groups.end());
}

/// The cells of an array have the same paths, but lie elsewhere.
bool isInside(const WfSymbolHitGroup& group, const WfSymbolHitGroup& other) {
    OdGeExtents2d box = other.box;
    box.inflate(symbolMatchTolerance(box));
    return box.contains(group.box);
}

/// Groups that share no path can't contain each other, so only the others are compared.
void dropContainedGroups(std::vector<WfSymbolHitGroup>& groups) {
    std::vector<Paths> paths;
    std::map<WfEntityPath, std::vector<size_t>> groupsWith;
    for (size_t i = 0; i < groups.size(); ++i) {
        paths.emplace_back(groups[i].paths.begin(), groups[i].paths.end());
        for (const WfEntityPath& path : paths.back())
            groupsWith[path].push_back(i);
    }
    const auto isContained = [&](size_t i) {
        const std::vector<size_t>& candidates = groupsWith[*paths[i].begin()];
        return std::any_of(candidates.begin(), candidates.end(), [&](size_t other) {
            const bool isLarger = paths[other].size() > paths[i].size();
            // Two samples may be nearly the same.
            const bool isBetterTwin = paths[other].size() == paths[i].size() &&
                                      std::pair(groups[other].isInexact, other) < std::pair(groups[i].isInexact, i);
            return (isLarger || isBetterTwin) && isInside(groups[i], groups[other]) &&
                   std::includes(paths[other].begin(), paths[other].end(), paths[i].begin(), paths[i].end());
        });
    };
    std::vector<WfSymbolHitGroup> kept;
    for (size_t i = 0; i < groups.size(); ++i)
        if (!isContained(i))
            kept.push_back(groups[i]);
    groups = std::move(kept);
}

} // namespace

std::vector<WfSymbolHitGroup> recognizeSymbolKinds(const std::vector<WfSymbolKind>& kinds,
                                                   const WfPickRecords& selection) {
    std::vector<WfSymbolHitGroup> groups;
    int firstPile = 0, nextPile = 0; // Each search numbers its own.
    for (const WfSymbolKind& kind : kinds) {
        for (const WfPickRecords& sample :
             kind.code == WfSymbolKind::Pipe ? std::vector<WfPickRecords>() : kind.samples) {
            WfSymbolRecognizer recognizer(entitiesOf(sample));
            recognizer.run({});
            for (WfSymbolHitGroup hit : recognizer.hits()) {
                hit.pile += firstPile;
                nextPile = std::max(nextPile, hit.pile + 1);
                groups.push_back(std::move(hit));
            }
            firstPile = nextPile;
        }
    }
    keepGroupsInSelection(groups, selection);
    dropContainedGroups(groups);
    return groups;
}
