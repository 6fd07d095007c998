/*
 * Reads plot style tables and turns them into a function that changes pens. read() checks the head
 * of the file, unpacks the text behind it, sorts its lines into blocks and makes a style of each
 * numbered block under "plot_style". odgiPlotStylesOf() looks for the file first, falls back on
 * the built-in black tables when that yields nothing, and returns a function that owns its table.
 * Damage leads to an empty result rather than to an exception.
 */
#include "kit/gi/plot_style_table.h"

#include "kit/db/accessors/objects.h"
#include "kit/db/host_services.h"
#include "kit/db/records/objects.h"

#include <QByteArrayList>
#include <QRegularExpression>
#include <QtEndian>
#include <algorithm>
#include <cmath>
#include <map>
#include <zlib.h>

namespace {

constexpr size_t kHeaderSize = 60, kChecksumAt = 48, kPackedSizeAt = 56;
constexpr size_t kMostText = 4 << 20;
constexpr size_t kMostStyles = 4096;
constexpr double kHeaviestWeight = 2.4; // mm; above, numbers mean pixels.

/// Empty when the stream is damaged, or unpacks to more than any table has.
QByteArray inflated(OdSpan<const uint8_t> packed) {
    // The buffer has the greatest permitted size from the start, so uncompress() fails on longer
    // text instead of having to grow it.
    QByteArray text(int(kMostText), Qt::Uninitialized);
    auto size = uLongf(text.size());
    if (uncompress(reinterpret_cast<Bytef*>(text.data()), &size, packed.data(), uLong(packed.size())) != Z_OK)
        return {};
    text.truncate(int(size));
    return text;
}

QByteArray textOf(OdSpan<const uint8_t> bytes) {
    if (bytes.size() <= kHeaderSize)
        return {};
    const size_t packedSize = qFromLittleEndian<quint32>(bytes.data() + kPackedSizeAt);
    // Subtracting on the side of the known size can't wrap, as the length was checked above. Bytes
    // after the packed part are ignored.
    if (packedSize > bytes.size() - kHeaderSize)
        return {};
    const OdSpan<const uint8_t> packed = bytes.subspan(kHeaderSize, packedSize);
    // adler32() with a null buffer gives the checksum's starting value. The sum covers the packed
    // bytes, so damage shows before anything is unpacked.
    const uLong checksum = adler32(adler32(0, nullptr, 0), packed.data(), uInt(packed.size()));
    return checksum == qFromLittleEndian<quint32>(bytes.data() + kChecksumAt) ? inflated(packed) : QByteArray();
}

using Values = std::map<QByteArray, QByteArray>;

/// The `key=value` lines of each block, by the names of the blocks around them.
std::map<QByteArray, Values> blocksOf(const QByteArray& text) {
    // The lines "plot_style{", "0{" and "name="Normal" put Normal under "name" in the block
    // "plot_style/0". Values carry a quote at their start only, and a later line with the same key
    // replaces an earlier one.
    std::map<QByteArray, Values> blocks;
    QByteArrayList around;
    for (const QByteArray& raw : text.split('\n')) {
        const QByteArray line = raw.trimmed();
        const int equals = line.indexOf('=');
        // Tested before the braces, so that a value ending in "{" doesn't open a block.
        if (equals > 0) {
            QByteArray value = line.mid(equals + 1);
            if (value.startsWith('"'))
                value.remove(0, 1);
            blocks[around.join('/')][line.left(equals)] = value;
        } else if (line == "}") {
            if (!around.empty())
                around.removeLast();
        } else if (line.endsWith('{')) {
            around << line.left(line.size() - 1);
            // Makes an entry even for a block without values, so that such a style still counts.
            if (around.size() == 2)
                blocks[around.join('/')];
        }
    }
    return blocks;
}

std::optional<int64_t> numberAt(const Values& values, const char* key) {
    const auto found = values.find(key);
    bool isNumber = false;
    const int64_t number = found == values.end() ? 0 : found->second.toLongLong(&isNumber);
    return isNumber ? std::optional(number) : std::nullopt;
}

std::optional<OdRgb> colorOf(const Values& values) {
    constexpr uint32_t kObjectColor = 0xC3FFFFFF;
    const auto color = numberAt(values, "color");
    // Two values stand for the object's own colour. The cast lets the second match when it is
    // written as a negative number, -1006632961.
    if (!color || *color == -1 || uint32_t(*color) == kObjectColor)
        return {};
    // "mode_color" goes before "color" where both are present; the mask drops the top byte and
    // leaves red, green and blue.
    return OdRgb(uint32_t(numberAt(values, "mode_color").value_or(*color)) & 0xFFFFFF);
}

/// Entry 0 stands for the object's own weight; the table counts from 1.
std::optional<int> lineWeightOf(const Values& values, const Values& weights) {
    const int64_t entry = numberAt(values, "lineweight").value_or(0);
    // Entry 3 is found under the key "2"; a value of 0.25 there becomes 25. An entry that is
    // missing, negative or no number leaves the object's weight alone, whereas a weight of 0 is a
    // real result.
    const auto found = entry > 0 ? weights.find(QByteArray::number(qlonglong(entry - 1))) : weights.end();
    bool isNumber = false;
    const double millimetres = found == weights.end() ? 0 : found->second.toDouble(&isNumber);
    if (!isNumber || !(millimetres >= 0))
        return {};
    return int(std::lround(100 * std::min(millimetres, kHeaviestWeight)));
}

OdPlotStyle styleFrom(const Values& values, const Values& weights) {
    constexpr int kTurnsGray = 2;
    OdPlotStyle style;
    if (const auto name = values.find("name"); name != values.end())
        style.name = OdString(QString::fromLocal8Bit(name->second));
    style.color = colorOf(values);
    style.lineWeight = lineWeightOf(values, weights);
    // The policy is a set of bits: 2 and 3 both turn gray, 1 doesn't.
    style.isGray = numberAt(values, "color_policy").value_or(0) & kTurnsGray;
    style.ink = int(std::clamp<int64_t>(numberAt(values, "screen").value_or(100), 0, 100));
    return style;
}

/// Nothing for a file that isn't there, can't be read or is damaged: a picture without its table is worth more than
/// none.
std::optional<OdPlotStyleTable> tableIn(const OdString& name, OdDbDatabase& database) {
    const OdString path = database.appServices()->findFile(name, &database);
    try {
        return path.isEmpty() ? std::nullopt : OdPlotStyleTable::read(odOpenFile(path)->contents());
    } catch (const OdError&) {
        return {};
    }
}

OdString styleNameOf(OdDbObjectId plotStyle) {
    return plotStyle.isNull() ? OdString("Normal") : OdString(dictionaryKey(plotStyle));
}

constexpr const char *kBlackByColor = "monochrome.ctb", *kBlackByName = "monochrome.stb";

/// Drawings seldom bring their table along, but the one that plots in black is called the same everywhere.
OdGiPlotStyles builtInStylesOf(const OdString& table) {
    // Set-ups may name the table with a path from any system, so both kinds of slash separate:
    // "C:\plots\monochrome.ctb" leaves "monochrome.ctb".
    const OdString name = QString(table).section(QRegularExpression("[/\\\\]"), -1);
    if (name.iEquals(kBlackByColor))
        return [](const OdCmEntityColor& color, OdDbObjectId, OdGiPlotPen& pen) {
            // True colours keep their own look, just as they have no style in a table read from a
            // file.
            pen.color = color.isByACI() ? 0 : pen.color;
        };
    if (name.iEquals(kBlackByName))
        return [](const OdCmEntityColor&, OdDbObjectId plotStyle, OdGiPlotPen& pen) {
            pen.color = styleNameOf(plotStyle).iEquals("Normal") ? pen.color : 0;
        };
    return {};
}

} // namespace

// The steps build on each other: the replaced colour is what turns gray, and the gray is what the
// ink thins towards white. Pure red turned gray gives (76245 + 500) / 1000 = 76 in all channels,
// and 50 percent ink makes that 255 - 179 * 50 / 100 = 166.
void OdPlotStyle::apply(OdGiPlotPen& pen) const {
    if (color)
        pen.color = *color;
    int channels[] = {int(pen.color >> 16 & 255), int(pen.color >> 8 & 255), int(pen.color & 255)};
    if (isGray)
        std::fill(std::begin(channels), std::end(channels),
                  (299 * channels[0] + 587 * channels[1] + 114 * channels[2] + 500) / 1000);
    for (int& channel : channels)
        channel = 255 - (255 - channel) * ink / 100;
    pen.color = odRgb(uint8_t(channels[0]), uint8_t(channels[1]), uint8_t(channels[2]));
    if (lineWeight)
        pen.lineWeight = *lineWeight;
}

std::optional<OdPlotStyleTable> OdPlotStyleTable::read(OdSpan<const uint8_t> bytes) {
    // Both marks must stand before the checksum, in the part of the head that is plain text.
    const QByteArray head(reinterpret_cast<const char*>(bytes.data()), int(std::min(bytes.size(), kChecksumAt)));
    const bool isNamed = head.contains(",STBVER1,");
    if (!head.startsWith("PIAFILEVERSION_2.0,") || (!isNamed && !head.contains(",CTBVER1,")))
        return {};

    std::map<QByteArray, Values> blocks = blocksOf(textOf(bytes));
    const Values weights = blocks["custom_lineweight_table"];
    OdPlotStyleTable table;
    table.m_isNamed = isNamed;
    const QByteArray kStyles = "plot_style/";
    for (const auto& [name, values] : blocks) {
        bool isNumber = false;
        const uint index = name.startsWith(kStyles) ? name.mid(kStyles.size()).toUInt(&isNumber) : 0;
        // The limit keeps a wild number in the file from making the vector huge.
        if (!isNumber || index >= kMostStyles)
            continue;
        // The map sorts names as text, so "plot_style/10" comes before "plot_style/2". Numbers
        // that the file skips keep a default style, which changes nothing.
        if (table.m_styles.size() <= index)
            table.m_styles.resize(index + 1);
        table.m_styles[index] = styleFrom(values, weights);
    }
    return table.m_styles.empty() ? std::nullopt : std::optional(std::move(table));
}

const OdPlotStyle* OdPlotStyleTable::styleOf(const OdCmEntityColor& color) const {
    // Colour 1 has style 0; true colours have none.
    const size_t index = size_t(color.colorIndex()) - 1;
    // Index 0 wraps round to the largest size_t and fails the range test. The pointer lasts as
    // long as the table does.
    return !m_isNamed && color.isByACI() && index < m_styles.size() ? &m_styles[index] : nullptr;
}

const OdPlotStyle* OdPlotStyleTable::styleNamed(const OdString& name) const {
    const auto found = std::find_if(m_styles.begin(), m_styles.end(),
                                    [&](const OdPlotStyle& style) { return style.name.iEquals(name); });
    return m_isNamed && found != m_styles.end() ? &*found : nullptr;
}

QStringList odgiBuiltInPlotStyleTables() {
    return {kBlackByColor, kBlackByName};
}

OdGiPlotStyles odgiPlotStylesOf(const PlotSettingsData& settings, OdDbDatabase& database) {
    if (settings.styleSheet.isEmpty())
        return {};
    std::optional<OdPlotStyleTable> found = tableIn(settings.styleSheet, database);
    if (!found)
        return builtInStylesOf(settings.styleSheet);
    // The table moves into the function, so the style pointers stay valid during a call. A pen
    // without a matching style is left as it is.
    return [table = std::move(*found)](const OdCmEntityColor& color, OdDbObjectId plotStyle, OdGiPlotPen& pen) {
        const OdPlotStyle* style = table.isNamed() ? table.styleNamed(styleNameOf(plotStyle)) : table.styleOf(color);
        if (style)
            style->apply(pen);
    };
}
