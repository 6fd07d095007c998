#pragma once

#include "kit/base/string.h"
#include "kit/gi/hatch_pattern.h"

/// The lines of a hatch pattern at scale 1. What others draw with curves comes out as something alike, and
/// plain slanting lines stand for names that say nothing.
std::vector<OdGiPatternLines> patternNamed(const OdString& name);
/// Else it means drawing units.
bool isPatternInInches(const OdString& name);
