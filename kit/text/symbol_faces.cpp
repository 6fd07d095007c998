#include "kit/text/symbol_faces.h"

#include <string_view>

namespace {

// From the blank on, and from the hard blank on. Where the built-in fonts lack a sign, a near one is named.
constexpr std::u16string_view kSymbol = u"  ∀ ∃  ∋                     "
                                        u"   ≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ ∴ ⊥ "
                                        u"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ   ∼ ";
constexpr std::u16string_view kUpperSymbol = u"€ϒ′≤⁄∞f    ↔←↑→↓°±″≥×∝∂•÷≠≡≈…|-↵"
                                             u"ℵℑℜ  ⊕∅∩∪⊃⊃ ⊂⊂∈ ∠∇®©™∏√·¬∧∨↔←↑→↓"
                                             u"◇〈®©™∑((([[[{{{| 〉∫∫∫∫)))]]]}}} ";
constexpr std::pair<uint8_t, char16_t> kDingbats[] = {
    {'E', u'←'},  {'F', u'→'},  {'G', u'↑'},  {'H', u'↓'},  {'l', u'●'},  {'m', u'○'},  {'n', u'■'},
    {'o', u'□'},  {'p', u'□'},  {'q', u'□'},  {'r', u'□'},  {'s', u'◆'},  {'t', u'◆'},  {'u', u'◆'},
    {'v', u'◆'},  {'w', u'◆'},  {0x9E, u'·'}, {0x9F, u'•'}, {0xA1, u'○'}, {0xA7, u'■'}, {0xA8, u'□'},
    {0xAB, u'★'}, {0xD8, u'>'}, {0xDF, u'←'}, {0xE0, u'→'}, {0xE1, u'↑'}, {0xE2, u'↓'}, {0xE8, u'→'},
    {0xF0, u'→'}, {0xFB, u'×'}, {0xFC, u'√'}, {0xFD, u'×'}, {0xFE, u'√'}};

constexpr bool isLetter(uint8_t code) {
    return (code >= 'A' && code <= 'Z') || (code >= 'a' && code <= 'z');
}

} // namespace

SymbolFace symbolFaceOf(const QString& stem, bool trueType) {
    if (!trueType)
        return stem == "greeks" || stem == "greekc" ? SymbolFace::Greek : SymbolFace::None;
    if (stem == "symbol" || stem.startsWith("symbol "))
        return SymbolFace::Symbol;
    return stem.startsWith("wingdings") || stem == "wingding" ? SymbolFace::Dingbats : SymbolFace::None;
}

char16_t odSymbolAt(SymbolFace face, uint8_t code) {
    if (face == SymbolFace::Dingbats) {
        for (const auto& [known, character] : kDingbats)
            if (known == code)
                return character;
        return 0;
    }
    if (face == SymbolFace::None || (face == SymbolFace::Greek && !isLetter(code)))
        return 0;
    const std::u16string_view half = code < 0x80 ? kSymbol : kUpperSymbol;
    const size_t index = size_t(code) - (code < 0x80 ? 0x20 : 0xA0);
    return index < half.size() && half[index] != ' ' ? half[index] : 0;
}

char16_t odFromPrivateArea(SymbolFace face, char16_t character) {
    constexpr char16_t kGostDiameter = 0xE712, kSymbols = 0xF000;
    if (character == kGostDiameter)
        return u'∅';
    // Word processors keep the codes of their bullets when a text gets another face.
    if (character < kSymbols || character > kSymbols + 0xFF)
        return 0;
    const char16_t sign = odSymbolAt(face == SymbolFace::None ? SymbolFace::Symbol : face, uint8_t(character));
    return sign ? sign : uint8_t(character);
}
