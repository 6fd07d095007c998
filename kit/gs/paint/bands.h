#pragma once

#include <QRect>
#include <functional>
#include <vector>

namespace gs {

/// Shares a picture out among the processors in bands of whole rows. Every band is painted by one thread in drawing
/// order, so no two threads share a pixel and nothing has to be sorted or kept in between. Kept from frame to frame, it
/// cuts narrower bands where the last picture took long.
class Bands {
public:
    /// Calls `paint` for each band, as odParallelFor() does.
    void forEach(const QRect& area, const std::function<void(const QRect& band, unsigned worker)>& paint);

private:
    std::vector<QRect> cut(const QRect& area) const;

    QRect m_area;
    std::vector<double> m_seconds; ///< What each row of it took.
};

} // namespace gs
