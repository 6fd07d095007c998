/*
 * Describes how the comparison reads the two kinds of text: single lines (TextData) and paragraphs
 * (MTextData). lineRows() and paragraphRows() each return a table whose rows join a number, a
 * group, a caption and option names with a function that gets the value. textKinds() puts the
 * common rows with each table, and adds a function for the anchor and one that judges two subjects
 * of that kind. Getters keep no state of their own: they read the record and, for sizes, the
 * annotation factor or the database of the subject. Captions are only marked for translation here.
 */
#include "core/compare/engine/kinds_p.h"
#include "core/compare/engine/value_texts.h"
#include "core/drawing/entity_text.h"
#include "kit/db/extra_values.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/texts.h"

namespace WfDiffTr {

namespace {

// Most sizes of an annotative text are shown twice: as they are, and on paper at the current annotation scale.

template <class Getter> auto unscaled(Getter getter) {
    // The lambda is generic, so one wrapper serves lines and paragraphs alike. An empty optional
    // means that the row has no value for this subject: a text with an annotation factor leaves
    // this row empty and fills those of inModel() and onPaper() instead.
    return [getter](const auto& record, const Subject& subject) {
        return subject.annotationFactor() ? std::nullopt : std::optional<double>(getter(record, subject));
    };
}

// The reverse condition of unscaled(): given the same getter, exactly one of the two yields a
// value for a subject.
template <class Getter> auto inModel(Getter getter) {
    return [getter](const auto& record, const Subject& subject) {
        return subject.annotationFactor() ? std::optional<double>(getter(record, subject)) : std::nullopt;
    };
}

template <class Getter> auto onPaper(Getter getter) {
    return [getter](const auto& record, const Subject& subject) {
        const std::optional<double> factor = subject.annotationFactor();
        return factor ? std::optional<double>(getter(record, subject) * *factor) : std::nullopt;
    };
}

// Lines of text

OdGePoint3d positionOf(const TextData& text) {
    // Position and elevation are stored in the plane of the text, so the normal is needed to get
    // world coordinates. textKinds() takes its anchor from here as well.
    return planePointToWorld(OdGePoint3d(text.position, text.elevation), text.normal);
}

/// What a text stores that begins at its position means nothing.
std::optional<OdGePoint3d> alignmentPoint(const TextData& text) {
    // Both modes must match. A text that is Left but not on the Baseline still has an alignment
    // point of its own.
    if (text.horizontalMode == TextData::Left && text.verticalMode == TextData::Baseline)
        return std::nullopt;
    return planePointToWorld(OdGePoint3d(text.alignment, text.elevation), text.normal);
}

// Three outcomes: no value without an annotation factor, otherwise true or false.
std::optional<bool> matchesLayout(const TextData& text, const Subject& subject) {
    if (!subject.annotationFactor())
        return std::nullopt;
    // Middle gives true whatever the vertical mode is; Left does so only together with Baseline.
    return text.horizontalMode == TextData::Middle ||
           (text.horizontalMode == TextData::Left && text.verticalMode == TextData::Baseline);
}

PropertyRows lineRows() {
    // The subject isn't used, but unscaled(), inModel() and onPaper() call their getter with both
    // arguments.
    const auto height = [](const TextData& text, const Subject&) { return text.height; };
    return rowsOf<TextData>({
        {5, kGeneral, QT_TR_NOOP("厚度"), "Thickness", &TextData::thickness},
        {32, kTexts, QT_TR_NOOP("内容"), kAlways, [](const TextData& text) { return normalizeText(text.text, false); }},
        {51, kTexts, QT_TR_NOOP("样式"), "TextStyle", [](const TextData& text) { return &nameOf(text.style); }},
        {73, kTexts, QT_TR_NOOP("注释性"), kAlways, isAnnotative},
        {74, kTexts, QT_TR_NOOP("注释性比例"), kAlways, annotationScale},
        {50, kTexts, QT_TR_NOOP("对正"), "TextAlignment",
         [](const TextData& text) { return Word{textAlignmentText(text.horizontalMode, text.verticalMode)}; }},
        {44, kTexts, QT_TR_NOOP("文字高度"), "TextHeight", unscaled(height)},
        {45, kTexts, QT_TR_NOOP("图纸文字高度"), "TextHeight", onPaper(height)},
        {46, kTexts, QT_TR_NOOP("模型文字高度"), "TextHeight", inModel(height)},
        {75, kTexts, QT_TR_NOOP("使方向与布局匹配"), kAlways, matchesLayout},
        {34, kTexts, QT_TR_NOOP("旋转"), "TextRotation", [](const TextData& text) { return direction(text.rotation); }},
        {43, kTexts, QT_TR_NOOP("宽度因子"), "TextWidthFactor", &TextData::widthFactor},
        {36, kTexts, QT_TR_NOOP("倾斜"), "TextOblique", [](const TextData& text) { return direction(text.oblique); }},
        {35, kTexts, QT_TR_NOOP("文字对齐坐标"), "TextAlignPosition", alignmentPoint},
        {33, kGeometry, QT_TR_NOOP("位置坐标"), kAlways, positionOf},
        {49, kOthers, QT_TR_NOOP("颠倒"), "TextMirrorY",
         [](const TextData& text) { return bool(text.generation & TextData::MirroredInY); }},
        {48, kOthers, QT_TR_NOOP("反向"), "TextMirrorX",
         [](const TextData& text) { return bool(text.generation & TextData::MirroredInX); }},
        {kHiddenNormal, kGeometry, "", kAlways, &TextData::normal, Hidden},
    });
}

// Paragraphs

constexpr int kMaskFlags = MTextData::Fill | MTextData::UseDrawingBackground;

/// What is stored with a mask that is off means nothing. A frame needs the border too.
const MTextData::Background& backgroundOf(const MTextData& text, int flags = kMaskFlags) {
    // It is static because a reference to it is returned; a local object would be gone by then.
    static const MTextData::Background none;
    // One common bit is enough. With only Frame set, the default flags select the substitute,
    // while kMaskFlags | Frame selects the stored background. That is why the row for the border
    // offset passes the wider flags and the one for the colour doesn't.
    return text.background->flags & flags ? *text.background : none;
}

// Only the first stored height counts; a text without any gives 0.
double columnHeight(const MTextData& text) {
    return text.columns->heights.empty() ? 0 : text.columns->heights.front();
}

/// With columns: all of them and their gutters.
double totalWidth(const MTextData& text) {
    const MTextData::Columns& columns = *text.columns;
    // Three columns of width 50 with gutters of 5 give 3 * 50 + 2 * 5 = 160. The check for a count
    // below 1 keeps the formula from giving a negative gutter, as it would for 0 columns.
    return columns.type == 0 || columns.count < 1
               ? text.width
               : columns.count * columns.width + (columns.count - 1) * columns.gutter;
}

// The width that sizeOf() works out with the help of the database, not the stored text.width that
// totalWidth() may return.
double actualWidth(const MTextData& text, const Subject& subject) {
    return sizeOf(text, &subject.drawing.database).x;
}

double actualHeight(const MTextData& text, const Subject& subject) {
    return sizeOf(text, &subject.drawing.database).y;
}

// Used for the rows on paper and in the model; the unscaled row takes actualHeight() in all cases.
double scaledHeight(const MTextData& text, const Subject& subject) {
    // Only columns of type 2 without automatic height take the stored height; anything else is
    // measured.
    const bool hasOwnHeight = text.columns->type == 2 && !text.columns->autoHeight;
    return hasOwnHeight ? columnHeight(text) : actualHeight(text, subject);
}

// Returns the untranslated source text, which the caller wraps in a Word. Types other than 2 and 1
// get the last text.
const char* columnTypeText(int type) {
    return type == 2 ? QT_TR_NOOP("动态") : type == 1 ? QT_TR_NOOP("静态") : QT_TR_NOOP("不分栏");
}

PropertyRows paragraphRows() {
    const auto height = [](const MTextData& text, const Subject&) { return text.textHeight; };
    // The inner lambda copies the flag, since it runs long after this call has returned. Given
    // several bits, such as kMaskFlags, it is true when at least one is set.
    const auto hasFlag = [](int flag) {
        return [flag](const MTextData& text) { return bool(backgroundOf(text).flags & flag); };
    };
    // The row for the text frame reads text.background directly. Through backgroundOf() with its
    // default flags, a frame without a mask would be lost.
    return rowsOf<MTextData>({
        {32, kTexts, QT_TR_NOOP("内容"), kAlways, [](const MTextData& text) { return normalizeText(text.text, true); }},
        {51, kTexts, QT_TR_NOOP("样式"), "TextStyle", [](const MTextData& text) { return &nameOf(text.style); }},
        {73, kTexts, QT_TR_NOOP("注释性"), kAlways, isAnnotative},
        {74, kTexts, QT_TR_NOOP("注释性比例"), kAlways, annotationScale},
        {50, kTexts, QT_TR_NOOP("对正"), "TextAlignment",
         [](const MTextData& text) { return Word{paragraphJustificationText(text.attachment)}; }},
        {52, kTexts, QT_TR_NOOP("方向"), "MTextDirection",
         [](const MTextData& text) { return Word{flowDirectionText(text.flowDirection)}; }},
        {44, kTexts, QT_TR_NOOP("文字高度"), "TextHeight", unscaled(height)},
        {45, kTexts, QT_TR_NOOP("图纸文字高度"), "TextHeight", onPaper(height)},
        {46, kTexts, QT_TR_NOOP("模型文字高度"), "TextHeight", inModel(height)},
        {34, kTexts, QT_TR_NOOP("旋转"), "TextRotation",
         [](const MTextData& text) { return paragraphRotation(text.normal, text.direction); }},
        {55, kTexts, QT_TR_NOOP("行距比例"), "MTextLineSpacingFactor", &MTextData::lineSpacingFactor},
        // It follows from two properties, and counts only when both do.
        {56, kTexts, QT_TR_NOOP("行间距"), "TextHeight MTextLineSpacingFactor",
         [](const MTextData& text) { return lineDistance(text.lineSpacingFactor, text.textHeight); }},
        {57, kTexts, QT_TR_NOOP("行距样式"), "MTextLineSpacingStyle",
         [](const MTextData& text) { return Word{lineSpacingStyleText(text.lineSpacingStyle)}; }},
        {58, kTexts, QT_TR_NOOP("背景遮罩"), "MTextUseBackFill", hasFlag(kMaskFlags)},
        {61, kTexts, QT_TR_NOOP("使用背景颜色"), "MTextUseBackColor", hasFlag(MTextData::UseDrawingBackground)},
        {59, kTexts, QT_TR_NOOP("背景颜色"), "MTextBackgroundColor",
         [](const MTextData& text) { return backgroundOf(text).color.entityColor(); }},
        {60, kTexts, QT_TR_NOOP("边界偏移因子"), kAlways,
         [](const MTextData& text) { return backgroundOf(text, kMaskFlags | MTextData::Frame).scale; }},
        {37, kTexts, QT_TR_NOOP("定义宽度"), "MTextDefineWidth", unscaled(actualWidth)},
        {38, kTexts, QT_TR_NOOP("图纸定义宽度"), "MTextDefineWidth", onPaper(actualWidth)},
        {39, kTexts, QT_TR_NOOP("模型定义宽度"), "MTextDefineWidth", inModel(actualWidth)},
        {40, kTexts, QT_TR_NOOP("定义高度"), "MTextDefineHeight", unscaled(actualHeight)},
        {41, kTexts, QT_TR_NOOP("图纸定义高度"), "MTextDefineHeight", onPaper(scaledHeight)},
        {42, kTexts, QT_TR_NOOP("模型定义高度"), "MTextDefineHeight", inModel(scaledHeight)},
        {64, kTexts, QT_TR_NOOP("分栏类型"), "MTextColumnType",
         [](const MTextData& text) { return Word{columnTypeText(text.columns->type)}; }},
        {63, kTexts, QT_TR_NOOP("栏数"), "MTextColumnCount", [](const MTextData& text) { return text.columns->count; }},
        {69, kTexts, QT_TR_NOOP("栏高"), "MTextColumnHeight", columnHeight},
        {68, kTexts, QT_TR_NOOP("栏宽"), "MTextColumnWidth", [](const MTextData& text) { return text.columns->width; }},
        {67, kTexts, QT_TR_NOOP("栏间距"), "MTextColumnGutterWidth",
         [](const MTextData& text) { return text.columns->gutter; }},
        {47, kTexts, QT_TR_NOOP("总宽"), "MTextDefineWidth", totalWidth},
        {72, kTexts, QT_TR_NOOP("文字加框"), "MTextShowBorder",
         [](const MTextData& text) { return bool(text.background->flags & MTextData::Frame); }},
        {33, kGeometry, QT_TR_NOOP("位置"), kAlways, &MTextData::location},
        {kHiddenNormal, kGeometry, "", kAlways, &MTextData::normal, Hidden},
    });
}

} // namespace

WfDiffDirection paragraphRotation(const OdGeVector3d& normal, const OdGeVector3d& direction) {
    // The matrix brings the direction into the plane of the normal, where its angle is taken in
    // two dimensions. With the normal (0, 0, 1), the direction (0, 1, 0) gives a quarter turn. The
    // function needs its namespace here because the parameter hides it.
    return WfDiffTr::direction((OdGeMatrix3d::worldToPlane(normal) * direction).convert2d().angle());
}

double lineDistance(double factor, double textHeight) {
    // Lines are 5/3 of the text height apart at factor 1: a height of 3 gives 5. The product is
    // worked out from the left in double; 5 / 3 in brackets would be an integer division and give
    // 1.
    return factor * textHeight * 5 / 3;
}

std::vector<ComparedKind> textKinds() {
    const PropertyRows common = commonRows(true, false);
    // Both anchors drop the z coordinate. For single lines the last function accepts any two, so
    // their positions don't matter to it.
    return {
        {OdDbKind::Text, "CmpTxt", allRows(common, lineRows()),
         [](const Subject& s) { return positionOf(s.data<TextData>()).convert2d(); },
         [](const Subject&, const Subject&) { return true; }},
        {OdDbKind::MText, "CmpTxt", allRows(common, paragraphRows()),
         [](const Subject& s) { return s.data<MTextData>().location.convert2d(); },
         [](const Subject& a, const Subject& b) {
             // Here the full location is compared, so two paragraphs at the same x and y but at
             // different z can fail although their anchors agree.
             return a.data<MTextData>().location.isEqualTo(b.data<MTextData>().location, kNearTolerance);
         }},
    };
}

} // namespace WfDiffTr
