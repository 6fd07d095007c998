// Times reading DWG files and writing them in their own version. compare.sh sets the figures beside LibreDWG's.
//     dwg_benchmark FILE...

#include "kit/db/host_services.h"
#include "kit/runtime/runtime.h"

#include <QElapsedTimer>
#include <QFileInfo>

#include <algorithm>
#include <cstdio>
#include <sys/resource.h>

namespace {

constexpr int kRuns = 9;

/// Counts what is written, so that the disk is no part of the figure.
class NullStream : public OdStreamBuf {
public:
    OdString fileName() const override { return {}; }
    uint64_t length() override { return m_length; }
    uint64_t tell() const override { return m_length; }
    void seek(uint64_t) override {}
    size_t read(void*, size_t) override { return 0; }
    void write(const void*, size_t size) override { m_length += size; }
    OdSpan<const uint8_t> contents() override { return {}; }

private:
    uint64_t m_length = 0;
};

/// The median; what `work` returns dies outside the time.
template <class Work> double milliseconds(Work work) {
    std::vector<double> times;
    for (int run = 0; run < kRuns; ++run) {
        QElapsedTimer timer;
        timer.start();
        const auto result = work();
        times.push_back(double(timer.nsecsElapsed()) / 1e6);
    }
    std::sort(times.begin(), times.end());
    return times[kRuns / 2];
}

double peakBytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024;
}

void measure(OdDbHostAppServices& services, const QFileInfo& file) {
    const double before = peakBytes();
    const OdDbDatabasePtr drawing = services.readFile(file.filePath());
    const double memory = peakBytes() - before;
    const double reading = milliseconds([&] { return services.readFile(file.filePath()); });

    OdDbWriteOptions options;
    options.version = std::max(drawing->originalFileVersion(), OdDb::vR2000);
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
