// Times reading DWG files and writing them in their own version. compare.sh sets the figures beside LibreDWG's.
//     dwg_benchmark FILE...

#include "benchmarks/measuring.h"
#include "benchmarks/null_stream.h"
#include "kit/db/host_services.h"
#include "kit/runtime/runtime.h"

#include <QFileInfo>

#include <algorithm>
#include <cstdio>

namespace {

void measure(OdDbHostAppServices& services, const QFileInfo& file) {
    const double before = peakBytes();
    const OdDbDatabasePtr drawing = services.readFile(file.filePath());
    const double memory = peakBytes() - before;
    const double reading = milliseconds([&] { return services.readFile(file.filePath()); });

    OdDbWriteOptions options;
    options.version = drawing->originalFileVersion();
    OdStaticRxObject<NullStream> sink;
    const double writing = milliseconds([&] { return drawing->writeCopy(&sink, options); });
    std::printf("%-24s %6.1f MB  read %7.1f ms  write %7.1f ms  peak memory %4.1f times the file\n",
                qPrintable(file.fileName()), double(file.size()) / 1e6, reading, writing, memory / double(file.size()));
}

} // namespace

int main(int count, char** arguments) {
    odInitialize();
    OdStaticRxObject<OdDbHostAppServices> services;
    try {
        for (int i = 1; i < count; ++i)
            measure(services, QFileInfo(QString::fromLocal8Bit(arguments[i])));
    } catch (const OdError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
