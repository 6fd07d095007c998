#pragma once

#include "kit/db/version.h"

class OdDbNotices;
struct EntityData;
struct ObjectData;

/// For a writer: names the values of a record, or of the header, that files of `version` have no place for, whether
/// they are DWG or DXF. What changes the look of a plan counts as lost; settings for rendering and editing, which get
/// their defaults, as converted.
void noteVersionLimits(const ObjectData& record, OdDb::DwgVersion version, OdDbNotices& notices);

/// The same for what entities of all kinds have in common. Apart, because it is asked for each of them.
void noteEntityLimits(const EntityData& entity, OdDb::DwgVersion version, OdDbNotices& notices);
