#include "core/view/orbit_commands.h"

#include "core/drawing/drawing_helpers.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
#include "core/view/command_view.h"
#include "core/widgets/cursors.h"
#include "kit/ed/graph_tracker.h"
#include "kit/ge/angle.h"
#include "kit/gs/selection.h"

namespace {

/// In eye coordinates: a large circle about the origin, with a small one as a handle at each of its four poles.
struct OrbitCircles {
    explicit OrbitCircles(const OdGsView& view) : radius(std::min(view.fieldWidth(), view.fieldHeight()) * 7 / 18) {}

    double handleRadius() const { return radius / 20; }
    bool isOnHandle(const OdGePoint2d& point, const OdGeVector2d& side) const {
        const OdGePoint2d mirrored(std::abs(point.x), std::abs(point.y));
        return mirrored.distanceTo(OdGePoint2d() + side * radius) <= handleRadius();
    }

    double radius;
};

void setTurnedCamera(OdGsView& view, OdGsCamera camera, const OdGeMatrix3d& rotation) {
    camera.position = rotation * camera.position;
    camera.target = rotation * camera.target;
    camera.up = rotation * camera.up;
    camera.fieldWidth = view.fieldWidth();
    camera.fieldHeight = view.fieldHeight();
    view.setCamera(camera);
}

/// Takes the box of the first entity that is found.
struct FirstBox : OdGsSelectionReactor {
    uint32_t selected(const OdGiPathNode& node, const OdGiViewport&) override {
        const OdDbObjectId id = node.persistentDrawableId();
        if (id.isValid())
            box = entityExtents(*id.database(), id.handle());
        if (!box.isValidExtents())
            return kContinue;
        if (node.modelToWorld())
            box.transformBy(*node.modelToWorld());
        return kStop;
    }
    OdGeExtents3d box;
};

/// How deep a box lies on a line; `way` has the length 1.
double middleAlong(const OdGePoint3d& base, const OdGeVector3d& way, const OdGeExtents3d& box) {
    double from = -1e300, to = 1e300;
    for (double OdGePoint3d::*axis : {&OdGePoint3d::x, &OdGePoint3d::y, &OdGePoint3d::z}) {
        const double step = OdGePoint3d(way.x, way.y, way.z).*axis;
        if (std::abs(step) < 1e-9)
            continue;
        const auto [near, far] =
            std::minmax({(box.minPoint().*axis - base.*axis) / step, (box.maxPoint().*axis - base.*axis) / step});
        from = std::max(from, near);
        to = std::min(to, far);
    }
    return from <= to ? (from + to) / 2 : (box.center() - base).dotProduct(way);
}

/// The middle of the view, as deep as what is seen nearest to it.
std::optional<OdGePoint3d> middleInSight(OdGsView& view) {
    constexpr int kFirstPixels = 40;
    const QPoint middle = view.deviceRect().center().toPoint();
    const int whole = int(std::max(view.deviceRect().width(), view.deviceRect().height()));
    for (int size = kFirstPixels; size < 4 * whole; size *= 4) {
        const int reach = std::min(size, whole) / 2;
        const OdGsDCPoint corners[] = {{middle.x() - reach, middle.y() - reach},
                                       {middle.x() + reach, middle.y() + reach}};
        FirstBox first;
        view.select(corners, &first, OdGsView::kCrossing);
        if (!first.box.isValidExtents())
            continue;
        first.box.inflate(reach * view.fieldHeight() / view.deviceRect().height());
        const OdGeVector3d way = (view.position() - view.target()).normal();
        return view.target() + way * middleAlong(view.target(), way, first.box);
    }
    return {};
}

/// About any other point, what is seen would fly out of sight.
OdGePoint3d pivotIn(OdGsView& view) {
    const OdGeVector2d half = OdGeVector2d(view.fieldWidth(), view.fieldHeight()) / 2;
    const std::optional<OdGeExtents3d> all = view.viewExtents(false);
    if (all && OdGeExtents2d(OdGePoint2d() - half, OdGePoint2d() + half).contains(all->convert2d()))
        return view.getEyeToWorldTransform() * all->center();
    return middleInSight(view).value_or(view.target());
}

class RTOrbitTracker : public GraphTrackerBase {
public:
    /// The circles are shown when there is a model for them.
    RTOrbitTracker(const CommandView& view, OdGsModel* model) : GraphTrackerBase(model), m_view(view) {}

    void beginDrag(const OdGePoint3d& point) {
        OdGsView& view = m_view.gsView();
        m_camera = view.camera();
        m_start = inEye(point);
        const OrbitCircles circles(view);
        m_diameter = 2 * circles.radius;
        if (circles.isOnHandle(m_start, {0, 1}))
            m_mode = kAboutHorizontal;
        else if (circles.isOnHandle(m_start, {1, 0}))
            m_mode = kAboutUp;
        else
            m_mode = m_start.asVector().length() > circles.radius ? kRoll : kFreely;
        m_pivot = pivotIn(view);
    }

    /// Answers the rotation of the whole drag.
    OdGeMatrix3d endDrag() {
        m_mode = kIdle;
        return std::exchange(m_rotation, {});
    }

    void setValue(const OdGePoint3d& point) override {
        if (m_mode == kIdle)
            return;
        const OdGeVector3d turn = turnFor(inEye(point));
        m_rotation = turn.length() < 1e-12
                         ? OdGeMatrix3d()
                         : OdGeMatrix3d::rotation(turn.length(), m_camera.eyeToWorld() * turn / turn.length(), m_pivot);
        setTurnedCamera(m_view.gsView(), m_camera, m_rotation);
    }

    /// Of several tiles, only this one turns.
    int addDrawables(OdGsView* view) override {
        return view == &m_view.gsView() ? GraphTrackerBase::addDrawables(view) : 0;
    }

    uint32_t setAttributes(OdGiSubEntityTraits*) const override { return OdGiDrawable::kDrawableViewDependent; }

    void viewportDraw(OdGiViewportDraw* context) const override {
        const OrbitCircles circles(m_view.gsView());
        context->subEntityTraits().setColor(OdCmEntityColor::kACIGreen);
        context->subEntityTraits().setFillType(kOdGiFillNever);
        OdGiViewportGeometry& geometry = context->geometry();
        geometry.pushModelTransform(context->viewport().getEyeToWorldTransform());
        geometry.circle({}, circles.radius, OdGeVector3d::kZAxis);
        for (const OdGePoint3d& pole : {OdGePoint3d(1, 0, 0), {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}})
            geometry.circle(pole * circles.radius, circles.handleRadius(), OdGeVector3d::kZAxis);
        geometry.popModelTransform();
    }

private:
    enum Mode { kIdle, kAboutHorizontal, kAboutUp, kFreely, kRoll };

    OdGePoint2d inEye(const OdGePoint3d& point) const { return (m_view.gsView().viewingMatrix() * point).convert2d(); }

    /// The camera's axis in eye coordinates, as long as the angle. A drag across the circle is half a turn.
    OdGeVector3d turnFor(const OdGePoint2d& cursor) const {
        if (m_mode == kRoll) {
            const OdGePoint2d center = inEye(m_pivot);
            const OdGeVector2d from = m_start - center, to = cursor - center;
            return {0, 0, -std::atan2(from.crossProduct(to), from.dotProduct(to))};
        }
        const OdGeVector2d way = (cursor - m_start) * (OdPI / m_diameter);
        return {m_mode == kAboutUp ? 0 : way.y, m_mode == kAboutHorizontal ? 0 : -way.x, 0};
    }

    const CommandView& m_view;
    Mode m_mode = kIdle;
    OdGsCamera m_camera;
    OdGePoint2d m_start;
    OdGePoint3d m_pivot;
    double m_diameter = 1;
    OdGeMatrix3d m_rotation;
};

/// Repeats a rotation on the view's timer.
class RTOrbitContinuousTracker : public OdEdIntegerTracker {
public:
    explicit RTOrbitContinuousTracker(CommandView& view) : m_view(view) {}
    ~RTOrbitContinuousTracker() override { stop(); }

    void start(const OdGeMatrix3d& rotation) {
        constexpr int kStepMs = 100;
        m_rotation = rotation;
        if (m_view.view() && !rotation.isIdentity())
            m_view.view()->setTimedTracker(this, kStepMs);
    }
    void stop() {
        if (m_view.view())
            m_view.view()->stopTimedTracker();
    }
    void setValue(int) override { setTurnedCamera(m_view.gsView(), m_view.gsView().camera(), m_rotation); }

private:
    CommandView& m_view;
    OdGeMatrix3d m_rotation;
};

} // namespace

void WfOrbitCommand::run(OdDbCommandContext& context) {
    CommandView view(context);
    if (!view.view()->isModelLayoutShown()) {
        // A script's point must not be taken for its next command.
        if (getIqConsole()->hasPendingInput(context))
            context.userIO().getPoint("skiped", OdEd::kInpThrowEmpty | OdEd::kGptNoUcs | OdEd::kGptNoOSnap);
        return refuse(context.userIO(), onlyInModelSpaceText("3dforbit"));
    }

    OdStaticRxObject<RTOrbitTracker> tracker(view, m_kind == kFree ? view.view()->getGsModel(true) : nullptr);
    OdStaticRxObject<RTOrbitContinuousTracker> spin(view);
    const auto grab = [&](const OdGePoint3d& point) {
        spin.stop();
        tracker.beginDrag(point);
        view.setCursor(orbitCursor(1.5));
    };
    const auto letGo = [&] {
        const OdGeMatrix3d rotation = tracker.endDrag();
        if (m_kind == kContinuous)
            spin.start(rotation);
        view.setCursor(orbitCursor(1));
    };
    letGo();
    DragLoop{view, tracker, grab, letGo}.run(context);
    view.finishMove();
}
