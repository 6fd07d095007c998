/*
 * Describes how leaders and multileaders are compared, with property rows, an anchor at the first
 * vertex and a match of the vertex lists for both. Leaders take much of their look from the
 * dimension variables of the Subject, multileaders from their own look and context records.
 * Adapters empty the rows that do not apply to the content at hand, so a multileader with a block
 * shows no text values and one with text no block values. Both kinds are listed under the same
 * "CmpLd" key.
 */
#include "core/compare/engine/kinds_p.h"
#include "core/compare/engine/value_texts.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/extra_values.h"
#include "kit/db/records/texts.h"

namespace WfDiffTr {

namespace {

// These numbers are compared directly with look.contentType, so they must stay equal to the stored
// values. Any other value counts as having no content.
enum ContentType { BlockContent = 1, TextContent = 2 };

/// Above, below, ... the line; what a dimension calls outside is far away here.
const char* placementText(int dimtad) {
    // dimtad is the index, so the order is fixed: 0 is centred, 1 above, 2 far away, 3 JIS and 4
    // below. A word inserted in the middle would shift the meaning of all after it.
    static constexpr const char* kWords[] = {QT_TR_NOOP("居中"), QT_TR_NOOP("上方"), QT_TR_NOOP("远离"),
                                             QT_TR_NOOP("JIS"),  QT_TR_NOOP("下方"), ""};
    return wordAt(kWords, dimtad);
}

const OdString* annotationText(const LeaderData& leader) {
    // Type 0 is an annotation by paragraph text. The id may still fail to open as one, hence the
    // second test.
    const auto* text = leader.annotationType == 0 ? leader.annotation.data<MTextData>() : nullptr;
    // Points into the paragraph's own record instead of copying, so the result is valid only while
    // that record is.
    return text ? &text->text : nullptr;
}

/// A value that only leaders with a paragraph have.
template <class Make> auto withText(Make make) {
    // Takes the Subject too, since the dimension variables come from there and not from the
    // leader. Only the annotation type is tested: the values appear even where annotationText
    // finds no readable paragraph.
    return [make](const LeaderData& leader, const Subject& subject) {
        using Value = std::decay_t<decltype(make(subject.dimVars()))>;
        return leader.annotationType == 0 ? std::optional<Value>(make(subject.dimVars())) : std::nullopt;
    };
}

PropertyRows leaderRows() {
    // Arrow, line weight and colour apply to any leader and are read without a condition, while
    // text offset, placement and global scale go through withText and are empty for a leader
    // without a paragraph.
    return rowsOf<LeaderData>({
        {232, kGeometry, QT_TR_NOOP("顶点"), kAlways, &LeaderData::points},
        {233, kOthers, QT_TR_NOOP("标注样式"), kAlways,
         [](const LeaderData& leader) { return knownNameOf(leader.style); }},
        {234, kOthers, QT_TR_NOOP("注释性"), kAlways, isAnnotative},
        {235, kOthers, QT_TR_NOOP("注释性比例"), kAlways, annotationScale},
        {238, kLinesAndArrows, QT_TR_NOOP("箭头"), kAlways,
         [](const LeaderData&, const Subject& subject) {
             // The row keeps the block name beside the word for the arrowhead, so that both are at
             // hand for a block without a word of its own.
             const OdString& block = nameOf(subject.dimVars().dimldrblk);
             return WordForName{arrowheadText(block), block};
         }},
        {239, kLinesAndArrows, QT_TR_NOOP("箭头大小"), kAlways,
         [](const LeaderData&, const Subject& subject) { return subject.dimVars().dimasz; }},
        {237, kLinesAndArrows, QT_TR_NOOP("尺寸线线宽"), kAlways,
         [](const LeaderData&, const Subject& subject) { return subject.dimVars().dimlwd; }},
        {236, kLinesAndArrows, QT_TR_NOOP("尺寸线颜色"), kAlways,
         [](const LeaderData&, const Subject& subject) { return subject.dimVars().dimclrd.entityColor(); }},
        {240, kTexts, QT_TR_NOOP("内容"), kAlways, annotationText},
        {241, kTexts, QT_TR_NOOP("文字偏移"), kAlways, withText([](const DimVars& vars) { return vars.dimgap; })},
        {242, kTexts, QT_TR_NOOP("垂直放置文字"), kAlways,
         withText([](const DimVars& vars) { return Word{placementText(vars.dimtad)}; })},
        {243, QT_TR_NOOP("调整"), QT_TR_NOOP("标注全局比例"), kAlways,
         withText([](const DimVars& vars) { return vars.dimscale; })},
    });
}

/// Those of all lines, each from its arrow to where the lines of its side meet.
std::vector<OdGePoint3d> verticesOf(const MLeaderData& leader) {
    // The point where a side's lines meet is stored once in its root but added after each line. A
    // root with lines of 2 and 1 points and a last point gives 2 + 1 + 1 + 1 = 5 points.
    std::vector<OdGePoint3d> points;
    for (const MLeaderRootData& root : leader.context.roots) {
        for (const MLeaderLineData& line : root.lines) {
            points.insert(points.end(), line.points.begin(), line.points.end());
            // A line without points gets no last point either, as that would leave a vertex that
            // belongs to no drawn line.
            if (root.hasLastPoint && !line.points.empty())
                points.push_back(root.lastPoint);
        }
    }
    return points;
}

/// A value of the content, for multileaders with content of that type. The getter may want the whole record.
template <class Getter> auto ofBlock(Getter getter) {
    // Tests only the content type. A getter that reads context.block, like the one for the scale,
    // relies on that pointer being set whenever the content is a block.
    return [getter](const MLeaderData& leader) {
        using Value = std::decay_t<decltype(getter(leader))>;
        return leader.look.contentType == BlockContent ? std::optional<Value>(getter(leader)) : std::nullopt;
    };
}
template <class Getter> auto ofText(Getter getter) {
    // Unlike ofBlock, this also tests the pointer, so a getter always receives an existing text.
    // The dereference inside decltype is never executed. A getter that returns a pointer, as for
    // the style name, keeps it a pointer, so the string must outlive the call.
    return [getter](const MLeaderData& leader) {
        using Value = std::decay_t<decltype(std::invoke(getter, *leader.context.text))>;
        return leader.look.contentType == TextContent && leader.context.text
                   ? std::optional<Value>(std::invoke(getter, *leader.context.text))
                   : std::nullopt;
    };
}

/// Where the lines meet the text on one side; only for texts that are attached in that direction.
auto attachment(int16_t MLeaderContextData::*side, int direction) {
    // The member pointer picks the side's field, and direction names the side: 1 left, 2 right, 3
    // top, 4 bottom. The two must agree in every call.
    return [=](const MLeaderData& leader) {
        // Exactly one pair of sides applies to a text. With attachmentDirection 0, directions 1
        // and 2 give words and 3 and 4 stay empty; with any other value it is the reverse.
        const bool isVertical = direction > 2;
        return leader.look.contentType == TextContent && isVertical == (leader.look.attachmentDirection != 0)
                   ? std::optional(Word{textAttachmentText(leader.context.*side, direction)})
                   : std::nullopt;
    };
}

const char* contentBlockWord(const QString& name) {
    static constexpr struct {
        const char *block, *word;
    } kBlocks[] = {
        {"_DetailCallout", QT_TR_NOOP("详细信息标注")},
        {"_TagSlot", QT_TR_NOOP("槽")},
        {"_TagCircle", QT_TR_NOOP("圆")},
        {"_TagBox", QT_TR_NOOP("方框")},
        {"_TagHexagon", QT_TR_NOOP("正六边形")},
        {"_TagTriangle", QT_TR_NOOP("三角形")},
    };
    // The comparison is case-sensitive and covers the whole name. Null means that the block has no
    // word and is to be shown by its name.
    for (const auto& known : kBlocks) {
        if (name == QLatin1String(known.block))
            return known.word;
    }
    return nullptr;
}

std::optional<WfDiffText> contentBlock(const MLeaderData& leader) {
    // context.block is read only after the content type is known to be a block, so the order of
    // the condition matters. A block without a known name gives no value.
    const OdString* name = leader.look.contentType == BlockContent ? knownNameOf(leader.context.block->block) : nullptr;
    if (!name)
        return std::nullopt;
    const char* word = contentBlockWord(*name);
    // The flag is true for words marked for translation; names taken from the drawing go through
    // nameText instead.
    return word ? WfDiffText{QString(word), true, {}} : nameText(*name);
}

PropertyRows multileaderRows() {
    constexpr const char* kGroup = QT_TR_NOOP("多重引线");
    constexpr const char* kBlock = QT_TR_NOOP("块");
    using Leader = const MLeaderData&;
    using Text = const MLeaderTextData&;
    // Values other than 1 and 2 are shown as no content, in line with the adapters, which then
    // leave both block and text rows empty.
    const auto contentType = [](Leader leader) {
        return Word{leader.look.contentType == BlockContent  ? QT_TR_NOOP("块")
                    : leader.look.contentType == TextContent ? QT_TR_NOOP("多行文字")
                                                             : QT_TR_NOOP("无")};
    };
    const auto leaderType = [](Leader leader) {
        return Word{leader.look.leaderType == 2   ? QT_TR_NOOP("样条曲线")
                    : leader.look.leaderType == 1 ? QT_TR_NOOP("直线")
                                                  : QT_TR_NOOP("无")};
    };
    // 0 and 1 both read as left, 2 as middle and everything above as right.
    const auto alignment = [](Text text) {
        return Word{text.attachment <= 1   ? QT_TR_NOOP("左")
                    : text.attachment == 2 ? QT_TR_NOOP("中")
                                           : QT_TR_NOOP("右")};
    };
    // Cannot use ofText, which passes on only the text: the height lies in the context and the
    // factor comes from the Subject. A height of 2.5 with a factor of 40 gives 100; without a
    // factor the height stays as stored.
    const auto textHeight = [](Leader leader, const Subject& subject) {
        return leader.look.contentType == TextContent && leader.context.text
                   ? std::optional(leader.context.textHeight * subject.annotationFactor().value_or(1))
                   : std::nullopt;
    };
    // Row numbers 233, 234, 235, 238, 239 and 243 also occur in leaderRows. Left and top
    // attachment share one key, as do right and bottom, which works because only one of each pair
    // has a value. The landing row is false for splines (leader type 2) whatever the stored
    // setting says.
    return rowsOf<MLeaderData>({
        {272, kGeometry, QT_TR_NOOP("顶点"), kAlways, verticesOf},
        {243, kOthers, QT_TR_NOOP("全局比例"), kAlways, [](Leader leader) { return leader.look.scale; }},
        {233, kOthers, QT_TR_NOOP("多重引线样式"), kAlways,
         [](Leader leader) {
             // The name is the style's key in its dictionary, and it is given only if the id
             // really opens as a multileader style.
             return leader.style.data<MLeaderStyleData>() ? std::optional(nameText(dictionaryKey(leader.style)))
                                                          : std::nullopt;
         }},
        {234, kOthers, QT_TR_NOOP("注释性"), kAlways, isAnnotative},
        {235, kOthers, QT_TR_NOOP("注释性比例"), kAlways, annotationScale},
        {244, kGroup, QT_TR_NOOP("内容类型"), kAlways, contentType},
        {245, kGroup, QT_TR_NOOP("引线类型"), kAlways, leaderType},
        {246, kGroup, QT_TR_NOOP("引线颜色"), kAlways,
         [](Leader leader) { return leader.look.lineColor.entityColor(); }},
        {247, kGroup, QT_TR_NOOP("引线线型"), kAlways, [](Leader leader) { return knownNameOf(leader.look.linetype); }},
        {248, kGroup, QT_TR_NOOP("引线线宽"), kAlways, [](Leader leader) { return leader.look.lineWeight; }},
        {238, kGroup, QT_TR_NOOP("箭头"), kAlways,
         [](Leader leader) {
             const OdString& name = nameOf(leader.look.arrow);
             return WordForName{arrowheadText(name), name};
         }},
        {239, kGroup, QT_TR_NOOP("箭头大小"), kAlways, [](Leader leader) { return leader.look.arrowSize; }},
        {249, kGroup, QT_TR_NOOP("水平基线"), kAlways,
         [](Leader leader) { return leader.look.leaderType != 2 && leader.look.landing; }},
        {251, kGroup, QT_TR_NOOP("基线距离"), kAlways, [](Leader leader) { return leader.look.landingDistance; }},
        {252, kBlock, QT_TR_NOOP("源块"), kAlways, contentBlock},
        {253, kBlock, QT_TR_NOOP("附着"), kAlways, ofBlock([](Leader leader) {
             return Word{leader.look.blockConnection == 1 ? QT_TR_NOOP("插入点") : QT_TR_NOOP("中心范围")};
         })},
        {254, kBlock, QT_TR_NOOP("比例"), kAlways,
         ofBlock([](Leader leader) { return leader.context.block->scale.x; })},
        {255, kTexts, QT_TR_NOOP("内容"), kAlways, ofText(&MLeaderTextData::text)},
        {256, kTexts, QT_TR_NOOP("文字样式"), "TextStyle", ofText([](Text text) { return &nameOf(text.style); })},
        {257, kTexts, QT_TR_NOOP("对正"), "TextAlignment", ofText(alignment)},
        {258, kTexts, QT_TR_NOOP("方向"), "TextDirection",
         ofText([](Text text) { return Word{flowDirectionText(text.flowDirection)}; })},
        {259, kTexts, QT_TR_NOOP("宽度"), "TextWidth", ofText(&MLeaderTextData::width)},
        {260, kTexts, QT_TR_NOOP("高度"), "TextHeight", textHeight},
        {261, kTexts, QT_TR_NOOP("旋转"), "TextRotation",
         ofText([](Text text) { return paragraphRotation(text.normal, text.direction); })},
        {262, kTexts, QT_TR_NOOP("行距比例"), "TextSpacingFactor", ofText(&MLeaderTextData::lineSpacingFactor)},
        {263, kTexts, QT_TR_NOOP("行间距"), "TextSpacing",
         [](Leader leader) {
             // Needs the factor of the text together with the height of the context, so it repeats
             // the two tests of ofText by hand.
             return leader.look.contentType == TextContent && leader.context.text
                        ? std::optional(lineDistance(leader.context.text->lineSpacingFactor, leader.context.textHeight))
                        : std::nullopt;
         }},
        {264, kTexts, QT_TR_NOOP("行距样式"), "TextSpacingStyle",
         ofText([](Text text) { return Word{lineSpacingStyleText(text.lineSpacingStyle)}; })},
        {265, kTexts, QT_TR_NOOP("背景遮罩"), kAlways, ofText(&MLeaderTextData::backgroundFill)},
        {266, kTexts, QT_TR_NOOP("连接类型"), "TextAttachment",
         [](Leader leader) {
             // The word comes from the look record and not from the text, so the content type
             // alone is tested here, as in the rows for landing gap and text frame.
             return leader.look.contentType == TextContent
                        ? std::optional(
                              Word{leader.look.attachmentDirection != 0 ? QT_TR_NOOP("垂直") : QT_TR_NOOP("水平")})
                        : std::nullopt;
         }},
        {267, kTexts, QT_TR_NOOP("连接位置-左"), "TextAttachmentPoint1",
         attachment(&MLeaderContextData::leftAttachment, 1)},
        {268, kTexts, QT_TR_NOOP("连接位置-右"), "TextAttachmentPoint2",
         attachment(&MLeaderContextData::rightAttachment, 2)},
        {269, kTexts, QT_TR_NOOP("连接位置-上"), "TextAttachmentPoint1",
         attachment(&MLeaderContextData::topAttachment, 3)},
        {270, kTexts, QT_TR_NOOP("连接位置-下"), "TextAttachmentPoint2",
         attachment(&MLeaderContextData::bottomAttachment, 4)},
        {250, kTexts, QT_TR_NOOP("基线间隙"), kAlways,
         [](Leader leader) {
             return leader.look.contentType == TextContent ? std::optional(leader.context.landingGap) : std::nullopt;
         }},
        {271, kTexts, QT_TR_NOOP("文字加框"), "TextShowBorder",
         [](Leader leader) {
             return leader.look.contentType == TextContent ? std::optional(leader.look.textFrame) : std::nullopt;
         }},
    });
}

// Drops the height, as anchors are plane points. An empty list gives the origin.
OdGePoint2d firstOf(const std::vector<OdGePoint3d>& points) {
    return points.empty() ? OdGePoint2d() : points[0].convert2d();
}

} // namespace

// Only leaders ask commonRows for its second option. For multileaders, anchor and match both
// rebuild the list with verticesOf, so the anchor is the first point of the first line that has
// any.
std::vector<ComparedKind> leaderKinds() {
    return {
        {OdDbKind::Leader, "CmpLd", allRows(commonRows(false, true), leaderRows()),
         [](const Subject& s) { return firstOf(s.data<LeaderData>().points); },
         [](const Subject& a, const Subject& b) {
             return areNear(a.data<LeaderData>().points, b.data<LeaderData>().points);
         }},
        {OdDbKind::MLeader, "CmpLd", allRows(commonRows(false, false), multileaderRows()),
         [](const Subject& s) { return firstOf(verticesOf(s.data<MLeaderData>())); },
         [](const Subject& a, const Subject& b) {
             return areNear(verticesOf(a.data<MLeaderData>()), verticesOf(b.data<MLeaderData>()));
         }},
    };
}

} // namespace WfDiffTr
