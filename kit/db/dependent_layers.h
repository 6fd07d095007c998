#pragma once

#include "kit/base/string.h"

class OdDbDatabase;

/// Gives `host` those layers of an external reference that it doesn't list yet, as "reference|layer", with the line
/// types that they use. A quiet change. Layer 0 is the same in all drawings.
void odAddDependentLayers(OdDbDatabase& host, const OdString& reference, const OdDbDatabase& source);
