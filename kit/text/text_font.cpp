#include "kit/text/text_font.h"

#include "kit/base/file_search.h"
#include "kit/text/font_substitution_table.h"
#include "kit/text/font_table.h"
#include "kit/text/stand_in_widths_p.h"

namespace {

constexpr double kItalicLean = 0.268; // 15 degrees.

QString stemOf(const QString& name) {
    const QString bare = odBareFileName(name).trimmed().toLower();
    return bare.section('.', 0, 0).remove('@');
}

bool namesTrueType(const OdFontNames& names) {
    const QString suffix = names.font.right(4).toLower();
    return names.isTypeface || suffix == ".ttf" || suffix == ".ttc" || suffix == ".otf";
}

bool isBuiltIn(const OdShxFont* font) {
    const auto& builtIn = OdFontTable::instance().lastResorts();
    return std::find(builtIn.begin(), builtIn.end(), font) != builtIn.end();
}

/// The font of that very name: where the finder says, else among the built-in ones.
const OdShxFont* findNamed(const OdString& name, const OdFontFinder& finder) {
    OdFontTable& table = OdFontTable::instance();
    if (name.isEmpty())
        return nullptr;
    if (finder.findFile)
        if (const OdShxFont* font = table.findFont(finder.findFile(name)))
            return font;
    const QString stem = stemOf(name);
    return table.builtInFont((stem.endsWith("gdt") ? "gdt" : stem) + ".shx");
}

const OdShxFont* findSubstitute(const OdString& name, const OdFontFinder& finder) {
    if (finder.substitute)
        if (const OdShxFont* font = findNamed(finder.substitute(name), finder))
            return font;
    WfFontSubstitutionTable rules;
    rules.loadFontSubstitutions();
    return OdFontTable::instance().builtInFont(rules.substituteFont(name, finder.codePage));
}

/// The number of a character in a font from before Unicode.
std::optional<uint16_t> codeInShapes(const OdShxFont& font, char16_t character, OdCodePageId codePage) {
    const size_t sign = std::u16string_view(u"°±∅").find(character);
    if (sign != std::u16string_view::npos)
        return uint16_t((font.glyph(uint16_t(256 + sign)) ? 256 : 127) + sign);
    if (character < 160)
        return character;
    const auto code = odCharToCodePage(character, codePage);
    return code && *code < 256 ? code : std::nullopt;
}

/// Gives a shape another advance. Narrow letters would look wrong if they were stretched much, and are centred.
OdCharacterShape withAdvance(OdCharacterShape shape, float advance) {
    if (!(shape.advance > 0) || advance == shape.advance)
        return shape;
    const float factor = std::min(advance / shape.advance, 1.1f);
    shape.scaleX *= factor;
    shape.offset = (advance - shape.advance * factor) / 2;
    shape.advance = advance;
    return shape;
}

/// The letter that is as wide as this one, or 0.
char16_t baseLetter(char16_t letter, bool trueType) {
    // Unicode doesn't take these apart. For a diameter, TrueType faces show the Danish letter.
    constexpr std::u16string_view kBarred = u"∅ØøŁłĐđ", kBare = u"OOoLlDd";
    if (const size_t place = kBarred.find(letter); trueType && place != kBarred.npos)
        return kBare[place];
    return QChar::decompositionTag(letter) == QChar::Canonical ? QChar::decomposition(letter).at(0).unicode() : 0;
}

/// Signs that are narrower in TrueType faces than in stroke fonts, even against the letters.
bool isNarrowInFaces(char16_t character) {
    return std::u16string_view(u"°±²³¹–×÷≤≥≠≈‘’“”").find(character) != std::u16string_view::npos;
}

/// Japanese drawings are full of katakana at half their width. 0 for other characters.
char16_t fromHalfWidth(char16_t character) {
    if (QChar::decompositionTag(character) != QChar::Narrow)
        return 0;
    constexpr char16_t kVoiced = 0x3099, kHalfVoiced = 0x309A; // No font has these marks by themselves.
    const char16_t usual = QChar::decomposition(character).at(0).unicode();
    return usual == kVoiced ? u'″' : usual == kHalfVoiced ? u'°' : usual;
}

std::mutex& finderMutex() {
    static std::mutex mutex;
    return mutex;
}

} // namespace

bool odLiesInColumns(char32_t character) {
    constexpr std::u32string_view kAlongTheLine = U"〈〉《》「」『』【】〔〕〖〗（）［］｛｝～－";
    return odIsWideCharacter(character) && kAlongTheLine.find(character) == std::u32string_view::npos;
}

const OdTextFont& OdTextFont::find(const OdFontNames& names, const OdFontFinder& finder) {
    using Key = std::tuple<QString, QString, bool, bool, bool, QString, OdCodePageId>;
    static auto& known = *new std::map<Key, OdTextFont>;
    const Key key{names.font,   names.bigFont, names.isTypeface, names.isItalic,
                  names.isBold, finder.scope,  finder.codePage};
    const std::lock_guard lock(finderMutex());
    const auto found = known.find(key);
    return found != known.end() ? found->second : known.emplace(key, OdTextFont(names, finder)).first->second;
}

const OdTextFont& OdTextFont::standard() {
    static const OdTextFont& font = find({}, {});
    return font;
}

const OdShxFont* OdTextFont::findShapes(const OdString& name, const OdFontFinder& finder) {
    static std::map<std::pair<QString, QString>, const OdShxFont*> known;
    const std::lock_guard lock(finderMutex());
    const auto [entry, isNew] = known.try_emplace({name, finder.scope});
    if (isNew)
        entry->second = findNamed(name, finder);
    return entry->second;
}

OdTextFont::OdTextFont(const OdFontNames& names, const OdFontFinder& finder) : m_codePage(finder.codePage) {
    const QString stem = stemOf(names.font);
    const bool trueType = namesTrueType(names) && !stem.endsWith("gdt"); // The tolerance symbols come in both forms.
    m_main = trueType ? nullptr : findNamed(names.font, finder);
    if (!m_main || isBuiltIn(m_main)) {
        m_widths = &standInWidths(stem, trueType);
        m_symbols = symbolFaceOf(stem, trueType);
    }
    if (!m_main)
        m_main = findSubstitute(names.font, finder);
    m_big = findNamed(names.bigFont, finder);
    const bool bigStandsIn = !m_big || isBuiltIn(m_big);
    m_isForColumns = (standsIn() && names.font.startsWith('@')) || (bigStandsIn && names.bigFont.startsWith('@'));
    if (bigStandsIn) {
        // A TrueType text is as high as its capitals, but an East Asian character fills the whole em.
        m_wide.advance = float(standInWideAdvance(trueType ? stem : stemOf(names.bigFont), trueType));
        m_wide.height = trueType ? m_wide.advance : 1;
    }
    if (standsIn() && !trueType)
        m_letterHeight = float(standInLetterHeight(stem));
    if (standsIn() && (names.isItalic || isItalicFont(stem)))
        m_lean = kItalicLean;
    if (trueType)
        m_strokeWidth = standInStrokeWidth(stem, names.isBold || isBoldFont(stem));

    m_isBold = trueType && (names.isBold || isBoldFont(stem));
    for (char character = ' '; character < char(m_ascii.size()); ++character) {
        const OdCharacterShape shape = lookUp(char32_t(character));
        const bool isUsual = standsIn() && !odSymbolAt(m_symbols, uint8_t(character));
        m_ascii[size_t(character)] = isUsual ? fitted(shape, char16_t(character)) : shape;
    }
    std::fill_n(m_ascii.begin(), ' ', m_ascii[' ']);
}

OdCharacterShape OdTextFont::fromFont(const OdShxFont* font, char16_t character) const {
    if (!font)
        return {};
    std::optional<uint16_t> code = character;
    if (font->kind() == OdShxFont::Kind::Shapes)
        code = codeInShapes(*font, character, m_codePage);
    else if (font->kind() == OdShxFont::Kind::BigFont)
        code = odCharToCodePage(character, font->codePage());
    if (!code || (font->kind() == OdShxFont::Kind::BigFont && *code < 256))
        return {};

    const OdScaledGlyph found = font->character(*code, character);
    if (!found)
        return {};
    const auto scale = float(found.scale / font->above());
    const float ownAdvance = found.glyph->advance.x * scale;
    if (!odIsWideCharacter(character))
        return {found.glyph, scale, scale * m_letterHeight, 0, ownAdvance};
    const float advance = m_wide.advance > 0 && ownAdvance > 0 ? m_wide.advance : ownAdvance;
    const float stretch = ownAdvance > 0 ? advance / ownAdvance : 1;
    const bool isLetterInWideCell = character > 0xFF00;
    const float height = isLetterInWideCell ? 1 : m_wide.height;
    return {found.glyph, scale * stretch, scale * height, 0, advance, (1 - height) / 2};
}

OdCharacterShape OdTextFont::lookUp(char32_t character) const {
    if (character > 0xFFFF)
        return m_ascii['?'];
    character = shownFor(char16_t(character));
    const OdCharacterShape shape = find(char16_t(character));
    const bool isForeign = character >= m_ascii.size() && !odIsWideCharacter(character);
    const bool isFitted =
        QChar::isLetter(character) || character == u'∅' || (isTrueType() && isNarrowInFaces(char16_t(character)));
    return standsIn() && isForeign && isFitted ? fitted(shape, char16_t(character)) : shape;
}

char16_t OdTextFont::shownFor(char16_t character) const {
    if (m_symbols == SymbolFace::None)
        return character;
    const auto code = character > 0xFF ? odCharToCodePage(character, m_codePage) : character;
    const char16_t sign = code && *code <= 0xFF ? odSymbolAt(m_symbols, uint8_t(*code)) : 0;
    return sign ? sign : character;
}

OdCharacterShape OdTextFont::fitted(const OdCharacterShape& shape, char16_t character) const {
    constexpr float kRoomBefore = 2 / 21.f; // That the letters of the built-in fonts lack.
    constexpr double kNarrowSign = 0.92;
    const char16_t base = baseLetter(character, isTrueType());
    const double ownAdvance = shape.advance * (isTrueType() && isNarrowInFaces(character) ? kNarrowSign : 1);
    const double advance =
        base ? double(this->shape(base).advance) : m_widths->advance(character, ownAdvance, m_isBold);
    OdCharacterShape result = withAdvance(shape, float(advance));
    if (m_widths->areCentred())
        result.offset += kRoomBefore * result.scaleX / shape.scaleX;
    return result;
}

OdCharacterShape OdTextFont::find(char16_t character) const {
    // A built-in font that stands in for the big font would also answer for the main font's letters.
    const bool bigFirst =
        m_big && (m_big->kind() == OdShxFont::Kind::BigFont ? odIsDoubleByte(m_codePage) && character > 255
                                                            : odIsWideCharacter(character));
    for (const OdShxFont* font : {bigFirst ? m_big : m_main, bigFirst ? m_main : m_big})
        if (const OdCharacterShape shape = fromFont(font, character); shape.glyph)
            return shape;
    if (const char16_t usual = odFromPrivateArea(m_symbols, character))
        return find(usual);
    for (const OdShxFont* font : OdFontTable::instance().lastResorts())
        if (const OdCharacterShape shape = fromFont(font, character); shape.glyph)
            return shape;
    if (const char16_t usual = fromHalfWidth(character)) {
        const OdCharacterShape shape = find(usual);
        return withAdvance(shape, shape.advance / 2);
    }
    // Texts from web pages bring marks for breaks and variants along.
    if (QChar::category(character) == QChar::Other_Format || (character >= 0xFE00 && character <= 0xFE0F))
        return {nullptr, 1, 1, 0, 0};
    return m_ascii[QChar::isSpace(character) ? ' ' : '?'];
}

double OdTextFont::digitHeight() const {
    const OdCharacterShape& digit = m_ascii['0'];
    const bool isSeen = digit.glyph && !digit.glyph->box.isEmpty();
    return isSeen ? digit.glyph->box.top * digit.scaleY : 1;
}

double OdTextFont::descent() const {
    return m_main ? m_main->below() / m_main->above() : 0;
}
