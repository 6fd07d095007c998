#include "kit/dxf/groups/encoding.h"

#include <QtEndian>

#include <algorithm>

namespace dxf {
namespace {

constexpr char16_t kCaretOffset = '@';

bool needsCaret(QChar letter) {
    return letter < ' ' || letter == '^';
}

/// What begins with the first character beyond ASCII. Most files have few, so whole words are passed over.
std::string_view fromBeyondAscii(std::string_view bytes) {
    while (bytes.size() >= sizeof(quint64) && !(qFromUnaligned<quint64>(bytes.data()) & 0x8080808080808080))
        bytes.remove_prefix(sizeof(quint64));
    while (!bytes.empty() && uint8_t(bytes[0]) < 128)
        bytes.remove_prefix(1);
    return bytes;
}

/// The bytes of the UTF-8 character at the start of `bytes`; 0 if it is none.
size_t utf8Length(std::string_view bytes) {
    const uint8_t lead = uint8_t(bytes[0]);
    const size_t length = lead < 0xC2 || lead > 0xF4 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    const auto isTrail = [](char byte) { return (uint8_t(byte) & 0xC0) == 0x80; };
    const std::string_view trail = bytes.substr(1, length - 1);
    return trail.size() + 1 == length && std::all_of(trail.begin(), trail.end(), isTrail) ? length : 0;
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

bool isUtf8(std::string_view file, OdCodePageId codePage) {
    size_t longest = 0;
    for (file = fromBeyondAscii(file); !file.empty(); file = fromBeyondAscii(file)) {
        const size_t length = utf8Length(file);
        if (length == 0)
            return false;
        longest = std::max(longest, length);
        file.remove_prefix(length);
    }
    // Two bytes may as well be one East Asian character.
    return longest > (odIsDoubleByte(codePage) ? 2 : 1);
}

} // namespace dxf
