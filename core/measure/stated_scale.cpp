#include "core/measure/stated_scale.h"

#include "core/compare/engine/value_texts.h"
#include "core/drawing/view_queries.h"
#include "core/quantity/model/scale_manager.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

namespace {

using Unit = WfDiffTr::BlockUnit;

constexpr int kInch = 1;

/// Null when the drawing states none that can be told from a millimetre. An inch in a metric drawing is what stands in
/// a template that nobody has looked at.
const Unit* statedUnit(const OdDbDatabase& database) {
    constexpr double kLargest = 1e6;
    const auto& vars = database.header().vars;
    const Unit& unit = WfDiffTr::blockUnit(vars.insunits);
    const bool isDoubtful = vars.insunits == kInch && vars.measurement != 0;
    return unit.millimetres > 1 && unit.millimetres <= kLargest && !isDoubtful ? &unit : nullptr;
}

/// In millimetres, the likeliest first. What the user has said of model space holds; what the drawing states may be
/// what its program always writes, and an inch more often than not, unless there are feet.
std::vector<double> possibleUnits(const OdDbDatabase& database, const WfQuantityScaleManager& scales) {
    if (const double known = scales.currentScaleFactor(0); known != 1)
        return {known};
    const Unit* stated = statedUnit(database);
    if (!stated)
        return {1};
    const bool isLikely = database.header().vars.insunits != kInch || OdDbUnitsFormatter(database).writesFeet();
    return isLikely ? std::vector<double>{stated->millimetres, 1} : std::vector<double>{1, stated->millimetres};
}

bool isSame(double a, double b) {
    constexpr double kTolerance = 0.005;
    return std::abs(a - b) <= kTolerance * b;
}

double pixelsPerUnit(const OdGsView& view) {
    return view.getNumPixelsInUnitSquare(view.target()).y;
}

/// How many units of the model make one of the sheet.
double reductionOf(const IqView& view, int viewport) {
    const OdGsDevice& device = *view.getGsDevice();
    return pixelsPerUnit(*layoutGsView(view)) / pixelsPerUnit(*device.viewAt(viewport));
}

std::optional<WfStatedScale> scaleOfLargestViewport(const IqView& view, const WfQuantityScaleManager& scales) {
    double largest = 0, reduction = 0;
    for (const WfLayoutViewport& viewport : layoutViewports(view.getDatabase())) {
        const OdGsView& gsView = *view.getGsDevice()->viewAt(viewport.viewIndex);
        const double size = gsView.deviceRect().width() * gsView.deviceRect().height();
        if (gsView.isVisible() && size > largest) {
            largest = size;
            reduction = reductionOf(view, viewport.viewIndex);
        }
    }
    // No plan is drawn smaller: then the stated unit is wrong.
    constexpr double kSmallestDrawing = 25000;
    for (const double unit : possibleUnits(*view.getDatabase(), scales)) {
        const double factor = unit * reduction;
        if (factor > 0 && factor <= kSmallestDrawing)
            return isSame(factor, 1)
                       ? std::nullopt
                       : std::optional(WfStatedScale{factor, WfCommandTr::tr("此布局的视口按该比例显示图纸。")});
    }
    return {};
}

} // namespace

QString WfStatedScale::proposal() const {
    return WfCommandTr::tr("建议的比例值是%1。").arg(factor) + reason;
}

std::optional<WfStatedScale> statedScale(const IqView& view, const WfQuantityScaleManager& scales) {
    if (!view.isModelLayoutShown())
        return scaleOfLargestViewport(view, scales);
    const Unit* unit = statedUnit(*view.getDatabase());
    if (!unit)
        return {};
    return WfStatedScale{
        unit->millimetres,
        WfCommandTr::tr("图纸声明的单位是%1，这也可能只是制图程序的默认值。").arg(diffWord(unit->name))};
}

std::optional<double> otherScaleAt(const IqView& view, const WfQuantityScaleManager& scales, const OdGePoint3d& point) {
    const OdGsView* sheet = layoutGsView(view);
    if (!sheet || view.isModelLayoutShown())
        return {};
    const int viewport = viewportAt(view, (sheet->worldToDeviceMatrix() * point).convert2d());
    if (viewport <= 0)
        return {};
    const double measured = scales.currentScaleFactor(view.activeLayoutBlockId().handle());
    const double reduction = reductionOf(view, viewport);
    const auto distance = [&](double unit) { return std::abs(std::log(unit * reduction / measured)); };
    const std::vector<double> units = possibleUnits(*view.getDatabase(), scales);
    const double nearest =
        *std::min_element(units.begin(), units.end(), [&](double a, double b) { return distance(a) < distance(b); });
    return isSame(nearest * reduction, measured) ? std::nullopt : std::optional(nearest * reduction);
}
