/*
 * Turns text entities into strings with a box, a height and an angle in the plane. For each
 * record, describe reads the string, then measure draws the entity to get its box and the letter
 * height of paragraphs. Records without a string or a usable box are dropped. The rest is sorted,
 * cleared of repetitions and, last, of texts much taller than the mean, so that repetitions don't
 * weigh in that mean.
 */
#include "core/drawing/box_index.h"
#include "core/drawing/entity_text.h"
#include "core/tables/recognition/entity_set.h"
#include "core/tables/recognition/entity_shapes.h"
#include "core/tables/recognition/geometry.h"
#include "kit/db/accessors/text_entities.h"
#include "kit/db/records/dimensions.h"
#include "kit/gi/fast_ext_calc.h"

namespace {

double degreesOf(const OdGeVector2d& direction) {
    return direction.angle() * 180 / OdPI;
}

/// An attribute definition shows its tag, but in a block that is inserted, its value.
QString shownText(const OdDbText& text) {
    const auto* definition = text.data().as<AttributeDefinitionData>();
    const auto* block = definition ? definition->owner.data<BlockRecordData>() : nullptr;
    // An owner with a layout is a drawing space and not an inserted block, so the tag is what
    // shows there; a definition without a known owner is treated alike.
    if (definition && (!block || !block->layout.isNull()))
        return normalizeText(definition->tag, false);
    const auto* tagged = text.data().as<TaggedTextData>();
    return normalizeText(text.textString(), tagged && tagged->multiline);
}

/// Everything but the rectangle. Nothing for an entity that is no text.
std::optional<WfTableText> describe(const OdDbEntity& entity, const OdGeMatrix3d& toPlane) {
    if (const auto* text = odCast<const OdDbText>(&entity)) {
        const TextData& data = text->data();
        const OdGeMatrix3d map = toPlane * OdGeMatrix3d::planeToWorld(data.normal);
        const OdGeVector2d along = OdGeVector2d::fromAngle(data.rotation), up = along.perpVector();
        // Both directions are mapped, since a block may stretch them differently: at twice the
        // size in y only, level text of height 3 gets 6 and keeps its angle.
        const OdGeVector3d mappedAlong = map * OdGeVector3d(along.x, along.y, 0);
        const OdGeVector3d mappedUp = map * OdGeVector3d(up.x, up.y, 0);
        return WfTableText{
            {}, shownText(*text), data.height * mappedUp.convert2d().length(), degreesOf(mappedAlong.convert2d())};
    }
    if (const auto* text = odCast<const OdDbArcAlignedText>(&entity))
        return WfTableText{{}, normalizeText(text->textString(), true)};
    if (const auto* dimension = entity.data().as<DimensionData>())
        return WfTableText{{}, normalizeText(dimension->text, true)};
    // The direction is mapped without planeToWorld, unlike the rotation of plain text. The height
    // stays -1 until measure fills it in.
    if (const auto* text = entity.data().as<MTextData>())
        return WfTableText{
            {}, normalizeText(text->text, true), -1, degreesOf((toPlane * text->direction).convert2d()), true};
    return std::nullopt;
}

/// Also takes the height of the tallest letters, which the codes in a paragraph may change.
class TextMeasure : public OdGiFastExtCalc {
public:
    using OdGiFastExtCalc::OdGiFastExtCalc;

    double letterHeight = -1;

private:
    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override {
        letterHeight = std::max(letterHeight, (at.toWorld * (run.yAxis * run.height)).length());
        OdGiFastExtCalc::text(at, run, style);
    }
};

/// In the plane itself: the box of a box would be too large wherever something is turned.
void measure(const OdDbEntity& entity, const OdGeMatrix3d& toPlane, WfTableText& text) {
    TextMeasure drawn(toPlane);
    drawn.draw(entity.objectId());
    text.rect = drawn.extents().convert2d();
    // A flat box gets a little height: one from (0, 0) to (5, 0) then ends at (5, 0.0001).
    if (heightOf(text.rect) == 0)
        text.rect.addPoint(text.rect.maxPoint() + OdGeVector2d(0, 0.0001));
    if (text.isParagraph)
        text.height = drawn.letterHeight;
}

/// Whether two are one to the reader. Who wrote over an old text may have chosen another height or width.
bool isRepetition(const WfTableText& a, const WfTableText& b) {
    constexpr double kTimesLarger = 2.5, kShareOfLetter = 0.15;
    if (a.text != b.text)
        return false;
    const auto sizeOf = [](const WfTableText& text) { return text.rect.diagonal().length(); };
    const auto& [smaller, larger] =
        std::minmax(a, b, [&](const auto& x, const auto& y) { return sizeOf(x) < sizeOf(y); });
    // The smaller box may stick out of the larger by 15% of its text height, 1.5 for a height of
    // 10, or by kTableSame if that is more.
    const double slack = std::max(kTableSame, smaller.height * kShareOfLetter);
    return sizeOf(larger) <= sizeOf(smaller) * kTimesLarger && grown(larger.rect, slack).contains(smaller.rect);
}

void sortAndDeduplicate(WfTableTexts& texts) {
    const auto left = [](const WfTableText& text) { return text.rect.minPoint().x; };
    const auto lower = [](const WfTableText& text) { return std::pair(text.rect.minPoint().y, text.text); };
    sortInRuns(texts, kTableSame, left, lower);
    const WfBoxIndex index(texts, [](const WfTableText& text) { return text.rect; });
    std::vector<bool> isRepeated(texts.size());
    for (size_t i = 0; i < texts.size(); ++i) {
        if (isRepeated[i])
            continue;
        // A height may be -1, which must not shrink the search box. Only later texts are marked,
        // so the first in sort order stays.
        index.forEachNear(grown(texts[i].rect, std::max(0.0, texts[i].height)), [&](size_t other) {
            if (other > i && !isRepeated[other] && isRepetition(texts[i], texts[other]))
                isRepeated[other] = true;
        });
    }
    // Removal waits until here because the index and the marks go by position.
    removeMarked(texts, isRepeated);
}

/// Paragraphs don't count, and stay.
void dropTallTexts(WfTableTexts& texts, double factor) {
    constexpr int kFewest = 11;
    int count = 0;
    double sum = 0;
    for (const WfTableText& text : texts) {
        if (text.height > 0 && !text.isParagraph) {
            ++count;
            sum += text.height;
        }
    }
    // A factor up to 1 switches this off. The least count also keeps the division below from a
    // count of 0.
    if (factor <= 1 || count < kFewest)
        return;
    // Ten texts of height 2 and one of 30 have a mean of 50 / 11, about 4.5; with a factor of 3
    // the limit is about 13.6 and the tall one goes.
    const double limit = sum / count * factor;
    const auto isTall = [limit](const WfTableText& text) { return !text.isParagraph && text.height > limit; };
    texts.erase(std::remove_if(texts.begin(), texts.end(), isTall), texts.end());
}

} // namespace

WfTableTexts WfTableEntitySet::collectTexts(const WfTableIdentifyOptions& options) const {
    WfTableTexts texts;
    for (const WfPickRecord* record : m_records) {
        const OdGeMatrix3d toPlane = m_toPlane * *record->transform;
        std::optional<WfTableText> text = describe(*record->entity, toPlane);
        // Checked before measure, which has to draw the entity.
        if (!text || text->text.isEmpty())
            continue;
        measure(*record->entity, toPlane, *text);
        if (text->rect.isValidExtents() && isUsable(text->rect.minPoint()) && isUsable(text->rect.maxPoint()))
            texts.push_back(std::move(*text));
    }
    sortAndDeduplicate(texts);
    dropTallTexts(texts, options.textHeightOutlierFactor);
    return texts;
}
