#pragma once

#include "core/compare/engine/result.h"

class IqView;
class OdDbDatabase;

/// Puts a cloud around each entity of `compared` that differs, into the quantity document of that drawing's file, in
/// place of the clouds of earlier comparisons. When the drawing is open, they show at once. `view` is the comparison's.
/// False when they could not be saved, which the user has been told.
bool markDifferences(const WfDiffList& differences, const IqView& view, OdDbDatabase& compared, bool isSecond);
