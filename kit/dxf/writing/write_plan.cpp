/*
 * Settles what a file will hold before anything of it is written. The constructor does all the
 * work in a fixed order: it prepares changed records in m_copies, picks the candidates that need a
 * closer look, chooses a form for each, and then lists objects, counts classes and hands out names
 * and viewport numbers. What is left out goes into m_dropped, and what is written in another form
 * into m_standIns. The const methods at the end only look up these results, so they hold nothing
 * of use until the constructor is done.
 */
#include "kit/dxf/writing/write_plan.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/exchange/attribute_lines.h"
#include "kit/db/exchange/file_classes.h"
#include "kit/db/exchange/file_paths.h"
#include "kit/db/exchange/moved_bodies.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/db/exchange/older_names.h"
#include "kit/db/exchange/separate_views.h"
#include "kit/db/exchange/text_columns.h"
#include "kit/db/exchange/version_limits.h"
#include "kit/db/font_files.h"
#include "kit/db/graphics_services.h"
#include "kit/db/xdata.h"
#include "kit/dxf/fields/proxies.h"
#include "kit/dxf/writing/simple_forms.h"

namespace dxf {
namespace {

using Kind = OdDbKind;

// Ends the climb from owner to owner even if the owners form a ring.
constexpr int kDeepestOwner = 64;

// Binary files up to R12 have group codes of one byte, later ones of two.
Form formFor(const OdDbWriteOptions& options) {
    return options.type == kDxf ? Form::Text : options.version <= vR12 ? Form::ShortCodeBinary : Form::Binary;
}

// False as soon as one name has a letter that the page lacks. Names of symbols that are left out
// don't count, but as that takes a search through a list, it is asked only for names that fail.
bool holdsNames(OdCodePageId page, const OdDbWriteJob& job) {
    const auto isKnown = [page](QChar letter) {
        return letter.unicode() < 128 || odCharToCodePage(letter.unicode(), page);
    };
    for (size_t table = 0; table < kSymbolTableCount; ++table)
        for (const OdDbObjectId id : job.database.symbols(Table(table)))
            if (const OdString& name = id.data<SymbolData>()->name;
                !std::all_of(name.begin(), name.end(), isKnown) &&
                std::find(job.leftOut.begin(), job.leftOut.end(), id) == job.leftOut.end())
                return false;
    return true;
}

/// Escapes in names are too much for many readers: a drawing that was Unicode gets a code page that needs none.
TextCoding codingFor(const OdDbWriteJob& job) {
    const OdDbFileInfo& file = job.database.fileInfo();
    // A drawing without a code page, or with that of UTF-16, has none that an older file could
    // use, so the Western one stands in.
    const OdCodePageId own =
        file.codePage == CP_UNDEFINED || file.codePage == CP_ANSI_1200 ? CP_ANSI_1252 : file.codePage;
    // The first page that holds all names wins, and the drawing's own is tried before the others.
    // With a Cyrillic layer name, for example, 1252 and 1250 fail and 1251 is taken. If none fits,
    // as with Greek and Chinese names together, the drawing's own page stays and some letters need
    // escapes after all.
    if (job.options.version < vR2007 && file.version >= vR2007)
        for (const OdCodePageId page : {own, CP_ANSI_1252, CP_ANSI_1250, CP_ANSI_1251, CP_ANSI_1253, CP_ANSI_936,
                                        CP_ANSI_950, CP_ANSI_932, CP_ANSI_949})
            if (holdsNames(page, job))
                return {page, false};
    // From 2007 on the text is Unicode, whatever the page says.
    return {own, job.options.version >= vR2007};
}

// Null if the version needs no entry for the kind among its classes: R12 has no such section, and
// the four kinds here are built in after R14. A hatch has a row for R14, for example, but none for
// R2000.
const FileClassRow* classRowOf(Kind kind, uint8_t variant, DwgVersion version) {
    const bool isBuiltIn =
        kind == Kind::Polyline || kind == Kind::Hatch || kind == Kind::Xrecord || kind == Kind::Ole2Frame;
    return version <= vR12 || (isBuiltIn && version > vR14) ? nullptr : findFileClass(kind, variant);
}

/// Whether the plan has to look at all records of a kind.
bool isUnusual(Kind kind, DwgVersion version) {
    // Kinds that are not named here are written without passing through chooseForm, so one that
    // gets a case there must be found here too. The first comparison relies on the order of the
    // kinds: all from Viewport on are looked at.
    return kind >= Kind::Viewport || kind == Kind::Shape || kind == Kind::Spline || kind == Kind::MText ||
           kind == Kind::Attribute || kind == Kind::AttributeDefinition || (kind == Kind::Hatch && version < vR2010) ||
           !knowsKind(version, kind) || classRowOf(kind, 0, version);
}

/// R12 hides nothing but attributes. Of a viewport, it is only the frame that is invisible.
bool mustStayOut(const ObjectData& record, DwgVersion version) {
    // Only entities that lie directly in a block are judged. Those with another owner go with it,
    // which dropOwnedObjects sees to.
    const auto* entity = record.as<EntityData>();
    return version <= vR12 && entity && entity->invisible && !entity->is<TaggedTextData>() &&
           !entity->is<ViewportData>() && entity->owner.data<BlockRecordData>();
}

/// Here names are what other records refer to.
bool needsName(const ObjectData& symbol) {
    const auto* style = symbol.as<TextStyleData>();
    return !symbol.is<ViewportRecordData>() && !(style && style->isShapeFile);
}

/// Null for that of the block.
OdDbObjectId shownLinetypeOf(const EntityData& entity, const OdDbDatabase& database) {
    const HeaderData& header = database.header();
    if (entity.linetype == header.linetypeByBlock)
        return {};
    // Without a valid layer the entity's own line type is all there is to go by, even if that is
    // the one that means the layer's.
    const auto* layer = entity.layer.data<LayerData>();
    const bool isOfLayer = entity.linetype.isNull() || entity.linetype == header.linetypeByLayer;
    return isOfLayer && layer ? layer->linetype : entity.linetype;
}

/// To three digits: dashes that look alike share a line type.
double roundedScale(const EntityData& entity) {
    // 0.33333 and 0.3331 both become 0.333. The result is part of a key in m_scaledLinetypes, so
    // storing and looking up must both round it here.
    return QString::number(entity.linetypeScale, 'g', 3).toDouble();
}

LinetypeData scaledLinetype(LinetypeData linetype, double scale) {
    linetype.patternLength *= scale;
    for (LinetypeData::Dash& dash : linetype.dashes) {
        dash.length *= scale;
        dash.offset *= scale;
        dash.scale *= scale;
    }
    return linetype;
}

bool hasPicture(const ObjectData& record) {
    const auto* entity = record.as<ProxyEntityData>();
    return entity && !entity->graphics.isEmpty();
}

} // namespace

// Each step builds on the ones before it, so their order matters. Since members are initialized in
// the order of their declaration, m_handseed has to be declared before m_copies, which is made
// from it.
WritePlan::WritePlan(const OdDbWriteJob& job)
    : database(job.database), notices(job.notices), version(job.options.version), form(formFor(job.options)),
      decimals(job.options.dxfPrecision), coding(codingFor(job)), m_handseed(database.handseed()), m_copies(m_handseed),
      m_dropped(job.leftOut.begin(), job.leftOut.end()) {
    // The calls up to the scaling of line types may add to m_copies. They come before the
    // candidates are gathered, as these include the new objects, and chooseForm starts from the
    // copies.
    odSeparateViews(database, m_copies, notices);
    odMoveFilePaths(database, job.stream.fileName(), m_copies);
    // The bodies are moved first, and the result tells odDropHistories what to work on. The
    // histories it returns are left out of the file.
    const OdDbObjectIdArray histories = odDropHistories(database, odMoveBodies(database, m_copies), m_copies, notices);
    m_dropped.insert(histories.begin(), histories.end());
    odWriteAttributeLines(database, version, m_copies);
    odWriteStoredVariables(database, version, m_copies);
    odSeparateTextColumns(database, version, m_copies, notices);
    // Has to come before chooseForm, which drops hidden references: those that get a visible copy
    // here pass its test.
    if (version == vR12)
        keepHiddenValues();
    if (version <= vR12) {
        keepDrawOrder();
        scaleLinetypes();
    }
    // All further steps look at these alone. Other records are written as they are, which spares
    // large drawings a look at each line and circle.
    OdDbObjectIdArray candidates = unusualObjects();
    candidates.insert(candidates.end(), m_copies.newObjects().begin(), m_copies.newObjects().end());
    if (version <= vR12)
        dropPaperSpaces();
    // Paper spaces are dropped by now, so no form is chosen for what lies in them, and no notice
    // is given for it.
    for (const OdDbObjectId id : candidates)
        if (isWritten(id))
            chooseForm(id);
    // Needs the forms of all candidates, because an owner that was simplified takes what it owned
    // with it.
    dropOwnedObjects(candidates);
    // The root dictionary must be the first object; list compares with the front to avoid a second
    // entry.
    m_objects.push_back(database.getNamedObjectsDictionaryId());
    // Asked again, since dropOwnedObjects may have removed more of them. Only what is really
    // written may count as an instance of a class.
    for (const OdDbObjectId id : candidates)
        if (isWritten(id))
            list(id);
    for (size_t table = 0; table < kSymbolTableCount; ++table)
        nameSymbols(Table(table));
    numberViewports(candidates);
    noteVersionLimits(database.header(), version, notices);
    if (version <= vR2000 && !summaryIsInRecord(database))
        notices.add(OdDbNotices::Lost, "summary information");
}

// Includes symbols that are left out; callers have to ask isWritten.
OdDbObjectIdArray WritePlan::symbols(Table table) const {
    OdDbObjectIdArray ids = database.symbols(table);
    const auto belongs = [&](OdDbObjectId id) { return id.ownerId() == database.tableId(table); };
    std::copy_if(m_copies.newObjects().begin(), m_copies.newObjects().end(), std::back_inserter(ids), belongs);
    return ids;
}

/// Attributes are all that R12 can hide. Those of a hidden reference stay, with an empty block.
void WritePlan::keepHiddenValues() {
    const auto hasValue = [](OdDbObjectId id) {
        const auto* attribute = id.data<AttributeData>();
        return attribute && !attribute->text.isEmpty();
    };
    OdDbObjectId emptyBlock;
    for (const OdDbObjectId id : database.findObjects([&](const ObjectData& record) {
             const auto* reference = record.as<BlockReferenceData>();
             return reference && mustStayOut(record, version) &&
                    std::any_of(reference->attributes.begin(), reference->attributes.end(), hasValue);
         })) {
        // One empty block serves all such references, and it is made only when the first one turns
        // up.
        if (emptyBlock.isNull()) {
            BlockRecordData block;
            block.name = unusedName(database, Table::Block, "HIDDEN");
            emptyBlock = m_copies.add(makeRecord(std::move(block)), database.tableId(Table::Block));
            // The block has to be added before its begin and end, as these need its id as their
            // owner. They are then entered into the record that was added, not into the local one,
            // which has been moved away.
            auto& made = *emptyBlock.stub()->data->as<BlockRecordData>();
            made.begin = m_copies.add(makeRecord(BlockBeginData()), emptyBlock);
            made.end = m_copies.add(makeRecord(BlockEndData()), emptyBlock);
        }
        // The reference becomes visible so that it gets written, though its block shows nothing.
        // The attributes are hidden one by one instead, which R12 can express.
        auto& reference = m_copies.copyOf<BlockReferenceData>(id);
        reference.block = emptyBlock;
        reference.invisible = false;
        for (const OdDbObjectId attribute : reference.attributes)
            if (attribute.data<AttributeData>())
                m_copies.copyOf<AttributeData>(attribute).invisible = true;
        notices.add(OdDbNotices::Converted, "hidden block to its attributes");
    }
}

/// Old files have no table for it: what comes first lies below.
void WritePlan::keepDrawOrder() {
    // Without the service the order stays as it is. Only blocks with a table of their own for the
    // order get a copy.
    const auto drawOrder = odDbGraphicsServices().drawOrder;
    for (const OdDbObjectId id : drawOrder ? database.symbols(Table::Block) : OdDbObjectIdArray()) {
        if (findExtension(*id.data(), {"ACAD_SORTENTS"}).data<SortentsTableData>())
            m_copies.copyOf<BlockRecordData>(id).entities = drawOrder(id);
    }
}

// R12 has no scale for a single entity, so each pair of a line type and a scale gets a line type
// of its own, which linetypeOf finds again later. Scales of zero, below zero or without a finite
// value are passed over.
void WritePlan::scaleLinetypes() {
    const auto hasScale = [](const ObjectData& record) {
        const auto* entity = record.as<EntityData>();
        return entity && entity->linetypeScale != 1 && entity->linetypeScale > 0 &&
               std::isfinite(entity->linetypeScale);
    };
    for (const OdDbObjectId id : database.findObjects(hasScale)) {
        const auto& entity = *id.data<EntityData>();
        const OdDbObjectId linetype = shownLinetypeOf(entity, database);
        const auto* dashed = linetype.data<LinetypeData>();
        // Covers an entity with the line type of its block too, for which there is no single
        // pattern to scale. A line type without dashes looks the same at any scale.
        if (!dashed || dashed->dashes.empty())
            continue;
        const double scale = roundedScale(entity);
        // The lookup itself makes the entry, so the number in the name starts at 1: the first
        // scaled form of DASHED is DASHED_1. A pair that was seen before already has its id.
        OdDbObjectId& scaled = m_scaledLinetypes[{linetype, scale}];
        if (!scaled.isNull())
            continue;
        LinetypeData made = scaledLinetype(*dashed, scale);
        made.name += '_' + QString::number(m_scaledLinetypes.size());
        scaled = m_copies.add(makeRecord(std::move(made)), database.tableId(Table::Linetype));
    }
}

OdDbObjectIdArray WritePlan::unusualObjects() const {
    // Worked out once for each kind, because the test below runs for each record of the drawing.
    std::array<bool, size_t(ObjectData::kLastKind) + 1> unusual;
    for (size_t kind = 0; kind < unusual.size(); ++kind)
        unusual[kind] = isUnusual(Kind(kind), version);
    // Once there are copies, a reference may be among them, and chooseForm, which takes up the
    // copies, runs for candidates alone.
    unusual[size_t(Kind::BlockReference)] |= !m_copies.empty();
    return database.findObjects(
        [&](const ObjectData& record) { return unusual[size_t(record.kind)] || mustStayOut(record, version); });
}

/// R12 has one paper space, older versions have none.
void WritePlan::dropPaperSpaces() {
    for (const OdDbObjectId id : database.symbols(Table::Block)) {
        const BlockRecordData& block = *id.data<BlockRecordData>();
        if (!block.layout.isValid() || id == database.getModelSpaceId() ||
            (version == vR12 && id == database.getPaperSpaceId()))
            continue;
        m_dropped.insert(id);
        m_dropped.insert(block.entities.begin(), block.entities.end());
        // A layout with a single entity counts as empty, since that may be no more than its own
        // viewport.
        if (std::count_if(block.entities.begin(), block.entities.end(), std::mem_fn(&OdDbObjectId::isValid)) > 1)
            notices.add(OdDbNotices::Lost, "layout");
    }
}

void WritePlan::drop(OdDbObjectId id, const OdString& what) {
    // The notice is given only the first time, so dropping something twice does no harm.
    if (m_dropped.insert(id).second)
        notices.add(OdDbNotices::Lost, what, 1, id.data<EntityData>());
}

void WritePlan::replace(OdDbObjectId id, RecordPtr record) {
    // Null means that the record is written as it is. As secondHandle isn't set here, other than
    // in simplify, the object still counts as the owner of what belongs to it.
    if (record)
        m_standIns[id].records.push_back(std::move(record));
}

void WritePlan::chooseForm(OdDbObjectId id) {
    const ObjectData& record = m_copies.recordOf(id);
    if (mustStayOut(record, version))
        return drop(id, "hidden entity");
    const auto* solid = record.as<ModelerData>();
    // A solid without a body but with wires can't be written as a solid, so its picture is all
    // that remains of it.
    if (!knowsKind(version, record.kind) || (solid && solid->body.isEmpty() && !solid->wires.empty()))
        return chooseSimpleForm(id);
    if (const auto* shape = record.as<ShapeData>(); shape && shape->name.isEmpty())
        return nameShape(id);
    if (const auto* object = record.as<ProxyObjectData>();
        object && object->contents.groups.empty() && object->contents.streams)
        return putIntoShell(id, *object);
    if (const auto* entity = record.as<ProxyEntityData>(); entity && entity->contents.groups.empty())
        return putIntoShell(id, *entity);
    if (const auto* table = record.as<TableData>(); table && table->cells.groups.empty()) {
        notices.add(OdDbNotices::Lost, "cells of ACAD_TABLE, which is kept as a block");
        // Takes only the part that a table shares with a block reference. The kind is copied along
        // with it and would still say that this is a table.
        BlockReferenceData reference = *table;
        reference.kind = Kind::BlockReference;
        return replace(id, makeRecord(std::move(reference)));
    }
    // Bodies are text up to DXF 2010 and binary from 2013 on, and aren't converted here. A text
    // body in a 2013 file is a mismatch just as a binary one in a 2010 file is, and leaves only
    // the picture.
    if (solid && !solid->body.isEmpty() && solid->binaryBody != (version >= vR2013))
        return keepPicture(id, "body of " + dxfName(record) +
                                   (solid->binaryBody ? " (needs DXF 2013 or later)" : " (needs DXF 2010 or earlier)"));
    if (const auto* surface = record.as<SurfaceData>();
        surface && surface->type > SurfaceData::Plane && surface->construction.groups.empty()) {
        notices.add(OdDbNotices::Converted, dxfName(record) + " to a plain surface");
        SurfaceData plain = *surface;
        plain.type = SurfaceData::Plain;
        noteVersionLimits(plain, version, notices);
        return replace(id, makeRecord(std::move(plain)));
    }
    RecordPtr older = olderForm(record, version, notices);
    replace(id, older || &record == id.data() ? std::move(older) : cloneRecord(record));
}

void WritePlan::nameShape(OdDbObjectId id) {
    RecordPtr shape = completedShape(*id.data(), database);
    if (!shape || shape->as<ShapeData>()->name.isEmpty())
        notices.add(OdDbNotices::Lost, "number of a shape whose shape file is missing");
    replace(id, std::move(shape));
}

// Taken by value, as the contents are changed. There are three outcomes: the data fits and is
// wrapped, it doesn't fit but the picture is kept around empty data, or there is neither and the
// proxy is dropped.
template <class Proxy> void WritePlan::putIntoShell(OdDbObjectId id, Proxy proxy) {
    constexpr bool kIsEntity = std::is_same_v<Proxy, ProxyEntityData>;
    DwgStreamsData& streams = proxy.contents.streams.ensure();
    if (fitsInShell(proxy.originalClass, streams, version)) {
        notices.add(OdDbNotices::Converted, dxfName(proxy) + " to a proxy");
    } else if (hasPicture(proxy)) {
        notices.add(OdDbNotices::Lost, "data of " + dxfName(proxy) + ", whose picture is kept");
        streams = {};
        // Emptying the streams has cleared their version too, and shellOf gets them next.
        streams.version = version;
    } else {
        return drop(id, dxfName(proxy));
    }
    proxy.contents.groups = shellOf(streams, kIsEntity, version);
    replace(id, makeRecord(std::move(proxy)));
}

void WritePlan::chooseSimpleForm(OdDbObjectId id) {
    const ObjectData& record = *id.data();
    // Only entities directly in a block have a simple form. Other records are dropped, with a
    // notice only for what a user made himself, and only if the drawing comes from a version that
    // could hold it.
    if (!record.is<EntityData>() || !record.owner.data<BlockRecordData>()) {
        // Of the rest, most is what every drawing gets anew when it is read.
        const bool isUsersWork = record.is<GroupData>() || record.is<XrecordData>() || record.is<SpatialFilterData>() ||
                                 record.is<ProxyObjectData>() || record.kind == Kind::PlotSettings;
        if (isUsersWork && database.originalFileVersion() > vR12)
            return drop(id, dxfName(record));
        m_dropped.insert(id);
        return;
    }
    // Group 100 marks the subclasses, which exist from R13 on. An entity whose groups have none
    // can therefore go into an old file unchanged.
    if (const auto* proxy = record.as<ProxyEntityData>();
        proxy && !proxy->contents.groups.empty() && !findGroup(proxy->contents.groups, 100))
        return; // it came from such a file
    if (!simplify(id))
        return drop(id, dxfName(record));
    notices.add(OdDbNotices::Converted, dxfName(record) + " to simpler entities");
}

void WritePlan::keepPicture(OdDbObjectId id, const OdString& what) {
    if (!simplify(id))
        return drop(id, what);
    notices.add(OdDbNotices::Lost, what + ", whose picture is kept");
}

bool WritePlan::simplify(OdDbObjectId id) {
    std::vector<RecordPtr> records = simpleFormOf(*id.data<EntityData>(), database, version);
    if (records.empty())
        return false;
    for (const RecordPtr& record : records)
        record->owner = id.ownerId();
    // The first record takes over the handle of the entity, and the others need new ones in a row.
    // With four records and a seed of 200 (hex), the second to fourth get 200 to 202, and the seed
    // moves on to 203.
    const OdDbHandle secondHandle = std::exchange(m_handseed, m_handseed + records.size() - 1);
    // Even a single record gets a second handle here. It isn't used then, but it tells
    // dropOwnedObjects that the entity was simplified.
    m_standIns[id] = {std::move(records), secondHandle};
    return true;
}

void WritePlan::dropOwnedObjects(const OdDbObjectIdArray& candidates) {
    // The simple form of an entity owns nothing.
    const auto isGone = [this](OdDbObjectId owner) {
        const StandIn* other = standIn(owner);
        return m_dropped.count(owner) || (other && other->secondHandle != 0);
    };
    for (const OdDbObjectId id : candidates) {
        OdDbObjectId owner = id.ownerId();
        // Climbs until it meets an owner that is gone, the top, or the limit. As the whole chain
        // is looked at for each candidate, it doesn't matter in which order owners and owned come.
        for (int depth = 0; depth < kDeepestOwner && !owner.isNull() && !isGone(owner); ++depth)
            owner = owner.ownerId();
        if (isGone(owner))
            drop(id, dxfName(*id.data()));
    }
}

void WritePlan::list(OdDbObjectId id) {
    const ObjectData& record = recordOf(id);
    // Relies on the order of the kinds, in which the objects follow the symbols. Whatever a
    // dictionary owns counts as an object too, whatever its kind.
    const bool isObject = record.kind > SymbolData::kLastKind || id.ownerId().data<DictionaryData>();
    if (isObject && !record.is<HeaderData>() && id != m_objects.front())
        m_objects.push_back(id);
    // For a solid it is the body that counts, for other records the stored data.
    if (const auto* solid = record.as<ModelerData>();
        solid ? !solid->body.isEmpty() : !record.extra->storedData.isEmpty())
        m_stored.push_back(id);

    const FileClassRow* row = classRowOf(record.kind, variantOf(record), version);
    const auto* entity = record.as<ProxyEntityData>();
    const auto* object = record.as<ProxyObjectData>();
    if (!row && !entity && !object)
        return;
    // A known kind describes its own class. Otherwise it is a proxy, which brings along that of
    // its original.
    const ClassData entry = row ? row->classData() : entity ? entity->originalClass : object->originalClass;
    if (entry.className.isEmpty())
        return;
    // The index for a new class is the size before it is appended, so it matches its place in the
    // list. Classes are the same only if both names agree.
    const auto [place, isNew] = m_classIndexes.try_emplace({entry.dxfName, entry.className}, m_classes.size());
    if (isNew)
        m_classes.push_back({entry});
    ++m_classes[place->second].instances;
}

void WritePlan::nameSymbols(Table table) {
    OdDbOlderNames names(table, version, notices);
    for (const OdDbObjectId id : symbols(table)) {
        if (!isWritten(id))
            continue;
        OdString ownName = names.nameOf(*id.data<SymbolData>());
        if (ownName.isEmpty() && needsName(*id.data())) {
            // The handle makes the name unique among those made here: 2F gives UNNAMED_2F.
            ownName = "UNNAMED_" + QString::number(id.handle(), 16).toUpper();
            notices.add(OdDbNotices::Converted, "block or style without a name to a named one");
        }
        const QByteArray name = m_names[id.data()] = coding.encode(ownName);
        m_names[&m_copies.recordOf(id)] = name;
        if (const StandIn* other = standIn(id))
            m_names[other->records.front().get()] = name;
    }
}

void WritePlan::numberViewports(const OdDbObjectIdArray& candidates) {
    std::unordered_set<OdDbObjectId> blocks;
    // The candidates only lead to the blocks that have viewports; each block is numbered once. The
    // numbers start at 1 in each and follow the order of its entities, not that of the candidates.
    for (const OdDbObjectId id : candidates) {
        const auto* block = id.data<ViewportData>() ? id.ownerId().data<BlockRecordData>() : nullptr;
        if (!block || !blocks.insert(id.ownerId()).second)
            continue;
        int number = 0;
        for (const OdDbObjectId entity : block->entities) {
            const StandIn* other = standIn(entity);
            if (entity.data<ViewportData>())
                m_viewportNumbers[other ? other->records.front().get() : entity.data()] = ++number;
        }
    }
}

const WritePlan::StandIn* WritePlan::standIn(OdDbObjectId id) const {
    const auto found = m_standIns.empty() ? m_standIns.end() : m_standIns.find(id);
    return found == m_standIns.end() ? nullptr : &found->second;
}

const QByteArray* WritePlan::nameOf(const ObjectData* symbol) const {
    // Goes by address, so a fresh copy of a symbol is not found, and the result is null.
    const auto found = m_names.find(symbol);
    return found == m_names.end() ? nullptr : &found->second;
}

int WritePlan::viewportNumber(const ObjectData& viewport) const {
    // 0 stands for a viewport that was given no number.
    const auto found = m_viewportNumbers.find(&viewport);
    return found == m_viewportNumbers.end() ? 0 : found->second;
}

OdDbObjectId WritePlan::linetypeOf(const EntityData& entity) const {
    if (m_scaledLinetypes.empty() || entity.linetypeScale == 1)
        return entity.linetype;
    // The key has to be built just as in scaleLinetypes. An entity whose scale got no line type
    // there, such as one without dashes, keeps its own.
    const auto found = m_scaledLinetypes.find({shownLinetypeOf(entity, database), roundedScale(entity)});
    return found == m_scaledLinetypes.end() ? entity.linetype : found->second;
}

int WritePlan::classNumber(const ClassData& entry) const {
    // 0 if no written record has this class; the others are numbered in the order in which list
    // met them.
    const auto found = m_classIndexes.find({entry.dxfName, entry.className});
    return found == m_classIndexes.end() ? 0 : kFirstClassNumber + int(found->second);
}

} // namespace dxf
