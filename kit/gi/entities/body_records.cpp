#include "kit/gi/entities/body_records_p.h"

#include "kit/base/numbers.h"
#include "kit/dwg/codec/bytes.h"

#include <QCryptographicHash>

namespace {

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

std::string_view takeToken(std::string_view& text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view token = text.substr(0, text.find_first_of(kBlanks));
    text.remove_prefix(token.size());
    return token;
}

std::string_view textOf(dwg::ByteSpan bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

} // namespace

/// Fills the lists that all records share; the views of them are set when nothing moves any more.
class BodyRecords::Parser {
public:
    explicit Parser(BodyRecords& body) : m_body(body) {}

    void readText(std::string_view text) {
        // The header has one line in the oldest versions and three since.
        const int headerLines = odParseInt(takeToken(text)).value_or(0) < 200 ? 1 : 3;
        for (int i = 0; i < headerLines; ++i)
            text.remove_prefix(std::min(text.find('\n'), text.size() - 1) + 1);
        const char* start = text.data();
        for (std::string_view token = takeToken(text); !token.empty(); token = takeToken(text)) {
            if (token == "#") {
                endRecord({start, size_t(text.data() - start)});
                start = text.data();
            } else if (m_kind.empty() && token[0] == '-') // Records may be numbered: -0, -1 ...
                start = text.data();
            else if (m_kind.empty())
                setType(token);
            else if (const auto length = token[0] == '@' ? odParseInt(token.substr(1)) : std::nullopt)
                text.remove_prefix(size_t(std::clamp<int64_t>(*length + 1, 0, int64_t(text.size()))));
            else
                addToken(token);
        }
    }

    void readBinary(std::string_view bytes) {
        constexpr size_t kSignatureAndCounts = 15 + 16;
        try {
            // The first record also swallows the rest of the header, which comes before its first link.
            size_t start = kSignatureAndCounts;
            for (dwg::ByteReader in(dwg::bytesOf(bytes), start); in.left() > 0;) {
                if (const uint8_t tag = in.u8(); tag != RecordEnd) {
                    readValue(in, tag);
                    continue;
                }
                endRecord(bytes.substr(start, in.position() - start));
                start = in.position();
            }
        } catch (const dwg::Damage&) {
            // The edges among the records so far are still worth showing.
        }
    }

    void finish() {
        Ends from;
        for (size_t i = 0; i < m_ends.size(); from = m_ends[i++]) {
            BodyRecord& record = m_body.m_records[i];
            const Ends& to = m_ends[i];
            record.links = OdSpan<const BodyRecord::Link>(m_body.m_links).subspan(from.links, to.links - from.links);
            record.numbers = OdSpan<const double>(m_body.m_numbers).subspan(from.numbers, to.numbers - from.numbers);
            record.words = OdSpan<const BodyRecord::Word>(m_body.m_words).subspan(from.words, to.words - from.words);
            for (size_t k = 0; k + 1 < record.words.size(); ++k)
                if (record.words[k].text == "{" && record.words[k + 1].text != "ref")
                    m_body.m_parts.push_back({&record, k});
        }
        m_body.m_fingerprint = m_hash.result();
    }

private:
    struct Ends {
        size_t links = 0, numbers = 0, words = 0;
    };

    void setType(std::string_view type) {
        m_special = type.substr(0, type.find('-'));
        m_kind = type.substr(type.rfind('-') + 1);
    }

    void endRecord(std::string_view bytes) {
        m_body.m_records.push_back({m_special, m_kind, {}, {}, {}});
        m_ends.push_back({m_body.m_links.size(), m_body.m_numbers.size(), m_body.m_words.size()});
        const bool isShape = m_kind != "attrib" && m_kind != "transform" && m_kind != "asmheader" && m_kind != "body";
        if (isShape)
            m_hash.addData(bytes.data(), int(bytes.size()));
        m_special = m_kind = {};
        m_hasPrefix = false;
    }

    uint32_t position() const {
        return uint32_t(m_body.m_numbers.size() - (m_ends.empty() ? 0 : m_ends.back().numbers));
    }
    bool hasLinks() const { return m_body.m_links.size() > (m_ends.empty() ? 0 : m_ends.back().links); }

    void addNumber(double number) { m_body.m_numbers.push_back(number); }
    void addLink(int link) { m_body.m_links.push_back({link, position()}); }
    void addWord(std::string_view word) { m_body.m_words.push_back({word, position()}); }

    void addToken(std::string_view token) {
        if (token[0] == '$')
            addLink(int(odParseInt(token.substr(1)).value_or(-1)));
        else if (const auto number = odParseDouble(token))
            addNumber(*number);
        else
            addWord(token);
    }

    void addName(std::string_view name, bool isPrefix) {
        if (hasLinks())
            return addWord(name);
        if (!m_hasPrefix)
            m_special = name;
        m_hasPrefix = isPrefix;
        m_kind = name;
    }

    void readValue(dwg::ByteReader& in, uint8_t tag) {
        switch (tag) {
        case Byte: return addNumber(in.u8());
        case Short: return addNumber(in.get<int16_t>());
        case Long: return addNumber(in.get<int32_t>());
        case VeryLong: return addNumber(double(in.get<int64_t>()));
        case Float: return addNumber(in.get<float>());
        case Double:
        case Parameters:
        case Position:
        case Vector:
            for (int left = tag == Double ? 1 : tag == Parameters ? 2 : 3; left > 0; --left)
                addNumber(in.get<double>());
            return;
        case ShortText:
        case Text:
        case LongText:
        case Literal: {
            std::string_view text = textOf(in.take(tag == ShortText ? in.u8() : tag == Text ? in.u16() : in.u32()));
            if (m_kind == "transform")
                for (std::string_view token = takeToken(text); !token.empty(); token = takeToken(text))
                    addToken(token);
            return;
        }
        case True: return addWord("reversed");
        case False: return addWord("forward");
        case Link: return addLink(in.get<int32_t>());
        case TypeName:
        case TypePrefix: return addName(textOf(in.take(in.u8())), tag == TypePrefix);
        case Enumeration: return in.skip(4);
        case SubtypeBegin: return addWord("{");
        case SubtypeEnd: return addWord("}");
        default: throw dwg::Damage("unknown tag");
        }
    }

    BodyRecords& m_body;
    std::vector<Ends> m_ends; ///< Of each record, in the lists.
    std::string_view m_special, m_kind;
    bool m_hasPrefix = false;
    QCryptographicHash m_hash{QCryptographicHash::Md5};
};

BodyRecords::BodyRecords(const QByteArray& body, bool binary) : m_body(body) {
    const std::string_view bytes(m_body.constData(), size_t(m_body.size()));
    // About as many as there are; growing step by step would take longer than reading.
    m_records.reserve(bytes.size() / 64);
    m_links.reserve(bytes.size() / 10);
    m_numbers.reserve(bytes.size() / 9);
    m_words.reserve(bytes.size() / 32);
    Parser parser(*this);
    if (!bytes.empty())
        binary ? parser.readBinary(bytes) : parser.readText(bytes);
    parser.finish();
}

bool BodyRecords::isComplete() const {
    return std::all_of(m_links.begin(), m_links.end(),
                       [&](const BodyRecord::Link& link) { return link.record < int(m_records.size()); });
}

const BodyRecord* BodyRecords::linked(const BodyRecord& record, std::string_view kind) const {
    for (const BodyRecord::Link& link : record.links)
        if (const BodyRecord* found = target(link); found && found->kind == kind)
            return found;
    return nullptr;
}

std::string_view BodyRecords::Part::kind() const {
    return record ? record->words[brace + 1].text : std::string_view();
}

std::vector<size_t> BodyRecords::Part::words() const {
    std::vector<size_t> found;
    int depth = 0;
    for (size_t i = brace; i < record->words.size(); ++i) {
        const std::string_view text = record->words[i].text;
        if (text == "}" && --depth == 0)
            break;
        if (i > brace && depth == 1)
            found.push_back(i);
        depth += text == "{";
    }
    return found;
}

BodyRecords::Part BodyRecords::partAt(const BodyRecord& record, size_t word) const {
    if (word + 1 >= record.words.size() || record.words[word].text != "{")
        return {};
    if (record.words[word + 1].text != "ref")
        return {&record, word};
    const double number = record.number(record.words[word + 1].position);
    return number >= 0 && number < double(m_parts.size()) ? m_parts[size_t(number)] : Part();
}

BodyRecords::Part BodyRecords::firstPart(const BodyRecord& record) const {
    for (size_t i = 0; i < record.words.size(); ++i)
        if (record.words[i].text == "{")
            return partAt(record, i);
    return {};
}
