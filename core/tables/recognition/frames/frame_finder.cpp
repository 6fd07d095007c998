/*
 * Turns candidate rectangles and label texts into sheets with their title blocks. Rectangles drawn
 * as polylines and those traced from loose lines are merged and tidied; each label then goes to
 * the smallest rectangle around it, and what surrounds such a block supplies the borders of its
 * sheet. The assembly refers to rectangles by their position in one list, so labels are grouped
 * again after that list is cut or extended, and later additions only go to the end. Marked
 * rectangles become sheets even without labels.
 */
#include "core/tables/recognition/frames/frame_finder.h"

#include "core/tables/recognition/debug_images.h"
#include "core/tables/recognition/frames/border_rects.h"
#include "core/tables/recognition/frames/title_blocks.h"

#include <map>

namespace {

constexpr size_t kNone = size_t(-1);

// Drops slivers and duplicates. With a tolerance of 0.5, anything narrower or lower than 2 goes.
// The sort brings equal places together, since std::unique compares only neighbours; being stable,
// it leaves a polyline ahead of a traced rectangle at exactly the same place, so the one that
// knows its entity, width and mark is kept.
void tidy(std::vector<WfBorderRect>& rects, double tolerance) {
    const auto isTiny = [&](const WfBorderRect& border) {
        return widthOf(border.rect) < 4 * tolerance || heightOf(border.rect) < 4 * tolerance;
    };
    rects.erase(std::remove_if(rects.begin(), rects.end(), isTiny), rects.end());
    const auto place = [](const OdGeExtents2d& rect) {
        return std::array{rect.minPoint().x, -rect.minPoint().y, widthOf(rect), heightOf(rect)};
    };
    std::stable_sort(rects.begin(), rects.end(),
                     [&](const auto& a, const auto& b) { return place(a.rect) < place(b.rect); });
    const auto isSame = [](const WfBorderRect& a, const WfBorderRect& b) {
        return pointsNear(a.rect.minPoint(), b.rect.minPoint(), kTableSame) &&
               pointsNear(a.rect.maxPoint(), b.rect.maxPoint(), kTableSame);
    };
    rects.erase(std::unique(rects.begin(), rects.end(), isSame), rects.end());
}

/// Of two angles, whatever the number of turns between them.
double degreesBetween(double a, double b) {
    // 359 and 1 differ by 358, whose remainder is -2, so the result is 2. It lies between 0 and
    // 180.
    return std::abs(std::remainder(a - b, 360));
}

/// Puts frames together from candidate rectangles. The title block is the smallest one around some labels; a frame is
/// what lies around that.
class FrameAssembly {
public:
    // Keeps pointers to the matching texts and refers to the lines and options, so all three must
    // outlive the assembly. Spaces in a text are ignored, but otherwise the whole text has to
    // match a label.
    FrameAssembly(std::vector<WfBorderRect> rects, const WfTableTexts& texts, const WfFrameLineIndex& lines,
                  const WfTableIdentifyOptions& options)
        : m_rects(std::move(rects)), m_options(options), m_search(lines, kNesting * options.tolerance) {
        const QStringList labels = {"项目负责人", "比例尺", "图号",   "图纸编号", "开工日期", // not translated
                                    "竣工日期",   "复核",   "设计者", "制图日期"};            // not translated
        for (const WfTableText& text : texts) {
            if (labels.contains(QString(text.text).remove(' ')))
                m_labels.push_back(&text);
        }
    }

    // The first steps settle the list of rectangles; each change to it shifts positions or adds a
    // closer block, hence the new grouping. Parents are sought only after that, and blocks are
    // discarded before frames are built, because the number of blocks in a parent decides how a
    // frame is completed.
    void run() {
        groupLabels();
        if (dropSmallLabelRects())
            groupLabels();
        if (splitLabelledRects())
            groupLabels();
        findParents();
        giveWayToInnerBlocks();
        for (const auto& [block, labels] : m_labelled)
            addFrameOf(block);
        for (size_t i = 0; i < m_rects.size(); ++i) {
            if (m_rects[i].isMarker && !m_isHandled.count(i))
                addFrame(kNone, i, i);
        }
    }

    std::vector<WfFrameBorder> frames;
    WfEntityIds entities;
    const std::vector<WfBorderRect>& rects() const { return m_rects; }

private:
    using Labels = std::vector<const WfTableText*>;

    static constexpr double kNesting = 2.5;

    /// The smallest rectangle around a text or another rectangle.
    template <class Accepts> size_t smallestAround(const OdGeExtents2d& rect, double tolerance, Accepts accepts) const {
        size_t smallest = kNone;
        // Whatever surrounds the rectangle also holds its centre, so asking the index for the
        // centre is enough. Of equal areas the first one found stays.
        for (const size_t i : m_index.near(grown({rect.center(), rect.center()}, tolerance))) {
            if (accepts(i) && rectProperlyInside(m_rects[i].rect, rect, tolerance) &&
                (smallest == kNone || areaOf(m_rects[i].rect) < areaOf(m_rects[smallest].rect)))
                smallest = i;
        }
        return smallest;
    }

    void groupLabels() {
        constexpr size_t kFullBlock = 9;
        m_index = WfBoxIndex(m_rects, [](const WfBorderRect& border) { return border.rect; });
        m_labelled.clear();
        m_fullBlocks.clear();
        for (const WfTableText* label : m_labels) {
            const OdGePoint2d middle = label->rect.center();
            const size_t around = smallestAround({middle, middle}, 0.1, [](size_t) { return true; });
            if (around != kNone)
                m_labelled[around].push_back(label);
        }
        for (auto& [block, labels] : m_labelled) {
            if (labels.size() < kFullBlock)
                continue;
            labels = largestGroupOfOneAngle(labels);
            m_fullBlocks.insert(block);
        }
    }

    // A label is compared with the first one of each group and may join several: with groups begun
    // at 0 and 8 degrees, one at 4 joins both. On a tie the group begun first wins. The list must
    // not be empty.
    static Labels largestGroupOfOneAngle(const Labels& labels) {
        std::vector<Labels> groups;
        for (const WfTableText* label : labels) {
            bool isGrouped = false;
            for (Labels& group : groups) {
                if (degreesBetween(group.front()->angle, label->angle) > 5)
                    continue;
                group.push_back(label);
                isGrouped = true;
            }
            if (!isGrouped)
                groups.push_back({label});
        }
        const auto isSmaller = [](const Labels& a, const Labels& b) { return a.size() < b.size(); };
        return *std::max_element(groups.begin(), groups.end(), isSmaller);
    }

    /// A cell around a single label is no title block: the label counts for what lies around the cell.
    bool isCellOfLabel(const OdGeExtents2d& rect, const WfTableText& label) const {
        constexpr double kLeast = 5, kSlack = 10;
        // A level text 3 high makes any rectangle less than 15 high a cell; a block 40 high stays.
        // For standing text the widths are compared, as its letters' height then runs across. A
        // label at another angle makes its rectangle a cell whatever the size.
        if (degreesBetween(label.angle, 0) <= kSlack)
            return heightOf(rect) < kLeast * heightOf(label.rect);
        const bool stands = degreesBetween(label.angle, 90) <= kSlack || degreesBetween(label.angle, -90) <= kSlack;
        return !stands || widthOf(rect) < kLeast * widthOf(label.rect);
    }

    bool dropSmallLabelRects() {
        std::vector<WfBorderRect> kept;
        for (size_t i = 0; i < m_rects.size(); ++i) {
            const auto found = m_labelled.find(i);
            if (found == m_labelled.end() || found->second.size() != 1 ||
                !isCellOfLabel(m_rects[i].rect, *found->second.front()))
                kept.push_back(m_rects[i]);
        }
        const bool hasDropped = kept.size() < m_rects.size();
        m_rects = std::move(kept);
        return hasDropped;
    }

    /// A rectangle much larger than its labels is a sheet whose title block has no closed border.
    bool splitLabelledRects() {
        constexpr double kMuchLarger = 5, kLeastBorder = 10;
        std::vector<WfBorderRect> added;
        for (const auto& [block, labels] : m_labelled) {
            OdGeExtents2d bounds, middles; // Texts may be a little taller than their rows.
            for (const WfTableText* label : labels) {
                bounds.addExt(label->rect);
                middles.addExt(grown(label->rect, -0.25 * std::min(widthOf(label->rect), heightOf(label->rect))));
            }
            const OdGeExtents2d& rect = m_rects[block].rect;
            // One direction is enough: a sheet of 420 by 297 around labels of 100 by 30 is only
            // 4.2 times as wide but 9.9 times as high, so it is searched.
            if (widthOf(rect) <= kMuchLarger * widthOf(bounds) && heightOf(rect) <= kMuchLarger * heightOf(bounds))
                continue;
            const auto found = m_search.splitTitleBlock(rect, middles);
            if (!found)
                continue;
            if (found->innerBorder && widthOf(*found->innerBorder) > kLeastBorder)
                added.push_back({*found->innerBorder});
            added.push_back({found->titleBlock});
        }
        // Added only after the loop, since growing the list earlier could move the rectangle that
        // the loop refers to.
        m_rects.insert(m_rects.end(), added.begin(), added.end());
        return !added.empty();
    }

    /// A marked frame comes before smaller rectangles.
    size_t findParent(size_t of) const {
        const OdGeExtents2d& rect = m_rects[of].rect;
        const double tolerance = kNesting * m_options.tolerance;
        for (const size_t i : m_index.near(grown({rect.center(), rect.center()}, tolerance))) {
            if (i != of && m_rects[i].isMarker && rectProperlyInside(m_rects[i].rect, rect, tolerance))
                return i;
        }
        return smallestAround(rect, tolerance, [of](size_t i) { return i != of; });
    }

    void findParents() {
        // Goes two levels up, enough for an inner and an outer border. A missing parent is stored
        // as kNone, so the later lookups find an entry for each of these rectangles.
        for (const auto& [block, labels] : m_labelled) {
            const size_t parent = findParent(block);
            m_parents[block] = parent;
            if (parent != kNone && !m_parents.count(parent))
                m_parents[parent] = findParent(parent);
        }
    }

    void giveWayToInnerBlocks() {
        std::vector<size_t> blocks;
        for (const auto& [block, labels] : m_labelled)
            blocks.push_back(block);
        // A full block around another labelled block is no title block itself; it loses its labels
        // here but stays available as a border. The keys were copied first, because erasing an
        // entry during a walk over the map could invalidate the walk.
        for (const size_t block : blocks) {
            if (m_fullBlocks.count(m_parents[block]))
                m_labelled.erase(m_parents[block]);
        }
        for (const auto& [block, labels] : m_labelled)
            ++m_blockCount[m_parents[block]];
    }

    void addFrameOf(size_t block) {
        const size_t parent = m_parents[block];
        if (parent == kNone)
            return;
        // A mark settles the frame: the marked rectangle is both inner and outer border, and is
        // noted so that run() does not add it again without its title block.
        if (m_rects[parent].isMarker) {
            m_isHandled.insert(parent);
            return addFrame(block, parent, parent);
        }
        // Two rectangles surround the block. It counts as a title block only if it shares a corner
        // with the inner one within 10; otherwise no frame is added and no lines are searched.
        if (const size_t outer = m_parents[parent]; outer != kNone) {
            if (rectsShareCorner(m_rects[block].rect, m_rects[parent].rect, 10))
                addFrame(block, parent, outer);
            return;
        }
        addFrameWithinOne(block, parent);
    }

    /// Only one border is drawn as a rectangle: the other one, or the title block, is sought among the lines.
    void addFrameWithinOne(size_t block, size_t outer) {
        // Copies, because addRect() may move the list and leave references dangling.
        const OdGeExtents2d rect = m_rects[block].rect, sheet = m_rects[outer].rect;
        if (m_blockCount[outer] == 1) {
            const auto border = m_search.innerBorderFromCorner(rect, sheet);
            if (border && rectsShareCorner(*border, rect, kNesting * m_options.tolerance))
                return addFrame(block, addRect(*border), outer);
        }
        // In a sheet 420 wide, a block narrower than 105 is taken as the title block, and the
        // sheet serves as both borders. A wider one is taken for the inner border, and its own
        // title block must be found among the lines, or no frame results.
        if (widthOf(rect) < 0.25 * widthOf(sheet))
            addFrame(block, outer, addRect(sheet));
        else if (const auto titleBlock = m_search.titleBlockInCorner(rect))
            addFrame(addRect(*titleBlock), block, outer);
    }

    size_t addRect(const OdGeExtents2d& rect) {
        m_rects.push_back({rect});
        return m_rects.size() - 1;
    }

    void addFrame(size_t corner, size_t inner, size_t outer) {
        constexpr double kLeastShare = 0.8;
        // An outer border of 400 by 300 covers 120000. An inner one of 380 by 280 has 89 per cent
        // of that, so both stay; one of 300 by 280 has 70 per cent and takes the place of the
        // outer one, whose entity is then not reported for this frame.
        if (areaOf(m_rects[inner].rect) < kLeastShare * areaOf(m_rects[outer].rect))
            outer = inner;
        WfFrameBorder frame{m_rects[outer].rect, m_rects[inner].rect};
        if (corner != kNone) {
            frame.cornerRect = m_rects[corner].rect;
            frame.cornerHalfWidth = m_rects[corner].lineWidth / 2;
        }
        frames.push_back(frame);
        for (const size_t i : {outer, inner, corner}) {
            if (i != kNone && !m_rects[i].entity.isNull())
                entities.insert(m_rects[i].entity);
        }
    }

    std::vector<WfBorderRect> m_rects;
    const WfTableIdentifyOptions& m_options;
    WfTitleBlockSearch m_search;
    Labels m_labels;
    WfBoxIndex m_index; ///< Of the rectangles that were there when the labels were last grouped.
    std::map<size_t, Labels> m_labelled;
    std::unordered_set<size_t> m_fullBlocks, m_isHandled;
    std::unordered_map<size_t, size_t> m_parents; ///< Of labelled rectangles and of their parents.
    std::unordered_map<size_t, int> m_blockCount; ///< How many title blocks a parent has.
};

/// Gives each rectangle to the first frame that it lies in.
void collectSubRects(const std::vector<WfBorderRect>& rects, double tolerance, std::vector<WfFrameBorder>& frames) {
    const WfBoxIndex index(frames, [](const WfFrameBorder& frame) { return frame.innerRect; });
    for (const WfBorderRect& border : rects) {
        // Growing by the tolerance keeps a frame's own inner border from being listed as a part of
        // itself.
        const OdGeExtents2d wider = grown(border.rect, tolerance);
        const auto holdsIt = [&](size_t i) {
            const OdGeExtents2d& inner = frames[i].innerRect;
            return inner.minPoint().x < wider.minPoint().x && inner.minPoint().y < wider.minPoint().y &&
                   inner.maxPoint().x > wider.maxPoint().x && inner.maxPoint().y > wider.maxPoint().y;
        };
        const std::vector<size_t> near = index.near(border.rect);
        if (const auto found = std::find_if(near.begin(), near.end(), holdsIt); found != near.end())
            frames[*found].subRects.push_back(border.rect);
    }
}

void dumpCandidates(const WfTableLines& lines, const std::vector<WfBorderRect>& borders, const QString& folder) {
    std::vector<OdGeExtents2d> rects;
    OdGeExtents2d area = boxOf(lines);
    for (const WfBorderRect& border : borders) {
        rects.push_back(border.rect);
        area.addExt(border.rect);
    }
    WfDebugImage image(folder, "0_all_border_rects", area);
    image.drawLines(lines, Qt::green);
    image.drawRects(rects, Qt::red);
}

} // namespace

std::vector<WfFrameBorder> findFrames(const WfTableEntitySet& entities, WfTableLines lines, const WfTableTexts& texts,
                                      const WfTableIdentifyOptions& options, WfEntityIds& borderEntities) {
    // Adds the pieces of polylines and traces to the lines, so it must come before the index is
    // built from them.
    std::vector<WfBorderRect> rects = collectBorderRects(entities, options, lines);
    const WfFrameLineIndex index(lines, options.tolerance);
    for (const OdGeExtents2d& rect : index.tracedRects())
        rects.push_back({rect});
    tidy(rects, options.tolerance);
    if (!options.debugFolder.isEmpty())
        dumpCandidates(lines, rects, options.debugFolder);

    FrameAssembly assembly(std::move(rects), texts, index, options);
    assembly.run();
    std::vector<WfFrameBorder> frames = std::move(assembly.frames);
    sortForReading(frames, [](const WfFrameBorder& frame) { return frame.frameRect; });
    collectSubRects(assembly.rects(), options.tolerance, frames);
    borderEntities = std::move(assembly.entities);
    return frames;
}
