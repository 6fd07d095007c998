/*
 * Reads the fields that take more than one call to a stream: texts, colours, blocks of bytes and
 * the unread remainder of an object. Texts come from a stream of their own from 2007 on and from
 * the data before. rest() drains all three streams, so it has to come last.
 */
#include "kit/dwg/io/field_reader.h"

#include "kit/dwg/io/group_bytes.h"

#include <QVarLengthArray>

namespace dwg {
namespace {

QByteArray takeBits(BitReader& in, uint64_t& count) {
    count = in.left();
    QByteArray bytes(int(divideUp(count, 8)), Qt::Uninitialized);
    in.raw(bytes.data(), count / 8);
    // The last bits move to the top of their byte: of 13 bits, 8 fill the first byte and 5 are
    // shifted left by 3.
    if (const unsigned rest = count % 8)
        bytes.back() = char(in.bits(rest) << (8 - rest));
    return bytes;
}

} // namespace

OdString FieldReader::readText() {
    const bool wide = since(vR2007);
    BitReader& from = wide ? in.strings : in.data;
    if (wide && !from.left())
        return {}; // some programs leave out a stream of empty texts
    const size_t size = size_t(from.bs()) << wide;
    if (size == 0)
        return {};
    from.need(size);
    QVarLengthArray<uint8_t, 512> bytes;
    bytes.resize(int(size));
    from.raw(bytes.data(), size);
    return wide ? decodeWide(bytes) : decodeNarrow(bytes, codePage());
}

void FieldReader::color(OdCmColor& field) {
    if (since(vR2004))
        trueColor(field);
    else
        field = OdCmEntityColor::fromIndex(std::abs(int16_t(in.data.bs())));
}

void FieldReader::trueColor(OdCmColor& field) {
    const uint16_t index = in.data.bs();
    const OdCmEntityColor color = colorOfWord(in.data.bl(), index);
    const uint8_t names = in.data.rc();
    const OdString colorName = names & 1 ? readText() : OdString();
    field = {color, colorName, names & 2 ? readText() : OdString()};
}

void FieldReader::bytes(QByteArray& field, size_t size) {
    in.data.need(size);
    field = QByteArray(int(size), Qt::Uninitialized);
    in.data.raw(field.data(), size);
}

void FieldReader::rest(DwgStreamsData& field) {
    field.version = version();
    field.maintenance = maintenance();
    field.bits = takeBits(in.data, field.bitCount);
    field.textBits = takeBits(in.strings, field.textBitCount);
    while (in.handles.left() >= 8) {
        const StoredHandle stored = in.handles.h();
        // Codes above HardPointer stand for handles relative to `own`. The handle is made absolute
        // here, so such a code no longer fits and becomes that of a soft pointer.
        field.references.push_back(
            {stored.code > HardPointer ? uint8_t(SoftPointer) : stored.code, idOf(stored.absolute(own))});
    }
}

void FieldReader::checkCount(size_t count) const {
    // left() counts bits, and an element takes at least one: with 100 bits left, a count of 101
    // must be wrong.
    if (count > in.data.left() + in.strings.left() + in.handles.left())
        throw Damage("a count is larger than the data");
}

} // namespace dwg
