#pragma once

#include "kit/gi/painter_p.h"

/// Lets a drawable draw itself through the world-draw and viewport-draw contexts. True when the result depends on the
/// camera.
bool drawTransient(Painter& painter, const OdGiDrawable& drawable);

/// How an entity outside a database draws itself into such a context.
void drawRecordInContext(const ObjectData& record, OdDbObjectId id, const OdDbDatabase* database,
                         OdGiWorldDraw& context);
