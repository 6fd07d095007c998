/*
 * Splits a solid's body into values without copying, so the bytes must outlive the reader and its
 * values. The constructor takes release and record count from the header and leaves the rest at
 * the first record; from there each call of next() cuts one value off the front.
 */
#include "kit/db/geometry/body_reader.h"

#include "kit/base/numbers.h"

#include <algorithm>

int OdBodyValue::link() const {
    // The first byte tells the forms apart, as no binary tag has the value of '$'. "$12" gives 12.
    return *start == '$' ? int(odParseInt(content).value_or(-1)) : get<int32_t>();
}

OdBodyReader::OdBodyReader(std::string_view body, bool binary) : m_isBinary(binary), m_rest(body) {
    if (binary) {
        constexpr size_t kSignature = 15, kCounts = 16;
        m_rest.remove_prefix(std::min(kSignature + kCounts, body.size()));
        if (m_rest.empty())
            return;
        std::memcpy(&m_release, body.data() + kSignature, sizeof m_release);
        m_toldCount = body.substr(kSignature + sizeof m_release, sizeof(int32_t));
        // The rest of the header stands before the first name.
        for (OdBodyValue value; nextTagged(value);) {
            if (value.tag == OdBodyValue::TypeName || value.tag == OdBodyValue::TypePrefix) {
                // Steps back to the start of this name, so that the first next() hands it out
                // again.
                m_rest = body.substr(size_t(value.start - body.data()));
                return;
            }
        }
        return;
    }
    // takeWord shortens only body. m_rest still begins at the header's first line, from where the
    // loop below counts.
    m_release = int(odParseInt(takeWord(body)).value_or(0));
    m_toldCount = takeWord(body);
    // The header has one line in the oldest versions and three since.
    for (int line = m_release < 200 ? 1 : 3; line > 0; --line)
        m_rest.remove_prefix(std::min(m_rest.find('\n'), m_rest.size() - 1) + 1);
}

std::string_view OdBodyReader::takeWord(std::string_view& text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kBlanks));
    text.remove_prefix(word.size());
    return word;
}

bool OdBodyReader::nextWord(OdBodyValue& value) {
    std::string_view word = takeWord(m_rest);
    value.start = word.data();
    if (!m_isInRecord && !word.empty() && word[0] == '-') // Records may be numbered: -0, -1 ...
        word = takeWord(m_rest);
    if (word.empty())
        return false;
    value.tag = OdBodyValue::Word;
    value.content = word;
    if (word == "#") {
        value.tag = OdBodyValue::RecordEnd;
        m_isInRecord = false;
    } else if (!m_isInRecord) {
        value.tag = OdBodyValue::TypeName;
        m_isInRecord = true;
    } else if (word[0] == '$') {
        value.tag = OdBodyValue::Link;
        value.content = word.substr(1);
    } else if (const auto length = word[0] == '@' ? odParseInt(word.substr(1)) : std::nullopt) {
        value.tag = OdBodyValue::Text;
        // In "@5 a b c" one blank parts length and text. The text may hold blanks itself, so its
        // length cuts it, limited to what is left.
        m_rest.remove_prefix(std::min<size_t>(1, m_rest.size()));
        value.content = m_rest.substr(0, size_t(std::max<int64_t>(*length, 0)));
        m_rest.remove_prefix(value.content.size());
    }
    return true;
}

QByteArray odMirrorBodyText(QByteArray text) {
    // 'A' (0x41) becomes '^' (0x5E) and the reverse, so one function serves both ways. Blanks,
    // control characters and bytes above '~' stay.
    for (char& letter : text)
        if (letter > ' ' && letter <= '~')
            letter = char(0x9F - letter);
    return text;
}
