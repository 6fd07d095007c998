#include "kit/dxf/groups/encoding.h"

#include <algorithm>

namespace dxf {
namespace {

constexpr char16_t kCaretOffset = '@';

bool needsCaret(QChar letter) {
    return letter < ' ' || letter == '^';
}

} // namespace

QString withCarets(const QString& text) {
    if (std::none_of(text.begin(), text.end(), needsCaret))
        return text;
    QString result;
    for (const QChar letter : text) {
        if (needsCaret(letter))
            result.append('^').append(letter == '^' ? QChar(' ') : QChar(letter.unicode() + kCaretOffset));
        else
            result.append(letter);
    }
    return result;
}

QString withoutCarets(QString text) {
    if (!text.contains('^'))
        return text;
    QString result;
    for (int i = 0; i < text.size(); ++i) {
        const QChar next = text.at(i) == '^' && i + 1 < text.size() ? text.at(i + 1) : QChar();
        const bool isControl = next >= '@' && next <= '_';
        result += isControl ? QChar(next.unicode() - kCaretOffset) : text.at(i);
        i += isControl || next == ' ';
    }
    return result;
}

// Carets come last: their byte may be the second half of an East Asian character.
OdString TextCoding::decode(std::string_view bytes) const {
    return withoutCarets(utf8 ? odDecodeUtf8Text(bytes, codePage) : odDecodeText(bytes, codePage));
}

QByteArray TextCoding::encode(const QString& text) const {
    return utf8 ? withCarets(text).toUtf8() : odEncodeText(withCarets(text), codePage);
}

QByteArray mirrorBodyText(QByteArray line) {
    for (char& letter : line)
        if (letter > ' ' && letter <= '~')
            letter = char(0x9F - letter);
    return line;
}

} // namespace dxf
