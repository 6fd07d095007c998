#pragma once

#include "kit/gs/paint/canvas.h"

#include <map>
#include <mutex>

namespace gs {

/// The pixels that gradient and picture brushes paint with, premultiplied. Each is made when first needed and kept
/// while frames go on using it. Thread-safe.
class BrushImages {
public:
    /// For a picture, the step of halved sizes that suits the brush's scale.
    QImage imageOf(const Brush& brush);
    /// Drops what was not asked for since the last call.
    void sweep();

private:
    struct Entry {
        std::vector<QImage> steps;
        bool used = true;
    };
    using Key = std::tuple<qint64, int, OdRgb, OdRgb, double>;

    std::mutex m_mutex;
    std::map<Key, Entry> m_entries;
};

} // namespace gs
