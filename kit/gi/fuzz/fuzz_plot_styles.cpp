// Plot style tables lie beside strangers' drawings. The input is the text of a table, packed as such files are, or a
// whole file where it begins like one.

#include "kit/gi/plot_style_table.h"

#include <QtEndian>
#include <cstring>
#include <zlib.h>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const char kHead[] = "PIAFILEVERSION_2.0,CTBVER1,compress\r\npmzlibcodec";
    std::vector<uint8_t> file(data, data + size);
    if (size < 3 || std::memcmp(data, kHead, 3) != 0) {
        uLongf packed = compressBound(uLong(size));
        file.resize(60 + packed);
        compress(file.data() + 60, &packed, data, uLong(size));
        file.resize(60 + packed);
        std::memcpy(file.data(), kHead, 48);
        qToLittleEndian(quint32(adler32(adler32(0, nullptr, 0), file.data() + 60, uInt(packed))), file.data() + 48);
        qToLittleEndian(quint32(size), file.data() + 52);
        qToLittleEndian(quint32(packed), file.data() + 56);
    }
    const auto table = OdPlotStyleTable::read({file.data(), file.size()});
    for (int index = 0; table && index <= 256; ++index) {
        OdGiPlotPen pen{0x123456, 25};
        if (const OdPlotStyle* style = table->styleOf(OdCmEntityColor::fromIndex(index)))
            style->apply(pen);
    }
    return 0;
}
