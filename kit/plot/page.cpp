#include "kit/plot/page.h"

#include "kit/base/error.h"

namespace {

double paperUnitOf(const PlotSettingsData& settings) {
    return settings.paperUnits == 0 ? kInchOfPaper : 1;
}

[[noreturn]] void refuse(const char* reason) {
    throw OdError(eInvalidInput, reason);
}

bool isUsable(double length) {
    return length > 0 && std::isfinite(length);
}

void checkPage(const OdGsPage& page) {
    const OdGeVector2d printable = odplotPrintableSize(page);
    if (!isUsable(printable.x) || !isUsable(printable.y))
        refuse("The margins leave no room on the paper.");
}

void checkScale(double scale) {
    if (!isUsable(scale))
        refuse("The plot scale is not a number above 0.");
}

} // namespace

OdGsPage odplotPageOf(const PlotSettingsData& settings, const OdPlotMargins& printer) {
    PlotSettingsData larger = settings;
    larger.marginLeft = std::max(larger.marginLeft, printer.left);
    larger.marginBottom = std::max(larger.marginBottom, printer.bottom);
    larger.marginRight = std::max(larger.marginRight, printer.right);
    larger.marginTop = std::max(larger.marginTop, printer.top);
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
    constexpr int kLayout = 5;
    return settings.flags & PlotSettingsData::UseStandardScale && settings.scaleType == 0 &&
           settings.plotType != kLayout;
}

OdPlotPlace odplotPlace(const PlotSettingsData& settings, const OdGsPage& page, const OdGeVector2d& size, bool isCut) {
    checkPage(page);
    const double unit = paperUnitOf(settings);
    const OdGeVector2d printable = odplotPrintableSize(page);
    const bool isFlat = !isUsable(size.x) || !isUsable(size.y), isPoint = !isUsable(size.x) && !isUsable(size.y);
    if (!std::isfinite(size.x) || !std::isfinite(size.y) || isPoint || (isCut && isFlat))
        refuse("The plot area is empty.");
    double scale = odplotScaleOf(settings);
    if (odplotFits(settings)) {
        // A side without length sets no limit.
        scale = std::min(size.x > 0 ? printable.x / size.x : HUGE_VAL, size.y > 0 ? printable.y / size.y : HUGE_VAL);
        scale /= unit;
    }
    checkScale(scale);

    OdPlotPlace place;
    place.millimetresPerUnit = scale * unit;
    const OdGeVector2d length = size * place.millimetresPerUnit;
    const OdGeVector2d offset = settings.flags & PlotSettingsData::Centered ? (printable - length) / 2 : page.offset;
    const OdGeExtents2d piece(OdGePoint2d() + offset, OdGePoint2d() + offset + length);
    place.shown = isCut ? piece : OdGeExtents2d(OdGePoint2d(), OdGePoint2d() + printable);
    place.field = place.shown.diagonal() / place.millimetresPerUnit;
    place.shift = (place.shown.center() - piece.center()) / place.millimetresPerUnit;
    return place;
}

OdPlotPlace odplotPlaceOfLayout(const PlotSettingsData& settings, const OdGsPage& page, OdGePoint2d& corner) {
    checkPage(page);
    const double scale = odplotScaleOf(settings), unit = paperUnitOf(settings);
    checkScale(scale);
    corner = OdGePoint2d() - (settings.imageOrigin.asVector() + page.offset / scale) / unit;
    OdPlotPlace place;
    place.millimetresPerUnit = scale * unit;
    place.shown = {OdGePoint2d(), OdGePoint2d() + odplotPrintableSize(page)};
    place.field = place.shown.diagonal() / place.millimetresPerUnit;
    return place;
}
