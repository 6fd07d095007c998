#include "kit/text/glyph_map.h"
#include "kit/text/shx_font.h"

#include <QBuffer>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    QByteArray data(reinterpret_cast<const char*>(bytes), int(size));
    if (const auto font = OdShxFont::load(data)) {
        font->shapeNumber("BOX");
        for (const uint16_t code : font->codes())
            font->glyph(code);
    }
    QBuffer buffer(&data);
    buffer.open(QIODevice::ReadOnly);
    WfGlyphMap::load(buffer);
    return 0;
}
