/*
 * Gives the DWG tests their way from a drawing to bytes and back, a drawing full of unusual
 * content, and means to compare results. write saves to memory and keeps the writer's notices,
 * while read and recover load bytes into a new database, strictly or with repair. addManyKinds
 * fills `db` from the helpers above it, holding back values that the chosen version cannot store,
 * so that a round trip can be expected to change nothing. The free functions at the end turn
 * dumps, notices and the model space list into forms that are easy to compare.
 */
#include "tests/dwg/dwg_fixture.h"

#include "kit/db/audit.h"
#include "kit/db/xdata.h"

#include <random>

using namespace OdDb;

// The bytes are copied because the span looks into the stream, which ends with this call. Each
// call replaces `written`, so its notices must be checked before the next one.
dwg::Bytes DwgTest::write(const OdDbDatabase& drawing, DwgVersion version, SaveType type) {
    const OdStreamBufPtr stream = odMemoryStream();
    OdDbWriteOptions options;
    options.version = version;
    options.type = type;
    written = drawing.writeCopy(stream.get(), options);
    const dwg::ByteSpan bytes = stream->contents();
    return {bytes.begin(), bytes.end()};
}

OdDbDatabasePtr DwgTest::read(dwg::ByteSpan file) {
    OdDbDatabasePtr drawing = services.createDatabase(false);
    drawing->readFile(odMemoryStream(file).get());
    return drawing;
}

// Differs from read only in passing an audit info, which makes readFile repair instead of refuse.
// The audit's own result is dropped; tests look at the drawing's notices instead.
OdDbDatabasePtr DwgTest::recover(dwg::ByteSpan file) {
    OdDbDatabasePtr drawing = services.createDatabase(false);
    OdDbAuditInfo audit;
    drawing->readFile(odMemoryStream(file).get(), &audit);
    return drawing;
}

namespace {

// Has length 1, as 0.36 + 0.64 = 1, so normalizing it should not alter it.
const OdGeVector3d kSlanted(0, 0.6, 0.8);

/// Makes a record and lets `fill` set it.
template <class Data, class Fill> Data made(Fill fill) {
    Data data;
    fill(data);
    return data;
}

/// LibreDWG refuses a file of 2007 that is much smaller than its contents, so large data must not be all alike.
QByteArray noise(int size) {
    // Keeps its default seed, so the tests do not vary from run to run. Each step adds eight equal
    // bytes and up to ten digits, so the result may exceed `size` by up to 17 bytes.
    std::minstd_rand random;
    QByteArray bytes;
    while (bytes.size() < size)
        bytes += QByteArray(8, char(random())) + QByteArray::number(uint(random()));
    return bytes;
}

// The layer and linetype are added first because the line stores their ids. Settings that depend
// on the version fall back to a value that an older format can hold.
OdDbObjectId addMarkedLine(OdDbDatabase& db, DwgVersion version) {
    LineData line;
    // These numbers expose lossy storage: -0.0 equals 0 but differs in its sign bit, 1e-300
    // vanishes if small values are rounded to zero, and the 0.001 added to 4.5e6 is lost in a
    // float, whose steps there are 0.5.
    line.start = {4.5e6, -0.0, 1};
    line.end = {4.5e6 + 0.001, 1e-300, 1};
    line.thickness = 2;
    line.normal = kSlanted;
    line.layer = db.addSymbol(made<LayerData>([&](auto& layer) {
        layer.name = version >= vR2007 ? "墙体" : "Wände"; // ezdxf takes no escapes in a name
        layer.frozen = layer.locked = true;
        if (version >= vR2000) {
            layer.plottable = false;
            layer.lineWeight = OdLineWeight(211);
        }
        layer.linetype = db.header().linetypeContinuous;
    }));
    line.linetype = db.addSymbol(made<LinetypeData>([&](auto& linetype) {
        linetype.name = "Gas";
        linetype.dashes = {{0.5},
                           {-0.2, LinetypeData::HasText, 0, "GAS", db.header().vars.textstyle},
                           {-0.2, LinetypeData::HasText, 0, "ä", db.header().vars.textstyle, {1, 2}, 3, 0.5}};
    }));
    line.color = version >= vR2004 ? OdCmEntityColor(1, 2, 3) : OdCmEntityColor::fromIndex(200);
    line.transparency = version >= vR2004 ? OdCmTransparency::fromAlpha(77) : OdCmTransparency();
    line.lineWeight = version >= vR2000 ? OdLineWeight(35) : kLnWtByLayer;
    line.invisible = true;
    // The braces under 1002 must pair up. The byte string needs its explicit length of 3, since it
    // begins with a zero that would otherwise end it. -70000 does not fit in 16 bits and so needs
    // 1071, where 1070 is enough for -5.
    setXData(line, registerApplication(db, "SURVEY"),
             {{1000, "точка"},
              {1002, "{"},
              {1003, line.layer},
              {1004, QByteArray("\0\1\2", 3)},
              {1005, db.getModelSpaceId()},
              {1010, OdGePoint3d(1, 2, 3)},
              {1040, 0.1},
              {1070, int64_t(-5)},
              {1071, int64_t(-70000)},
              {1002, "}"}});
    return db.appendEntity(db.getModelSpaceId(), std::move(line));
}

// `entity` must be a line, because the multiline style below takes its linetype from LineData.
// Addressing any other kind here would break that lookup.
void addObjects(OdDbDatabase& db, OdDbObjectId entity, DwgVersion version) {
    db.addToDictionary(ensureExtension(entity), "NOTE", made<XrecordData>([&](auto& record) {
                           record.items = {{1, "text"},
                                           {10, OdGePoint3d(1, 2, 3)},
                                           {40, 2.5},
                                           {70, int64_t(-1)},
                                           {160, int64_t(1) << 40},
                                           {290, int64_t(1)},
                                           {310, QByteArray(200, 'x')},
                                           {320, int64_t(0xABC)},
                                           {340, entity}};
                       }));
    db.addToDictionary(db.namedObject("ACAD_GROUP"), "Pair",
                       made<GroupData>([&](auto& group) { group.members = {entity}; }));
    db.addToDictionary(
        db.namedObject("ACAD_MLINESTYLE"), "Wall", made<MlineStyleData>([&](auto& style) {
            style.flags = style.Fill | style.StartRound | style.EndInnerArcs;
            style.elements = {{1, {}, entity.data<LineData>()->linetype}, {-1, {}, db.header().linetypeByBlock}};
        }));
    db.addSymbol(made<UcsData>([](auto& ucs) {
        ucs.name = "Roof";
        ucs.ucs.origin = {1, 2, 3};
    }));
    db.addSymbol(made<ViewData>([&](auto& view) {
        view.name = "Hall";
        view.hasUcs = version >= vR2000;
        // Without a coordinate system of its own the view keeps elevation 0, as older versions
        // would have nowhere to put the 7.
        view.ucs.elevation = view.hasUcs ? 7 : 0;
    }));
    db.addToDictionary(db.getPlotSettingsDictionaryId(), "A1",
                       made<PlotSettingsData>([](auto& setup) { setup.viewName = "Hall"; }));
}

// The first loop is a polyline and the second is made of separate edges, one for each of four
// kinds; the first edge keeps its default type.
HatchData hatchOfAllEdges() {
    HatchData hatch;
    hatch.patternName = "BRICK";
    hatch.patternLines = {{0.5, {1, 2}, {0, 3}, {1, -1}}};
    hatch.loops.resize(2);
    hatch.loops[0].flags = HatchLoopData::Polyline;
    hatch.loops[0].points = {{0, 0}, {4, 0}, {4, 4}};
    // There is one bulge for each point, and it shapes the segment that starts there. The 0.5
    // bends the side from (4, 0) to (4, 4), of length 4, into an arc that rises 0.5 * 4 / 2 = 1
    // from its chord.
    hatch.loops[0].bulges = {0, 0.5, 0};
    // The assignment yields the loop's own vector, so `edges` refers to it and the lines below
    // fill the hatch itself, not a copy.
    std::vector<HatchEdgeData>& edges = hatch.loops[1].edges = std::vector<HatchEdgeData>(4);
    edges[0].end = {1, 1};
    edges[1].type = HatchEdgeData::CircularArc;
    edges[1].radius = 2;
    edges[1].counterClockwise = false;
    edges[2].type = HatchEdgeData::EllipticArc;
    edges[2].majorAxis = {2, 0};
    edges[3].type = HatchEdgeData::Spline;
    // The counts must agree: with degree 1 and two control points the curve needs 2 + 1 + 1 = 4
    // knots, and one weight for each point.
    edges[3].nurbs.ensure() = {1, true, false, {0, 0, 1, 1}, {{0, 0}, {1, 2}}, {1, 2}};
    return hatch;
}

MLeaderData leaderWithBlock(OdDbObjectId block) {
    MLeaderData leader;
    leader.context.block.ensure().block = block;
    leader.context.block.ensure().rotation = 1;
    // Refers to the line inside `leader`; adding another root or line later could leave this
    // reference dangling.
    MLeaderLineData& line = leader.context.roots.emplace_back().lines.emplace_back();
    line.points = {{1, 1, 0}, {2, 3, 0}};
    line.breaks = {{1, {1, 1, 0}, {2, 2, 0}}};
    leader.look.lineWeight = kLnWtByLwDefault;
    return leader;
}

} // namespace

void DwgTest::addManyKinds(DwgVersion version) {
    addObjects(*db, addMarkedLine(*db, version), version);
    const OdDbObjectId block = addSymbol("Door", made<BlockRecordData>([](auto& d) { d.units = 4; }));
    add(made<CircleData>([](auto& d) { d.radius = 3; }), block);
    // Covers all factors 1, all equal but negative, all different, and only x and y equal. The
    // last one catches code that takes equal x and y for a uniform scale.
    for (OdGeScale3d scale : {OdGeScale3d(1), OdGeScale3d(-2), OdGeScale3d(1, 2, 3), OdGeScale3d(3, 3, 1)})
        add(made<BlockReferenceData>([&](auto& d) { std::tie(d.block, d.scale) = std::tie(block, scale); }));
    add(made<MInsertBlockData>(
        [&](auto& d) { std::tie(d.block, d.rows, d.columnSpacing) = std::tuple(block, 300, 2.5); }));
    add(made<PolylineData>([](auto& d) {
        // The second point lies 1e-7 from the first and the third is 1e9 away, so both tiny and
        // huge steps between neighbours must survive. Bulges and widths have one entry for each
        // point.
        d.points = {{1, 2}, {1.0000001, 2}, {-7, 1e9}};
        d.bulges = {0, 1, -0.5};
        d.widths = {{1, 2}, {0, 0}, {3, 3}};
        d.closed = true;
        d.elevation = 5;
    }));
    add(made<TextData>([](auto& d) {
        // The character U+1F3E0 takes two units in UTF-16, so splitting or counting by units shows
        // up here.
        d.text = "Ø 50 \U0001F3E0 平面";
        d.elevation = d.rotation = 0.25;
        d.horizontalMode = d.Fit;
    }));
    add(made<MTextData>([&](auto& d) {
        d.text = OdString(5000, 'm');
        d.height = 12;
        if (version >= vR2018)
            d.columns.ensure() = {2, 2, 10, 1, false, true, {5, 6}};
    }));
    add(made<RadialLargeDimensionData>(
        [](auto& d) { std::tie(d.jogPoint.x, d.jogAngle, d.textMoved) = std::tuple(4, 1, true); }));
    add(made<FaceData>([](auto& d) { std::tie(d.corners[1].z, d.invisibleEdges) = std::tuple(4, 5); }));
    add(made<TraceData>([](auto& d) { d.corners[3] = {1, 2}; }));
    add(made<UnderlayData>([](auto& d) { d.type = UnderlayType::Dgn; }));
    // 70000 bytes are more than a 16-bit length can express.
    add(made<Ole2FrameData>([](auto& d) { d.contents = QByteArray(70000, 'o'); }));
    add(made<Solid3dData>([&](auto& d) {
        d.binaryBody = version >= vR2004;
        // The binary body closes with the words "End of ASM data", each after a byte giving its
        // length: 3, 2, 3 and 4. Older versions get a text body instead.
        d.body = d.binaryBody ? "ACIS BinaryFile" + noise(300000) + "\16\3End\16\2of\16\3ASM\15\4data"
                              : "400 0 1 0\n" + QByteArray(9000, 'b');
        d.wires = {{1, 2, 3, {{1, 2, 3}, {4, 5, 6}}}};
    }));
    add(hatchOfAllEdges());
    add(leaderWithBlock(block));
    // A failed assertion leaves only this function, so the calling test would go on with a drawing
    // that lacks what follows.
    ASSERT_EQ(db->erase(add(line({0, 0, 0}, {1, 1, 0}))), eOk); // leaves a gap in the chain of old files
    // Added after the erased line, so that the gap lies between living entities and not at the
    // end.
    add(made<PointData>([](auto& d) { d.position = {1, 2, 3}; }));
    if (version >= vR2004)
        db->editHeader()->summary = {"Plan", "", "李", "", "", "", "3", {{"Site", "North"}}};
}

// Lines are matched by position, and a line that starts without a space names the object for the
// indented ones below it. Past the end of the shorter dump value() gives an empty line, so missing
// lines show up as differences too. For "LINE\n a 1" against "LINE\n a 2" the result names LINE,
// then " a 1" and " a 2".
std::string difference(const QByteArray& expected, const QByteArray& found) {
    const QList<QByteArray> a = expected.split('\n'), b = found.split('\n');
    QByteArray object;
    for (int i = 0; i < std::max(a.size(), b.size()); ++i) {
        if (a.value(i) != b.value(i))
            return (object + ": expected " + a.value(i) + ", found " + b.value(i)).toStdString();
        if (!a.value(i).startsWith(' '))
            object = a.value(i);
    }
    return {};
}

// Keeps the order of the notices and puts the count before the text; without a notice of that type
// the result is empty.
std::string listed(const OdDbNotices& notices, OdDbNotices::Type type) {
    std::string lines;
    for (const OdDbNotices::Notice& notice : notices.all())
        if (notice.type == type)
            lines += std::to_string(notice.count) + ' ' + notice.text.toStdString() + '\n';
    return lines;
}

// Works on a copy of the block's list, so dropping the invalid ids leaves the drawing alone.
// Positions in the result can therefore differ from those in the block once an entity is gone.
OdDbObjectIdArray modelEntities(const OdDbDatabase& drawing) {
    OdDbObjectIdArray ids = drawing.getModelSpaceId().data<BlockRecordData>()->entities;
    ids.erase(std::remove_if(ids.begin(), ids.end(), [](OdDbObjectId id) { return !id.isValid(); }), ids.end());
    return ids;
}
