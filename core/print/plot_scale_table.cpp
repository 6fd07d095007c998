#include "core/print/plot_scale_table.h"

#include "kit/db/plot_scales.h"

#include <QCoreApplication>

namespace {

/// The other labels are numbers, the same in every language.
constexpr const char* kTranslated[] = {QT_TRANSLATE_NOOP("OdqPlotDialog", "Custom")};

} // namespace

QString plotScaleField(int type, int field) {
    if (type < 0 || type >= kOdDbPlotScaleCount)
        return {};
    const OdDbPlotScale& scale = kOdDbPlotScales[type];
    switch (field) {
    case 0: return type == 0 ? QCoreApplication::translate("OdqPlotDialog", kTranslated[0]) : QString(scale.label);
    case 1: return scale.numerator;
    case 2: return scale.denominator;
    case 3: return scale.factor;
    default: return {};
    }
}

double plotScaleValue(int type, int n) {
    return n < 0 ? 0 : plotScaleField(type, n + 1).toDouble();
}
