/*
 * Reads the three kinds of shape fonts and serves their glyphs. Loading tells the kind by the
 * signature, collects records that point into the font's own data, sorts them by code and then
 * reads the description. A glyph is drawn when it is first asked for and kept in the slot with the
 * same index as its record, so the records must not change after loading. Characters that a font
 * lacks are borrowed from the other fonts it is linked to, scaled to its height.
 */
#include "kit/text/shx_font.h"

#include "kit/text/byte_reader_p.h"
#include "kit/text/shape_pen_p.h"

namespace {

// This record has the font's name and measures and isn't a shape to draw.
constexpr uint16_t kDescription = 0;
constexpr size_t kLongestSignature = 40;

std::string_view nameIn(std::string_view record) {
    return record.substr(0, record.find('\0'));
}

std::string_view behindName(std::string_view record) {
    const size_t zero = record.find('\0');
    // Without a zero byte there is no telling where the name ends, so nothing is left to run.
    return zero == record.npos ? std::string_view() : record.substr(zero + 1);
}

} // namespace

bool odIsCjkCharacter(char32_t character) {
    // Both ends belong to a range. The ideographic comma and full stop, 0x3001 and 0x3002, fall
    // outside, as do Hangul syllables.
    static constexpr std::pair<char32_t, char32_t> kRanges[] = {{0x4E00, 0x9FFF}, {0x3000, 0x3000}, {0x3003, 0x30FF},
                                                                {0xF900, 0xFAFF}, {0xFF10, 0xFF19}, {0xFF20, 0xFF3A},
                                                                {0xFF40, 0xFF5A}};
    return std::any_of(std::begin(kRanges), std::end(kRanges),
                       [&](const auto& range) { return character >= range.first && character <= range.second; });
}

std::unique_ptr<OdShxFont> OdShxFont::load(const QByteArray& data) {
    std::unique_ptr<OdShxFont> font(new OdShxFont(data));
    // Looks at the font's own data and not at the parameter, because the records keep pointing
    // there after this call.
    const std::string_view all(font->m_data.constData(), size_t(font->m_data.size()));
    const size_t signatureEnd = all.substr(0, kLongestSignature).find('\x1a');
    if (signatureEnd == all.npos)
        return nullptr;

    const auto says = [&](const char* word) { return all.substr(0, signatureEnd).find(word) != all.npos; };
    const std::string_view body = all.substr(signatureEnd + 1);
    if (says("-86 shapes"))
        font->readShapes(body);
    else if (says("-86 unifont"))
        font->readUnifont(body);
    else if (says("-86 bigfont"))
        font->readBigFont(body);
    // Also the way out for a signature of no known kind.
    if (font->m_records.empty())
        return nullptr;

    // Stable, so that of several records with the same code the first in the data is the one that
    // record() finds.
    std::stable_sort(font->m_records.begin(), font->m_records.end(),
                     [](const Record& a, const Record& b) { return a.code < b.code; });
    // Atomics can't be moved, so the slots are made in their final number, after sorting and with
    // one for each record.
    font->m_glyphs = std::vector<std::atomic<const OdGlyph*>>(font->m_records.size());
    font->readDescription();
    if (font->m_kind == Kind::BigFont)
        font->guessCodePage();
    return font;
}

OdShxFont::~OdShxFont() {
    // Slots of glyphs that were never asked for are null, which delete ignores.
    for (const auto& glyph : m_glyphs)
        delete glyph.load();
}

void OdShxFont::readShapes(std::string_view body) {
    ByteReader in(body);
    in.take(4); // Lowest and highest number.
    // The table has four bytes for each shape, its code and its length. The shapes follow in the
    // same order, so `in` moves along with `index`.
    ByteReader index(in.take(4 * size_t(in.read<uint16_t>())));
    while (!index.atEnd() && in.good()) {
        const auto code = index.read<uint16_t>();
        const std::string_view bytes = in.take(index.read<uint16_t>());
        // If the data ends early, the records before the break are kept.
        if (in.good())
            m_records.push_back({code, bytes});
    }
}

void OdShxFont::readUnifont(std::string_view body) {
    m_kind = Kind::Unicode;
    ByteReader in(body);
    const auto count = in.read<uint32_t>();
    for (uint32_t i = 0; i < count && in.good(); ++i) {
        // The first record is the description and has no code of its own, only a length.
        const uint16_t code = i == 0 ? kDescription : in.read<uint16_t>();
        const std::string_view bytes = in.take(in.read<uint16_t>());
        if (in.good())
            m_records.push_back({code, bytes});
    }
}

void OdShxFont::readBigFont(std::string_view body) {
    m_kind = Kind::BigFont;
    ByteReader in(body);
    in.take(2); // The size of a place in the table.
    const auto places = in.read<uint16_t>();
    in.take(4 * size_t(in.read<uint16_t>())); // Ranges of lead bytes.
    for (int i = 0; i < places && in.good(); ++i) {
        const auto code = in.read<uint16_t>();
        const size_t length = in.read<uint16_t>();
        const size_t offset = in.read<uint32_t>();
        // Offsets count from the beginning of the data and not from `body`. Unused places have a
        // length of 0.
        if (in.good() && length > 0 && offset + length <= size_t(m_data.size()))
            m_records.push_back({code, {m_data.constData() + offset, length}});
    }
}

void OdShxFont::readDescription() {
    const Record* description = record(kDescription);
    if (!description)
        return;
    const std::string_view values = behindName(description->bytes);
    ByteReader in(values);
    m_above = in.read<uint8_t>();
    m_below = in.read<uint8_t>();
    in.take(1); // Whether it can be written vertically.
    // Shorter descriptions have no cell width in them.
    if (m_kind == Kind::BigFont && values.size() >= 5)
        m_cellWidth = in.read<uint8_t>();
    // The height must not stay 0, as borrow() and the scaling of parts in a box divide by it.
    if (m_above == 0) { // A widespread Chinese font says so, and is made for 8.
        m_above = 8;
        m_below = 0;
    }
}

// Judges by which lead and trail bytes the two-byte codes use. The order of the tests matters,
// since the later ones rely on the earlier ones having failed.
void OdShxFont::guessCodePage() {
    size_t count = 0, highTrails = 0, middleTrails = 0, middleLeads = 0;
    int lowestLead = 255, highestLead = 0;
    for (const Record& record : m_records) {
        const int lead = record.code >> 8, trail = record.code & 255;
        if (lead == 0)
            continue;
        ++count;
        highTrails += trail >= 0xA1;
        middleTrails += trail >= 0x80 && trail <= 0xA0;
        middleLeads += lead >= 0xA1 && lead <= 0xDF;
        lowestLead = std::min(lowestLead, lead);
        highestLead = std::max(highestLead, lead);
    }
    // Also true if there are no two-byte codes at all.
    if (highestLead < 0x80)
        m_codePage = CP_ASCII;
    else if (highTrails * 100 >= count * 98)
        m_codePage = highestLead <= 0xC8 ? CP_ANSI_949 : CP_ANSI_936;
    else if (lowestLead < 0xA0 && middleLeads == 0)
        m_codePage = CP_ANSI_932;
    else
        m_codePage = middleTrails * 10 > count ? CP_ANSI_936 : CP_ANSI_950;
}

const OdShxFont::Record* OdShxFont::record(uint16_t code) const {
    // Needs the records sorted. The result points into them, which lets glyph() work out the index
    // of the slot.
    const auto found = std::lower_bound(m_records.begin(), m_records.end(), code,
                                        [](const Record& record, uint16_t wanted) { return record.code < wanted; });
    return found != m_records.end() && found->code == code ? &*found : nullptr;
}

std::string_view OdShxFont::instructions(uint16_t code) const {
    const Record* found = code == kDescription ? nullptr : record(code);
    return found ? behindName(found->bytes) : std::string_view();
}

const OdGlyph* OdShxFont::glyph(uint16_t code) const {
    // The font's own shapes go before installed ones.
    const Record* found = code == kDescription ? nullptr : record(code);
    if (!found) {
        const auto installed = m_installed.find(code);
        return installed == m_installed.end() ? nullptr : &installed->second;
    }
    std::atomic<const OdGlyph*>& slot = m_glyphs[size_t(found - m_records.data())];
    // Acquiring makes sure that a glyph drawn by another thread is seen complete.
    const OdGlyph* known = slot.load(std::memory_order_acquire);
    if (known)
        return known;
    auto made = std::make_unique<OdGlyph>(drawShape(*this, code));
    // Two threads may draw the same glyph at once. The first to store it wins; for the other, the
    // failed exchange puts the winner's pointer into `known`, and its own copy is deleted.
    return slot.compare_exchange_strong(known, made.get()) ? made.release() : known;
}

// In ascending order, without installed glyphs.
std::vector<uint16_t> OdShxFont::codes() const {
    std::vector<uint16_t> result;
    for (const Record& record : m_records)
        if (record.code != kDescription)
            result.push_back(record.code);
    return result;
}

QString OdShxFont::shapeName(uint16_t code) const {
    // Unlike glyph(), this accepts code 0, which gives the name in the description.
    const Record* found = record(code);
    const std::string_view name = found ? nameIn(found->bytes) : std::string_view();
    return QString::fromLatin1(name.data(), int(name.size()));
}

uint16_t OdShxFont::shapeNumber(const QString& name) const {
    for (const Record& record : m_records) {
        const std::string_view own = nameIn(record.bytes);
        // Shapes without a name are passed over, so an empty name finds nothing.
        if (!own.empty() && name.compare(QLatin1String(own.data(), int(own.size())), Qt::CaseInsensitive) == 0)
            return record.code;
    }
    return 0;
}

OdScaledGlyph OdShxFont::borrow(const OdShxFont* font, uint16_t code) const {
    // Asks the other font for its own glyph only and not for what that one could borrow, so fonts
    // linked to each other can't go round in circles. With heights of 16 here and 8 there, the
    // glyph is doubled.
    return font ? OdScaledGlyph{font->glyph(code), m_above / font->m_above} : OdScaledGlyph{};
}

// From the most to the least specific: own glyph, mapped code, symbols, CJK font and at last the
// fallback font, first by code and then by Unicode.
OdScaledGlyph OdShxFont::character(uint16_t code, char16_t unicode) const {
    if (const OdGlyph* own = glyph(code))
        return {own};
    if (const auto mapped = mappedCodes.find(code); mapped != mappedCodes.end())
        if (const OdScaledGlyph found = borrow(mappedFont, mapped->second))
            return found;
    if (symbolFont && code >= 130 && code <= 159) {
        code = code == 153 ? 132 : code;
        if (const OdScaledGlyph found = borrow(symbolFont, code))
            return found;
    }
    if (odIsCjkCharacter(unicode))
        if (const OdScaledGlyph found = borrow(cjkFont, unicode))
            return found;
    const OdScaledGlyph found = borrow(fallbackFont, code);
    return found ? found : borrow(fallbackFont, unicode);
}

bool OdShxFont::hasCharacter(uint16_t code) const {
    // Goes by the code alone, so mapped codes and the CJK font don't count here.
    return glyph(code) || borrow(symbolFont, code) || borrow(fallbackFont, code);
}

void OdShxFont::install(uint16_t code, const OdGlyph& glyph) {
    // The first glyph installed for a code stays; later ones are ignored.
    m_installed.emplace(code, glyph);
}
