/*
 * Finds the dynamic block behind a reference from three sources in turn, the shown block, its
 * extended data and the reference's own extension, where a null id means that the next is tried.
 */
#include "kit/db/accessors/block_reference.h"

#include "kit/db/records/objects.h"
#include "kit/db/xdata.h"

namespace {

// Null groups, a missing group and an id that leads to something other than a block record all
// give a null id.
OdDbObjectId blockIn(const OdResBufChain* groups, int code) {
    const OdResBuf* group = groups ? findGroup(*groups, code) : nullptr;
    return group && group->getObjectId().data<BlockRecordData>() ? group->getObjectId() : OdDbObjectId();
}

} // namespace

OdDbObjectId OdDbBlockReference::spatialFilter() const {
    return spatialFilterOf(data());
}

OdDbObjectId OdDbDynBlockReference::dynamicBlockTableRecord() const {
    const auto* reference = m_reference.data<BlockReferenceData>();
    const auto* shown = reference ? reference->block.data<BlockRecordData>() : nullptr;
    if (!shown)
        return {};
    // A reference with unchanged properties shows the definition itself, so no tag is looked up.
    if (OdDbDynBlockTableRecord(reference->block).isDynamicBlock())
        return reference->block;
    if (const OdDbObjectId tagged = blockIn(findXData(*shown, "AcDbBlockRepBTag"), 1005); !tagged.isNull())
        return tagged;
    const auto* representation =
        findExtension(*reference, {"AcDbBlockRepresentation", "AcDbRepData"}).data<ProxyObjectData>();
    return blockIn(representation ? &representation->contents.groups : nullptr, 340);
}

bool OdDbDynBlockTableRecord::isDynamicBlock() const {
    const auto* block = m_block.data<BlockRecordData>();
    return block && !findExtension(*block, {"ACAD_ENHANCEDBLOCK"}).isNull();
}
