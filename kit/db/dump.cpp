/*
 * Turns records into text by walking their fields beside those of a default record of the same
 * type and writing a line where they differ. Dumper is the visitor: record() starts it,
 * forEachFieldPair() calls it back with pairs of fields, and add() either descends into a nested
 * value or ends in line(). m_path holds the way from the record to the current field, so whoever
 * extends it must cut it back afterwards. The textOf() overloads spell the single values.
 */
#include "kit/db/dump.h"

#include "kit/db/database.h"
#include "kit/db/fields.h"

#include <QCryptographicHash>

#include <charconv>

namespace {

/// What two formats compute in different ways (degrees, ratios) differs in the last digits, or by noise about zero.
QByteArray textOf(double value) {
    // Room for a sign, 12 digits, a point with leading zeros and an exponent, so the conversion
    // can't run out of space.
    char digits[32];
    // 0.1 + 0.2 and 0.3 both give 0.3, and -1e-15 gives 0 without a sign.
    const auto end =
        std::to_chars(digits, std::end(digits), std::abs(value) < 1e-13 ? 0 : value, std::chars_format::general, 12);
    return QByteArray(digits, int(end.ptr - digits));
}

QByteArray hex(uint64_t value) {
    return QByteArray::number(qulonglong(value), 16).toUpper();
}

QByteArray textOf(const OdString& text) {
    // Backslashes must be replaced first, or those that the other replacements put in would be
    // doubled. With line breaks escaped, a text can't split its line of the dump.
    return '"' + text.toUtf8().replace('\\', "\\\\").replace('\n', "\\n").replace('\r', "\\r").replace('\0', "\\0") +
           '"';
}

QByteArray textOf(const QByteArray& bytes) {
    // Long data is told by size and digest, which shows that two differ but not where.
    if (bytes.size() <= 16)
        return '<' + bytes.toHex() + '>';
    return QByteArray::number(bytes.size()) + " bytes " +
           QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex();
}

QByteArray textOf(OdDbObjectId id) {
    return id.isValid() ? '#' + hex(id.handle()) : "none";
}

QByteArray textOf(OdCmEntityColor color) {
    return hex(color.color());
}

QByteArray textOf(const OdCmColor& color) {
    // If either name is set both are written, an empty one as a pair of quotes, so that the book
    // can't be taken for the colour.
    const bool named = !color.colorName().isEmpty() || !color.bookName().isEmpty();
    return textOf(color.entityColor()) +
           (named ? ' ' + textOf(color.bookName()) + ' ' + textOf(color.colorName()) : "");
}

QByteArray textOf(OdCmTransparency transparency) {
    return hex(transparency.word());
}

QByteArray textOf(std::monostate) {
    return "nothing";
}

template <class T> auto textOf(T value) -> std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>, QByteArray> {
    return QByteArray::number(qlonglong(value));
}

template <class T> auto textOf(const T& point) -> decltype(point.y, QByteArray()) {
    QByteArray text = '(' + textOf(point.x) + ' ' + textOf(point.y);
    // The size tells whether there is a z; the branch isn't compiled for a type without one.
    if constexpr (sizeof point == 3 * sizeof(double))
        text += ' ' + textOf(point.z);
    return text + ')';
}

// Must stand below the other overloads: for a fundamental type such as double, the call in the
// lambda finds only what was declared before it.
QByteArray textOf(const OdResBuf& group) {
    return textOf(group.restype()) + ' ' + std::visit([](const auto& value) { return textOf(value); }, group.value());
}

template <class T> bool isShown(const T& element) {
    if constexpr (std::is_same_v<T, OdDbObjectId>)
        return element.isValid();
    else if constexpr (std::is_same_v<T, DictionaryData::Entry>)
        return element.object.isValid();
    else if constexpr (std::is_same_v<T, SortentsTableData::Entry>)
        return element.entity.isValid();
    else
        return true;
}

template <class T> const T& defaultOf() {
    static const T value{};
    return value;
}

class Dumper {
public:
    QByteArray text;

    void record(const ObjectData& record) {
        visitRecord(record, [&](const auto& data) {
            forEachFieldPair(data, defaultOf<std::decay_t<decltype(data)>>(), *this);
        });
    }

    template <class T> void operator()(std::string_view name, const T& value, const T& usual) {
        const int outer = m_path.size();
        m_path += (outer ? "." : "") + QByteArray(name.data(), int(name.size()));
        add(value, &usual);
        m_path.truncate(outer);
    }

private:
    /// `usual` is null for the element of a list, which shows whatever its value.
    template <class T> void add(const T& value, const T* usual) {
        if constexpr (std::is_same_v<T, CarriedData>) {
            addCarried(value);
        } else if constexpr (kHasFields<T>) {
            // A list element whose fields all have their defaults would leave no trace, so an
            // unchanged length of the text is answered with a line of its own.
            const int before = text.size();
            forEachFieldPair(value, usual ? *usual : defaultOf<T>(), *this);
            if (!usual && text.size() == before)
                line("default");
        } else if constexpr (kIsRare<T>) {
            if (value)
                add(*value, &**usual);
        } else if constexpr (kIsList<T>) {
            if (!usual || !sameValue(value, *usual))
                addList(value);
        } else if (!usual || !sameValue(value, *usual)) {
            // Values may differ and still read the same in 12 digits; then no line is written.
            // List elements have no `usual` and are written in any case.
            if (const QByteArray shown = textOf(value); !usual || shown != textOf(*usual))
                line(shown);
        }
    }

    /// In the form that tells least of the file: where there are groups or values, the bits only repeat them.
    void addCarried(const CarriedData& carried) {
        const CarriedData& none = defaultOf<CarriedData>();
        if (!carried.groups.empty())
            (*this)("groups", carried.groups, none.groups);
        else if (!carried.streams->values.empty())
            (*this)("values", carried.streams->values, none.groups);
        else
            addStreams(*carried.streams, *none.streams);
    }

    // Takes a copy because one field is overwritten with its default, which makes the pair equal
    // there and keeps it out of the dump.
    void addStreams(DwgStreamsData streams, const DwgStreamsData& none) {
        streams.maintenance = none.maintenance; // that of the file
        (*this)("streams", streams, none);
    }

    template <class List> void addList(const List& list) {
        const int outer = m_path.size();
        int index = 0;
        for (const auto& element : list) {
            // Skipped before the index is counted up, so an entry without an object leaves no gap
            // in the numbers.
            if (!isShown(element))
                continue;
            m_path += '[' + QByteArray::number(index++) + ']';
            // The null pointer needs its type, as T can't be deduced from a bare nullptr.
            add(element, decltype (&element)(nullptr));
            m_path.truncate(outer);
        }
    }

    void line(const QByteArray& value) { text += "  " + m_path + " = " + value + '\n'; }

    QByteArray m_path;
};

} // namespace

QByteArray dumpRecord(const ObjectData& record) {
    Dumper dumper;
    dumper.record(record);
    return dumper.text;
}

QByteArray dumpDrawing(const OdDbDatabase& database) {
    Dumper dumper;
    dumper.text = "Header\n";
    dumper.record(database.header());
    for (const OdDbObjectId id : database.allObjects()) {
        dumper.text += textOf(id) + ' ' + kindName(id.data()->kind) + '\n';
        dumper.record(*id.data());
    }
    return dumper.text;
}
