/*
 * Joins the separately read pieces of a file into one database. Linker::run() settles handles,
 * tables and symbols first, then walks all items in file order to give blocks, entities, vertices,
 * attributes and objects their owners. That walk depends on state carried from item to item: the
 * open block and the polyline or reference whose parts may follow. Afterwards names are swapped
 * for real ids and owners are copied into the records, and only then can references, older forms,
 * leaders and viewports be put right. A record that is dropped leaves its item behind without a
 * record, which later steps skip.
 */
#include "kit/dxf/reading/linker.h"

#include "kit/base/parallel.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/db/geometry/leader_hook.h"
#include "kit/db/xdata.h"
#include "kit/dxf/fields/curves.h"
#include "kit/dxf/reading/symbol_index.h"

#include <set>
#include <unordered_map>

namespace dxf {
namespace {

using Kind = OdDbKind;

// Relies on the kinds of a class and its descendants being one unbroken range of numbers.
template <class Data> bool isKind(Kind kind) {
    return kind >= Data::kFirstKind && kind <= Data::kLastKind;
}

// Ids that don't point to a stub are left as they are, so this can be applied to any id.
void replaceName(OdDbObjectId& id) {
    if (const NameStub* stub = NameStub::of(id))
        id = stub->resolved;
}

/// As only an overall viewport does, whatever number a converter gave it.
bool showsItself(const ViewportData& viewport) {
    // In an overall viewport the view has the centre and height of the viewport itself. The
    // tolerance grows with the height: for 10 units it is 0.00001. A height of 0 never passes.
    const double difference = viewport.camera.center.distanceTo(viewport.center.convert2d()) +
                              std::abs(viewport.camera.height - viewport.height);
    return difference < 1e-6 * viewport.height;
}

// Used for a single run. It keeps pointers to items and block heads, so the pieces must not grow
// or move meanwhile.
class Linker {
public:
    Linker(OdDbLoader& loader, OdSpan<Piece> pieces) : m_loader(loader), m_pieces(pieces), m_symbols(loader) {}

    void run(const FileFacts& facts) {
        // Everything below refers to records by id, so the ids must be final first.
        giveHandles();
        // Tables go before symbols, whose owner is the table that the index knows, and symbols
        // before blocks and entities, which look them up.
        forEachItem([this](Item& item) { placeTable(item); });
        forEachItem([this](Item& item) { placeSymbol(item); });
        // Collected in file order, because beginBlock() gets them by counting and not by name.
        for (Piece& piece : m_pieces)
            for (const BlockRecordData& head : piece.blockHeads)
                m_blockHeads.push_back(&head);
        // Not forEachItem(): items without a record matter here too, as they end sequences and may
        // close a block.
        for (Piece& piece : m_pieces)
            for (Item& item : piece.items)
                place(item);
        // The file may stop in the middle of a sequence.
        endSequence();
        // Before resolveNames(), which copies the owners from the items to the records.
        findMissingOwners();
        const OdDbObjectIdArray unfinished = resolveNames();
        for (const Piece& piece : m_pieces)
            std::for_each(piece.storedEntries.begin(), piece.storedEntries.end(), placeStoredEntry);
        HeaderData& header = m_loader.header();
        header.vars.cmlstyle = findInDictionary(header.namedObjects, {"ACAD_MLINESTYLE", facts.currentMlineStyle});
        absorbOlderForms(m_loader, unfinished);
        // Looked up again by id, since the list also holds objects that are no entities and may
        // hold references dropped meanwhile.
        for (const OdDbObjectId id : unfinished)
            if (auto* entity = OdDbLoader::record<EntityData>(id))
                finishEntity(*entity);
        // Needs the owners in the records, which resolveNames() has filled in.
        putOverallViewportsFirst();
    }

private:
    template <class Use> void forEachItem(Use use) {
        for (Piece& piece : m_pieces)
            for (Item& item : piece.items)
                if (item.record)
                    use(item);
    }

    void repaired(const char* what) { m_loader.notices().add(OdDbNotices::Repaired, what); }

    // The item keeps its id. That sets it apart from an item with neither record nor id, which
    // closes the open block in place().
    void drop(Item& item, OdDbNotices::Type type, const char* why) {
        m_loader.notices().add(type, why);
        OdDbLoader::discard(item.id);
        item.record = nullptr;
    }

    /// Of the records with one handle the first in the file keeps it, whichever thread came first.
    void giveHandles() {
        // When no piece asks for it, the ids given while reading stand, and the three passes are
        // saved.
        if (std::none_of(m_pieces.begin(), m_pieces.end(), [](const Piece& piece) { return piece.needsHandles; }))
            return;
        // Detaches every record first. Attaching again in file order then makes the result
        // independent of the threads.
        forEachItem([](Item& item) {
            if (std::exchange(item.isAttached, false))
                item.id.stub()->data = nullptr;
        });
        OdDbLoader::Worker& worker = m_loader.worker();
        forEachItem([&](Item& item) { item.isAttached = worker.tryAttach(item.id, item.record); });
        forEachItem([&](Item& item) {
            if (item.isAttached)
                return;
            // A null id just means that the file gave no handle, which is worth no notice;
            // otherwise an earlier record holds it.
            if (!item.id.isNull())
                repaired("handle that is used twice");
            item.id = m_loader.newId();
            item.isAttached = worker.attach(item.id, item.record);
        });
    }

    void placeTable(Item& item) {
        if (item.kind != Kind::SymbolTable)
            return;
        // Tables have no owner here, whatever the file says.
        item.owner = {};
        if (!m_symbols.addTable(item.id))
            drop(item, OdDbNotices::Repaired, "table that comes twice");
    }

    // The owner is the table in the index, not the one named in the file, so symbols of a table
    // that was dropped still find their place. The first symbol of a name wins.
    void placeSymbol(Item& item) {
        if (!isKind<SymbolData>(item.kind))
            return;
        if (auto* block = item.record->as<BlockRecordData>())
            block->name = modernBlockName(block->name);
        item.owner = m_symbols.add(item.id);
        if (item.owner.isNull())
            drop(item, OdDbNotices::Repaired, "name that is defined twice");
    }

    void place(Item& item) {
        // Whatever is no part of the open polyline or reference ends the sequence below and is
        // then placed by itself.
        if (item.record && m_sequenceOwner && placePart(item))
            return;
        endSequence();
        if (!item.record) {
            if (item.id.isNull())
                m_openBlock = {};
        } else if (item.kind == Kind::BlockBegin) {
            // The reader adds one head for each beginning of a block, so both are in the same
            // order. No such item may be dropped before this step, or the heads would shift.
            beginBlock(item, *m_blockHeads[m_nextBlockHead++]);
        } else if (item.kind == Kind::BlockEnd) {
            // Outside a block, a proxy owned by a dictionary is really an object, though it was
            // read as an entity.
            endBlock(item);
        } else if (item.kind == Kind::ProxyEntity && m_openBlock.isNull() && item.owner.data<DictionaryData>()) {
            placeObject(item);
        } else if (isKind<EntityData>(item.kind)) {
            // Symbols fall through, as placeSymbol() has dealt with them.
            placeEntity(item);
        } else if (item.kind > SymbolData::kLastKind) {
            placeObject(item);
        }
    }

    // Blocks

    void beginBlock(Item& item, const BlockRecordData& head) {
        const OdString name = modernBlockName(head.name);
        const auto* owner = item.owner.data<BlockRecordData>();
        // Anonymous blocks may have their number in one of the two places only.
        const bool ownerFits = owner && owner->begin.isNull() &&
                               (owner->name.iEquals(name) || m_symbols.find(Table::Block, name).isNull());
        if (!ownerFits && name.isEmpty())
            repaired("block without a name");
        // Without a fitting owner the block is found by name; one without a name gets a number,
        // such as "*U1".
        m_openBlock = ownerFits ? item.owner : m_symbols.block(name.isEmpty() ? unusedName("*U") : name);
        // A second definition is kept under another name: "DOOR" may become "DOOR_1". A space
        // can't be renamed, so its second beginning is dropped below.
        if (!m_openBlock.data<BlockRecordData>()->begin.isNull() && !isSpaceName(name)) {
            repaired("name that is defined twice");
            m_openBlock = m_symbols.block(unusedName(name + '_'));
        }
        BlockRecordData& block = *OdDbLoader::record<BlockRecordData>(m_openBlock);
        // m_openBlock stays set, so the entities that follow still join the space although this
        // beginning goes.
        if (!block.begin.isNull())
            return drop(item, OdDbNotices::Repaired, "name that is defined twice");
        if (!name.isEmpty() && m_symbols.find(Table::Block, name).isNull())
            m_symbols.rename(m_openBlock, name);
        item.owner = m_openBlock;
        block.begin = item.id;
        // Only these fields come from the head; the rest of the block record, such as its layout,
        // stays as it was.
        block.basePoint = head.basePoint;
        block.anonymous = head.anonymous;
        block.dependent = head.dependent;
        block.isXref = head.isXref;
        block.isOverlay = head.isOverlay;
        block.xrefUnloaded = head.xrefUnloaded;
        block.xrefPath = head.xrefPath;
        block.description = head.description;
    }

    static bool isSpaceName(const OdString& name) {
        return name.iEquals("*Model_Space") || name.iEquals("*Paper_Space");
    }

    OdString unusedName(const OdString& start) {
        // The counter is shared by all calls and never goes back, so numbers already tried aren't
        // tried again.
        for (;;)
            if (const OdString name = start + QString::number(++m_nameNumber);
                m_symbols.find(Table::Block, name).isNull())
                return name;
    }

    void endBlock(Item& item) {
        // Closes the block even if this item is dropped. With no open block the owner is null, no
        // record is found, and the end is dropped.
        item.owner = std::exchange(m_openBlock, {});
        auto* block = OdDbLoader::record<BlockRecordData>(item.owner);
        if (!block || !block->end.isNull())
            return drop(item, OdDbNotices::Repaired, "end of a block without its beginning");
        block->end = item.id;
    }

    // Entities

    OdDbObjectId spaceOf(const Item& item) {
        // Inside a block, its beginning decides, and the owner given by the entity is ignored.
        if (!m_openBlock.isNull())
            return m_openBlock;
        // What stands among the entities belongs to a space. Some writers call model space otherwise.
        const auto* owner = item.owner.data<BlockRecordData>();
        // A layout marks any space, and the names are compared by their beginning, so that
        // "*Paper_Space0" counts as well.
        if (owner && (!owner->layout.isNull() || owner->name.startsWith("*Model_Space", Qt::CaseInsensitive) ||
                      owner->name.startsWith("*Paper_Space", Qt::CaseInsensitive)))
            return item.owner;
        // Looked up once for each of the two: index 0 is model space and index 1 is paper space.
        OdDbObjectId& space = m_spaces[item.inPaperSpace];
        if (space.isNull())
            space = m_symbols.block(item.inPaperSpace ? "*Paper_Space" : "*Model_Space");
        return space;
    }

    // place() has already offered parts to the open sequence, so a vertex, attribute or end that
    // gets here has no owner.
    void placeEntity(Item& item) {
        if (isKind<VertexData>(item.kind) || item.kind == Kind::FaceRecord || item.kind == Kind::Attribute)
            return drop(item, OdDbNotices::Skipped, "vertex or attribute that belongs to nothing");
        if (item.kind == Kind::SequenceEnd)
            return drop(item, OdDbNotices::Repaired, "end of a sequence without its beginning");
        item.owner = spaceOf(item);
        // Appending in the order of the items keeps the entities of a block in the order of the
        // file.
        OdDbLoader::record<BlockRecordData>(item.owner)->entities.push_back(item.id);
        // Opens a sequence whether or not parts follow; endSequence() ignores a reference that got
        // no attributes.
        if (isKind<VertexOwnerData>(item.kind) || isKind<BlockReferenceData>(item.kind))
            m_sequenceOwner = &item;
        if (isKind<BlockReferenceData>(item.kind))
            m_references.push_back(&item);
        if (item.kind == Kind::Viewport)
            m_viewports.push_back(&item);
    }

    /// False when the item is no part of the polyline or reference before it.
    bool placePart(Item& item) {
        auto* polyline = m_sequenceOwner->record->as<VertexOwnerData>();
        auto* reference = m_sequenceOwner->record->as<BlockReferenceData>();
        if (item.kind == Kind::SequenceEnd) {
            // An end without attributes is of no use and is discarded. The sequence stays open,
            // which does no harm: the next item that is no part closes it silently.
            if (reference && reference->attributes.empty()) {
                OdDbLoader::discard(item.id);
                item.record = nullptr;
                return true;
            }
            (polyline ? polyline->sequenceEnd : reference->sequenceEnd) = item.id;
            // Takes the id of the owner and closes the sequence in one step.
            item.owner = std::exchange(m_sequenceOwner, nullptr)->id;
            return true;
        }
        if (reference && item.kind == Kind::Attribute)
            reference->attributes.push_back(item.id);
        else if (polyline && isKind<VertexData>(item.kind))
            addVertex(*polyline, item);
        else if (polyline && polyline->is<PolyFaceMeshData>() && item.kind == Kind::FaceRecord)
            polyline->vertices.push_back(item.id);
        else
            return false;
        item.owner = m_sequenceOwner->id;
        return true;
    }

    void addVertex(VertexOwnerData& polyline, Item& item) {
        // The kind of the polyline decides, not the flags of the vertex.
        switch (polyline.kind) {
        case Kind::Polyline2d: makeVertexOfKind<Vertex2dData>(item); break;
        case Kind::Polyline3d: makeVertexOfKind<Vertex3dData>(item); break;
        case Kind::PolygonMesh: makeVertexOfKind<PolygonMeshVertexData>(item); break;
        default: makeVertexOfKind<PolyFaceMeshVertexData>(item); break;
        }
        polyline.vertices.push_back(item.id);
        // Asked only now, because the step above may have replaced the record. Such a vertex
        // belongs to a 2D polyline here, so the casts below can't fail.
        if (auto* vertex = item.record->as<Vertex2dData>()) {
            // This value marks a vertex without a width of its own, which then gets the default of
            // its polyline.
            if (vertex->startWidth == kWidthOfPolyline)
                vertex->startWidth = polyline.as<Polyline2dData>()->startWidth;
            if (vertex->endWidth == kWidthOfPolyline)
                vertex->endWidth = polyline.as<Polyline2dData>()->endWidth;
        }
    }

    /// Many programs leave out the flags that tell a vertex's kind.
    template <class Data> void makeVertexOfKind(Item& item) {
        if (item.kind == Data::kFirstKind)
            return;
        // Detached at first, as the id still belongs to the old record.
        Data* vertex = m_loader.worker().createDetached<Data>();
        // Moves the part that all vertices share; fields that only the new kind has keep their
        // defaults. The kind is set afterwards because it is moved along.
        static_cast<VertexData&>(*vertex) = std::move(*item.record->as<VertexData>());
        vertex->kind = item.kind = Data::kFirstKind;
        // The old record must leave the id before the new one can take it. The id itself stays, so
        // references to the vertex still hold.
        OdDbLoader::discard(item.id);
        m_loader.worker().attach(item.id, item.record = vertex);
    }

    /// For a sequence that the file doesn't end.
    void endSequence() {
        const Item* owner = std::exchange(m_sequenceOwner, nullptr);
        auto* reference = owner ? owner->record->as<BlockReferenceData>() : nullptr;
        // A polyline needs an end even without vertices, a reference only when it has attributes.
        if (!owner || (reference && reference->attributes.empty()))
            return;
        repaired("sequence without its end");
        const OdDbObjectId id = m_loader.newId();
        SequenceEndData* end = m_loader.worker().create<SequenceEndData>(id);
        end->owner = owner->id;
        // The new record is in no piece, so resolveNames() won't reach it, and owner and layer
        // have to be final here. The owner's layer must still be a stub, so this can't run after
        // the names are replaced.
        end->layer = m_symbols.resolve(*NameStub::of(owner->record->as<EntityData>()->layer));
        (reference ? reference->sequenceEnd : owner->record->as<VertexOwnerData>()->sequenceEnd) = id;
    }

    // Objects

    void placeObject(Item& item) {
        OdDbObjectId& root = m_loader.header().namedObjects;
        // If the header doesn't tell the root, the first dictionary in the file is taken for it,
        // and the root has no owner.
        if (root.isNull() && item.kind == Kind::Dictionary) {
            root = item.id;
            item.owner = {};
        }
        m_objects.push_back(&item);
    }

    /// R13 names no owners: there it is the one that lists the object.
    void findMissingOwners() {
        std::unordered_map<OdDbObjectId, Item*> orphans;
        // Only objects are looked at; blocks and entities got their owners while being placed. The
        // root rightly has none.
        for (Item* item : m_objects)
            if (!item->owner.isValid() && item->id != m_loader.header().namedObjects)
                orphans.emplace(item->id, item);
        if (orphans.empty())
            return;
        forEachItem([&](const Item& owner) {
            const auto claim = [&](OdDbObjectId id) {
                // extract() removes the orphan, so the first record to list an object becomes its
                // owner and later ones find nothing. An object that lists itself is no claim,
                // hence the empty node.
                if (const auto orphan = id == owner.id ? decltype(orphans)::node_type() : orphans.extract(id))
                    orphan.mapped()->owner = owner.id;
            };
            claim(owner.record->extra->extensionDictionary);
            if (const auto* dictionary = owner.record->as<DictionaryData>())
                for (const DictionaryData::Entry& entry : dictionary->entries)
                    claim(entry.object);
        });
    }

    static void placeStoredEntry(const StoredEntry& entry) {
        // For a solid the bytes are its body in binary form; for any other record they are just
        // kept. An entry whose object doesn't exist is ignored.
        if (auto* solid = OdDbLoader::record<ModelerData>(entry.object)) {
            solid->body = entry.bytes;
            solid->binaryBody = true;
        } else if (ObjectData* record = OdDbLoader::record(entry.object)) {
            record->extra.ensure().storedData = entry.bytes;
        }
    }

    // Names

    /// Also hands the owners to the records. Returns those that may have an older form, or need finishEntity().
    OdDbObjectIdArray resolveNames() {
        // Done before the threads start, which then only read the results from the stubs.
        for (Piece& piece : m_pieces)
            for (NameStub& name : piece.names)
                name.resolved = m_symbols.resolve(name);
        forEachId(m_loader.header(), replaceName);

        // One list for each piece, so that threads share none, and joining them afterwards gives
        // the order of the file.
        std::vector<OdDbObjectIdArray> found(m_pieces.size());
        odParallelFor(m_pieces.size(), [&](size_t index, unsigned) {
            for (const Item& item : m_pieces[index].items) {
                if (!item.record)
                    continue;
                item.record->owner = item.owner;
                // The full walk over all ids is needed only when the reader met a symbol name.
                // Otherwise the layer is the only stub an entity can have.
                if (item.namesSymbols)
                    forEachId(*item.record, replaceName);
                else if (auto* entity = item.record->as<EntityData>())
                    replaceName(entity->layer);
                // Leaders and colour names are here for finishEntity(), the others for
                // absorbOlderForms().
                if (mayHaveOlderForm(*item.record) || item.kind == Kind::Leader ||
                    !item.record->extra->colorName.isEmpty())
                    found[index].push_back(item.id);
            }
        });
        // Only now does a null block mean that its name was not defined.
        dropReferencesToNothing();
        OdDbObjectIdArray all;
        for (const OdDbObjectIdArray& ids : found)
            all.insert(all.end(), ids.begin(), ids.end());
        return all;
    }

    void finishEntity(EntityData& entity) {
        if (auto* leader = entity.as<LeaderData>())
            removeHookPoint(*leader);
        // The file gives the colour by name, and the object is looked up among the named objects,
        // so their dictionary must be complete.
        if (const OdString& name = entity.extra->colorName; !name.isEmpty())
            entity.extra.ensure().colorObject = findInDictionary(m_loader.header().namedObjects, {"ACAD_COLOR", name});
    }

    void dropReferencesToNothing() {
        std::set<BlockRecordData*> thinned;
        for (Item* item : m_references) {
            // A table can do without its block, so it stays.
            if (item->kind == Kind::Table || !item->record->as<BlockReferenceData>()->block.isNull())
                continue;
            // The parts go first, while the record that lists them still exists.
            for (const OdDbObjectId part : partsOf(*item->record))
                OdDbLoader::discard(part);
            thinned.insert(OdDbLoader::record<BlockRecordData>(item->owner));
            drop(*item, OdDbNotices::Repaired, "reference to an undefined block");
        }
        // Each block is cleaned once, after all the drops, which spares a search through its
        // entities for every reference.
        for (BlockRecordData* block : thinned) {
            OdDbObjectIdArray& ids = block->entities;
            ids.erase(std::remove_if(ids.begin(), ids.end(), [](OdDbObjectId id) { return !id.isValid(); }), ids.end());
        }
    }

    /// A file tells the overall viewport by its number, and may have it anywhere or not at all; the database takes the
    /// first of a block.
    void putOverallViewportsFirst() {
        std::map<OdDbObjectId, std::vector<const Item*>> byBlock;
        // Viewports outside any block are left out. The others keep the order of the file within
        // their block.
        for (const Item* item : m_viewports)
            if (item->record && item->record->owner.data<BlockRecordData>())
                byBlock[item->record->owner].push_back(item);
        for (const auto& [block, viewports] : byBlock) {
            const Item& first = *viewports.front();
            const auto numbered =
                std::find_if(viewports.begin(), viewports.end(), [](auto* item) { return item->viewportNumber == 1; });
            // Numbers 1, 2 are in order; 2, 1 are not, and the second viewport has to move. With
            // 2, 3 there is no overall one, so it must be made. A first number below 1 says
            // nothing and is accepted.
            const bool isInOrder = numbered == viewports.end() ? first.viewportNumber < 1 : *numbered == &first;
            // A first viewport that shows itself is the overall one despite its number, and model
            // space needs none.
            if (isInOrder || showsItself(*first.record->as<ViewportData>()) ||
                symbolName(block).iEquals("*Model_Space"))
                continue;
            const OdDbObjectId overall = numbered == viewports.end() ? newOverallViewport(first) : (*numbered)->id;
            putFirstOfViewports(*OdDbLoader::record<BlockRecordData>(block), overall);
        }
    }

    OdDbObjectId newOverallViewport(const Item& sibling) {
        // The size comes from the limits of the layout, or from those in the header when the block
        // has no layout.
        const auto* layout = sibling.record->owner.data<BlockRecordData>()->layout.data<LayoutData>();
        const SpaceVars& paper = m_loader.header().paper;
        const OdDbObjectId id = m_loader.newId();
        ViewportData& viewport = *m_loader.worker().create<ViewportData>(id);
        // Replaces the whole record, so owner and layer can be set only after it.
        viewport = layout ? overallViewport(layout->limitsMin, layout->limitsMax)
                          : overallViewport(paper.limmin, paper.limmax);
        viewport.owner = sibling.record->owner;
        viewport.layer = sibling.record->as<EntityData>()->layer;
        // Appended like any entity; the caller then moves it before the other viewports.
        OdDbLoader::record<BlockRecordData>(viewport.owner)->entities.push_back(id);
        return id;
    }

    OdDbLoader& m_loader;
    OdSpan<Piece> m_pieces;
    SymbolIndex m_symbols;
    std::vector<const BlockRecordData*> m_blockHeads;
    // Counts the beginnings of blocks met so far, across all pieces.
    size_t m_nextBlockHead = 0;
    size_t m_nameNumber = 0;
    // Null while no block is open; what comes then goes to a space.
    OdDbObjectId m_openBlock;
    OdDbObjectId m_spaces[2]; ///< Model and paper.
    // The polyline or reference that still accepts parts, or null.
    Item* m_sequenceOwner = nullptr;
    std::vector<Item*> m_references, m_objects, m_viewports;
};

} // namespace

void linkPieces(OdDbLoader& loader, const FileFacts& facts, OdSpan<Piece> pieces) {
    Linker(loader, pieces).run(facts);
}

} // namespace dxf
