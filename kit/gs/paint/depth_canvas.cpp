#include "kit/gs/paint/depth_canvas.h"

#include "kit/ge/polygon.h"

#include <limits>

namespace gs {
namespace {

constexpr float kNoFace = std::numeric_limits<float>::lowest();
/// In pixels: how far a line may lie behind a face and still count as lying on it.
constexpr double kBias = 0.25;
/// Where in a pixel its samples lie, seen from its middle. The first one decides what lines hide behind.
const OdGeVector2d kOffsets[] = {{0, 0}, {-0.125, -0.375}, {0.375, -0.125}, {0.125, 0.375}, {-0.375, 0.125}};

double withBias(double depth) {
    return depth + kBias + std::abs(depth) * 1e-6;
}

/// A value that changes evenly over a triangle, given at its corners.
DepthPlane spread(const OdGePoint3d (&at)[3], double a, double b, double c) {
    const OdGeVector2d toB = (at[1] - at[0]).convert2d(), toC = (at[2] - at[0]).convert2d();
    const double area = toB.crossProduct(toC);
    const double alongX = ((b - a) * toC.y - (c - a) * toB.y) / area,
                 alongY = ((c - a) * toB.x - (b - a) * toC.x) / area;
    return {alongX, alongY, a - at[0].x * alongX - at[0].y * alongY};
}

/// Stays between the values at the corners, where a pixel's middle lies beside the triangle, too.
class EvenChange {
public:
    EvenChange(const OdGePoint3d (&at)[3], double a, double b, double c)
        : m_low(std::min({a, b, c})), m_high(std::max({a, b, c})),
          m_plane(isNone() ? DepthPlane() : spread(at, a, b, c)) {}

    bool isNone() const { return m_low == m_high; }
    double at(double x, double y) const { return isNone() ? m_low : std::clamp(m_plane.at(x, y), m_low, m_high); }

private:
    double m_low, m_high;
    DepthPlane m_plane;
};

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
    PixelCanvas::setWindow(window);
    m_target.setWindow(window);
    m_area = window.adjusted(-m_rim, -m_rim, m_rim, m_rim);
    m_isReady = m_hasFaces = false;
    m_veils.clear();
}

void DepthCanvas::getReady() {
    if (std::exchange(m_isReady, true))
        return;
    const size_t count = size_t(m_area.width()) * size_t(m_area.height());
    const bool needsRoom = count > m_room;
    m_room = std::max(m_room, count);
    for (Sample& sample : m_samples) {
        if (needsRoom)
            sample.colors.reset(new OdRgb[count]);
        sample.depths.assign(count, kNoFace);
    }
}

bool DepthCanvas::reaches(const OdGePoint3d& a, const OdGePoint3d& b, const OdGePoint3d& c) const {
    // The samples lie up to half a pixel beside the middle of theirs.
    return std::max({a.y, b.y, c.y}) >= m_area.top() - 1 && std::min({a.y, b.y, c.y}) <= m_area.bottom() + 2;
}

void DepthCanvas::setFaceAlpha(uint8_t alpha) {
    m_faceAlpha = alpha;
    if (alpha == 255)
        return;
    // Densities add up where faces lie behind each other, and so do those of a pixel's samples.
    m_density = float(-std::log(1 - alpha / 255.0) / kSamples);
    m_veils.resize(size_t(m_area.width()) * size_t(m_area.height()));
}

void DepthCanvas::setFaceClips(Clips clips, uint32_t number) {
    m_faceClips = clips.empty() ? 0 : number;
    if (clips.empty() || std::exchange(m_knownClips, number) == number)
        return;
    m_clipsAround.resize(std::max(m_clipsAround.size(), size_t(m_area.width()) * size_t(m_area.height())));
    for (const PixelRun& run : m_faceConverter.runs(ringAround(extentsOf(m_area)), clips, m_area))
        std::fill_n(m_clipsAround.begin() + ptrdiff_t(indexOf(run.left, run.y)), run.right - run.left, number);
}

void DepthCanvas::addToVeil(size_t index, OdRgb color) {
    Veil& veil = m_veils[index];
    veil.density += m_density;
    veil.red += m_density * float(color >> 16 & 255);
    veil.green += m_density * float(color >> 8 & 255);
    veil.blue += m_density * float(color & 255);
}

Brush DepthCanvas::Veil::brush() const {
    if (!(density > 0))
        return {0, 0};
    const auto channel = [&](float sum) { return OdRgb(std::min(sum / density + 0.5F, 255.0F)); };
    return {channel(red) << 16 | channel(green) << 8 | channel(blue),
            uint8_t(std::lround(255 * (1 - std::exp(-density))))};
}

void DepthCanvas::addTriangle(FaceCorner a, FaceCorner b, FaceCorner c, const FacePaint& paint) {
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
    getReady();
    const DepthPlane depth = spread(corners, corners[0].z, corners[1].z, corners[2].z);
    const EvenChange light(corners, a.shine.light, b.shine.light, c.shine.light),
        gloss(corners, a.shine.gloss, b.shine.gloss, c.shine.gloss);
    const bool isFlat = light.isNone() && gloss.isNone();
    const OdRgb flatColor = paint.at(a.shine);

    for (size_t i = 0; i < kSamples; ++i) {
        const OdGeVector2d& offset = kOffsets[i];
        const DepthPlane seenDepth = depth.from(offset);
        const OdGePoint2d top = corners[0].convert2d() - offset, middle = corners[1].convert2d() - offset,
                          bottom = corners[2].convert2d() - offset;
        const auto xAt = [](const OdGePoint2d& from, const OdGePoint2d& to, double y) {
            return from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y));
        };
        const int end = firstPixelFrom(bottom.y, m_area.top(), m_area.bottom() + 1);
        for (int row = firstPixelFrom(top.y, m_area.top(), m_area.bottom() + 1); row < end; ++row) {
            const double y = row + 0.5;
            const auto [left, right] =
                std::minmax({xAt(top, bottom, y), y < middle.y ? xAt(top, middle, y) : xAt(middle, bottom, y)});
            const int last = firstPixelFrom(right, m_area.left(), m_area.right() + 1);
            for (int x = firstPixelFrom(left, m_area.left(), m_area.right() + 1); x < last; ++x) {
                const auto z = float(seenDepth.at(x + 0.5, y));
                const size_t index = indexOf(x, row);
                if (!isHidden(m_samples[i], index, z))
                    addSight(m_samples[i], index, z,
                             isFlat ? flatColor : paint.at({light.at(x + 0.5, y), gloss.at(x + 0.5, y)}));
            }
        }
    }
    m_hasFaces |= m_faceAlpha == 255;
}

void DepthCanvas::addFlatFace(const OdGiRings& rings, const DepthPlane& plane, OdRgb color) {
    getReady();
    for (size_t i = 0; i < kSamples; ++i) {
        const DepthPlane seenPlane = plane.from(kOffsets[i]);
        m_rings = rings;
        for (OdGePoint2d& point : m_rings.points)
            point -= kOffsets[i];
        for (const PixelRun& run : m_faceConverter.runs(m_rings, {}, m_area)) {
            for (int x = run.left; x < run.right; ++x) {
                const auto z = float(seenPlane.at(x + 0.5, run.y + 0.5));
                const size_t index = indexOf(x, run.y);
                if (!isHidden(m_samples[i], index, z))
                    addSight(m_samples[i], index, z, color);
            }
            m_hasFaces |= m_faceAlpha == 255;
        }
    }
}

void DepthCanvas::finishFaces() {
    if (m_hasFaces) {
        paintPixels([&](size_t index) { return faceAt(index); });
        findFurthest();
    }
    if (!m_veils.empty())
        paintPixels([&](size_t index) { return m_veils[index].brush(); });
}

/// What a pixel sees of faces on the whole.
Brush DepthCanvas::faceAt(size_t index) const {
    const OdRgb first = m_samples[0].depths[index] == kNoFace ? 0 : m_samples[0].colors[index];
    const auto isFirst = [&](const Sample& sample) {
        return sample.depths[index] != kNoFace && sample.colors[index] == first;
    };
    if (std::all_of(std::begin(m_samples), std::end(m_samples), isFirst))
        return {first};
    uint32_t red = 0, green = 0, blue = 0, count = 0;
    for (const Sample& sample : m_samples) {
        if (sample.depths[index] == kNoFace)
            continue;
        const OdRgb color = sample.colors[index];
        red += color >> 16 & 255;
        green += color >> 8 & 255;
        blue += color & 255;
        ++count;
    }
    if (count == 0)
        return {0, 0};
    return {red / count << 16 | green / count << 8 | blue / count, uint8_t(255 * count / kSamples)};
}

template <class BrushAt> void DepthCanvas::paintPixels(BrushAt brushAt) {
    // Runs that look alike are painted together.
    Brush brush;
    const auto isSame = [&](const Brush& other) { return other.color == brush.color && other.alpha == brush.alpha; };
    const auto paintRuns = [&] {
        if (!m_runs.empty() && brush.alpha > 0)
            m_target.fillRuns(m_runs, brush);
        m_runs.clear();
    };
    for (int y = m_window.top(); y <= m_window.bottom(); ++y) {
        for (int x = m_window.left(); x <= m_window.right(); ++x) {
            const Brush here = brushAt(indexOf(x, y));
            if (!isSame(here)) {
                paintRuns();
                brush = here;
            }
            if (m_runs.empty() || m_runs.back().y != y || m_runs.back().right != x)
                m_runs.push_back({y, x, x});
            m_runs.back().right = x + 1;
        }
    }
    paintRuns();
}

/// A line along the edge of a face, or on a steep one, must not be lost to the face's next pixel.
void DepthCanvas::findFurthest() {
    const std::vector<float>& depths = m_samples[0].depths;
    const auto width = size_t(m_area.width()), count = depths.size();
    std::vector<float>& ofRows = m_scratch;
    ofRows = depths;
    for (size_t i = 1; i + 1 < count; ++i)
        ofRows[i] = std::min({depths[i - 1], depths[i], depths[i + 1]});
    m_furthest = ofRows;
    for (size_t i = width; i + width < count; ++i)
        m_furthest[i] = std::min({ofRows[i - width], ofRows[i], ofRows[i + width]});
}

void DepthCanvas::setPlane(const DepthPlane& plane) {
    // A curve is cut into lines that run a little beside it, which counts for more in a steep plane.
    constexpr double kBeside = 0.3; // In pixels.
    m_plane = plane;
    m_leeway = kBeside * std::hypot(plane.alongX, plane.alongY);
}

bool DepthCanvas::sees(const OdGePoint2d& point) const {
    const int x = firstPixelFrom(point.x - 0.5, m_area.left(), m_area.right());
    const int y = firstPixelFrom(point.y - 0.5, m_area.top(), m_area.bottom());
    return withBias(m_plane.at(point.x, point.y)) + m_leeway >= m_furthest[indexOf(x, y)];
}

void DepthCanvas::stroke(OdSpan<const OdGePoint2d> points, const Pen& pen) {
    if (!m_hasFaces || (points.size() == 1 && sees(points[0])))
        return m_target.stroke(points, pen);
    m_isCut = false;
    for (size_t i = 1; i < points.size(); ++i)
        addVisibleParts(points[i - 1], points[i], pen);
    strokePiece(pen);
}

void DepthCanvas::addVisibleParts(const OdGePoint2d& a, const OdGePoint2d& b, const Pen& pen) {
    OdGeExtents2d reached = extentsOf(m_area);
    reached.inflate(pen.width / 2 + 1);
    // Beyond the window a line counts as seen, so that its pixels are the same in every window.
    double from = 0, to = 1;
    const OdGeVector2d way = b - a;
    if (!odgiClipLine(a, way, reached, from, to)) {
        if (m_piece.empty())
            m_piece.push_back(a);
        return m_piece.push_back(b);
    }
    // It only ends between two pixels, wherever a window or a dash lets it begin.
    const bool isSteep = std::abs(way.y) > std::abs(way.x);
    const double start = isSteep ? a.y : a.x, length = isSteep ? way.y : way.x;
    const int low = int(std::floor(isSteep ? reached.minPoint().y : reached.minPoint().x)),
              high = int(std::ceil(isSteep ? reached.maxPoint().y : reached.maxPoint().x));
    const auto pixelAt = [&](double part) { return firstPixelFrom(start + length * part - 0.5, low, high); };
    const auto pointAt = [&](int border) {
        const double part = length == 0 ? 0 : std::clamp((border - start) / length, 0.0, 1.0);
        OdGePoint2d point = a + way * part;
        if (part > 0 && part < 1) // However long the line is.
            (isSteep ? point.y : point.x) = border;
        return point;
    };
    const int first = pixelAt(from), last = pixelAt(to), step = length < 0 ? -1 : 1;
    bool goesOn = false;
    for (int pixel = first; pixel != last + step; pixel += step) {
        const OdGePoint2d begin = pointAt(pixel + (step < 0)), end = pointAt(pixel + (step > 0));
        if (!sees(odMidpoint(begin, end))) {
            m_isCut = true;
            strokePiece(pen);
            goesOn = false;
            continue;
        }
        if (m_piece.empty())
            m_piece.push_back(pixel == first ? a : begin);
        // A straight part has no points between its ends.
        if (!std::exchange(goesOn, true))
            m_piece.emplace_back();
        m_piece.back() = pixel == last ? b : end;
    }
}

void DepthCanvas::strokePiece(const Pen& pen) {
    // At the rim of a face, so much of what ends right behind it can be seen: a row of ticks along each edge.
    constexpr double kStub = 2.5;
    if (!m_piece.empty() && !(m_isCut && odPolylineLength(m_piece, {}, false) < kStub))
        m_target.stroke(m_piece, pen);
    m_piece.clear();
}

void DepthCanvas::fillRuns(OdSpan<const PixelRun> runs, const Brush& brush) {
    if (!m_hasFaces)
        return m_target.fillRuns(runs, brush);
    DepthPlane planes[kSamples];
    for (size_t i = 0; i < kSamples; ++i)
        planes[i] = m_plane.from(kOffsets[i]);
    const auto seenSamples = [&](int x, int y) {
        size_t count = 0;
        for (size_t i = 0; i < kSamples; ++i)
            count += withBias(planes[i].at(x + 0.5, y + 0.5)) >= m_samples[i].depths[indexOf(x, y)];
        return count;
    };
    m_runs.clear();
    for (const PixelRun& run : runs) {
        for (int x = run.left; x < run.right;) {
            const int first = x++;
            const size_t count = seenSamples(first, run.y);
            if (count == 0)
                continue;
            while (x < run.right && seenSamples(x, run.y) == count)
                ++x;
            const PixelRun part{run.y, first, x};
            if (count == kSamples) {
                m_runs.push_back(part);
                continue;
            }
            Brush thinned = brush;
            thinned.alpha = uint8_t(brush.alpha * count / kSamples);
            m_target.fillRuns({&part, 1}, thinned);
        }
    }
    if (!m_runs.empty())
        m_target.fillRuns(m_runs, brush);
    m_runs.clear();
}

} // namespace gs
