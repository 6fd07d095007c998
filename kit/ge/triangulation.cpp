#include "kit/ge/triangulation.h"

#include <deque>
#include <limits>

namespace {

__extension__ using Wide = __int128;

/// Places reach so far that areas fit into 64 bits, and their products with squares of lengths into 128.
constexpr double kReach = 1 << 29;

constexpr int next(int index) {
    return index == 2 ? 0 : index + 1;
}
constexpr int previous(int index) {
    return index == 0 ? 2 : index - 1;
}

} // namespace

OdGeTriangulation::OdGeTriangulation(const OdGeExtents2d& box) : m_low(box.minPoint()) {
    const double size = std::max(box.diagonal().x, box.diagonal().y);
    m_scale = size > 0 ? kReach / size : 1;
    const Place low = placeOf(box.minPoint()), high = placeOf(box.maxPoint());
    // Not even a box without width is flat here.
    const Place far{std::max(high.x, low.x + 1), std::max(high.y, low.y + 1)};
    m_places = {low, {far.x, low.y}, far, {low.x, far.y}};
    m_cells = {{{0, 1, 2}, {-1, 1, -1}}, {{0, 2, 3}, {-1, -1, 0}}};
    m_cellOf = {0, 0, 0, 1};
}

OdGeTriangulation::Place OdGeTriangulation::placeOf(const OdGePoint2d& point) const {
    const auto whole = [&](double distance, int axis) {
        const double limit = m_places.empty() ? kReach : double(axis == 0 ? m_places[2].x : m_places[2].y);
        return distance > 0 ? Whole(std::llround(std::min(distance * m_scale, limit))) : 0;
    };
    return {whole(point.x - m_low.x, 0), whole(point.y - m_low.y, 1)};
}

OdGeTriangulation::Whole OdGeTriangulation::turn(const Place& a, const Place& b, const Place& c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

bool OdGeTriangulation::isInCircle(const Place& a, const Place& b, const Place& c, const Place& d) {
    const auto lifted = [&](const Place& p) { return (p.x - d.x) * (p.x - d.x) + (p.y - d.y) * (p.y - d.y); };
    return Wide(lifted(a)) * turn(d, b, c) + Wide(lifted(b)) * turn(d, c, a) + Wide(lifted(c)) * turn(d, a, b) > 0;
}

int OdGeTriangulation::cellAt(const Place& place) const {
    const auto exitOf = [&](int cell, int first) {
        const std::array<int, 3>& corners = m_cells[cell].corners;
        for (int step = 0, i = first; step < 3; ++step, i = next(i))
            if (m_cells[cell].neighbours[i] >= 0 &&
                turn(m_places[corners[next(i)]], m_places[corners[previous(i)]], place) < 0)
                return i;
        return -1;
    };
    int cell = m_lastCell;
    // Rims may send the search round in a ring.
    for (size_t step = 0; step < m_cells.size(); ++step) {
        --m_stepsLeft;
        const int exit = exitOf(cell, int(step % 3));
        if (exit < 0)
            return m_lastCell = cell;
        cell = m_cells[cell].neighbours[exit];
    }
    m_stepsLeft -= int64_t(m_cells.size());
    const auto holdsIt = [&](const Cell& each) { return exitOf(int(&each - m_cells.data()), 0) < 0; };
    return m_lastCell = int(std::find_if(m_cells.begin(), m_cells.end() - 1, holdsIt) - m_cells.begin());
}

int OdGeTriangulation::indexOf(int cell, int corner) const {
    const std::array<int, 3>& corners = m_cells[cell].corners;
    return corners[0] == corner ? 0 : corners[1] == corner ? 1 : corners[2] == corner ? 2 : -1;
}

void OdGeTriangulation::setNeighbour(int cell, int old, int neighbour) {
    if (cell >= 0)
        *std::find(m_cells[cell].neighbours.begin(), m_cells[cell].neighbours.end(), old) = neighbour;
}

void OdGeTriangulation::attach(int cell) {
    for (const int corner : m_cells[cell].corners)
        m_cellOf[corner] = cell;
}

int OdGeTriangulation::addPoint(const OdGePoint2d& point) {
    const Place place = placeOf(point);
    return insert(place, cellAt(place));
}

int OdGeTriangulation::insert(const Place& place, int cell) {
    constexpr int kStepsForPoint = 200;
    m_stepsLeft += kStepsForPoint;
    if (m_stepsLeft < 0)
        return 0;
    const Cell old = m_cells[cell];
    int border = -1;
    for (int i = 0; i < 3; ++i) {
        const Place &from = m_places[old.corners[next(i)]], &to = m_places[old.corners[previous(i)]];
        if (from.x == place.x && from.y == place.y)
            return old.corners[next(i)];
        if (turn(from, to, place) == 0)
            border = i;
    }
    const int added = int(m_places.size()), fresh = int(m_cells.size());
    m_places.push_back(place);
    m_cellOf.push_back(cell);

    std::vector<int> changed;
    if (border < 0) {
        m_cells.resize(m_cells.size() + 2);
        changed = {cell, fresh, fresh + 1};
        for (int i = 0; i < 3; ++i) {
            m_cells[changed[i]] = {{added, old.corners[next(i)], old.corners[previous(i)]},
                                   {old.neighbours[i], changed[next(i)], changed[previous(i)]},
                                   {old.rims[i], Rim(), Rim()},
                                   old.isInside};
            setNeighbour(old.neighbours[i], cell, changed[i]);
        }
    } else {
        const int tip = old.corners[border], from = old.corners[next(border)], to = old.corners[previous(border)];
        const int beyond = old.neighbours[border];
        const int second = fresh, fourth = beyond < 0 ? -1 : fresh + 1;
        m_cells.resize(m_cells.size() + (beyond < 0 ? 1 : 2));
        m_cells[cell] = {{tip, from, added},
                         {fourth, second, old.neighbours[previous(border)]},
                         {old.rims[border], Rim(), old.rims[previous(border)]},
                         old.isInside};
        m_cells[second] = {{tip, added, to},
                           {beyond, old.neighbours[next(border)], cell},
                           {old.rims[border], old.rims[next(border)], Rim()},
                           old.isInside};
        setNeighbour(old.neighbours[next(border)], cell, second);
        changed = {cell, second};
        if (beyond >= 0) {
            const Cell other = m_cells[beyond];
            const int i = indexOf(beyond, to) == 0 ? 2 : indexOf(beyond, to) - 1;
            m_cells[beyond] = {{other.corners[i], to, added},
                               {second, fourth, other.neighbours[previous(i)]},
                               {other.rims[i], Rim(), other.rims[previous(i)]},
                               other.isInside};
            m_cells[fourth] = {{other.corners[i], added, from},
                               {cell, other.neighbours[next(i)], beyond},
                               {other.rims[i], other.rims[next(i)], Rim()},
                               other.isInside};
            setNeighbour(other.neighbours[next(i)], beyond, fourth);
            changed.insert(changed.end(), {beyond, fourth});
        }
    }
    for (const int each : changed)
        attach(each);

    while (!changed.empty()) {
        const int near = changed.back();
        changed.pop_back();
        const Side side{near, indexOf(near, added)};
        const int far = m_cells[near].neighbours[side.index];
        if (!canFlip(side) || !isBetterFlipped(side))
            continue;
        flip(side);
        changed.push_back(near);
        changed.push_back(far);
    }
    return added;
}

int OdGeTriangulation::beyond(const Side& side) const {
    const Cell& cell = m_cells[side.cell];
    const int other = cell.neighbours[side.index];
    return m_cells[other].corners[previous(indexOf(other, cell.corners[previous(side.index)]))];
}

bool OdGeTriangulation::canFlip(const Side& side) const {
    const Cell& cell = m_cells[side.cell];
    if (cell.neighbours[side.index] < 0 || cell.rims[side.index].isThere)
        return false;
    const Place &tip = m_places[cell.corners[side.index]], &far = m_places[beyond(side)];
    return turn(tip, m_places[cell.corners[next(side.index)]], far) > 0 &&
           turn(tip, far, m_places[cell.corners[previous(side.index)]]) > 0;
}

bool OdGeTriangulation::isBetterFlipped(const Side& side) const {
    const std::array<int, 3>& corners = m_cells[side.cell].corners;
    return isInCircle(m_places[corners[0]], m_places[corners[1]], m_places[corners[2]], m_places[beyond(side)]);
}

void OdGeTriangulation::flip(const Side& side) {
    const int first = side.cell, second = m_cells[first].neighbours[side.index], i = side.index;
    const Cell a = m_cells[first], b = m_cells[second];
    const int tip = a.corners[i], from = a.corners[next(i)], to = a.corners[previous(i)];
    const int k = indexOf(second, to), far = b.corners[previous(k)];
    m_cells[first] = {{tip, from, far},
                      {b.neighbours[k], second, a.neighbours[previous(i)]},
                      {b.rims[k], Rim(), a.rims[previous(i)]},
                      a.isInside};
    m_cells[second] = {{tip, far, to},
                       {b.neighbours[next(k)], a.neighbours[next(i)], first},
                       {b.rims[next(k)], a.rims[next(i)], Rim()},
                       a.isInside};
    setNeighbour(b.neighbours[k], second, first);
    setNeighbour(a.neighbours[next(i)], first, second);
    attach(first);
    attach(second);
}

template <class Visit> bool OdGeTriangulation::findAround(int point, const Visit& visit) const {
    const int first = m_cellOf[point];
    int cell = first;
    do {
        --m_stepsLeft;
        const int i = indexOf(cell, point);
        if (visit(Side{cell, i}))
            return true;
        cell = m_cells[cell].neighbours[next(i)];
    } while (cell >= 0 && cell != first);
    if (cell == first)
        return false;
    // The point lies on the rim of the box: the rest is on the other side.
    for (cell = m_cells[first].neighbours[previous(indexOf(first, point))]; cell >= 0;) {
        const int i = indexOf(cell, point);
        if (visit(Side{cell, i}))
            return true;
        cell = m_cells[cell].neighbours[previous(i)];
    }
    return false;
}

std::optional<OdGeTriangulation::Side> OdGeTriangulation::sideBetween(int a, int b) const {
    std::optional<Side> found;
    findAround(a, [&](const Side& opposite) {
        const std::array<int, 3>& corners = m_cells[opposite.cell].corners;
        if (corners[next(opposite.index)] == b)
            found = Side{opposite.cell, previous(opposite.index)};
        else if (corners[previous(opposite.index)] == b)
            found = Side{opposite.cell, next(opposite.index)};
        return found.has_value();
    });
    return found;
}

/// Makes a side that leads from a point towards another one, as far as the next point on that way. Returns this one,
/// or -1 when a rim is in the way.
int OdGeTriangulation::lead(int from, int to) {
    const Place &start = m_places[from], &end = m_places[to];
    const auto turnTo = [&](int point) { return turn(start, end, m_places[point]); };
    int reached = -1;
    std::optional<Side> crossed;
    findAround(from, [&](const Side& opposite) {
        const std::array<int, 3>& corners = m_cells[opposite.cell].corners;
        const int right = corners[next(opposite.index)], left = corners[previous(opposite.index)];
        for (const int corner : {right, left}) {
            const Place& place = m_places[corner];
            const bool isAhead = (place.x - start.x) * (end.x - start.x) + (place.y - start.y) * (end.y - start.y) > 0;
            if (isAhead && turnTo(corner) == 0)
                reached = corner;
        }
        if (reached < 0 && turnTo(right) < 0 && turnTo(left) > 0)
            crossed = opposite;
        return reached >= 0 || crossed;
    });
    if (reached >= 0 || !crossed)
        return reached;

    std::deque<std::pair<int, int>> crossing;
    for (Side side = *crossed; reached < 0;) {
        const Cell& cell = m_cells[side.cell];
        if (cell.rims[side.index].isThere || cell.neighbours[side.index] < 0)
            return -1;
        const int right = cell.corners[next(side.index)], left = cell.corners[previous(side.index)];
        crossing.emplace_back(right, left);
        const int far = beyond(side), other = cell.neighbours[side.index];
        const Whole way = turnTo(far);
        if (way == 0)
            reached = far;
        else
            side = {other, indexOf(other, way > 0 ? left : right)};
    }

    // Each crossing side is turned out of the way; a few have to wait until their neighbours have been.
    std::vector<std::pair<int, int>> made;
    while (!crossing.empty()) {
        if (--m_stepsLeft < 0)
            return -1;
        const auto [a, b] = crossing.front();
        crossing.pop_front();
        const std::optional<Side> side = sideBetween(a, b);
        if (!side || !canFlip(*side)) {
            crossing.emplace_back(a, b);
            continue;
        }
        const int tip = m_cells[side->cell].corners[side->index], far = beyond(*side);
        flip(*side);
        const Whole atTip = turnTo(tip), atFar = turnTo(far);
        const bool stillCrosses = tip != from && far != from && tip != reached && far != reached &&
                                  ((atTip > 0 && atFar < 0) || (atTip < 0 && atFar > 0));
        if (stillCrosses)
            crossing.emplace_back(tip, far);
        else
            made.emplace_back(tip, far);
    }
    constexpr int kRounds = 4;
    for (int round = 0; round < kRounds; ++round)
        for (auto& [a, b] : made) {
            const std::optional<Side> side = sideBetween(a, b);
            if ((a == from && b == reached) || (a == reached && b == from) || !side || !canFlip(*side) ||
                !isBetterFlipped(*side))
                continue;
            const int tip = m_cells[side->cell].corners[side->index], far = beyond(*side);
            flip(*side);
            a = tip, b = far;
        }
    return reached;
}

bool OdGeTriangulation::addRim(int from, int to) {
    while (from != to && m_stepsLeft >= 0) {
        const int reached = lead(from, to);
        const std::optional<Side> side = reached < 0 ? std::nullopt : sideBetween(from, reached);
        if (!side)
            return false;
        Cell& cell = m_cells[side->cell];
        const bool isAlong = cell.corners[next(side->index)] == from;
        const auto pass = [](Rim& rim, int passes) { rim = {true, rim.passes + passes}; };
        pass(cell.rims[side->index], isAlong ? 1 : -1);
        if (const int other = cell.neighbours[side->index]; other >= 0)
            pass(m_cells[other].rims[next(indexOf(other, isAlong ? from : reached))], isAlong ? -1 : 1);
        from = reached;
    }
    return m_stepsLeft >= 0;
}

/// From a cell to the next, the number of times that the rims run round it changes with the passes between the two.
bool OdGeTriangulation::close() {
    constexpr int kUnknown = std::numeric_limits<int>::min();
    std::vector<int> rounds(m_cells.size(), kUnknown);
    std::vector<int> open{0};
    rounds[0] = 0;
    while (!open.empty()) {
        const int current = open.back();
        open.pop_back();
        for (int i = 0; i < 3; ++i) {
            const int other = m_cells[current].neighbours[i];
            if (other < 0)
                continue;
            const int expected = rounds[current] - m_cells[current].rims[i].passes;
            if (rounds[other] == kUnknown)
                open.push_back(other);
            else if (rounds[other] != expected)
                return false;
            rounds[other] = expected;
        }
    }
    const auto [least, greatest] = std::minmax_element(rounds.begin(), rounds.end());
    for (size_t i = 0; i < m_cells.size(); ++i)
        m_cells[i].isInside = rounds[i] == *greatest;
    return *greatest - *least <= 1 && m_stepsLeft >= 0;
}

int OdGeTriangulation::addInnerPoint(const OdGePoint2d& point, double distance) {
    const Place place = placeOf(point);
    const int at = cellAt(place);
    const Cell& cell = m_cells[at];
    if (!cell.isInside)
        return -1;
    const double least = distance * m_scale;
    const auto lengthOf = [](const Place& a, const Place& b) {
        return std::hypot(double(b.x - a.x), double(b.y - a.y));
    };
    for (int i = 0; i < 3; ++i) {
        const Place &from = m_places[cell.corners[next(i)]], &to = m_places[cell.corners[previous(i)]];
        if (lengthOf(from, place) < least || ((cell.rims[i].isThere || cell.neighbours[i] < 0) &&
                                              double(turn(from, to, place)) < least * lengthOf(from, to)))
            return -1;
    }
    return insert(place, at);
}

std::vector<OdGeTriangulation::Triangle> OdGeTriangulation::inside() const {
    std::vector<Triangle> triangles;
    for (const Cell& cell : m_cells)
        if (cell.isInside)
            triangles.push_back(cell.corners);
    return triangles;
}

bool OdGeTriangulation::reachesSide(int corner) const {
    const Place &from = m_places[corner], &to = m_places[(corner + 1) % 4];
    return std::any_of(m_cells.begin(), m_cells.end(), [&](const Cell& cell) {
        for (int i = 0; i < 3; ++i)
            if (cell.isInside && cell.neighbours[i] < 0 && turn(from, to, m_places[cell.corners[next(i)]]) == 0 &&
                turn(from, to, m_places[cell.corners[previous(i)]]) == 0)
                return true;
        return false;
    });
}
