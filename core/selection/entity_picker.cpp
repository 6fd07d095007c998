#include "core/selection/entity_picker.h"

#include "core/selection/view_cursor.h"
#include "core/services/iq_view.h"
#include "kit/db/records/record.h"
#include "kit/gs/view.h"

namespace {

class WfPickReactor : public WfSelectBaseReactor {
public:
    explicit WfPickReactor(int maxCount) : m_maxCount(maxCount < 0 ? SIZE_MAX : size_t(maxCount)) {}

    using WfSelectBaseReactor::selected;
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        if (records.size() >= m_maxCount)
            return kStop;
        if (isDrawingEntity(node))
            records.emplace_back().setFromPathNode(node);
        return kSkipDrawable;
    }

private:
    size_t m_maxCount;
};

template <class Pick> WfPickRecords firstFinds(const WfEntityPicker& picker, Pick pick) {
    if (!picker.view)
        return {};
    WfPickReactor reactor(picker.maxCount);
    for (const int viewport : viewportsToSearch(*picker.view)) {
        pick(viewport, reactor);
        if (!reactor.records.empty())
            break;
    }
    return std::move(reactor.records);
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
    return firstFinds(*this, [this](int viewport, auto& reactor) { pickEntitiesAt(*view, viewport, point, reactor); });
}

WfPickRecords WfEntityPicker::pickIn(int viewport) const {
    WfPickReactor reactor(maxCount);
    pickEntitiesAt(*view, viewport, point, reactor);
    return std::move(reactor.records);
}

WfPickRecords WfEntityPicker::pickWindow(const OdGePoint3d& corner) const {
    return firstFinds(*this, [&](int viewport, auto& reactor) {
        pickEntitiesInWindow(*view, viewport, point, corner, crossing, reactor);
    });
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

WfPickRecords pickEntitiesInBox(OdGsView& view, const QPoint& corner, const QPoint& opposite) {
    const OdGsDCPoint corners[] = {corner, opposite};
    WfPickReactor reactor(/*maxCount*/ -1);
    view.select(corners, &reactor, OdGsView::kCrossing);
    return std::move(reactor.records);
}

OdGePoint3d orthoPoint(const OdGePoint3d& base, OdGePoint3d point) {
    if (std::abs(base.x - point.x) < std::abs(base.y - point.y))
        point.x = base.x;
    else
        point.y = base.y;
    return point;
}
