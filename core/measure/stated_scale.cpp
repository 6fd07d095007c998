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

bool isSame(double a, double b) {
    constexpr double kTolerance = 0.005;
    return std::abs(a - b) <= kTolerance * b;
}

double pixelsPerUnit(const OdGsView& view) {
    return view.getNumPixelsInUnitSquare(view.target()).y;
}

/// Those at which a viewport may show the model, the likeliest first.
std::vector<double> possibleScales(const IqView& view, const WfQuantityScaleManager& scales, int viewport) {
    // No plan is drawn smaller.
    constexpr double kSmallest = 25000;
    const double reduction = pixelsPerUnit(*layoutGsView(view)) / pixelsPerUnit(*view.getGsDevice()->viewAt(viewport));
    std::vector<double> possible;
    for (const double unit : possibleUnits(*view.getDatabase(), scales)) {
        if (const double scale = unit * reduction; scale > 0 && scale <= kSmallest)
            possible.push_back(scale);
    }
    return possible;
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
    const std::vector<double> possible = viewport < 0 ? std::vector<double>() : possibleScales(view, scales, viewport);
    if (possible.empty() || isSame(possible.front(), 1))
        return {};
    return WfStatedScale{possible.front(), WfCommandTr::tr("此布局的视口按该比例显示图纸。")};
}

std::optional<double> otherScaleAt(const IqView& view, const WfQuantityScaleManager& scales, const OdGePoint3d& point) {
    const OdGsView* sheet = view.isModelLayoutShown() ? nullptr : layoutGsView(view);
    const int viewport = sheet ? viewportAt(view, (sheet->worldToDeviceMatrix() * point).convert2d()) : -1;
    const std::vector<double> possible = viewport <= 0 ? std::vector<double>() : possibleScales(view, scales, viewport);
    const double measured = scales.currentScaleFactor(view.activeLayoutBlockId().handle());
    if (possible.empty() ||
        std::any_of(possible.begin(), possible.end(), [&](double one) { return isSame(one, measured); }))
        return {};
    // Without a scale of its own, the sheet can't tell which it is.
    const auto distance = [&](double one) { return measured == 1 ? 0 : std::abs(std::log(one / measured)); };
    return *std::min_element(possible.begin(), possible.end(),
                             [&](double a, double b) { return distance(a) < distance(b); });
}
