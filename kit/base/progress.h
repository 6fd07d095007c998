#pragma once

#include "kit/base/string.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <thread>

/// Shows how far long work has come. One thread drives it, not always the GUI thread. This base shows nothing.
class OdDbHostAppProgressMeter {
public:
    virtual ~OdDbHostAppProgressMeter() = default;
    virtual void start(const OdString& /*text*/ = {}) {}
    virtual void stop() {}
    virtual void setLimit(int /*steps*/) {}
    /// One step further.
    virtual void meterProgress() {}
    /// Whether the user wants the work to end.
    virtual bool isCancelled() { return false; }
};

/// One stage of work on a meter, from start to stop. Any thread may advance it, but only the thread that made it
/// touches the meter: in 100 steps, which are passed on at most 20 times a second.
class OdProgress {
public:
    /// `meter` may be null. `total` is in any unit: bytes, objects.
    OdProgress(OdDbHostAppProgressMeter* meter, const OdString& text, uint64_t total);
    ~OdProgress();
    OdProgress(const OdProgress&) = delete;
    OdProgress& operator=(const OdProgress&) = delete;

    /// Raises OdEdCancel, in every thread, once the user has cancelled. Reads the clock: call it per batch.
    void advance(uint64_t amount = 1);

private:
    void updateMeter();

    OdDbHostAppProgressMeter* m_meter;
    uint64_t m_total;
    std::atomic<uint64_t> m_done{0};
    std::atomic<bool> m_cancelled{false};
    std::thread::id m_owner = std::this_thread::get_id();
    std::chrono::steady_clock::time_point m_nextUpdate;
    int m_stepsShown = 0;
};
