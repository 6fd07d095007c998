/*
 * Deals lines, arrowheads, arcs and texts out to the drawing sheets. Each kind sits in a Pool
 * shared by the sheets, and what one sheet takes is gone for the later ones, so the order of
 * `borders` decides where sheets overlap. A sheet then loses the lines along its inner rectangle,
 * has its title block set apart, and gets the remaining texts sorted.
 */
#include "core/tables/recognition/frame_content.h"

#include "core/drawing/box_index.h"
#include "core/tables/recognition/geometry.h"

namespace {

/// One kind of thing, which the sheets take their shares of.
template <class Item, class BoxAt> class Pool {
public:
    Pool(const std::vector<Item>& items, BoxAt boxAt)
        : m_items(items), m_index(items, boxAt), m_isTaken(items.size()) {}

    template <class Test> std::vector<Item> take(const OdGeExtents2d& area, Test test) {
        std::vector<Item> taken;
        for (const size_t i : m_index.near(area)) {
            if (m_isTaken[i] || !test(m_items[i]))
                continue;
            m_isTaken[i] = true;
            taken.push_back(m_items[i]);
        }
        return taken;
    }

private:
    // Only a reference: the list must outlive the pool and stay unchanged, since the index and the
    // marks go by position.
    const std::vector<Item>& m_items;
    WfBoxIndex m_index;
    std::vector<bool> m_isTaken;
};

const auto boxOfLine = [](const WfTableLine& line) { return boxOf(line); };
// A circle has its centre as start and end, so it is found by its centre, however far the rim
// reaches.
const auto boxOfArc = [](const WfTableArc& arc) { return boxOf(WfTableLine{arc.start, arc.end}); };
const auto boxOfText = [](const WfTableText& text) { return text.rect; };

void removeLinesAlong(const WfTableLine& edge, double tolerance, WfTableLines& lines) {
    // With an edge from (0, 0) to (100, 0) and a tolerance of 1, a line from (20, 0.2) to (60,
    // 0.2) goes, while one from (20, 0.2) to (20, 30) stays, as it leaves the strip.
    const OdGeExtents2d place = grown(boxOf(edge), tolerance);
    const auto liesAlong = [&](const WfTableLine& line) { return place.contains(line.p1) && place.contains(line.p2); };
    lines.erase(std::remove_if(lines.begin(), lines.end(), liesAlong), lines.end());
}

void setTitleBlockApart(WfTableFrame& frame, double tolerance) {
    if (!frame.cornerRect)
        return;
    const OdGeExtents2d area = growRect(grown(*frame.cornerRect, frame.cornerHalfWidth / 2), 0.001, tolerance);
    frame.cornerArea = area;
    moveItems(frame.lines, frame.cornerLines,
              [&](const WfTableLine& line) { return area.contains(line.p1) && area.contains(line.p2); });
    // For texts the centre decides, so one that sticks out a little still belongs to the title
    // block.
    moveItems(frame.texts, frame.cornerTexts,
              [&](const WfTableText& text) { return area.contains(text.rect.center()); });
}

void sortTexts(WfTableTexts& texts) {
    // The minus puts the highest first; texts level to within 0.1 are then ordered from left to
    // right.
    const auto height = [](const WfTableText& text) { return -text.rect.center().y; };
    sortInRuns(texts, 0.1, height, [](const WfTableText& text) { return text.rect.center().x; });
}

} // namespace

std::vector<WfTableFrame> collectFrameContent(const std::vector<WfFrameBorder>& borders, const WfTablePools& pools,
                                              double tolerance) {
    Pool lines(pools.lines, boxOfLine), arrowheads(pools.arrowheads, boxOfLine);
    Pool arcs(pools.arcs, boxOfArc);
    Pool texts(pools.texts, boxOfText);
    std::vector<WfTableFrame> frames;
    frames.reserve(borders.size());
    for (const WfFrameBorder& border : borders) {
        WfTableFrame& frame = frames.emplace_back();
        static_cast<WfFrameBorder&>(frame) = border;
        frame.index = int(frames.size()) - 1;

        const OdGeExtents2d area = growRect(border.innerRect, 0.001, tolerance);
        const auto holdsLine = [&](const WfTableLine& line) {
            return area.contains(line.p1) && area.contains(line.p2);
        };
        const auto holdsArc = [&](const WfTableArc& arc) { return area.contains(arc.start) && area.contains(arc.end); };
        frame.lines = lines.take(area, holdsLine);
        frame.arrowheads = arrowheads.take(area, holdsLine);
        frame.arcs = arcs.take(area, holdsArc);
        // A text needs only to touch the area, while lines need both ends in it.
        frame.texts = texts.take(area, [&](const WfTableText& text) { return area.intersects(text.rect); });
        for (const WfTableLine& edge : edgesOf(border.innerRect))
            removeLinesAlong(edge, tolerance, frame.lines);
        setTitleBlockApart(frame, tolerance);
        sortTexts(frame.texts);
        removeSymbols(frame, tolerance);
    }
    return frames;
}
