/*
 * Turns the rims of a face on a parametric surface into triangles with normals, and appends them
 * to a mesh. Rims given to addRim become segments in the parameter plane; addTo then chooses a
 * rectangle around them, triangulates it with the rims as edges, adds grid points inside and
 * writes the result. Where the surface closes on itself the rectangle is one period long, and
 * segments that cross its sides are cut. The triangulation and m_vertices share their numbering,
 * so a point new to one has to be added to the other. The rims must be added before addTo is
 * called.
 */
#include "kit/gi/entities/face_mesher_p.h"

namespace {

double coordinate(const OdGePoint2d& place, int axis) {
    return axis == 0 ? place.x : place.y;
}
double& coordinate(OdGePoint2d& place, int axis) {
    return axis == 0 ? place.x : place.y;
}

/// Where a parameter lies among rising steps, as a number of steps.
double unitsAmong(const std::vector<double>& steps, double param) {
    // Clamping keeps a step on both sides, so a parameter outside the steps is extended from the
    // nearest stretch. At least two steps are needed. With steps 0, 10, 30 the parameter 15 gives
    // 1 + 5 / 20 = 1.25, and 40 gives 1 + 30 / 20 = 2.5.
    const auto next =
        std::clamp(std::upper_bound(steps.begin(), steps.end(), param), steps.begin() + 1, steps.end() - 1);
    const double low = *(next - 1), high = *next;
    return double(next - steps.begin() - 1) + (param - low) / (high - low);
}

/// Leaves out every second one between the ends.
void thinOut(std::vector<double>& steps) {
    std::vector<double> left;
    // The last step is kept whatever the count is, so the far end stays in place: 0, 1, 2, 3
    // becomes 0, 2, 3.
    for (size_t i = 0; i + 1 < steps.size(); i += 2)
        left.push_back(steps[i]);
    left.push_back(steps.back());
    steps = std::move(left);
}

/// The middle of the widest stretch without a value, on a ring.
double widestGap(std::vector<double> values, double period) {
    for (double& value : values)
        value -= period * std::floor(value / period);
    std::sort(values.begin(), values.end());
    // The gap across the start of the ring comes first, as the loop sees only gaps between sorted
    // neighbours. With a period of 360 and the values 10, 20, 350 it is 20 wide; the one from 20
    // to 350 is wider, so the result is 185. There must be at least one value.
    double widest = values.front() + period - values.back(), middle = values.back() + widest / 2;
    for (size_t i = 1; i < values.size(); ++i)
        if (values[i] - values[i - 1] > widest) {
            widest = values[i] - values[i - 1];
            middle = values[i - 1] + widest / 2;
        }
    return middle;
}

} // namespace

// The parameter needn't meet the end exactly: a millionth of the reach, but at most 1e-3, may lie
// between them. A reach of 200 allows 2e-4.
bool FaceMesher::isOnPointedEnd(const OdGePoint2d& place, int axis) const {
    const auto isAt = [](const BodySurface::Reach& reach, double end, double param) {
        // A cone has no other end. Its height, up to where it is measured, tells how small it is.
        const double length = reach.high - reach.low,
                     near = std::isfinite(length) ? 1e-6 * length : 1e-4 * std::abs(end);
        return std::abs(param - end) <= std::min(near, 1e-3);
    };
    const BodySurface::Reach& reach = axis == 0 ? m_surface.u : m_surface.v;
    const double param = coordinate(place, axis);
    return (reach.endsInPoint[0] && isAt(reach, reach.low, param)) ||
           (reach.endsInPoint[1] && isAt(reach, reach.high, param));
}

void FaceMesher::addRim(Rim rim) {
    // At a tip the rim comes along one meridian and leaves along another.
    Rim complete;
    for (size_t i = 0; i < rim.size(); ++i) {
        if (!std::isnan(rim[i].place.x)) {
            complete.push_back(rim[i]);
            continue;
        }
        // The neighbour before gives the first copy its u, the one after gives the second: A at u
        // = 10, a tip, B at u = 80 become A, (10, v), (80, v), B. Adding size - 1 modulo size goes
        // one back. If no point has a u, it becomes 0.
        for (const size_t step : {rim.size() - 1, size_t(1)}) {
            size_t near = i;
            for (size_t tries = 0; tries < rim.size() && std::isnan(rim[near].place.x); ++tries)
                near = (near + step) % rim.size();
            OdGePoint2d place(std::isnan(rim[near].place.x) ? 0 : rim[near].place.x, rim[i].place.y);
            if (const BodySurface::Reach& v = m_surface.v; v.endsMeet)
                place.y = rim[near].place.y - v.low < v.high - rim[near].place.y ? v.low : v.high;
            complete.push_back({place, rim[i].point});
        }
    }
    for (size_t i = 0; i < complete.size(); ++i) {
        Segment segment{complete[i], complete[(i + 1) % complete.size()]};
        for (const int axis : {0, 1})
            if (const double period = (axis == 0 ? m_surface.u : m_surface.v).period; period > 0) {
                // Moves the end by whole periods to within half a period of the start, so that the
                // segment goes the short way round: with a period of 360, 350 to 10 becomes 350 to
                // 370. Rim points must therefore lie less than half a period apart.
                double& to = coordinate(segment.to.place, axis);
                to += period * std::round((coordinate(segment.from.place, axis) - to) / period);
            }
        m_segments.push_back(segment);
    }
}

// Sets m_part and m_steps from the starts of the segments, which together are all the rim points.
// False when a side would be empty or endless, as without rims on a surface without ends.
bool FaceMesher::choosePart(bool isWhole) {
    constexpr double kMargin = 1.0 / 16;
    OdGePoint2d low, high;
    for (const int axis : {0, 1}) {
        const BodySurface::Reach& reach = axis == 0 ? m_surface.u : m_surface.v;
        std::vector<double> values;
        for (const Segment& segment : m_segments)
            values.push_back(coordinate(segment.from.place, axis));
        double &from = coordinate(low, axis), &to = coordinate(high, axis);
        if (reach.period > 0) {
            from = values.empty() ? std::max(reach.low, -reach.period / 2) : widestGap(values, reach.period);
            to = from + reach.period;
            continue;
        }
        if (values.empty()) {
            from = reach.low, to = reach.high;
        } else {
            const auto [least, greatest] = std::minmax_element(values.begin(), values.end());
            from = isWhole && reach.endsInPoint[0] ? reach.low : *least;
            to = isWhole && reach.endsInPoint[1] ? reach.high : *greatest;
            // A little more, so that a rim doesn't lie on the side of the part.
            const double margin = kMargin * (to - from) + 1e-9 * (1 + std::abs(from));
            // A pointed end limits the part, while other ends may be passed by the margin. Rims
            // from 0 to 16 give a part from about -1 to 17.
            from = std::max(from - margin, reach.endsInPoint[0] ? reach.low : -HUGE_VAL);
            to = std::min(to + margin, reach.endsInPoint[1] ? reach.high : HUGE_VAL);
        }
        if (!(to > from) || !std::isfinite(to - from))
            return false;
    }
    m_part = {low, high};
    m_steps[0] = m_surface.stepsInU(m_part, m_deviation);
    m_steps[1] = m_surface.stepsInV(m_part, m_deviation);
    constexpr size_t kMostCells = 500'000;
    // Each round nearly halves the longer list: 2000 by 1000 steps become 1001 by 1000, then 501
    // by 1000, then 501 by 501, which is below the limit.
    while (m_steps[0].size() * m_steps[1].size() > kMostCells)
        thinOut(m_steps[0].size() > m_steps[1].size() ? m_steps[0] : m_steps[1]);
    return true;
}

OdGePoint2d FaceMesher::unitsOf(const OdGePoint2d& place) const {
    // Counted in steps, one step is as long in u as in v, so the triangulation isn't distorted by
    // unlike scales of the two parameters.
    return {unitsAmong(m_steps[0], place.x), unitsAmong(m_steps[1], place.y)};
}

int FaceMesher::addVertex(const OdGePoint2d& place, const OdGePoint3d* point) {
    const int number = m_triangles->addPoint(unitsOf(place));
    const Vertex vertex{place, point ? *point : OdGePoint3d(), point != nullptr};
    // A number equal to the count of vertices means a new point. Otherwise the place was there
    // before, and a rim's own point replaces one that would come from the surface; of two known
    // points the first stays.
    if (number == int(m_vertices.size()))
        m_vertices.push_back(vertex);
    else if (point && !m_vertices[size_t(number)].isKnown)
        m_vertices[size_t(number)] = vertex;
    return number;
}

bool FaceMesher::addSegment(Segment segment, int axis) {
    if (axis == 2) {
        const int from = addVertex(segment.from.place, &segment.from.point),
                  to = addVertex(segment.to.place, &segment.to.point);
        // A segment whose ends became one vertex, or which runs along a tip, encloses nothing and
        // is no rim. Its vertices stay.
        if (from != to && !(isOnPointedEnd(segment.from.place) && isOnPointedEnd(segment.to.place)))
            m_rims.emplace_back(from, to);
        return true;
    }
    const double period = (axis == 0 ? m_surface.u : m_surface.v).period;
    if (period == 0)
        return addSegment(segment, axis + 1);
    const double start = coordinate(m_part.minPoint(), axis);
    double &from = coordinate(segment.from.place, axis), &to = coordinate(segment.to.place, axis);
    const double turn = std::floor((from - start) / period), turnOfEnd = std::floor((to - start) / period);
    from -= turn * period;
    to -= turn * period;
    if (turn == turnOfEnd)
        return addSegment(segment, axis + 1);
    if (std::abs(turn - turnOfEnd) != 1)
        return false;

    const bool goesUp = turnOfEnd > turn;
    // From 350 to 370 in a part from 0 to 360, the border is 360 and the share 10 / 20. The first
    // piece ends at 360 and the second runs from 0 to 10, with the same point in space at the cut.
    // Each piece goes on to the next axis, which may cut it again.
    const double border = goesUp ? start + period : start, share = (border - from) / (to - from);
    RimPoint cut{odLerp(segment.from.place, segment.to.place, share),
                 odLerp(segment.from.point, segment.to.point, share)};
    // This is exactly the value of the side, which addSeams relies on when it looks for vertices
    // there with ==.
    coordinate(cut.place, axis) = border;
    if (!addSegment({segment.from, cut}, axis + 1))
        return false;
    coordinate(cut.place, axis) = goesUp ? start : start + period;
    to += goesUp ? -period : period;
    return addSegment({cut, segment.to}, axis + 1);
}

/// Both sides of a cut get the same points.
void FaceMesher::addSeams() {
    for (const int axis : {0, 1}) {
        if ((axis == 0 ? m_surface.u : m_surface.v).period == 0)
            continue;
        const std::vector<double>& steps = m_steps[1 - axis];
        const double low = coordinate(m_part.minPoint(), axis), high = coordinate(m_part.maxPoint(), axis);
        std::vector<double> taken;
        for (const Vertex& vertex : m_vertices)
            if (coordinate(vertex.place, axis) == low)
                taken.push_back(unitsAmong(steps, coordinate(vertex.place, 1 - axis)));
        // The corners are vertices already, so the first and last steps are skipped. A step closer
        // than 0.3 to a vertex on the seam is left out too, as it would make narrow triangles.
        for (size_t i = 1; i + 1 < steps.size(); ++i) {
            constexpr double kNear = 0.3;
            if (std::any_of(taken.begin(), taken.end(),
                            [&](double unit) { return std::abs(unit - double(i)) < kNear; }))
                continue;
            OdGePoint2d place;
            coordinate(place, 1 - axis) = steps[i];
            coordinate(place, axis) = low;
            // Computed once and given to both sides, so that rounding can't open a slit along the
            // seam.
            const OdGePoint3d point = m_surface.at(place).point;
            addVertex(place, &point);
            coordinate(place, axis) = high;
            addVertex(place, &point);
        }
    }
}

// Starts afresh each time, since addTo may call it again with a larger part. The corners take the
// numbers 0 to 3 before any other vertex, and isOpen in addTo names the sides by them. All these
// points go in before the rims become edges, and close comes last.
bool FaceMesher::triangulate() {
    const OdGePoint2d low = m_part.minPoint(), high = m_part.maxPoint();
    m_triangles.emplace(OdGeExtents2d({0, 0}, unitsOf(high)));
    m_vertices.clear();
    m_rims.clear();
    for (const OdGePoint2d& corner : {low, OdGePoint2d(high.x, low.y), high, OdGePoint2d(low.x, high.y)})
        m_vertices.push_back({corner, {}, false});
    for (const Segment& segment : m_segments)
        if (!addSegment(segment, 0))
            return false;
    addSeams();
    for (const auto& [from, to] : m_rims)
        if (!m_triangles->addRim(from, to))
            return false;
    return m_triangles->close();
}

bool FaceMesher::addTo(OdGiMesh& mesh, bool turned) {
    const auto isFinite = [](const Segment& segment) {
        return std::isfinite(segment.from.place.x + segment.from.place.y + segment.to.place.x + segment.to.place.y);
    };
    if (!std::all_of(m_segments.begin(), m_segments.end(), isFinite))
        return false;
    const auto isOpen = [&] {
        // The sides of the part, by the corners at which they begin.
        const auto ends = [&](int corner, const BodySurface::Reach& reach, int end, double param) {
            // The face may reach a side where the surface closes or shrinks to a point. At any
            // other side it would run out of the part.
            return reach.period > 0 || (reach.endsInPoint[end] && param == (end == 0 ? reach.low : reach.high)) ||
                   !m_triangles->reachesSide(corner);
        };
        return !(ends(0, m_surface.v, 0, m_part.minPoint().y) && ends(1, m_surface.u, 1, m_part.maxPoint().x) &&
                 ends(2, m_surface.v, 1, m_part.maxPoint().y) && ends(3, m_surface.u, 0, m_part.minPoint().x));
    };
    if (!choosePart(false) || !triangulate())
        return false;
    // A rim around the pole of a sphere needs the second try: the first part ends just beyond the
    // rim, the second goes on to the pole. The mesh is still unchanged when both fail.
    if (isOpen() && (!choosePart(true) || !triangulate() || isOpen()))
        return false;

    constexpr double kNear = 0.4;
    // The outermost steps are the sides of the part and are skipped. Only a point that gets the
    // next free number was added, and so needs a vertex.
    for (size_t i = 1; i + 1 < m_steps[0].size(); ++i)
        for (size_t k = 1; k + 1 < m_steps[1].size(); ++k)
            if (m_triangles->addInnerPoint({double(i), double(k)}, kNear) == int(m_vertices.size()))
                m_vertices.push_back({{m_steps[0][i], m_steps[1][k]}, {}, false});
    write(mesh, turned);
    return true;
}

OdGeVector3d FaceMesher::normalAt(const OdGePoint2d& place, const BodySurface::Place& found) const {
    constexpr double kBeside = 1e-3, kSmooth = 0.9999; // A cosine.
    const auto normalOf = [](const BodySurface::Place& at) { return at.alongU.crossProduct(at.alongV).normalOr({}); };
    const OdGePoint2d middle = m_part.center(), beside = odLerp(place, middle, kBeside);
    for (const int axis : {0, 1}) {
        if (!isOnPointedEnd(place, axis))
            continue;
        // The derivatives may give no normal at a tip, so two places a thousandth of the way to
        // the middle are compared, apart along the other axis. On a sphere their normals nearly
        // agree and the first is used; on a cone they differ and the result is zero. The cosine
        // allows about 0.8 degrees.
        OdGePoint2d across[] = {beside, beside};
        coordinate(across[0], 1 - axis) = coordinate(middle, 1 - axis);
        coordinate(across[1], 1 - axis) = coordinate(m_part.minPoint(), 1 - axis);
        const OdGeVector3d normal = normalOf(m_surface.at(across[0]));
        return normal.dotProduct(normalOf(m_surface.at(across[1]))) > kSmooth ? normal : OdGeVector3d();
    }
    // Where the derivatives vanish or are nearly parallel, their cross product is unreliable, and
    // a place slightly nearer the middle is used instead.
    const double length = found.alongU.crossProduct(found.alongV).length();
    return normalOf(length > 1e-6 * found.alongU.length() * found.alongV.length() ? found : m_surface.at(beside));
}

void FaceMesher::write(OdGiMesh& mesh, bool turned) const {
    constexpr uint32_t kUnused = ~uint32_t(0);
    std::vector<uint32_t> numbers(m_vertices.size(), kUnused);
    const auto numberOf = [&](int index) {
        // A vertex is written when a triangle inside the face first needs it, so unused ones stay
        // out. Counting from the present size of the mesh keeps what it already holds.
        uint32_t& number = numbers[size_t(index)];
        if (number != kUnused)
            return number;
        number = uint32_t(mesh.points.size());
        const Vertex& vertex = m_vertices[size_t(index)];
        const BodySurface::Place place = m_surface.at(vertex.place);
        mesh.points.push_back(vertex.isKnown ? vertex.point : place.point);
        const OdGeVector3d normal = normalAt(vertex.place, place);
        mesh.normals.push_back(turned ? -normal : normal);
        return number;
    };
    for (OdGeTriangulation::Triangle triangle : m_triangles->inside()) {
        if (turned)
            std::swap(triangle[1], triangle[2]);
        const uint32_t corners[] = {numberOf(triangle[0]), numberOf(triangle[1]), numberOf(triangle[2])};
        // These references are taken after all three calls of numberOf, since adding points may
        // move them in memory. Vertices around a tip can share one point, and a triangle with two
        // of those has no area.
        const OdGePoint3d &a = mesh.points[corners[0]], &b = mesh.points[corners[1]], &c = mesh.points[corners[2]];
        if (a != b && b != c && c != a)
            mesh.corners.insert(mesh.corners.end(), std::begin(corners), std::end(corners));
    }
}
