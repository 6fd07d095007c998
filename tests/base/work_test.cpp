/*
 * Tests the arena allocator, the parallel loop and the progress report with its cancellation. The
 * arena test marks blocks with their numbers and looks for damage after the arenas have been
 * merged. The parallel tests nest loops and stop one that could not finish by itself.
 */
#include "kit/base/arena.h"
#include "kit/base/error.h"
#include "kit/base/parallel.h"
#include "kit/base/progress.h"
#include "kit/base/span.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(Arena, BlocksAreAlignedApartAndOutliveTheirFirstArena) {
    OdArena keeper;
    std::vector<OdSpan<uint8_t>> blocks;
    for (int round = 0; round < 2; ++round) {
        OdArena arena;
        for (size_t i = 0; i < 2000; ++i) {
            // Sizes run from 0 to 2999 with an occasional 3 MiB, and alignments from 1 to 128.
            const size_t size = i % 700 == 5 ? 3 << 20 : i * 7 % 3000, align = size_t(1) << i % 8;
            blocks.emplace_back(static_cast<uint8_t*>((i % 9 ? arena : keeper).allocate(size, align)), size);
            ASSERT_EQ(uintptr_t(blocks.back().data()) % align, 0u);
            // Filled with the block's number modulo 256, so blocks that overlap would spoil each
            // other's contents.
            std::fill_n(blocks.back().data(), size, uint8_t(blocks.size()));
        }
        // The blocks of the round's arena must stay valid after it is destroyed, since keeper has
        // taken over their memory.
        keeper.adopt(std::move(arena));
    }
    for (size_t i = 0; i < blocks.size(); ++i)
        ASSERT_EQ(size_t(std::count(blocks[i].begin(), blocks[i].end(), uint8_t(i + 1))), blocks[i].size());
}

TEST(Arena, StaysSmallAndRefusesTheImpossible) {
    OdArena arena;
    arena.allocate(100);
    EXPECT_LT(arena.bytesReserved(), 100000u);
    // So close to the maximum that rounding the size up would wrap to a small number.
    EXPECT_THROW(arena.allocate(SIZE_MAX - 3), std::bad_alloc);
}

TEST(Parallel, EachIndexRunsOnceAndWorkersAreNotShared) {
    std::vector<int> runs(40 * 50);
    std::vector<std::atomic<bool>> busy(odWorkerCount());
    odParallelFor(40, [&](size_t outer, unsigned worker) {
        // Fails if a second outer body starts under a worker number that is still in use, for
        // instance while its inner loop waits.
        EXPECT_FALSE(busy.at(worker).exchange(true));
        // The counters need no lock, because each pair of indexes leads to its own element.
        odParallelFor(50, [&](size_t inner, unsigned) { ++runs[outer * 50 + inner]; });
        busy[worker] = false;
    });
    EXPECT_EQ(std::count(runs.begin(), runs.end(), 1), 2000);
}

struct Meter : OdDbHostAppProgressMeter {
    void setLimit(int steps) override { limit = steps; }
    void meterProgress() override { ++position; }
    void stop() override { stopped = true; }
    bool isCancelled() override {
        // Cancellation may only be asked for on the thread that made the meter, even when other
        // threads advance the work.
        EXPECT_EQ(std::this_thread::get_id(), owner);
        return true;
    }

    int limit = 0, position = 0;
    bool stopped = false;
    std::thread::id owner = std::this_thread::get_id();
};

TEST(Progress, ACancelEndsEndlessParallelWork) {
    Meter meter;
    {
        OdProgress progress(&meter, "", 1);
        // Too many steps to finish, so only the cancel can end the loop.
        EXPECT_THROW(odParallelFor(SIZE_MAX / 2, [&](size_t, unsigned) { progress.advance(); }), OdEdCancel);
    }
    // Even after a cancel, the end of the progress object leaves the meter at its limit and
    // stopped.
    EXPECT_EQ(meter.position, meter.limit);
    EXPECT_TRUE(meter.stopped);
}

} // namespace
