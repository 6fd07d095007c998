#pragma once

#include <QByteArray>

#include <cstdint>
#include <cstring>
#include <string_view>

/// One value of a solid modeller's body.
struct OdBodyValue {
    /// What binary values begin with.
    enum Tag : uint8_t {
        Word, ///< A number, a switch or a brace of a text.
        Byte = 2,
        Short,
        Long,
        Float,
        Double,
        ShortText,
        Text,
        LongText,
        True,
        False,
        Link,
        TypeName,
        TypePrefix,
        SubtypeBegin,
        SubtypeEnd,
        RecordEnd,
        Literal,
        Position,
        Vector,
        Enumeration,
        Parameters,
        VeryLong
    };

    Tag tag = Word;
    const char* start = nullptr; ///< Of all of it: of its tag, or of the record's number in front of a name.
    std::string_view content;    ///< Without tag, length and marks.
    const char* end() const { return content.data() + content.size(); }

    /// The number at a place of a binary value.
    template <class T> T get(size_t place = 0) const {
        T value;
        std::memcpy(&value, content.data() + place, sizeof value);
        return value;
    }
    /// The number of the record that a link leads to; below 0 for none.
    int link() const;
};

/// Takes the body of a solid apart, text or binary. What it hands out lies in the bytes of the body. Records begin with
/// their name, and in binary bodies with its parts.
class OdBodyReader {
public:
    OdBodyReader(std::string_view body, bool binary);

    /// False at the end, and where the body is damaged.
    bool next(OdBodyValue& value) { return m_isBinary ? nextTagged(value) : nextWord(value); }

    int release() const { return m_release; }
    /// Where the header tells the number of records; it may be 0.
    std::string_view toldCount() const { return m_toldCount; }

    /// Empty behind the last one.
    static std::string_view takeWord(std::string_view& text);

private:
    bool nextTagged(OdBodyValue& value);
    bool nextWord(OdBodyValue& value);

    const bool m_isBinary;
    bool m_isInRecord = false; ///< Of a text.
    int m_release = 0;
    std::string_view m_toldCount, m_rest;
};

// Inline, as drawings have many megabytes of these.
[[gnu::always_inline]] inline bool OdBodyReader::nextTagged(OdBodyValue& value) {
    // By tag; what is longer than any number is led by a length of so many bytes.
    constexpr uint8_t kLed = 100, kNone = 255;
    constexpr uint8_t kSizes[] = {kNone, kNone,    1,        2, 4, 4, 8,        kLed + 1, kLed + 2, kLed + 4, 0,  0,
                                  4,     kLed + 1, kLed + 1, 0, 0, 0, kLed + 4, 24,       24,       4,        16, 8};
    if (m_rest.empty())
        return false;
    const auto tag = uint8_t(m_rest[0]);
    size_t before = 1, size = tag < sizeof kSizes ? kSizes[tag] : kNone;
    if (size >= kLed) {
        before += size - kLed;
        if (size == kNone || m_rest.size() < before)
            return false;
        size = 0;
        for (size_t i = before - 1; i > 0; --i)
            size = size << 8 | uint8_t(m_rest[i]);
    }
    if (size > m_rest.size() - before)
        return false;
    value.tag = OdBodyValue::Tag(tag);
    value.start = m_rest.data();
    value.content = {m_rest.data() + before, size};
    m_rest.remove_prefix(before + size);
    return true;
}

/// Hides and reveals the text of a solid's body: files hold it scrambled.
QByteArray odMirrorBodyText(QByteArray text);
