#include "core/view/rectangle_drawable.h"

#include "core/quantity/marks/draw_flags_guard.h"
#include "kit/gi/draw_context.h"
#include "kit/gs/view.h"

namespace {

/// So that a point or an upright line gets a frame too.
constexpr double kLeastSize = 0.01;

} // namespace

OdSmartPtr<WfRectangleDrawable> WfRectangleDrawable::createObject(OdGsModel* model) {
    auto drawable = odCreate<WfRectangleDrawable>();
    drawable->m_model = model;
    return drawable;
}

void WfRectangleDrawable::setLineWidth(int width) {
    m_lineWidth = width;
    redraw();
}

void WfRectangleDrawable::setColor(OdCmEntityColor color) {
    m_color = color;
    redraw();
}

void WfRectangleDrawable::setExtents(const OdGeExtents3d& box, double factor) {
    const OdGeVector3d size = box.diagonal();
    const OdGeVector3d margin = OdGeVector3d(std::max(kLeastSize, size.x), std::max(kLeastSize, size.y), 0) * factor;
    m_box = {box.minPoint() - margin, box.maxPoint() + margin};
    redraw();
}

void WfRectangleDrawable::addToView(OdGsView& view) {
    view.add(this, m_model);
}

void WfRectangleDrawable::removeFromView(OdGsView& view) {
    view.erase(this);
}

bool WfRectangleDrawable::worldDraw(OdGiWorldDraw* context) const {
    if (!m_box.isValidExtents())
        return true;
    const WfDrawFlagsGuard inColor(*context);
    context->subEntityTraits().setTrueColor(m_color);
    context->subEntityTraits().setLineWeight(m_lineWidth);
    const OdGePoint3d frame[] = {m_box.corner(0), m_box.corner(1), m_box.corner(3), m_box.corner(2), m_box.corner(0)};
    context->geometry().polyline(frame);
    return true;
}

void WfRectangleDrawable::redraw() {
    if (m_model)
        m_model->onModified(this);
}
