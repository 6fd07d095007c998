/*
 * Opens and builds the frame around a bit stream: a sentinel, the size in bytes, the body, a
 * checksum over size and body, and the inverted sentinel. openFrame() throws if the first sentinel
 * is missing, but a wrong checksum just clears `intact`, so the streams can still be used. The
 * closing sentinel is written and not checked.
 */
#include "kit/dwg/container/section_frame.h"

#include "kit/dwg/codec/checksums.h"

namespace dwg {
namespace {

bool hasLongSize(const FileStart& start) {
    return start.version >= vR2018 || (start.version >= vR2010 && start.maintenance > 3);
}

} // namespace

FramedSection openFrame(ByteSpan section, const Sentinel& sentinel, const FileStart& start) {
    if (!startsWith(section, sentinel))
        throw Damage("the section is missing");
    ByteReader in(section, sentinel.size());
    const uint32_t size = in.u32();
    if (hasLongSize(start))
        in.skip(4);
    const BitReader body(in.take(size));
    const uint16_t crc = crc16(section.subspan(sentinel.size(), in.position() - sentinel.size()));

    FramedSection framed{{body, {}, {}}, in.left() >= 2 && in.u16() == crc};
    if (start.version >= vR2007)
        framed.streams.split(framed.streams.data.rl(), true);
    return framed;
}

Bytes makeFrame(const OutStreams& streams, const Sentinel& sentinel, const FileStart& start) {
    BitWriter body;
    if (start.version >= vR2007)
        body.rl(0);
    body.append(streams.data);
    if (start.version >= vR2007) {
        appendStrings(body, streams.strings);
        // The position, in the place reserved above, is where the strings end and the handles
        // begin; openFrame() splits the streams there.
        body.patchRl(0, uint32_t(body.position()));
        body.append(streams.handles);
    }

    Bytes out(sentinel.begin(), sentinel.end());
    put<uint32_t>(out, body.bytes().size());
    if (hasLongSize(start))
        put<uint32_t>(out, 0);
    append(out, body.bytes());
    put<uint16_t>(out, crc16(ByteSpan(out).subspan(sentinel.size())));
    append(out, inverted(sentinel));
    return out;
}

} // namespace dwg
