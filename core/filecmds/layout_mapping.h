#pragma once

#include "core/quantity/model/model.h"

#include <optional>

/// Tells on which layouts of the drawing quantity data belong. Where the two disagree the user is asked; nothing when
/// he closes the question.
std::optional<WfLayoutMap> mapTableLayouts(const OdDbDatabase& database, const QJsonObject& data);
