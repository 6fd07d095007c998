/*
 * Writes one record as a DWG object and appends it to the output, in the order in which
 * ObjectReader takes it in: extended data, picture, common fields, fields of the kind.
 * writeObject() first swaps the record for an altered copy where that is needed, and from then on
 * uses the copy for type, fields and stored data alike. The variable begun is set by
 * beginObject(), may be changed by beginFields() and is used by closeObject(), so these three must
 * be called in this order. writeViewportHeaders() frames its objects in the same way, though no
 * records stand behind them.
 */
#include "kit/dwg/objects/object_writer.h"

#include "kit/db/exchange/older_forms.h"
#include "kit/db/exchange/version_limits.h"
#include "kit/db/font_files.h"
#include "kit/dwg/objects/all_kinds.h"
#include "kit/dwg/objects/object_frame.h"

namespace dwg {
namespace {

void writeExtendedData(FieldWriter& io, const ExtraData& extra) {
    for (const XData& xdata : extra.xdata) {
        // Encoded first because the size stands in front. Empty bytes must be skipped, as a size
        // of 0 would end the list for the reader.
        const Bytes bytes = encodeGroups(io, xdata.items, GroupForm::ExtendedData);
        if (bytes.empty())
            continue;
        if (bytes.size() > UINT16_MAX || !xdata.application.data<RegAppData>()) {
            io.note(OdDbNotices::Lost, "extended data that is too long or has no application");
            continue;
        }
        io.bs(bytes.size());
        io.out.data.h(HardPointer, xdata.application.handle());
        io.out.data.raw(bytes);
    }
    if (!extra.applicationGroups.empty())
        io.note(OdDbNotices::Lost, "DXF groups of another program");
}

void writeGraphics(FieldWriter& io, const ObjectData& record) {
    const auto* proxy = record.as<ProxyEntityData>();
    // The bit is written even without a picture, since the reader expects it in each entity.
    if (!io.b(proxy && !proxy->graphics.isEmpty()))
        return;
    const auto size = uint32_t(proxy->graphics.size());
    io.since(vR2010) ? io.out.data.bll(size) : io.out.data.rl(size);
    io.bytes(proxy->graphics, size);
}

} // namespace

void writeObject(FieldWriter& io, const WritePlan& plan, OdDbObjectId id, Bytes& out) {
    const ObjectData& own = plan.recordOf(id);
    RecordPtr other = olderForm(own, io.version(), plan.notices());
    if (id.data<ShapeData>())
        other = completedShape(*id.data(), plan.database());
    if (const auto* solid = own.as<ModelerData>())
        other = withEdgesAsWires(io.version(), *solid, plan.database());
    if (const OdString* name = plan.olderName(id)) {
        // The renaming is done on a copy, so the record of the plan keeps its name.
        if (!other)
            other = cloneRecord(own);
        other->as<SymbolData>()->name = *name;
    }
    const ObjectData& record = other ? *other : own;
    io.own = id.handle();
    // Taken from the record that is written, not from own, so that code and fields agree.
    io.typeCode = plan.typeCode(record);
    size_t begun = beginObject(io.out, io.typeCode, io.own, io.version());
    if (record.extra)
        writeExtendedData(io, *record.extra);
    // Ends the extended data, and has to be there even when there is none.
    io.bs(0);

    const bool hasStoredData = !storedDataOf(record, io.version()).isEmpty();
    if (const auto* entity = record.as<EntityData>()) {
        writeGraphics(io, record);
        beginFields(io.out, begun, io.version());
        noteEntityLimits(*entity, io.version(), plan.notices());
        entityStart(io, *entity, hasStoredData);
    } else {
        beginFields(io.out, begun, io.version());
        ownership(io, record, true, hasStoredData);
    }
    exchangeKind(io, record);
    // The reader looks for the viewport right behind the fields of the block reference.
    // keepsOwnClass() has made sure that extra is there.
    if (plan.keepsOwnClass(record))
        viewportOfReference(io, *record.extra);
    closeObject(io.out, begun, io.version(), out);
}

ObjectPlaces writeViewportHeaders(FieldWriter& io, Bytes& out) {
    const ViewportHeaders& headers = io.plan.viewportHeaders();
    ObjectPlaces places;
    const auto write = [&](uint16_t type, OdDbHandle handle, OdDbHandle owner, auto writeFields) {
        // The object begins where the output ends now, so this comes before closeObject() appends
        // it.
        places.push_back({handle, out.size()});
        size_t begun = beginObject(io.out, type, handle, io.version());
        io.bs(0);
        beginFields(io.out, begun, io.version());
        io.handle(SoftPointer, owner);
        ownership(io, ObjectData(), false, false);
        writeFields();
        closeObject(io.out, begun, io.version(), out);
    };
    const size_t count = headers.viewports().size();
    write(kViewportHeaderTable, headers.table(), 0, [&] {
        io.bl(count);
        for (size_t i = 0; i < count; ++i)
            io.handle(SoftOwner, headers.entry(i));
    });
    for (size_t i = 0; i < count; ++i) {
        write(kViewportHeader, headers.entry(i), headers.table(), [&] {
            io.text(i == 0 ? "1" : "");
            symbolOrigin(io, RegAppData());
            io.b(true);
            io.handle(SoftPointer, headers.viewports()[i]);
            // With two viewports the last one asks for entry(2), so entry() must accept the count
            // itself as an index.
            io.handle(HardPointer, headers.entry(i + 1));
        });
    }
    return places;
}

// The reference is to the record's own bytes or to the static empty array, so it must not outlive
// the record. A body that this version holds goes before the other stored data.
const QByteArray& storedDataOf(const ObjectData& record, DwgVersion version) {
    static const QByteArray none;
    if (version < vR2013)
        return none;
    const auto* solid = record.as<ModelerData>();
    return solid && holdsBody(version, *solid) ? solid->body : record.extra->storedData;
}

} // namespace dwg
