#pragma once

#include "kit/db/records/symbols.h"
#include "kit/dwg/io/field_io.h"

#include <deque>

namespace dwg {

class FieldReader;
class FieldWriter;

/// Carries the fields of one object between bits and DXF groups, in either direction, as a description calls for them
/// in the order of the bits. Each method takes the group code and returns the value.
///
/// Towards bits, a field takes the next group if that has its code, and else its default. Code 0 is a field that has no
/// group: it is skipped when read and written with its default.
class GroupIo {
public:
    using Part = std::function<void()>;
    using Codes = std::initializer_list<int>;
    /// Groups that stand earlier than their bits.
    enum Aside : size_t {};

    /// Towards groups.
    explicit GroupIo(FieldReader& reader);
    /// Towards bits; without a writer it only tries.
    GroupIo(const OdResBufChain& groups, DwgVersion version, FieldWriter* writer);

    bool towardsGroups() const { return m_reader; }
    bool since(DwgVersion version) const { return m_version >= version; }
    /// The object at hand; an empty one while only trying.
    const ObjectData& record() const;
    /// Towards groups: the result.
    OdResBufChain groups() const;
    /// Towards bits: no group is left over.
    bool tookAll() const;
    /// Towards bits: they may say less than the groups did.
    bool simplified() const { return m_simplified; }

    bool b(int code, bool fallback = false);
    int rc(int code, int fallback = 0);
    int bs(int code, int fallback = 0);
    int bl(int code, int fallback = 0);
    double bd(int code, double fallback = 0);
    OdGePoint3d point(int code, const OdGePoint3d& fallback = {});
    void plainPoint(int code); ///< two raw doubles
    OdString text(int code, const OdString& fallback = {});
    OdDbObjectId id(Reference kind, int code, OdDbObjectId fallback = {});
    /// A reference whose group is the record's name.
    OdDbObjectId symbol(OdDbTableType table, int code, OdDbObjectId fallback);
    void color(int code);
    OdCmColor trueColor(int code, const OdCmColor& fallback = {});
    QByteArray bytes(int code, const QByteArray& fallback = {}); ///< behind their count

    /// Groups that have no bits.
    OdResBuf group(int code, OdResBuf::Value value);
    void mark(int code, const char* text);
    void subclass(const char* name) { mark(100, name); }

    /// Towards bits: the code of the next group, and how many of those left have a code. Else 0.
    int nextCode() const;
    int groupsWith(int code) const;
    void repeat(int64_t count, const Part& part);
    void ids(Reference kind, int code, int count);

    /// Visits `count` elements of a list, which grows as needed.
    template <class T, class Each> void items(std::vector<T>& all, int64_t count, Each each) {
        size_t index = 0;
        repeat(count, [&] { each(index++ < all.size() ? all[index - 1] : all.emplace_back()); });
    }
    /// The same behind a count of 32 bits.
    template <class T, class Each> void list(int countCode, std::vector<T>& all, Each each) {
        items(all, bl(countCode, int(all.size())), each);
    }

    /// For forms whose bits and groups have too little in common: one part describes each, with the defaults carrying
    /// the values between them. `bits` runs without groups and `groups` without bits, the source first; `between` gets
    /// whether the direction is towards groups.
    void inTwoSteps(const Part& bits, const Part& groups, const std::function<void(bool)>& between = {});
    /// Hands the reader or the writer to `exchange`, for a part that is described in kit/dwg/fields.
    template <class Exchange> void withBits(Exchange exchange) {
        if (m_reader)
            exchange(*m_reader);
        else if (m_writer)
            exchange(*m_writer);
    }
    /// Fields that only some versions have; their groups are passed over in the others.
    void onlyIf(bool hasBits, const Part& part);
    /// Sets aside the next groups, as long as they have one of the codes. True colours don't count towards `most`.
    Aside aside(Codes codes, size_t most = SIZE_MAX);
    Aside asideUntil(int code);
    /// Lets `part` go on with the groups that were set aside.
    void from(Aside aside, const Part& part);

private:
    struct Chain {
        OdResBufChain groups;
        size_t next = 0;
    };

    template <class T, class Bits> T field(int code, T value, Bits bits);
    template <class Bits> OdCmColor colorField(int code, OdCmColor value, Bits bits);
    OdCmColor colorGroups(int code, const OdCmColor& color);
    OdGePoint3d pointGroups(int code, OdGePoint3d point);
    template <class Bits, class T> void exchangeBits(Bits bits, T& value);
    void with(bool& mode, const Part& part);
    const OdResBuf* take(int code);
    Aside asideWhile(const std::function<bool(int)>& belongs);
    void flatten(const Chain& chain, OdResBufChain& out) const;

    FieldReader* m_reader = nullptr;
    FieldWriter* m_writer = nullptr;
    bool m_noBits = false, m_noGroups = false, m_simplified = false;
    DwgVersion m_version;
    std::deque<Chain> m_chains;
    Chain* m_chain;
    size_t m_budget = 0; ///< towards bits: the repeats that the groups can account for
};

} // namespace dwg
