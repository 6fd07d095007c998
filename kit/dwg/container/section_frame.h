#pragma once

#include "kit/dwg/codec/streams.h"
#include "kit/dwg/container/container.h"

// The header variables and the classes are bit streams in the same frame: sentinels, sizes and a checksum.

namespace dwg {

constexpr Sentinel kHeaderSentinel = {0xCF, 0x7B, 0x1F, 0x23, 0xFD, 0xDE, 0x38, 0xA9,
                                      0x5F, 0x7C, 0x68, 0xB8, 0x4E, 0x6D, 0x33, 0x5F};
constexpr Sentinel kClassesSentinel = {0x8D, 0xA1, 0xC4, 0xB8, 0xC4, 0xA9, 0xF8, 0xC5,
                                       0xC0, 0xDC, 0xF4, 0x5F, 0xE7, 0xCF, 0xB6, 0x8A};

struct FramedSection {
    InStreams streams; ///< before 2007 all is in the data stream
    bool intact = false;
};

FramedSection openFrame(ByteSpan section, const Sentinel& sentinel, const FileStart& start);
Bytes makeFrame(const OutStreams& streams, const Sentinel& sentinel, const FileStart& start);

} // namespace dwg
