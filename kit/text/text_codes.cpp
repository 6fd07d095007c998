#include "kit/text/text_codes_p.h"

namespace {

char32_t numberedCharacter(int number, OdCodePageId codePage) {
    if (number >= 127 && number <= 129)
        return U"°±∅"[number - 127];
    if (number < 160 || number > 255 || odIsDoubleByte(codePage))
        return char32_t(number);
    return odCharFromCodePage(uint16_t(number), codePage).value_or(number);
}

bool startsWithDigits(QStringView text, int count) {
    return text.size() >= count &&
           std::all_of(text.begin(), text.begin() + count, [](QChar c) { return c >= u'0' && c <= u'9'; });
}

char32_t toggle(bool& rule) {
    rule = !rule;
    return 0;
}

} // namespace

char32_t takeCharacter(QStringView& text) {
    const bool pair = text.size() > 1 && text[0].isHighSurrogate() && text[1].isLowSurrogate();
    const char32_t character = pair ? QChar::surrogateToUcs4(text[0], text[1]) : text[0].unicode();
    text = text.mid(pair ? 2 : 1);
    return character;
}

char32_t takeCodedCharacter(QStringView& text, OdTextFormat& format) {
    if (text[0] != u'%' || text.size() < 2 || text[1] != u'%')
        return takeCharacter(text);
    text = text.mid(2);
    if (text.isEmpty())
        return 0;
    if (startsWithDigits(text, 3)) {
        const int number = text.left(3).toInt();
        text = text.mid(3);
        return numberedCharacter(number, format.font->codePage());
    }
    const char32_t code = takeCharacter(text);
    switch (QChar::toLower(code)) {
    case 'c': return U'∅';
    case 'd': return U'°';
    case 'p': return U'±';
    case 'u': return toggle(format.underline);
    case 'o': return toggle(format.overline);
    case 'k': return toggle(format.strikeThrough);
    default: return code;
    }
}
