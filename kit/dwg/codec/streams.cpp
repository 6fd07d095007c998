/*
 * Handles the texts at the end of an object's data, which are found backwards: a last bit says
 * whether there are any, and their size in bits stands before it.
 */
#include "kit/dwg/codec/streams.h"

namespace dwg {

void InStreams::splitStrings() {
    const auto takeFromEnd = [this](size_t bits) {
        if (bits > data.left())
            throw Damage("the texts lie outside of the object");
        const size_t end = data.end();
        data.setEnd(end - bits);
        return data.range(end - bits, end);
    };
    if (!takeFromEnd(1).b())
        return;
    size_t size = takeFromEnd(16).rs();
    // A size of 100000 bits is stored as 3, then 0x86A0: 3 << 15 | 0x06A0.
    if (size & 0x8000)
        size = (size & 0x7FFF) | size_t(takeFromEnd(16).rs()) << 15;
    strings = takeFromEnd(size);
}

void appendStrings(BitWriter& data, const BitWriter& strings) {
    const size_t size = strings.position();
    if (size) {
        data.append(strings);
        if (size >= 0x8000)
            data.rs(uint16_t(size >> 15));
        data.rs(uint16_t(size >= 0x8000 ? size | 0x8000 : size));
    }
    data.b(size != 0);
}

} // namespace dwg
