#pragma once

#include "kit/db/object_id.h"

class QImage;

/// Draws the outlines of the entities into the image, in their colours and fitted to it. Their colour 7 is white.
void renderEntitiesToImage(QImage& image, const OdDbObjectIdArray& entities);
