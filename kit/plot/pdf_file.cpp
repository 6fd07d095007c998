#include "kit/plot/pdf_file.h"

#include "kit/base/stream.h"

#include <QPainter>
#include <QPdfWriter>
#include <QTemporaryFile>

QSizeF odplotPageMillimetres(const QPageLayout& layout) {
    return QSizeF(layout.fullRectPoints().size()) * kInchOfPaper / 72;
}

void odplotWritePdf(const OdPlot& plot, const OdString& target, OdDbHostAppProgressMeter* meter) {
    QTemporaryFile file;
    if (!file.open())
        throw OdError(eFileWriteError);
    {
        QPdfWriter writer(&file);
        writer.setResolution(OdGsVectorPicture::kUnitsPerInch);
        const QPageSize paper(plot.pageMillimetres(), QPageSize::Millimeter, {}, QPageSize::ExactMatch);
        writer.setPageLayout({paper, QPageLayout::Portrait, {}});
        QPainter painter(&writer);
        if (!painter.isActive())
            throw OdError(eFileWriteError);
        plot.paint(painter, writer.resolution(), odplotPageMillimetres(writer.pageLayout()), meter);
    }
    file.flush();
    odplotReplacePdf(file.fileName(), target);
}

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
