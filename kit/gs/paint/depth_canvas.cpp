#include "kit/gs/paint/depth_canvas.h"

#include <limits>

namespace gs {
namespace {

constexpr float kNoFace = std::numeric_limits<float>::lowest();
/// In pixels: how far a line may lie behind a face and still count as lying on it.
constexpr double kBias = 0.25;

double withBias(double depth) {
    return depth + kBias + std::abs(depth) * 1e-6;
}

OdRgb lit(OdRgb color, double light) {
    return mix(0, color, uint32_t(std::clamp(light, 0.0, 1.0) * 256));
}

/// A value that changes evenly over a triangle, given at its corners.
DepthPlane spread(const OdGePoint3d (&at)[3], double a, double b, double c) {
    const OdGeVector2d toB = (at[1] - at[0]).convert2d(), toC = (at[2] - at[0]).convert2d();
    const double area = toB.crossProduct(toC);
    const double alongX = ((b - a) * toC.y - (c - a) * toB.y) / area,
                 alongY = ((c - a) * toB.x - (b - a) * toC.x) / area;
    return {alongX, alongY, a - at[0].x * alongX - at[0].y * alongY};
}

} // namespace

std::optional<DepthPlane> DepthPlane::through(OdSpan<const OdGePoint3d> points) {
    constexpr double kFlat = 0.5; // In pixels.
    const DepthPlane plane = near(points);
    const bool fits = std::all_of(points.begin(), points.end(), [&](const OdGePoint3d& point) {
        return std::abs(plane.at(point.x, point.y) - point.z) <= kFlat + std::abs(point.z) * 1e-6;
    });
    return fits ? std::optional(plane) : std::nullopt;
}

DepthPlane DepthPlane::near(OdSpan<const OdGePoint3d> points) {
    constexpr double kThin = 0.5; // In pixels.
    if (points.empty())
        return {};
    const OdGePoint3d& first = points[0];
    const auto distance = [&](const OdGePoint3d& point) { return (point - first).convert2d().length(); };
    const OdGePoint3d& second = *std::max_element(
        points.begin(), points.end(), [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    const OdGeVector2d way = (second - first).convert2d();
    if (!(way.length() > kThin)) {
        const auto isFurther = [](const OdGePoint3d& a, const OdGePoint3d& b) { return a.z < b.z; };
        return {0, 0, std::max_element(points.begin(), points.end(), isFurther)->z};
    }
    const auto aside = [&](const OdGePoint3d& point) {
        return std::abs(way.crossProduct((point - first).convert2d())) / way.length();
    };
    const OdGePoint3d& third = *std::max_element(points.begin(), points.end(),
                                                 [&](const auto& a, const auto& b) { return aside(a) < aside(b); });
    if (aside(third) > kThin)
        return spread({first, second, third}, first.z, second.z, third.z);
    const OdGeVector2d slope = way * ((second.z - first.z) / way.lengthSqrd());
    return {slope.x, slope.y, first.z - slope.x * first.x - slope.y * first.y};
}

void DepthCanvas::setWindow(const QRect& window) {
    constexpr int kRim = 4;
    PixelCanvas::setWindow(window);
    m_target.setWindow(window);
    m_area = window.adjusted(-kRim, -kRim, kRim, kRim);
    m_depths.assign(size_t(m_area.width()) * size_t(m_area.height()), kNoFace);
    m_colors.resize(m_depths.size());
    m_hasFaces = false;
}

void DepthCanvas::addTriangle(FaceCorner a, FaceCorner b, FaceCorner c, OdRgb color) {
    // Every edge is followed from its upper end, so that neighbours agree on it to the last bit.
    const auto isHigher = [](const FaceCorner& p, const FaceCorner& q) {
        return std::tie(p.position.y, p.position.x) < std::tie(q.position.y, q.position.x);
    };
    if (isHigher(b, a))
        std::swap(a, b);
    if (isHigher(c, b))
        std::swap(b, c);
    if (isHigher(b, a))
        std::swap(a, b);
    const OdGePoint3d corners[] = {a.position, b.position, c.position};
    const double area = (corners[1] - corners[0]).convert2d().crossProduct((corners[2] - corners[0]).convert2d());
    if (!(std::abs(area) > 1e-9))
        return;
    const DepthPlane depth = spread(corners, corners[0].z, corners[1].z, corners[2].z);
    const DepthPlane light = spread(corners, a.light, b.light, c.light);
    const bool isFlat = a.light == b.light && b.light == c.light;
    const OdRgb flatColor = lit(color, a.light);

    const auto xAt = [](const OdGePoint3d& from, const OdGePoint3d& to, double y) {
        return from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
    };
    const int end = firstPixelFrom(corners[2].y, m_area.top(), m_area.bottom() + 1);
    for (int y = firstPixelFrom(corners[0].y, m_area.top(), m_area.bottom() + 1); y < end; ++y) {
        const double middle = y + 0.5;
        const bool isUpper = middle < corners[1].y;
        const auto [left, right] = std::minmax(
            {xAt(corners[0], corners[2], middle), xAt(corners[isUpper ? 0 : 1], corners[isUpper ? 1 : 2], middle)});
        const int last = firstPixelFrom(right, m_area.left(), m_area.right() + 1);
        for (int x = firstPixelFrom(left, m_area.left(), m_area.right() + 1); x < last; ++x) {
            const auto z = float(depth.at(x + 0.5, middle));
            const size_t index = indexOf(x, y);
            if (z < m_depths[index])
                continue;
            m_depths[index] = z;
            m_colors[index] = isFlat ? flatColor : lit(color, light.at(x + 0.5, middle));
        }
    }
    m_hasFaces = true;
}

void DepthCanvas::addFlatFace(const OdGiRings& rings, const DepthPlane& plane, OdRgb color) {
    for (const PixelRun& run : m_faceConverter.runs(rings, {}, m_area)) {
        for (int x = run.left; x < run.right; ++x) {
            const auto z = float(plane.at(x + 0.5, run.y + 0.5));
            const size_t index = indexOf(x, run.y);
            if (z < m_depths[index])
                continue;
            m_depths[index] = z;
            m_colors[index] = color;
        }
        m_hasFaces = true;
    }
}

void DepthCanvas::finishFaces() {
    if (!m_hasFaces)
        return;
    paintFaces();
    findFurthest();
}

void DepthCanvas::paintFaces() {
    const auto continues = [&](size_t first, size_t index) {
        return m_depths[index] != kNoFace && m_colors[index] == m_colors[first];
    };
    // Runs of one colour are painted together.
    OdRgb color = 0;
    const auto paintRuns = [&] {
        if (!m_runs.empty())
            m_target.fillRuns(m_runs, {color});
        m_runs.clear();
    };
    for (int y = m_window.top(); y <= m_window.bottom(); ++y) {
        for (int x = m_window.left(); x <= m_window.right();) {
            const int left = x++;
            const size_t first = indexOf(left, y);
            if (m_depths[first] == kNoFace)
                continue;
            while (x <= m_window.right() && continues(first, indexOf(x, y)))
                ++x;
            if (m_colors[first] != color)
                paintRuns();
            color = m_colors[first];
            m_runs.push_back({y, left, x});
        }
    }
    paintRuns();
}

/// A line along the edge of a face, or on a steep one, must not be lost to the face's next pixel.
void DepthCanvas::findFurthest() {
    const auto width = size_t(m_area.width()), count = m_depths.size();
    std::vector<float>& ofRows = m_scratch;
    ofRows = m_depths;
    for (size_t i = 1; i + 1 < count; ++i)
        ofRows[i] = std::min({m_depths[i - 1], m_depths[i], m_depths[i + 1]});
    m_furthest = ofRows;
    for (size_t i = width; i + width < count; ++i)
        m_furthest[i] = std::min({ofRows[i - width], ofRows[i], ofRows[i + width]});
}

bool DepthCanvas::sees(const OdGePoint2d& point) const {
    const int x = firstPixelFrom(point.x - 0.5, m_area.left(), m_area.right());
    const int y = firstPixelFrom(point.y - 0.5, m_area.top(), m_area.bottom());
    return withBias(m_plane.at(point.x, point.y)) >= m_furthest[indexOf(x, y)];
}

void DepthCanvas::stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) {
    if (!m_hasFaces || (points.size() == 1 && sees(points[0])))
        return m_target.stroke(points, pen);
    for (size_t i = 1; i < points.size(); ++i)
        addVisibleParts(points[i - 1], points[i], pen);
    strokePiece(pen);
}

void DepthCanvas::addVisibleParts(const OdGePoint2d& a, const OdGePoint2d& b, const Pen& pen) {
    OdGeExtents2d reached = extentsOf(m_area);
    reached.inflate(pen.width / 2 + 1);
    double from = 0, to = 1;
    if (!odgiClipLine(a, b - a, reached, from, to))
        return strokePiece(pen);
    // Steps are counted from the line's own start, so that they are the same in every window.
    const OdGeVector2d way = b - a;
    const double steps = 1 + std::floor(std::max(std::abs(way.x), std::abs(way.y)));
    const double end = std::min(std::ceil(to * steps), steps);
    bool goesOn = false;
    for (double i = std::floor(from * steps); i < end; ++i) {
        if (!sees(a + way * ((i + 0.5) / steps))) {
            strokePiece(pen);
            goesOn = false;
            continue;
        }
        if (m_piece.empty())
            m_piece.push_back(a + way * (i / steps));
        // A straight part has no points between its ends.
        if (!std::exchange(goesOn, true))
            m_piece.emplace_back();
        m_piece.back() = a + way * ((i + 1) / steps);
    }
}

void DepthCanvas::strokePiece(const Pen& pen) {
    if (!m_piece.empty())
        m_target.stroke(m_piece, pen);
    m_piece.clear();
}

void DepthCanvas::fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) {
    if (!m_hasFaces)
        return m_target.fillRuns(runs, brush);
    m_runs.clear();
    for (const PixelRun& run : runs) {
        const auto isSeen = [&](int x) {
            return withBias(m_plane.at(x + 0.5, run.y + 0.5)) >= m_depths[indexOf(x, run.y)];
        };
        for (int x = run.left; x < run.right;) {
            const int first = x++;
            if (!isSeen(first))
                continue;
            while (x < run.right && isSeen(x))
                ++x;
            m_runs.push_back({run.y, first, x});
        }
    }
    if (!m_runs.empty())
        m_target.fillRuns(m_runs, brush);
    m_runs.clear();
}

} // namespace gs
