#pragma once

// What the benchmarks of the file formats share.

#include "kit/base/stream.h"

#include <QElapsedTimer>

#include <algorithm>
#include <sys/resource.h>
#include <vector>

inline constexpr int kRuns = 9;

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
        [[maybe_unused]] const auto result = work();
        times.push_back(double(timer.nsecsElapsed()) / 1e6);
    }
    std::sort(times.begin(), times.end());
    return times[kRuns / 2];
}

inline double peakBytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024;
}
