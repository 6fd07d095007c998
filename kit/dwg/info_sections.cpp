/*
 * Builds and reads small sections byte by byte, so the order of the calls is the layout of the
 * section. The functions that build one start from an empty buffer and return it; those that read
 * take the same values in the same order or pick out the one they need. Texts of the summary are
 * wide from 2007 on and in the file's code page before.
 */
#include "kit/dwg/info_sections.h"

#include "kit/dwg/io/group_bytes.h"

#include <QBuffer>
#include <QImage>

namespace dwg {
namespace {

constexpr const char* kWriterName = "Wrenfel";
constexpr const char* kWriterVersion = "1.0";
// With the closing zero a text counts 65,535 at most, which still fits the 16 bits of its length.
constexpr size_t kLongestText = UINT16_MAX - 1;

/// The length counts a closing zero.
void putText(Bytes& out, ByteSpan text, bool wide) {
    text = text.subspan(0, kLongestText << wide);
    // The size is in bytes, but the stored length is in characters: a wide "ab" has 4 bytes and
    // gets the length 3.
    put<uint16_t>(out, (text.size() >> wide) + 1);
    append(out, text);
    out.resize(out.size() + (1 << wide));
}

void putDate(Bytes& out, const DateData& date) {
    put<uint32_t>(out, date.days, date.milliseconds);
}

template <class Summary> auto textsOf(Summary& s) {
    // Reading and writing share this list, so a change of its order changes both alike.
    return std::array{&s.title, &s.subject, &s.author, &s.keywords, &s.comments, &s.lastSavedBy, &s.revisionNumber};
}

} // namespace

void readSummaryInfo(ByteSpan section, const Dialect& dialect, SummaryInfoData& summary) {
    if (section.empty())
        return;
    ByteReader in(section);
    const auto text = [&] {
        // Includes the closing zero, which doesn't get into the text because the decoders stop at
        // the first null.
        const size_t length = in.u16();
        return dialect.since(vR2007) ? decodeWide(in.take(2 * length))
                                     : decodeNarrow(in.take(length), dialect.codePage());
    };
    for (OdString* field : textsOf(summary))
        *field = text();
    text(); // the hyperlink base and three dates repeat header variables
    in.skip(3 * sizeof(DateData));
    // The elements in braces are evaluated in order, so the key is read before the value. Pairs
    // are added to those that `summary` already holds.
    for (int count = in.u16(); count > 0; --count)
        summary.custom.push_back({text(), text()});
}

Bytes makeSummaryInfo(const HeaderData& header, const Dialect& dialect) {
    Bytes out;
    const auto text = [&](const OdString& value) {
        if (dialect.since(vR2007))
            putText(out, wideBytesOf(value), true);
        else
            putText(out, bytesOf(odEncodeText(value, dialect.codePage())), false);
    };
    for (const OdString* field : textsOf(header.summary))
        text(*field);
    text(header.vars.hyperlinkbase);
    for (const DateData& date : {header.vars.tdindwg, header.vars.tdcreate, header.vars.tdupdate})
        putDate(out, date);
    // Cut before the count is written, so that the two agree even if there are more pairs than 16
    // bits can count.
    const auto pairs = OdSpan<const SummaryInfoData::Pair>(header.summary.custom).subspan(0, UINT16_MAX);
    put<uint16_t>(out, pairs.size());
    for (const SummaryInfoData::Pair& pair : pairs) {
        text(pair.key);
        text(pair.value);
    }
    put<uint32_t>(out, 0, 0);
    return out;
}

int16_t readMeasurement(ByteSpan section) {
    // Looks at the last two bytes and so fits both lengths that makeTemplate() gives: 4 bytes
    // before 2007, 6 from then on. A value other than 1 reads as 0.
    return section.size() >= 4 && load<uint16_t>(section.end() - 2) == 1;
}

Bytes makeTemplate(int16_t measurement, DwgVersion version) {
    Bytes out;
    if (version >= vR2007)
        put<uint16_t>(out, 1);
    put<uint16_t>(out, 0, measurement);
    return out;
}

Bytes bitmapOfPng(const QByteArray& png) {
    constexpr size_t kFileHeaderSize = 14;
    QBuffer file;
    // This format has one byte for a pixel, so the width is also where the padding of a row
    // starts: 5 pixels take 8 bytes, of which 3 are cleared below.
    QImage image = QImage::fromData(png, "PNG").convertToFormat(QImage::Format_Indexed8);
    for (int row = 0; row < image.height(); ++row) // The file gets what is left of each row, too.
        std::fill(image.scanLine(row) + image.width(), image.scanLine(row) + image.bytesPerLine(), 0);
    image.save(&file, "BMP");
    const ByteSpan bitmap = bytesOf(file.data()).subspan(kFileHeaderSize);
    return {bitmap.begin(), bitmap.end()};
}

Bytes makeAppInfo() {
    const QString product =
        QStringLiteral("<ProductInformation name=\"%1\" build_version=\"%2\" registry_version=\"%2\" "
                       "install_id_string=\"%1\" registry_localeID=\"1033\"/>");
    Bytes out;
    put<uint32_t>(out, 3);
    putText(out, wideBytesOf("AppInfoDataList"), true);
    put<uint32_t>(out, 3);
    for (const QString& item :
         {QString(kWriterVersion), QString("Saved by ") + kWriterName, product.arg(kWriterName, kWriterVersion)}) {
        put<uint64_t>(out, 0, 0);
        putText(out, wideBytesOf(item), true);
    }
    return out;
}

Bytes makeAuxHeader(const HeaderVars& vars, OdDbHandle seed, const FileStart& start) {
    constexpr int kSaves = 1;
    Bytes out{0xFF, 0x77, 0x01};
    // Takes 4 bytes, or 6 from 2018 on, so what follows has no fixed offset.
    const auto putRelease = [&] {
        put<uint16_t>(out, start.version, start.maintenance);
        if (start.version >= vR2018)
            put<uint16_t>(out, 0);
    };
    putRelease();
    put<uint32_t>(out, kSaves, -1, kSaves, 0);
    putRelease();
    putRelease();
    put<uint16_t>(out, 5, 0x893, 5, 0x893, 0, 1);
    put<uint32_t>(out, 0, 0, 0, 0, 0);
    putDate(out, vars.tdcreate);
    putDate(out, vars.tdupdate);
    // The field has 32 bits: a seed of INT32_MAX or more is stored as 0xFFFFFFFF instead of losing
    // its high bits.
    put<uint32_t>(out, seed < INT32_MAX ? seed : UINT32_MAX, 0);
    put<uint16_t>(out, 0, kSaves);
    put<uint32_t>(out, 0, 0, 0, kSaves, 0, 0, 0, 0);
    return out;
}

} // namespace dwg
