#pragma once

#include "core/quantity/model/model.h"

#include <optional>

// On which sheets of a drawing quantity data belong. Where some find none and others are free, the user is asked; what
// then is without a sheet is named.

/// For data that are to replace the drawing's: what finds no sheet is left out. Nothing when the user closes the
/// question.
std::optional<WfLayoutMap> mapTableLayouts(const OdDbDatabase& database, const QJsonObject& data);
/// For the drawing's own data, of which nothing may get lost: what finds no sheet is set aside until one comes back.
/// The user is asked only where a sheet is new, and once.
WfLayoutMap mapOwnLayouts(const OdDbDatabase& database, const QJsonObject& data);
