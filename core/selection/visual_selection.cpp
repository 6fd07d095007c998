#include "core/selection/visual_selection.h"

#include "core/drawing/pick_record.h"
#include "core/drawing/view_queries.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/selection/view_cursor.h"
#include "core/services/iq_view.h"
#include "kit/base/error.h"
#include "kit/ge/polygon.h"
#include "kit/gs/view.h"

namespace {

class SelectionReactor : public OdGsSelectionReactor {
public:
    SelectionReactor(WfSelectionSet& set, OdDbSelectionMethodPtr method, bool subentities)
        : m_set(set), m_method(std::move(method)), m_subentities(subentities) {}

    bool takesDrawing() const override { return m_subentities; }

    using OdGsSelectionReactor::selected;
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        if (const WfQuantityDetailSubItem* subItem = subItemOfHit(node, m_set.database()))
            m_set.addMark(subItem);
        else if (m_subentities && isDrawingEntity(node))
            m_set.append(pathOf(node), m_method);
        else
            return kSkipDrawable;
        return kStopAtPoint;
    }

private:
    static OdDbFullSubentPath pathOf(const OdGiPathNode& node) {
        OdDbFullSubentPath path;
        for (const OdGiPathNode* step = &node; step->parent(); step = step->parent())
            path.objectIds.insert(path.objectIds.begin(), step->persistentDrawableId());
        return path;
    }

    WfSelectionSet& m_set;
    OdDbSelectionMethodPtr m_method;
    bool m_subentities;
};

OdGsView::SelectionMode gsModeOf(OdDbVisualSelection::Mode mode, const std::vector<OdGsDCPoint>& pixels) {
    if (mode == OdDbVisualSelection::kBox)
        return pixels[1].x() > pixels[0].x() ? OdGsView::kWindow : OdGsView::kCrossing;
    constexpr OdGsView::SelectionMode kModes[] = {OdGsView::kPoint,    OdGsView::kWindow, OdGsView::kWindow,
                                                  OdGsView::kCrossing, OdGsView::kFence,  OdGsView::kWPoly,
                                                  OdGsView::kCPoly};
    return kModes[mode];
}

void selectMarks(OdGsView& gsView, const std::vector<OdGsDCPoint>& pixels, OdGsView::SelectionMode mode,
                 WfSelectionSet& set) {
    SelectionReactor marksOnly(set, nullptr, false);
    gsView.select(pixels, &marksOnly, mode);
}

/// Up to that many pixels away.
WfSelectionSetPtr marksNear(const IqView& view, const OdGePoint3d& point, int reach) {
    const WfSelectionSetPtr set = createSelectionSet(view.getDatabase());
    const QPoint pixel = devicePointOf(*view.getActiveModelGsView(), point), side(reach, reach);
    selectMarks(*layoutGsView(view), {pixel - side, pixel + side}, OdGsView::kCrossing, *set);
    return set;
}

} // namespace

WfSelectionSetPtr visualSelect(const IqView& view, const OdGePoint3dArray& points, OdDbVisualSelection::Mode mode,
                               bool subentities) {
    if (mode == OdDbVisualSelection::kBox && points.size() != 2)
        throw OdError(eInvalidInput);
    const WfSelectionSetPtr set = createSelectionSet(view.getDatabase());
    OdGsView* gsView = view.getActiveModelGsView();
    if (!gsView)
        return set;

    std::vector<OdGsDCPoint> pixels;
    for (const OdGePoint3d& point : points)
        pixels.push_back(devicePointOf(*gsView, point));
    if (pixels.size() == 1 && mode < OdDbVisualSelection::kFence) {
        const QPoint reach(apertureOf(view), apertureOf(view));
        pixels = {pixels[0] - reach, pixels[0] + reach};
    }
    const OdDbVisualSelection method{gsView->clientViewInfo().viewportObjectId, mode, points};
    SelectionReactor reactor(*set, std::make_shared<const OdDbVisualSelection>(method), subentities);
    // The marks of a sheet lie on the paper, whichever viewport is active.
    if (OdGsView* sheet = layoutGsView(view); sheet != gsView)
        selectMarks(*sheet, pixels, gsModeOf(mode, pixels), *set);
    gsView->select(pixels, &reactor, gsModeOf(mode, pixels));
    return set;
}

WfSelectionSetPtr selectShownMarks(const IqView& view) {
    constexpr int kFarAway = 1'000'000'000;
    const WfSelectionSetPtr set = createSelectionSet(view.getDatabase());
    if (OdGsView* gsView = layoutGsView(view))
        selectMarks(*gsView, {{-kFarAway, -kFarAway}, {kFarAway, kFarAway}}, OdGsView::kCrossing, *set);
    return set;
}

WfQuantityItemList itemsInSight(const IqView& view) {
    const WfSelectionSetPtr set = createSelectionSet(view.getDatabase());
    for (OdGsView* gsView : gsViewsSharingSpace(view, layoutGsView(view))) {
        const QRect pixels = gsView->deviceRect().toAlignedRect();
        selectMarks(*gsView, {pixels.topLeft(), pixels.bottomRight()}, OdGsView::kCrossing, *set);
    }
    WfQuantityItemList items = set->selectedItems();
    const auto hasSeveralPlaces = [](const WfQuantityDetailItem* item) {
        return item->type() == WfItemType::count && item->subItems().size() > 1;
    };
    items.erase(std::remove_if(items.begin(), items.end(), hasSeveralPlaces), items.end());
    return items;
}

bool isBesideSelected(const IqView& view, const OdGePoint3d& point, const WfQuantityDetailSubItem& area) {
    const WfPolygon2d* outline = area.polygon();
    if (!outline || !marksNear(view, point, 1)->containsMark(&area))
        return false;
    const auto isMeant = [&](const WfQuantityDetailSubItem* mark) {
        return mark->item()->isSelected() &&
               (!mark->polygon() || odPolygonContainsPolygon(outline->vertices(), mark->polygon()->vertices()));
    };
    const QList<WfQuantityDetailSubItem*> marks = marksNear(view, point, 3 * apertureOf(view))->selectedMarks();
    return std::any_of(marks.begin(), marks.end(), isMeant);
}
