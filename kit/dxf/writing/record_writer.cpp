/*
 * Writes an object as a run of groups: type, handle, application groups, owner, the fields of its
 * description and last its extended data. writeObject decides whether the object is written and
 * whether records of the plan stand in for it, has writeRecord write each, and then calls itself
 * for vertices or attributes. What an entity loses on the way is noted in the plan's notices.
 * Readers depend on the order of groups in writeRecord, so its steps can't be swapped freely.
 */
#include "kit/dxf/writing/record_writer.h"

#include "kit/db/exchange/version_limits.h"
#include "kit/dxf/fields/all.h"
#include "kit/dxf/fields/proxies.h"
#include "kit/dxf/writing/field_writer.h"

namespace dxf {
namespace {

/// Empty for the kinds whose name depends on the record.
std::string_view plainTypeName(OdDbKind kind) {
    // Built once, on the first call, from an empty record of each kind but the three excluded
    // below. The array is static, so the views returned stay valid.
    static const auto names = [] {
        std::array<std::string, size_t(ObjectData::kLastKind) + 1> all;
        for (size_t index = 0; index < all.size(); ++index)
            if (const auto one = OdDbKind(index);
                one != OdDbKind::Underlay && one != OdDbKind::UnderlayDefinition && one != OdDbKind::Surface)
                all[index] = dxfName(*makeRecord(one)).toStdString();
        return all;
    }();
    return names[size_t(kind)];
}

void writeType(FieldWriter& io, const ObjectData& record) {
    const auto* entity = record.as<ProxyEntityData>();
    const auto* object = record.as<ProxyObjectData>();
    // Only a proxy whose contents form a shell is written under a proxy's type name. Other
    // proxies, and the kinds without a plain name, get theirs from dxfName, which looks at the
    // record itself.
    if (entity || object ? isShell((entity ? entity->contents : object->contents).groups) : false)
        io.field(0, entity ? "ACAD_PROXY_ENTITY" : "ACAD_PROXY_OBJECT");
    else if (const std::string_view name = plainTypeName(record.kind); !name.empty() && !entity && !object)
        io.out.text(0, name);
    else
        io.field(0, dxfName(record));
}

void writeApplicationGroups(FieldWriter& io, const ExtraData& extra) {
    io.buffers(extra.applicationGroups);
    // Encloses the ids between a group 102 with the name and one with the closing brace. The lists
    // are filtered beforehand, so no empty pair is written when none of the ids is living.
    const auto group = [&](const char* name, int code, const OdDbObjectIdArray& ids) {
        if (ids.empty())
            return;
        io.field(102, name);
        io.each(code, ids);
        io.field(102, "}");
    };
    group("{ACAD_REACTORS", 330, io.living(extra.reactors));
    // The dictionary is passed as a list of one, so that it goes through the same filter.
    group("{ACAD_XDICTIONARY", 360, io.living({extra.extensionDictionary}));
}

void writeExtendedData(FieldWriter& io, const ExtraData& extra) {
    for (const XData& xdata : extra.xdata) {
        // The items have to follow the name of their application. If the plan has no name for it,
        // or the version is older than R12, they are dropped together and noted.
        if (!io.knows(vR12) || !io.plan().nameOf(xdata.application.data<RegAppData>())) {
            io.note(OdDbNotices::Lost, "extended data");
            continue;
        }
        // The fallback can stay empty, as the test above has made sure of a name.
        io.name(1001, Table::RegApp, xdata.application, {});
        io.buffers(xdata.items);
    }
}

bool isInPaperSpace(const EntityData& entity, const OdDbDatabase& database) {
    if (entity.owner == database.getModelSpaceId())
        return false;
    // The owner of a vertex or an attribute is itself an entity, so the space is looked for one
    // level higher.
    const OdDbObjectId space = entity.owner.data<EntityData>() ? entity.owner.ownerId() : entity.owner;
    const auto* block = space.data<BlockRecordData>();
    // A block with a layout is a space, and any such block except model space counts as paper
    // space.
    return block && block->layout.isValid() && space != database.getModelSpaceId();
}

/// What the descriptions leave out in an older version, or in any.
void noteLosses(FieldWriter& io, const EntityData& entity) {
    // Notes a property that the entity has but that came only with a later version than the one
    // written.
    const auto note = [&](bool has, DwgVersion since, OdDbNotices::Type type, const char* what) {
        if (has && !io.knows(since))
            io.note(type, what);
    };
    const auto* solid = entity.as<ModelerData>();
    const auto* proxy = entity.as<ProxyEntityData>();
    // These two notes don't depend on the version, so they stand before the early return.
    if ((solid && !solid->placement.empty()) || (proxy && !proxy->placement.empty()))
        io.note(OdDbNotices::Lost, "new position of a solid or of an unknown entity");
    if (solid && (!solid->wires.empty() || solid->isolines != 0))
        io.note(OdDbNotices::Converted, "solid to one whose display lines are made anew");
    // The notes below name no version after R2010. noteEntityLimits is skipped from there on as
    // well.
    if (io.knows(vR2010))
        return;
    const auto* hatch = entity.as<HatchData>();
    const auto* image = entity.as<RasterImageData>();
    note(image && image->clipInverted, vR2010, OdDbNotices::Lost, "inverted clipping of an image");
    note(entity.transparency.alpha() < 255, vR2004, OdDbNotices::Lost, "transparency");
    note(hatch && hatch->gradient->enabled, vR2004, OdDbNotices::Converted, "gradient to a plain fill");
    note(entity.linetypeScale != 1 && entity.linetype == io.plan().database.header().linetypeByBlock, vR13,
         OdDbNotices::Lost, "line type scale of an entity");
    noteEntityLimits(entity, io.version(), io.plan().notices);
}

/// Before R10 the height of a flat entity is a group of its own.
void writeElevation(FieldWriter& io, const EntityData& entity) {
    double elevation = 0;
    if (const auto* line = entity.as<LineData>())
        elevation = line->start.z;
    else if (const auto* circle = entity.as<CircularData>())
        elevation = circle->center.z;
    else if (const auto* reference = entity.as<BlockReferenceData>())
        elevation = reference->position.z;
    else if (const auto* text = entity.as<TextData>())
        elevation = text->elevation;
    else if (const auto* solid = entity.as<QuadrangleData>())
        elevation = solid->elevation;
    else if (const auto* polyline = entity.as<Polyline2dData>())
        elevation = polyline->elevation;
    // Entities of other kinds keep the 0, for which optional writes nothing.
    io.optional(38, elevation, 0);
}

void writeRecord(FieldWriter& io, const ObjectData& record, OdDbHandle handle, bool inPaperSpace) {
    const auto* entity = record.as<EntityData>();
    writeType(io, record);
    if (const auto* table = record.as<SymbolTableData>())
        io.field(2, kTableNames[size_t(table->type)]);
    // Entities have handles from R10 on, other records only from R13.
    if (io.knows(entity ? vR10 : vR13))
        io.handle(record.is<DimStyleData>() ? 105 : 5, handle);
    if (io.knows(vR13) && record.extra)
        writeApplicationGroups(io, *record.extra);
    // This relies on the order of the kinds: those up to SymbolData::kLastKind name their owner
    // from R14 on, the later ones from R13.
    if (io.knows(record.kind > SymbolData::kLastKind ? vR13 : vR14))
        io.field(330, record.owner);
    if (entity) {
        io.marker("AcDbEntity");
        io.optional(67, inPaperSpace, false);
        appearance(io, *entity);
        if (!io.knows(vR10))
            writeElevation(io, *entity);
        noteLosses(io, *entity);
    }
    // exchange is chosen by the concrete type of the record, and the same call is made for
    // entities, symbols and other objects.
    visitRecord(record, [&](const auto& data) { exchange(io, data); });
    if (record.extra)
        writeExtendedData(io, *record.extra);
}

} // namespace

void writeObject(FieldWriter& io, OdDbObjectId id) {
    if (!io.isLiving(id))
        return;
    const ObjectData& record = *id.data();
    // A reference without its block draws nothing, and other programs take the file for damaged.
    if (record.kind == OdDbKind::BlockReference && !io.isLiving(record.as<BlockReferenceData>()->block))
        return;
    const auto* entity = record.as<EntityData>();
    const bool inPaperSpace = entity && isInPaperSpace(*entity, io.plan().database);
    const ObjectData* whole = &record; // whose parts follow
    if (const WritePlan::StandIn* standIn = io.plan().standIn(id)) {
        // The first record keeps the object's handle, so references to the object lead there. With
        // a secondHandle of 0x50, the second and third records get 0x50 and 0x51, numbers that the
        // plan must have kept free.
        for (size_t i = 0; i < standIn->records.size(); ++i)
            writeRecord(io, *standIn->records[i], i == 0 ? id.handle() : standIn->secondHandle + i - 1, inPaperSpace);
        if (standIn->secondHandle != 0)
            return;
        whole = standIn->records.front().get();
    } else {
        writeRecord(io, record, id.handle(), inPaperSpace);
    }
    const auto* reference = whole->as<BlockReferenceData>();
    // A block reference goes on only if at least one attribute is written, while an owner of
    // vertices goes on in any case.
    if (!whole->is<VertexOwnerData>() && (!reference || io.living(reference->attributes).empty()))
        return;
    // Parts that could have parts themselves are passed over, so the recursion ends after one
    // level.
    for (const OdDbObjectId part : partsOf(*whole))
        if (!part.data<VertexOwnerData>() && !part.data<BlockReferenceData>()) // a damaged drawing may have a ring
            writeObject(io, part);
}

} // namespace dxf
