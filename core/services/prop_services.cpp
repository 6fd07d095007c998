/*
 * Turns properties into the XML elements that make up a description, one self-closing element to a
 * line. Attribute values are scanned first, and those with a character that may matter to XML have
 * forbidden characters replaced and the rest escaped.
 */
#include "core/services/prop_services.h"

#include "core/services/text_helpers.h"

namespace {

/// One such character would make the whole description unreadable.
bool isForbiddenInXml(QChar character) {
    return character == QChar(0xfffe) || character == QChar(0xffff) ||
           (character < u' ' && character != u'\t' && character != u'\n' && character != u'\r');
}

/// Letters, digits and what else needs no look at the rest.
bool isPlain(QChar character) {
    return character > u'>' ? character < QChar(0xfffe) : character > u'\'' && character < u'<';
}

void appendAttribute(QString& line, const char* name, QString value) {
    if (!std::all_of(value.cbegin(), value.cend(), isPlain)) {
        std::replace_if(value.begin(), value.end(), isForbiddenInXml, QChar(QChar::ReplacementCharacter));
        value = escapeXml(value);
    }
    line += QLatin1Char(' ') + QLatin1String(name) + QLatin1String("=\"") + value + QLatin1Char('"');
}

} // namespace

QString propertyLine(const QString& path, const QString& name, const char* type, PropertyAttributes attributes) {
    QString line = QStringLiteral("<Property");
    appendAttribute(line, "Path", path);
    appendAttribute(line, "Name", name);
    appendAttribute(line, "Type", type);
    // A text that is empty but not null is still written, as an attribute with an empty value.
    for (const auto& [attribute, value] : attributes)
        if (!value.isNull())
            appendAttribute(line, attribute, value);
    return line + QLatin1String(" />\n");
}

QString propertyText(bool value) {
    return value ? QStringLiteral("true") : QStringLiteral("false");
}
