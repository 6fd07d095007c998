#include "core/selection/entity_picker.h"

#include "core/drawing/view_queries.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_view.h"
#include "kit/db/records/record.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

#include <unordered_set>

namespace {

class WfPickReactor : public WfSelectBaseReactor {
public:
    explicit WfPickReactor(int maxCount, bool takesParts = false)
        : m_maxCount(maxCount < 0 ? SIZE_MAX : size_t(maxCount)), m_takesParts(takesParts) {}

    using WfSelectBaseReactor::selected;
    bool takesParts() const override { return m_takesParts; }
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        if (records.size() >= m_maxCount)
            return kStop;
        if (isDrawingEntity(node))
            records.emplace_back().setFromPathNode(node);
        return kSkipDrawable;
    }

private:
    size_t m_maxCount;
    bool m_takesParts;
};

/// The finds of several Gs views. What two viewports show is one thing.
class JoinedFinds {
public:
    void add(WfPickRecords finds) {
        if (all.empty()) {
            all = std::move(finds);
            return;
        }
        for (; !finds.empty() && m_knownCount < all.size(); ++m_knownCount)
            m_known.insert(all[m_knownCount].path);
        for (WfPickRecord& find : finds) {
            if (!m_known.count(find.path))
                all.push_back(std::move(find));
        }
    }

    WfPickRecords all;

private:
    std::unordered_set<OdDbObjectIdArray, WfPathHash> m_known;
    size_t m_knownCount = 0;
};

/// The largest viewport comes first: others may show parts of the same plan, as details at another scale.
std::vector<int> viewportsBySize(const IqView& view) {
    std::vector<int> viewports = viewportsToSearch(view);
    const auto sizeOf = [&](int viewport) {
        const QSizeF size = view.getGsDevice()->viewAt(viewport)->deviceRect().size();
        return size.width() * size.height();
    };
    if (viewports.size() > 1)
        std::stable_sort(viewports.begin() + 1, viewports.end(), [&](int a, int b) { return sizeOf(a) > sizeOf(b); });
    return viewports;
}

void setViewport(WfPickRecords& records, int viewport) {
    for (WfPickRecord& record : records)
        record.viewportIndex = viewport;
}

} // namespace

void WfElevationCheck::add(double height) {
    if (state == kNothingSeen) {
        z = height;
        state = kOneLevel;
    } else if (std::abs(height - z) > 1e-6) {
        state = kSeveralLevels;
    }
}

WfPickRecords WfEntityPicker::pick() const {
    for (const int viewport : view ? viewportsToSearch(*view) : std::vector<int>()) {
        WfPickReactor reactor(maxCount);
        pickEntitiesAt(*view, viewport, point, reactor);
        if (!reactor.records.empty())
            return std::move(reactor.records);
    }
    return {};
}

WfPickRecords WfEntityPicker::pickWindow(const OdGePoint3d& corner) const {
    JoinedFinds finds;
    for (const int viewport : view ? viewportsBySize(*view) : std::vector<int>()) {
        WfPickReactor reactor(maxCount < 0 ? maxCount : maxCount - int(finds.all.size()), takesParts);
        pickEntitiesInWindow(*view, viewport, point, corner, crossing, reactor);
        finds.add(std::move(reactor.records));
    }
    return std::move(finds.all);
}

double WfEntityPicker::drawingUnit(const OdGePoint3d& corner) const {
    double shortest = HUGE_VAL;
    for (const int viewport : view ? viewportsToSearch(*view) : std::vector<int>()) {
        const OdGsView* gsView = viewport > 0 ? view->getGsDevice()->viewAt(viewport) : nullptr;
        if (!gsView || !gsView->isVisible())
            continue;
        const OdGsView& active = *view->getActiveModelGsView();
        const QPoint first = devicePointOf(active, point), second = devicePointOf(active, corner);
        if (!gsView->deviceRect().intersects(QRectF(first, second).normalized().adjusted(-1, -1, 1, 1)))
            continue;
        const OdGeMatrix3d toLayout = matrixBetween(*gsView, active);
        shortest = std::min(shortest, std::max({toLayout.getCsXAxis().length(), toLayout.getCsYAxis().length(),
                                                toLayout.getCsZAxis().length()}));
    }
    return std::isfinite(shortest) && shortest > 0 ? shortest : 1;
}

void pickEntitiesAt(const IqView& view, int viewport, const OdGePoint3d& point, WfSelectBaseReactor& reactor) {
    WfViewCursor(view, viewport, point).select(reactor);
    setViewport(reactor.records, viewport);
}

void pickEntitiesInWindow(const IqView& view, int viewport, const OdGePoint3d& first, const OdGePoint3d& second,
                          bool forceCrossing, WfSelectBaseReactor& reactor) {
    OdGsView* gsView = WfViewCursor(view, viewport, first).gsView();
    if (!gsView)
        return;
    const OdGsView& active = *view.getActiveModelGsView();
    const OdGsDCPoint corners[] = {devicePointOf(active, first), devicePointOf(active, second)};
    const bool crossing = forceCrossing || (corners[0].x() > corners[1].x() && corners[0].y() > corners[1].y());
    gsView->select(corners, &reactor, crossing ? OdGsView::kCrossing : OdGsView::kWindow);
    setViewport(reactor.records, viewport);
}

void placeAsSeenIn(const OdGsView& view, const OdGsDevice& device, WfPickRecords& records) {
    int viewport = IqView::kActiveViewport;
    OdGeMatrix3d toView;
    for (WfPickRecord& record : records) {
        if (viewport != record.viewportIndex) {
            viewport = record.viewportIndex;
            toView = matrixBetween(*device.viewAt(viewport), view);
        }
        if (!toView.isIdentity())
            record.transform.ensure() = toView * *record.transform;
    }
}

WfPickRecords pickEntitiesInBox(OdGsDevice& device, const QPoint& corner, const QPoint& opposite) {
    const OdGsDCPoint corners[] = {corner, opposite};
    JoinedFinds finds;
    for (int viewport = 0; viewport < device.numViews(); ++viewport) {
        WfPickReactor reactor(/*maxCount*/ -1);
        device.viewAt(viewport)->select(corners, &reactor, OdGsView::kCrossing);
        setViewport(reactor.records, viewport);
        finds.add(std::move(reactor.records));
    }
    placeAsSeenIn(*device.viewAt(0), device, finds.all);
    return std::move(finds.all);
}

OdGePoint3d orthoPoint(const OdGePoint3d& base, OdGePoint3d point) {
    if (std::abs(base.x - point.x) < std::abs(base.y - point.y))
        point.x = base.x;
    else
        point.y = base.y;
    return point;
}
