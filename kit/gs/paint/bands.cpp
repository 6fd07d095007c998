/*
 * Cuts an area into bands by what its rows took last time, paints them in parallel and measures
 * them anew. A changed area, even one merely moved, forgets the times and starts with even bands.
 */
#include "kit/gs/paint/bands.h"

#include "kit/base/parallel.h"

#include <QElapsedTimer>
#include <numeric>

namespace gs {

std::vector<QRect> Bands::cut(const QRect& area) const {
    // More bands share the work more evenly; fewer meet fewer primitives twice.
    constexpr int kBandsPerWorker = 2, kLeastMeanHeight = 32;
    // A picture that is quicker than this is cut evenly, and a slower one nearly by its times alone.
    constexpr double kQuickSeconds = 0.02, kEvenPart = 0.25;
    // With 8 workers, 1080 rows give min(33, 16) = 16 bands, and 100 rows give 3.
    const int count = std::clamp(area.height() / kLeastMeanHeight, 1, kBandsPerWorker * int(odWorkerCount()));
    const double total = std::accumulate(m_seconds.begin(), m_seconds.end(), 0.0);
    const auto shareOf = [&](int row) {
        const double even = 1.0 / area.height();
        // The shares of all rows add up to 1; the even part keeps rows that took no time from
        // counting for nothing.
        return total < kQuickSeconds ? even : kEvenPart * even + (1 - kEvenPart) * m_seconds[row] / total;
    };

    std::vector<QRect> bands;
    double passed = 0;
    for (int top = 0, row = 0; row < area.height(); ++row) {
        passed += shareOf(row);
        // The last row always closes a band, even if rounding leaves the sum just short of 1.
        if (passed * count < double(bands.size() + 1) && row + 1 < area.height())
            continue;
        bands.emplace_back(area.left(), area.top() + top, area.width(), row + 1 - top);
        top = row + 1;
    }
    return bands;
}

void Bands::forEach(const QRect& area, const std::function<void(const QRect&, unsigned)>& paint) {
    if (std::exchange(m_area, area) != area)
        m_seconds.assign(size_t(area.height()), 0);
    const std::vector<QRect> bands = cut(area);
    odParallelFor(bands.size(), [&](size_t index, unsigned worker) {
        const QRect& band = bands[index];
        QElapsedTimer timer;
        timer.start();
        paint(band, worker);
        // Bands do not overlap, so the threads write to separate elements and need no lock.
        std::fill_n(m_seconds.begin() + (band.top() - area.top()), band.height(),
                    double(timer.nsecsElapsed()) / 1e9 / band.height());
    });
}

} // namespace gs
