#include "kit/gi/entities/body_records_p.h"

#include "kit/base/numbers.h"
#include "kit/dwg/codec/bytes.h"

namespace {

void addLink(BodyRecord& record, int link) {
    record.links.push_back(link);
    if (record.words.empty())
        record.numbers.clear();
}

void addWord(BodyRecord& record, std::string_view word) {
    record.words.push_back({std::string(word), record.numbers.size()});
}

std::string_view takeToken(std::string_view& text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view token = text.substr(0, text.find_first_of(kBlanks));
    text.remove_prefix(token.size());
    return token;
}

void addToken(BodyRecord& record, std::string_view token) {
    if (token[0] == '$')
        addLink(record, int(odParseInt(token.substr(1)).value_or(-1)));
    else if (const auto number = odParseDouble(token))
        record.numbers.push_back(*number);
    else
        addWord(record, token);
}

std::vector<BodyRecord> readText(std::string_view text) {
    // The header has one line in the oldest versions and three since.
    const int headerLines = odParseInt(takeToken(text)).value_or(0) < 200 ? 1 : 3;
    for (int i = 0; i < headerLines; ++i)
        text.remove_prefix(std::min(text.find('\n'), text.size() - 1) + 1);

    std::vector<BodyRecord> records;
    BodyRecord record;
    for (std::string_view token = takeToken(text); !token.empty(); token = takeToken(text)) {
        if (token == "#")
            records.push_back(std::exchange(record, {}));
        else if (!record.type.empty())
            addToken(record, token);
        else if (token[0] != '-') // Records may be numbered: -0, -1 ...
            record.type = token;
    }
    return records;
}

enum Tag : uint8_t {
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

std::string_view textOf(dwg::ByteSpan bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

void addName(BodyRecord& record, std::string_view name, bool isPrefix) {
    if (!record.links.empty())
        return addWord(record, name);
    record.type = record.type.empty() || record.type.back() == '-' ? record.type + std::string(name) : name;
    if (isPrefix)
        record.type += '-';
}

void readValue(dwg::ByteReader& in, uint8_t tag, BodyRecord& record) {
    switch (tag) {
    case Byte: return record.numbers.push_back(in.u8());
    case Short: return record.numbers.push_back(in.get<int16_t>());
    case Long: return record.numbers.push_back(in.get<int32_t>());
    case VeryLong: return record.numbers.push_back(double(in.get<int64_t>()));
    case Float: return record.numbers.push_back(in.get<float>());
    case Double:
    case Parameters:
    case Position:
    case Vector:
        for (int left = tag == Double ? 1 : tag == Parameters ? 2 : 3; left > 0; --left)
            record.numbers.push_back(in.get<double>());
        return;
    case ShortText:
    case Text:
    case LongText:
    case Literal: {
        std::string_view text = textOf(in.take(tag == ShortText ? in.u8() : tag == Text ? in.u16() : in.u32()));
        for (std::string_view token = takeToken(text); !token.empty() && record.is("transform");
             token = takeToken(text))
            addToken(record, token);
        return;
    }
    case True: return addWord(record, "reversed");
    case False: return addWord(record, "forward");
    case Link: return addLink(record, in.get<int32_t>());
    case TypeName:
    case TypePrefix: return addName(record, textOf(in.take(in.u8())), tag == TypePrefix);
    case Enumeration: return in.skip(4);
    case SubtypeBegin: return addWord(record, "{");
    case SubtypeEnd: return addWord(record, "}");
    default: throw dwg::Damage("unknown tag");
    }
}

std::vector<BodyRecord> readBinary(std::string_view bytes) {
    constexpr size_t kSignatureAndCounts = 15 + 16;
    std::vector<BodyRecord> records;
    try {
        BodyRecord record; // The first one also swallows the rest of the header, which comes before its first link.
        for (dwg::ByteReader in(dwg::bytesOf(bytes), kSignatureAndCounts); in.left() > 0;) {
            if (const uint8_t tag = in.u8(); tag == RecordEnd)
                records.push_back(std::exchange(record, {}));
            else
                readValue(in, tag, record);
        }
    } catch (const dwg::Damage&) {
        // The edges among the records so far are still worth showing.
    }
    return records;
}

} // namespace

std::vector<BodyRecord> readBodyRecords(const QByteArray& body, bool binary) {
    const std::string_view bytes(body.constData(), size_t(body.size()));
    if (bytes.empty())
        return {};
    return binary ? readBinary(bytes) : readText(bytes);
}
