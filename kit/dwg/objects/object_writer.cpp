#include "kit/dwg/objects/object_writer.h"

#include "kit/db/font_files.h"
#include "kit/db/older_forms.h"
#include "kit/dwg/fields/all.h"
#include "kit/dwg/objects/object_frame.h"

namespace dwg {
namespace {

void writeExtendedData(FieldWriter& io, const ExtraData& extra) {
    for (const XData& xdata : extra.xdata) {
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
    if (!io.b(proxy && !proxy->graphics.isEmpty()))
        return;
    const auto size = uint32_t(proxy->graphics.size());
    io.since(vR2010) ? io.out.data.bll(size) : io.out.data.rl(size);
    io.bytes(proxy->graphics, size);
}

} // namespace

void writeObject(FieldWriter& io, OdDbObjectId id, Bytes& out) {
    RecordPtr other = olderForm(*id.data(), io.version(), io.plan.notices());
    if (id.data<ShapeData>())
        other = completedShape(*id.data(), io.plan.database());
    if (const auto* solid = id.data<ModelerData>())
        other = withEdgesAsWires(io.version(), *solid, io.plan.database());
    const ObjectData& record = other ? *other : *id.data();
    io.own = id.handle();
    const size_t begun = beginObject(io.out, io.plan.typeCode(record), io.own, io.version());
    if (record.extra)
        writeExtendedData(io, *record.extra);
    io.bs(0);

    const bool hasStoredData = !storedDataOf(record, io.version()).isEmpty();
    if (const auto* entity = record.as<EntityData>()) {
        writeGraphics(io, record);
        entityStart(io, *entity, hasStoredData);
    } else {
        ownership(io, record, true, hasStoredData);
    }
    exchangeKind(io, record);
    if (io.plan.keepsOwnClass(record))
        viewportOfReference(io, *record.extra);
    closeObject(io.out, begun, io.version(), out);
}

void writeViewportHeaderTable(FieldWriter& io, OdDbHandle handle, Bytes& out) {
    const size_t begun = beginObject(io.out, kViewportHeaderTable, handle, io.version());
    io.bs(0);
    ownership(io, ObjectData(), true, false);
    io.bl(0);
    closeObject(io.out, begun, io.version(), out);
}

const QByteArray& storedDataOf(const ObjectData& record, DwgVersion version) {
    static const QByteArray none;
    if (version < vR2013)
        return none;
    const auto* solid = record.as<ModelerData>();
    return solid && holdsBody(version, *solid) ? solid->body : record.extra->storedData;
}

} // namespace dwg
