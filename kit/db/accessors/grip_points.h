#pragma once

#include "kit/ge/point.h"

class OdDbEntity;

/// The points by which a line, light polyline, circle, arc, text or reference is edited; none for other kinds.
OdGePoint3dArray gripPointsOf(const OdDbEntity& entity);
/// An ordinary edit. Indexes that the entity lacks are ignored, and so is a move that would leave nothing of an arc.
void moveGripPointsAt(OdDbEntity& entity, const std::vector<size_t>& indexes, const OdGeVector3d& offset);
