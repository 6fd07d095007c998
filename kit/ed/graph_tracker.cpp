/*
 * Draws a rubber line or frame that follows the cursor. The tracker gives views a separate
 * reference-counted drawable that forwards drawing calls to it; setValue() moves the cursor and
 * invalidate() reports the change to the model. The back pointer is cleared when the tracker dies,
 * so a view may hold the drawable longer.
 */
#include "kit/ed/graph_tracker.h"

#include "kit/gs/view.h"

/// Counted by itself, since a view keeps a reference and the tracker may live on the stack.
class GraphTrackerBase::Drawable : public OdGiDrawable {
public:
    explicit Drawable(const GraphTrackerBase* owner) : tracker(owner) {}

    uint32_t setAttributes(OdGiSubEntityTraits* traits) const override {
        return tracker ? tracker->setAttributes(traits) : kDrawableIsInvisible;
    }
    bool worldDraw(OdGiWorldDraw* context) const override { return !tracker || tracker->worldDraw(context); }
    void viewportDraw(OdGiViewportDraw* context) const override {
        if (tracker)
            tracker->viewportDraw(context);
    }

    // Not owned; null once the tracker is gone, hence the tests above.
    const GraphTrackerBase* tracker;
};

GraphTrackerBase::GraphTrackerBase(OdGsModel* model) : m_model(model), m_drawable(odCreate<Drawable>(this)) {}

GraphTrackerBase::~GraphTrackerBase() {
    // Cleared before the model is told, so that no drawing can reach a tracker in destruction.
    m_drawable->tracker = nullptr;
    if (m_model)
        m_model->onErased(m_drawable);
}

int GraphTrackerBase::addDrawables(OdGsView* view) {
    if (!m_model)
        return 0;
    view->add(m_drawable, m_model);
    return 1;
}

void GraphTrackerBase::removeDrawables(OdGsView* view) {
    view->erase(m_drawable);
}

OdGiDrawable* GraphTrackerBase::drawable() const {
    return m_drawable;
}

void GraphTrackerBase::invalidate() {
    if (m_model)
        m_model->onModified(m_drawable);
}

// The cursor starts at the base point, so the line has no length before the first setValue().
RubberBandTracker::RubberBandTracker(const OdGePoint3d& basePoint, OdGsModel* model)
    : GraphTrackerBase(model), m_basePoint(basePoint), m_cursor(basePoint) {}

void RubberBandTracker::setValue(const OdGePoint3d& point) {
    m_cursor = point;
    invalidate();
}

bool RubberBandTracker::worldDraw(OdGiWorldDraw* context) const {
    const OdGePoint3d line[] = {m_basePoint, m_cursor};
    context->geometry().polyline(line);
    return true;
}

void RectFrameTracker::viewportDraw(OdGiViewportDraw* context) const {
    const OdGeMatrix3d toEye = context->viewport().getWorldToEyeTransform();
    const OdGePoint3d a = toEye * m_basePoint;
    const OdGePoint3d b = toEye * m_cursor;
    // The corners are laid out in eye coordinates to keep the sides parallel to the screen. All
    // take the depth of the base point: (0,0,0) and (4,3,2) give a flat 4 by 3 frame, closed by
    // the repeated first corner.
    const OdGePoint3d frame[] = {a, {b.x, a.y, a.z}, {b.x, b.y, a.z}, {a.x, b.y, a.z}, a};
    context->geometry().polylineEye(frame);
}
