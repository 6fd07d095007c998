/*
 * Reads and writes the body of a solid, as text in blocks or as binary data, and deals with bodies
 * that a version can't hold. holdsBody makes that decision for the writer, for the notes about
 * losses and for the wires that stand in for a body, so the three always agree. Binary data has no
 * stored length and ends at a mark, which reader and writer both look for. Moving a surface
 * rewrites the placements inside its construction bits.
 */
#include "kit/dwg/fields/solid_body.h"

#include "kit/db/geometry/body_reader.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"
#include "kit/dwg/io/group_bytes.h"

namespace dwg {
namespace {

enum BodyForm { Text = 1, Binary = 2 };
// Only the writer depends on this size; the reader takes blocks of whatever length they state.
constexpr int kTextBlockSize = 4096;

/// Where a binary body ends, behind the mark that readers look for; -1 if it has none.
int endOfBinary(const QByteArray& bytes) {
    // The nearest end wins, whichever mark it belongs to, since data behind the body might contain
    // a mark too. A mark of 18 bytes found at 100 gives 118.
    int end = -1;
    for (const QByteArray mark : {"\16\3End\16\2of\16\4ACIS\15\4data", "\16\3End\16\2of\16\3ASM\15\4data",
                                  "\15\20End-of-ACIS-data", "\15\17End-of-ASM-data"})
        if (const int place = bytes.indexOf(mark); place >= 0 && (end < 0 || place + mark.size() < end))
            end = place + mark.size();
    return end;
}

QByteArray readBinary(FieldReader& io) {
    // No length is stored, so this copy remembers the position while everything left is read and
    // searched. The reader then goes back and skips just the body, which leaves it at the next
    // field.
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
    // The form alone decides, and anything other than Text counts as binary; the flag before it is
    // read and ignored.
    d.binaryBody = io.bs(0) != Text;
    if (d.binaryBody) {
        d.body = readBinary(io);
        return;
    }
    // A size of zero ends the text. Each block is turned back by the same function that the writer
    // applies.
    for (QByteArray block; const size_t size = io.bl(size_t()); d.body += odMirrorBodyText(block))
        io.bytes(block, size);
}

void body(FieldWriter& io, const ModelerData& d) {
    if (io.b(!holdsBody(io.version(), d)))
        return;
    io.b(!d.binaryBody);
    // The data is cut behind its mark, where a reader will stop. For versions up to 2010 holdsBody
    // has made sure that there is a mark, and exchange passes the body of a solid for no later
    // ones.
    if (io.bs(d.binaryBody ? Binary : Text) == Binary)
        return io.bytes(d.body, size_t(endOfBinary(d.body)));
    // A text of 10000 bytes goes out as blocks of 4096, 4096 and 1808, followed by the closing
    // zero.
    for (int start = 0; start < d.body.size(); start += kTextBlockSize) {
        const QByteArray block = odMirrorBodyText(d.body.mid(start, kTextBlockSize));
        io.bytes(block, io.bl(size_t(block.size())));
    }
    io.bl(0);
}

// Text fits up to 2010. Binary data fits from 2013 on as it is, from 2004 to 2010 only with an end
// mark, and not at all before. An empty body never counts as held.
bool holdsBody(DwgVersion version, const ModelerData& d) {
    if (d.body.isEmpty() || !d.binaryBody)
        return !d.body.isEmpty() && version <= vR2010;
    return version >= vR2013 || (version >= vR2004 && endOfBinary(d.body) >= 0);
}

RecordPtr withEdgesAsWires(DwgVersion version, const ModelerData& d, const OdDbDatabase& database) {
    constexpr double kDeviationPerSize = 5e-4;
    const auto explode = odDbGraphicsServices().explode;
    // Null tells the caller that there is nothing to replace, or no service that could do it.
    if (d.body.isEmpty() || holdsBody(version, d) || !explode)
        return {};
    RecordPtr copy = cloneRecord(d);
    ModelerData& solid = *copy->as<ModelerData>();
    solid.wires.assign(!d.wires.empty(), {}); // an empty one stands for those that are there already
    solid.placement.clear();
    const std::vector<RecordPtr> edges = explode(solid, &database);
    // The wires and the placement were changed only for the call above. With both restored, the
    // copy differs from the original just by the wires added below.
    solid.wires = d.wires;
    solid.placement = d.placement;
    for (const RecordPtr& edge : edges) {
        if (const auto curve = curveOf(*edge->as<EntityData>())) {
            ModelerData::Wire& wire = solid.wires.emplace_back();
            wire.color = int16_t(edge->as<EntityData>()->color.colorIndex());
            const OdGeExtents3d box = curve->extents();
            // The deviation grows with the curve: a box with a diagonal of 200 allows 0.1.
            curve->appendSamplePoints(kDeviationPerSize * box.minPoint().distanceTo(box.maxPoint()), wire.points);
        }
    }
    return copy;
}

// Copies the bits up to the placement, multiplies the placement by the matrix and appends the
// remaining bits. The surface is changed only after everything has been read, so a failure on the
// way leaves its construction as it was.
void moveConstruction(SurfaceData& surface, const OdGeMatrix3d& matrix) {
    if (!surface.construction.streams || surface.type == surface.Nurbs)
        return;
    DwgStreamsData& streams = surface.construction.streams.ensure();
    const ByteSpan bytes = bytesOf(streams.bits);
    BitReader in(bytes, 0, std::min<size_t>(streams.bitCount, bytes.size() * 8));
    // The numbers take differing amounts of bits, so the way to the placement can only be found by
    // reading them one after another.
    const auto skipNumbers = [&in](int count) {
        while (count-- > 0)
            in.bd();
    };
    BitWriter out;
    try {
        if (surface.type == surface.Extruded || surface.type == surface.Swept) {
            skipNumbers(6);
            in.skip(1);
            in.bs();
            in.bs();
            in.skip(3);
            skipNumbers(3);
            in.skip(2);
            skipNumbers(2 * 16); // from the profile and the path to where they are swept
        }
        if (surface.type == surface.Extruded) {
            skipNumbers(3);
        } else if (surface.type == surface.Revolved) {
            skipNumbers(4);
            in.skip(2);
            skipNumbers(8);
        }
        // The limit keeps the copy within the data if the skipping has already run past its end.
        out.raw(bytes, std::min(in.position(), in.end()));
        // The path of a sweep has a place of its own.
        for (int places = surface.type == surface.Swept ? 2 : 1; places > 0; --places) {
            OdGeMatrix3d place;
            for (int i = 0; i < 16; ++i)
                place[i / 4][i % 4] = in.bd();
            // The old placement applies first and the new movement after it, so the order of the
            // factors matters.
            place = matrix * place;
            for (int i = 0; i < 16; ++i)
                out.bd(place[i / 4][i % 4]);
        }
    } catch (const Damage&) {
        return;
    }
    if (in.overrun())
        return;
    // The new numbers may differ in length from the old ones, so the rest can't be copied as whole
    // bytes. 70 bits go over as 32, 32 and 6, and a count of zero ends the loop.
    while (const auto count = unsigned(std::min<size_t>(in.left(), 32)))
        out.bits(in.bits(count), count);
    streams.bitCount = out.position();
    streams.bits = toByteArray(out.bytes());
}

void noteBodyLosses(FieldWriter& io, const ModelerData& d) {
    if (!d.body.isEmpty() && !holdsBody(io.version(), d))
        io.note(OdDbNotices::Lost, d.binaryBody ? "body of a solid (needs DWG 2004 or later)"
                                                : "body of a solid (needs DWG 2010 or earlier)");
    else if (d.binaryBody && io.until(vR2010) && endOfBinary(d.body) < d.body.size())
        io.note(OdDbNotices::Converted, "solid to one without what its program put behind the body");
    // exchange has no field for the placement, so it is lost even where the body itself fits.
    if (!d.placement.empty())
        io.note(OdDbNotices::Lost, "new position of a solid");
}

} // namespace dwg
