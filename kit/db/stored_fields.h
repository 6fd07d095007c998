#pragma once

#include "kit/db/records/record.h"

/// What a multileader or another text says whose file stores only its field: the field's text, with the stored results
/// of the fields that it names in their places. Nothing is computed anew. Empty when there is no field.
OdString storedFieldText(const ObjectData& text);

struct MLeaderData;
/// With formatting codes.
OdString labelTextOf(const MLeaderData& leader);
