#pragma once

#include "core/quantity/model/model.h"

/// Tells on which layouts of the drawing its stored quantity data belong. Where the two disagree the user is asked.
WfLayoutMap mapTableLayouts(const OdDbDatabase& database);
