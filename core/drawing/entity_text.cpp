/*
 * Turns the raw strings of a drawing into what a reader sees. entityText() chooses the string by
 * the kind of entity and, for dimensions, may go down into blocks through textOfBlock() and
 * firstTextOf(), which call it again with a greater depth. Each string then runs through the
 * passes of normalizeText(): format codes, group braces, fractions, percent codes. The passes
 * speak to each other through the placeholder characters below, so their order matters and no
 * placeholder may be left at the end.
 */
#include "core/drawing/entity_text.h"

#include "kit/db/accessors/text_entities.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/records/symbols.h"
#include "kit/db/stored_fields.h"
#include "kit/gi/dimension_text.h"

#include <QRegularExpression>

namespace {

// Bounds the recursion through blocks, so that blocks containing each other come to an end.
constexpr unsigned kDeepest = 8;

/// Stand for braces that are text, while those that group are taken out. No text holds these signs.
constexpr QChar kPlainOpeningBrace(0xFDD0), kPlainClosingBrace(0xFDD1);
/// Stands for one that begins with a format code, and so is never text.
constexpr QChar kFormatBrace(0xFDD2);
// Marks the start of a stacked fraction until withFractionsApart() turns it into a space or drops
// it.
constexpr QChar kFractionStart(0xFDD3);

/// Replaces every match by what `replacement` makes of it.
template <class Replacement>
QString replaced(const QString& text, const QRegularExpression& code, const Replacement& replacement) {
    QString result;
    int copied = 0;
    // Matches are sought in the original text, so a replacement is not read again: an escaped
    // backslash followed by "P" stays a backslash and a "P" and makes no line break.
    for (auto matches = code.globalMatch(text); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        result += text.midRef(copied, match.capturedStart() - copied) + replacement(match.captured());
        copied = match.capturedEnd();
    }
    return result + text.midRef(copied);
}

/// An inch and a half is "1 1/2", and not eleven halves.
QString withFractionsApart(const QString& text) {
    if (!text.contains(kFractionStart))
        return text;
    QString result;
    QChar before;
    for (int i = 0; i < text.size(); ++i) {
        if (text[i] != kFractionStart) {
            result += text[i];
            // Opening braces are passed over, since the fraction often stands in a group of its
            // own: in "1{\H0.7x;\S1/2;}" the digit before the fraction is still the 1, and a space
            // is put in.
            before = text[i] == u'{' || text[i] == kFormatBrace ? before : text[i];
        } else if (before.isDigit() && i + 1 < text.size() && text[i + 1].isDigit()) {
            result += u' ';
        }
    }
    return result;
}

/// A fraction, or a power, an index or a tolerance, whose parts "^" divides.
QString readableStack(QString stack) {
    // "1#2" becomes "1/2" with the mark in front; "+0.1^-0.2" becomes "+0.1-0.2" without one.
    const bool isFraction = stack.contains(u'/') || stack.contains(u'#');
    stack.remove(u'^').replace(u'#', u'/');
    return isFraction ? kFractionStart + stack : stack;
}

QString withoutFormatCodes(const QString& text) {
    // The order of the alternatives counts: a character code and the codes with an argument up to
    // ";" must be tried before the last one, which takes a single character. A brace before "\U+"
    // is not a format brace, because that code stands for a character.
    static const QRegularExpression kCode(R"(\{(?=\\[A-TV-Za-z])|\\(?:U\+[0-9A-Fa-f]{4}|[ACFHQTWScfp][^;]*;?|[\s\S]))");
    if (!text.contains(u'\\'))
        return text;
    return replaced(text, kCode, [](const QString& found) -> QString {
        if (found == u'{')
            return kFormatBrace;
        // There is always a second character here, as a lone backslash at the end of the text does
        // not match.
        switch (found[1].unicode()) {
        case u'U': return found.size() > 2 ? QChar(found.midRef(3).toUShort(nullptr, 16)) : QString();
        case u'P': return "\n";
        case u'S': return found.endsWith(u';') ? readableStack(found.mid(2).chopped(1)) : QString();
        case u'~': return " ";
        case u'\\': return "\\";
        case u'{': return kPlainOpeningBrace;
        case u'}': return kPlainClosingBrace;
        default: return {};
        }
    });
}

QString withoutGroupBraces(const QString& text) {
    // Each closing brace goes with the first opening one before it that is left.
    std::vector<int> openings;
    // The number of opening braces already paired. In "{a{b}" the closing brace takes the first
    // opening one, which leaves "a{b".
    size_t closed = 0;
    QString result = text;
    for (int i = 0; i < text.size(); ++i) {
        if (text[i] == u'{' || text[i] == kFormatBrace)
            openings.push_back(i);
        else if (text[i] == u'}' && closed < openings.size())
            result[i] = result[openings[closed++]] = QChar();
    }
    return result.remove(QChar()).remove(kFormatBrace);
}

QString withPercentCodesDecoded(const QString& text) {
    static const QRegularExpression kCode(R"(%%(?:[0-9]{1,3}|[\s\S]))");
    if (!text.contains("%%"))
        return text;
    return replaced(text, kCode, [](const QString& found) -> QString {
        // Letters convert to 0 and go on below, as does "%%0", which is dropped there. "%%65"
        // gives "A".
        if (const int number = found.midRef(2).toInt(); number > 0)
            return QChar(number);
        const QChar letter = found[2].toLower();
        if (const int sign = QStringLiteral("cdp").indexOf(letter); sign >= 0)
            return QStringLiteral("ø°±").at(sign);
        // The codes that switch a style leave nothing; of the others the character itself remains,
        // so "%%%" is "%".
        return QStringLiteral("kouv0").contains(letter) ? QString() : found.mid(2);
    });
}

QString firstTextOf(const OdDbObjectIdArray& entities, unsigned depth) {
    for (const OdDbObjectId id : entities) {
        const OdDbEntityPtr entity = id.open<OdDbEntity>();
        if (QString text = entity ? entityText(*entity, depth) : QString(); !text.isEmpty())
            return text;
    }
    return {};
}

/// References show what a constant attribute says. Its name is seen where the definition lies in a space itself.
bool showsName(const AttributeDefinitionData& definition) {
    const auto* block = definition.owner.data<BlockRecordData>();
    return !(definition.flags & TaggedTextData::Constant) || !block || !block->layout.isNull();
}

QString textOfBlock(OdDbObjectId block, unsigned depth) {
    const auto* record = block.data<BlockRecordData>();
    return record && depth <= kDeepest ? firstTextOf(record->entities, depth + 1) : QString();
}

} // namespace

// Percent codes come after all passes that look at braces and backslashes, because "%%123" yields
// a brace and "%%92" a backslash, which are text and must not be read as formatting. Escaped
// braces return only once the grouping ones are gone. Without `extraCleanup` a format brace is put
// back as it stood.
QString normalizeText(const QString& text, bool extraCleanup) {
    QString result = withoutFormatCodes(text);
    if (extraCleanup)
        result = withoutGroupBraces(result);
    result = withFractionsApart(result);
    result.replace(kPlainOpeningBrace, u'{').replace(kPlainClosingBrace, u'}').replace(kFormatBrace, u'{');
    result = withPercentCodesDecoded(result);
    // The signs for grades of reinforcing steel have no characters of their own.
    return result.replace(QChar(0x84), "%%132").replace(QChar(0x99), "%%132").replace(QChar(0xE533), "%%133");
}

QString entityText(const OdDbEntity& entity, unsigned depth) {
    const EntityData& data = entity.data();
    // Has to come before the test for OdDbText, since an attribute definition is a text, too, and
    // would show its value instead of its tag.
    if (const auto* definition = data.as<AttributeDefinitionData>(); definition && showsName(*definition))
        return normalizeText(definition->tag, false);
    if (const auto* text = odCast<const OdDbText>(&entity))
        return normalizeText(text->textString(), false);
    if (const auto* text = odCast<const OdDbArcAlignedText>(&entity))
        return normalizeText(text->textString(), true);
    const auto* dimension = data.as<DimensionData>();
    // Without a picture block the text is put together from the measurement and the scaled
    // variables of the style.
    if (dimension && !dimension->block.data<BlockRecordData>())
        return normalizeText(dimensionText(*dimension, scaledDimVars(*dimension, dimension->style)), true);
    // An override without "<>" is complete in itself, so the picture need not be searched.
    if (dimension && !dimension->text.isEmpty() && !dimension->text.contains("<>"))
        return normalizeText(dimension->text, true);
    if (dimension) { // Its picture has the measured value, which "<>" stands for.
        const QString shown = textOfBlock(dimension->block, depth);
        return shown.isEmpty() ? normalizeText(dimension->text, true) : shown;
    }
    if (const auto* paragraph = data.as<MTextData>())
        return normalizeText(paragraph->text, true);
    if (const auto* leader = data.as<MLeaderData>())
        return normalizeText(labelTextOf(*leader), true);
    const auto* reference = data.as<BlockReferenceData>();
    // Depth 0 is the entity asked for, whose contents are not looked into. A dimension hands its
    // block's entities a depth of 1, and references among them pass. The upper bound is needed
    // here, too, because the attributes below are searched without textOfBlock().
    if (!reference || depth == 0 || depth > kDeepest)
        return {};
    const QString inside = textOfBlock(reference->block, depth);
    return inside.isEmpty() ? firstTextOf(reference->attributes, depth + 1) : inside;
}
