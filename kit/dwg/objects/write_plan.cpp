/*
 * Decides which objects go into a file, in which form, under which class numbers and with which
 * neighbours. The constructor does the whole of it: it gathers altered copies, drops what has no
 * form in the version, then counts classes and links entities for what is left. formOf() makes the
 * central choice, and dropping, counting and later typeCode() all ask it, so they agree as long as
 * record and version are the same. Alterations go to m_copies and m_olderNames, while the database
 * is taken as const.
 */
#include "kit/dwg/objects/write_plan.h"

#include "kit/db/exchange/attribute_lines.h"
#include "kit/db/exchange/file_paths.h"
#include "kit/db/exchange/moved_bodies.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/db/exchange/older_names.h"
#include "kit/db/exchange/separate_views.h"
#include "kit/db/exchange/text_columns.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/all.h"
#include "kit/dwg/fields/solid_body.h"
#include "kit/dwg/groups/group_forms.h"
#include "kit/dwg/objects/linker.h"
#include "kit/dwg/objects/object_types.h"

namespace dwg {
namespace {

bool isShell(int code) {
    return code == kProxyEntity || code == kProxyObject;
}

// Bits can be repeated as they are in the version that they came from; for another they must be
// made from the contents.
bool holdsCarried(const CarriedData& contents, const OdString& dxfName, DwgVersion version) {
    return contents.streams->version == version || canMakeBits(dxfName, contents, version);
}

} // namespace

// A shell fits when both versions stand on the same side of R2007: one from R2010 goes into R2007
// as it is, one from R2004 doesn't.
bool shellFits(const DwgStreamsData& streams, DwgVersion version) {
    return isShell(streams.fixedType) && (streams.version >= vR2007) == (version >= vR2007);
}

WritePlan::WritePlan(const OdDbWriteJob& job, const FileStart& start)
    : PlannedFile(job.database, start, job.notices), m_copies(m_handseed), m_objects(job.database.allObjects()) {
    const OdDbDatabase& database = job.database;
    // What the job leaves out counts as dropped from the start, so what it owns is dropped as
    // well.
    m_dropped.insert(job.leftOut.begin(), job.leftOut.end());
    if (database.fileInfo().viewReferences != start.version)
        odSeparateViews(database, m_copies, job.notices);
    odMoveFilePaths(database, job.stream.fileName(), m_copies);
    const OdDbObjectIdArray moved = odMoveBodies(database, m_copies);
    // A moved surface has construction data that must follow it. The placement is read from the
    // record in the database, and the change is made on the copy.
    for (const OdDbObjectId id : moved)
        if (const auto* surface = id.data<SurfaceData>())
            moveConstruction(m_copies.copyOf<SurfaceData>(id), matrixOfRows(surface->placement));
    const OdDbObjectIdArray histories = odDropHistories(database, moved, m_copies, job.notices);
    m_dropped.insert(histories.begin(), histories.end());
    odWriteAttributeLines(database, start.version, m_copies);
    odWriteStoredVariables(database, start.version, m_copies);
    odSeparateTextColumns(database, start.version, m_copies, job.notices);
    // This comes after the steps that can add objects and before the candidates are chosen, or new
    // objects would miss their classes and links.
    m_objects.insert(m_objects.end(), m_copies.newObjects().begin(), m_copies.newObjects().end());
    // Files list these even where their objects go by a fixed code.
    for (const ObjectType* type :
         {typeOf(DictionaryWithDefaultData()), typeOf(PlaceholderData()), typeOf(LayoutData())})
        listClass(type->fileClass->classData());

    const OdDbObjectIdArray candidates = objectsToLookAt();
    dropWhatCantBeHeld(candidates);
    // The candidates were chosen before the dropping, so they are tested again. Classes are
    // counted only now, since dropped objects must not count.
    for (OdDbObjectId id : candidates) {
        if (!isWritten(id))
            continue;
        const Form form = formOf(*id.data());
        noteSimplified(*id.data(), form);
        countInstance(form);
        if (start.version <= vR2000)
            linkChains(id);
    }
    std::sort(m_links.begin(), m_links.end(), [](auto& a, auto& b) { return a.own < b.own; });
    if (start.version <= vR14)
        renameSymbols();
}

// A fixed code goes first, even when the form has a class entry as well, as a shell has. Otherwise
// the number is one that countInstance() gave out, so the record must have a form that was
// counted; an empty form has no entry to follow.
uint16_t WritePlan::typeCode(const ObjectData& record) const {
    const Form form = formOf(record);
    return form.code ? form.code : form.type ? m_numbersByType.at(form.type) : classNumber(*form.entry);
}

// Holds for references whose viewports were read from a file of the version that is now written.
// The constructor makes the opposite test before it separates views, and the two must stay in
// step.
bool WritePlan::keepsOwnClass(const ObjectData& record) const {
    return record.kind == OdDbKind::BlockReference && record.extra && !record.extra->ownClass.dxfName.isEmpty() &&
           m_database.fileInfo().viewReferences == m_start.version;
}

// Begin and end marks of blocks that have no owner are kept when the file stays in its version;
// otherwise they are dropped without a notice.
bool WritePlan::isUseless(const ObjectData& record) const {
    return (record.is<BlockBeginData>() || record.is<BlockEndData>()) && !record.owner.isValid() &&
           m_database.fileInfo().version != m_start.version;
}

// Finds how the file names the record: by fixed code, by a type that has a class, by a class entry
// of its own, or not at all, which is the empty form. The entry points into the record, so a form
// must not outlive it.
WritePlan::Form WritePlan::formOf(const ObjectData& record) const {
    // Some programs keep entities in dictionaries, where no picture shows.
    if (const auto* entity = record.as<ProxyEntityData>())
        return formOfProxy(entity->originalClass, entity->contents,
                           !entity->graphics.isEmpty() && !entity->owner.data<DictionaryData>());
    if (const auto* object = record.as<ProxyObjectData>())
        return formOfProxy(object->originalClass, object->contents, false);

    // Must come before the lookup by type, which would make it a plain block reference with code
    // 7.
    if (keepsOwnClass(record))
        return {0, nullptr, &record.extra->ownClass};
    const ObjectType* type = typeOf(record);
    if (const auto* table = record.as<TableData>();
        table && !holdsCarried(table->cells, type->fileClass->dxfName, m_start.version))
        type = typeOf(BlockReferenceData());
    if (const auto* surface = record.as<SurfaceData>();
        surface && surface->type != SurfaceData::Plane && !surface->construction.streams)
        type = typeOf(SurfaceData());
    return type->goesByClass(m_start.version) ? Form{0, type} : Form{type->code};
}

// Goes from the most faithful form to the poorest: the shell as it was, the same code in the same
// version, the class with its data, the picture alone, nothing. Code 43 from R2000 stays 43 in
// R2000, but in R2010 it needs contents that can be made anew, or a picture.
WritePlan::Form WritePlan::formOfProxy(const ClassData& entry, const CarriedData& contents, bool hasPicture) const {
    const DwgStreamsData& streams = *contents.streams;
    // The class goes along with the shell's code, so that countInstance() lists it.
    if (shellFits(streams, m_start.version))
        return {uint16_t(streams.fixedType), nullptr, &entry};
    if (streams.fixedType && streams.version == m_start.version)
        return {uint16_t(streams.fixedType)};
    if (holdsCarried(contents, entry.dxfName, m_start.version))
        return {0, nullptr, &entry};
    return hasPicture ? Form{kProxyEntity, nullptr, &entry} : Form{};
}

// Picks the objects that need a closer look. One that goes by a fixed code can't lose its form and
// counts for no class, so it is passed over unless it keeps its own class, is useless or, up to
// R2000, may have links to write.
OdDbObjectIdArray WritePlan::objectsToLookAt() const {
    return filtered(m_objects, [this](OdDbObjectId id) {
        if (!isWritten(id))
            return false;
        const ObjectData& record = *id.data();
        const ObjectType* type = typeOf(record);
        if (!type || type->goesByClass(m_start.version) || keepsOwnClass(record) || isUseless(record))
            return true;
        return m_start.version <= vR2000 && (listsMembers(record) || roleOf(record) == Role::None);
    });
}

void WritePlan::dropWhatCantBeHeld(const OdDbObjectIdArray& candidates) {
    const auto hasNoForm = [this](OdDbObjectId id) {
        const Form form = formOf(*id.data());
        return (!form.code && !form.type && !form.entry) || isUseless(*id.data());
    };
    for (OdDbObjectId id : filtered(candidates, hasNoForm)) {
        m_dropped.insert(id);
        if (!isUseless(*id.data()))
            m_notices.add(OdDbNotices::Lost, dxfName(*id.data()), 1, id.data<EntityData>());
    }
    // The set can hold objects even if each candidate has a form, since the constructor put some
    // in before.
    if (m_dropped.empty())
        return;
    // What they own goes with them.
    const OdDbObjectIdArray owned =
        filtered(m_objects, [this](OdDbObjectId id) { return hasOwnerAmong(*id.data(), m_dropped); });
    // insert() tells whether the object is new here, so one that was dropped already gives no
    // second notice.
    for (OdDbObjectId id : owned)
        if (m_dropped.insert(id).second)
            m_notices.add(OdDbNotices::Lost, dxfName(*id.data()), 1, id.data<EntityData>());
    m_objects = written(m_objects);
}

void WritePlan::noteSimplified(const ObjectData& record, const Form& form) const {
    if (record.is<TableData>() && form.code)
        m_notices.add(OdDbNotices::Lost, "cells of ACAD_TABLE, which is kept as a block");
    // Surfaces have no fixed code, so form.type is set for them. Another variant than the
    // surface's own shows that formOf() fell back to the plain type.
    if (const auto* surface = record.as<SurfaceData>(); surface && form.type->variant != surface->type)
        m_notices.add(OdDbNotices::Converted, dxfName(record) + " to a plain surface");
    if (const auto* proxy = record.as<ProxyEntityData>()) {
        if (form.code == kProxyEntity && !shellFits(*proxy->contents.streams, m_start.version))
            m_notices.add(OdDbNotices::Lost, "data of " + dxfName(record) + ", whose picture is kept");
        if (!proxy->placement.empty())
            m_notices.add(OdDbNotices::Lost, "new position of " + dxfName(record));
    }
}

// Both names make the key, so classes that share just one of them are listed apart. Numbers follow
// the order of listing: the first is 500, the tenth 509, and the number minus 500 is again the
// index.
FileClass& WritePlan::listClass(const ClassData& entry) {
    if (const auto found = m_numbersByName.find({entry.dxfName, entry.className}); found != m_numbersByName.end())
        return m_classes[found->second - kFirstClass];
    const size_t number = kFirstClass + m_classes.size();
    // The last number that fits is 65535, which allows 65036 classes.
    if (number > UINT16_MAX)
        throw OdError(eCantSaveFormat, "The drawing has more classes than a DWG file can list.");
    FileClass& listed =
        m_classes.emplace_back(FileClass{uint16_t(number), entry, 0, uint32_t(m_start.version), m_start.maintenance});
    m_numbersByName[{listed.data.dxfName, listed.data.className}] = listed.number;
    return listed;
}

// A form with an entry counts for that class, one with a type for the class of the type, and a
// bare code for none.
void WritePlan::countInstance(const Form& form) {
    if (form.entry)
        ++listClass(*form.entry).instances;
    if (!form.type)
        return;
    uint16_t& number = m_numbersByType[form.type];
    // Zero means that the type is met for the first time, as class numbers start at 500.
    if (number == 0)
        number = listClass(form.type->fileClass->classData()).number;
    ++m_classes[number - kFirstClass].instances;
}

// Gathers the neighbours of entities for files up to R2000. written() leaves dropped members out,
// so those on both sides of a gap link to each other.
void WritePlan::linkChains(OdDbObjectId id) {
    const ObjectData& record = recordOf(id);
    if (const auto* block = record.as<BlockRecordData>())
        linkChain(written(block->entities));
    else if (const auto* polyline = record.as<VertexOwnerData>())
        linkChain(written(polyline->vertices));
    else if (const auto* reference = record.as<BlockReferenceData>())
        linkChain(written(reference->attributes));
    else if (record.is<EntityData>() && roleOf(record) == Role::None)
        m_links.push_back({id.handle(), 0, 0}); // the ends of blocks and sequences stand outside
}

void WritePlan::linkChain(const OdDbObjectIdArray& members) {
    for (size_t i = 0; i < members.size(); ++i) {
        const ChainLinks links{members[i].handle(), i > 0 ? members[i - 1].handle() : 0,
                               i + 1 < members.size() ? members[i + 1].handle() : 0};
        // Neighbours with adjoining handles are left out. Of the members 20, 21 and 22, the middle
        // one has 20 and 22 beside it and isn't stored; 20 is, because its previous is 0 and not
        // 19, and so is 22, whose next is 0 and not 23.
        if (links.previous != links.own - 1 || links.next != links.own + 1)
            m_links.push_back(links);
    }
}

// Goes through each table apart with names of its own, and through what is written, so dropped
// symbols take no part.
void WritePlan::renameSymbols() {
    for (size_t table = 0; table < kSymbolTableCount; ++table) {
        OdDbOlderNames names(OdDbTableType(table), m_start.version, m_notices);
        for (const OdDbObjectId id : written(m_database.symbols(OdDbTableType(table)))) {
            const SymbolData& symbol = *id.data<SymbolData>();
            // Just the changed names are kept. writeObject() puts them on a clone, and no entry
            // means that the name stays.
            if (const OdString name = names.nameOf(symbol); name != symbol.name)
                m_olderNames[id] = name;
        }
    }
}

} // namespace dwg
