#include "core/measure/symbols/symbol_search.h"

#include "core/measure/symbols/point_grid_p.h"
#include "core/measure/symbols/searches_p.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/blocks.h"
#include "kit/gi/fast_ext_calc.h"

namespace {

/// Joins occurrences of the sample's references with those of its other parts, where the two lie to each other as in
/// the sample.
std::vector<WfSymbolHitGroup> joined(std::vector<WfSymbolHitGroup> blocks, std::vector<WfSymbolHitGroup> others,
                                     double tolerance) {
    if (blocks.empty() || others.empty())
        return {};
    const OdGeVector2d offset = others[0].box.center() - blocks[0].box.center();
    PointGrid grid(tolerance, others.size());
    for (auto number = uint32_t(others.size()); number-- > 1;)
        grid.add(others[number].box.center(), 0, number);

    std::vector<bool> used(others.size());
    std::vector<WfSymbolHitGroup> hits;
    for (WfSymbolHitGroup& hit : blocks) {
        const OdGePoint2d expected = hit.box.center() + offset;
        const uint32_t partner = hits.empty() ? 0 : grid.first(expected, 0, used, [&](uint32_t number) {
            const OdGeVector2d off = others[number].box.center() - expected;
            return std::abs(off.x) < tolerance && std::abs(off.y) < tolerance;
        });
        if (partner == PointGrid::kNone)
            continue;
        used[partner] = true;
        const WfSymbolHitGroup& other = others[partner];
        hit.paths.insert(hit.paths.end(), other.paths.begin(), other.paths.end());
        hit.box.addExt(other.box);
        hit.isFrozen |= other.isFrozen;
        hit.isInexact |= other.isInexact;
        hits.push_back(std::move(hit));
    }
    return hits;
}

/// Where references lie on each other, a window picks all of them, but one is seen.
OdDbObjectIdArray topmostOf(const OdDbObjectIdArray& references, double tolerance) {
    std::vector<WfSymbolHitGroup> each;
    for (const OdDbObjectId reference : references)
        each.push_back(sampleGroup({reference}));
    numberPiles(each, 0, tolerance);
    OdDbObjectIdArray topmost;
    for (size_t i = 0; i < references.size(); ++i)
        if (each[i].pile == int(i))
            topmost.push_back(references[i]);
    return topmost;
}

std::vector<WfSymbolHitGroup> findParts(const OdDbObjectIdArray& references, const OdDbObjectIdArray& others,
                                        double tolerance) {
    const auto findReferences = [&] {
        return references.size() == 1 ? matchBlock(references[0]) : matchBlockGroups(references, tolerance);
    };
    if (references.empty())
        return others.empty() ? std::vector<WfSymbolHitGroup>() : matchEntities(others, tolerance);
    return others.empty() ? findReferences() : joined(findReferences(), matchEntities(others, tolerance), tolerance);
}

double shareOfDiagonal(const OdGeExtents2d& box, double share) {
    constexpr double kLeast = 1e-6, kMost = 0.1;
    return box.isValidExtents() ? std::clamp(box.diagonal().length() * share, kLeast, kMost) : kMost;
}

/// The number of the first hit that lies in model space: a sample may be from a sheet.
size_t firstInModel(const OdDbObjectIdArray& sample) {
    return sample.empty() || sample[0].ownerId() == sample[0].database()->getModelSpaceId() ? 0 : 1;
}

} // namespace

std::vector<WfSymbolHitGroup> findInexactSymbols(const OdDbObjectIdArray& sample,
                                                 const std::vector<WfSymbolHitGroup>& known) {
    constexpr double kShareOfDiagonal = 1.0 / 20;
    const OdGeExtents2d box = entitiesExtents(sample);
    const auto isReference = [](OdDbObjectId id) { return id.data<BlockReferenceData>(); };
    if (!box.isValidExtents() || std::any_of(sample.begin(), sample.end(), isReference))
        return {};
    const double tolerance = box.diagonal().length() * kShareOfDiagonal;
    PointGrid grid(tolerance, known.size());
    for (auto number = uint32_t(known.size()); number-- > firstInModel(sample);)
        grid.add(known[number].box.center(), 0, number);

    std::vector<WfSymbolHitGroup> hits = matchNearly(withoutCoveredLines(sample, symbolMatchTolerance(box)), tolerance);
    const std::vector<bool> none(known.size());
    const auto isKnown = [&](const WfSymbolHitGroup& hit) {
        const OdGePoint2d centre = hit.box.center();
        return grid.first(centre, 0, none, [&](uint32_t number) {
            const OdGeVector2d off = known[number].box.center() - centre;
            return std::abs(off.x) < tolerance && std::abs(off.y) < tolerance;
        }) != PointGrid::kNone;
    };
    hits.erase(std::remove_if(hits.begin(), hits.end(), isKnown), hits.end());
    numberPiles(hits, 0, symbolMatchTolerance(box));
    for (WfSymbolHitGroup& hit : hits) {
        hit.pile += int(known.size());
        hit.isInexact = true;
    }
    return hits;
}

std::vector<WfSymbolHitGroup> findSymbols(const OdDbObjectIdArray& sample) {
    const double tolerance = symbolMatchTolerance(entitiesExtents(sample));
    OdDbObjectIdArray references, others;
    for (const OdDbObjectId id : withoutCoveredLines(sample, tolerance)) {
        const auto* entity = id.data<EntityData>();
        if (entity)
            (entity->kind == OdDbKind::BlockReference ? references : others).push_back(id);
    }
    std::vector<WfSymbolHitGroup> hits = findParts(topmostOf(references, tolerance), others, tolerance);
    numberPiles(hits, firstInModel(sample), tolerance);
    return hits;
}

double symbolMatchTolerance(const OdGeExtents2d& sampleBox) {
    return shareOfDiagonal(sampleBox, 1.0 / 200);
}

double symbolPrecision(const OdGeExtents2d& sampleBox) {
    return shareOfDiagonal(sampleBox, 1.0 / 4000);
}

OdGeExtents2d entitiesExtents(const OdDbObjectIdArray& entities) {
    OdGiFastExtCalc calculator;
    for (const OdDbObjectId entity : entities)
        calculator.draw(entity);
    return calculator.extents().convert2d();
}

WfSymbolHitGroup sampleGroup(const OdDbObjectIdArray& sample) {
    WfSymbolHitGroup group{{}, entitiesExtents(sample)};
    for (const OdDbObjectId entity : sample)
        group.paths.push_back({entity});
    group.height = heightOf(sample.front());
    return group;
}

double heightOf(OdDbObjectId reference) {
    const auto* data = reference.data<BlockReferenceData>();
    return data ? blockTransformOf(*data).getCsOrigin().z : 0;
}
