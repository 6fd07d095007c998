#pragma once

#include "kit/dwg/objects/linker.h"

namespace dwg {

/// Real files hold what a purge has left behind: the contents of blocks whose record is gone, though the table may
/// still list it, and data of objects that no longer exist. Nothing shows them, so they go without a word; but where
/// the file was damaged or an entity still names the owner, entities without one count as lost.
void dropLeftovers(OdDbLoader& loader, OdSpan<const LinkEntry> entries, const IdSet& homeless);

} // namespace dwg
