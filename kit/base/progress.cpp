/*
 * Turns amounts of finished work into steps on a meter. Threads add to one shared sum, the owner
 * alone passes it on, and a cancel that it finds there sets a flag that makes the next advance()
 * of each thread throw.
 */
#include "kit/base/progress.h"

#include "kit/base/error.h"

#include <algorithm>

namespace {
constexpr int kSteps = 100;
constexpr std::chrono::milliseconds kPause(50);
} // namespace

// A total of 0 becomes 1, which keeps the division in updateMeter() defined.
OdProgress::OdProgress(OdDbHostAppProgressMeter* meter, const OdString& text, uint64_t total)
    : m_meter(meter), m_total(std::max<uint64_t>(total, 1)) {
    if (!m_meter)
        return;
    m_meter->start(text);
    m_meter->setLimit(kSteps);
}

OdProgress::~OdProgress() {
    if (m_meter)
        m_meter->stop();
}

void OdProgress::advance(uint64_t amount) {
    if (!m_meter)
        return;
    m_done.fetch_add(amount, std::memory_order_relaxed);
    if (std::this_thread::get_id() == m_owner && std::chrono::steady_clock::now() >= m_nextUpdate)
        updateMeter();
    if (m_cancelled.load(std::memory_order_relaxed))
        throw OdEdCancel();
}

void OdProgress::updateMeter() {
    // 250 done of 1000 give 25 steps; work beyond the total stays at 100.
    const int steps = int(kSteps * std::min(1.0, double(m_done) / double(m_total)));
    for (; m_stepsShown < steps; ++m_stepsShown)
        m_meter->meterProgress();
    if (m_meter->isCancelled())
        m_cancelled = true;
    m_nextUpdate = std::chrono::steady_clock::now() + kPause;
}
