/*
 * Prepares text for a worksheet cell: it drops what can't be stored, cuts the length and then
 * escapes the rest as XML.
 */
#include "core/spreadsheet/cell_text.h"

#include <QRegularExpression>

QString storableText(const QString& text) {
    constexpr int kLongest = 32767;
    QString stored;
    stored.reserve(std::min(text.size(), kLongest));
    for (int i = 0; i < text.size() && stored.size() < kLongest; ++i) {
        const QChar sign = text[i];
        const bool isPair = sign.isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate();
        // Both halves of a pair are kept or dropped together, so a pair is skipped when a single
        // place is left.
        if (isPair && stored.size() + 1 < kLongest)
            stored.append(text.constData() + i, 2);
        else if (!sign.isSurrogate() && sign < QChar(0xFFFE))
            stored.append(sign);
        i += isPair;
    }
    return stored;
}

QByteArray cellTextXml(const QString& text) {
    // What looks like an escaped character, but isn't meant as one, is escaped in turn.
    static const QRegularExpression kLookalike("_(?=x[0-9A-Fa-f]{4}_)");
    // "_x0041_" becomes "_x005F_x0041_", so it reads back as typed, while a real carriage return
    // becomes "_x000D_". Lookalikes are replaced before the loop adds codes of its own.
    QString escaped;
    for (const QChar sign : storableText(text).replace(kLookalike, "_x005F_").toHtmlEscaped()) {
        if (sign >= ' ' || sign == '\n' || sign == '\t')
            escaped += sign;
        else
            escaped += QString("_x%1_").arg(sign.unicode(), 4, 16, QChar('0')).toUpper().replace('X', 'x');
    }
    return escaped.toUtf8();
}
