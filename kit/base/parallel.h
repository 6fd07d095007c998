#pragma once

#include <cstddef>
#include <functional>

/// The number of processors that this process may use; at least 1, and the same for as long as it runs.
unsigned odWorkerCount();

/// Calls `work` for each index below `count` and returns when all are done. Indexes are handed out one by one in
/// rising order, so make each a batch. `worker` is below odWorkerCount(), and within one call no two threads share
/// it; the calling thread is worker 0. After an exception no new index is begun, and the first one is rethrown.
/// May be called from several threads at once, and from within `work`, where it runs on the calling thread alone.
void odParallelFor(size_t count, const std::function<void(size_t index, unsigned worker)>& work);
