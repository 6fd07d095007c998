/*
 * Turns text with formatting codes into paragraphs of items, where an item holds a character or a
 * fraction and an index into a shared list of styles. The parser eats the text from the front:
 * each step takes one character or one whole code, and a code changes the current style, the
 * current paragraph or both lists of results. A style is stored only when an item needs it.
 * Opening braces save the character style and closing ones bring it back, while paragraph settings
 * pass from one paragraph to the next. The same steps also serve to find out which codes are still
 * in force at the end of a text.
 */
#include "kit/text/paragraph_parser_p.h"

#include "kit/base/numbers.h"
#include "kit/text/text_codes_p.h"

#include <QtMath>

#include <numeric>

namespace {

constexpr char32_t kHardBlank = 0xA0;

/// Takes the number at the start of a text off it.
std::optional<double> takeNumber(QStringView& text) {
    const auto isPart = [](QChar c) { return c.isDigit() || c == u'.' || c == u'-' || c == u'+' || c == u'e'; };
    // The number ends at the first character that can't be part of one, so "2.5x;" gives 2.5 and
    // leaves "x;".
    const auto length = std::find_if_not(text.begin(), text.end(), isPart) - text.begin();
    const auto number = odParseDouble(text.left(length));
    // A failed attempt leaves the text as it was, so that the caller can read the same place as a
    // letter or fall back on a default.
    if (number)
        text = text.mid(length);
    return number;
}

char takeLetter(QStringView& text) {
    return text.isEmpty() ? '\0' : char(takeCharacter(text));
}

// The letters stand in the order of the enumerators after ByAttachment: 'r' is at index 2 and
// gives 3, Right. The two must be changed together.
ParagraphStyle::Alignment alignmentOf(char letter) {
    const size_t index = std::string_view("lcrjd").find(letter);
    return index == std::string_view::npos ? ParagraphStyle::ByAttachment : ParagraphStyle::Alignment(index + 1);
}

/// Lengths in `unit`s.
void readTabStops(QStringView& text, ParagraphStyle& style, double unit) {
    // A new list replaces the stops taken over from the paragraph before.
    style.tabStops.clear();
    auto alignment = ParagraphStyle::Left;
    // Uses up the rest of the argument, so tab stops have to come last in it. A letter holds for
    // the next number only: "4,c8" gives a left stop at 4 and a centred one at 8, and the comma is
    // dropped like other unknown letters.
    while (!text.isEmpty()) {
        if (const auto position = takeNumber(text))
            style.tabStops.push_back({*position * unit, std::exchange(alignment, ParagraphStyle::Left)});
        else if (const char letter = takeLetter(text); letter == 'c' || letter == 'r')
            alignment = alignmentOf(letter);
    }
}

/// `unit` holds for indents and tab stops.
void readParagraphStyle(QStringView text, ParagraphStyle& style, double unit) {
    // Settings that aren't mentioned keep their values. Commas and unknown letters match no case
    // and are passed over one at a time.
    while (!text.isEmpty()) {
        switch (takeLetter(text)) {
        case 'i': style.firstIndent = takeNumber(text).value_or(0) * unit; break;
        case 'l': style.leftIndent = takeNumber(text).value_or(0) * unit; break;
        case 'r': style.rightIndent = takeNumber(text).value_or(0) * unit; break;
        // Not multiplied by `unit`, unlike the indents: the number is taken as text heights
        // already.
        case 'b': style.spaceBefore = takeNumber(text).value_or(0); break;
        case 'a': style.spaceAfter = takeNumber(text).value_or(0); break;
        case 'q': style.alignment = alignmentOf(takeLetter(text)); break;
        case 't': readTabStops(text, style, unit); break;
        case 's':
            // The kind comes before the number: "sm1.5" is 'm' with 1.5, and "s*" is '*' with 1.
            style.spacingKind = takeLetter(text);
            style.spacing = takeNumber(text).value_or(1);
            break;
        }
    }
}

class Parser {
public:
    // Indents are divided by the text height: at a height of 2.5, an indent of 5 is kept as 2.
    Parser(QStringView contents, const OdTextFormat& format, const OdFontFinder& finder)
        : m_contents(contents), m_rest(contents), m_finder(finder),
          m_unit(format.height > 0 ? 1 / format.height : 1), m_style{format} {
        // One paragraph has to exist from the start, because paragraph() takes the last one
        // without checking.
        m_text.paragraphs.emplace_back().items.reserve(size_t(contents.size()));
    }

    FormattedText parse() {
        while (!m_rest.isEmpty())
            readNext();
        // No code ends the last paragraph, so its height is set here instead of in endParagraph().
        paragraph().heightAtEnd = m_style.height;
        return std::move(m_text);
    }

    // Runs the parser and keeps the source of the steps that changed something without adding an
    // item or a paragraph. `inBraces` has one string for each open level, after one for what is
    // outside; a closing brace drops its string with the codes in it. For "\pi2;{\H3;a\L" the
    // result is "\pi2;{\H3;\L".
    QString lastingCodes() {
        QString ofParagraph;
        std::vector<QString> inBraces(1);
        while (!m_rest.isEmpty()) {
            const QStringView before = m_rest;
            const size_t paragraphs = m_text.paragraphs.size(), items = paragraph().items.size();
            readNext();
            if (m_outerStyles.size() + 1 > inBraces.size())
                inBraces.push_back("{");
            else if (m_outerStyles.size() + 1 < inBraces.size())
                inBraces.pop_back();
            else if (m_text.paragraphs.size() == paragraphs && paragraph().items.size() == items &&
                     QStringView(u"\\%").contains(before.front()))
                (before.startsWith(u"\\p") ? ofParagraph : inBraces.back()) +=
                    before.left(before.size() - m_rest.size());
        }
        return std::accumulate(inBraces.begin(), inBraces.end(), ofParagraph);
    }

private:
    Paragraph& paragraph() { return m_text.paragraphs.back(); }
    size_t place() const { return size_t(m_contents.size() - m_rest.size()); }

    void readNext() {
        // Noted before anything is taken, so that an item made by a code points at the code's
        // beginning.
        m_itemPlace = place();
        if (m_rest.startsWith(u"%%")) {
            // The code may change the style, and add() must see the flag if there is a character
            // too.
            m_styleChanged = true;
            if (const char32_t character = takeCodedCharacter(m_rest, m_style))
                add(character);
            return;
        }
        switch (const char32_t character = takeCharacter(m_rest)) {
        case '\\': return readCode();
        case '{': return m_outerStyles.push_back(m_style);
        case '}': return closeBrace();
        case '\n': return endParagraph(false);
        // Dropped, so that "\r\n" ends one paragraph and not two.
        case '\r':
        case '\0': return;
        default: return add(character);
        }
    }

    // Several codes in a row lead to one stored style, as it is only added here. The flag is true
    // at first, so the list isn't empty when its last index is taken.
    void add(char32_t character, size_t fraction = 0) {
        if (std::exchange(m_styleChanged, false))
            m_text.styles.push_back(m_style);
        paragraph().items.push_back(
            {character, uint32_t(m_text.styles.size() - 1), uint32_t(fraction), uint32_t(m_itemPlace)});
    }

    void closeBrace() {
        // A closing brace without an opening one is ignored and not shown.
        if (m_outerStyles.empty())
            return;
        m_style = m_outerStyles.back();
        m_outerStyles.pop_back();
        m_styleChanged = true;
    }

    void endParagraph(bool endsColumn) {
        paragraph().heightAtEnd = m_style.height;
        // The new paragraph takes over the settings of the one before, and its place is behind the
        // code that ended it.
        m_text.paragraphs.push_back({{}, paragraph().style, 0, endsColumn, false, place()});
    }

    void readCode() {
        if (m_rest.isEmpty())
            return add('\\');
        switch (const char32_t code = takeCharacter(m_rest)) {
        case 'P': return endParagraph(false);
        case 'X':
            endParagraph(false);
            paragraph().isBelowLine = true;
            return;
        case 'N': return endParagraph(true);
        case '~': return add(kHardBlank);
        case '\0': return;
        case '\\':
        case '{':
        case '}': return add(code);
        case 'S': return readFraction();
        case 'p': return readParagraph();
        default:
            if (readStyleCode(code)) {
                m_styleChanged = true;
            } else {
                // An unknown code is shown as it was written. Both items get the place of the
                // backslash.
                add('\\');
                add(code);
            }
        }
    }

    bool readStyleCode(char32_t code) {
        switch (code) {
        case 'L':
        case 'l': m_style.underline = code == 'L'; break;
        case 'O':
        case 'o': m_style.overline = code == 'O'; break;
        case 'K':
        case 'k': m_style.strikeThrough = code == 'K'; break;
        case 'H': readSize(m_style.height); break;
        case 'W': readSize(m_style.widthFactor); break;
        case 'T': readSize(m_style.tracking); break;
        // Degrees in the text, radians in the style: 15 becomes about 0.262.
        case 'Q': m_style.obliqueAngle = qDegreesToRadians(readNumber(-85, 85)); break;
        case 'A': m_style.verticalAlignment = int(readNumber(0, 2)); break;
        case 'C': m_style.color = OdCmEntityColor::fromIndex(int(readNumber(0, 256))); break;
        case 'c': readTrueColor(); break;
        case 'F':
        case 'f': readFont(code == 'f'); break;
        default: return false;
        }
        return true;
    }

    void readParagraph() {
        const QStringView argument = takeArgument();
        // Holds for the later paragraphs as well, since the unit isn't set back. The "x" itself is
        // then skipped as an unknown letter.
        if (argument.startsWith('x'))
            m_unit = 1;
        readParagraphStyle(argument, paragraph().style, m_unit);
    }

    QStringView takeArgument() {
        const auto end = m_rest.indexOf(u';');
        // Without a semicolon, the whole rest of the text is the argument.
        const QStringView argument = end < 0 ? m_rest : m_rest.left(end);
        m_rest = m_rest.mid(end < 0 ? m_rest.size() : end + 1);
        return argument;
    }

    bool skip(char16_t character) {
        const bool found = m_rest.startsWith(QChar(character), Qt::CaseInsensitive);
        m_rest = m_rest.mid(found);
        return found;
    }

    // Writers leave the semicolon behind a number out, so that these two don't search for it.
    double readNumber(double lowest, double highest) {
        const double number = takeNumber(m_rest).value_or(0);
        skip(u';');
        return std::clamp(number, lowest, highest);
    }

    void readSize(double& size) {
        const double number = takeNumber(m_rest).value_or(0);
        // With an "x" the number is a factor: "\H2x;" turns a height of 2.5 into 5.
        const double wanted = skip(u'x') ? size * number : number;
        skip(u';');
        // Checked after multiplying, so that repeated factors can't reach zero or infinity. A
        // missing number counts as 0 and leaves the size alone.
        if (wanted > 1e-12 && wanted < 1e12)
            size = wanted;
    }

    void readTrueColor() {
        // Clamped first, because converting a double that doesn't fit an unsigned integer is
        // undefined. The lowest byte goes first: 16711680 gives 0, 0, 255.
        const auto word = uint32_t(readNumber(0, UINT32_MAX));
        m_style.color = OdCmEntityColor(uint8_t(word), uint8_t(word >> 8), uint8_t(word >> 16));
    }

    void readFont(bool isTypeface) {
        // Taken even if the font is kept, or the argument would end up as text.
        const QString argument = takeArgument().toString();
        const QString files = argument.section('|', 0, 0);
        if (files.isEmpty() || m_style.keepsFont)
            return;
        const bool namesFile = files.contains(".shx", Qt::CaseInsensitive);
        // The first name may be followed by a second one behind a comma; style flags come after
        // bars.
        m_style.font = &OdTextFont::find({files.section(',', 0, 0), files.section(',', 1, 1), isTypeface && !namesFile,
                                          argument.contains("|i1"), argument.contains("|b1")},
                                         m_finder);
    }

    void readFraction() {
        Fraction fraction{{}, {}, '\0'};
        while (!m_rest.isEmpty() && !skip(u';')) {
            // A backslash makes the next character plain, be it a separator or a semicolon:
            // "a\/b/c;" is "a/b" over "c".
            const bool escaped = skip(u'\\');
            if (m_rest.isEmpty())
                break;
            const QChar character = m_rest.front();
            m_rest = m_rest.mid(1);
            if (!escaped && !fraction.kind && QStringView(u"/#^").contains(character))
                fraction.kind = character.toLatin1();
            else if (character != u' ' || fraction.kind != '^' || !fraction.lower.isEmpty())
                (fraction.kind ? fraction.lower : fraction.upper) += character;
        }
        // Without a separator everything is in the upper part, and this kind draws no line under
        // it.
        if (!fraction.kind)
            fraction.kind = '^';
        m_text.fractions.push_back(fraction);
        add(0, m_text.fractions.size() - 1);
    }

    const QStringView m_contents;
    QStringView m_rest;
    size_t m_itemPlace = 0;
    // Only a reference, so the parser must not outlive the finder it was given.
    const OdFontFinder& m_finder;
    double m_unit; ///< Of indents, in text heights: a drawing unit, from the first "x" on a height.
    CharacterStyle m_style;
    bool m_styleChanged = true;
    std::vector<CharacterStyle> m_outerStyles;
    FormattedText m_text;
};

} // namespace

QString lastingCodesIn(QStringView contents) {
    OdTextFormat format;
    format.keepsFont = true; // None is needed.
    return Parser(contents, format, {}).lastingCodes();
}

FormattedText parseParagraphs(QStringView contents, const OdTextFormat& format, const OdFontFinder& finder) {
    return Parser(contents, format, finder).parse();
}
