#pragma once

#include "core/selection/centre_history.h"
#include "kit/db/drawable.h"
#include "kit/db/geometry/snap_points.h"
#include "kit/ed/input_options.h"

class OdEdPointTracker;
class WfQuantityDetailSubItem;

struct WfSnapResult {
    bool snapped = false;
    /// The cursor's own point when nothing was in reach.
    OdGePoint3d point;
    /// Of the nearest mark under the cursor, whatever was snapped to. Don't keep it while events run.
    WfQuantityDetailSubItem* subItem = nullptr;
};

/// The running object snap of one drawing, kept by its command context. As a drawable it shows the marker and the
/// remembered centres. All points are those of the view's active Gs view.
class WfSnapManager : public OdGiDrawable {
public:
    /// Searches the entities and marks in the aperture, on paper also through the viewports. The lowest mode wins, and
    /// of equal modes the nearest point. One that the tracker refuses is only found until the cursor leaves the place
    /// where the last request was answered: who clicks there again means the same point. Of the options
    /// kGptMarksOnly and kGptDimensionEnds count.
    WfSnapResult snapPoint(const IqView& view, const OdGePoint3d& cursor, OdEd::Options options = 0,
                           const OdEdPointTracker* tracker = nullptr);
    /// Of the last search.
    OdDb::OsnapMode snapMode() const { return m_best.mode; }
    /// Whether the last search has changed what is drawn.
    bool displayChanged() const { return m_displayChanged; }
    const WfCentreHistory& centres() const { return m_centres; }

    /// Lets go of the held point. Perpendiculars start at `lastPoint`, unless a measurement has picked points.
    void restart(const std::optional<OdGePoint3d>& lastPoint);
    /// After entities have moved: the centres are sought anew.
    void forgetCentres() { m_centresOf = {}; }

    uint32_t setAttributes(OdGiSubEntityTraits*) const override { return kDrawableViewDependent; }
    bool worldDraw(OdGiWorldDraw*) const override { return false; }
    void viewportDraw(OdGiViewportDraw* context) const override;

private:
    struct Snap {
        OdDb::OsnapMode mode = OdDb::kOsModeNone;
        OdGePoint3d point;
        WfSnapSource source;
    };
    class Search;

    void updateCentres(const IqView& view);

    Snap m_best;
    std::optional<OdGePoint3d> m_lastPoint;
    OdGePoint3d m_cursor;                    ///< Of the last search.
    std::optional<OdGePoint3d> m_answeredAt; ///< Until the cursor has left that place.
    WfCentreHistory m_centres;
    std::pair<OdDbObjectId, OdDbObjectId> m_centresOf; ///< The layout and its active viewport.
    bool m_displayChanged = false;
};

/// The mark under the cursor, as the viewport with that index shows it. `point` is the active Gs view's for the
/// cursor's pixel. Don't keep the result while events run.
WfQuantityDetailSubItem* markAt(const IqView& view, int viewport, const OdGePoint3d& point);

/// The points that the running measurement has picked: they are offered as end points, and perpendiculars start at the
/// last. `closing` is offered even when the snap is off. One list for all drawings; clear it when the command ends.
void setPickedSnapPoints(const OdGePoint3dArray& points, const std::optional<OdGePoint3d>& closing = {});
void clearPickedSnapPoints();
