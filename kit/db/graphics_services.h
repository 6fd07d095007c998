#pragma once

#include "kit/db/record_ops.h"

class OdGeExtents3d;
class OdGiWorldDraw;

/// What the database asks of the graphics above it. odInitialize() fills it in; entries that are null answer nothing.
/// `database` resolves styles and blocks, and is null for an entity that has never seen one.
struct OdDbGraphicsServices {
    /// The box of what the entity draws, whatever the state of its layers; not valid when that is nothing or infinite.
    OdGeExtents3d (*extents)(const EntityData& entity, const OdDbDatabase* database) = nullptr;
    /// The width and height of a paragraph as it is laid out here.
    OdGeVector2d (*paragraphSize)(const struct MTextData& text, const OdDbDatabase* database) = nullptr;
    /// What a paragraph text shows in each of its columns, as texts of their own.
    std::vector<RecordPtr> (*columns)(const struct MTextData& text, const OdDbDatabase* database) = nullptr;
    /// The entity's picture as simple entities: for hatches, paragraphs, leaders, multilines, bodies, proxies.
    std::vector<RecordPtr> (*explode)(const EntityData& entity, const OdDbDatabase* database) = nullptr;
    /// The entities of a block from the lowest to the topmost; not those that are erased.
    OdDbObjectIdArray (*drawOrder)(OdDbObjectId block) = nullptr;
    /// Draws an object as a part of a transient drawable. `id` is null for an entity outside a database.
    void (*draw)(const ObjectData& record, OdDbObjectId id, const OdDbDatabase* database,
                 OdGiWorldDraw& context) = nullptr;
    /// `path` holds the references from the outside in, then the entity.
    void (*highlight)(const OdDbObjectIdArray& path, bool on) = nullptr;
};

OdDbGraphicsServices& odDbGraphicsServices();
