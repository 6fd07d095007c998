/*
 * Implements the operations on boxes that must leave an empty box without effect: its corners lie
 * at ±1e20, and used as points they would make a huge valid box.
 */
#include "kit/ge/extents.h"

#include "kit/ge/matrix.h"

void OdGeExtents2d::addExt(const OdGeExtents2d& box) {
    if (!box.isValidExtents())
        return;
    addPoint(box.m_min);
    addPoint(box.m_max);
}

void OdGeExtents2d::inflate(double margin) {
    if (isValidExtents())
        *this = {m_min - OdGeVector2d(margin, margin), m_max + OdGeVector2d(margin, margin)};
}

void OdGeExtents2d::transformBy(const OdGeMatrix2d& matrix) {
    if (!isValidExtents())
        return;
    OdGeExtents2d result;
    // After a rotation any corner may be the outermost. The result encloses the turned box and may
    // be larger: a unit square turned by 45° gives a width of 1.414.
    for (const OdGePoint2d& corner : {m_min, {m_max.x, m_min.y}, m_max, {m_min.x, m_max.y}})
        result.addPoint(matrix * corner);
    *this = result;
}

void OdGeExtents3d::addExt(const OdGeExtents3d& box) {
    if (!box.isValidExtents())
        return;
    addPoint(box.m_min);
    addPoint(box.m_max);
}

void OdGeExtents3d::inflate(double margin) {
    const OdGeVector3d step(margin, margin, margin);
    if (isValidExtents())
        *this = {m_min - step, m_max + step};
}

void OdGeExtents3d::transformBy(const OdGeMatrix3d& matrix) {
    if (!isValidExtents())
        return;
    OdGeExtents3d result;
    for (int index = 0; index < 8; ++index)
        result.addPoint(matrix * corner(index));
    *this = result;
}
