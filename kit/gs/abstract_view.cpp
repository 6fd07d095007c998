/*
 * Reads and writes the camera of an object, be it a Gs view or one of three kinds of database
 * record. A Gs view gets the camera calls passed on; for the others withRecord() finds the type of
 * the record and changeQuietly() edits it. A record holds target, direction, twist and an offset,
 * which storedCamera() completes and camera() turns into an OdGsCamera; setCamera() and setView()
 * go the opposite way, so the two directions have to change together. The constructors raise for
 * unsuited objects, so later calls rely on a record being there.
 */
#include "kit/gs/abstract_view.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/records/symbols.h"

namespace {

const OdDbObject* databaseObject(const OdRxObject* object) {
    return odCast<OdDbObject>(object);
}

/// Calls `use` with the record of whichever of the three kinds that have a camera.
template <class Use> auto withRecord(const OdRxObject* view, Use use) {
    // The return type is deduced, so `use` must give the same type for all three records.
    const OdDbObject* object = databaseObject(view);
    if (object && object->data().is<ViewportData>())
        return use(*object->data().as<ViewportData>());
    if (object && object->data().is<ViewportRecordData>())
        return use(*object->data().as<ViewportRecordData>());
    if (object && object->data().is<ViewData>())
        return use(*object->data().as<ViewData>());
    throw OdError_NotThatKindOfClass();
}

// Works on database objects only: the cast is not checked, so callers deal with Gs views first.
template <class Change> void changeQuietly(OdRxObject* view, Change change) {
    OdDbObject& object = *odCast<OdDbObject>(view);
    std::optional<OdDbChangeScope> scope;
    if (object.database())
        scope.emplace(*object.database(), OdDbChangeMode::Quiet);
    // Declared after the scope and so destroyed before it: the edit ends while the quiet mode
    // still holds.
    const OdDbEdit<ObjectData> edit = object.edit();
    // The record passed in serves only to name the type; the change is made to the one that
    // belongs to the edit.
    withRecord(view, [&](const auto& record) { change(*edit->as<std::decay_t<decltype(record)>>()); });
}

/// Whether it stands for a sheet.
bool isOverallViewport(const OdDbObject& object) {
    // A viewport without a database, or whose owner is not a block with a layout, counts as an
    // ordinary one.
    const auto* viewport = object.database() ? object.data().as<ViewportData>() : nullptr;
    const auto* block = viewport ? viewport->owner.data<BlockRecordData>() : nullptr;
    const OdSmartPtr<OdDbLayout> layout = block ? block->layout.open<OdDbLayout>() : nullptr;
    return layout && layout->overallVportId() == object.objectId();
}

CameraData storedCamera(const OdRxObject* view) {
    CameraData camera = withRecord(view, [](const auto& record) { return record.camera; });
    // A viewport entity's field width follows from its shape: height 10 in a viewport of 200 by
    // 100 gives 20.
    if (const auto* viewport = databaseObject(view)->data().as<ViewportData>())
        camera.width = camera.height * viewport->width / viewport->height;
    // Written as a negation so that NaN, as from a viewport of 0 by 0, is caught too. The field
    // then becomes a square.
    if (!(camera.width > 0) || !std::isfinite(camera.width))
        camera.width = camera.height;
    // A direction of no length can't be normalized, so it becomes a view from above.
    if (!(camera.direction.length() > 1e-10))
        camera.direction = OdGeVector3d::kZAxis;
    return camera;
}

/// Up without a twist: the world's z as far as it can be seen, else its y.
OdGeVector3d uprightFor(const OdGeVector3d& direction) {
    const OdGeVector3d z = direction.normal();
    // From the front, with direction (0, -1, 0), this is (0, 0, 1); from above it is (0, 1, 0).
    return z.crossProduct(z.perpVector());
}

} // namespace

OdAbstractViewPE::OdAbstractViewPE(const OdRxObject* view) : m_object(view) {
    if (!odCast<OdGsView>(view))
        withRecord(view, [](const auto&) {});
}

OdGsCamera OdAbstractViewPE::camera() const {
    if (const auto* view = odCast<OdGsView>(m_object.get()))
        return view->camera();
    const CameraData stored = storedCamera(m_object);
    OdGsCamera camera{stored.target + stored.direction,
                      stored.target,
                      uprightFor(stored.direction),
                      stored.width,
                      stored.height,
                      stored.perspective};
    // The reverse of the angle that setView() measures. Seen from above, a twist of 90 degrees
    // turns up from (0, 1, 0) to (1, 0, 0).
    camera.up.rotateBy(-stored.twist, stored.direction.normal());
    // Must come after the twist, because the offset is counted along the turned axes of the eye.
    camera.dolly(OdGeVector3d(stored.center.asVector()));
    return camera;
}

void OdAbstractViewPE::setCamera(const OdGsCamera& camera) {
    if (auto* view = odCast<OdGsView>(m_object.get()))
        return view->setCamera(camera);
    // Panning a plan leaves the target where it is, as other programs expect of a file.
    const bool keepsTarget =
        !camera.perspective && (camera.position - camera.target).isCodirectionalTo(direction(), OdGeTol());
    // The offset is where the new middle lies as seen from the old target. In a plan with its
    // target at (0, 0, 0), a camera aimed at (5, 3, 0) sees that target at (-5, -3), so the offset
    // is (5, 3). The depth is dropped, which a parallel view doesn't show.
    const OdGeVector2d offset = keepsTarget ? -(camera.worldToEye() * target()).convert2d().asVector() : OdGeVector2d();
    setView(keepsTarget ? target() : camera.target, camera.position - camera.target, camera.up, camera.fieldWidth,
            camera.fieldHeight, camera.perspective, offset);
}

void OdAbstractViewPE::setView(const OdGePoint3d& target, const OdGeVector3d& direction, const OdGeVector3d& up,
                               double fieldWidth, double fieldHeight, bool perspective, const OdGeVector2d& offset) {
    // This camera has the offset worked in. It serves for the check and for a Gs view, whereas a
    // record stores target and offset apart. An invalid one leaves the object as it was.
    OdGsCamera camera{target + direction, target, up, fieldWidth, fieldHeight, perspective};
    camera.dolly(OdGeVector3d(offset));
    if (!camera.isValid())
        return;
    if (auto* view = odCast<OdGsView>(m_object.get()))
        return view->setCamera(camera);

    const bool isSheet = isOverallViewport(*databaseObject(m_object));
    changeQuietly(m_object, [&](auto& record) {
        CameraData& stored = record.camera;
        stored.target = target;
        stored.direction = direction;
        // Taken from the camera's y axis and not from `up`, which need not be at right angles to
        // the direction.
        const double twist = camera.eyeToWorld().getCsYAxis().angleTo(uprightFor(direction), direction.normal());
        // Rounding can turn no twist into almost a full turn; both ends become exactly 0.
        stored.twist = twist < 1e-12 || twist > Od2PI - 1e-12 ? 0 : twist;
        stored.center = OdGePoint2d() + offset;
        stored.width = fieldWidth;
        stored.height = fieldHeight;
        stored.perspective = perspective;
        // storedCamera() derives the width from the height, so the height must be large enough for
        // both. A field of 40 by 10 in a viewport of 200 by 100 is stored with height 40 * 100 /
        // 200 = 20, which reads back as 40 by 20.
        if constexpr (std::is_same_v<decltype(record), ViewportData&>) {
            // That of a sheet is the window in which the sheet is seen, and has its shape.
            if (isSheet) {
                // Set before the height is worked out below, which then comes to fieldHeight
                // itself.
                record.width = fieldWidth;
                record.height = fieldHeight;
            }
            // The entity stores the height alone, which has to take in the width too.
            if (record.width > 0 && record.height > 0)
                stored.height = std::max(fieldHeight, fieldWidth * record.height / record.width);
        }
    });
}

OdGePoint3d OdAbstractViewPE::target() const {
    return databaseObject(m_object) ? storedCamera(m_object).target : camera().target;
}

OdGeVector3d OdAbstractViewPE::direction() const {
    return databaseObject(m_object) ? storedCamera(m_object).direction : camera().position - camera().target;
}

OdGeVector2d OdAbstractViewPE::viewOffset() const {
    return databaseObject(m_object) ? storedCamera(m_object).center.asVector() : OdGeVector2d();
}

OdGeMatrix3d OdAbstractViewPE::worldToEye() const {
    // camera() has the middle of the picture as its origin, where the target lies at minus the
    // offset. Adding the offset brings the target to 0.
    return OdGeMatrix3d::translation(OdGeVector3d(viewOffset())) * camera().worldToEye();
}

OdGsView::RenderMode OdAbstractViewPE::renderMode() const {
    if (const auto* view = odCast<OdGsView>(m_object.get()))
        return view->mode();
    const int mode = withRecord(m_object, [](const auto& record) { return record.shading.renderMode; });
    // Stored numbers from kNone upwards are read as the optimized 2D mode.
    return mode < OdGsView::kNone ? OdGsView::RenderMode(mode) : OdGsView::k2DOptimized;
}

bool OdAbstractViewPE::setRenderMode(OdGsView::RenderMode mode) {
    if (auto* view = odCast<OdGsView>(m_object.get()))
        return view->setMode(mode);
    // kNone is not stored: the old mode stays, and the answer is still true.
    if (mode != OdGsView::kNone)
        changeQuietly(m_object, [&](auto& record) { record.shading.renderMode = uint8_t(mode); });
    return true;
}

OdDbObjectId OdAbstractViewPE::visualStyle() const {
    if (const auto* view = odCast<OdGsView>(m_object.get()))
        return view->visualStyle();
    return withRecord(m_object, [](const auto& record) { return record.shading.visualStyle; });
}

void OdAbstractViewPE::setVisualStyle(OdDbObjectId style) {
    if (auto* view = odCast<OdGsView>(m_object.get()))
        return view->setVisualStyle(style);
    changeQuietly(m_object, [&](auto& record) { record.shading.visualStyle = style; });
}

OdDbAbstractViewportData::OdDbAbstractViewportData(const OdRxObject* object) : OdAbstractViewPE(object) {
    // The base class accepts a Gs view, which has no record; this second look turns it away, since
    // the methods below all need one.
    withRecord(object, [](const auto&) {});
}

void OdDbAbstractViewportData::getUcs(OdGePoint3d& origin, OdGeVector3d& xAxis, OdGeVector3d& yAxis) const {
    withRecord(m_object, [&](const auto& record) {
        origin = record.ucs.origin;
        xAxis = record.ucs.xAxis;
        yAxis = record.ucs.yAxis;
    });
}

void OdDbAbstractViewportData::setUcs(const OdGePoint3d& origin, const OdGeVector3d& xAxis, const OdGeVector3d& yAxis) {
    changeQuietly(m_object, [&](auto& record) {
        // The elevation is no argument here, so the old one is carried over into the new value.
        record.ucs = {origin, xAxis, yAxis, record.ucs.elevation};
        if constexpr (std::is_same_v<decltype(record), ViewData&>)
            record.hasUcs = true;
    });
}

double OdDbAbstractViewportData::elevation() const {
    return withRecord(m_object, [](const auto& record) { return record.ucs.elevation; });
}

void OdDbAbstractViewportData::setElevation(double elevation) {
    changeQuietly(m_object, [&](auto& record) { record.ucs.elevation = elevation; });
}

bool OdDbAbstractViewportData::isMoved() const {
    return withRecord(m_object, [](const auto& record) { return record.camera.isMoved; });
}

void OdDbAbstractViewportData::setMoved() {
    // Called for each step of a pan.
    if (!isMoved())
        changeQuietly(m_object, [](auto& record) { record.camera.isMoved = true; });
}
