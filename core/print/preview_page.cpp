#include "core/print/preview_page.h"

#include "core/print/printers.h"
#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "kit/db/records/objects.h"
#include "kit/gs/layout_helper.h"
#include "kit/gs/layout_paper.h"

#include <QPainter>
#include <QScopeGuard>
#include <QWidget>

namespace {

/// The weights of a sheet shrink with it, but don't grow: the lines of a detail would become bars.
std::optional<double> weightScaleOfDetail(const IqView& view, double unitsPerMillimetre, double dotsPerMillimetre) {
    const bool isDetail =
        !view.isModelLayoutShown() &&
        unitsPerMillimetre * odgsSheetOf(view.getDatabase()->currentLayoutId()).millimetresPerUnit < 1;
    return isDetail ? std::optional(dotsPerMillimetre / 100) : std::nullopt;
}

} // namespace

OdGsView* pageGsView(const IqView& view) {
    OdGsDevice* device = view.getGsDevice();
    return device && device->numViews() > 0 ? device->viewAt(0) : nullptr;
}

WfViewParameters captureViewParameters(const IqView& view) {
    const OdGsView* page = pageGsView(view);
    return page ? page->camera() : WfViewParameters();
}

QSizeF printableSizeOf(const QPrinter& printer) {
    return printer.pageLayout().paintRect(QPageLayout::Millimeter).size();
}

QSizeF paperScaleOfView(const IqView& view, const QPrinter& printer) {
    const WfViewParameters shown = captureViewParameters(view);
    const QSizeF printable = printableSizeOf(printer);
    return {shown.fieldWidth / printable.width(), shown.fieldHeight / printable.height()};
}

void showWeightsOfPaper(IqView& view, const QPrinter& printer) {
    if (OdGsView* page = pageGsView(view))
        page->setLineweightToDcScale(
            weightScaleOfDetail(view, paperScaleOfView(view, printer).width(),
                                page->deviceRect().width() / printableSizeOf(printer).width()));
}

OdGsVectorPicture renderPageImages(const QPrinter& printer, IqView& view, const WfViewParameters& parameters,
                                   int dotsPerInch, OdDbHostAppProgressMeter* meter) {
    OdGsView* const page = pageGsView(view);
    if (!page)
        return {};
    OdGsDevice& device = *view.getGsDevice();
    OdGiDefaultContext& context = *device.userGiContext();

    // Nothing may paint the device while it stands in for a sheet.
    QWidget* const widget = view.renderWidget();
    const QSize sizeBefore = device.size();
    const WfViewParameters cameraBefore = page->camera();
    widget->setUpdatesEnabled(false);
    const auto putBack = qScopeGuard([&] {
        context.setPlotGeneration(false);
        page->setCamera(cameraBefore);
        device.setPixelRatio(view.pixelRatio());
        device.onSize(sizeBefore);
        showWeightsOfPaper(view, printer);
        widget->setUpdatesEnabled(true);
    });

    const double dotsPerMillimetre = dotsPerInch / kInchOfPaper;
    const QSizeF dots = printableSizeOf(printer) * dotsPerMillimetre;
    const QSize size(int(std::ceil(dots.width())), int(std::ceil(dots.height())));
    const double unitsPerDot = parameters.fieldWidth / dots.width();
    WfViewParameters camera = parameters;
    // What rounding up adds goes to the right and to the bottom, and the scale stays.
    camera.fieldWidth = size.width() * unitsPerDot;
    camera.fieldHeight = size.height() * unitsPerDot;
    camera.dolly(
        {(size.width() - dots.width()) / 2 * unitsPerDot, -(size.height() - dots.height()) / 2 * unitsPerDot, 0});
    device.onSize(size);
    device.setPixelRatio(1);
    page->setCamera(camera);
    context.setPlotGeneration(true);
    page->setLineweightToDcScale(view.isModelLayoutShown()
                                     ? dotsPerMillimetre / 100
                                     : weightScaleOfDetail(view, unitsPerDot * dotsPerMillimetre, dotsPerMillimetre));
    return device.record(dotsPerInch, meter);
}

void paintPageImages(QPrinter& printer, const OdGsVectorPicture& page, OdDbHostAppProgressMeter* meter) {
    const QMarginsF margins = printer.pageLayout().margins(QPageLayout::Millimeter);
    const QPointF corner = QPointF(margins.left(), margins.top()) / kInchOfPaper * OdGsVectorPicture::kUnitsPerInch;
    printPage(printer, [&](QPainter& painter) {
        painter.translate(corner);
        page.paint(painter, meter);
    });
}
