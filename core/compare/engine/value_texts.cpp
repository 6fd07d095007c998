/*
 * Turns the codes and names that drawings store for texts, dimensions, arrowheads and block units
 * into source words, number samples and conversion factors. Unknown codes get a fixed fallback
 * entry, except in lengthFormat and alternateFormat, which return null. A returned const char* is
 * an untranslated literal that QT_TR_NOOP only marks; diffWord translates it later under the
 * context WfDiffTr, the name of the enclosing namespace. No state is kept, and the returned
 * pointers and references lead to static data that callers must not free.
 */
#include "core/compare/engine/value_texts.h"

#include <QCoreApplication>

// The source is dereferenced, so it must not be null. An empty one gives a null QString without a
// lookup, and one without a translation comes back unchanged.
QString diffWord(const char* source) {
    return *source ? QCoreApplication::translate("WfDiffTr", source) : QString();
}

namespace WfDiffTr {

const char* onOffText(bool off) {
    return off ? QT_TR_NOOP("关") : QT_TR_NOOP("开");
}

const char* arrowheadText(const QString& blockName) {
    static constexpr struct {
        const char *block, *word;
    } kArrows[] = {
        {"", QT_TR_NOOP("实心闭合")},
        {"_ClosedBlank", QT_TR_NOOP("空心闭合")},
        {"_Closed", QT_TR_NOOP("闭合")},
        {"_Dot", QT_TR_NOOP("点")},
        {"_ArchTick", QT_TR_NOOP("建筑标记")},
        {"_Oblique", QT_TR_NOOP("倾斜")},
        {"_Open", QT_TR_NOOP("打开")},
        {"_Origin", QT_TR_NOOP("指示原点")},
        {"_Origin2", QT_TR_NOOP("指示原点2")},
        {"_Open90", QT_TR_NOOP("直角")},
        {"_Open30", QT_TR_NOOP("30度角")},
        {"_DotSmall", QT_TR_NOOP("小点")},
        {"_DotBlank", QT_TR_NOOP("空心点")},
        {"_Small", QT_TR_NOOP("空心小点")},
        {"_BoxBlank", QT_TR_NOOP("方框")},
        {"_BoxFilled", QT_TR_NOOP("实心方框")},
        {"_DatumBlank", QT_TR_NOOP("基准三角形")},
        {"_DatumFilled", QT_TR_NOOP("实心基准三角形")},
        {"_Integral", QT_TR_NOOP("积分")},
        {"_None", QT_TR_NOOP("无")},
    };
    for (const auto& arrow : kArrows) {
        // Whole names are compared, case included, so "_Open" cannot catch "_Open90" and the order
        // of the rows does not matter.
        if (blockName == QLatin1String(arrow.block))
            return arrow.word;
    }
    return QT_TR_NOOP("用户箭头");
}

QString scaleRatioText(double factor) {
    // Written as a negation so that NaN ends here too, along with zero, negative factors and those
    // too small to invert.
    if (!(factor > 1e-10))
        return {};
    // 0.02 gives 1 / 0.02 = 50 and so "1:50"; 2.5 gives "2.5:1", and exactly 1 takes the second
    // branch as "1:1". QString::number keeps six significant digits, so 0.3 reads "1:3.33333".
    return factor < 1 ? "1:" + QString::number(1 / factor) : QString::number(factor) + ":1";
}

// The horizontal mode picks the list and the vertical mode the word in it: (2, 1) gives "右下".
// Modes 3 to 5 ignore the vertical mode, while 1 and unknown modes use kCenter. The fifth word of
// each list answers for vertical modes outside 0 to 3.
const char* textAlignmentText(int horizontalMode, int verticalMode) {
    static constexpr const char* kLeft[] = {QT_TR_NOOP("左对齐"), QT_TR_NOOP("左下"), QT_TR_NOOP("左中"),
                                            QT_TR_NOOP("左上"), QT_TR_NOOP("正中")};
    static constexpr const char* kCenter[] = {QT_TR_NOOP("居中"), QT_TR_NOOP("中下"), QT_TR_NOOP("正中"),
                                              QT_TR_NOOP("中上"), QT_TR_NOOP("正中")};
    static constexpr const char* kRight[] = {QT_TR_NOOP("右对齐"), QT_TR_NOOP("右下"), QT_TR_NOOP("右中"),
                                             QT_TR_NOOP("右上"), QT_TR_NOOP("正中")};
    switch (horizontalMode) {
    case 0: return wordAt(kLeft, verticalMode);
    case 2: return wordAt(kRight, verticalMode);
    case 3: return QT_TR_NOOP("对齐");
    case 4: return QT_TR_NOOP("中间");
    case 5: return QT_TR_NOOP("布满");
    default: return wordAt(kCenter, verticalMode);
    }
}

const char* paragraphJustificationText(int attachment) {
    static constexpr const char* kWords[] = {
        QT_TR_NOOP("左上"), QT_TR_NOOP("中上"), QT_TR_NOOP("右上"), QT_TR_NOOP("左中"), QT_TR_NOOP("正中"),
        QT_TR_NOOP("右中"), QT_TR_NOOP("左下"), QT_TR_NOOP("中下"), QT_TR_NOOP("右下"), ""};
    // Attachments count from 1, row by row from the top left: 5 becomes index 4, "正中". 0 becomes
    // -1, which wordAt sends to the last entry, as it does 10 and above.
    return wordAt(kWords, attachment - 1);
}

const char* flowDirectionText(int flowDirection) {
    static constexpr const char* kWords[] = {QT_TR_NOOP("水平"), QT_TR_NOOP("水平"), QT_TR_NOOP("垂直"),
                                             QT_TR_NOOP("垂直"), QT_TR_NOOP("随样式")};
    // 5 and unknown codes both end at the last word, "随样式".
    return wordAt(kWords, flowDirection - 1);
}

const char* lineSpacingStyleText(int style) {
    return style == 1 ? QT_TR_NOOP("至少") : QT_TR_NOOP("精确");
}

const char* textAttachmentText(int attachment, int direction) {
    static constexpr const char* kWords[] = {
        QT_TR_NOOP("第一行顶部"),     QT_TR_NOOP("第一行中间"),   QT_TR_NOOP("文字中间"),
        QT_TR_NOOP("最后一行中间"),   QT_TR_NOOP("最后一行底部"), QT_TR_NOOP("最后一行加下划线"),
        QT_TR_NOOP("第一行加下划线"), QT_TR_NOOP("第一行底部"),   QT_TR_NOOP("所有文字加下划线"),
        QT_TR_NOOP("居中"),           QT_TR_NOOP("上划线并居中"), QT_TR_NOOP("无")};
    // Code 10 names the side of the line, so it alone needs the direction: at the bottom (4) it is
    // an underline, elsewhere the overline at index 10.
    return attachment == 10 && direction == 4 ? QT_TR_NOOP("下划线并居中") : wordAt(kWords, attachment);
}

QString precisionSample(int precision, NumberSample sample) {
    const QString zeros(std::max(precision, 0), '0');
    const QString number = precision == 0 ? "0" : "0." + zeros;
    // Here the precision is a power of two: 3 gives 1 << 3 = 8, so "0 1/8". The mask keeps the
    // shift below 32, beyond which it would be undefined.
    const QString fraction = precision <= 0 ? "0" : "0 1/" + QString::number(uint32_t(1) << (precision & 31));
    switch (sample) {
    case NumberSample::Decimal: return number;
    case NumberSample::Scientific: return number + "E+01";
    case NumberSample::Fractional: return fraction;
    case NumberSample::Architectural: return "0'-" + fraction + '"';
    case NumberSample::Engineering: return "0'-" + number + '"';
    // The first two places stand for minutes and seconds, so only the rest become decimals:
    // precision 4 leaves two zeros and gives 0d00'00.00".
    case NumberSample::DegreesMinutesSeconds: return "0d00'00" + (precision > 2 ? '.' + zeros.mid(2) : QString()) + '"';
    case NumberSample::Gradians: return number + 'g';
    }
    return {};
}

const UnitFormat* lengthFormat(int dimlunit) {
    static constexpr UnitFormat kFormats[] = {
        {QT_TR_NOOP("科学"), NumberSample::Scientific},  {QT_TR_NOOP("小数"), NumberSample::Decimal},
        {QT_TR_NOOP("工程"), NumberSample::Engineering}, {QT_TR_NOOP("建筑"), NumberSample::Architectural},
        {QT_TR_NOOP("分数"), NumberSample::Fractional},  {QT_TR_NOOP("Windows桌面"), NumberSample::Decimal},
    };
    return dimlunit >= 1 && dimlunit <= int(std::size(kFormats)) ? &kFormats[dimlunit - 1] : nullptr;
}

const UnitFormat* alternateFormat(int dimaltu) {
    static constexpr UnitFormat kFormats[] = {
        {QT_TR_NOOP("科学"), NumberSample::Scientific},
        {QT_TR_NOOP("小数"), NumberSample::Decimal},
        {QT_TR_NOOP("工程"), NumberSample::Engineering},
        {QT_TR_NOOP("建筑（堆叠）"), NumberSample::Architectural},
        {QT_TR_NOOP("分数（堆叠）"), NumberSample::Fractional},
        {QT_TR_NOOP("建筑"), NumberSample::Architectural},
        {QT_TR_NOOP("分数"), NumberSample::Fractional},
        {QT_TR_NOOP("Windows桌面"), NumberSample::Decimal},
    };
    // Not interchangeable with lengthFormat: the stacked forms take 4 and 5 here, which moves the
    // plain ones to 6 and 7, whereas 6 is already the Windows desktop format there.
    return dimaltu >= 1 && dimaltu <= int(std::size(kFormats)) ? &kFormats[dimaltu - 1] : nullptr;
}

const UnitFormat* angleFormat(int dimaunit) {
    static constexpr UnitFormat kFormats[] = {
        {QT_TR_NOOP("十进制度数"), NumberSample::Decimal},
        {QT_TR_NOOP("度/分/秒"), NumberSample::DegreesMinutesSeconds},
        {QT_TR_NOOP("百分度"), NumberSample::Gradians},
        {QT_TR_NOOP("弧度"), NumberSample::Decimal},
    };
    // Code 3 and all unknown codes share the radians row, so this pointer is never null.
    return &kFormats[dimaunit >= 0 && dimaunit <= 2 ? dimaunit : 3];
}

PrefixAndSuffix splitPostText(const QString& text, QChar marker) {
    const int at = text.indexOf(marker);
    // Skips two characters at the first marker: with '<', "R<>mm" splits into "R" and "mm". If
    // nothing follows them, mid gives an empty suffix.
    return at < 0 ? PrefixAndSuffix{{}, text} : PrefixAndSuffix{text.left(at), text.mid(at + 2)};
}

const BlockUnit& blockUnit(int code) {
    static constexpr BlockUnit kUnits[] = {
        {QT_TR_NOOP("未定义"), 1},
        {QT_TR_NOOP("英寸"), 25.4},
        {QT_TR_NOOP("英尺"), 304.8},
        {QT_TR_NOOP("英里"), 1609344},
        {QT_TR_NOOP("毫米"), 1},
        {QT_TR_NOOP("厘米"), 10},
        {QT_TR_NOOP("米"), 1000},
        {QT_TR_NOOP("千米"), 1e6},
        {QT_TR_NOOP("微英寸"), 25.4e-6},
        {QT_TR_NOOP("毫英寸"), 25.4e-3},
        {QT_TR_NOOP("码"), 914.4},
        {QT_TR_NOOP("埃"), 1e-7},
        {QT_TR_NOOP("纳米"), 1e-6},
        {QT_TR_NOOP("公丝"), 1e-3},
        {QT_TR_NOOP("分米"), 100},
        {QT_TR_NOOP("十米"), 1e4},
        {QT_TR_NOOP("百米"), 1e5},
        {QT_TR_NOOP("百万公里"), 1e12},
        {QT_TR_NOOP("天文"), 149597870700e3},
        {QT_TR_NOOP("光年"), 9460730472580800e3},
        {QT_TR_NOOP("秒差距"), 30856775814913673e3},
        {QT_TR_NOOP("美式英尺"), 1200e3 / 3937},
        {QT_TR_NOOP("美式英寸"), 100e3 / 3937},
        {QT_TR_NOOP("美式码"), 3600e3 / 3937},
        {QT_TR_NOOP("美式英里"), 5280 * 1200e3 / 3937},
    };
    // Codes are row positions, so rows must not be reordered. Unknown codes read as row 0, whose
    // factor 1 equals that of millimetres. Dividing two factors converts between units: feet to
    // metres is 304.8 / 1000 = 0.3048.
    return kUnits[code >= 0 && code < int(std::size(kUnits)) ? code : 0];
}

} // namespace WfDiffTr
