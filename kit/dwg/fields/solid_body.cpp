#include "kit/dwg/fields/solid_body.h"

#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"

namespace dwg {
namespace {

enum BodyForm { Text = 1, Binary = 2 };
constexpr int kTextBlockSize = 4096;

/// Scrambles and unscrambles.
QByteArray mirrored(QByteArray text) {
    for (char& letter : text)
        if (letter > ' ' && letter <= '~')
            letter = char(0x9F - letter);
    return text;
}

/// Where a binary body ends, behind the mark that readers look for; -1 if it has none.
int endOfBinary(const QByteArray& bytes) {
    int end = -1;
    for (const QByteArray mark : {"\16\3End\16\2of\16\4ACIS\15\4data", "\16\3End\16\2of\16\3ASM\15\4data",
                                  "\15\20End-of-ACIS-data", "\15\17End-of-ASM-data"})
        if (const int place = bytes.indexOf(mark); place >= 0 && (end < 0 || place + mark.size() < end))
            end = place + mark.size();
    return end;
}

QByteArray readBinary(FieldReader& io) {
    const BitReader start = io.in.data;
    QByteArray rest;
    io.bytes(rest, start.left() / 8);
    const int size = endOfBinary(rest);
    if (size < 0)
        throw Damage("the body of a solid has no end");
    io.in.data = start;
    io.in.data.skip(8 * size_t(size));
    return rest.left(size);
}

} // namespace

void body(FieldReader& io, ModelerData& d) {
    if (io.b(true))
        return;
    io.b(false);
    d.binaryBody = io.bs(0) != Text;
    if (d.binaryBody) {
        d.body = readBinary(io);
        return;
    }
    for (QByteArray block; const size_t size = io.bl(size_t()); d.body += mirrored(block))
        io.bytes(block, size);
}

void body(FieldWriter& io, const ModelerData& d) {
    if (io.b(!holdsBody(io.version(), d)))
        return;
    io.b(!d.binaryBody);
    if (io.bs(d.binaryBody ? Binary : Text) == Binary)
        return io.bytes(d.body, size_t(endOfBinary(d.body)));
    for (int start = 0; start < d.body.size(); start += kTextBlockSize) {
        const QByteArray block = mirrored(d.body.mid(start, kTextBlockSize));
        io.bytes(block, io.bl(size_t(block.size())));
    }
    io.bl(0);
}

bool holdsBody(DwgVersion version, const ModelerData& d) {
    if (d.body.isEmpty() || !d.binaryBody)
        return !d.body.isEmpty() && version <= vR2010;
    return version >= vR2013 || (version >= vR2004 && endOfBinary(d.body) >= 0);
}

RecordPtr withEdgesAsWires(DwgVersion version, const ModelerData& d, const OdDbDatabase& database) {
    constexpr double kDeviationPerSize = 5e-4;
    const auto explode = odDbGraphicsServices().explode;
    if (d.body.isEmpty() || holdsBody(version, d) || !explode)
        return {};
    RecordPtr copy = cloneRecord(d);
    ModelerData& solid = *copy->as<ModelerData>();
    solid.wires.assign(!d.wires.empty(), {}); // an empty one stands for those that are there already
    solid.placement.clear();
    const std::vector<RecordPtr> edges = explode(solid, &database);
    solid.wires = d.wires;
    solid.placement = d.placement;
    for (const RecordPtr& edge : edges) {
        if (const auto curve = curveOf(*edge->as<EntityData>())) {
            ModelerData::Wire& wire = solid.wires.emplace_back();
            wire.color = int16_t(edge->as<EntityData>()->color.colorIndex());
            const OdGeExtents3d box = curve->extents();
            curve->appendSamplePoints(kDeviationPerSize * box.minPoint().distanceTo(box.maxPoint()), wire.points);
        }
    }
    return copy;
}

void noteBodyLosses(FieldWriter& io, const ModelerData& d) {
    if (!d.body.isEmpty() && !holdsBody(io.version(), d))
        io.note(OdDbNotices::Lost, d.binaryBody ? "body of a solid (needs DWG 2004 or later)"
                                                : "body of a solid (needs DWG 2010 or earlier)");
    else if (d.binaryBody && io.until(vR2010) && endOfBinary(d.body) < d.body.size())
        io.note(OdDbNotices::Converted, "solid to one without what its program put behind the body");
    if (!d.placement.empty())
        io.note(OdDbNotices::Lost, "new position of a solid");
}

} // namespace dwg
