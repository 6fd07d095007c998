/*
 * Turns a camera into matrices between eye and world coordinates, and moves it or fits it to a
 * box. Both matrices come from the same axes, built from the view direction and `up`; dolly() uses
 * them to turn its offset, and frame() uses dolly() to centre.
 */
#include "kit/gs/camera.h"

bool OdGsCamera::isValid() const {
    // NaN fails both comparisons. A position equal to the target fails as well, its distance being
    // 0.
    const auto isUsable = [](double size) { return size > 1e-100 && size < 1e100; };
    return position.isFinite() && target.isFinite() && isUsable(fieldWidth) && isUsable(fieldHeight) &&
           isUsable(position.distanceTo(target)) && std::isfinite(up.lengthSqrd());
}

OdGeMatrix3d OdGsCamera::eyeToWorld() const {
    const OdGeVector3d z = (position - target).normalOr(OdGeVector3d::kZAxis);
    // When `up` runs along the view direction the product vanishes, and a perpendicular takes its
    // place.
    const OdGeVector3d x = up.crossProduct(z).normalOr(z.perpVector());
    return OdGeMatrix3d::coordSystem(target, x, z.crossProduct(x), z);
}

OdGeMatrix3d OdGsCamera::worldToEye() const {
    const OdGeMatrix3d axes = eyeToWorld();
    // The axes are orthonormal, so transposing them inverts the rotation.
    return OdGeMatrix3d::coordSystem({}, axes.getCsXAxis(), axes.getCsYAxis(), axes.getCsZAxis()).transpose() *
           OdGeMatrix3d::translation(-target.asVector());
}

void OdGsCamera::dolly(const OdGeVector3d& offset) {
    const OdGeVector3d way = eyeToWorld() * offset;
    position += way;
    target += way;
}

void OdGsCamera::frame(const OdGeExtents3d& eyeBox, double margin) {
    const OdGePoint3d center = eyeBox.center();
    dolly({center.x, center.y, perspective ? eyeBox.maxPoint().z : 0});
    const OdGeVector3d size = eyeBox.diagonal() * margin;
    // Keeps a flat box from giving an empty field: a size of 100 by 0 becomes 100 by 0.1.
    const double least = std::max(size.x, size.y) * 1e-3;
    if (!(least > 0))
        return;
    // Needed for the ratio below: a field that grows from 10 to 20 doubles the distance.
    const double oldField = std::max(fieldWidth, fieldHeight);
    fieldWidth = std::max(size.x, least);
    fieldHeight = std::max(size.y, least);
    // The lens stays the same.
    if (perspective)
        position = target + (position - target) * (std::max(fieldWidth, fieldHeight) / oldField);
}

bool OdGsCamera::operator==(const OdGsCamera& other) const {
    return position == other.position && target == other.target && up == other.up && fieldWidth == other.fieldWidth &&
           fieldHeight == other.fieldHeight && perspective == other.perspective;
}
