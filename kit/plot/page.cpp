#include "kit/plot/page.h"

#include "kit/base/error.h"

namespace {

[[noreturn]] void refuse(const char* reason) {
    throw OdError(eInvalidInput, reason);
}

bool isUsable(double length) {
    return length > 0 && std::isfinite(length);
}

} // namespace

OdGsPage odplotPageOf(const PlotSettingsData& settings, const QMarginsF& printer) {
    PlotSettingsData larger = settings;
    larger.marginLeft = std::max(larger.marginLeft, printer.left());
    larger.marginBottom = std::max(larger.marginBottom, printer.bottom());
    larger.marginRight = std::max(larger.marginRight, printer.right());
    larger.marginTop = std::max(larger.marginTop, printer.top());
    return odgsPageOf(larger);
}

OdGeVector2d odplotPrintableSize(const OdGsPage& page) {
    return page.size - page.before - page.after;
}

double odplotScaleOf(const PlotSettingsData& settings) {
    return settings.flags & PlotSettingsData::UseStandardScale ? settings.scaleFactor
                                                               : settings.scaleNumerator / settings.scaleDenominator;
}

bool odplotFits(const PlotSettingsData& settings) {
    return settings.flags & PlotSettingsData::UseStandardScale && settings.scaleType == 0 &&
           settings.plotType != kPlotLayout;
}

OdPlotPlace odplotPlace(const PlotSettingsData& settings, const OdGsPage& page, const OdGeVector2d& size, bool isCut) {
    const OdGeVector2d printable = odplotPrintableSize(page);
    if (!isUsable(printable.x) || !isUsable(printable.y))
        refuse("The margins leave no room on the paper.");
    const bool isLayout = settings.plotType == kPlotLayout;
    const bool isFlat = !isUsable(size.x) || !isUsable(size.y), isPoint = !isUsable(size.x) && !isUsable(size.y);
    if (!isLayout && (!std::isfinite(size.x) || !std::isfinite(size.y) || isPoint || (isCut && isFlat)))
        refuse("The plot area is empty.");
    double scale = odplotScaleOf(settings) * settings.paperUnit();
    // A side without length sets no limit.
    if (odplotFits(settings))
        scale = std::min(size.x > 0 ? printable.x / size.x : HUGE_VAL, size.y > 0 ? printable.y / size.y : HUGE_VAL);
    if (!isUsable(scale))
        refuse("The plot scale is not a number above 0.");

    OdPlotPlace place;
    const OdGeVector2d length = size * scale;
    OdGeVector2d offset = settings.flags & PlotSettingsData::Centered ? (printable - length) / 2 : page.offset;
    if (isLayout)
        offset = page.offset + settings.imageOrigin.asVector() * odplotScaleOf(settings);
    const OdGeExtents2d piece(OdGePoint2d() + offset, OdGePoint2d() + offset + length);
    place.shown = isCut ? piece : OdGeExtents2d(OdGePoint2d(), OdGePoint2d() + printable);
    place.field = place.shown.diagonal() / scale;
    place.shift = (place.shown.center() - piece.center()) / scale;
    return place;
}
