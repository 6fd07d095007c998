#include "kit/plot/pdf_file.h"

#include "kit/base/stream.h"

#include <algorithm>

void odplotReplacePdf(const OdString& written, const OdString& target) {
    const OdStreamBufPtr source = odOpenFile(written);
    const OdSpan<const uint8_t> bytes = source->contents();
    const size_t tail = std::min<size_t>(bytes.size(), 16);
    const QByteArray end(reinterpret_cast<const char*>(bytes.data() + bytes.size() - tail), int(tail));
    if (!end.trimmed().endsWith("%%EOF"))
        throw OdError(eFileWriteError);
    const OdStreamBufPtr file = odCreateFile(target);
    file->write(bytes);
    file->commit();
}
