/*
 * Makes the geometry's value types and point arrays known to Qt's meta-type system, so that a
 * QVariant can hold them.
 */
#pragma once

#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"

#include <QMetaType>

Q_DECLARE_METATYPE(OdGePoint2d)
Q_DECLARE_METATYPE(OdGePoint3d)
Q_DECLARE_METATYPE(OdGeVector2d)
Q_DECLARE_METATYPE(OdGeVector3d)
Q_DECLARE_METATYPE(OdGeScale3d)
Q_DECLARE_METATYPE(OdGeMatrix3d)
Q_DECLARE_METATYPE(OdGeExtents3d)
Q_DECLARE_METATYPE(OdGePoint2dArray)
Q_DECLARE_METATYPE(OdGePoint3dArray)
