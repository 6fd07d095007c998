#include "core/measure/ways_round.h"

#include <algorithm>

namespace {

constexpr size_t otherEnd(size_t end) {
    return end ^ 1;
}

/// Goes all ways, across the shortest gaps first and else in the given order, and leaves each as soon as it can't be
/// one of the best.
class WaySearch {
public:
    WaySearch(const std::vector<size_t>& known, const std::function<double(size_t, size_t)>& missing)
        : m_joints(known), m_farEnds(known.size(), kNoEnd), m_gaps(known.size()), m_isTaken(known.size()) {
        for (size_t end = 0; end < known.size(); ++end) {
            if (known[end] == kNoEnd)
                m_open.push_back(end);
        }
        for (const size_t end : m_open) {
            size_t& farEnd = m_farEnds[end] = otherEnd(end);
            while (known[farEnd] != kNoEnd)
                farEnd = otherEnd(known[farEnd]);
        }
        for (const size_t end : m_open)
            measureGaps(end, missing);
        addGivenOrder(missing);
    }

    std::vector<WfWayRound> run() && {
        if (m_open.empty())
            add(0);
        else
            goOn(m_farEnds[m_open.front()], m_open.size() / 2, 0, m_leastAhead);
        const auto leaveOut = [this](const auto& isWorse) {
            m_ways.erase(std::remove_if(m_ways.begin(), m_ways.end(), isWorse), m_ways.end());
        };
        leaveOut([this](const WfWayRound& way) { return way.missing > mostMissing(); });
        constexpr size_t kMostWays = 64;
        if (m_steps > kMostSteps || m_ways.size() > kMostWays)
            leaveOut([](const WfWayRound& way) { return !way.isInGivenOrder(); });
        const auto rank = [](const WfWayRound& way) { return std::pair(!way.isInGivenOrder(), way.missing); };
        std::sort(m_ways.begin(), m_ways.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
        return std::move(m_ways);
    }

private:
    static constexpr int kMostSteps = 20'000;

    struct Gap {
        size_t end;
        double missing;
    };

    void measureGaps(size_t end, const std::function<double(size_t, size_t)>& missing) {
        for (const size_t other : m_open) {
            if (other != end && (other != m_farEnds[end] || m_open.size() == 2))
                m_gaps[end].push_back({other, missing(end, other)});
        }
        const size_t count = m_joints.size() / 2;
        const auto rank = [&](const Gap& gap) {
            const size_t apart = (gap.end / 2 + count - end / 2) % count;
            return std::pair(gap.missing, std::min(apart, count - apart));
        };
        std::sort(m_gaps[end].begin(), m_gaps[end].end(),
                  [&](const Gap& a, const Gap& b) { return rank(a) < rank(b); });
        m_leastAhead += leastAt(end);
    }

    /// Each gap lies between two ends.
    double leastAt(size_t end) const { return m_gaps[end].front().missing / 2; }

    double mostMissing() const { return nearlyAsMuchAs(m_bestMissing); }

    void join(size_t a, size_t b) {
        m_joints[a] = b;
        m_joints[b] = a;
    }

    void addGivenOrder(const std::function<double(size_t, size_t)>& missing) {
        const std::vector<size_t> known = m_joints;
        double sum = 0;
        for (size_t end = 1; end < known.size(); end += 2) {
            const size_t next = (end + 1) % known.size();
            sum += known[end] == next ? 0 : missing(end, next);
            join(end, next);
        }
        add(sum);
        m_joints = known;
    }

    void add(double missing) {
        if (!m_ways.empty() && m_ways.front().joints == m_joints) // The given order comes first.
            return;
        WfWayRound way{m_joints, missing};
        if (way.beginnings().size() < m_joints.size() / 2) // Known joints that close a ring leave others out.
            return;
        m_bestMissing = std::min(m_bestMissing, missing);
        m_ways.push_back(std::move(way));
    }

    /// On from an open end, with so many gaps left and at least `leastAhead` missing in them.
    void goOn(size_t from, size_t left, double missing, double leastAhead) {
        if (++m_steps > kMostSteps)
            return;
        const size_t start = m_open.front();
        m_isTaken[from] = true;
        for (const Gap& gap : m_gaps[from]) {
            if (left == 1 ? gap.end != start : gap.end == start || m_isTaken[gap.end])
                continue;
            const double sum = missing + gap.missing, ahead = leastAhead - leastAt(from) - leastAt(gap.end);
            if (sum + ahead > mostMissing())
                break;
            join(from, gap.end);
            if (left == 1) {
                add(sum);
                break;
            }
            m_isTaken[gap.end] = true;
            goOn(m_farEnds[gap.end], left - 1, sum, ahead);
            m_isTaken[gap.end] = false;
        }
        m_isTaken[from] = false;
    }

    std::vector<size_t> m_joints, m_open;
    std::vector<size_t> m_farEnds;        ///< Where one comes out who goes in at an open end.
    std::vector<std::vector<Gap>> m_gaps; ///< From an open end to all others, the shortest first.
    std::vector<bool> m_isTaken;
    int m_steps = 0;
    double m_leastAhead = 0, m_bestMissing = std::numeric_limits<double>::max();
    std::vector<WfWayRound> m_ways;
};

} // namespace

std::vector<size_t> WfWayRound::beginnings() const {
    std::vector<size_t> ends{0};
    for (size_t next = joints[otherEnd(0)]; next != 0; next = joints[otherEnd(next)])
        ends.push_back(next);
    return ends;
}

bool WfWayRound::isInGivenOrder() const {
    return areInGivenOrder(beginnings());
}

double nearlyAsMuchAs(double missing) {
    constexpr double kNearly = 1.25, kNothing = 1e-6;
    return missing * kNearly + kNothing;
}

bool areInGivenOrder(const std::vector<size_t>& beginnings) {
    const auto hasStep = [&](size_t step) {
        for (size_t place = 0; place < beginnings.size(); ++place) {
            if (beginnings[place] / 2 != place * step % beginnings.size())
                return false;
        }
        return true;
    };
    return hasStep(1) || hasStep(beginnings.size() - 1);
}

std::vector<WfWayRound> waysRound(const std::vector<size_t>& known,
                                  const std::function<double(size_t, size_t)>& missing) {
    return WaySearch(known, missing).run();
}
