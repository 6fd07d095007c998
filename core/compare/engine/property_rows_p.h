#pragma once

// How the tables of comparable properties are written. One row holds all that is to be known of a property:
//
//     {5, general, QT_TR_NOOP("厚度"), "Thickness", &CircleData::thickness},
//     {21, geometry, QT_TR_NOOP("圆心"), always, [](const CircleData& c) { return ...; }},
//
// The namespace is the context of translation, and what QT_TR_NOOP marks in it is translated there.

#include "core/compare/engine/digest_p.h"
#include "core/compare/engine/values.h"
#include "kit/db/records/record.h"
#include "kit/db/records/symbols.h"

#include <QCoreApplication>

#include <functional>
#include <optional>
#include <unordered_map>

namespace WfDiffTr {

/// What belongs to a whole drawing, looked up once and then read by many threads.
struct DrawingFacts {
    explicit DrawingFacts(const OdDbDatabase& database);
    /// Looks up the attribute definitions of a block beforehand, since many references ask for them.
    void prepare(OdDbObjectId block);
    const std::vector<OdDbObjectId>& attributeDefinitions(OdDbObjectId block) const;

    const OdDbDatabase& database;
    bool plotsByColor = false;
    OdDbObjectId annotationScale;

private:
    std::unordered_map<OdDbObjectId, std::vector<OdDbObjectId>> m_definitions;
};

/// The entity that a row reads.
class Subject {
public:
    Subject(OdDbObjectId entityId, const DrawingFacts& drawingFacts)
        : id(entityId), entity(*entityId.data<EntityData>()), drawing(drawingFacts) {}

    template <class Data> const Data& data() const { return static_cast<const Data&>(entity); }
    /// Of a dimension or leader; looked up once for all rows.
    const DimVars& dimVars() const;
    /// The factor of the current annotation scale; nothing unless the entity follows it.
    std::optional<double> annotationFactor() const;

    const OdDbObjectId id;
    const EntityData& entity;
    const DrawingFacts& drawing;

private:
    mutable std::optional<DimVars> m_dimVars;
};

// What getters return beside numbers, texts, points and lists of them. An empty optional is no value. A pointer to a
// text is a name, whose letter case means nothing; a null one is no value.

/// A word of the program, as its source text.
struct Word {
    const char* source;
};

/// A name that is shown as a word, and compared without regard to case.
struct WordForName {
    const char* word;
    OdString name;
};

/// A list of numbers that is not built while only its hash is wanted.
template <class NumberAt> struct Numbers {
    size_t count;
    NumberAt at;
};
template <class NumberAt> Numbers(size_t, NumberAt) -> Numbers<NumberAt>;

inline WfDiffValue valueOf(Word word) {
    return WfDiffText{QString(word.source), true, {}};
}
inline WfDiffValue valueOf(const WordForName& value) {
    return WfDiffText{QString(value.word), true, value.name.toLower()};
}
inline WfDiffValue valueOf(const QString& text) {
    return WfDiffText{text, false, {}};
}
/// A text that is compared without regard to case.
inline WfDiffText nameText(const QString& name) {
    return {name, false, name.toCaseFolded()};
}
inline WfDiffValue valueOf(const OdString* name) {
    return name ? nameText(*name) : WfDiffValue();
}
WfDiffValue valueOf(OdLineWeight weight);
template <class NumberAt> WfDiffValue valueOf(const Numbers<NumberAt>& numbers) {
    std::vector<double> list;
    for (size_t i = 0; i < numbers.count; ++i)
        list.push_back(numbers.at(i));
    return list;
}
template <class T> WfDiffValue valueOf(const T& value) {
    if constexpr (std::is_base_of_v<QString, T>)
        return valueOf(static_cast<const QString&>(value));
    else if constexpr (std::is_same_v<T, OdCmColor>)
        return value.entityColor();
    else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
        return int(value);
    else
        return value;
}
template <class T> WfDiffValue valueOf(const std::optional<T>& value) {
    return value ? valueOf(*value) : WfDiffValue();
}

// Adds a value to a hash. Equal values add the same to the exact part.

inline void addTo(EntityHash& hash, double number) {
    hash.all.add(number);
}
inline void addTo(EntityHash& hash, WfDiffDirection direction) {
    hash.all.add(direction.degrees);
}
inline void addTo(EntityHash& hash, Word word) {
    const size_t size = strlen(word.source);
    hash.all.addBytes(word.source, size);
    hash.exact.addBytes(word.source, size);
}
inline void addTo(EntityHash& hash, const WordForName& value) {
    hash.addExact(QStringView(value.name.toLower()));
}
inline void addTo(EntityHash& hash, const QString& text) {
    hash.addExact(QStringView(text));
}
inline void addTo(EntityHash& hash, OdCmEntityColor color) {
    hash.addExact(uint64_t(color.color()));
}
inline void addTo(EntityHash& hash, const WfDiffText& text) {
    hash.addExact(QStringView(text.identity()));
}
inline void addTo(EntityHash& hash, const OdString* name) {
    Digest digest;
    if (name)
        digest.addName(*name);
    hash.addExact(digest.word());
}
inline void addTo(EntityHash& hash, const OdGePoint2d& p) {
    hash.all.add(p.x);
    hash.all.add(p.y);
}
template <class NumberAt> void addTo(EntityHash& hash, const Numbers<NumberAt>& numbers) {
    hash.addExact(uint64_t(numbers.count));
    for (size_t i = 0; i < numbers.count; ++i)
        hash.all.add(double(numbers.at(i)));
}
template <class T> void addTo(EntityHash& hash, const std::optional<T>& value);
template <class T> void addTo(EntityHash& hash, const std::vector<T>& list);
/// Whole numbers, truth values, and all that has an x, y and z.
template <class T> void addTo(EntityHash& hash, const T& value) {
    if constexpr (std::is_base_of_v<QString, T>) {
        hash.addExact(QStringView(value));
    } else if constexpr (std::is_base_of_v<OdCmEntityColor, T>) {
        hash.addExact(uint64_t(value.color()));
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        hash.addExact(uint64_t(value));
    } else {
        hash.all.add(value.x);
        hash.all.add(value.y);
        hash.all.add(value.z);
    }
}
template <class T> void addTo(EntityHash& hash, const std::optional<T>& value) {
    hash.addExact(uint64_t(value.has_value()));
    if (value)
        addTo(hash, *value);
}
template <class T> void addTo(EntityHash& hash, const std::vector<T>& list) {
    hash.addExact(uint64_t(list.size()));
    for (const T& element : list)
        addTo(hash, element);
}

// The rows

constexpr const char* kAlways = nullptr;

enum RowTraits {
    Plain = 0,
    Hidden = 1,       ///< Compared, but not shown.
    ShownIfAdded = 2, ///< With Hidden: shown all the same when drawing 1 lacks the entity.
    Derived = 4,      ///< Follows from others that are always compared, so it is left out of the hash.
    OnlyHashed = 8,   ///< Never compared: a Derived property follows from it that would take long to hash.
};

struct PropertyRow {
    int id;
    const char *group, *title; ///< Source texts.
    /// The suffixes of the options that select it, blanks between them: all must be on. One that its family lacks, and
    /// `always`, is on.
    const char* options;
    std::function<WfDiffValue(const Subject&)> value;
    std::function<void(const Subject&, EntityHash&)> hash;
    int traits = Plain;
};

using PropertyRows = std::vector<PropertyRow>;

/// A row over the records of one kind. The getter is a member, or takes the record, or that and the subject.
template <class Data> struct RowOf : PropertyRow {
    template <class Getter>
    RowOf(int id, const char* group, const char* title, const char* options, Getter getter, int traits = Plain)
        : PropertyRow{id,
                      group,
                      title,
                      options,
                      [getter](const Subject& subject) { return valueOf(read(getter, subject)); },
                      [getter](const Subject& subject, EntityHash& hash) { addTo(hash, read(getter, subject)); },
                      traits} {}

private:
    template <class Getter> static decltype(auto) read(const Getter& getter, const Subject& subject) {
        const auto& data = static_cast<const Data&>(subject.entity);
        if constexpr (std::is_invocable_v<Getter, const Data&, const Subject&>)
            return getter(data, subject);
        else
            return std::invoke(getter, data);
    }
};

template <class Data> PropertyRows rowsOf(std::initializer_list<RowOf<Data>> rows) {
    return PropertyRows(rows.begin(), rows.end());
}

// Group titles that several kinds share.
constexpr const char* kGeneral = QT_TR_NOOP("常规");
constexpr const char* kGeometry = QT_TR_NOOP("几何图形");
constexpr const char* kTexts = QT_TR_NOOP("文字");
constexpr const char* kOthers = QT_TR_NOOP("其他");
constexpr const char* kLinesAndArrows = QT_TR_NOOP("直线和箭头");

/// The ids of rows that are never shown have no meaning beyond their kind.
constexpr int kHiddenNormal = -1, kHiddenGeometry = -2;

inline WfDiffDirection direction(double radians) {
    return {odToDegrees(radians)};
}

/// The name of a symbol; empty when there is none.
const OdString& nameOf(OdDbObjectId symbol);
/// The same, but null when there is none.
const OdString* knownNameOf(OdDbObjectId symbol);

/// The current annotation scale of what follows it, such as "1:50".
std::optional<QString> annotationScale(const EntityData& entity, const Subject& subject);

/// What all kinds have, in the order in which it is shown.
PropertyRows commonRows(bool withMaterial, bool withAssociative);

} // namespace WfDiffTr
