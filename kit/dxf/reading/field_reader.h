#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dxf/fields/field_io.h"
#include "kit/dxf/groups/scanner.h"
#include "kit/dxf/reading/piece.h"

#include <unordered_map>

namespace dxf {

/// Fills fields from the groups of one record.
///
/// Files put groups into any order, so a call takes the first group of its code that nobody has taken yet, and leaves
/// the field alone when there is none. Where a code has several meanings, the descriptions narrow the range that is
/// searched. Counts in the file are never believed: a list is as long as its groups are many.
class FieldReader {
public:
    static constexpr bool kReading = true;

    FieldReader(const FileFacts& facts, OdDbLoader::Worker& worker, Piece& piece);

    /// Takes the groups of `record` one by one from now on.
    void start(RawRecord& record);
    DwgVersion version() const { return m_facts.version; }
    /// Whether groups that came with a version are in question. A reader goes by what it meets.
    static constexpr bool knows(DwgVersion) { return true; }
    const FileFacts& facts() const { return m_facts; }
    void note(OdDbNotices::Type type, const OdString& text) { ++m_piece.notices[{type, text}]; }

    // Values

    template <class T> void field(int code, T& value) {
        if (Group* group = find(code))
            take(*group, value);
    }
    /// A field that is left out when it has the `usual` value.
    template <class T> void optional(int code, T& value, const std::remove_const_t<T>& usual) {
        value = usual;
        field(code, value);
    }
    /// A value that is no field: the writer writes and returns the argument, the reader returns what it finds.
    template <class T> T value(int code, T result) {
        field(code, result);
        return result;
    }
    /// Does nothing in the writer.
    template <class T, class Value> static void set(T& field, Value&& value) { field = T(std::forward<Value>(value)); }
    /// A group that only the writer cares for.
    template <class T> void constant(int code, const T&) { skip(code); }
    /// Whether a group is there; the writer answers with the second argument.
    bool present(int code, bool = false) { return find(code); }
    template <class T> static T& part(Rare<T>& rare) { return rare.ensure(); }
    void handle(int code, OdDbHandle& value);
    /// Groups 3 and a last group 1.
    void longText(OdString& text);
    void bytes(int code, QByteArray& value);
    void bodyText(QByteArray& text);

    // References

    /// A symbol by its name, which is `fallback` when the group is missing or empty.
    void name(int code, Table table, OdDbObjectId& id, std::string_view fallback);
    void layerName(OdDbObjectId& id);
    /// Null is ByLayer.
    void linetypeName(OdDbObjectId& id);
    void arrowName(int code, OdDbObjectId& id);
    void ownName(int code, SymbolData& symbol) { field(code, symbol.name); }
    /// The writer tells which objects get into the file.
    static bool isLiving(OdDbObjectId) { return true; }
    static OdDbObjectIdArray& living(OdDbObjectIdArray& ids) { return ids; }
    BlockRecordData& blockOf(const BlockBeginData&) { return m_piece.blockHeads.emplace_back(); }

    // Lists

    /// One group for each element.
    template <class T> void each(int code, std::vector<T>& list) {
        list.reserve(list.size() + count(code));
        forEachRun(code, [&] { take(*m_begin, list.emplace_back()); });
    }
    template <size_t size> void each(int code, std::array<double, size>& list) {
        for (double& element : list)
            field(code, element);
    }
    /// Each element begins with a group `firstCode`.
    template <class T, class Describe> void list(int firstCode, std::vector<T>& list, Describe describe) {
        list.reserve(count(firstCode));
        forEachRun(firstCode, [&] { describe(list.emplace_back()); });
    }
    /// Calls `use` for each range from one group of this code to the next.
    template <class Use> void forEachRun(int code, Use use) {
        for (Group* first = find(code); first;) {
            Group* next = search(first + 1, code);
            narrowed(first, next ? next : m_end, use);
            first = next;
        }
    }

    // Ranges

    /// A subclass marker that the reader needs not look at.
    static void marker(const char*) {}
    /// The groups between a marker and the next; all, when the file lacks it.
    template <class Describe> void subclass(const char* name, Describe describe) { within(name, describe); }
    /// The same for a marker that was written before.
    template <class Describe> void within(const char* name, Describe describe) {
        Group* marker = findMarker(name);
        Group* next = marker ? search(marker + 1, kMarker) : nullptr;
        narrowed(marker ? marker + 1 : m_begin, next ? next : m_end, describe);
    }
    template <class Describe> void upTo(int code, Describe describe) {
        Group* end = find(code);
        narrowed(m_begin, end ? end : m_end, describe);
    }
    /// The groups behind one that is written with this text.
    template <class Describe> void from(int code, const char*, Describe describe) {
        if (Group* first = find(code))
            narrowed(first + 1, m_end, describe);
    }

    // What has no description

    /// All that is left.
    void buffers(OdResBufChain& chain);
    /// All from the marker after `lastKnownMarker` on.
    void carried(const char* lastKnownMarker, OdResBufChain& groups);
    void proxy(ProxyEntityData& entity);
    void proxy(ProxyObjectData& object);

    // For reading alone

    /// Handle, owner, reactors and extension dictionary; and the extended data, which it cuts off.
    void objectFrame(ObjectData& record, Item& item);
    bool namesSymbols() const { return m_namesSymbols; }
    /// A group that is there.
    OdResBuf takeBuffer(int code) { return takeBuffer(*find(code), false); }
    std::string_view takeWord(int code);
    /// Looks without taking.
    int64_t peek(int code);
    int firstCode();
    bool comesFirst(int code) { return firstCode() == code; }
    /// Whether there is a group `code` with no group `rival` behind it.
    bool comesLast(int code, int rival);
    bool hasMarker(const char* name) { return findMarker(name); }
    void skipPast(const char* marker);

private:
    static constexpr int kTaken = -1, kMarker = 100;

    Group* search(Group* group, int code) const {
        for (; group < m_end; ++group)
            if (group->code == code)
                return group;
        return nullptr;
    }
    Group* find(int code) { return m_record->codes[size_t(code)] ? search(m_begin, code) : nullptr; }
    Group* findMarker(std::string_view name);
    size_t count(int code);
    void skip(int code);
    template <class Use> void narrowed(Group* begin, Group* end, Use& use) {
        Group* const outerBegin = std::exchange(m_begin, begin);
        Group* const outerEnd = std::exchange(m_end, end);
        use();
        m_begin = outerBegin;
        m_end = outerEnd;
    }

    int64_t takeInteger(Group& group);
    double takeReal(Group& group);
    OdDbHandle takeHandle(Group& group);
    QByteArray takeBytes(Group& group);
    OdResBuf takeBuffer(Group& group, bool keepsFlatPoints);
    /// The y or z of a point.
    double takeCoordinate(Group* expected, int code, double absent);
    template <class T> std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>> take(Group& group, T& value) {
        value = T(takeInteger(group));
    }
    void take(Group& group, double& value) { value = takeReal(group); }
    void take(Group& group, OdLineWeight& value);
    void take(Group& group, OdString& value);
    void take(Group& group, OdDbObjectId& value) { value = m_worker.idOf(takeHandle(group)); }
    void take(Group& group, OdGePoint2d& value);
    void take(Group& group, OdGePoint3d& value);
    void take(Group& group, OdGeVector2d& value);
    void take(Group& group, OdGeVector3d& value);
    void take(Group& group, OdGeScale3d& value);

    OdDbObjectId idOfName(Table table, std::string_view name);
    void takeBuffers(Group* begin, Group* end, OdResBufChain& chain, bool keepsFlatPoints);
    void extendedData(ObjectData& record);
    void applicationGroups(ObjectData& record);
    void proxyContents(ClassData& originalClass, CarriedData& contents, bool isEntity, QByteArray& graphics);

    const FileFacts& m_facts;
    OdDbLoader::Worker& m_worker;
    Piece& m_piece;
    RawRecord* m_record = nullptr;
    Group* m_begin = nullptr;
    Group* m_end = nullptr;
    double m_elevation = 0; ///< The z of points that have none, in files up to R10.
    bool m_namesSymbols = false;
    std::array<std::unordered_map<std::string_view, OdDbObjectId>, kSymbolTableCount> m_names;
};

} // namespace dxf
