#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dwg/container/container.h"

#include <unordered_set>

namespace dwg {

/// Which kind of list a record belongs in.
enum class Role : uint8_t { None, InBlock, Vertex, Attribute, Symbol };

Role roleOf(const ObjectData& record);
bool listsMembers(const ObjectData& record);

/// What the linker knows of an object, so that it need not touch a million records again.
struct LinkEntry {
    OdDbObjectId id; ///< null when the object was not read
    OdDbObjectId owner;
    OdDbHandle next; ///< up to 2000
    Role role;
};

/// Puts a record that no table lists into its table, which is made if it is missing.
void adoptSymbol(OdDbLoader& loader, OdDbObjectId symbol);

using IdSet = std::unordered_set<OdDbObjectId>;

/// Makes the member lists of blocks, polylines, block references and tables whole: follows the chains of old files,
/// drops what is not there, and gives every object that no list names to its owner.
/// Returns the entities whose owner isn't there. `entries` has one element for each of `places`; their roles are used
/// up.
IdSet linkMembers(OdDbLoader& loader, DwgVersion version, const OdDbObjectIdArray& owners, const ObjectPlaces& places,
                  OdSpan<LinkEntry> entries);

} // namespace dwg
