#pragma once

#include "kit/db/records/record.h"

/// The entities that open and close a block in a file. Name and base point are those of the block's record.
struct BlockBeginData : RecordOf<EntityData, OdDbKind::BlockBegin> {};
struct BlockEndData : RecordOf<EntityData, OdDbKind::BlockEnd> {};

struct BlockReferenceData : RecordOf<EntityData, OdDbKind::BlockReference, OdDbKind::Table> {
    OdDbObjectId block;
    OdGePoint3d position; ///< In the plane.
    OdGeScale3d scale;
    double rotation = 0;
    OdGeVector3d normal{0, 0, 1};
    OdDbObjectIdArray attributes; ///< Owned by the reference, in the coordinates of the space that it lies in.
    OdDbObjectId sequenceEnd;     ///< There is one when there are attributes.
    OD_FIELDS(block, position, scale, rotation, normal, attributes, sequenceEnd)
};

struct MInsertBlockData : RecordOf<BlockReferenceData, OdDbKind::MInsertBlock> {
    int16_t columns = 1, rows = 1;
    double columnSpacing = 0, rowSpacing = 0;
    OD_FIELDS(columns, rows, columnSpacing, rowSpacing)
};

/// A table is drawn from its block.
struct TableData : RecordOf<BlockReferenceData, OdDbKind::Table> {
    CarriedData cells; ///< Everything from the marker "AcDbTable" on.
    OD_FIELDS(cells)
};
