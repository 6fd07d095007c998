/*
 * Turns the faces of a stored body into small outlines for display. facesOf first gathers the
 * sides of each loop under the face it belongs to, then hands every face to addFace, which picks a
 * way by the kind of surface. A plane keeps its outlines whole. A round surface is cut in its own
 * parameters: RoundSurface maps points to places and back, and RoundFace slices the face into
 * strips and pairs the sides that cross them. Other surfaces are filled in between their edges by
 * Patch. One face that fails empties the whole result.
 */
#include "kit/gi/entities/body_faces_p.h"

#include "kit/ge/angle.h"

#include <cmath>
#include <unordered_map>
#include <unordered_set>

namespace {

using Points = std::vector<OdGePoint3d>;
using Loop = std::vector<Points>; ///< Its sides, each without its last point.

// At 7.5 degrees a piece, a full turn takes 48 strips, before the corners of the loops add their
// own cuts.
constexpr double kStep = Od2PI / 48; // Of a turn; so flat are the pieces of round faces.
constexpr double kNarrow = 1e-4;     // Nothing is cut more finely.

// The result lies within half a turn either way, so a side may run across the seam: from 6.2 to
// 0.1 gives about 0.18, not -6.1. A side that really spans more than half a turn would be taken
// the wrong way round, so outlines must come finely flattened.
double shortestTurn(double from, double to) {
    return std::remainder(to - from, Od2PI);
}

/// A surface around an axis. Its parameters are the turn about the axis, and the place on the profile: a height, a
/// latitude, or the turn about the ring.
class RoundSurface {
public:
    enum Profile { Straight, Sphere, Ring };

    static std::optional<RoundSurface> of(const BodyRecord& record) {
        RoundSurface surface;
        surface.m_center = record.point(0);
        if (record.is("cone-surface")) {
            // Limits of the parameters may come before the slope.
            size_t slope = 10;
            // Each such word among the first two moves the slope on by one number, so it is read
            // at 10, 11 or 12.
            for (size_t i = 0; i < 2 && i < record.words.size(); ++i)
                slope += record.words[i].text == "F" || record.words[i].text == "reversed";
            const double radius = record.vector(6).length();
            surface.setAxis(record.vector(3), record.vector(6), record.number(9));
            // Widening per unit of height, as a share of the radius. With radius 2 and the numbers
            // 0.6 and 0.8 it is 0.75 / 2 = 0.375; at height 4 the factor in at() is 2.5, which
            // gives radius 5, and the apex lies at about -2.67.
            surface.m_slope = record.number(slope) / record.number(slope + 1) / radius;
        } else if (record.is("sphere-surface")) {
            surface.profile = Sphere;
            surface.m_tube = std::abs(record.number(3));
            surface.facesInwards = record.number(3) < 0;
            surface.setAxis(record.vector(7), record.vector(4), 1);
        } else if (record.is("torus-surface")) {
            surface.profile = Ring;
            surface.m_ring = record.number(6);
            surface.m_tube = std::abs(record.number(7));
            surface.facesInwards = record.number(7) < 0;
            surface.setAxis(record.vector(3), record.vector(3).perpVector(), 1);
        } else {
            return std::nullopt;
        }
        // A zero radius or ratio leaves m_x or m_y without length, and a zero divisor makes the
        // slope infinite or NaN. All are turned away here because placeOf divides by these
        // lengths.
        const bool isSound = surface.m_x.lengthSqrd() > 0 && surface.m_y.lengthSqrd() > 0 &&
                             std::isfinite(surface.m_slope) && (surface.profile == Straight || surface.m_tube > 0);
        return isSound ? std::optional(surface) : std::nullopt;
    }

    OdGePoint3d at(const OdGePoint2d& place) const {
        const double out = profile == Straight ? 1 + m_slope * place.y : m_ring + m_tube * std::cos(place.y);
        const double up = profile == Straight ? place.y : m_tube * std::sin(place.y);
        return m_center + (m_x * std::cos(place.x) + m_y * std::sin(place.x)) * out + m_axis * up;
    }

    // The inverse of at() for points on the surface. Dividing by the squared lengths measures x
    // and y in units of m_x and m_y, so an ellipse yields its parameter and not the angle seen
    // from the centre: with radii 2 and 1, the point (1.41, 0.71) gives π/4. The turn comes out
    // between -π and π, and callers must unwrap it.
    OdGePoint2d placeOf(const OdGePoint3d& point) const {
        const OdGeVector3d way = point - m_center;
        const double x = way.dotProduct(m_x) / m_x.lengthSqrd(), y = way.dotProduct(m_y) / m_y.lengthSqrd(),
                     up = way.dotProduct(m_axis);
        return {std::atan2(y, x), profile == Straight ? up : std::atan2(up, std::hypot(x, y) - m_ring)};
    }

    /// Where a cone ends.
    double apex() const { return -1 / m_slope; }
    // On a cylinder the slope is 0 and apex() would divide by it, so ask this first.
    bool hasApex() const { return std::abs(m_slope) > 1e-9; }

    Profile profile = Straight;
    bool facesInwards = false;

private:
    // The length of `x` is kept: for a straight profile it is the radius, and at() scales it. For
    // a sphere or ring at() multiplies it by true distances, so there it has to be 1.
    void setAxis(const OdGeVector3d& axis, const OdGeVector3d& x, double ratio) {
        m_axis = axis.normalOr({});
        m_x = x;
        m_y = m_axis.crossProduct(x) * ratio;
    }

    OdGePoint3d m_center;
    OdGeVector3d m_axis, m_x, m_y;
    double m_slope = 0, m_ring = 0, m_tube = 0;
};

/// Cuts a round face into strips between two turns, and these into pieces.
class RoundFace {
public:
    // Makes every corner of a loop a cut, besides the even ones. No side then begins or ends
    // inside a strip, except within kNarrow, so one test at the middle of a strip tells which
    // sides cross it.
    RoundFace(const RoundSurface& surface, const std::vector<Points>& loops, bool facesInwards)
        : m_surface(surface), m_facesInwards(facesInwards) {
        for (int i = 0; i * kStep < Od2PI; ++i)
            m_cuts.push_back(i * kStep);
        for (const Points& loop : loops)
            addLoop(loop);
        std::sort(m_cuts.begin(), m_cuts.end());
        // The first cut is 0, since corners are normalized, so the strips cover exactly one turn.
        // The end is set again after the erasing, because std::unique keeps the earlier of two
        // close cuts and may have dropped it.
        const double whole = m_cuts.front() + Od2PI;
        m_cuts.push_back(whole);
        m_cuts.erase(std::unique(m_cuts.begin(), m_cuts.end(), [](double a, double b) { return b - a < kNarrow; }),
                     m_cuts.end());
        m_cuts.back() = whole;
    }

    /// False where the loops don't bound a face.
    bool addPiecesTo(std::vector<BodyFace>& faces, const BodyRecord* record) const {
        // Each strip looks at every side, and every side may add a cut, so the work grows with the
        // square: 3000 sides with 3049 cuts still pass, 3200 with 3249 don't.
        constexpr size_t kMostWork = 10'000'000;
        if (!m_isSound || m_sides.size() * m_cuts.size() > kMostWork)
            return false;
        // All strips are gathered before any is completed, as holdsLowerPole needs them all. The
        // pole belongs to every strip at once, so if the lowest crossing of one strip closes the
        // face, the pole is on the face, and a strip without crossings is covered too.
        std::vector<std::vector<Crossing>> strips;
        bool holdsLowerPole = m_sides.empty();
        for (size_t i = 1; i < m_cuts.size(); ++i) {
            strips.push_back(crossingsBetween(m_cuts[i - 1], m_cuts[i]));
            holdsLowerPole |= !strips.back().empty() && !strips.back().front().opens;
        }
        for (size_t i = 1; i < m_cuts.size(); ++i) {
            std::vector<Crossing>& strip = strips[i - 1];
            if (!complete(strip, holdsLowerPole))
                return false;
            // After complete() the crossings alternate between opening and closing, so each pair
            // bounds one stretch of the face.
            for (size_t k = 1; k < strip.size(); k += 2)
                addPieces(faces, record, {m_cuts[i - 1], m_cuts[i]}, strip[k - 1], strip[k]);
        }
        return true;
    }

private:
    struct Side {
        OdGePoint2d from, to;
    };
    /// Of a side with a strip.
    struct Crossing {
        double middle, first, last; ///< Places on the profile.
        bool opens;                 ///< The face lies above.
    };

    void addLoop(const Points& loop) {
        for (size_t i = 0; i < loop.size(); ++i) {
            OdGePoint2d from = m_surface.placeOf(loop[i]), to = m_surface.placeOf(loop[(i + 1) % loop.size()]);
            if (!std::isfinite(from.x + from.y + to.x + to.y)) {
                m_isSound = false;
                continue;
            }
            // The start is brought into the first turn and the end follows it unbroken, so `to.x`
            // may lie below 0 or above a full turn. crossingsBetween relies on this.
            from.x = odNormalizeAngle(from.x);
            to.x = from.x + shortestTurn(from.x, to.x);
            if (m_surface.profile == RoundSurface::Ring)
                to.y = from.y + shortestTurn(from.y, to.y);
            m_sides.push_back({from, to});
            m_cuts.push_back(from.x);
        }
    }

    std::vector<Crossing> crossingsBetween(double first, double last) const {
        std::vector<Crossing> crossings;
        for (const Side& side : m_sides) {
            const auto [low, high] = std::minmax(side.from.x, side.to.x);
            // Sides may reach past the first turn, so the strip is also tried one turn earlier and
            // later. A side from 6.2 to 6.4 crosses the strip around 0.05 only as 0.05 + 2π =
            // 6.33.
            for (const double turn : {-Od2PI, 0.0, Od2PI}) {
                const double middle = (first + last) / 2 + turn;
                // This also drops sides that run straight along the profile, for which placeAt
                // would divide by zero.
                if (middle <= low || middle >= high)
                    continue;
                const auto placeAt = [&](double x) {
                    // Where close cuts were merged, a strip can stick out a little beyond the
                    // side; the clamp keeps its place on the side.
                    const double share = std::clamp((x - side.from.x) / (side.to.x - side.from.x), 0.0, 1.0);
                    return side.from.y + share * (side.to.y - side.from.y);
                };
                // The face is on the left of its sides, so a side with a rising turn has it above.
                // Seen from the inside, left and right swap.
                crossings.push_back({placeAt(middle), placeAt(first + turn), placeAt(last + turn),
                                     (side.to.x > side.from.x) != m_facesInwards});
            }
        }
        if (m_surface.profile == RoundSurface::Ring)
            for (Crossing& crossing : crossings) {
                // All three places move by the same whole turn. Normalizing each alone could tear
                // a crossing apart at the seam.
                const double shift = odNormalizeAngle(crossing.middle) - crossing.middle;
                crossing = {crossing.middle + shift, crossing.first + shift, crossing.last + shift, crossing.opens};
            }
        std::sort(crossings.begin(), crossings.end(),
                  [](const Crossing& a, const Crossing& b) { return a.middle < b.middle; });
        return crossings;
    }

    /// Adds what isn't bounded by sides, so that crossings come in pairs.
    bool complete(std::vector<Crossing>& strip, bool holdsLowerPole) const {
        const auto end = [](double place, bool opens) { return Crossing{place, place, place, opens}; };
        switch (m_surface.profile) {
        case RoundSurface::Straight:
            // An even number needs no end added, and an empty strip simply has no face in it.
            // Without any sides a cylinder or cone would have no end, so that fails.
            if (strip.size() % 2 == 0)
                return !m_sides.empty();
            if (!m_surface.hasApex())
                return false;
            // An odd number means that the face runs on to the tip, which goes in below or above
            // the crossings, depending on where it lies.
            strip.insert(m_surface.apex() < strip.front().middle ? strip.begin() : strip.end(),
                         end(m_surface.apex(), true));
            return true;
        case RoundSurface::Sphere:
            // A face that is already open at the bottom of the strip begins at the lower pole, and
            // one still open at the top ends at the upper pole. The order matters: an empty strip
            // gets its lower end first, and that then calls for the upper one.
            if (strip.empty() ? holdsLowerPole : !strip.front().opens)
                strip.insert(strip.begin(), end(-OdPI2, true));
            if (!strip.empty() && strip.back().opens)
                strip.push_back(end(OdPI2, false));
            break;
        case RoundSurface::Ring:
            if (m_sides.empty())
                strip = {end(0, true), end(Od2PI, false)};
            // The stretch runs across the seam of the tube. Its closing crossing moves to the end,
            // one turn on: closing at 1 and opening at 5 becomes 5 to 7.28.
            if (!strip.empty() && !strip.front().opens) {
                Crossing last = strip.front();
                last.middle += Od2PI, last.first += Od2PI, last.last += Od2PI;
                strip.erase(strip.begin());
                strip.push_back(last);
            }
        }
        // Two sides in a row that both open or both close come from loops that intersect or run
        // the wrong way.
        for (size_t i = 0; i < strip.size(); ++i)
            if (strip[i].opens != (i % 2 == 0))
                return false;
        return strip.size() % 2 == 0;
    }

    void addPieces(std::vector<BodyFace>& faces, const BodyRecord* record, const std::pair<double, double>& turns,
                   const Crossing& low, const Crossing& high) const {
        // The longer edge of the strip sets the count, and both edges are divided by it, so the
        // pieces fit together within the strip. A reach of 1 gives 8 pieces. A straight profile
        // needs just one, and a reach of 0 gives none on the others.
        const double reach = std::max(high.first - low.first, high.last - low.last);
        const int count = m_surface.profile == RoundSurface::Straight ? 1 : int(std::ceil(reach / kStep));
        const auto at = [&](double turn, double from, double to, int step) {
            return m_surface.at({turn, from + (to - from) * step / count});
        };
        for (int i = 0; i < count; ++i) {
            const OdGePoint3d corners[] = {
                at(turns.first, low.first, high.first, i), at(turns.second, low.last, high.last, i),
                at(turns.second, low.last, high.last, i + 1), at(turns.first, low.first, high.first, i + 1)};
            faces.push_back({record, {OdGiPath(corners, true)}});
        }
    }

    // Only a reference, so the surface must outlive this object.
    const RoundSurface& m_surface;
    const bool m_facesInwards;
    bool m_isSound = true;
    std::vector<Side> m_sides;
    std::vector<double> m_cuts;
};

/// Between three or four sides, as a free surface nearly lies between its edges.
class Patch {
public:
    static bool fits(const std::vector<Loop>& loops) {
        return loops.size() == 1 && (loops[0].size() == 3 || loops[0].size() == 4);
    }

    // Needs a loop that fits(). With three sides, the fourth shrinks to the corner where the first
    // begins, so side 0 has to be filled before it.
    explicit Patch(const Loop& loop) {
        for (size_t i = 0; i < std::size(m_sides); ++i)
            m_sides[i] = i < loop.size() ? evenly(loop[i], loop[(i + 1) % loop.size()].front())
                                         : Points(kCount + 1, m_sides[0].front());
    }

    void addPiecesTo(std::vector<BodyFace>& faces, const BodyRecord* record) const {
        for (int row = 0; row < kCount; ++row)
            for (int column = 0; column < kCount; ++column) {
                const OdGePoint3d corners[] = {at(column, row), at(column + 1, row), at(column + 1, row + 1),
                                               at(column, row + 1)};
                faces.push_back({record, {OdGiPath(corners, true)}});
            }
    }

private:
    static constexpr int kCount = 12;

    /// Points at equal distances along a side.
    static Points evenly(Points side, const OdGePoint3d& end) {
        side.push_back(end);
        std::vector<double> distances{0};
        for (size_t i = 1; i < side.size(); ++i)
            distances.push_back(distances.back() + side[i].distanceTo(side[i - 1]));
        Points points{side.front()};
        // `i` only moves forward, as the distances rise. On a side with pieces of 2 and 4, step 6
        // asks for distance 3, which lies a quarter into the second piece. Where points coincide,
        // the length is 0 and nothing is divided.
        for (size_t i = 1, step = 1; step < kCount; ++step) {
            const double distance = distances.back() * double(step) / kCount;
            while (i + 1 < side.size() && distances[i] < distance)
                ++i;
            const double length = distances[i] - distances[i - 1];
            points.push_back(length > 0 ? odLerp(side[i - 1], side[i], (distance - distances[i - 1]) / length)
                                        : side[i]);
        }
        points.push_back(end);
        return points;
    }

    /// The sum of the surfaces between opposite sides, less the one between the corners.
    OdGePoint3d at(int column, int row) const {
        const double x = double(column) / kCount, y = double(row) / kCount;
        const auto& [bottom, right, top, left] = m_sides;
        const OdGePoint3d across = odLerp(left[size_t(kCount - row)], right[size_t(row)], x),
                          up = odLerp(bottom[size_t(column)], top[size_t(kCount - column)], y),
                          flat =
                              odLerp(odLerp(bottom.front(), right.front(), x), odLerp(left.front(), top.front(), x), y);
        return across + (up - flat);
    }

    Points m_sides[4];
};

/// The sides of a loop, with the face on their left when seen from outside. Each part of it is `taken` only once.
Loop sidesOf(const StoredBody& body, const BodyRecord& loop, std::unordered_set<const BodyRecord*>& taken) {
    Loop sides;
    // The insertion into `taken` also ends the walk, since the coedges of a closed loop lead back
    // to the first one.
    for (auto next = body.linked(loop, "coedge"); !next.empty() && taken.insert(next.front()).second;
         next = body.linked(*next.front(), "coedge")) {
        const BodyRecord& coedge = *next.front();
        for (const BodyRecord* edge : body.linked(coedge, "edge")) {
            if (!StoredBody::isEdge(*edge))
                continue;
            const StoredBody::Stretch stretch = body.stretchOf(*edge);
            Points points = stretch.curve ? stretch.path().flattened() : Points();
            if (points.size() < 2)
                continue; // The tip of a cone.
            // Two reversals cancel each other. The turning has to come before the last point is
            // dropped, or the wrong end would go.
            if (StoredBody::isReversed(*edge) != StoredBody::isReversed(coedge))
                std::reverse(points.begin(), points.end());
            points.pop_back(); // The next side begins there.
            sides.push_back(std::move(points));
        }
    }
    return sides;
}

/// False where the face can't be made.
bool addFace(std::vector<BodyFace>& faces, const StoredBody& body, const BodyRecord& face,
             const std::vector<Loop>& loops) {
    const auto surfaces = body.linked(face, "surface");
    if (surfaces.empty())
        return false;
    std::vector<Points> outlines;
    // Sides lack their last point, so joining them repeats no corner.
    for (const Loop& loop : loops) {
        Points& outline = outlines.emplace_back();
        for (const Points& side : loop)
            outline.insert(outline.end(), side.begin(), side.end());
    }
    if (surfaces[0]->is("plane-surface")) {
        BodyFace flat{&face, {}};
        for (const Points& outline : outlines)
            flat.loops.emplace_back(outline, true);
        faces.push_back(std::move(flat));
        return true;
    }
    // Both flags turn the face about, so if both are set it faces outwards again. The surface
    // lives until the return statement is done, as RoundFace needs.
    if (const std::optional<RoundSurface> surface = RoundSurface::of(*surfaces[0]))
        return RoundFace(*surface, outlines, surface->facesInwards != StoredBody::isReversed(face))
            .addPiecesTo(faces, &face);
    if (!Patch::fits(loops))
        return false;
    Patch(loops[0]).addPiecesTo(faces, &face);
    return true;
}

} // namespace

// The pieces point to records of `body`, which has to outlive them.
std::vector<BodyFace> facesOf(const StoredBody& body) {
    std::unordered_map<const BodyRecord*, std::vector<Loop>> loops; // of each face
    // Shared by all loops, so a coedge that two loops lead to counts only for the first.
    std::unordered_set<const BodyRecord*> taken;
    for (const BodyRecord& record : body.records()) {
        if (!record.is("loop"))
            continue;
        Loop sides = sidesOf(body, record, taken);
        // Moving empties `sides`, so the loop goes to the first linked face alone.
        for (const BodyRecord* face : body.linked(record, "face"))
            if (face->type == "face" && !sides.empty())
                loops[face].push_back(std::move(sides));
    }
    std::vector<BodyFace> faces;
    // A face without loops gets an empty list here, which is valid for a whole sphere or ring.
    for (const BodyRecord& record : body.records())
        if (record.type == "face" && !addFace(faces, body, record, loops[&record]))
            return {};
    return faces;
}
