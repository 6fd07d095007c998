// Compares two drawings with the default options, and lists what differs in model space:
//     compare_benchmark OLD NEW
// Each line has a kind and the handles, in hexadecimal; the last one has the time of the comparison alone.
// Without arguments it times drawings that it makes itself.

#include "benchmarks/compare/speed.h"
#include "benchmarks/measuring.h"
#include "core/compare/engine/comparer.h"
#include "kit/db/audit.h"
#include "kit/db/host_services.h"
#include "kit/runtime/runtime.h"

#include <QCoreApplication>

#include <clocale>
#include <cstdio>

namespace {

OdStaticRxObject<OdDbHostAppServices> g_services;

/// Of a damaged file it takes what can be read.
OdDbDatabasePtr read(const QString& fileName) {
    try {
        return g_services.readFile(fileName);
    } catch (const OdError& error) {
        if (error.code() != eDamagedFile)
            throw;
    }
    OdDbAuditInfo recovery;
    return g_services.readFile(fileName, &recovery);
}

const char* nameOf(WfDiffKind kind) {
    constexpr const char* kNames[] = {"same", "added", "deleted", "modified", "not-selected", "hidden", "unsupported"};
    return kNames[size_t(kind)];
}

void print(const WfDiffItem& item) {
    printf("%s", nameOf(item.kind));
    for (const OdDbObjectId id : {item.first, item.second}) {
        if (!id.isNull())
            printf(" %llX", static_cast<unsigned long long>(id.handle()));
    }
    printf("\n");
}

int run(const QStringList& files) {
    if (files.isEmpty()) {
        measureSpeed();
        return 0;
    }
    if (files.size() != 2)
        throw OdError(eInvalidInput, "usage: compare_benchmark OLD NEW");
    const OdDbDatabasePtr first = read(files[0]), second = read(files[1]);
    WfDiffResult result;
    const double time = timeOnce([&] { result = WfDrawingComparer(*first, *second, WfDiffOptions()).run(); });
    for (const WfDiffItem& item : result.modelSpace.items())
        print(item);
    printf("time %.1f ms\n", time);
    return 0;
}

} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    odInitialize();
    try {
        return run(application.arguments().mid(1));
    } catch (const OdError& error) {
        fprintf(stderr, "%s\n", qUtf8Printable(error.description()));
    } catch (const std::exception& error) {
        fprintf(stderr, "%s\n", error.what());
    }
    return 1;
}
