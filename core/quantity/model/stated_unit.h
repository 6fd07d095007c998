#pragma once

#include "core/compare/engine/value_texts.h"
#include "kit/db/object_id.h"

class OdDbDatabase;

/// Whether lengths are written in feet or in fractions of an inch, by the drawing or by most of its dimensions. Then it
/// is drawn in inches, whatever its header declares.
bool writesInches(const OdDbDatabase& database);
/// Inches that only the header declares: they stand in templates that nobody has looked at.
bool isInchOfTemplate(const OdDbDatabase& database);

/// What a drawing says that its unit is. Null when it states none in which plans are drawn.
const WfDiffTr::BlockUnit* statedUnit(const OdDbDatabase& database);
/// 1 without one.
double statedMillimetres(const OdDbDatabase& database);
/// The same by the header alone, as older builds stated it.
double declaredMillimetres(const OdDbDatabase& database);

/// Real millimetres for a unit, when most dimensions are written with the same factor. Two, where these may say how
/// many millimetres or how many metres something has. None where they tell nothing.
std::vector<double> scalesOfDimensions(const OdDbDatabase& database);
/// For parts of model space, each told by its dimensions, how large their things really are beside what is drawn as
/// large in most of the model: 0.5 for a detail that is drawn at 2:1. 1 where dimensions don't tell another size.
std::vector<double> sizesOfParts(const std::vector<OdDbObjectIdArray>& parts, const OdDbDatabase& database);
/// In model space. Null when there is none.
OdDbObjectId longestDimension(const OdDbDatabase& database);
/// Of the scales with which some dimension has the length that it says, whatever unit that may be written in, the
/// nearest to one that was typed or measured. Without dimensions, of the usual units. A ratio, "1:100", leaves the
/// drawing's own unit as it is.
double nearestScale(double scale, bool isRatio, const OdDbDatabase& database);
