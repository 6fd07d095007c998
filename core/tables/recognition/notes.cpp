/*
 * Picks the notes out of the texts of a frame and moves them to a list of their own. Each text
 * that begins with one of the fixed words starts a paragraph, which grows to the right piece by
 * piece and then down line by line until nothing follows. `m_isTaken` is shared by all these
 * steps: it keeps a text from being used twice and finally tells which ones to remove from the
 * frame.
 */
#include "core/drawing/box_index.h"
#include "core/tables/recognition/geometry.h"
#include "core/tables/recognition/titles.h"

#include <QStringList>

#include <optional>

namespace {

/// Puts the pieces of notes together, line by line.
class NoteReader {
public:
    explicit NoteReader(const WfTableTexts& texts)
        : m_texts(texts), m_index(texts, [](const WfTableText& text) { return text.rect; }), m_isTaken(texts.size()) {
        double width = 0, height = 0;
        int length = 0;
        for (const WfTableText& text : texts) {
            width += widthOf(text.rect);
            height += heightOf(text.rect);
            m_tallest = std::max(m_tallest, heightOf(text.rect));
            length += text.text.size();
        }
        // Five average characters: texts 40 wide in all with 20 characters give 2 each and a gap
        // of 10. Without characters the gap is 0, which avoids a division by zero.
        m_gap = length > 0 ? 5 * width / length : 0;
        m_lineGap = texts.empty() ? 0 : 2 * height / double(texts.size());
    }

    WfTableTexts readAll() {
        std::vector<size_t> starts;
        const QStringList beginnings = {"说明", "注"}; // not translated
        for (size_t i = 0; i < m_texts.size(); ++i) {
            const auto beginsText = [&](const QString& word) { return m_texts[i].text.startsWith(word); };
            if (std::any_of(beginnings.begin(), beginnings.end(), beginsText)) {
                starts.push_back(i);
                // All beginnings are taken before any paragraph is read, so one note can't swallow
                // the start of the next.
                m_isTaken[i] = true;
            }
        }
        const auto left = [this](size_t i) { return rectAt(i).minPoint().x; };
        // The order decides who gets a text that two paragraphs could reach, as the first to take
        // it keeps it.
        sortInRuns(starts, kTableSame, left, [this](size_t i) { return -rectAt(i).minPoint().y; });
        for (const size_t start : starts)
            readParagraph(start);
        // Hands the list over, so a reader serves for one call.
        return std::move(m_notes);
    }

    const std::vector<bool>& taken() const { return m_isTaken; }

private:
    const OdGeExtents2d& rectAt(size_t i) const { return m_texts[i].rect; }

    void readParagraph(size_t start) {
        // Ends by itself, since each round takes a text that was still free.
        for (std::optional<size_t> first = start; first;) {
            const std::vector<size_t> line = readLine(*first);
            for (const size_t i : line)
                m_notes.push_back(m_texts[i]);
            first = lineBelow(line);
        }
    }

    // The index only narrows the choice; `test` makes the exact decision. The text is marked here,
    // so callers can't forget it.
    template <class Test> std::optional<size_t> take(const OdGeExtents2d& area, Test test) {
        for (const size_t i : m_index.near(area)) {
            if (m_isTaken[i] || !test(rectAt(i)))
                continue;
            m_isTaken[i] = true;
            return i;
        }
        return std::nullopt;
    }

    /// From a text on to the right, as long as no wide gap follows.
    std::vector<size_t> readLine(size_t first) {
        std::vector<size_t> line{first};
        for (;;) {
            const OdGeExtents2d& last = rectAt(line.back());
            const OdGeExtents2d beside({last.maxPoint().x, last.minPoint().y},
                                       {last.maxPoint().x + m_gap, last.maxPoint().y});
            const auto next = take(beside, [&](const OdGeExtents2d& rect) {
                // The next text must begin within the gap, and its middle must lie at the height
                // of the last one. Its own height and length don't matter.
                return beside.contains({rect.minPoint().x, rect.center().y});
            });
            if (!next)
                return line;
            line.push_back(*next);
        }
    }

    std::optional<size_t> lineBelow(const std::vector<size_t>& line) {
        // Tries the pieces from the left; the text found first begins the next line, which is then
        // read only to the right.
        for (const size_t i : line) {
            const OdGeExtents2d& above = rectAt(i);
            const double reach = std::max(m_lineGap, 2 * heightOf(above));
            const auto follows = [&](const OdGeExtents2d& rect) {
                const double bottom = above.minPoint().y, lowest = bottom - std::max(reach, 2 * heightOf(rect));
                return intervalsOverlap(above.minPoint().x, above.maxPoint().x + m_gap, rect.minPoint().x,
                                        rect.maxPoint().x, 0) &&
                       intervalsOverlap(lowest, bottom, rect.minPoint().y, rect.maxPoint().y, 0);
            };
            // How far down a text may lie also depends on its own height, unknown before the
            // search, so the area allows for the tallest one. `follows` then applies the true
            // limit: below a text 3 high, with a line gap of 5, a text 4 high may lie up to 8
            // lower.
            const OdGeExtents2d below({above.minPoint().x, above.minPoint().y - std::max(reach, 2 * m_tallest)},
                                      {above.maxPoint().x + m_gap, above.minPoint().y});
            if (const auto next = take(below, follows))
                return next;
        }
        return std::nullopt;
    }

    const WfTableTexts& m_texts;
    WfBoxIndex m_index;
    std::vector<bool> m_isTaken;
    double m_gap, m_lineGap;
    double m_tallest = 0;
    WfTableTexts m_notes;
};

} // namespace

void collectFrameNotes(WfTableFrame& frame) {
    NoteReader reader(frame.texts);
    frame.notes = reader.readAll();
    // Only now may the texts change, because the reader refers to them and its marks go by their
    // index.
    removeMarked(frame.texts, reader.taken());
}
