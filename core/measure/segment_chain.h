#pragma once

#include "core/measure/option_panel.h"
#include "core/measure/stretches.h"
#include "core/selection/entity_picker.h"

/// While Shift is held, `point` moved level with `base` or upright above it; else as it is.
OdGePoint3d orthoWithShift(const OdGePoint3d& base, const OdGePoint3d& point);

/// One record of a chain: a straight segment or an arc that is given by points, or something picked from the drawing.
struct WfChainSegment {
    bool isPicked() const { return kind == WfInputMode::PickSegment || kind == WfInputMode::PickPolyline; }
    bool isComplete() const;
    /// Whether a drawn segment may take this as its next point: it must not be left without length or curvature.
    bool accepts(const OdGePoint3d& point) const;
    /// Where the next point goes for a cursor at `point`: Shift keeps a straight segment level or upright.
    OdGePoint3d constrained(const OdGePoint3d& point) const;

    // Of a complete one.
    OdGePoint3d startPoint() const;
    OdGePoint3d endPoint() const;
    WfCurveList curves() const;

    WfInputMode kind = WfInputMode::Line;
    OdGePoint3dArray points = {};
    std::optional<WfPolygon2d> polygon = {};
    WfElevationCheck elevation = {};
    double shortest = kShortestLength; ///< A curve of it that isn't longer is none.
};

/// The segments of a polyline or an outline in the order of input: complete ones, and one in progress.
class WfSegmentChain {
public:
    explicit WfSegmentChain(WfInputMode kind) : m_current{kind} {}

    const std::vector<WfChainSegment>& completed() const { return m_completed; }
    const WfChainSegment& current() const { return m_current; }

    /// Converts the segment in progress.
    void setMode(WfInputMode kind);
    /// False when the segment in progress doesn't accept it.
    bool addPoint(const OdGePoint3d& point);
    // Something picked is added as a whole, unless all of it is there already. `shortest` is kShortestLength as long as
    // it is where the pick was made.

    void addPicked(const WfPolygon2d& polygon, const WfElevationCheck& elevation, double shortest);
    /// Of many, which nobody has looked at one by one, only what isn't there yet: each stretch counts once.
    void addBoxed(const std::vector<WfPolygon2d>& polygons, const WfElevationCheck& elevation, double shortest);
    /// Turned round where that brings it nearer to what is there: entities are stored in any direction.
    void joinPicked(WfPolygon2d polygon, const WfElevationCheck& elevation, double shortest);
    /// Forgets the last point or pick.
    void stepBack();
    /// Whether the segment in progress is drawn, and follows something picked.
    bool canSwitchEnd() const;
    /// Reverses what was picked last, so that the chain goes on at its other end.
    void switchEnd();

    bool isClosed() const;
    /// All that were given or picked, the newest last.
    OdGePoint3dArray points() const;
    /// Those of the complete segments, without the ones that have no length.
    WfCurveList curves() const;
    /// The curves as one closed polygon in plan, with straight segments across the gaps. Nothing for fewer than two
    /// vertices.
    std::optional<WfPolygon2d> outline() const;
    WfElevationCheck elevation() const;

private:
    void beginSegment(WfInputMode kind);
    bool hasAllOf(const WfPolygon2d& polygon, double shortest) const;
    void append(const WfPolygon2d& polygon, const WfElevationCheck& elevation, double shortest);
    void completeSegment();

    std::vector<WfChainSegment> m_completed;
    WfChainSegment m_current;
};
