#include "kit/plot/plot.h"

#include "kit/gi/plot_style_table.h"
#include "kit/plot/piece_p.h"

#include <QPainter>

OdPlot::OdPlot(OdDbObjectId layoutId, const PlotSettingsData& settings, const QMarginsF& printer,
               OdDbHostAppProgressMeter* meter)
    : m_page(odplotPageOf(settings, printer)) {
    if (!layoutId.data<LayoutData>())
        throw OdError(eInvalidInput);
    const int dpi =
        settings.shadeDpi < kLeastDpi ? kUsualDpi : std::min<int>(settings.shadeDpi, OdGsVectorPicture::kUnitsPerInch);
    OdGiPlotStyles styles;
    if (settings.flags & PlotSettingsData::UsePlotStyles) {
        styles = odgiPlotStylesOf(settings, *layoutId.database());
        m_missingStyleTable = styles ? OdString() : settings.styleSheet;
    }
    const OdGsLayoutHelperPtr device = odplotDevice(layoutId, settings, std::move(styles), dpi);
    odplotPlaceDrawing(*device, settings, m_page, dpi);
    m_picture = device->record(dpi, meter);
}

void OdPlot::paint(QPainter& painter, double dotsPerInch, const QSizeF& pageMillimetres,
                   OdDbHostAppProgressMeter* meter) const {
    constexpr double kUnitsPerMillimetre = OdGsVectorPicture::kUnitsPerInch / kInchOfPaper;
    const QSizeF size = this->pageMillimetres();
    painter.scale(dotsPerInch / OdGsVectorPicture::kUnitsPerInch, dotsPerInch / OdGsVectorPicture::kUnitsPerInch);
    // Pages come in whole points: what that adds or takes is shared by both sides.
    painter.translate((pageMillimetres.width() - size.width()) / 2 * kUnitsPerMillimetre,
                      (pageMillimetres.height() - size.height()) / 2 * kUnitsPerMillimetre);
    if (m_page.turns >= 2) { // The user wants it upside down.
        painter.translate(size.width() * kUnitsPerMillimetre, size.height() * kUnitsPerMillimetre);
        painter.rotate(180);
    }
    painter.translate(m_page.before.x * kUnitsPerMillimetre, m_page.after.y * kUnitsPerMillimetre);
    m_picture.paint(painter, meter);
}
