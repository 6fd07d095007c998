#include "kit/text/line_layout.h"
#include "kit/text/paragraph_layout.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(bytes), int(size));
    OdParagraphFrame frame;
    frame.width = double(size % 20);
    frame.columns = 2;
    frame.columnHeights = {5};
    odLayOutParagraphs(text, {}, frame);
    odLayOutLine(text, {});
    return 0;
}
