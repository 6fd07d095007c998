#include "core/measure/find/search_area.h"

#include "core/drawing/view_queries.h"
#include "core/measure/symbols/layer_sight.h"
#include "core/services/iq_view.h"
#include "core/view/point_formatter.h"
#include "kit/db/database.h"
#include "kit/db/extra_values.h"
#include "kit/db/records/views.h"
#include "kit/gs/device.h"
#include "kit/gs/view.h"

#include <functional>

namespace {

/// All four corners count: the map may turn the box.
OdGeExtents2d boxOfCorners(const OdGeExtents2d& box, const std::function<OdGePoint3d(const OdGePoint3d&)>& map) {
    OdGeExtents2d result;
    for (const double x : {box.minPoint().x, box.maxPoint().x})
        for (const double y : {box.minPoint().y, box.maxPoint().y})
            result.addPoint(map({x, y, 0}).convert2d());
    return result;
}

/// From the model to the sheet, as one sees it through a viewport.
OdGeMatrix3d toLayoutOf(const IqView& view, int viewIndex) {
    const OdGsView* sheet = viewIndex < 0 ? nullptr : layoutGsView(view);
    const OdGsView* viewport = sheet ? view.getGsDevice()->viewAt(viewIndex) : nullptr;
    return viewport ? matrixBetween(*viewport, *sheet) : OdGeMatrix3d();
}

bool intersect(const OdGiRings& rings, const OdGeExtents2d& box) {
    bool isCrossed = false;
    rings.forEachEdge([&](const OdGePoint2d& start, const OdGePoint2d& end) {
        double from = 0, to = 1;
        isCrossed = isCrossed || odgiClipLine(start, end - start, box, from, to);
    });
    return isCrossed || rings.contains(box.center());
}

} // namespace

struct WfAreaFilter::Place {
    int viewIndex = -1;
    OdGeMatrix3d toLayout, toDevice;
    OdGeExtents2d field;                 ///< As the next one, in device pixels.
    OdGiRings boundary;                  ///< Of a viewport that isn't a rectangle.
    std::optional<WfLayerSights> sights; ///< For layers that the viewport has frozen, if any.
    OdDbObjectId onlyScale;              ///< Null where all annotation scales show.

    bool hides(const WfEntityPath& path) {
        return (sights && sights->of(path) != WfLayerSight::Seen) || isOfOtherScale(path, onlyScale);
    }
};

WfSearchArea WfSearchArea::between(const IqView& view, const OdGePoint3d& first, const OdGePoint3d& second) {
    const WfPointFormatter formatter(view.getDatabase());
    WfSearchArea area;
    for (const OdGePoint3d& corner : {first, second})
        area.box.addPoint(formatter.toUserPoint(corner).convert2d());
    area.crossing = first.x > second.x;
    return area;
}

WfAreaFilter::WfAreaFilter(const IqView& view, const WfSearchArea& area) : m_view(view), m_area(area) {
    m_area.box.inflate(OdGeContext::gTol.equalPoint()); // For a corner that was snapped to.
    if (view.isModelLayoutShown()) {
        m_places.emplace_back().onlyScale = onlyScaleShown(*view.getDatabase());
        return;
    }
    for (const WfLayoutViewport& viewport : layoutViewports(view.getDatabase())) {
        const OdGsView& gsView = *view.getGsDevice()->viewAt(viewport.viewIndex);
        if (!gsView.isVisible())
            continue;
        const QRectF field = gsView.deviceRect();
        const auto& record = *viewport.viewport.data<ViewportData>();
        m_places.push_back(
            {viewport.viewIndex,
             toLayoutOf(view, viewport.viewIndex),
             gsView.worldToDeviceMatrix(),
             {{field.left(), field.top()}, {field.right(), field.bottom()}},
             gsView.boundary(),
             record.frozenLayers.empty() ? std::nullopt : std::optional(WfLayerSights(record.frozenLayers)),
             onlyScaleShown(record)});
    }
}

WfAreaFilter::~WfAreaFilter() = default;

size_t WfAreaFilter::placeCount() const {
    return m_places.size();
}

int WfAreaFilter::viewIndexOf(size_t place) const {
    return m_places[place].viewIndex;
}

bool WfAreaFilter::shows(size_t index, const WfSymbolHitGroup& group) {
    Place& place = m_places[index];
    if (std::any_of(group.paths.begin(), group.paths.end(), [&](const auto& path) { return place.hides(path); }))
        return false;
    if (place.viewIndex < 0)
        return isInArea(group.box);
    const OdGeExtents2d onDevice = boxOfCorners(group.box, [&](const auto& point) { return place.toDevice * point; });
    const OdGeExtents2d inLayout = boxOfCorners(group.box, [&](const auto& point) { return place.toLayout * point; });
    return onDevice.intersects(place.field) && (place.boundary.ends.empty() || intersect(place.boundary, onDevice)) &&
           isInArea(inLayout);
}

bool WfAreaFilter::isInArea(const OdGeExtents2d& box) const {
    if (!m_area.box.isValidExtents())
        return true;
    const WfPointFormatter formatter(m_view.getDatabase());
    const OdGeExtents2d shown =
        boxOfCorners(box, [&](const OdGePoint3d& point) { return formatter.toUserPoint(point); });
    return m_area.crossing ? m_area.box.intersects(shown) : m_area.box.contains(shown);
}

OdGeExtents2d boxInLayout(const IqView& view, const WfSymbolHitGroup& group) {
    const OdGeMatrix3d toLayout = toLayoutOf(view, group.viewIndex);
    return boxOfCorners(group.box, [&](const OdGePoint3d& point) { return toLayout * point; });
}
