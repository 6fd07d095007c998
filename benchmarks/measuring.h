#pragma once

// The clock and the scales of all benchmarks.

#include <QElapsedTimer>

#include <algorithm>
#include <sys/resource.h>
#include <type_traits>
#include <vector>

/// In milliseconds; what `work` returns dies outside the time.
template <class Work> double timeOnce(Work&& work) {
    QElapsedTimer timer;
    timer.start();
    if constexpr (std::is_void_v<decltype(work())>) {
        work();
        return double(timer.nsecsElapsed()) / 1e6;
    } else {
        [[maybe_unused]] const auto result = work();
        return double(timer.nsecsElapsed()) / 1e6;
    }
}

/// The milliseconds of each run, the shortest first.
template <class Work> std::vector<double> sortedTimes(Work&& work, int runs) {
    std::vector<double> times;
    for (int run = 0; run < runs; ++run)
        times.push_back(timeOnce(work));
    std::sort(times.begin(), times.end());
    return times;
}

/// The median.
template <class Work> double milliseconds(Work&& work, int runs = 9) {
    return sortedTimes(work, runs)[runs / 2];
}

/// What all threads of this process have used so far, in milliseconds: it hardly depends on what else runs.
inline double processorTime() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    const auto milliseconds = [](const timeval& time) {
        return double(time.tv_sec) * 1e3 + double(time.tv_usec) / 1e3;
    };
    return milliseconds(usage.ru_utime) + milliseconds(usage.ru_stime);
}

inline double peakBytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) * 1024;
}
