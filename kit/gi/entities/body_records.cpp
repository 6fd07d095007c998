/*
 * Cuts the text or binary form of a body into records whose links, numbers and words are views
 * into lists that all records share. Parser appends each value to these lists and notes their
 * lengths at every record end. Only after the last value does finish() turn the lengths into
 * views, since a list that still grew would leave them dangling. It also numbers the parts between
 * braces, while the hash of the shape's records becomes the fingerprint. Lookups then follow links
 * by record index and parts by their opening brace.
 */
#include "kit/gi/entities/body_records_p.h"

#include "kit/base/numbers.h"
#include "kit/db/geometry/body_reader.h"

#include <QCryptographicHash>

/// Fills the lists that all records share; the views of them are set when nothing moves any more.
class BodyRecords::Parser {
public:
    explicit Parser(BodyRecords& body) : m_body(body) {}

    // Values behind the last record end stay in the lists, but no record's view reaches them.
    // isComplete() still looks at their links.
    void read(std::string_view bytes, bool binary) {
        OdBodyReader reader(bytes, binary);
        for (OdBodyValue value; reader.next(value);) {
            if (value.tag == OdBodyValue::RecordEnd)
                endRecord(value.end());
            else
                readValue(value);
        }
    }

    // A record's values run from the ends of the one before to its own: if two records end at 3
    // and 5 links, the second gets 2 links from index 3.
    void finish() {
        Ends from;
        for (size_t i = 0; i < m_ends.size(); from = m_ends[i++]) {
            BodyRecord& record = m_body.m_records[i];
            const Ends& to = m_ends[i];
            record.links = OdSpan<const BodyRecord::Link>(m_body.m_links).subspan(from.links, to.links - from.links);
            record.numbers = OdSpan<const double>(m_body.m_numbers).subspan(from.numbers, to.numbers - from.numbers);
            record.words = OdSpan<const BodyRecord::Word>(m_body.m_words).subspan(from.words, to.words - from.words);
            // Parts are numbered through the whole body by their opening braces, inner ones
            // included. partAt() looks up a "ref" by that number, so a mere reference must not
            // take one.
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

    // The hash takes the raw bytes from the start of the name, where m_special begins, to the end
    // of the record. Links in there count as well, so equal shapes with other record numbers get
    // different fingerprints.
    void endRecord(const char* end) {
        m_body.m_records.push_back({m_special, m_kind, {}, {}, {}});
        m_ends.push_back({m_body.m_links.size(), m_body.m_numbers.size(), m_body.m_words.size()});
        const bool isShape = m_kind != "attrib" && m_kind != "transform" && m_kind != "asmheader" && m_kind != "body";
        if (isShape && m_special.data()) // Damaged bodies may have records without a name.
            m_hash.addData(m_special.data(), int(end - m_special.data()));
        // This also sets data() back to null, by which the next end recognises a record without a
        // name.
        m_special = m_kind = {};
        m_hasPrefix = false;
    }

    // Counts within the current record only: with 13 numbers in the list and 10 at the end of the
    // last record, it is 3.
    uint32_t position() const {
        return uint32_t(m_body.m_numbers.size() - (m_ends.empty() ? 0 : m_ends.back().numbers));
    }
    bool hasLinks() const { return m_body.m_links.size() > (m_ends.empty() ? 0 : m_ends.back().links); }

    void addNumber(double number) { m_body.m_numbers.push_back(number); }
    void addLink(int link) { m_body.m_links.push_back({link, position()}); }
    void addWord(std::string_view word) { m_body.m_words.push_back({word, position()}); }

    void addText(std::string_view word) {
        if (const auto number = odParseDouble(word))
            addNumber(*number);
        else
            addWord(word);
    }

    /// Texts have all parts of the name in one.
    void addName(std::string_view name, bool isPrefix) {
        // Behind the first link a name no longer belongs to the record but to its data, such as
        // the kind of a part, which Part::kind() expects among the words.
        if (hasLinks())
            return addWord(name);
        // The text "ellipse-curve" is split at once. In binary form the prefix "ellipse" sets both
        // views, then "curve" replaces only m_kind, because m_hasPrefix keeps m_special. A plain
        // "face" has no hyphen and fills both.
        if (!m_hasPrefix)
            m_special = name.substr(0, name.find('-'));
        m_hasPrefix = isPrefix;
        m_kind = name.substr(name.rfind('-') + 1);
    }

    [[gnu::always_inline]] void readValue(const OdBodyValue& value) {
        switch (value.tag) {
        case OdBodyValue::Word: return addText(value.content);
        case OdBodyValue::Byte: return addNumber(value.get<uint8_t>());
        case OdBodyValue::Short: return addNumber(value.get<int16_t>());
        case OdBodyValue::Long: return addNumber(value.get<int32_t>());
        case OdBodyValue::VeryLong: return addNumber(double(value.get<int64_t>()));
        case OdBodyValue::Float: return addNumber(value.get<float>());
        case OdBodyValue::Double: return addNumber(value.get<double>());
        case OdBodyValue::Parameters:
        case OdBodyValue::Position:
        case OdBodyValue::Vector:
            addNumber(value.get<double>());
            addNumber(value.get<double>(sizeof(double)));
            if (value.tag != OdBodyValue::Parameters)
                addNumber(value.get<double>(2 * sizeof(double)));
            return;
        case OdBodyValue::ShortText:
        case OdBodyValue::Text:
        case OdBodyValue::LongText:
        case OdBodyValue::Literal:
            // Other strings are dropped and so do not shift the positions of what follows. A
            // transform may have its numbers in a string, which is taken apart like the text form.
            if (m_kind == "transform") {
                std::string_view text = value.content;
                for (auto word = OdBodyReader::takeWord(text); !word.empty(); word = OdBodyReader::takeWord(text))
                    addText(word);
            }
            return;
        case OdBodyValue::True: return addWord("reversed");
        case OdBodyValue::False: return addWord("forward");
        case OdBodyValue::Link: return addLink(value.link());
        case OdBodyValue::TypeName:
        case OdBodyValue::TypePrefix: return addName(value.content, value.tag == OdBodyValue::TypePrefix);
        case OdBodyValue::SubtypeBegin: return addWord("{");
        case OdBodyValue::SubtypeEnd: return addWord("}");
        case OdBodyValue::Enumeration:
        case OdBodyValue::RecordEnd: return;
        }
    }

    BodyRecords& m_body;
    std::vector<Ends> m_ends; ///< Of each record, in the lists.
    std::string_view m_special, m_kind;
    bool m_hasPrefix = false;
    QCryptographicHash m_hash{QCryptographicHash::Md5};
};

BodyRecords::BodyRecords(const QByteArray& body, bool binary) : m_body(body) {
    // Names and words are views into these bytes, so they are read from the member, which lives as
    // long as the records do.
    const std::string_view bytes(m_body.constData(), size_t(m_body.size()));
    // About as many as there are; growing step by step would take longer than reading.
    m_records.reserve(bytes.size() / 64);
    m_links.reserve(bytes.size() / 10);
    m_numbers.reserve(bytes.size() / 9);
    m_words.reserve(bytes.size() / 32);
    Parser parser(*this);
    parser.read(bytes, binary);
    parser.finish();
}

// A link below 0 means none and passes; one at or beyond the number of records points at something
// that was not read.
bool BodyRecords::isComplete() const {
    return std::all_of(m_links.begin(), m_links.end(),
                       [&](const BodyRecord::Link& link) { return link.record < int(m_records.size()); });
}

// Links to nothing and to absent records are passed over, since target() gives null for both.
const BodyRecord* BodyRecords::linked(const BodyRecord& record, std::string_view kind) const {
    for (const BodyRecord::Link& link : record.links)
        if (const BodyRecord* found = target(link); found && found->kind == kind)
            return found;
    return nullptr;
}

std::string_view BodyRecords::Part::kind() const {
    return record ? record->words[brace + 1].text : std::string_view();
}

// Gives indexes into the record's words, not the words themselves. If the closing brace is absent,
// it runs to the end of the record.
std::vector<size_t> BodyRecords::Part::words() const {
    std::vector<size_t> found;
    int depth = 0;
    for (size_t i = brace; i < record->words.size(); ++i) {
        const std::string_view text = record->words[i].text;
        if (text == "}" && --depth == 0)
            break;
        if (i > brace && depth == 1)
            found.push_back(i);
        // Counted after the test above, so an inner opening brace still belongs to the outer
        // level.
        depth += text == "{";
    }
    return found;
}

BodyRecords::Part BodyRecords::partAt(const BodyRecord& record, size_t word) const {
    if (word + 1 >= record.words.size() || record.words[word].text != "{")
        return {};
    if (record.words[word + 1].text != "ref")
        return {&record, word};
    // The number behind "ref" is an index into m_parts: "{ ref 3 }" stands for the fourth part of
    // the body, often in another record. NaN fails the comparison too and gives an empty part.
    const double number = record.number(record.words[word + 1].position);
    return number >= 0 && number < double(m_parts.size()) ? m_parts[size_t(number)] : Part();
}

BodyRecords::Part BodyRecords::firstPart(const BodyRecord& record) const {
    for (size_t i = 0; i < record.words.size(); ++i)
        if (record.words[i].text == "{")
            return partAt(record, i);
    return {};
}
