/*
 * Runs a description in one of two directions, chosen by the constructor. With a reader, each
 * field is read from the bits and appended to the current chain; without one, it is taken from the
 * chain and handed to the writer, if there is one. The first chain is the object itself, and
 * further ones hold groups that were set aside until from() makes them current. Two switches,
 * m_noBits and m_noGroups, turn off one side for a while, so that the same field calls can serve
 * bits or groups alone.
 */
#include "kit/dwg/groups/group_io.h"

#include "kit/base/dxf_code.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"

namespace dwg {
namespace {

/// Stands in a chain for the groups that were set aside there.
constexpr int kAsideCode = -100;
// Index and true colour codes run in parallel: 62 goes with 420, 64 with 422 and 69 with 427.
constexpr int kFirstColor = 62, kFirstTrueColor = 420, kLastTrueColor = 427;

// Integers are narrowed from 64 bits. Types other than numbers give an empty value if the group
// holds something else.
template <class T> T valueOf(const OdResBuf& group) {
    if constexpr (std::is_integral_v<T>)
        return T(group.getInt64());
    else if constexpr (std::is_same_v<T, double>)
        return group.getDouble();
    else
        return group.holds<T>() ? std::get<T>(group.value()) : T();
}

/// A point without z is two numbers among the groups.
OdResBufChain withFlatPointsJoined(const OdResBufChain& groups) {
    // Code 10 with 1.5 followed by code 20 with 2.5 becomes one group 10 with (1.5, 2.5, 0). A
    // joined group no longer holds a double, so nothing further is joined to it.
    OdResBufChain joined;
    for (const OdResBuf& group : groups) {
        OdResBuf* x = joined.empty() ? nullptr : &joined.back();
        if (x && x->holds<double>() && OdDxfCode::type(x->restype()) == OdDxfCode::Point &&
            group.restype() == x->restype() + 10)
            x->value() = OdGePoint3d(x->getDouble(), group.getDouble(), 0);
        else
            joined.push_back(group);
    }
    return joined;
}

} // namespace

GroupIo::GroupIo(FieldReader& reader)
    : m_reader(&reader), m_version(reader.version()), m_chain(&m_chains.emplace_back()) {}

// The budget bounds all repeats of the object together: 10 groups allow 104.
GroupIo::GroupIo(const OdResBufChain& groups, DwgVersion version, FieldWriter* writer)
    : m_writer(writer), m_version(version), m_chain(&m_chains.emplace_back(Chain{withFlatPointsJoined(groups)})),
      m_budget(4 * groups.size() + 64) {}

const ObjectData& GroupIo::record() const {
    static const ObjectData none;
    if (m_reader)
        return *m_reader->idOf(m_reader->own).data();
    return m_writer ? *m_writer->plan.database().getOdDbObjectId(m_writer->own).data() : none;
}

OdResBufChain GroupIo::groups() const {
    OdResBufChain out;
    flatten(m_chains.front(), out);
    return out;
}

void GroupIo::flatten(const Chain& chain, OdResBufChain& out) const {
    // A placeholder holds the index of its chain, whose groups come out in its place, even if that
    // chain holds placeholders itself.
    for (const OdResBuf& group : chain.groups)
        group.restype() == kAsideCode ? flatten(m_chains[size_t(group.getInt64())], out) : out.push_back(group);
}

bool GroupIo::tookAll() const {
    return std::all_of(m_chains.begin(), m_chains.end(), [](auto& chain) { return chain.next == chain.groups.size(); });
}

const OdResBuf* GroupIo::take(int code) {
    // nextCode() gives 0 at the end of the chain, so code 0 must be ruled out before the
    // comparison, or a field without a group would index past the end.
    return code && nextCode() == code ? &m_chain->groups[m_chain->next++] : nullptr;
}

template <class Bits, class T> void GroupIo::exchangeBits(Bits bits, T& value) {
    if (m_reader && !m_noBits)
        bits(*m_reader, value);
    else if (m_writer && !m_noBits)
        bits(*m_writer, value);
}

template <class T, class Bits> T GroupIo::field(int code, T value, Bits bits) {
    // The order serves both directions: a taken group replaces the default before the bits are
    // written, and a value read from the bits is complete before it becomes a group.
    if (const OdResBuf* found = take(code))
        value = valueOf<T>(*found);
    exchangeBits(bits, value);
    if (m_reader)
        group(code, std::conditional_t<std::is_integral_v<T>, int64_t, T>(value));
    return value;
}

bool GroupIo::b(int code, bool fallback) {
    return field(code, fallback, [](auto& io, bool& value) { io.b(value); });
}

int GroupIo::rc(int code, int fallback) {
    return field(code, fallback, [](auto& io, int& value) { io.rc(value); });
}

int GroupIo::bs(int code, int fallback) {
    // The default is cut to 16 bits with a sign, so 40000 comes back as -25536; callers that need
    // the unsigned value mask it.
    return field(code, int16_t(fallback), [](auto& io, int16_t& value) { io.bs(value); });
}

int GroupIo::bl(int code, int fallback) {
    return field(code, fallback, [](auto& io, int& value) { io.bl(value); });
}

double GroupIo::bd(int code, double fallback) {
    return field(code, fallback, [](auto& io, double& value) { io.bd(value); });
}

// A point without z is a group for each coordinate.
OdGePoint3d GroupIo::pointGroups(int code, OdGePoint3d point) {
    // Joined and three-dimensional points are one group. Otherwise x and y are taken one by one,
    // and a coordinate without a group keeps its default, as z does.
    if (nextCode() == code && code && m_chain->groups[m_chain->next].holds<OdGePoint3d>())
        return take(code)->getPoint3d();
    point.x = group(code, point.x).getDouble();
    point.y = group(code ? code + 10 : 0, point.y).getDouble();
    return point;
}

OdGePoint3d GroupIo::point(int code, const OdGePoint3d& fallback) {
    const auto bits = [](auto& io, OdGePoint3d& value) { io.bd(value); };
    // Towards bits the groups are already taken, so the field itself gets code 0 and can't take
    // another.
    return m_reader ? field(code, fallback, bits) : field(0, pointGroups(code, fallback), bits);
}

void GroupIo::plainPoint(int code) {
    if (m_reader) {
        for (const int axis : {code, code + 10})
            field(axis, 0.0, [](auto& io, double& value) { io.rd(value); });
        return;
    }
    field(0, pointGroups(code, {}), [](auto& io, OdGePoint3d& value) {
        io.rd(value.x);
        io.rd(value.y);
    });
}

OdString GroupIo::text(int code, const OdString& fallback) {
    return field(code, fallback, [](auto& io, OdString& value) { io.text(value); });
}

OdDbObjectId GroupIo::id(Reference kind, int code, OdDbObjectId fallback) {
    return field(code, fallback, [kind](auto& io, OdDbObjectId& value) { io.id(kind, value); });
}

// Towards groups the id stands in for the name until all objects are read.
OdDbObjectId GroupIo::symbol(OdDbTableType table, int code, OdDbObjectId fallback) {
    // A trial takes the name but doesn't look it up, as there is no database to search; the
    // default stands in.
    if (const OdResBuf* name = take(code); name && m_writer)
        fallback = m_writer->plan.database().findSymbol(table, name->getString());
    return id(HardPointer, m_reader ? code : 0, fallback);
}

OdCmColor GroupIo::colorGroups(int code, const OdCmColor& color) {
    const int trueCode = code - kFirstColor + kFirstTrueColor;
    // Towards bits a missing index group leaves the default, and a true colour alone isn't taken.
    if (code == 0 || (!m_reader && nextCode() != code))
        return color;
    const int index = group(code, int64_t(color.colorIndex())).getInt32();
    // The true colour group follows the index and wins over it when both are there.
    if (m_reader ? color.isByColor() : nextCode() == trueCode)
        return OdCmEntityColor::fromRgb(OdRgb(group(trueCode, int64_t(color.rgb())).getInt32()));
    return OdCmEntityColor::fromIndex(index);
}

template <class Bits> OdCmColor GroupIo::colorField(int code, OdCmColor value, Bits bits) {
    if (!m_reader)
        value = colorGroups(code, value);
    exchangeBits(bits, value);
    if (m_reader)
        colorGroups(code, value);
    return value;
}

void GroupIo::color(int code) {
    colorField(code, {}, [](auto& io, OdCmColor& value) { io.color(value); });
}

OdCmColor GroupIo::trueColor(int code, const OdCmColor& fallback) {
    return colorField(code, fallback, [](auto& io, OdCmColor& value) { io.trueColor(value); });
}

QByteArray GroupIo::bytes(int code, const QByteArray& fallback) {
    return field(code, fallback, [](auto& io, QByteArray& value) { io.bytes(value, io.bl(size_t(value.size()))); });
}

void GroupIo::mark(int code, const char* text) {
    if (m_reader && !m_noGroups)
        m_chain->groups.emplace_back(code, text);
    // Towards bits the mark may be missing, and its text isn't compared.
    take(code);
}

OdResBuf GroupIo::group(int code, OdResBuf::Value value) {
    const OdResBuf* found = take(code);
    const OdResBuf result = found ? *found : OdResBuf(code, std::move(value));
    if (m_reader && code && !m_noGroups)
        m_chain->groups.push_back(result);
    return result;
}

int GroupIo::nextCode() const {
    return !m_reader && !m_noGroups && m_chain->next < m_chain->groups.size() ? m_chain->groups[m_chain->next].restype()
                                                                              : 0;
}

int GroupIo::groupsWith(int code) const {
    const auto has = [code](const OdResBuf& group) { return group.restype() == code; };
    return m_reader ? 0 : int(std::count_if(m_chain->groups.begin() + long(m_chain->next), m_chain->groups.end(), has));
}

void GroupIo::repeat(int64_t count, const Part& part) {
    if (m_reader && !m_noBits)
        m_reader->checkCount(size_t(count));
    // A negative count turns into a huge unsigned one and fails here as well. Nested repeats draw
    // on the same budget: of 104, an outer 100 leaves 4, so an inner 5 throws.
    if (!m_reader && size_t(count) > std::exchange(m_budget, m_budget - size_t(count)))
        throw Damage("a count is larger than the data");
    for (; count > 0 && !(m_reader && m_reader->in.overrun()); --count)
        part();
}

void GroupIo::ids(Reference kind, int code, int count) {
    repeat(count, [&] { id(kind, code); });
}

void GroupIo::with(bool& mode, const Part& part) {
    const bool outer = std::exchange(mode, true);
    part();
    mode = outer;
}

void GroupIo::inTwoSteps(const Part& bits, const Part& groups, const std::function<void(bool)>& between) {
    // The source side runs first and fills the caller's variables; the other side then takes them
    // as its defaults. Both parts must therefore work on the same variables.
    m_reader ? with(m_noGroups, bits) : with(m_noBits, groups);
    if (between)
        between(m_reader);
    m_simplified = true;
    m_reader ? with(m_noBits, groups) : with(m_noGroups, bits);
}

void GroupIo::onlyIf(bool hasBits, const Part& part) {
    if (hasBits)
        return part();
    // Towards bits the part still takes its groups, or they would block the fields behind them.
    // Having taken some means that the bits say less.
    const size_t before = m_chain->next;
    if (!m_reader)
        with(m_noBits, part);
    m_simplified |= m_chain->next != before;
}

GroupIo::Aside GroupIo::asideWhile(const std::function<bool(int)>& belongs) {
    // Growing the deque moves no chain, so m_chain stays valid. Towards groups the placeholder
    // goes into the current chain now, which fixes where the groups will appear although their
    // fields are read later.
    Chain& chain = m_chains.emplace_back();
    if (m_reader)
        group(kAsideCode, int64_t(m_chains.size() - 1));
    while (nextCode() && belongs(nextCode()))
        chain.groups.push_back(*take(nextCode()));
    return Aside(m_chains.size() - 1);
}

GroupIo::Aside GroupIo::aside(Codes codes, size_t most) {
    return asideWhile([&](int code) {
        // Tested before the codes, so a true colour never lowers `most`.
        if (code >= kFirstTrueColor && code <= kLastTrueColor)
            return true;
        return std::find(codes.begin(), codes.end(), code) != codes.end() && most-- > 0;
    });
}

GroupIo::Aside GroupIo::asideUntil(int code) {
    return asideWhile([code](int next) { return next != code; });
}

void GroupIo::from(Aside aside, const Part& part) {
    // Fields in `part` take from or append to the chain set aside; the outer one then goes on
    // where it stopped.
    Chain* outer = std::exchange(m_chain, &m_chains[aside]);
    part();
    m_chain = outer;
}

} // namespace dwg
