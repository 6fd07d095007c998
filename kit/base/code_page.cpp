/*
 * Converts text between 8-bit code pages or UTF-8 and Unicode. The first use of a page asks iconv
 * for each of its codes and keeps the answers in a Table that all threads share; the way back is a
 * second table, built when something is first encoded. Decoding turns bytes into characters and
 * then resolves the escapes, while encoding writes an escape for each character that the page
 * lacks. ASCII text takes a shortcut past the tables.
 */
#include "kit/base/code_page.h"

#include <QLocale>

#include <array>
#include <mutex>
#include <vector>

#include <iconv.h>

namespace {

// `name` is what files and callers see, `iconvName` what the converter is opened with. Entries
// that leave out the last field are single-byte pages.
struct CodePage {
    const char* name;
    const char* iconvName;
    bool isDoubleByte;
};

// In the order of OdCodePageId. The old East Asian sets are read as the Windows pages that contain them.
constexpr CodePage kCodePages[CP_CNT] = {
    {"UNDEFINED", "CP1252"},     {"ASCII", "CP1252"},         {"ISO8859-1", "ISO-8859-1"},  {"ISO8859-2", "ISO-8859-2"},
    {"ISO8859-3", "ISO-8859-3"}, {"ISO8859-4", "ISO-8859-4"}, {"ISO8859-5", "ISO-8859-5"},  {"ISO8859-6", "ISO-8859-6"},
    {"ISO8859-7", "ISO-8859-7"}, {"ISO8859-8", "ISO-8859-8"}, {"ISO8859-9", "ISO-8859-9"},  {"DOS437", "IBM437"},
    {"DOS850", "IBM850"},        {"DOS852", "IBM852"},        {"DOS855", "IBM855"},         {"DOS857", "IBM857"},
    {"DOS860", "IBM860"},        {"DOS861", "IBM861"},        {"DOS863", "IBM863"},         {"DOS864", "IBM864"},
    {"DOS865", "IBM865"},        {"DOS869", "IBM869"},        {"DOS932", "CP932", true},    {"MAC-ROMAN", "MACINTOSH"},
    {"BIG5", "CP950", true},     {"KSC5601", "CP949", true},  {"JOHAB", "JOHAB", true},     {"DOS866", "IBM866"},
    {"ANSI_1250", "CP1250"},     {"ANSI_1251", "CP1251"},     {"ANSI_1252", "CP1252"},      {"GB2312", "GBK", true},
    {"ANSI_1253", "CP1253"},     {"ANSI_1254", "CP1254"},     {"ANSI_1255", "CP1255"},      {"ANSI_1256", "CP1256"},
    {"ANSI_1257", "CP1257"},     {"ANSI_874", "CP874"},       {"ANSI_932", "CP932", true},  {"ANSI_936", "GBK", true},
    {"ANSI_949", "CP949", true}, {"ANSI_950", "CP950", true}, {"ANSI_1361", "JOHAB", true}, {"ANSI_1200", "CP1252"},
    {"ANSI_1258", "CP1258"}};

/// The code pages of \M+1 to \M+5.
constexpr OdCodePageId kEscapePages[] = {CP_ANSI_932, CP_ANSI_950, CP_ANSI_949, CP_ANSI_1361, CP_ANSI_936};

// The detour through odCodePageFromNumber() keeps the index inside the array: a value out of range
// ends at entry 0, which is read as CP1252.
const CodePage& describe(OdCodePageId id) {
    return kCodePages[odCodePageFromNumber(id)];
}

/// One code page as look-up tables, asked of the C library once. Unlike its converters they have no state, so all
/// threads can share them. Codes below 128 are ASCII in every page; 0 stands for "none".
class Table {
public:
    // The array never moves, so the reference stays valid for the rest of the run. Each page has
    // its own flag, so threads wait only for the page they need.
    static const Table& of(OdCodePageId id) {
        static std::array<Table, CP_CNT> tables;
        Table& table = tables[odCodePageFromNumber(id)];
        std::call_once(table.m_filled, [&] { table.fill(describe(id)); });
        return table;
    }

    // A single-byte table ends at 255, so a two-byte code asked of such a page gives 0 instead of
    // reading past the end.
    char16_t character(unsigned code) const { return code < m_characters.size() ? m_characters[code] : 0; }
    bool isLead(uint8_t byte) const { return m_isLead[byte]; }

    // The inverse has 65536 entries, so it is built only for pages that are written to, not for
    // those that are just read.
    uint16_t code(char16_t character) const {
        std::call_once(m_inverted, [this] { invert(); });
        return m_codes[character];
    }

private:
    // Converts one code, given as a single byte up to 255 and as lead and trail byte above. The
    // result is 0 if iconv refuses the code or needs more than one UTF-16 unit for it.
    static char16_t convert(iconv_t converter, unsigned code) {
        char bytes[] = {char(code >> 8), char(code)};
        size_t inLeft = code > 255 ? 2 : 1;
        char* in = bytes + 2 - inLeft;
        uint8_t unit[2] = {};
        char* out = reinterpret_cast<char*>(unit);
        size_t outLeft = sizeof unit;
        const bool converted = iconv(converter, &in, &inLeft, &out, &outLeft) != size_t(-1);
        // Pages with combining marks hold a letter back until they are flushed.
        if (code < 256)
            iconv(converter, nullptr, nullptr, &out, &outLeft);
        // UTF-16LE puts the low byte first: AC 20 becomes 0x20AC.
        return converted ? char16_t(unit[0] | unit[1] << 8) : 0;
    }

    // Without a converter each byte stands for the character of the same number, as in Latin-1.
    // Otherwise a byte that iconv can't convert alone is tried as a lead byte in a double-byte
    // page. In a single-byte page it becomes a control character below 0xA0 and stays 0 from there
    // on.
    void fill(const CodePage& page) {
        m_characters.resize(page.isDoubleByte ? 0x10000 : 0x100);
        const iconv_t converter = iconv_open("UTF-16LE", page.iconvName);
        const bool isKnown = converter != iconv_t(-1);
        for (unsigned byte = 0; byte < 256; ++byte) {
            m_characters[byte] = byte < 128 || !isKnown ? char16_t(byte) : convert(converter, byte);
            if (byte < 128 || m_characters[byte])
                continue;
            if (page.isDoubleByte)
                fillRow(converter, byte);
            else if (byte < 0xA0)
                m_characters[byte] = char16_t(byte); // a control character, so that the byte survives saving
        }
        if (isKnown)
            iconv_close(converter);
    }

    // Tries the trail bytes 0x31 to 0xFE, so lead byte 0x81 covers the codes 0x8131 to 0x81FE. A
    // byte counts as a lead only if at least one of its pairs gives a character.
    void fillRow(iconv_t converter, unsigned lead) {
        for (unsigned code = lead << 8 | 0x31; code < (lead << 8 | 0xFF); ++code)
            if ((m_characters[code] = convert(converter, code)))
                m_isLead[lead] = true;
    }

    /// Where a page has two codes for a character, the lower one wins.
    void invert() const {
        m_codes.resize(0x10000);
        // Going down lets lower codes overwrite higher ones. Unused codes all land in entry 0,
        // which the last step, code 0, sets back to 0.
        for (size_t code = m_characters.size(); code-- > 0;)
            m_codes[m_characters[code]] = uint16_t(code);
    }

    std::once_flag m_filled;
    std::vector<char16_t> m_characters;
    std::array<bool, 256> m_isLead{};
    // These two are mutable because code() is const and yet fills them on its first call.
    mutable std::once_flag m_inverted;
    mutable std::vector<uint16_t> m_codes;
};

bool isAscii(std::string_view bytes) {
    // The top bit of the union is set as soon as one byte has it. Empty text counts as ASCII.
    unsigned char all = 0;
    for (const char byte : bytes)
        all |= byte;
    return all < 128;
}

/// The four hexadecimal digits at the start of `text`, or 0.
char16_t hexUnit(QStringView text) {
    // Since 0 also means failure, an escape that spells 0000 isn't recognised and stays in the
    // text as written.
    if (text.size() < 4)
        return 0;
    unsigned value = 0;
    for (const QChar digit : text.left(4)) {
        const size_t place = std::u16string_view(u"0123456789ABCDEF").find(digit.toUpper().unicode());
        if (place == std::u16string_view::npos)
            return 0;
        value = value << 4 | unsigned(place);
    }
    return char16_t(value);
}

// `length` is the number of UTF-16 units that the escape takes up in the source text.
struct Escape {
    char16_t character = 0;
    int length = 0;
};

/// The escape at the start of `text`; its character is 0 when there is none.
Escape escapeAt(QStringView text) {
    // Seven units are the length of \U+XXXX. An \M+nXXXX cut down to seven has only three digits
    // left, which hexUnit() turns down.
    if (text.size() < 7 || text[0] != u'\\' || text[2] != u'+')
        return {};
    if (text[1] == u'U' || text[1] == u'u')
        return {hexUnit(text.mid(3)), 7};
    // For a character below '1' the subtraction wraps to a huge number, so the one comparison
    // below rejects both sides of the range.
    const unsigned page = text[3].unicode() - u'1';
    // In \M+182A0 the 1 selects CP_ANSI_932 and 82A0 is the code in it, which gives U+3042.
    if ((text[1] == u'M' || text[1] == u'm') && page < std::size(kEscapePages))
        return {Table::of(kEscapePages[page]).character(hexUnit(text.mid(4))), 8};
    return {};
}

// Each step reads one or two bytes and writes one character, so the text is never longer than the
// input and is cut to length at the end. A lead byte at the very end has no character of its own
// and becomes the replacement character.
QString decodeBytes(std::string_view bytes, const Table& table) {
    QString text(int(bytes.size()), Qt::Uninitialized);
    QChar* out = text.data();
    for (size_t i = 0; i < bytes.size(); ++i) {
        const uint8_t byte = uint8_t(bytes[i]);
        char16_t character = table.character(byte);
        if (table.isLead(byte) && i + 1 < bytes.size()) {
            const uint8_t trail = uint8_t(bytes[i + 1]);
            character = table.character(byte << 8 | trail);
            // A broken pair must not swallow the plain letter behind it.
            if (character || trail >= 128)
                ++i;
        }
        *out++ = character || !byte ? QChar(character) : QChar(QChar::ReplacementCharacter);
    }
    text.truncate(int(out - text.constData()));
    return text;
}

} // namespace

OdString odCodePageName(OdCodePageId codePage) {
    return describe(codePage).name;
}

OdCodePageId odCodePageFromName(const QString& name) {
    // Both sides lose case, hyphens and underscores, so "ansi-1252" finds "ANSI_1252".
    const auto plain = [](QString text) { return text.trimmed().toUpper().remove('_').remove('-'); };
    const QString wanted = plain(name);
    for (int id = 0; id < CP_CNT; ++id)
        if (wanted == plain(kCodePages[id].name))
            return OdCodePageId(id);
    return wanted == "MACINTOSH" ? CP_MACINTOSH : CP_UNDEFINED;
}

OdCodePageId odCodePageOfLocale() {
    static constexpr std::pair<const char*, OdCodePageId> kLanguages[] = {{"zh_TW zh_HK zh_MO", CP_ANSI_950},
                                                                          {"zh", CP_ANSI_936},
                                                                          {"ja", CP_ANSI_932},
                                                                          {"ko", CP_ANSI_949},
                                                                          {"ru uk be bg mk sr kk", CP_ANSI_1251},
                                                                          {"pl cs sk hu sl hr ro sq bs", CP_ANSI_1250},
                                                                          {"el", CP_ANSI_1253},
                                                                          {"tr az", CP_ANSI_1254},
                                                                          {"he", CP_ANSI_1255},
                                                                          {"ar fa ur", CP_ANSI_1256},
                                                                          {"et lv lt", CP_ANSI_1257},
                                                                          {"vi", CP_ANSI_1258},
                                                                          {"th", CP_ANSI_874}};
    // The added underscore makes whole codes match: "zh_TW_" starts with "zh_TW_", but "kok_IN_"
    // doesn't start with "ko_". The first match wins, so the Chinese regions with a page of their
    // own have to stand before plain "zh".
    const QString locale = QLocale::system().name() + '_';
    for (const auto& [languages, codePage] : kLanguages)
        for (const QString& language : QString(languages).split(' '))
            if (locale.startsWith(language + '_'))
                return codePage;
    return CP_ANSI_1252;
}

OdString odDecodeText(std::string_view bytes, OdCodePageId codePage) {
    if (bytes.empty())
        return {};
    // Escapes come second: the trail byte of a pair may be a backslash.
    return odDecodeEscapes(isAscii(bytes) ? QString::fromLatin1(bytes.data(), int(bytes.size()))
                                          : decodeBytes(bytes, Table::of(codePage)));
}

OdString odDecodeUtf8Text(std::string_view bytes, OdCodePageId fallback) {
    if (isAscii(bytes))
        return odDecodeText(bytes, fallback);
    const QString text = QString::fromUtf8(bytes.data(), int(bytes.size()));
    // A replacement character may be part of the text itself. If encoding gives the same bytes
    // again, the text was valid UTF-8; otherwise it is read in the fallback page.
    if (text.contains(QChar::ReplacementCharacter) && std::string_view(text.toUtf8().constData()) != bytes)
        return odDecodeText(bytes, fallback);
    return odDecodeEscapes(text);
}

// Only the source is searched, so a backslash that comes out of an escape can't start another:
// \U+005CU+0041 gives the seven characters \U+0041.
OdString odDecodeEscapes(const QString& text) {
    OdString result;
    // The end of the source text that has been dealt with. An escape moves it to 7 at least, so 0
    // after the loop means that there was none and the text can be returned as it is.
    int copied = 0;
    for (int i = text.indexOf(u'\\'); i >= 0; i = text.indexOf(u'\\', i + 1)) {
        const Escape escape = escapeAt(QStringView(text).mid(i));
        if (!escape.character)
            continue;
        result.append(text.constData() + copied, i - copied).append(QChar(escape.character));
        copied = i + escape.length;
    }
    if (copied == 0)
        return text;
    result.append(text.constData() + copied, text.size() - copied);
    return result;
}

QByteArray odEncodeText(const QString& text, OdCodePageId codePage) {
    QByteArray bytes;
    bytes.reserve(text.size());
    for (int i = 0; i < text.size(); ++i) {
        const char16_t character = text[i].unicode();
        // Characters beyond U+FFFF go unit by unit: U+1F600 is written as \U+D83D\U+DE00, and
        // decoding joins the halves again simply by placing them side by side.
        const std::optional<uint16_t> code = odCharToCodePage(character, codePage);
        // Text that merely looks like an escape has to come back as it is.
        if (!code || (character == u'\\' && escapeAt(QStringView(text).mid(i)).character)) {
            bytes += "\\U+" + QByteArray::number(character, 16).toUpper().rightJustified(4, '0');
            continue;
        }
        // The lead byte goes first, as decodeBytes() expects it.
        if (*code > 255)
            bytes += char(*code >> 8);
        bytes += char(*code);
    }
    return bytes;
}

bool odIsDoubleByte(OdCodePageId codePage) {
    return describe(codePage).isDoubleByte;
}

std::optional<char16_t> odCharFromCodePage(uint16_t code, OdCodePageId codePage) {
    // This also lets code 0 through, which the table couldn't tell from a missing character.
    if (code < 128)
        return char16_t(code);
    const char16_t character = Table::of(codePage).character(code);
    return character ? std::optional(character) : std::nullopt;
}

std::optional<uint16_t> odCharToCodePage(char32_t character, OdCodePageId codePage) {
    if (character < 128)
        return uint16_t(character);
    // The tables hold single UTF-16 units, so anything beyond U+FFFF has no code.
    const uint16_t code = character > 0xFFFF ? 0 : Table::of(codePage).code(char16_t(character));
    return code ? std::optional(code) : std::nullopt;
}
