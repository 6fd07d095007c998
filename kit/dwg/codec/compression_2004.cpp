/*
 * Packs and unpacks the LZ77 dialect in which a copy's code also announces up to three literals
 * behind it, while runs of four or more get a code of their own. compress2004 turns the steps of
 * findMatches into such codes, and decompress2004 replays them into a window over the output. The
 * readers and writers mirror each other, so both sides must change together.
 */
#include "kit/dwg/codec/compression.h"
#include "kit/dwg/codec/compression_p.h"

namespace dwg {
namespace {

constexpr uint8_t kEndCode = 0x11;
constexpr size_t kNear = 0x400;
constexpr size_t kFar = 0x4000;

/// A count that stands in the bits `mask` of `code`, or, if those are zero, in the bytes behind it.
size_t readCount(ByteReader& in, uint8_t code, uint8_t mask) {
    if (code & mask)
        return code & mask;
    size_t count = mask;
    uint8_t byte;
    while ((byte = in.u8()) == 0)
        count += 255;
    return count + byte;
}

void writeCount(Bytes& out, uint8_t code, uint8_t mask, size_t count) {
    if (count <= mask) {
        out.push_back(uint8_t(code | count));
        return;
    }
    out.push_back(code);
    // Leaves 1 to 255, because a final 0 would be read as another 255: count 300 with mask 15
    // becomes the code, 00 and 1E.
    for (count -= mask; count > 255; count -= 255)
        out.push_back(0);
    out.push_back(uint8_t(count));
}

void writeCopy(Bytes& out, const Step& step) {
    const size_t literals = step.literals.size() < 4 ? step.literals.size() : 0;
    size_t offset = step.distance - 1;
    if (step.distance <= kNear && step.length <= 14) {
        out.push_back(uint8_t((step.length + 1) << 4 | (offset & 3) << 2 | literals));
        out.push_back(uint8_t(offset >> 2));
        return;
    }
    if (step.distance <= kFar) {
        writeCount(out, 0x20, 31, step.length - 2);
    } else {
        offset = step.distance - kFar;
        // Bit 14 of the offset goes into bit 3 of the code. A far copy of length 3 could come out
        // as 0x11, the end code, so far steps must be longer.
        writeCount(out, uint8_t(0x10 | (offset >> 11 & 8)), 7, step.length - 2);
    }
    out.push_back(uint8_t(offset << 2 | literals));
    out.push_back(uint8_t(offset >> 6));
}

} // namespace

size_t decompress2004(ByteSpan packed, OdSpan<uint8_t> out) {
    ByteReader in(packed);
    Window window(out);
    while (in.left() && window.room()) {
        const uint8_t code = in.u8();
        size_t literals = 0;
        if (code < 0x10) {
            literals = readCount(in, code, 15) + 3;
        } else if (code >= 0x40) {
            window.copy((size_t(in.u8()) << 2 | (code >> 2 & 3)) + 1, size_t(code >> 4) - 1);
            literals = code & 3;
        } else if (code == kEndCode) {
            // Tested before the far form, which would take 0x11 for a copy of length 3.
            break;
        } else {
            const bool far = code < 0x20;
            const size_t length = readCount(in, code, far ? 7 : 31) + 2;
            const uint16_t word = in.u16();
            window.copy((word >> 2) + (far ? kFar + size_t(code & 8) * 0x800 : 1), length);
            literals = word & 3;
        }
        window.literals(in.take(literals));
    }
    return window.size();
}

Bytes compress2004(ByteSpan data) {
    Bytes out;
    out.reserve(data.size() + data.size() / 64 + 16);
    // 0xBFFF is the farthest distance the codes can express: 0x4000 + 0x4000 + 0x3FFF.
    findMatches(data, {0xBFFF, 4, 20}, [&](const Step& step) {
        // A step without a copy has nowhere to note one to three literals, so it must bring at
        // least four or none.
        if (step.length)
            writeCopy(out, step);
        if (step.literals.size() >= 4)
            writeCount(out, 0, 15, step.literals.size() - 3);
        append(out, step.literals);
    });
    put<uint8_t>(out, kEndCode, 0, 0);
    return out;
}

} // namespace dwg
