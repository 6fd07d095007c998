#pragma once

#include "kit/db/drawable.h"
#include "kit/ed/input_tracker.h"

class OdGsModel;

/// A point tracker that draws. Derive from it, keep the point in setValue() and call invalidate(); the drawing
/// functions are those of OdGiDrawable. It may outlive its view, and the view may outlive it.
class GraphTrackerBase : public OdEdPointDefTracker {
    OD_RX_CLASS(GraphTrackerBase, OdEdPointDefTracker, "GraphTrackerBase");

    /// Without a model nothing is shown.
    explicit GraphTrackerBase(OdGsModel* model);
    ~GraphTrackerBase() override;

    int addDrawables(OdGsView* view) override;
    void removeDrawables(OdGsView* view) override;
    std::optional<OdGePoint3d> basePoint() const override { return {}; }

    virtual uint32_t setAttributes(OdGiSubEntityTraits*) const { return OdGiDrawable::kDrawableNone; }
    virtual bool worldDraw(OdGiWorldDraw*) const { return false; }
    virtual void viewportDraw(OdGiViewportDraw*) const {}

    /// What stands for the tracker in views.
    OdGiDrawable* drawable() const;

protected:
    /// Has the next update of the view draw the tracker again.
    void invalidate();

private:
    class Drawable;

    OdSmartPtr<OdGsModel> m_model;
    OdSmartPtr<Drawable> m_drawable;
};

/// A line from the base point to the cursor.
class RubberBandTracker : public GraphTrackerBase {
public:
    RubberBandTracker(const OdGePoint3d& basePoint, OdGsModel* model);

    void setValue(const OdGePoint3d& point) override;
    std::optional<OdGePoint3d> basePoint() const override { return m_basePoint; }
    bool worldDraw(OdGiWorldDraw* context) const override;

protected:
    OdGePoint3d m_basePoint;
    OdGePoint3d m_cursor;
};

/// A rectangle from the base point to the cursor, upright on the screen.
class RectFrameTracker : public RubberBandTracker {
public:
    using RubberBandTracker::RubberBandTracker;

    uint32_t setAttributes(OdGiSubEntityTraits*) const override { return OdGiDrawable::kDrawableViewDependent; }
    bool worldDraw(OdGiWorldDraw*) const override { return false; }
    void viewportDraw(OdGiViewportDraw* context) const override;
};
