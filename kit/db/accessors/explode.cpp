// Moving entities together with their parts, and taking them apart.

#include "kit/db/accessors/entity.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database_p.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/all.h"

namespace {

using Entities = std::vector<OdDbEntityPtr>;
/// Takes pieces one by one, since a million of them would fill the memory twice.
using Taker = std::function<void(const OdDbEntityPtr&)>;

// The result keeps a reference to the vector, so it must not outlive it. Callers here use it
// within a single call.
Taker into(Entities& entities) {
    return [&entities](const OdDbEntityPtr& piece) { entities.push_back(piece); };
}

/// What a slanted reference or a dimension holds is taken apart in turn; drawings can hold themselves.
constexpr size_t kDeepestNesting = 64;
/// A file may ask for any number of cells, and this many pieces take a gigabyte.
constexpr size_t kMostArrayPieces = 4'000'000;

OdDbEntityPtr entityOf(RecordPtr record, OdDbDatabase* database) {
    return OdDbObject::fromRecord(std::move(record), database);
}

/// What was by block takes the reference's value, and layer "0" its layer, so that the piece looks as before. A value
/// that the reference has from its layer becomes the piece's own where that lies on another one.
void inherit(EntityData& piece, const EntityData& reference, const HeaderData& header) {
    // This must come before the comparison of layers below. A piece on layer "0" then counts as
    // lying on the reference's layer and can simply take over a by-layer value.
    if (piece.layer == header.layerZero)
        piece.layer = reference.layer;
    // Null where both share a layer. Example: a by-block piece on "Walls" in a by-layer reference
    // on a red layer "Doors" gets red itself, since by layer would show the colour of "Walls". A
    // piece on "0" goes to "Doors" and becomes by layer.
    const auto* layer = piece.layer == reference.layer ? nullptr : reference.layer.data<LayerData>();
    // Inside a block, layer "0" stands for one that only the next reference tells.
    const auto* block = reference.owner.data<BlockRecordData>();
    // True for a reference on layer "0" inside a block that has no layout, thus one that is
    // neither model nor paper space.
    const bool isLayerOpen = reference.layer == header.layerZero && block && block->layout.isNull();
    // There are three outcomes: the reference's value is copied, the layer's value is fixed in the
    // piece, or the value stays by block. The last is for an open layer, and the next enclosing
    // reference can then still settle it.
    const auto take = [&](auto& value, const auto& ofReference, bool isByLayer, const auto& ofLayer) {
        if (!isByLayer || !layer)
            value = ofReference;
        else if (!isLayerOpen)
            value = ofLayer(*layer);
    };
    if (piece.color.isByBlock())
        take(piece.color, reference.color, reference.color.isByLayer(),
             [](const LayerData& from) { return from.color.entityColor(); });
    // A null linetype of the reference counts as by layer, and a layer without a linetype gives
    // the continuous one.
    if (piece.linetype == header.linetypeByBlock)
        take(piece.linetype, reference.linetype,
             reference.linetype.isNull() || reference.linetype == header.linetypeByLayer,
             [&](const LayerData& from) { return from.linetype.isNull() ? header.linetypeContinuous : from.linetype; });
    if (piece.lineWeight == kLnWtByBlock)
        take(piece.lineWeight, reference.lineWeight, reference.lineWeight == kLnWtByLayer,
             [](const LayerData& from) { return from.lineWeight; });
    if (piece.transparency.isByBlock())
        take(piece.transparency, reference.transparency, reference.transparency.isByLayer(), layerTransparency);
}

/// The text that an attribute, or the definition of a constant one, shows.
RecordPtr plainTextOf(const TaggedTextData& tagged) {
    // A multiline attribute keeps its content in a separate paragraph, which takes layer, colour
    // and the like from the attribute around it.
    if (tagged.multiline) {
        MTextData paragraph = *tagged.multiline;
        copyProperties(tagged, paragraph);
        return detachedCopy(paragraph);
    }
    // The assignment keeps just the text part of the attribute but copies its kind with it, so the
    // kind has to be set anew.
    TextData text = tagged;
    text.kind = OdDbKind::Text;
    return detachedCopy(text);
}

OdDbObjectId copyPicture(const DimensionData& before, const DimensionData& after, const OdGeMatrix3d& matrix);

// Takes one entity apart, or moves it and takes it apart where the moved form can't be held. The
// two public methods call each other: explode passes the contents of a block to addMoved, which
// falls back on explode. m_open is the stack of what is being taken apart, and serves both to find
// blocks that hold themselves and to limit the depth.
class Exploder {
public:
    /// What is for the dimensions' own database may bring new pictures there; else they come as lines and texts.
    enum Pictures { SplitPictures, CopyPictures };

    explicit Exploder(OdDbDatabase* database, Pictures pictures = SplitPictures)
        : m_database(database), m_pictures(pictures) {}

    /// False when the entity can't be taken apart, and nothing was taken then.
    bool explode(const EntityData& entity, const Taker& take) {
        // The order of cases matters: a dimension whose block can't be read falls through to the
        // general way below, as do the kinds that have no block.
        if (const auto* reference = entity.as<BlockReferenceData>())
            return explodeReference(*reference, take);
        if (const auto* dimension = entity.as<DimensionData>(); dimension && dimension->block.data<BlockRecordData>())
            return explodeBlock(dimension->block, blockTransformOf(*dimension), entity, take);
        // The records are complete before the first is handed out, so that false really means that
        // nothing was taken.
        std::vector<RecordPtr> records = simplerRecords(entity);
        for (RecordPtr& record : records)
            take(entityOf(std::move(record), m_database));
        return !records.empty();
    }

    // Tries three ways in turn: a moved copy of the same kind, a form that can be stretched, and
    // the exploded pieces. The pieces of the last two are still unmoved, so they come back here
    // with the same matrix, and may be split again. An entity for which no way works adds nothing.
    void addMoved(const EntityData& entity, const OdGeMatrix3d& matrix, const Taker& take) {
        // A dimension's block is shared with the original and stays where it is, so its contents stand in for it.
        const auto* dimension = entity.as<DimensionData>();
        const bool hasPicture = dimension && dimension->block.isValid();
        if (!hasPicture || m_pictures == CopyPictures) {
            if (const OdDbEntityPtr copy = movedCopy(entity, matrix, hasPicture))
                return take(copy);
        }
        Entities simpler;
        for (RecordPtr& record : stretchableFormOf(entity))
            simpler.push_back(entityOf(std::move(record), m_database));
        // The depth is tested first, so that at 64 open levels nothing more is taken apart.
        // Explode is not even asked where a stretchable form exists.
        if (m_open.size() >= kDeepestNesting || (simpler.empty() && !explode(entity, into(simpler))))
            return;
        const auto* reference = entity.as<BlockReferenceData>();
        // By now explodeBlock has closed the block again. It is opened once more while its pieces
        // are moved, or a piece that refers to the same block would be taken apart without end. A
        // null id for other kinds just counts as a level.
        m_open.push_back(reference ? reference->block : dimension ? dimension->block : OdDbObjectId());
        for (const OdDbEntityPtr& piece : simpler)
            addMoved(piece->data(), matrix, take);
        m_open.pop_back();
    }

private:
    /// Null when the entity's kind can't hold the result.
    OdDbEntityPtr movedCopy(const EntityData& entity, const OdGeMatrix3d& matrix, bool hasPicture) const {
        // This trial moves the entity's own record and shows whether its kind can hold the result.
        // Without parts or picture it is already the answer.
        RecordPtr moved = detachedCopy(entity);
        if (transformRecord(*moved->as<EntityData>(), matrix) != eOk)
            return nullptr;
        if (!hasPicture && partsOf(entity).empty())
            return entityOf(std::move(moved), m_database);
        // A fresh copy is needed here, because transformBy moves the entity together with its
        // parts. Starting from the trial record would apply the matrix twice.
        OdDbEntityPtr copy = entityOf(detachedCopy(entity), m_database);
        copy->transformBy(matrix);
        if (hasPicture) {
            auto& dimension = *copy->edit()->as<DimensionData>();
            // On a copy outside the database, transformBy clears the block. The copy gets a
            // picture of its own here, made from the original's, which is still where it was.
            dimension.block = copyPicture(*entity.as<DimensionData>(), dimension, matrix);
        }
        return copy;
    }

    // An empty result means that the entity can't be split. Heavy polylines are turned into light
    // ones first, so that both share one way. Kinds that are simple already are sorted out before
    // the graphics services are asked, and without such a service the remaining kinds give
    // nothing, too.
    std::vector<RecordPtr> simplerRecords(const EntityData& entity) const {
        if (const auto* light = entity.as<PolylineData>())
            return piecesOf(*light);
        if (const auto* heavy = entity.as<Polyline2dData>())
            return piecesOf(lightPolylineOf(*heavy));
        if (const auto* polyline = entity.as<Polyline3dData>())
            return linesOf(*polyline);
        const bool isSimple = entity.is<LineData>() || entity.is<CircularData>() || entity.is<EllipseData>() ||
                              entity.is<InfiniteLineData>() || entity.is<SplineData>() || entity.is<PointData>() ||
                              entity.is<TextData>() || entity.is<QuadrangleData>() || entity.is<FaceData>() ||
                              entity.is<RasterImageData>() || entity.is<ViewportData>();
        const auto drawnPieces = odDbGraphicsServices().explode;
        return isSimple || !drawnPieces ? std::vector<RecordPtr>() : drawnPieces(entity, m_database);
    }

    static std::vector<RecordPtr> linesOf(const Polyline3dData& polyline) {
        std::vector<RecordPtr> lines;
        OdGePoint3dArray points = pointsOf(polyline);
        // Four points of a closed polyline become five here and give four lines. With two points
        // the closing line would just run back over the first one. Fewer than two points give no
        // line.
        if (polyline.flags & Polyline3dData::Closed && points.size() > 2)
            points.push_back(points.front());
        for (size_t index = 1; index < points.size(); ++index) {
            LineData line;
            copyProperties(polyline, line);
            line.start = points[index - 1];
            line.end = points[index];
            lines.push_back(makeRecord(std::move(line)));
        }
        return lines;
    }

    // Everything that can fail is found before a piece is handed out: the size of the array here,
    // and an unusable block at its first cell, since that does not depend on the cell.
    bool explodeReference(const BlockReferenceData& reference, const Taker& take) {
        const auto* grid = reference.as<MInsertBlockData>();
        // Counts of zero or less are taken as one.
        const int rows = grid ? std::max<int>(grid->rows, 1) : 1, columns = grid ? std::max<int>(grid->columns, 1) : 1;
        const size_t cells = size_t(rows) * columns;
        const auto* block = reference.block.data<BlockRecordData>();
        const size_t piecesInCell = block ? block->entities.size() + reference.attributes.size() : 0;
        // An empty block counts as one piece per cell, which limits the loops as well. A grid of
        // 2000 by 2000 with one entity is just allowed, and one row more is refused. A single cell
        // is never refused for its size. What nested references hold is not counted.
        if (!block || (cells > 1 && cells * std::max<size_t>(piecesInCell, 1) > kMostArrayPieces))
            return false;
        // Goes row by row and stops at the first cell for which the visitor returns false.
        const auto forEachCell = [&](auto&& visit) {
            for (int row = 0; row < rows; ++row)
                for (int column = 0; column < columns; ++column)
                    if (!visit(blockTransformOf(reference, column, row)))
                        return false;
            return true;
        };
        const auto explodeContents = [&](const OdGeMatrix3d& place) {
            return explodeBlock(reference.block, place, reference, take);
        };
        // The contents of all cells come first and the attributes after them, so no cell's
        // contents follow an attribute in the order of pieces.
        if (!forEachCell(explodeContents))
            return false;
        // The difference of two origins leaves just the step between cells. In an unrotated array
        // with columns 10 apart, the attributes of the third column move by 20 along x.
        const OdGePoint3d first = blockTransformOf(reference, 0, 0).getCsOrigin();
        return forEachCell([&](const OdGeMatrix3d& place) {
            takeAttributes(reference, OdGeMatrix3d::translation(place.getCsOrigin() - first), take);
            return true;
        });
    }

    /// They are stored for the first cell of an array.
    void takeAttributes(const BlockReferenceData& reference, const OdGeMatrix3d& toCell, const Taker& take) {
        for (const OdDbObjectId id : reference.attributes) {
            const auto* attribute = id.data<AttributeData>();
            if (!attribute || attribute->flags & TaggedTextData::Invisible)
                continue;
            RecordPtr text = plainTextOf(*attribute);
            (void)transformRecord(*text->as<EntityData>(), toCell); // Texts take every map.
            inherit(*text->as<EntityData>(), reference, m_database->header());
            take(entityOf(std::move(text), m_database));
        }
    }

    // Refuses a block that is missing, is an external reference or is already open further out.
    // After that the answer is true, even if the block is empty or shows nothing.
    bool explodeBlock(OdDbObjectId blockId, const OdGeMatrix3d& matrix, const EntityData& reference,
                      const Taker& take) {
        const auto* block = blockId.data<BlockRecordData>();
        if (!block || block->isXref || std::count(m_open.begin(), m_open.end(), blockId) > 0)
            return false;
        // The ids compared in inherit have to be of the same database as the header, so the
        // block's own is used from here on.
        m_database = blockId.database();
        m_open.push_back(blockId);
        // Wraps the caller's taker, so that values are settled from the inside out: a nested piece
        // has taken those of the inner reference before it gets here.
        const Taker takeInherited = [&](const OdDbEntityPtr& piece) {
            inherit(*piece->edit(), reference, m_database->header());
            take(piece);
        };
        // What covers something must go on covering it.
        const auto drawOrder = odDbGraphicsServices().drawOrder;
        for (const OdDbObjectId id : drawOrder ? drawOrder(blockId) : block->entities) {
            const auto* entity = id.data<EntityData>();
            const auto* definition = id.data<AttributeDefinitionData>();
            // Points in a dimension's picture mark what it measures and are not part of its look.
            if (!entity || entity->invisible || (reference.is<DimensionData>() && entity->is<PointData>()))
                continue;
            // A definition stands for text just where it is constant and visible. For the others,
            // the reference has attributes of its own.
            if (!definition)
                addMoved(*entity, matrix, takeInherited);
            else if ((definition->flags & (TaggedTextData::Constant | TaggedTextData::Invisible)) ==
                     TaggedTextData::Constant)
                addMoved(*plainTextOf(*definition)->as<EntityData>(), matrix, takeInherited);
        }
        m_open.pop_back();
        return true;
    }

    OdDbDatabase* m_database;
    Pictures m_pictures;
    OdDbObjectIdArray m_open;
};

// Adds moved copies of the old picture to the given block, which may be the old block itself.
// Dimensions inside a picture are left out, which also keeps one that lies in its own picture from
// going round forever.
void addMovedPicture(OdDbObjectId block, const DimensionData& before, const DimensionData& after,
                     const OdGeMatrix3d& matrix) {
    OdDbDatabase& database = *block.database();
    // Read from right to left: from the old block to the world, through the move, and back into
    // the new block. If the new dimension's block transform already holds a shift by 5 that the
    // old one lacked, a move by 5 cancels out and the contents stay as they are.
    const OdGeMatrix3d toNew = blockTransformOf(after).inverse() * matrix * blockTransformOf(before);
    // The list is copied, because appending to the same block would change it during the loop.
    for (const OdDbObjectId original : OdDbObjectIdArray(before.block.data<BlockRecordData>()->entities)) {
        const auto entity = original.open<OdDbEntity>();
        if (!entity || entity->data().is<DimensionData>())
            continue;
        for (const OdDbEntityPtr& copy : entity->transformedCopies(toNew))
            database.appendEntity(block, std::move(*copy->edit()));
    }
}

/// For a dimension of a database that has the same picture as another one.
OdDbObjectId copyPicture(const DimensionData& before, const DimensionData& after, const OdGeMatrix3d& matrix) {
    OdDbDatabase& database = *before.block.database();
    BlockRecordData block;
    block.name = unusedName(database, OdDbTableType::Block, "*D");
    const OdDbObjectId id = database.addSymbol(std::move(block));
    addMovedPicture(id, before, after, matrix);
    return id;
}

// Moving the block in place would also move what else shows it: another dimension or a block
// reference. The dimension itself is counted as one user, hence more than one. A name without "*D"
// marks a block that was not made as a picture.
bool isPictureShared(OdDbObjectId block) {
    const auto& dimensions = block.database()->privateData().usage().dimensionsOfBlock;
    const auto found = dimensions.find(block);
    return (found != dimensions.end() && found->second > 1) || !block.database()->blockReferences(block).empty() ||
           !block.data<BlockRecordData>()->name.startsWith("*D", Qt::CaseInsensitive);
}

/// A block of its own stays the dimension's, which may name it for one of its annotation scales, too.
OdDbObjectId movePicture(const DimensionData& before, const DimensionData& after, const OdGeMatrix3d& matrix) {
    const OdDbObjectId block = before.block;
    if (isPictureShared(block))
        return copyPicture(before, after, matrix);
    // Noted before the moved copies join them in the same block, so that just the old contents are
    // erased afterwards.
    const OdDbObjectIdArray originals = block.data<BlockRecordData>()->entities;
    addMovedPicture(block, before, after, matrix);
    for (const OdDbObjectId original : originals)
        if (!original.data<DimensionData>()) // In a damaged file it may lie in its own picture.
            (void)block.database()->erase(original);
    return block;
}

} // namespace

// The entity's own record is moved as a clone, and a failure is thrown before anything is edited.
// Parts and picture follow, and the entity itself changes last.
void OdDbEntity::transformBy(const OdGeMatrix3d& matrix) {
    RecordPtr moved = cloneRecord(data());
    if (const OdResult result = transformRecord(*moved->as<EntityData>(), matrix); result != eOk)
        throw OdError(result);

    // Joins the edits of parts, picture and entity into one undo step. An entity outside a
    // database has none.
    std::optional<OdDbUndoBlock> step;
    if (objectId().database())
        step.emplace(*database());
    for (const OdDbObjectId id : partsOf(data())) {
        const OdDbEdit<EntityData> part(id);
        // The vertices of such a polyline need its plane to be moved. data() is still the unmoved
        // polyline here, which is why the swap waits until the end.
        if (part->is<Vertex2dData>() && data().is<Polyline2dData>())
            transformVertex(*part->as<Vertex2dData>(), *data().as<Polyline2dData>(), matrix);
        else
            (void)transformRecord(*part, matrix); // Vertices and texts take every map.
    }
    // Outside the database the block would still be that of the original, so it is dropped rather
    // than moved.
    if (auto* dimension = moved->as<DimensionData>(); dimension && dimension->block.data<BlockRecordData>())
        dimension->block = step ? movePicture(*data().as<DimensionData>(), *dimension, matrix) : OdDbObjectId();
    swapFields(*edit(), *moved, FieldSet().set());
}

// Pictures are split and not copied here, since a copy would add a block to the database.
std::vector<OdDbEntityPtr> OdDbEntity::transformedCopies(const OdGeMatrix3d& matrix) const {
    Entities copies;
    Exploder(database()).addMoved(data(), matrix, into(copies));
    return copies;
}

OdResult OdDbEntity::explode(std::vector<OdDbEntityPtr>& pieces) const {
    return Exploder(database()).explode(data(), into(pieces)) ? eOk : eNotApplicable;
}

OdResult OdDbEntity::explodeToOwnerSpace() const {
    if (!ownerId().data<BlockRecordData>())
        return eNotApplicable;
    const OdDbUndoBlock step(*database());
    // Pieces go into the block as they come, without being collected first. They stay in this
    // database, so dimensions among them may keep their kind and get new pictures.
    const auto append = [&](const OdDbEntityPtr& piece) {
        database()->appendEntity(ownerId(), std::move(*piece->edit()));
    };
    return Exploder(database(), Exploder::CopyPictures).explode(data(), append) ? eOk : eNotApplicable;
}
