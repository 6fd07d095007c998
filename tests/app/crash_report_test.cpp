#include "kit/base/parallel.h"
#include "platform/crash_report.h"
#include "tests/core_support/temporary_home.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

namespace {

int fall(int depth) {
    volatile char frame[4096];
    frame[0] = char(depth);
    return depth == 0 ? 0 : fall(depth - 1) + frame[0];
}

TEST(CrashReport, IsWrittenWhenAWorkerRunsOutOfStack) {
    if (odWorkerCount() < 2)
        GTEST_SKIP() << "one processor has no workers";
    const TemporaryHome home;
    const auto crash = [&] {
        const rlimit noCoreFile{};
        setrlimit(RLIMIT_CORE, &noCoreFile);
        installCrashDumpHandler(home.path("report"), "It has crashed.");
        odParallelFor(2, [](size_t, unsigned worker) {
            if (worker == 0)
                ::pause();
            else
                fall(1'000'000); // Four gigabytes.
        });
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "crashed");
    EXPECT_TRUE(home.read("report").contains("(worker)"));
}

} // namespace
