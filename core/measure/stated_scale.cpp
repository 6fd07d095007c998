#include "core/measure/stated_scale.h"

#include "core/drawing/view_queries.h"
#include "core/quantity/model/scale_manager.h"
#include "core/quantity/model/stated_unit.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view.h"
#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

namespace {

using Unit = WfDiffTr::BlockUnit;

constexpr int kInch = 1;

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

bool isSame(double a, double b, double tolerance = 0.005) {
    return std::abs(a - b) <= tolerance * b;
}

double pixelsPerUnit(const OdGsView& view) {
    return view.getNumPixelsInUnitSquare(view.target()).y;
}

double reductionIn(const IqView& view, int viewport) {
    return pixelsPerUnit(*layoutGsView(view)) / pixelsPerUnit(*view.getGsDevice()->viewAt(viewport));
}

/// Those at which a viewport may show the model, in the order of the units.
std::vector<double> possibleScales(const IqView& view, const std::vector<double>& units, int viewport) {
    // No plan is drawn smaller.
    constexpr double kSmallest = 25000;
    std::vector<double> possible;
    for (const double unit : units) {
        if (const double scale = unit * reductionIn(view, viewport); scale > 0 && scale <= kSmallest)
            possible.push_back(scale);
    }
    return possible;
}

/// The possible units, given the scale of the shown sheet. It may have been measured in one of the viewports, and then
/// it tells better than the drawing, in which centimetres are called millimetres as often as not.
std::vector<double> unitsBehind(double sheetScale, const IqView& view, const WfQuantityScaleManager& scales) {
    const std::vector<double> likely = possibleUnits(*view.getDatabase(), scales);
    const std::vector<WfLayoutViewport> viewports = layoutViewports(view.getDatabase());
    const auto explainsScale = [&](double unit) {
        constexpr double kMeasuredByHand = 0.03;
        return std::any_of(viewports.begin(), viewports.end(), [&](const WfLayoutViewport& viewport) {
            return isSame(unit * reductionIn(view, viewport.viewIndex), sheetScale, kMeasuredByHand);
        });
    };
    if (sheetScale == 1 || scales.currentScaleFactor(0) != 1 ||
        std::any_of(likely.begin(), likely.end(), explainsScale))
        return likely;
    for (const double unit : {10.0, 1000.0, 25.4, 304.8}) {
        if (explainsScale(unit))
            return {unit};
    }
    return likely;
}

/// Negative when there is none.
int largestViewport(const IqView& view) {
    int largest = -1;
    double size = 0;
    for (const WfLayoutViewport& viewport : layoutViewports(view.getDatabase())) {
        const OdGsView& gsView = *view.getGsDevice()->viewAt(viewport.viewIndex);
        const double area = gsView.deviceRect().width() * gsView.deviceRect().height();
        if (gsView.isVisible() && area > size) {
            size = area;
            largest = viewport.viewIndex;
        }
    }
    return largest;
}

} // namespace

QString WfStatedScale::proposal() const {
    return WfCommandTr::tr("建议的比例值是%1。").arg(factor) + reason;
}

std::optional<WfStatedScale> statedScale(const IqView& view, const WfQuantityScaleManager& scales) {
    if (view.isModelLayoutShown()) {
        const Unit* unit = statedUnit(*view.getDatabase());
        if (!unit)
            return {};
        const QString reason = WfCommandTr::tr("图纸声明的单位是%1，这也可能只是制图程序的默认值。");
        return WfStatedScale{unit->millimetres, reason.arg(diffWord(unit->name))};
    }
    const int viewport = largestViewport(view);
    const std::vector<double> possible =
        viewport < 0 ? std::vector<double>()
                     : possibleScales(view, possibleUnits(*view.getDatabase(), scales), viewport);
    if (possible.empty() || isSame(possible.front(), 1))
        return {};
    return WfStatedScale{possible.front(), WfCommandTr::tr("此布局的视口按该比例显示图纸。")};
}

std::optional<double> otherScaleAt(const IqView& view, const WfQuantityScaleManager& scales, const OdGePoint3d& point) {
    const OdGsView* sheet = view.isModelLayoutShown() ? nullptr : layoutGsView(view);
    const int viewport = sheet ? viewportAt(view, (sheet->worldToDeviceMatrix() * point).convert2d()) : -1;
    if (viewport <= 0)
        return {};
    const double measured = scales.currentScaleFactor(view.activeLayoutBlockId().handle());
    const auto mayBeMeasured = [&](const std::vector<double>& possible) {
        return possible.empty() ||
               std::any_of(possible.begin(), possible.end(), [&](double one) { return isSame(one, measured); });
    };
    std::vector<double> possible = possibleScales(view, possibleUnits(*view.getDatabase(), scales), viewport);
    if (!mayBeMeasured(possible))
        possible = possibleScales(view, unitsBehind(measured, view, scales), viewport);
    if (mayBeMeasured(possible))
        return {};
    // Without a scale of its own, the sheet can't tell which it is.
    const auto distance = [&](double one) { return measured == 1 ? 0 : std::abs(std::log(one / measured)); };
    return *std::min_element(possible.begin(), possible.end(),
                             [&](double a, double b) { return distance(a) < distance(b); });
}
