#include "benchmarks/compare/speed.h"

#include "benchmarks/measuring.h"
#include "core/compare/engine/comparer.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/host_services.h"
#include "kit/db/records/all.h"

#include <cstdio>
#include <ctime>
#include <random>

namespace {

OdStaticRxObject<OdDbHostAppServices> g_services;

/// A drawing whose entities get the handles from `firstHandle` on, in shuffled order.
class Maker {
public:
    Maker(OdDbHandle firstHandle, size_t count)
        : m_drawing(g_services.createDatabase()), m_loader(*m_drawing, false, nullptr), m_handles(count) {
        std::iota(m_handles.begin(), m_handles.end(), firstHandle);
        std::shuffle(m_handles.begin(), m_handles.end(), std::mt19937(unsigned(firstHandle)));
        m_loader.expectObjects(count);
    }

    template <class Data> Data& add(OdDbObjectId block) {
        const OdDbObjectId id = m_loader.worker().idOf(m_handles.back());
        m_handles.pop_back();
        Data& entity = *m_loader.worker().create<Data>(id);
        entity.owner = block;
        entity.layer = m_drawing->header().layerZero;
        OdDbLoader::record<BlockRecordData>(block)->entities.push_back(id);
        return entity;
    }
    template <class Data> Data& add() { return add<Data>(m_drawing->getModelSpaceId()); }

    OdDbObjectId addBlock(const OdString& name) {
        BlockRecordData block;
        block.name = name;
        block.anonymous = true;
        return m_drawing->addSymbol(std::move(block));
    }

    OdDbDatabasePtr drawing() {
        m_loader.settleHandles();
        return m_drawing;
    }

private:
    OdDbDatabasePtr m_drawing;
    OdDbLoader m_loader;
    std::vector<OdDbHandle> m_handles;
};

constexpr OdDbHandle kOldHandles = 0x10000000, kNewHandles = 0x20000000;

OdDbDatabasePtr lines(OdDbHandle firstHandle, double shift) {
    constexpr int kCount = 1000000, kColumns = 1000;
    Maker maker(firstHandle, kCount);
    for (int i = 0; i < kCount; ++i) {
        auto& line = maker.add<LineData>();
        const int row = i / kColumns, column = i % kColumns;
        line.start = {column * 3 + shift, row * 3.0, 0};
        line.end = line.start + OdGeVector3d(2, 1, 0);
    }
    return maker.drawing();
}

OdDbDatabasePtr multileaders(OdDbHandle firstHandle) {
    constexpr int kCount = 20000;
    Maker maker(firstHandle, kCount);
    for (int i = 0; i < kCount; ++i) {
        MLeaderContextData& context = maker.add<MLeaderData>().context;
        context.text.ensure().text = "Note " + QString::number(i);
        MLeaderRootData& root = context.roots.emplace_back();
        root.lastPoint = {i * 5.0, 10, 0};
        root.lines.emplace_back().points = {{i * 5.0, 0, 0}};
    }
    return maker.drawing();
}

OdDbDatabasePtr anonymousBlocks(OdDbHandle firstHandle) {
    constexpr int kCount = 20000;
    Maker maker(firstHandle, 2 * kCount);
    for (int i = 0; i < kCount; ++i) {
        const OdDbObjectId block = maker.addBlock("*U" + QString::number(i + 1));
        maker.add<CircleData>(block).center = {i * 5.0, 0, 0};
        maker.add<BlockReferenceData>().block = block;
    }
    return maker.drawing();
}

void measure(const char* what, const OdDbDatabasePtr& first, const OdDbDatabasePtr& second) {
    constexpr int kRuns = 5;
    size_t differences = 0;
    const double memory = peakBytes();
    const clock_t start = clock();
    const double time = milliseconds(
        [&] { differences = WfDrawingComparer(*first, *second, WfDiffOptions()).run().modelSpace.items().size(); },
        kRuns);
    const double processors = double(clock() - start) * 1000 / CLOCKS_PER_SEC / kRuns;
    printf("%-52s %6.0f ms, %6.0f ms of all processors, %zu differences, %+.0f MB\n", what, time, processors,
           differences, (peakBytes() - memory) / 1e6);
}

} // namespace

void measureSpeed() {
    {
        const OdDbDatabasePtr old = lines(kOldHandles, 0);
        measure("1,000,000 lines, other handles, shuffled", old, lines(kNewHandles, 0));
        measure("the same, every line moved by 0.01", old, lines(kNewHandles, 0.01));
    }
    measure("20,000 multileaders, other handles", multileaders(kOldHandles), multileaders(kNewHandles));
    measure("20,000 anonymous blocks at the origin, other handles", anonymousBlocks(kOldHandles),
            anonymousBlocks(kNewHandles));
}
