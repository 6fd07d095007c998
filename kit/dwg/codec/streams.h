#pragma once

#include "kit/dwg/codec/bit_reader.h"
#include "kit/dwg/codec/bit_writer.h"

// The fields of an object are spread over three streams: numbers, texts (from 2007 on) and references.

namespace dwg {

struct InStreams {
    BitReader data;
    BitReader strings;
    BitReader handles;

    /// Cuts what `data` spans into the streams; the references start at the bit `handlesStart`.
    void split(size_t handlesStart, bool withStrings) {
        if (handlesStart < data.position() || handlesStart > data.end())
            throw Damage("the references lie outside of the object");
        handles = data.range(handlesStart, data.end());
        data.setEnd(handlesStart);
        if (withStrings)
            splitStrings();
    }

    bool overrun() const { return data.overrun() || strings.overrun() || handles.overrun(); }

private:
    void splitStrings();
};

struct OutStreams {
    BitWriter data;
    BitWriter strings;
    BitWriter handles;

    void clear() {
        data.clear();
        strings.clear();
        handles.clear();
    }
};

/// Appends the texts and what lets a reader find them from their end.
void appendStrings(BitWriter& data, const BitWriter& strings);

} // namespace dwg
