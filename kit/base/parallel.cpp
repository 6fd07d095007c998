/*
 * Spreads a counted loop over threads that live for one call. The caller and its helpers run the
 * same lambda, which draws indexes from a shared atomic counter until they run out or one fails;
 * the caller then joins the helpers and passes the first exception on.
 */
#include "kit/base/parallel.h"

#include "kit/base/signal_stack.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <system_error>
#include <thread>
#include <vector>

#include <sched.h>

namespace {

thread_local bool isInParallelLoop = false;

unsigned countProcessors() {
#ifdef CPU_COUNT
    cpu_set_t allowed;
    if (sched_getaffinity(0, sizeof allowed, &allowed) == 0)
        return unsigned(CPU_COUNT(&allowed));
#endif
    // May be 0 when the number is unknown, so odWorkerCount() lifts the result to 1.
    return std::thread::hardware_concurrency();
}

} // namespace

unsigned odWorkerCount() {
    static const unsigned count = std::max(countProcessors(), 1u);
    return count;
}

void odParallelFor(size_t count, const std::function<void(size_t, unsigned)>& work) {
    const size_t workers = isInParallelLoop ? 1 : std::min<size_t>(count, odWorkerCount());
    if (workers <= 1) {
        for (size_t index = 0; index < count; ++index)
            work(index, 0);
        return;
    }

    std::atomic<size_t> next{0};
    std::atomic<bool> failed{false};
    std::exception_ptr failure;
    const auto run = [&](unsigned worker) {
        const OdSignalStack forCrashReports;
        isInParallelLoop = true;
        try {
            for (size_t index; !failed && (index = next++) < count;)
                work(index, worker);
        } catch (...) {
            // Only the first thread to set the flag writes `failure`, and it is read after the
            // joins, so it needs no lock.
            if (!failed.exchange(true))
                failure = std::current_exception();
        }
        isInParallelLoop = false;
    };

    // Threads of its own for each call: they start in microseconds, and two drawings never wait for each other.
    std::vector<std::thread> threads;
    // Growing the vector later could throw something that the catch below lets through, and
    // destroying running threads ends the process.
    threads.reserve(workers);
    try {
        for (unsigned worker = 1; worker < workers; ++worker)
            threads.emplace_back(run, worker);
    } catch (const std::system_error&) {
        // Those that could be started do all the work.
    }
    run(0);
    for (std::thread& thread : threads)
        thread.join();
    if (failure)
        std::rethrow_exception(failure);
}
