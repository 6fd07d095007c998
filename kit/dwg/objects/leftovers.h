#pragma once

#include "kit/dwg/objects/linker.h"

namespace dwg {

/// Real files hold what a purge has left behind: the contents of anonymous blocks whose record is gone, and data of
/// objects that no longer exist. Nothing refers to them, so they go without a word; but where the file was damaged or
/// still names the owner, entities without one count as lost.
void dropLeftovers(OdDbLoader& loader, OdSpan<const LinkEntry> entries, const Unlinked& unlinked);

} // namespace dwg
