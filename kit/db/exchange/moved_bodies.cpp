#include "kit/db/exchange/moved_bodies.h"

#include "kit/base/numbers.h"
#include "kit/db/database.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/shapes.h"

#include <cstring>

namespace {

/// Those of binary values that matter here; `Text` to `Literal` are led by their length.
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

/// In front of the records of a binary body; the number of records, or 0, stands behind the release.
constexpr size_t kSignature = 15, kCounts = 16;
/// Since then switches are words; since then binary bodies have vectors in place of a text.
constexpr int kReleaseWithWords = 200, kReleaseWithVectors = 20800;

template <class T> T load(const char* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

template <class T> QByteArray tagged(Tag tag, const T& value) {
    return QByteArray(1, char(tag)).append(reinterpret_cast<const char*>(&value), int(sizeof value));
}

std::string_view takeWord(std::string_view& text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kBlanks));
    text.remove_prefix(word.size());
    return word;
}

/// What places a body: three axes, the origin and a scale, then whether the axes are turned, mirrored or askew.
struct Place {
    static constexpr size_t kNumbers = 13, kSwitches = 3;

    static Place of(const OdGeMatrix3d& matrix) {
        const double volume = matrix.det(), size = std::cbrt(std::abs(volume));
        Place place;
        place.numbers.back() = std::abs(size - 1) < 1e-12 ? 1 : size;
        for (size_t i = 0; i + 1 < kNumbers; ++i)
            place.numbers[i] = matrix[int(i % 3)][i / 3] / (i < 9 ? place.numbers.back() : 1);
        const std::array<double, 9> straight{1, 0, 0, 0, 1, 0, 0, 0, 1};
        place.switches = {!std::equal(straight.begin(), straight.end(), place.numbers.begin()), volume < 0,
                          !matrix.isUniScaledOrtho(1e-9)};
        return place;
    }

    OdGeMatrix3d matrix() const {
        OdGeMatrix3d matrix;
        for (size_t i = 0; i + 1 < kNumbers; ++i)
            matrix[int(i % 3)][i / 3] = numbers[i] * (i < 9 ? numbers.back() : 1);
        return matrix;
    }

    QByteArray text(int release) const {
        QByteArray text;
        for (const double number : numbers)
            text += odFormatDouble(number).toLatin1() + ' ';
        const char* const names[] = {"rotate ", "reflect ", "shear "};
        for (size_t i = 0; i < kSwitches; ++i)
            if (release < kReleaseWithWords)
                text += switches[i] ? "1 " : "0 ";
            else
                text += QByteArray(switches[i] ? "" : "no_") + names[i];
        return text;
    }

    QByteArray vectors() const {
        QByteArray bytes;
        for (size_t i = 0; i + 1 < kNumbers; i += 3)
            bytes += tagged(Vector, std::array<double, 3>{numbers[i], numbers[i + 1], numbers[i + 2]});
        bytes += tagged(Double, numbers.back());
        for (const bool on : switches)
            bytes += char(on ? True : False);
        return bytes;
    }

    std::array<double, kNumbers> numbers{};
    std::array<bool, kSwitches> switches{};
};

/// The records of a body, as far as it takes to place it.
class PlacedBody {
public:
    PlacedBody(const QByteArray& bytes, bool binary)
        : m_bytes(bytes.constData(), size_t(bytes.size())), m_isBinary(binary) {
        binary ? readBinary() : readText();
    }

    /// The bytes of the moved body; empty where it isn't understood.
    QByteArray moved(const OdGeMatrix3d& matrix) const {
        const auto isBody = [](const auto& entry) { return entry.second.name == "body"; };
        const auto body = std::find_if(m_placing.begin(), m_placing.end(), isBody);
        if (body == m_placing.end() || std::count_if(body, m_placing.end(), isBody) > 1)
            return {};
        const std::vector<std::string_view>& values = body->second.values;
        const auto link = std::find_if(values.rbegin(), values.rend(), [this](auto value) { return isLink(value); });
        if (link == values.rend())
            return {};
        const int64_t number = m_isBinary ? load<int32_t>(link->data() + 1) : odParseInt(link->substr(1)).value_or(-2);
        const auto placing = m_placing.find(number);
        if (placing != m_placing.end() && placing->second.name == "transform")
            return withPlace(placing->second, matrix);
        return number == -1 && m_isComplete && std::isnormal(matrix.det()) ? withNewPlace(body->second, *link, matrix)
                                                                           : QByteArray();
    }

private:
    struct Record {
        std::string_view name;
        std::vector<std::string_view> values; ///< Binary ones with their tags.
        size_t end = 0;                       ///< Where its end mark stands.
    };

    void endRecord(size_t end) {
        m_current.end = end;
        if (isPlacing())
            m_placing.emplace(m_recordCount, std::move(m_current));
        ++m_recordCount;
        m_recordsEnd = end + 1;
        m_current = {};
    }
    bool isPlacing() const { return m_current.name == "body" || m_current.name == "transform"; }

    void readText() {
        std::string_view text = m_bytes;
        m_release = int(odParseInt(takeWord(text)).value_or(0));
        m_toldCount = takeWord(text);
        text = m_bytes;
        for (int line = m_release < kReleaseWithWords ? 1 : 3; line > 0; --line)
            text.remove_prefix(std::min(text.find('\n'), text.size() - 1) + 1);
        for (std::string_view word = takeWord(text); !word.empty(); word = takeWord(text)) {
            if (word == "#") {
                endRecord(offsetOf(word));
            } else if (!m_current.name.empty()) {
                if (isPlacing())
                    m_current.values.push_back(word);
                if (const auto length = word[0] == '@' ? odParseInt(word.substr(1)) : std::nullopt)
                    text.remove_prefix(size_t(std::clamp<int64_t>(*length + 1, 0, int64_t(text.size()))));
            } else if (word[0] == '-') {
                m_isNumbered = true;
            } else {
                m_current.name = word;
                if (word.substr(0, 5) == "Begin") // of a history, whose records are numbered on
                    return;
            }
        }
        m_isComplete = true;
    }

    void readBinary() {
        constexpr std::string_view kSignatures[] = {"ACIS BinaryFile", "ASM BinaryFile4"}; // not translated
        const std::string_view signature = m_bytes.substr(0, kSignature);
        if (m_bytes.size() < kSignature + kCounts ||
            std::find(std::begin(kSignatures), std::end(kSignatures), signature) == std::end(kSignatures))
            return;
        m_release = load<int32_t>(m_bytes.data() + kSignature);
        m_toldCount = m_bytes.substr(kSignature + 4, 4);
        for (std::string_view rest = m_bytes.substr(kSignature + kCounts); !rest.empty();) {
            const size_t size = sizeOfValue(rest);
            if (size == 0 || size > rest.size())
                return;
            const std::string_view value = rest.substr(0, size);
            rest.remove_prefix(size);
            if (value[0] == RecordEnd) {
                endRecord(offsetOf(value));
            } else if (!m_current.name.empty()) {
                if (isPlacing())
                    m_current.values.push_back(value);
            } else if (value[0] == TypeName || value[0] == TypePrefix) {
                m_current.name = value.substr(2);
                m_isComplete = m_current.name.substr(0, 3) == "End";
                if (m_isComplete || m_current.name.substr(0, 5) == "Begin")
                    return;
            }
        }
    }

    /// With its tag; 0 if there is none.
    static size_t sizeOfValue(std::string_view rest) {
        const auto withLength = [&](auto length) {
            return rest.size() > sizeof length ? 1 + sizeof length + load<decltype(length)>(rest.data() + 1) : 0;
        };
        switch (rest[0]) {
        case Byte: return 2;
        case Short: return 3;
        case Long:
        case Float:
        case Link:
        case Enumeration: return 5;
        case Double:
        case VeryLong: return 9;
        case Parameters: return 17;
        case Position:
        case Vector: return 25;
        case ShortText:
        case TypeName:
        case TypePrefix: return withLength(uint8_t());
        case Text: return withLength(uint16_t());
        case LongText:
        case Literal: return withLength(uint32_t());
        case True:
        case False:
        case SubtypeBegin:
        case SubtypeEnd:
        case RecordEnd: return 1;
        default: return 0;
        }
    }

    size_t offsetOf(std::string_view part) const { return size_t(part.data() - m_bytes.data()); }
    bool isLink(std::string_view value) const { return value[0] == (m_isBinary ? char(Link) : '$'); }

    /// With another place in a record that has one.
    QByteArray withPlace(const Record& record, const OdGeMatrix3d& matrix) const {
        const std::vector<std::string_view>& values = record.values;
        const bool isLiteral = m_isBinary && !values.empty() && values.back()[0] == Literal;
        const size_t count = isLiteral ? 1 : (m_isBinary ? 5 : Place::kNumbers) + Place::kSwitches;
        if (values.size() < count)
            return {};
        std::vector<double> numbers;
        for (auto value = values.end() - ptrdiff_t(count); value != values.end(); ++value) {
            if (m_isBinary && !isLiteral) {
                for (size_t place = 1; place + sizeof(double) <= value->size(); place += sizeof(double))
                    numbers.push_back(load<double>(value->data() + place));
            } else {
                std::string_view words = isLiteral ? value->substr(1 + sizeof(uint32_t)) : *value;
                while (const auto number = odParseDouble(takeWord(words)))
                    numbers.push_back(*number);
            }
        }
        Place place;
        if (numbers.size() < Place::kNumbers)
            return {};
        std::copy_n(numbers.begin(), Place::kNumbers, place.numbers.begin());
        const OdGeMatrix3d whole = matrix * place.matrix();
        if (!std::isnormal(whole.det()))
            return {};
        const size_t start = offsetOf(values[values.size() - count]);
        return changed({{start, record.end - start, bytesOf(Place::of(whole), isLiteral)}});
    }

    /// With a further record behind the others, so that all references stay right.
    QByteArray withNewPlace(const Record& body, std::string_view link, const OdGeMatrix3d& matrix) const {
        const bool hasHistoryNumber = body.values.size() > 1 && !isLink(body.values[1]);
        const QByteArray place = bytesOf(Place::of(matrix), m_release < kReleaseWithVectors);
        const QByteArray number = QByteArray::number(m_recordCount);
        QByteArray record, count(m_toldCount.data(), int(m_toldCount.size()));
        if (m_isBinary) {
            record = "\15\11transform" + tagged(Link, int32_t(-1));
            if (hasHistoryNumber)
                record += tagged(Long, int32_t(-1));
            record += place + char(RecordEnd);
            if (const auto told = load<int32_t>(count.data()); told > 0)
                count = tagged(Long, told + 1).mid(1);
        } else {
            record = '\n' + (m_isNumbered ? '-' + number + ' ' : QByteArray()) + "transform " + "$-1 " +
                     (hasHistoryNumber ? "-1 " : "") + place + '#';
            if (const int told = count.toInt(); told > 0)
                count = QByteArray::number(told + 1);
        }
        return changed({{offsetOf(m_toldCount), m_toldCount.size(), count},
                        {offsetOf(link), link.size(), m_isBinary ? tagged(Link, int32_t(m_recordCount)) : '$' + number},
                        {m_recordsEnd, 0, record}});
    }

    QByteArray bytesOf(const Place& place, bool isLiteral) const {
        if (!m_isBinary)
            return place.text(m_release);
        const QByteArray text = place.text(m_release);
        return isLiteral ? tagged(Literal, uint32_t(text.size())) + text : place.vectors();
    }

    struct Change {
        size_t start, size;
        QByteArray bytes;
    };
    /// The changes by rising place.
    QByteArray changed(const std::vector<Change>& changes) const {
        QByteArray result;
        size_t done = 0;
        for (const Change& change : changes) {
            result.append(m_bytes.data() + done, int(change.start - done)).append(change.bytes);
            done = change.start + change.size;
        }
        return result.append(m_bytes.data() + done, int(m_bytes.size() - done));
    }

    const std::string_view m_bytes;
    const bool m_isBinary;
    int m_release = 0;
    std::string_view m_toldCount; ///< Of the records; 0 where the body doesn't tell.
    bool m_isNumbered = false, m_isComplete = false;
    Record m_current;
    std::map<int64_t, Record> m_placing; ///< By number: bodies and what places them.
    int m_recordCount = 0;
    size_t m_recordsEnd = 0;
};

bool isMoved(const ObjectData& record) {
    const auto* solid = record.as<ModelerData>();
    return solid && !solid->placement.empty();
}

} // namespace

QByteArray odMovedBody(const QByteArray& body, bool binary, const OdGeMatrix3d& matrix) {
    return PlacedBody(body, binary).moved(matrix);
}

void odMoveBodies(const OdDbDatabase& database, OdDbRecordCopies& copies) {
    for (const OdDbObjectId id : database.findObjects(isMoved)) {
        const auto& solid = *id.data<ModelerData>();
        const OdGeMatrix3d matrix = matrixOfRows(solid.placement);
        const QByteArray body = odMovedBody(solid.body, solid.binaryBody, matrix);
        if (body.isEmpty() && !solid.body.isEmpty())
            continue;
        auto& copy = copies.copyOf<ModelerData>(id);
        copy.body = body;
        copy.placement.clear();
        for (ModelerData::Wire& wire : copy.wires)
            for (OdGePoint3d& point : wire.points)
                point = matrix * point;
    }
}
