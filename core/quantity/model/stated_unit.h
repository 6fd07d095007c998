#pragma once

#include "core/compare/engine/value_texts.h"

class OdDbDatabase;

/// An inch in a metric drawing is what stands in a template that nobody has looked at, and states nothing. A drawing
/// that writes its lengths in feet counts inches, also when it states nothing else.
bool statesUnit(const OdDbDatabase& database);
/// Nothing else states it. Builds before those that look at the feet took such a drawing for one in millimetres.
bool isUnitKnownByFeet(const OdDbDatabase& database);
/// What a drawing says that its unit is. Null when it states none that can be told from a millimetre.
const WfDiffTr::BlockUnit* statedUnit(const OdDbDatabase& database);
/// 1 without one.
double statedMillimetres(const OdDbDatabase& database);
