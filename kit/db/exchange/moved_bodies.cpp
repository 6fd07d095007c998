#include "kit/db/exchange/moved_bodies.h"

#include "kit/base/numbers.h"
#include "kit/db/database.h"
#include "kit/db/geometry/body_reader.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/notices.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/shapes.h"

namespace {

/// Since then switches are words; since then binary bodies have vectors in place of a text.
constexpr int kReleaseWithWords = 200, kReleaseWithVectors = 20800;

template <class T> QByteArray tagged(OdBodyValue::Tag tag, const T& value) {
    return QByteArray(1, char(tag)).append(reinterpret_cast<const char*>(&value), int(sizeof value));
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
            bytes += tagged(OdBodyValue::Vector, std::array<double, 3>{numbers[i], numbers[i + 1], numbers[i + 2]});
        bytes += tagged(OdBodyValue::Double, numbers.back());
        for (const bool on : switches)
            bytes += char(on ? OdBodyValue::True : OdBodyValue::False);
        return bytes;
    }

    std::array<double, kNumbers> numbers{};
    std::array<bool, kSwitches> switches{};
};

/// The records of a body, as far as it takes to place it.
class PlacedBody {
public:
    PlacedBody(const QByteArray& bytes, bool binary)
        : m_bytes(bytes.constData(), size_t(bytes.size())), m_isBinary(binary), m_reader(m_bytes, binary) {
        constexpr std::string_view kSignatures[] = {"ACIS BinaryFile", "ASM BinaryFile4"}; // not translated
        const auto opens = [this](std::string_view signature) {
            return m_bytes.substr(0, signature.size()) == signature;
        };
        if (!binary || std::any_of(std::begin(kSignatures), std::end(kSignatures), opens))
            read();
    }

    /// The bytes of the moved body; empty where it isn't understood.
    QByteArray moved(const OdGeMatrix3d& matrix) const {
        const auto isBody = [](const auto& entry) { return entry.second.name == "body"; };
        const auto body = std::find_if(m_placing.begin(), m_placing.end(), isBody);
        if (body == m_placing.end() || std::count_if(body, m_placing.end(), isBody) > 1)
            return {};
        const std::vector<OdBodyValue>& values = body->second.values;
        const auto link = std::find_if(values.rbegin(), values.rend(), isLink);
        if (link == values.rend())
            return {};
        const int number = link->link();
        const auto placing = m_placing.find(number);
        if (placing != m_placing.end() && placing->second.name == "transform")
            return withPlace(placing->second, matrix);
        return number == -1 && m_isComplete && std::isnormal(matrix.det()) ? withNewPlace(body->second, *link, matrix)
                                                                           : QByteArray();
    }

private:
    struct Record {
        std::string_view name;
        std::vector<OdBodyValue> values;
        size_t end = 0; ///< Where its end mark stands.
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

    void read() {
        m_isComplete = !m_isBinary; // Texts may lack their last line.
        for (OdBodyValue value; m_reader.next(value);) {
            if (value.tag == OdBodyValue::RecordEnd) {
                endRecord(offsetOf(value.start));
            } else if (m_current.name.empty()) {
                m_current.name = value.content;
                m_isNumbered |= *value.start == '-';
                const bool isEnd = m_current.name.substr(0, 3) == "End";
                if (isEnd || m_current.name.substr(0, 5) == "Begin") { // of a history, whose records are numbered on
                    m_isComplete = isEnd;
                    return;
                }
            } else if (isPlacing()) {
                m_current.values.push_back(value);
            }
        }
    }

    size_t offsetOf(const char* place) const { return size_t(place - m_bytes.data()); }
    static bool isLink(const OdBodyValue& value) { return value.tag == OdBodyValue::Link; }

    /// With another place in a record that has one.
    QByteArray withPlace(const Record& record, const OdGeMatrix3d& matrix) const {
        const std::vector<OdBodyValue>& values = record.values;
        const bool isLiteral = !values.empty() && values.back().tag == OdBodyValue::Literal;
        const size_t count = isLiteral ? 1 : (m_isBinary ? 5 : Place::kNumbers) + Place::kSwitches;
        if (values.size() < count)
            return {};
        std::vector<double> numbers;
        for (auto value = values.end() - ptrdiff_t(count); value != values.end(); ++value) {
            if (m_isBinary && !isLiteral) {
                for (size_t place = 0; place + sizeof(double) <= value->content.size(); place += sizeof(double))
                    numbers.push_back(value->get<double>(place));
            } else {
                std::string_view words = value->content;
                while (const auto number = odParseDouble(OdBodyReader::takeWord(words)))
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
        const size_t start = offsetOf(values[values.size() - count].start);
        return changed({{start, record.end - start, bytesOf(Place::of(whole), isLiteral)}});
    }

    /// With a further record behind the others, so that all references stay right.
    QByteArray withNewPlace(const Record& body, const OdBodyValue& link, const OdGeMatrix3d& matrix) const {
        const bool hasHistoryNumber = body.values.size() > 1 && !isLink(body.values[1]);
        const QByteArray place = bytesOf(Place::of(matrix), m_reader.release() < kReleaseWithVectors);
        const QByteArray number = QByteArray::number(m_recordCount);
        const std::string_view toldCount = m_reader.toldCount();
        QByteArray record, count(toldCount.data(), int(toldCount.size()));
        if (m_isBinary) {
            record = "\15\11transform" + tagged(OdBodyValue::Link, int32_t(-1));
            if (hasHistoryNumber)
                record += tagged(OdBodyValue::Long, int32_t(-1));
            record += place + char(OdBodyValue::RecordEnd);
            int32_t told = 0;
            std::memcpy(&told, toldCount.data(), sizeof told);
            if (told > 0)
                count = tagged(OdBodyValue::Long, told + 1).mid(1);
        } else {
            record = '\n' + (m_isNumbered ? '-' + number + ' ' : QByteArray());
            record += "transform $-1 "; // not translated
            record += (hasHistoryNumber ? "-1 " : "") + place + '#';
            if (const int told = count.toInt(); told > 0)
                count = QByteArray::number(told + 1);
        }
        const QByteArray newLink = m_isBinary ? tagged(OdBodyValue::Link, int32_t(m_recordCount)) : '$' + number;
        return changed({{offsetOf(toldCount.data()), toldCount.size(), count},
                        {offsetOf(link.start), size_t(link.end() - link.start), newLink},
                        {m_recordsEnd, 0, record}});
    }

    QByteArray bytesOf(const Place& place, bool isLiteral) const {
        if (!m_isBinary)
            return place.text(m_reader.release());
        const QByteArray text = place.text(m_reader.release());
        return isLiteral ? tagged(OdBodyValue::Literal, uint32_t(text.size())) + text : place.vectors();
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
    OdBodyReader m_reader;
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

OdDbObjectIdArray odMoveBodies(const OdDbDatabase& database, OdDbRecordCopies& copies) {
    OdDbObjectIdArray moved;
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
        moved.push_back(id);
    }
    return moved;
}

OdDbObjectIdArray odDropHistories(const OdDbDatabase& database, const OdDbObjectIdArray& moved,
                                  OdDbRecordCopies& copies, OdDbNotices& notices) {
    if (moved.empty())
        return {};
    const std::unordered_set<OdDbObjectId> solids(moved.begin(), moved.end());
    // Known by its class, since files before 2007 name it in an extension of the solid only.
    const OdDbObjectIdArray histories = database.findObjects([&](const ObjectData& record) {
        const auto* object = record.as<ProxyObjectData>();
        return object && solids.count(object->owner) && object->originalClass.dxfName == "ACSH_HISTORY_CLASS";
    });
    if (histories.empty())
        return {};
    for (const OdDbObjectId id : histories) {
        if (id.ownerId().data<Solid3dData>())
            copies.copyOf<Solid3dData>(id.ownerId()).history = {};
        notices.add(OdDbNotices::Converted, "solid to one without its history");
    }
    const std::unordered_set<OdDbObjectId> whole(histories.begin(), histories.end());
    OdDbObjectIdArray dropped =
        database.findObjects([&](const ObjectData& record) { return hasOwnerAmong(record, whole); });
    dropped.insert(dropped.end(), histories.begin(), histories.end());
    return dropped;
}
