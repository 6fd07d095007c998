/*
 * Converts colours, linetypes, lineweights, transparencies and alignments between drawing values
 * and the texts shown for them. Most texts are translated, and reading one back compares it with
 * the same translations, so both directions have to draw on WfPropertyTr. Lists for combo boxes
 * come from the same functions and start with the inherited entries when these are wanted. Text
 * that can't be read gives an empty result, or an error value for transparencies.
 */
#include "core/properties/dialogs/property_texts.h"

#include "core/host/xml_utils.h"
#include "core/services/iq_console.h"
#include "core/services/options.h"
#include "core/widgets/style_pickers.h"
#include "kit/db/database.h"
#include "kit/db/records/symbols.h"

#include <QCoreApplication>
#include <QPainter>

namespace {

// Has to equal the length of colorNames(), which aciColorName() indexes without a further check.
constexpr int kNamedColors = 7;

// The class name is also the translation context, which mixedPropertyText() repeats as a string.
// These are functions because a constant would keep the language in which it was first made.
struct WfPropertyTr {
    Q_DECLARE_TR_FUNCTIONS(WfPropertyTr)

public:
    static QString byLayer() { return tr("按图层"); }
    static QString byBlock() { return tr("按块"); }
    static QString foreground() { return tr("前景"); }
    static QString custom() { return tr("自定义..."); }
    static QString varies() { return tr("*多种*"); }
    static QStringList colorNames() { return {tr("红"), tr("黄"), tr("绿"), tr("青"), tr("蓝"), tr("品红"), tr("白")}; }
};

QStringList inheritedTexts(bool wanted) {
    return wanted ? QStringList{WfPropertyTr::byLayer(), WfPropertyTr::byBlock()} : QStringList();
}

// Refuses signs, fractions and numbers above 255 instead of cutting them down: "256" gives
// nothing, not 0.
std::optional<uint8_t> byteFromText(const QString& text) {
    bool isNumber = false;
    const uint number = text.toUInt(&isNumber);
    return isNumber && number <= 255 ? std::optional<uint8_t>(number) : std::nullopt;
}

// Expects exactly three parts; one bad part spoils the whole colour.
std::optional<OdCmEntityColor> rgbFromTexts(const QStringList& parts) {
    const auto red = byteFromText(parts[0]);
    const auto green = byteFromText(parts[1]);
    const auto blue = byteFromText(parts[2]);
    return red && green && blue ? std::optional(OdCmEntityColor(*red, *green, *blue)) : std::nullopt;
}

QColor inverseBackground() {
    const IqConsole* console = getIqConsole();
    if (!console || !console->currentDatabase())
        return Qt::white;
    // Inverting the bits turns black into white. The alpha bits are inverted too, but QColor
    // ignores them when made from a QRgb.
    return QColor(~WfOptions::instance()->value("BackgroundColor").value<QColor>().rgb());
}

OdDbObjectIdArray linetypesOf(const OdDbDatabase* drawing) {
    return drawing ? drawing->symbols(OdDbTableType::Linetype) : OdDbObjectIdArray();
}

} // namespace

std::optional<OdCmEntityColor> colorFromText(const QString& text) {
    if (const QStringList parts = text.split(','); parts.size() == 3)
        return rgbFromTexts(parts);
    // Numbers and names share one path: "3" and the third name both give index 3. An unknown name
    // gives -1 + 1 = 0, which fails the test and goes on to the special texts; "0" does the same
    // and ends as unreadable.
    if (const int index = byteFromText(text).value_or(WfPropertyTr::colorNames().indexOf(text) + 1); index > 0)
        return OdCmEntityColor::fromIndex(index);
    if (text == WfPropertyTr::byLayer() || text == "ByLevel")
        return OdCmEntityColor::kByLayer;
    if (text == WfPropertyTr::byBlock() || text == "ByCell")
        return OdCmEntityColor::kByBlock;
    if (text == WfPropertyTr::foreground())
        return OdCmEntityColor::kForeground;
    return {};
}

// Indexes 1 to 7 have names and 8 gives "8"; colorFromText() reads both forms.
QString aciColorName(int index) {
    return index >= 1 && index <= kNamedColors ? WfPropertyTr::colorNames().at(index - 1) : QString::number(index);
}

QString entityColorText(OdCmEntityColor color) {
    switch (color.colorMethod()) {
    case OdCmEntityColor::kByLayer: return WfPropertyTr::byLayer();
    case OdCmEntityColor::kByBlock: return WfPropertyTr::byBlock();
    case OdCmEntityColor::kByColor: return QString::asprintf("%d,%d,%d", color.red(), color.green(), color.blue());
    case OdCmEntityColor::kByACI: return aciColorName(color.colorIndex());
    case OdCmEntityColor::kForeground: return WfPropertyTr::foreground();
    case OdCmEntityColor::kNone: return WfPropertyTr::tr("无");
    default: return WfPropertyTr::custom();
    }
}

// Positions depend on the flag: the first named colour is entry 2 with the inherited ones and
// entry 0 without. The entry for a custom colour is last.
QStringList colorTexts(bool withInherited) {
    return inheritedTexts(withInherited) << WfPropertyTr::colorNames() << WfPropertyTr::custom();
}

QColor colorToQColor(OdCmEntityColor color) {
    if (color.isByACI() || color.isByColor())
        return QColor(QRgb(color.rgb()));
    // What a layer or block would supply isn't known here, so a colour that stands out from the
    // background takes its place.
    return color.isByLayer() || color.isByBlock() ? inverseBackground() : Qt::white;
}

QIcon colorSwatchIcon(const QColor& color) {
    QPixmap swatch(32, 32);
    QPainter painter(&swatch);
    drawColorSwatch(painter, swatch.rect(), color);
    return swatch;
}

QIcon colorTextIcon(const QString& text) {
    // Mixed values get no swatch, while other unreadable texts get one by way of kNone.
    if (text == WfPropertyTr::varies())
        return {};
    return colorSwatchIcon(colorToQColor(colorFromText(text).value_or(OdCmEntityColor::kNone)));
}

// Red is in the lowest byte, the reverse of QRgb: 255 is red, 65280 green and 16711680 blue.
// Higher bits are ignored.
QColor colorOfColorRef(const QString& text) {
    const quint32 number = variantToColor(text);
    return QColor(number & 255, number >> 8 & 255, number >> 16 & 255);
}

QString colorRefText(const QColor& color) {
    // Red and blue are swapped on purpose, so that red lands in the lowest byte. Alpha stays in
    // the top byte: opaque red gives 4278190335, which colorOfColorRef() reads as red again.
    return QString::number(QRgb(qRgba(color.blue(), color.green(), color.red(), color.alpha())));
}

QStringList linetypeNames(const OdDbDatabase* drawing, bool withInherited) {
    QStringList names;
    for (const OdDbObjectId linetype : linetypesOf(drawing)) {
        const OdString name = recordDisplayName(linetype);
        // Goes by the shown name, so a record without a name, which is shown as "ByLayer", is left
        // out as well.
        if (withInherited || !(name.iEquals("ByLayer") || name.iEquals("ByBlock")))
            names << name;
    }
    return names;
}

// Compares shown names, as linetypeNames() lists them. Gives a null id when there is no drawing or
// no match.
OdDbObjectId findLinetype(const OdDbDatabase* drawing, const QString& shownName) {
    for (const OdDbObjectId linetype : linetypesOf(drawing)) {
        if (recordDisplayName(linetype) == shownName)
            return linetype;
    }
    return {};
}

QString recordDisplayName(OdDbObjectId symbol) {
    const SymbolData* record = symbol.data<SymbolData>();
    return record && !record->name.isEmpty() ? record->name : OdString("ByLayer");
}

QString lineweightText(OdLineWeight weight) {
    switch (weight) {
    case kLnWtByLwDefault: return WfPropertyTr::tr("默认");
    case kLnWtByBlock: return WfPropertyTr::byBlock();
    case kLnWtByLayer: return WfPropertyTr::byLayer();
    // Weights count hundredths of a millimetre, so 25 becomes "0.25 mm".
    default: return WfPropertyTr::tr("%1 mm").arg(int(weight) / 100.0, 4, 'f', 2);
    }
}

QStringList lineweightTexts(bool withInherited) {
    QStringList texts = inheritedTexts(withInherited) << lineweightText(kLnWtByLwDefault);
    for (const int16_t weight : kOdLineWeights)
        texts << lineweightText(OdLineWeight(weight));
    return texts;
}

OdLineWeight lineweightByIndex(int index) {
    // Only the low byte counts: 257 acts as 1, and -1 becomes 255, which is not assigned and gives
    // the layer's weight.
    const uint8_t lowByte = index;
    const bool isAssigned = lowByte < kOdLineWeights.size() || lowByte == 30 || lowByte == 31;
    return isAssigned ? odLineWeightFromIndex(lowByte) : kLnWtByLayer;
}

std::optional<OdLineWeight> lineweightFromText(const QString& text) {
    // Tries each index and compares the text it would show, so only the exact wording of
    // lineweightText() matches. The range has to reach 31, as 30 and 31 are assigned too.
    for (int index = 0; index <= 31; ++index) {
        if (lineweightText(lineweightByIndex(index)) == text)
            return lineweightByIndex(index);
    }
    return {};
}

QString transparencyText(OdCmTransparency transparency) {
    switch (transparency.method()) {
    case OdCmTransparency::kByLayer: return WfPropertyTr::byLayer();
    case OdCmTransparency::kByBlock: return WfPropertyTr::byBlock();
    // Alpha measures opacity and the text transparency, so 255 gives "0" and 127 gives 50.2,
    // rounded to "50".
    case OdCmTransparency::kByAlpha: return QString::number(qRound(100 - transparency.alpha() * 100.0 / 255));
    default: return WfPropertyTr::tr("错误值");
    }
}

QStringList transparencyTexts(bool withInherited) {
    QStringList texts = inheritedTexts(withInherited);
    for (int percent = 0; percent <= 100; percent += 10)
        texts << QString::number(percent);
    return texts;
}

OdCmTransparency transparencyFromText(const QString& text) {
    if (text.toLower() == "bylayer" || text == WfPropertyTr::byLayer())
        return OdCmTransparency::kByLayer;
    if (text.toLower() == "byblock" || text == WfPropertyTr::byBlock())
        return OdCmTransparency::kByBlock;
    const std::optional<uint8_t> percent = byteFromText(text);
    if (!percent || *percent > 100)
        return OdCmTransparency::kErrorValue;
    // 50 gives 0.5 and then alpha 127. Cutting off the fraction there shifts the result by less
    // than 0.4 percent, so transparencyText() rounds back to the number that was typed.
    return transparencyOfAlpha((100 - *percent) / 100.0);
}

OdCmTransparency transparencyOfAlpha(double fraction) {
    // The limits come before the cast, as a number outside 0 to 255 doesn't fit the byte.
    return OdCmTransparency::fromAlpha(uint8_t(qBound(0.0, fraction, 1.0) * 255));
}

// Finds the word anywhere in the text, so "BottomRight" gives right; the vertical part is ignored.
// Without a match no flag is set.
Qt::Alignment alignmentFromText(const QString& text) {
    if (text.contains("right", Qt::CaseInsensitive))
        return Qt::AlignRight;
    if (text.contains("left", Qt::CaseInsensitive))
        return Qt::AlignLeft;
    return text.contains("center", Qt::CaseInsensitive) ? Qt::AlignHCenter : Qt::Alignment();
}
