/*
 * Turns chains of groups into the bytes of Xrecords and extended data and back. Both directions
 * ask storedAs() how the value of a code is laid out, so they agree on its size. Reading throws on
 * a code without a layout; writing leaves such a group out and notes the loss. The decoders of
 * texts and colour words at the end also serve other readers.
 */
#include "kit/dwg/io/group_bytes.h"

#include "kit/base/dxf_code.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"

#include <QVarLengthArray>

namespace dwg {
namespace {

// Extended data store a code in one byte as its distance from this one: 1071 becomes 71.
constexpr int kFirstExtendedCode = 1000;
// The most that the single length byte of a chunk can say.
constexpr size_t kLongestChunk = 255;

enum class Stored { Unknown, Text, Brace, Point, Real, Byte, Short, Long, Wide, Chunk, Handle };

Stored storedAs(int code, GroupForm form) {
    if (form == GroupForm::ExtendedData) {
        if (code < kFirstExtendedCode)
            return Stored::Unknown;
        // These two have their own layouts in extended data alone; in an Xrecord the table below
        // makes them texts.
        if (code == 1002 || code == 1003)
            return code == 1002 ? Stored::Brace : Stored::Handle;
    }
    struct Range {
        int first, last;
        Stored stored;
    };
    // The ranges don't overlap, so their order doesn't matter. A code in a gap, such as 85, ends
    // up as Unknown.
    static constexpr Range kRanges[] = {
        {0, 9, Stored::Text},        {10, 37, Stored::Point},      {38, 59, Stored::Real},
        {60, 79, Stored::Short},     {90, 99, Stored::Long},       {100, 109, Stored::Text},
        {110, 139, Stored::Point},   {140, 149, Stored::Real},     {160, 169, Stored::Wide},
        {170, 179, Stored::Short},   {210, 239, Stored::Point},    {270, 279, Stored::Short},
        {280, 299, Stored::Byte},    {300, 309, Stored::Text},     {310, 319, Stored::Chunk},
        {320, 369, Stored::Handle},  {370, 389, Stored::Short},    {390, 399, Stored::Handle},
        {400, 409, Stored::Short},   {410, 419, Stored::Text},     {420, 429, Stored::Long},
        {430, 439, Stored::Text},    {440, 459, Stored::Long},     {460, 469, Stored::Real},
        {470, 479, Stored::Text},    {480, 481, Stored::Handle},   {999, 1003, Stored::Text},
        {1004, 1004, Stored::Chunk}, {1005, 1005, Stored::Handle}, {1010, 1039, Stored::Point},
        {1040, 1059, Stored::Real},  {1060, 1070, Stored::Short},  {1071, 1071, Stored::Long}};
    for (const Range& range : kRanges)
        if (code >= range.first && code <= range.last)
            return range.stored;
    return Stored::Unknown;
}

uint64_t inFileOrder(uint64_t handle, GroupForm form) {
    // The two forms store the eight bytes of a handle in opposite orders. A swap undoes itself, so
    // reading and writing can both use this: 0x1A becomes 0x1A00000000000000 and the other way
    // round.
    return form == GroupForm::ExtendedData ? __builtin_bswap64(handle) : handle;
}

OdString readText(ByteReader& in, const Dialect& dialect) {
    const size_t length = in.u16();
    if (dialect.since(vR2007))
        return decodeWide(in.take(2 * length));
    // This byte is there before 2007 even if the text is empty, and stands between the length and
    // the characters.
    const OdCodePageId own = odCodePageFromNumber(in.u8());
    return decodeNarrow(in.take(length), own == CP_UNDEFINED ? dialect.codePage() : own);
}

void writeText(Bytes& out, const OdString& text, FieldWriter& io) {
    const bool wide = io.since(vR2007);
    const QByteArray narrow = wide ? QByteArray() : odEncodeText(text, io.codePage());
    const ByteSpan bytes = wide ? wideBytesOf(text) : bytesOf(narrow);
    const size_t length = std::min<size_t>(bytes.size() >> wide, UINT16_MAX);
    if (length << wide < bytes.size())
        io.note(OdDbNotices::Lost, "the end of a text of more than 65,535 characters");
    // Unlike in the summary section, no closing zero is counted or written.
    put<uint16_t>(out, length);
    if (!wide)
        put<uint8_t>(out, io.codePage());
    append(out, bytes.subspan(0, length << wide));
}

OdResBuf::Value readValue(ByteReader& in, int code, GroupForm form, FieldReader& io) {
    switch (storedAs(code, form)) {
    case Stored::Text: return readText(in, io);
    case Stored::Brace: return OdString(in.u8() ? "}" : "{");
    case Stored::Point: return in.get<OdGePoint3d>();
    case Stored::Real: return in.get<double>();
    // A byte is unsigned, while shorts and longs keep their sign: 0xFF gives 255, but 0xFFFF in a
    // short gives -1.
    case Stored::Byte: return int64_t(in.u8());
    case Stored::Short: return int64_t(in.get<int16_t>());
    case Stored::Long: return int64_t(in.get<int32_t>());
    case Stored::Wide: return in.get<int64_t>();
    case Stored::Chunk: return toByteArray(in.take(in.u8()));
    case Stored::Handle: {
        const OdDbHandle handle = inFileOrder(in.u64(), form);
        // These codes keep the bare handle as a number and aren't tied to an object; handleOf()
        // writes the number back as it is.
        if (code >= 320 && code <= 329)
            return int64_t(handle);
        return io.idOf(handle);
    }
    case Stored::Unknown: break;
    }
    // Without a layout the size of the value is unknown, so the start of the next group can't be
    // found either.
    throw Damage("a group has an unknown code");
}

OdDbHandle handleOf(const OdResBuf& group, const PlannedFile& plan) {
    if (!group.holds<OdDbObjectId>())
        return OdDbHandle(group.getInt64());
    // A handle that never had an object here may mean one in another drawing.
    const OdDbObjectId id = group.getObjectId();
    // An object that is valid or erased but isn't written gives 0, so the file doesn't refer to
    // something that it lacks.
    return plan.isWritten(id) || (!id.isValid() && !id.isErased()) ? id.handle() : 0;
}

void writeGroup(Bytes& out, const OdResBuf& group, GroupForm form, FieldWriter& io) {
    const int code = group.restype();
    const Stored stored = storedAs(code, form);
    // A point code without a point, such as a lone number under 20. An Xrecord keeps its place
    // with an empty point; extended data drop the group.
    const bool isStray = stored == Stored::Point && !group.holds<OdGePoint3d>();
    if (stored == Stored::Unknown || (isStray && form == GroupForm::ExtendedData))
        return io.note(OdDbNotices::Lost, "group with a code that DWG doesn't have");
    if (isStray)
        io.note(OdDbNotices::Converted, "stray coordinate among groups to an empty point");
    const auto writeCode = [&] {
        form == GroupForm::Xrecord ? put<uint16_t>(out, code) : put<uint8_t>(out, code - kFirstExtendedCode);
    };
    // Comes after the checks, so that a group that is left out doesn't leave its code behind.
    writeCode();
    switch (stored) {
    case Stored::Text: return writeText(out, group.getString(), io);
    case Stored::Brace: return put<uint8_t>(out, group.getString() == "}");
    case Stored::Point: return put<OdGePoint3d>(out, group.getPoint3d());
    case Stored::Real: return put<double>(out, group.getDouble());
    case Stored::Byte: return put<uint8_t>(out, group.getInt64());
    case Stored::Short: return put<uint16_t>(out, group.getInt64());
    case Stored::Long: return put<uint32_t>(out, group.getInt64());
    case Stored::Wide: return put<uint64_t>(out, group.getInt64());
    case Stored::Handle: return put<uint64_t>(out, inFileOrder(handleOf(group, io.plan), form));
    // Chunks alone get here, as groups with an unknown layout have returned above.
    default: break;
    }
    const QByteArray data = group.getBinaryChunk();
    // Empty data still give one chunk of length 0, because the first round runs regardless. 600
    // bytes become chunks of 255, 255 and 90, with the code repeated before the second and third;
    // readGroups() returns them as three groups.
    for (size_t start = 0; start == 0 || start < size_t(data.size()); start += kLongestChunk) {
        if (start)
            writeCode();
        const ByteSpan chunk = bytesOf(data).subspan(start, kLongestChunk);
        put<uint8_t>(out, chunk.size());
        append(out, chunk);
    }
}

} // namespace

OdResBufChain readGroups(FieldReader& io, size_t size, GroupForm form) {
    io.in.data.need(size);
    QVarLengthArray<uint8_t, 4096> bytes;
    bytes.resize(int(size));
    io.in.data.raw(bytes.data(), size);
    // Collected apart, so that the chain is allocated once and no larger than it has to be.
    QVarLengthArray<OdResBuf, 128> groups;
    // A group needs at least two bytes in either form, so a single byte left at the end is passed
    // over.
    for (ByteReader in(bytes); in.left() >= 2;) {
        const int code = form == GroupForm::Xrecord ? in.get<int16_t>() : in.u8() + kFirstExtendedCode;
        groups.append({code, readValue(in, code, form, io)});
    }
    return {std::make_move_iterator(groups.begin()), std::make_move_iterator(groups.end())};
}

Bytes encodeGroups(FieldWriter& io, const OdResBufChain& groups, GroupForm form) {
    Bytes out;
    for (const OdResBuf& group : groups)
        writeGroup(out, group, form, io);
    // The caller also learns the size from this, which readGroups() has to be given.
    return out;
}

OdString decodeNarrow(ByteSpan bytes, OdCodePageId codePage) {
    // Without a null the search ends at the end of the bytes, and the whole span is decoded.
    const auto size = size_t(std::find(bytes.begin(), bytes.end(), 0) - bytes.begin());
    return odDecodeText({reinterpret_cast<const char*>(bytes.data()), size}, codePage);
}

OdString decodeWide(ByteSpan bytes) {
    size_t length = 0;
    // Halving the size leaves out an odd last byte, so a pair is not read past the end.
    while (length < bytes.size() / 2 && load<uint16_t>(&bytes[2 * length]) != 0)
        ++length;
    QString text(int(length), Qt::Uninitialized);
    std::copy_n(bytes.data(), 2 * length, reinterpret_cast<uint8_t*>(text.data()));
    return odDecodeEscapes(text);
}

OdCmEntityColor colorOfWord(uint32_t word, int index) {
    const auto color = OdCmEntityColor::fromWord(word);
    if (!color)
        return OdCmEntityColor::fromIndex(index);
    // The low 16 bits hold the index: a word that ends in 0x0007 gives index 7.
    if (color->isByACI())
        return OdCmEntityColor::fromIndex(word & 0xFFFF);
    // Methods other than a true colour have no value of their own, so the remaining bits of the
    // word are dropped.
    return color->isByColor() ? *color : OdCmEntityColor(color->colorMethod());
}

} // namespace dwg
