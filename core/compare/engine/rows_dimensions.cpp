/*
 * Builds the lists of properties by which dimensions are compared, one list for each kind in
 * kKindBits. A Row joins a mask of kinds with an id, a group, a title and a getter; small
 * factories build most getters, which read the subject's DimVars. dimensionKinds walks the kinds
 * and calls rowsOfKind, which filters the lists by the kind's bit and strings them together. Lines
 * and arrows take a detour: their rows carry no titles, and lineAndArrowTitles supplies wording
 * and order, matched by id. A new line or arrow property must be entered in both places, or it
 * doesn't show up.
 */
#include "core/compare/engine/kinds_p.h"
#include "core/compare/engine/value_texts.h"
#include "kit/db/dim_vars.h"
#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/texts.h"

namespace WfDiffTr {

namespace {

/// Kinds of dimensions that share properties.
enum Kinds : unsigned {
    // One bit per kind, so that a row's mask can be tested with a single AND. All is the sum of
    // the nine bits, 1 + 2 + ... + 256 = 511, so a tenth kind needs a new bit and a larger All.
    // Lengths, for instance, is 511 & ~24 = 487.
    Rotated = 1,
    Aligned = 2,
    ArcLength = 4,
    TwoLines = 8,
    ThreePoints = 16,
    Radial = 32,
    Jogged = 64,
    Diametric = 128,
    Ordinate = 256,
    All = 511,
    Angular = TwoLines | ThreePoints,
    Lengths = All & ~Angular,
    Straight = Rotated | Aligned | ArcLength,
    TwoSided = Straight | Angular,
    Round = Radial | Jogged | Diametric,
};

// Only kinds listed here get rows from dimensionKinds, and in this order. An entry must hold a
// single bit, not a combined mask, because lineAndArrowTitles recognises Ordinate and Diametric by
// equality.
constexpr struct {
    OdDbKind kind;
    unsigned bit;
} kKindBits[] = {
    {OdDbKind::RotatedDimension, Rotated},
    {OdDbKind::Angular2LineDimension, TwoLines},
    {OdDbKind::ArcDimension, ArcLength},
    {OdDbKind::RadialDimension, Radial},
    {OdDbKind::RadialLargeDimension, Jogged},
    {OdDbKind::DiametricDimension, Diametric},
    {OdDbKind::OrdinateDimension, Ordinate},
    {OdDbKind::AlignedDimension, Aligned},
    {OdDbKind::Angular3PointDimension, ThreePoints},
};

// QT_TR_NOOP marks the literal for extraction and hands it back untranslated, so these stay
// compile-time constants and the translation has to happen where they are shown.
constexpr const char* kPrimaryUnits = QT_TR_NOOP("主单位");
constexpr const char* kAlternateUnits = QT_TR_NOOP("换算单位");
constexpr const char* kTolerances = QT_TR_NOOP("公差");

// Condenses two flags and the sign of the gap into one word. If both flags are set, the first two
// tests fail and the last line gives 无, since dimtol rules out the basic dimension there.
const char* toleranceText(const DimVars& vars) {
    // With dimtol alone, dimtp = dimtm = 0.1 reads as symmetric, while dimtp = 0.1 and dimtm =
    // 0.05 reads as deviation. The margin of 1e-10 keeps rounding noise from making equal values
    // look different.
    if (vars.dimtol && !vars.dimlim)
        return std::abs(vars.dimtm - vars.dimtp) > 1e-10 ? QT_TR_NOOP("极限偏差") : QT_TR_NOOP("对称");
    if (vars.dimlim && !vars.dimtol)
        return QT_TR_NOOP("极限尺寸");
    // The gap carries a second meaning in its sign: negative means a frame around the text. So
    // dimgap = -0.09 with both flags off gives 基本尺寸, and 0.09 gives 无.
    return !vars.dimtol && vars.dimgap < 0 ? QT_TR_NOOP("基本尺寸") : QT_TR_NOOP("无");
}

// The order of the word lists is the order of the variable's values, starting at 0: dimfrac 1 is
// the diagonal fraction. Don't sort or regroup the entries.
constexpr const char* kFractionWords[] = {QT_TR_NOOP("水平"), QT_TR_NOOP("对角"), QT_TR_NOOP("非堆叠")};
constexpr const char* kPlacementWords[] = {QT_TR_NOOP("居中"), QT_TR_NOOP("上方"), QT_TR_NOOP("外部"),
                                           QT_TR_NOOP("JIS"),  QT_TR_NOOP("下方"), ""};
// Indexed by dimjust, so 2 is the place next to the second extension line and 3 the one above the
// first.
constexpr const char* kJustificationWords[] = {QT_TR_NOOP("置中"),
                                               QT_TR_NOOP("第一条尺寸界线"),
                                               QT_TR_NOOP("第二条尺寸界线"),
                                               QT_TR_NOOP("第一条尺寸界线上方"),
                                               QT_TR_NOOP("第二条尺寸界线上方"),
                                               ""};
constexpr const char* kArcSymbolWords[] = {QT_TR_NOOP("标注文字的前缀"), QT_TR_NOOP("标注文字的上方"),
                                           QT_TR_NOOP("无")};
// Indexed by dimtolj, which counts from the bottom up: 0 bottom, 1 middle, 2 top.
constexpr const char* kToleranceJustificationWords[] = {QT_TR_NOOP("下"), QT_TR_NOOP("中"), QT_TR_NOOP("上")};

// Adds the mask of kinds to an ordinary row. The mask has done its work once appendRowsOf has
// picked the rows; the PropertyRow that ends up in the result doesn't carry it.
struct Row : RowOf<DimensionData> {
    template <class Getter>
    Row(unsigned dimensionKinds, int id, const char* group, const char* title, const char* options, Getter getter,
        int traits = Plain)
        : RowOf<DimensionData>(id, group, title, options, getter, traits), kinds(dimensionKinds) {}
    unsigned kinds; ///< Which have this property.
};
using Rows = std::vector<Row>;

/// A getter of a dimension variable: of the member itself, or of what `make` makes of it.
template <class Member> auto var(Member member) {
    // The spelled-out reference return type passes the member on without copying it, so the result
    // may be used only as long as the variables behind it exist. Plain auto would copy strings and
    // colours.
    return [member](const DimensionData&, const Subject& subject) -> const auto& {
        return subject.dimVars().*member;
    };
}
template <class Make> auto from(Make make) {
    // Returned by value, because what `make` computes is often a temporary with no place in the
    // variables to refer to.
    return [make](const DimensionData&, const Subject& subject) { return make(subject.dimVars()); };
}
template <class Member, class Text> auto wordFrom(Member member, Text text) {
    return from([=](const DimVars& vars) { return Word{text(vars.*member)}; });
}
auto onOff(bool DimVars::*member) {
    return wordFrom(member, onOffText);
}
/// The flags of zero suppression: 4 leading, 8 trailing; feet and inches share the two lowest bits.
auto hasBit(int16_t DimVars::*member, int bit) {
    // A value of 12 has both bit 4 and bit 8 set, so both rows say yes. The cast makes the result
    // a plain yes or no instead of the bare 4 or 8. The angular rows pass 1 and 2 here, as dimazin
    // numbers its bits differently.
    return from([=](const DimVars& vars) { return bool(vars.*member & bit); });
}
auto dropsZeroFeet(int16_t DimVars::*member) {
    // The two lowest bits form one number and not two flags. 0 drops zero feet and zero inches, 1
    // drops neither, 2 drops inches only and 3 drops feet only, so feet are dropped at 0 and 3.
    return from([=](const DimVars& vars) { return (vars.*member & 3) == 0 || (vars.*member & 3) == 3; });
}
auto dropsZeroInches(int16_t DimVars::*member) {
    // Dropped at 0 and 2, the two values whose lowest bit is clear. A value of 10 is 8 + 2, so it
    // drops zero inches and trailing zeros but keeps zero feet.
    return from([=](const DimVars& vars) { return (vars.*member & 1) == 0; });
}
auto decimals(int16_t DimVars::*member) {
    // The sample is decimal whatever the unit format is, unlike in formatSample, which lets the
    // format choose.
    return from([=](const DimVars& vars) { return precisionSample(vars.*member, NumberSample::Decimal); });
}
auto linetype(OdDbObjectId DimVars::*member) {
    return from([=](const DimVars& vars) {
        // Static because the getter returns a pointer, which must still be good after the call. A
        // local string would be gone by then.
        static const OdString kByBlock = "ByBlock";
        // A linetype without a known name is reported as ByBlock, so two dimensions that both lack
        // one compare as equal.
        const OdString* name = knownNameOf(vars.*member);
        return name ? name : &kByBlock;
    });
}
template <class Find> auto formatName(int16_t DimVars::*unit, Find find) {
    return from([=](const DimVars& vars) {
        // The format table is looked up through `find`, so the same getter serves lengths,
        // alternate units and angles. A unit that has no format gives an empty word.
        const UnitFormat* format = find(vars.*unit);
        return Word{format ? format->name : ""};
    });
}
template <class Find> auto formatSample(int16_t DimVars::*unit, int16_t DimVars::*precision, Find find) {
    return from([=](const DimVars& vars) {
        // The precision is shown in the manner of the unit, so the unit variable is needed as well
        // as the precision. Without a format there is no sample to follow and the text stays
        // empty.
        const UnitFormat* format = find(vars.*unit);
        return format ? precisionSample(vars.*precision, format->sample) : QString();
    });
}
auto postText(OdString DimVars::*member, QChar marker, QString PrefixAndSuffix::*part) {
    // Prefix and suffix share one variable, with the marker between them. The primary text is
    // split at '<' and the alternate one at '['; the two rows of a pair split the same text and
    // differ only in the part they take.
    return from([=](const DimVars& vars) { return splitPostText(vars.*member, marker).*part; });
}

template <class Find> auto arrow(Find find) {
    // `find` picks the arrow from the variables as a whole, since which block applies may depend
    // on more than one of them.
    return from([=](const DimVars& vars) {
        const OdString& block = nameOf(find(vars));
        // Keeps the block's name next to its readable text, so the result still tells which block
        // the text was made from.
        return WordForName{arrowheadText(block), block};
    });
}

OdGePoint2d textPosition(const DimensionData& dimension) {
    // The stored position is flat, in the dimension's own plane. Elevation adds the missing third
    // coordinate and the normal turns the point into world coordinates; only then is z dropped.
    // Dropping it earlier would give wrong x and y for a tilted plane.
    return planePointToWorld(OdGePoint3d(dimension.textPosition, dimension.elevation), dimension.normal).convert2d();
}

/// The colour of the text in the dimension's picture, through its layer.
OdCmEntityColor shownTextColor(const DimensionData& dimension) {
    // The dimension stands in for its text until a text is found, so one without a picture, or
    // with a picture that holds no MText, yields its own colour.
    const EntityData* shown = &dimension;
    if (const auto* picture = dimension.block.data<BlockRecordData>()) {
        // Takes the first MText in the block's order; further ones have no influence on the
        // colour.
        const auto text = std::find_if(picture->entities.begin(), picture->entities.end(),
                                       [](OdDbObjectId id) { return id.data<MTextData>(); });
        if (text != picture->entities.end())
            shown = text->data<EntityData>();
    }
    // ByLayer is resolved with the layer of the entity found above, which may differ from the
    // dimension's. If that layer can't be read, the unresolved colour is returned as it is.
    const auto* layer = shown->color.isByLayer() ? shown->layer.data<LayerData>() : nullptr;
    return layer ? layer->color.entityColor() : shown->color;
}

double shownMeasurement(const DimensionData& dimension, const Subject& subject) {
    const double measured = measurementOf(dimension, subject.dimVars());
    // Both angular kinds are measured in radians and shown in degrees, so pi / 2 becomes 90.
    // Lengths pass through unchanged.
    const bool isAngle = dimension.is<Angular2LineDimensionData>() || dimension.is<Angular3PointDimensionData>();
    return isAngle ? odToDegrees(measured) : measured;
}

template <size_t count> auto wordOf(int16_t DimVars::*member, const char* const (&words)[count]) {
    // The words are captured by reference, which is sound because the lists have static storage. A
    // list local to a function would dangle once the row outlives that function.
    return from([member, &words](const DimVars& vars) { return Word{wordAt(words, vars.*member)}; });
}

Rows styleRows() {
    return {
        {All, 128, kOthers, QT_TR_NOOP("标注样式"), kAlways,
         [](const DimensionData& dimension) { return knownNameOf(dimension.style); }},
        {All, 129, kOthers, QT_TR_NOOP("注释性"), kAlways, isAnnotative},
        {All, 130, kOthers, QT_TR_NOOP("注释性比例"), kAlways, annotationScale},
    };
}

/// In order of their ids; titles and order follow from the lists below.
Rows lineAndArrowRows() {
    const char* const group = kLinesAndArrows;
    // Reads a point that only jogged dimensions have. The static_cast checks nothing, so rows that
    // use it, like the jog angle below, must keep Jogged as their entire mask.
    const auto joggedPoint = [](OdGePoint3d RadialLargeDimensionData::*point) {
        return [point](const DimensionData& dimension) {
            return (static_cast<const RadialLargeDimensionData&>(dimension).*point).convert2d();
        };
    };
    // The sign of dimcen picks the style and its size is the length of the mark: -2.5 means lines
    // and a size of 2.5, 2.5 means a mark of the same size, and 0 means none. The rows 153 and 154
    // show the two halves.
    const auto centerMark = [](const DimVars& vars) {
        return Word{vars.dimcen < 0 ? QT_TR_NOOP("直线") : vars.dimcen > 0 ? QT_TR_NOOP("标记") : QT_TR_NOOP("无")};
    };
    // An id may occur twice if the masks don't overlap, as with 132 and 141. There a property of
    // the same name lives in different variables: an ordinate keeps its extension linetype in
    // dimltex2, the others in dimltex1. Overlapping masks would leave the second row unreachable,
    // because rowsOfKind takes the first match.
    return {
        {TwoSided | Diametric, 131, group, "", kAlways, arrow(firstArrow)},
        {TwoSided | Diametric | Radial, 132, group, "", kAlways, arrow(secondArrow)},
        {Jogged, 132, group, "", kAlways, arrow(firstArrow)},
        {All, 133, group, "", "ArrowSize", var(&DimVars::dimasz)},
        {All & ~Ordinate, 134, group, "", "LineWidth", var(&DimVars::dimlwd)},
        {All, 135, group, "", "BoundLineWidth", var(&DimVars::dimlwe)},
        {All & ~Ordinate, 136, group, "", kAlways, onOff(&DimVars::dimsd1)},
        {TwoSided | Diametric, 137, group, "", kAlways, onOff(&DimVars::dimsd2)},
        {All & ~Ordinate, 138, group, "", "LineColor", var(&DimVars::dimclrd)},
        {All & ~Ordinate, 139, group, "", "LineStyle", linetype(&DimVars::dimltype)},
        {Straight, 140, group, "", "LineRange", var(&DimVars::dimdle)},
        {All & ~Ordinate, 141, group, "", "BoundLine1Style", linetype(&DimVars::dimltex1)},
        {Ordinate, 141, group, "", "BoundLine1Style", linetype(&DimVars::dimltex2)},
        {TwoSided, 142, group, "", "BoundLine2Style", linetype(&DimVars::dimltex2)},
        {All & ~Ordinate, 143, group, "", kAlways, onOff(&DimVars::dimse1)},
        {TwoSided, 144, group, "", kAlways, onOff(&DimVars::dimse2)},
        {TwoSided | Ordinate, 145, group, "", "BoundLineFixed",
         from([](const DimVars& vars) { return Word{onOffText(!vars.dimfxlon)}; })},
        {TwoSided | Ordinate, 146, group, "", "BoundLineFixedLength", var(&DimVars::dimfxl)},
        {All, 147, group, "", "BoundLineColor", var(&DimVars::dimclre)},
        {All & ~Ordinate, 148, group, "", "BoundLineRange", var(&DimVars::dimexe)},
        {All, 149, group, "", "BoundLineOffset", var(&DimVars::dimexo)},
        {Jogged, 150, group, "", kAlways, joggedPoint(&RadialLargeDimensionData::overrideCenter)},
        {Jogged, 151, group, "", kAlways, joggedPoint(&RadialLargeDimensionData::jogPoint)},
        {Jogged, 152, group, "", kAlways,
         [](const DimensionData& dimension) {
             return odToDegrees(static_cast<const RadialLargeDimensionData&>(dimension).jogAngle);
         }},
        {Round, 153, group, "", kAlways, from(centerMark)},
        {Round, 154, group, "", kAlways, from([](const DimVars& vars) { return std::abs(vars.dimcen); })},
    };
}

struct Title {
    int id;
    const char* text;
};

/// What the lines and arrows are called, and their order.
std::vector<Title> lineAndArrowTitles(unsigned kind) {
    // Expects a single bit. An ordinate has no dimension line, so its list leaves out the titles
    // for one.
    if (kind == Ordinate)
        return {{133, QT_TR_NOOP("箭头大小")},           {135, QT_TR_NOOP("尺寸界线线宽")},
                {141, QT_TR_NOOP("尺寸界线线型")},       {145, QT_TR_NOOP("固定的尺寸界线")},
                {146, QT_TR_NOOP("尺寸界线的固定长度")}, {147, QT_TR_NOOP("尺寸界线颜色")},
                {149, QT_TR_NOOP("尺寸界线偏移")}};
    // Kinds with two extension lines number their parts, and share one list although not all of
    // them have each row. The angular ones have no row 140, for example.
    if (kind & TwoSided)
        return {{131, QT_TR_NOOP("箭头1")},          {132, QT_TR_NOOP("箭头2")},
                {133, QT_TR_NOOP("箭头大小")},       {134, QT_TR_NOOP("尺寸线线宽")},
                {135, QT_TR_NOOP("尺寸界线线宽")},   {136, QT_TR_NOOP("尺寸线1")},
                {137, QT_TR_NOOP("尺寸线2")},        {138, QT_TR_NOOP("尺寸线颜色")},
                {139, QT_TR_NOOP("尺寸线线型")},     {140, QT_TR_NOOP("尺寸线范围")},
                {141, QT_TR_NOOP("尺寸界线1线型")},  {142, QT_TR_NOOP("尺寸界线2线型")},
                {143, QT_TR_NOOP("尺寸界线1")},      {144, QT_TR_NOOP("尺寸界线2")},
                {145, QT_TR_NOOP("固定的尺寸界线")}, {146, QT_TR_NOOP("尺寸界线的固定长度")},
                {147, QT_TR_NOOP("尺寸界线颜色")},   {148, QT_TR_NOOP("尺寸界线范围")},
                {149, QT_TR_NOOP("尺寸界线偏移")}};
    // Of the round kinds only the diametric one has two arrows, so it numbers its arrows and
    // dimension lines. The others get the unnumbered words for the same ids.
    const bool hasTwoEnds = kind == Diametric;
    // One list serves radial, jogged and diametric dimensions. It names more than any one of them
    // has; rowsOfKind passes over titles without a row, such as 150 to 152 for a radial one. The
    // order here is the order of the result, not that of the ids.
    return {{131, QT_TR_NOOP("箭头1")},
            {132, hasTwoEnds ? QT_TR_NOOP("箭头2") : QT_TR_NOOP("箭头")},
            {133, QT_TR_NOOP("箭头大小")},
            {153, QT_TR_NOOP("圆心标记")},
            {154, QT_TR_NOOP("圆心标记大小")},
            {134, QT_TR_NOOP("尺寸线线宽")},
            {136, hasTwoEnds ? QT_TR_NOOP("尺寸线1") : QT_TR_NOOP("尺寸线")},
            {137, QT_TR_NOOP("尺寸线2")},
            {138, QT_TR_NOOP("尺寸线颜色")},
            {139, QT_TR_NOOP("尺寸线线型")},
            {150, QT_TR_NOOP("中心位置替代")},
            {151, QT_TR_NOOP("折弯位置")},
            {143, QT_TR_NOOP("尺寸界线")},
            {152, QT_TR_NOOP("折弯角度")},
            {147, QT_TR_NOOP("尺寸界线颜色")},
            {135, QT_TR_NOOP("尺寸界线线宽")},
            {141, QT_TR_NOOP("尺寸界线类型")},
            {148, QT_TR_NOOP("尺寸界线范围")},
            {149, QT_TR_NOOP("尺寸界线偏移")}};
}

Rows textRows() {
    // With the fill turned off the stored fill colour has no effect, so it is replaced by kNone.
    // Otherwise two unfilled dimensions would differ by a colour nobody sees.
    const auto fillColor = [](const DimVars& vars) {
        return vars.dimtfill == 0 ? OdCmEntityColor(OdCmEntityColor::kNone) : vars.dimtfillclr.entityColor();
    };
    const auto directionText = [](bool fromRight) {
        return fromRight ? QT_TR_NOOP("从右到左") : QT_TR_NOOP("从左到右");
    };
    // These rows come with their titles, so their order here is the final one. Most read the
    // variables, but colour, position, rotation, measurement and replacement text come from the
    // dimension itself, some with the help of its picture.
    return {
        {All, 155, kTexts, QT_TR_NOOP("填充颜色"), "TextFillColor", from(fillColor)},
        {Lengths, 156, kTexts, QT_TR_NOOP("分数类型"), "TextFrac", wordOf(&DimVars::dimfrac, kFractionWords)},
        {All, 157, kTexts, QT_TR_NOOP("文字颜色"), "TextColor", shownTextColor},
        {All, 158, kTexts, QT_TR_NOOP("文字高度"), "TextHeight", var(&DimVars::dimtxt)},
        {All, 159, kTexts, QT_TR_NOOP("文字偏移"), "TextOffset", var(&DimVars::dimgap)},
        {All & ~Ordinate, 160, kTexts, QT_TR_NOOP("文字界外对齐"), "TextOutAlign", onOff(&DimVars::dimtoh)},
        {TwoSided, 161, kTexts, QT_TR_NOOP("水平放置文字"), "TextHorzAlign",
         wordOf(&DimVars::dimjust, kJustificationWords)},
        {All, 162, kTexts, QT_TR_NOOP("垂直放置文字"), "TextVertAlign", wordOf(&DimVars::dimtad, kPlacementWords)},
        {All, 163, kTexts, QT_TR_NOOP("文字样式"), "TextStyle",
         [](const DimensionData&, const Subject& subject) { return &nameOf(subject.dimVars().dimtxsty); }},
        {All & ~Ordinate, 164, kTexts, QT_TR_NOOP("文字界内对齐"), "TextInnerAlign", onOff(&DimVars::dimtih)},
        {All, 165, kTexts, QT_TR_NOOP("文字位置坐标"), kAlways, textPosition},
        {All, 166, kTexts, QT_TR_NOOP("文字旋转"), "TextRotation",
         [](const DimensionData& dimension) { return direction(dimension.textRotation); }},
        {ArcLength, 167, kTexts, QT_TR_NOOP("弧长符号"), kAlways, wordOf(&DimVars::dimarcsym, kArcSymbolWords)},
        {All, 168, kTexts, QT_TR_NOOP("文字观察方向"), "TextDirection",
         wordFrom(&DimVars::dimtxtdirection, directionText)},
        {All, 169, kTexts, QT_TR_NOOP("测量单位"), kAlways, shownMeasurement},
        {All, 170, kTexts, QT_TR_NOOP("文字替代"), kAlways, &DimensionData::text},
    };
}

Rows primaryUnitRows() {
    // Kinds with sub-units: 7 | 256 = 263. Round dimensions are lengths too, but get no such rows.
    constexpr unsigned kWithSubUnits = Straight | Ordinate;
    const char* const group = kPrimaryUnits;
    const auto separator = [](const DimVars& vars) {
        // A separator of 0 means that none was set and falls back to the point. 44 gives a comma.
        return QString(QChar(vars.dimdsep ? ushort(vars.dimdsep) : '.'));
    };
    const auto anglePrecision = [](const DimVars& vars) {
        // An angular precision of -1 means "as for lengths", so dimdec takes its place. With
        // dimadec = -1 and dimdec = 2 the sample has the precision 2, with dimadec = 0 it has 0.
        return precisionSample(vars.dimadec == -1 ? vars.dimdec : vars.dimadec, angleFormat(vars.dimaunit)->sample);
    };
    // The ids 185 and 186 stand twice, once for lengths and once for angles. The masks are
    // disjoint, so a dimension gets one of each pair, read from dimzin or from dimazin with its
    // own bit values.
    return {
        {All, 177, group, QT_TR_NOOP("小数分隔符"), "MainUnitSep", from(separator)},
        {All, 178, group, QT_TR_NOOP("标注前缀"), kAlways, postText(&DimVars::dimpost, '<', &PrefixAndSuffix::prefix)},
        {All, 179, group, QT_TR_NOOP("标注后缀"), kAlways, postText(&DimVars::dimpost, '<', &PrefixAndSuffix::suffix)},
        {kWithSubUnits, 182, group, QT_TR_NOOP("标注辅单位后缀"), "MainUnitSubSuffix", var(&DimVars::dimmzs)},
        {Lengths, 180, group, QT_TR_NOOP("标注舍入"), "MainUnitRound", var(&DimVars::dimrnd)},
        {Lengths, 181, group, QT_TR_NOOP("标注线性比例"), kAlways, var(&DimVars::dimlfac)},
        {kWithSubUnits, 183, group, QT_TR_NOOP("标注辅单位比例"), "MainUnitSubScale", var(&DimVars::dimmzf)},
        {Lengths, 184, group, QT_TR_NOOP("标注单位"), "MainUnitUnit", formatName(&DimVars::dimlunit, lengthFormat)},
        {Lengths, 185, group, QT_TR_NOOP("消去前导零"), "MainUnitPrevZero", hasBit(&DimVars::dimzin, 4)},
        {Angular, 185, group, QT_TR_NOOP("消去前导零"), "MainUnitPrevZero", hasBit(&DimVars::dimazin, 1)},
        {Lengths, 186, group, QT_TR_NOOP("消去后续零"), "MainUnitSuffZero", hasBit(&DimVars::dimzin, 8)},
        {Angular, 186, group, QT_TR_NOOP("消去后续零"), "MainUnitSuffZero", hasBit(&DimVars::dimazin, 2)},
        {Lengths, 187, group, QT_TR_NOOP("消去零英尺"), "MainUnitFootZero", dropsZeroFeet(&DimVars::dimzin)},
        {Lengths, 188, group, QT_TR_NOOP("消去零英寸"), "MainUnitInchZero", dropsZeroInches(&DimVars::dimzin)},
        {Lengths, 189, group, QT_TR_NOOP("精度"), "MainUnitPrecision",
         formatSample(&DimVars::dimlunit, &DimVars::dimdec, lengthFormat)},
        {Angular, 190, group, QT_TR_NOOP("角度精度"), kAlways, from(anglePrecision)},
        {Angular, 191, group, QT_TR_NOOP("角度格式"), kAlways, formatName(&DimVars::dimaunit, angleFormat)},
    };
}

// No mask in this list contains an angular kind, so the whole group drops out for angles.
Rows alternateUnitRows() {
    constexpr unsigned kWithSubUnits = Straight | Ordinate;
    const char* const group = kAlternateUnits;
    return {
        {Lengths, 192, group, QT_TR_NOOP("启用换算"), "ChangeUnitEnable",
         from([](const DimVars& vars) { return Word{onOffText(!vars.dimalt)}; })},
        {Lengths, 193, group, QT_TR_NOOP("换算格式"), "ChangeUnitFormat",
         formatName(&DimVars::dimaltu, alternateFormat)},
        {Lengths, 194, group, QT_TR_NOOP("换算精度"), "ChangeUnitPrecision",
         formatSample(&DimVars::dimaltu, &DimVars::dimaltd, alternateFormat)},
        {Lengths, 195, group, QT_TR_NOOP("换算圆整"), "ChangeUnitRound", var(&DimVars::dimaltrnd)},
        {Lengths, 196, group, QT_TR_NOOP("换算比例因子"), "ChangeUnitScale", var(&DimVars::dimaltf)},
        {kWithSubUnits, 203, group, QT_TR_NOOP("换算辅单位比例"), "ChangeUnitSubScale", var(&DimVars::dimaltmzf)},
        {Lengths, 197, group, QT_TR_NOOP("换算消去前导零"), "ChangeUnitPrevZero", hasBit(&DimVars::dimaltz, 4)},
        {Lengths, 198, group, QT_TR_NOOP("换算消去后续零"), "ChangeUnitSuffZero", hasBit(&DimVars::dimaltz, 8)},
        {Lengths, 199, group, QT_TR_NOOP("换算消去零英尺"), "ChangeUnitFootZero", dropsZeroFeet(&DimVars::dimaltz)},
        {Lengths, 200, group, QT_TR_NOOP("换算消去零英寸"), "ChangeUnitInchZero", dropsZeroInches(&DimVars::dimaltz)},
        {Lengths, 201, group, QT_TR_NOOP("换算前缀"), "ChangeUnitPrefix",
         postText(&DimVars::dimapost, '[', &PrefixAndSuffix::prefix)},
        {Lengths, 202, group, QT_TR_NOOP("换算后缀"), "ChangeUnitSuffix",
         postText(&DimVars::dimapost, '[', &PrefixAndSuffix::suffix)},
        {kWithSubUnits, 204, group, QT_TR_NOOP("换算辅单位后缀"), "ChangeUnitSubSuffix", var(&DimVars::dimaltmzs)},
    };
}

Rows toleranceRows() {
    const char* const group = kTolerances;
    // Asks the dimension and its style instead of the variables, which is why it isn't built with
    // `from`.
    const auto alignment = [](const DimensionData& dimension) {
        return Word{alignsTolerancesByPoint(dimension, dimension.style) ? QT_TR_NOOP("小数分隔符")
                                                                        : QT_TR_NOOP("运算符")};
    };
    // Zero suppression for tolerances uses the same bits as dimzin, in dimtzin for the primary and
    // dimalttz for the alternate units. Rows about feet, inches and alternate units are limited to
    // lengths.
    return {
        {All, 206, group, QT_TR_NOOP("公差对齐"), "ErrorAlign", alignment},
        {All, 207, group, QT_TR_NOOP("显示公差"), "ErrorShowError",
         from([](const DimVars& vars) { return Word{toleranceText(vars)}; })},
        {All, 208, group, QT_TR_NOOP("公差下偏差"), "ErrorDownOffset", var(&DimVars::dimtm)},
        {All, 209, group, QT_TR_NOOP("公差上偏差"), "ErrorUpOffset", var(&DimVars::dimtp)},
        {All, 210, group, QT_TR_NOOP("水平放置公差"), "ErrorHoriz",
         wordOf(&DimVars::dimtolj, kToleranceJustificationWords)},
        {All, 211, group, QT_TR_NOOP("公差精度"), "ErrorPrecision", decimals(&DimVars::dimtdec)},
        {All, 212, group, QT_TR_NOOP("公差消去前导零"), "ErrorPrevZero", hasBit(&DimVars::dimtzin, 4)},
        {All, 213, group, QT_TR_NOOP("公差消去后续零"), "ErrorSuffZero", hasBit(&DimVars::dimtzin, 8)},
        {Lengths, 214, group, QT_TR_NOOP("公差消去零英尺"), "ErrorFootZero", dropsZeroFeet(&DimVars::dimtzin)},
        {Lengths, 215, group, QT_TR_NOOP("公差消去零英寸"), "ErrorInchZero", dropsZeroInches(&DimVars::dimtzin)},
        {All, 216, group, QT_TR_NOOP("公差文字高度"), "ErrorTextHeight", var(&DimVars::dimtfac)},
        {Lengths, 217, group, QT_TR_NOOP("换算公差精度"), "ErrorChangeErrorPrecision", decimals(&DimVars::dimalttd)},
        {Lengths, 218, group, QT_TR_NOOP("换算公差消去前导零"), "ErrorChangeErrorPrevZero",
         hasBit(&DimVars::dimalttz, 4)},
        {Lengths, 219, group, QT_TR_NOOP("换算公差消去后续零"), "ErrorChangeErrorSuffZero",
         hasBit(&DimVars::dimalttz, 8)},
        {Lengths, 220, group, QT_TR_NOOP("换算公差消去零英尺"), "ErrorChangeErrorFootZero",
         dropsZeroFeet(&DimVars::dimalttz)},
        {Lengths, 205, group, QT_TR_NOOP("换算公差消去零英寸"), "ErrorChangeErrorInchZero",
         dropsZeroInches(&DimVars::dimalttz)},
    };
}

void appendRowsOf(unsigned kind, const Rows& all, PropertyRows& rows) {
    // Any common bit is enough. The order of the list is kept, and rows already in the target stay
    // in front.
    std::copy_if(all.begin(), all.end(), std::back_inserter(rows), [&](const Row& row) { return row.kinds & kind; });
}

// Expects one of the bits of kKindBits. The order of the result is style, lines and arrows, texts,
// primary units, alternate units, tolerances.
PropertyRows rowsOfKind(unsigned kind) {
    // The lines are gathered apart from the result, since they still lack titles and are in the
    // order of their ids.
    PropertyRows rows, lines;
    appendRowsOf(kind, styleRows(), rows);
    appendRowsOf(kind, lineAndArrowRows(), lines);
    for (const Title& title : lineAndArrowTitles(kind)) {
        const auto row = std::find_if(lines.begin(), lines.end(), [&](auto& line) { return line.id == title.id; });
        // The kind has no such property. The title lists are shared between kinds, so this is an
        // ordinary case and not an error.
        if (row == lines.end())
            continue;
        // The title must be set before the row is copied into the result, as the copy is no longer
        // tied to this one.
        row->title = title.text;
        rows.push_back(*row);
    }
    // The four lists live in the braced list until the loop ends, so going through them by
    // reference is fine.
    for (const Rows& group : {textRows(), primaryUnitRows(), alternateUnitRows(), toleranceRows()})
        appendRowsOf(kind, group, rows);
    return rows;
}

} // namespace

// Puts the common rows in front of the kind's own. The text position serves as the place of a
// dimension, and the last function accepts any pair.
std::vector<ComparedKind> dimensionKinds() {
    std::vector<ComparedKind> kinds;
    for (const auto& [kind, bit] : kKindBits)
        kinds.push_back({kind, "CmpDim", allRows(commonRows(false, true), rowsOfKind(bit)),
                         [](const Subject& s) { return textPosition(s.data<DimensionData>()); },
                         [](const Subject&, const Subject&) { return true; }});
    return kinds;
}

} // namespace WfDiffTr
