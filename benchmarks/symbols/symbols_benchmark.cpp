// Searches a drawing for copies of what lies in a window, and prints what it finds: symbols_benchmark DRAWING X0 Y0 X1
// Y1 It needs no display.

#include "benchmarks/measuring.h"
#include "core/measure/symbols/layer_sight.h"
#include "core/measure/symbols/symbol_search.h"
#include "kit/db/audit.h"
#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/db/records/symbols.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>

#include <cstdio>

namespace {

OdDbDatabasePtr openDrawing(const QString& fileName) {
    // Static, so that the services outlive the database that this function hands out.
    static OdStaticRxObject<OdDbHostAppServices> services;
    try {
        return services.readFile(fileName);
    } catch (const OdError& error) {
        // Only damage earns a second reading, with an audit to repair it. Other errors go up to
        // main, which prints them and returns 1.
        if (error.code() != eDamagedFile)
            throw;
    }
    OdDbAuditInfo recovery;
    return services.readFile(fileName, &recovery);
}

/// What is shown and lies wholly in the window.
OdDbObjectIdArray sampleIn(const OdDbDatabase& drawing, const OdGeExtents2d& window) {
    OdDbObjectIdArray sample;
    WfLayerSights sights;
    for (const OdDbObjectId id : drawing.getModelSpaceId().data<BlockRecordData>()->entities) {
        // An entity on a layer that is off gets an empty box without being measured. The validity
        // test below then drops it, as it drops entities without extents.
        const OdGeExtents2d box = sights.of(id) != WfLayerSight::Off ? entitiesExtents({id}) : OdGeExtents2d();
        if (box.isValidExtents() && window.contains(box))
            sample.push_back(id);
    }
    return sample;
}

// Expects the program name, the drawing and four numbers, six words in all. Returns 0 after a
// search, even one without matches, and 2 for wrong usage.
int search(const QStringList& words) {
    double sides[4];
    for (int i = 0; i < 4; ++i) {
        bool isNumber = false;
        // `value` gives an empty string past the end, so a missing number fails the conversion
        // instead of reading out of range.
        sides[i] = words.value(i + 2).toDouble(&isNumber);
        if (!isNumber || words.size() != 6)
            return std::fputs("usage: symbols_benchmark DRAWING X0 Y0 X1 Y1\n", stderr), 2;
    }
    // Growing the box by points lets the corners come in either order: 10 5 0 20 becomes (0, 5) to
    // (10, 20).
    OdGeExtents2d window;
    window.addPoint({sides[0], sides[1]});
    window.addPoint({sides[2], sides[3]});

    const OdDbDatabasePtr drawing = openDrawing(words[1]);
    const OdDbObjectIdArray sample = sampleIn(*drawing, window);
    std::vector<WfSymbolHitGroup> hits;
    // Reading the drawing and collecting the sample stay outside the measured time.
    const double time = timeOnce([&] { hits = findSymbols(sample); });
    for (const WfSymbolHitGroup& hit : hits) {
        const OdGePoint2d centre = hit.box.center();
        std::printf("match %.3f %.3f %llX\n", centre.x, centre.y,
                    static_cast<unsigned long long>(hit.paths.front().front().handle()));
    }
    std::printf("time %.1f ms\n", time);
    return 0;
}

} // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    // The kit must be up before the drawing is read.
    odInitialize();
    try {
        return search(application.arguments());
    } catch (const OdError& error) {
        return std::fprintf(stderr, "%s\n", qPrintable(error.description())), 1;
    }
}
