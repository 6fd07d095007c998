// A drawing with every kind of entity, written by ezdxf, read by us, and written again in every version.

#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/stored_fields.h"
#include "kit/db/xdata.h"
#include "tests/dxf/dxf_fixture.h"
#include "tests/support/near.h"

#include <QTemporaryDir>

using namespace OdDb;

namespace {

// The folder is deleted when this returns, so the drawing has to be loaded by then and can't go
// back to its file.
OdDbDatabasePtr everyKind() {
    const QTemporaryDir folder;
    runPython("every_kind.py", {folder.filePath("kinds.dxf")});
    return services().readFile(folder.filePath("kinds.dxf"));
}

// at() throws if the model has no such entity, which fails the test instead of reading past the
// end. The reference points into the drawing, so the drawing must outlive it.
template <class Data> const Data& first(const OdDbDatabase& drawing) {
    return *inModel<Data>(drawing).at(0);
}

// The numbers here and in the three functions below are those that every_kind.py gives its
// entities, so a change there needs one here. They are compared exactly where no conversion can
// disturb the last digits.
void expectCurves(const OdDbDatabase& d) {
    const auto& line = first<LineData>(d);
    EXPECT_EQ(std::tuple(line.end, line.thickness, line.linetypeScale, int(line.lineWeight)),
              std::tuple(OdGePoint3d(4, 5, 6), 7, 2, 50));
    EXPECT_EQ(line.color.rgb(), 0x102030u);
    EXPECT_EQ(symbolName(line.linetype), "CENTER");
    const LayerData& layer = *line.layer.data<LayerData>();
    EXPECT_EQ(std::tuple(layer.name, layer.locked, layer.color.colorIndex(), int(layer.lineWeight)),
              std::tuple("墙", true, 3, 35));
    EXPECT_EQ(first<CircleData>(d).normal.z, -1);
    // Arcs have their angles in degrees in DXF and in radians in the record: 120 degrees become
    // two thirds of pi, with room for rounding.
    EXPECT_DOUBLE_EQ(first<ArcData>(d).endAngle, 2 * OdPI / 3);
    EXPECT_EQ(first<EllipseData>(d).majorAxis, OdGeVector3d(3, 4, 0));
    EXPECT_EQ(first<EllipseData>(d).endParameter, 2);
    EXPECT_EQ(first<RayData>(d).direction.y, 1);
    EXPECT_EQ(first<XlineData>(d).basePoint.x, 3);
    const auto& light = first<PolylineData>(d);
    EXPECT_EQ(std::tuple(light.closed, light.elevation, light.bulgeAt(1), light.widthsAt(0).end),
              std::tuple(true, 3, 0.5, 2));
    EXPECT_EQ(first<Polyline2dData>(d).vertices.at(0).data<Vertex2dData>()->bulge, 1);
    EXPECT_EQ(pointsOf(first<Polyline3dData>(d)).at(1), OdGePoint3d(1, 2, 3));
    EXPECT_EQ(first<SplineData>(d).weights, (std::vector{1.0, 2.0, 3.0, 1.0}));
    EXPECT_EQ(first<HelixData>(d).turns, 4);
    EXPECT_EQ(first<MlineData>(d).vertices.at(2).elements.size(), 2u);
}

void expectShapes(const OdDbDatabase& d) {
    EXPECT_EQ(first<PointData>(d).position, OdGePoint3d(7, 8, 9));
    EXPECT_EQ(first<PolygonMeshData>(d).nCount, 3);
    EXPECT_EQ(first<PolyFaceMeshData>(d).vertices.at(3).data<FaceRecordData>()->corners[2], 3);
    EXPECT_EQ(first<SolidData>(d).corners[3], OdGePoint2d(2, 3));
    EXPECT_EQ(first<TraceData>(d).corners[2], OdGePoint2d(0, 1));
    EXPECT_EQ(first<FaceData>(d).corners[3], OdGePoint3d(1, 1, 2));
    EXPECT_EQ(first<ShapeData>(d).size, 3);
    EXPECT_EQ(first<SubDMeshData>(d).faces.size(), 30u);
    const auto& pattern = first<HatchData>(d);
    EXPECT_EQ(pattern.loops.at(0).bulges.at(1), 0.25);
    EXPECT_DOUBLE_EQ(pattern.patternLines.at(0).angle, OdPI / 4);
    // The second loop is made of single edges, one of each kind: a line, an arc, an ellipse and a
    // spline. Each kind is checked by a field of its own.
    const std::vector<HatchEdgeData>& edges = pattern.loops.at(1).edges;
    EXPECT_EQ(std::tuple(edges.at(0).end.x, edges.at(1).radius, edges.at(2).axisRatio, edges.at(3).nurbs->knots.size()),
              std::tuple(2, 1, 0.5, 8u));
    EXPECT_EQ(inModel<HatchData>(d).at(1)->gradient->stops.at(1).color.rgb(), 0x040506u);
    const auto& image = first<RasterImageData>(d);
    EXPECT_EQ(image.definition.data<ImageDefinitionData>()->path, "plan.png");
    EXPECT_EQ(image.clipPoints.size(), 3u);
    EXPECT_EQ(first<WipeoutData>(d).u.x, 4);
    EXPECT_EQ(first<UnderlayData>(d).definition.data<UnderlayDefinitionData>()->item, "2");
}

void expectAnnotations(const OdDbDatabase& d) {
    const auto& text = first<TextData>(d);
    EXPECT_EQ(
        std::tuple(text.text, text.alignment, text.horizontalMode, text.verticalMode, text.widthFactor, text.rotation),
        std::tuple("平面 %%d", OdGePoint2d(3, 4), TextData::Right, TextData::Top, 0.8, OdPI2));
    // DXF splits the text of an MTEXT into pieces of 250 characters, so 300 characters need two
    // pieces that must be joined again. The character also takes three bytes in UTF-8, which shows
    // up a split within a character.
    EXPECT_EQ(first<MTextData>(d).text, QString("图").repeated(300));
    EXPECT_EQ(first<MTextData>(d).background->color.colorIndex(), 2);
    const auto& door = first<BlockReferenceData>(d);
    EXPECT_EQ(std::tuple(door.scale.x, door.rotation, door.attributes.at(0).data<AttributeData>()->text),
              std::tuple(-2, OdPI, "17"));
    EXPECT_EQ(door.block.data<BlockRecordData>()->entities.at(0).data<AttributeDefinitionData>()->prompt, "Number?");
    EXPECT_EQ(std::tuple(first<MInsertBlockData>(d).columns, first<MInsertBlockData>(d).rowSpacing), std::tuple(3, 4));
    EXPECT_EQ(first<RotatedDimensionData>(d).extension2, OdGePoint3d(4, 1, 0));
    EXPECT_EQ(first<RotatedDimensionData>(d).rotation, OdPI2);
    EXPECT_EQ(first<Angular2LineDimensionData>(d).line2End, OdGePoint3d(0, 5, 0));
    EXPECT_EQ(first<Angular3PointDimensionData>(d).extension2, OdGePoint3d(0, 6, 0));
    EXPECT_EQ(first<ArcDimensionData>(d).extension1, OdGePoint3d(2, 0, 0));
    EXPECT_EQ(first<RadialDimensionData>(d).chordPoint, OdGePoint3d(3, 1, 0));
    // The dimension stores two opposite points of the circle and no diameter, so the 4 comes from
    // their distance.
    EXPECT_EQ(first<DiametricDimensionData>(d).chordPoint.distanceTo(first<DiametricDimensionData>(d).farChordPoint),
              4);
    EXPECT_TRUE(first<OrdinateDimensionData>(d).measuresX);
    EXPECT_EQ(first<LeaderData>(d).points.at(2), OdGePoint3d(4, 2, 0));
    EXPECT_EQ(first<ToleranceData>(d).text, "0.1%%vA");
    const MLeaderContextData& leader = first<MLeaderData>(d).context;
    EXPECT_EQ(leader.text->text, "note");
    EXPECT_EQ(leader.roots.at(0).lines.at(0).points.at(0), OdGePoint3d(-9, -8, 0));
}

void expectViewport(const OdDbDatabase& d) {
    // Paper space can hold more than one viewport; the one that the script made is the last, so
    // nothing may be added after it.
    const ViewportData& viewport = *d.getPaperSpaceId().data<BlockRecordData>()->entities.back().data<ViewportData>();
    EXPECT_EQ(std::tuple(viewport.width, viewport.camera.center, viewport.camera.height, viewport.off),
              std::tuple(8, OdGePoint2d(20, 30), 40, false));
    EXPECT_EQ(symbolName(viewport.frozenLayers.at(0)), "墙");
}

// Flat entities store points in the plane of their normal, with the height above it kept apart.
// The height becomes z first, and then the whole point is turned into world coordinates.
OdGePoint3d inWorld(const OdGePoint2d& point, double elevation, const OdGeVector3d& normal) {
    return planePointToWorld(OdGePoint3d(point, elevation), normal);
}

/// What is worked out from the records.
void expectDerivedValues(const OdDbDatabase& d) {
    const auto& circle = first<CircleData>(d);
    // A normal of -z turns the x axis of the plane round and leaves y as it is, so a stored centre
    // of (1, 2, 3) lies at (-1, 2, -3) in the world.
    EXPECT_TRUE(isNear(planePointToWorld(circle.center, circle.normal), {-1, 2, -3}));
    const OdGeEllipArc3d ellipse = ellipseOf(first<EllipseData>(d));
    // At a parameter of pi/2 the point is the centre plus the minor axis. The major axis (3, 4)
    // turned left is (-4, 3), and the ratio of 0.5 makes it (-2, 1.5), added to the centre (1, 2).
    EXPECT_TRUE(isNear(ellipse.evalPoint(OdPI2), {1 - 2, 2 + 1.5, 0}));
    // The parameter of an ellipse isn't the angle seen from its centre. The start parameter is 1,
    // whose angle is atan(0.5 * tan(1)), about 0.66, because the ratio flattens the y part.
    EXPECT_NEAR(ellipse.angleAtParam(ellipse.startAng()), std::atan(0.5 * std::tan(1)), 1e-9);
    EXPECT_NEAR(ellipse.endAng(), 2, 1e-9);
    const auto& light = first<PolylineData>(d);
    EXPECT_TRUE(isNear(inWorld(light.points.at(2), light.elevation, light.normal), {5, 5, 3}));
    EXPECT_EQ(std::tuple(light.points.size(), light.widthsAt(0).start), std::tuple(3u, 1));
    EXPECT_TRUE(OdSmartPtr<OdDbCurve>(OdDbObject::fromRecord(detachedCopy(light)))->isPlanar());
    const auto& heavy = first<Polyline2dData>(d);
    EXPECT_EQ(heavy.flags & (heavy.SplineFit | heavy.CurveFit), 0);
    const auto& vertex = *heavy.vertices.at(0).data<Vertex2dData>();
    EXPECT_EQ(vertex.flags & (vertex.SplineControl | vertex.SplineFit | vertex.CurveFit), 0);
    // Each edge has a bit, and the shift binds tighter than the mask, so this reads the bit of the
    // second edge alone.
    EXPECT_EQ(first<FaceData>(d).invisibleEdges >> 1 & 1, 0);
    EXPECT_TRUE(first<HatchData>(d).loops.at(0).flags & HatchLoopData::Polyline);
    const auto& image = first<RasterImageData>(d);
    // The vector u spans a single pixel, so its length times the pixels in a row gives the width
    // of the image in the drawing.
    EXPECT_NEAR(image.u.length() * image.size.x, 64, 1e-9);
    EXPECT_TRUE(isNear(outlineOf(image).at(1), {1.95, 33.95, 0})); // pixels count from the top, and from their centres

    const auto& text = first<TextData>(d);
    EXPECT_TRUE(isNear(inWorld(text.alignment, text.elevation, text.normal), {3, 4, 0}));
    const auto& paragraph = first<MTextData>(d);
    EXPECT_EQ(std::tuple(paragraph.attachment, paragraph.columns->type, paragraph.width), std::tuple(1, 0, 40));
    const auto& door = first<BlockReferenceData>(d);
    // In x, 2 times the scale of -2 is -4, and the half turn makes it 4 again. Turning before
    // scaling or dropping the sign would show here.
    EXPECT_TRUE(isNear(blockTransformOf(door) * OdGePoint3d(2, 2, 0), {4, 2, 0}));
    EXPECT_EQ(door.attributes.at(0).data<AttributeData>()->tag, "NO");
    EXPECT_EQ(blockFlags(*door.block.data<BlockRecordData>()), 2) << "has attribute definitions";
    EXPECT_EQ(d.blockReferences(door.block).size(), 2u);
    EXPECT_EQ(labelTextOf(first<MLeaderData>(d)), "note");
    const auto layout = d.findLayout("Layout1").open<OdDbLayout>();
    const auto& viewport = *layout->viewportIds().back().data<ViewportData>();
    // The scale of a viewport is its height on paper over the height of its view: with a view 40
    // high, 0.1 means 4 on paper.
    EXPECT_EQ(viewport.height / viewport.camera.height, 0.1);
}

} // namespace

// The drawing as first read is checked by the same functions as its copies in text, binary DXF and
// DWG. If the first round fails too, the reader or the script is to blame; if only a later one
// fails, look at the writer of that format or at its reader.
TEST(DxfEveryKind, HasTheValuesOfItsMakerInBothFormats) {
    const OdDbDatabasePtr drawing = everyKind();
    for (const OdDbDatabasePtr& read :
         {drawing, readBytes(written(*drawing, vR2004)), readBytes(written(*drawing, vR2018, kDxb)),
          readBytes(written(*drawing, vR2018, kDwg))}) {
        SCOPED_TRACE(testing::Message() << "type " << read->fileInfo().type << ", version "
                                        << read->originalFileVersion());
        expectCurves(*read);
        expectShapes(*read);
        expectAnnotations(*read);
        expectViewport(*read);
        expectDerivedValues(*read);
    }
}

TEST(DxfEveryKind, SurvivesEveryVersionAsTextAndBinary) {
    const OdDbDatabasePtr drawing = everyKind();
    // The newest version must keep the whole dump. The loop below can't ask this of older
    // versions, which have no place for some values.
    EXPECT_TRUE(haveSameDump(*drawing, *readBytes(written(*drawing, vR2018))));
    for (const DwgVersion version : kAllVersions) {
        SCOPED_TRACE(version);
        const OdDbDatabasePtr read = readBytes(written(*drawing, version));
        EXPECT_EQ(read->originalFileVersion(), version);
        EXPECT_EQ(read->fileInfo().notices.count(OdDbNotices::Repaired), 0u);
        // Text and binary must lose the same things in a given version, so they are compared with
        // each other and not with the source.
        EXPECT_TRUE(haveSameDump(*read, *readBytes(written(*drawing, version, kDxb))));
        if (version >= vR12)
            expectViewport(*read);
        // Before R13 some entities are replaced by others or left out, so their number may change.
        // From R13 on, each must still be there.
        if (version >= vR13) {
            EXPECT_EQ(inModel(*read).size(), inModel(*drawing).size());
        }
    }
}

TEST(DxfEveryKind, BecomesSimpleInR12AndNamesTheLosses) {
    OdDbNotices notices;
    const OdDbDatabasePtr read = readBytes(written(*everyKind(), vR12, kDxf, &notices));
    // Converted means that something simpler stands in for the entity or value; Lost means that
    // nothing does. The names are starts of the notices' texts, and "at least one" leaves room for
    // several entities of a kind.
    for (const char* name : {"LWPOLYLINE", "ELLIPSE", "SPLINE", "MTEXT", "MULTILEADER", "ARC_DIMENSION", "true colour"})
        EXPECT_GE(countOf(notices, OdDbNotices::Converted, name), 1u) << name;
    for (const char* name : {"RAY", "XLINE", "line weight"})
        EXPECT_GE(countOf(notices, OdDbNotices::Lost, name), 1u) << name;

    // Both the ellipse and the light polyline arrive as old polylines, in this order. A change to
    // the order of entities in the script would swap the two indices.
    const auto polylines = inModel<Polyline2dData>(*read);
    // This builds the drawing a second time. It is gone after this statement, which is fine since
    // the ellipse is a value of its own.
    const OdGeEllipArc3d ellipse = ellipseOf(first<EllipseData>(*everyKind()));
    for (const OdGePoint2d& point : lightPolylineOf(*polylines.at(0)).points)
        EXPECT_LT(ellipse.distanceTo(OdGePoint3d(point, 0)), 1e-6);
    // Read back as a light polyline, it has to give the same values that expectCurves() asks of
    // the source.
    const PolylineData light = lightPolylineOf(*polylines.at(1));
    EXPECT_EQ(std::tuple(light.closed, light.elevation, light.bulgeAt(1), light.widthsAt(0).end),
              std::tuple(true, 3, 0.5, 2));
}

TEST(DxfWriting, LeavesOutWhatIsHiddenWhereAVersionCantHideIt) {
    const OdDbDatabasePtr drawing =
        readBytes(section("BLOCKS", "0|BLOCK|2|DOOR|0|ENDBLK|") +
                  fileOf("0|LINE|0|LINE|60|1|0|DIMENSION|60|1|1|d13=30|0|INSERT|2|DOOR|66|1|0|ATTRIB|2|NO|1|7|60|1|"
                         "0|SEQEND|0|VIEWPORT|67|1|69|1|0|VIEWPORT|67|1|69|2|60|1|"));
    // R12 keeps the first line and the insert, 2 entities, and reports the other 2 as lost. R13
    // keeps all 4 and reports none. Only the first tuple needs its type spelled out, as the list
    // takes it from there.
    for (const auto& [version, entities, hidden] : {std::tuple(vR12, 2u, 2u), {vR13, 4u, 0u}}) {
        OdDbNotices notices;
        const OdDbDatabasePtr read = readBytes(written(*drawing, version, kDxf, &notices));
        EXPECT_EQ(inModel(*read).size(), entities);
        EXPECT_EQ(countOf(notices, OdDbNotices::Lost, "hidden entity"), hidden);
        const auto& door = *inModel<BlockReferenceData>(*read).at(0);
        // The attribute isn't dropped in R12, as its value would go with it. It gets the flag for
        // invisible attributes instead, while R13 can hide the entity and leaves the flag alone.
        EXPECT_EQ(door.attributes.at(0).data<AttributeData>()->flags & AttributeData::Invisible, hidden ? 1 : 0);
        EXPECT_EQ(viewportsOfBlock(read->getPaperSpaceId()).size(), 2u);
    }
}

TEST(DxfWriting, KeepsTheValuesOfHiddenBlocksInR12) {
    const OdDbDatabasePtr drawing =
        readBytes(section("BLOCKS", "0|BLOCK|2|DOOR|0|CIRCLE|40|1|0|ENDBLK|0|BLOCK|2|HIDDEN|0|ENDBLK|") +
                  fileOf("0|INSERT|2|DOOR|60|1|66|1|0|ATTRIB|2|NO|1|7|0|SEQEND|0|INSERT|2|DOOR|60|1|"));
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12));
    ASSERT_EQ(inModel(*read).size(), 1u);
    const auto& door = first<BlockReferenceData>(*read);
    // DOOR has a circle, so an empty block here proves that the insert which stays behind draws
    // nothing.
    EXPECT_TRUE(door.block.data<BlockRecordData>()->entities.empty());
    const auto& number = *door.attributes.at(0).data<AttributeData>();
    EXPECT_EQ(number.text, "7");
    EXPECT_TRUE(number.flags & AttributeData::Invisible);
}

TEST(DxfWriting, ShowsEachLineOfAnAttributeInR12AndKeepsItsText) {
    const OdDbDatabasePtr drawing = readBytes(section("BLOCKS", "0|BLOCK|2|ROOM|0|ENDBLK|") +
                                              fileOf("0|INSERT|2|ROOM|66|1|0|ATTRIB|2|NAME|1||40|2|0|SEQEND|"));
    const auto& room = first<BlockReferenceData>(*drawing);
    MTextData& lines = drawing->edit<AttributeData>(room.attributes.at(0))->multiline.ensure();
    // The code \P starts a new line in an MTEXT, so this is "Living" above "room".
    lines.text = "Living\\Proom";
    lines.textHeight = 2;
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12));
    std::vector<std::tuple<OdString, OdString, bool>> found;
    for (const OdDbObjectId id : first<BlockReferenceData>(*read).attributes) {
        const auto& attribute = *id.data<AttributeData>();
        found.emplace_back(attribute.tag, attribute.text, attribute.flags & AttributeData::Invisible);
    }
    // The attribute under its own tag carries the whole text with the line break turned into a
    // space, and is invisible so that it isn't drawn over the others. Each line then gets a
    // visible attribute with a numbered tag.
    EXPECT_EQ(found, (std::vector<std::tuple<OdString, OdString, bool>>{
                         {"NAME", "Living room", true}, {"NAME_001", "Living", false}, {"NAME_002", "room", false}}));
}

TEST(DxfWriting, StatesNoUnitThatTheDrawingLacksAndItsTrueExtents) {
    const char* const line = "0|LINE|10|1|20|2|11|30|21|40|";
    const struct {
        QByteArray variables;
        int units;
        // With neither variable set, the limits are 12 by 9 and the unit stays 0. A metric
        // $MEASUREMENT changes the limits to 420 by 297 but must not make up a unit. The last case
        // states its limits, and these win over any default.
        OdGePoint2d paper;
    } cases[] = {{"", 0, {12, 9}},
                 {"9|$MEASUREMENT|70|1|", 0, {420, 297}},
                 {"9|$INSUNITS|70|4|", 4, {420, 297}},
                 {"9|$INSUNITS|70|1|9|$LIMMAX|10|34|20|22|9|$PLIMMAX|10|34|20|22|", 1, {34, 22}}};
    for (const auto& [variables, units, paper] : cases) {
        const OdDbDatabasePtr drawing = readBytes(fileOf(line, "9|$ACADVER|1|AC1015|" + variables));
        for (const SaveType type : {kDxf, kDwg}) {
            const HeaderData header = readBytes(written(*drawing, vR2010, type))->header();
            EXPECT_EQ(header.vars.insunits, units) << variables.data();
            EXPECT_EQ(header.model.limmax, paper) << variables.data();
            EXPECT_EQ(header.paper.limmax, paper) << variables.data();
            // The file states no extents, so these are worked out from its line, which runs from
            // (1, 2) to (30, 40).
            EXPECT_EQ(header.model.extmin, OdGePoint3d(1, 2, 0));
            EXPECT_EQ(header.model.extmax, OdGePoint3d(30, 40, 0));
        }
    }
}

TEST(DxfWriting, FollowsCurvesWithFewArcsInR12) {
    const struct {
        const char* entity;
        size_t mostVertices;
    } cases[] = {
        {"0|ELLIPSE|10|5|20|5|11|100|21|0|40|0.3|41|0|42|6.283185307179586|", 24},
        {"0|ELLIPSE|10|5|20|5|11|100|21|10|40|0.01|41|1|42|4|230|-1|", 24},
        // A square, whose corners lie on a circle.
        {"0|SPLINE|70|8|71|1|40|0|40|0|40|1|40|2|40|3|40|4|40|4|10|0|20|0|10|9|20|0|10|9|20|9|10|0|20|9|10|0|20|0|", 4},
        {"0|SPLINE|70|8|71|3|40|0|40|0|40|0|40|0|40|1|40|2|40|2|40|2|40|2|" // it crosses itself
         "10|0|20|0|10|90|20|50|10|50|20|90|10|10|20|-30|10|50|20|0|",
         30},
    };
    const auto expectNear = [](const OdGeCurve3d& curve, const OdGeCurve3d& other) {
        // Tolerances follow the size of the curve. The first ellipse spans about 200 by 60, a
        // diagonal of 209, so its samples follow the curve to within 0.021 and may lie up to 0.042
        // away.
        const double size = other.extents().diagonal().length();
        OdGePoint3dArray points;
        curve.appendSamplePoints(1e-4 * size, points);
        for (const OdGePoint3d& point : points)
            EXPECT_LT(other.distanceTo(point), 2e-4 * size);
    };
    for (const auto& [entity, mostVertices] : cases) {
        SCOPED_TRACE(entity);
        const OdDbDatabasePtr drawing = readBytes(fileOf(entity)), read = readBytes(written(*drawing, vR12));
        const PolylineData polyline = lightPolylineOf(first<Polyline2dData>(*read));
        EXPECT_LE(polyline.points.size(), mostVertices);
        const auto before = curveOf(*inModel(*drawing).at(0)), after = curveOf(polyline);
        // Both directions are needed: the first finds parts of the original that the polyline
        // misses, the second finds parts of the polyline that stray from the original.
        expectNear(*before, *after);
        expectNear(*after, *before);
    }
}

TEST(DxfWriting, DrawsNoFrameInR12AroundAWipeoutThatShowsNone) {
    for (const char* mode : {"0", "1"}) {
        const OdDbDatabasePtr drawing =
            readBytes(section("OBJECTS", QByteArray("0|DICTIONARY|5|C|3|ACAD_WIPEOUT_VARS|350|D|0|WIPEOUTVARIABLES|5|D|"
                                                    "100|AcDbWipeoutVariables|70|") +
                                             mode + '|') +
                      fileOf("0|WIPEOUT|11|4|12|0|22|4|13|1|23|1|70|7|280|1|71|1|91|2|14|-0.5|24|-0.5|14|0.5|24|0.5|"));
        OdDbNotices notices;
        const OdDbDatabasePtr read = readBytes(written(*drawing, vR12, kDxf, &notices));
        // The last group of the variables tells whether wipeouts show a frame. With 1 the frame is
        // all that R12 can draw of a wipeout; with 0 nothing is left to write.
        EXPECT_EQ(inModel(*read).empty(), *mode == '0');
        // countOf() compares only the start of the text, so "WIPEOUT" also finds the notice about
        // WIPEOUTVARIABLES. That one comes in both rounds, and the wipeout itself adds to it when
        // it has no frame.
        EXPECT_EQ(countOf(notices, OdDbNotices::Lost, "WIPEOUT"), *mode == '1' ? 1 : 2); // with the variables
    }
}

TEST(DxfWriting, PutsWhatLiesOnTopLastInR12) {
    const OdDbDatabasePtr drawing = readBytes(fileOf("0|LINE|5|A1|11|1|0|LINE|5|A2|11|2|0|LINE|5|A3|11|3|"));
    SortentsTableData table;
    // Each entry pairs an entity with the handle by which it is sorted. A1 and A3 trade places,
    // and A2 has no entry and so sorts by its own handle, which gives A3, A2, A1.
    table.entries = {{drawing->getOdDbObjectId(0xA1), 0xA3}, {drawing->getOdDbObjectId(0xA3), 0xA1}};
    drawing->addToDictionary(ensureExtension(drawing->getModelSpaceId()), "ACAD_SORTENTS", std::move(table));
    OdDbNotices notices;
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12, kDxf, &notices));
    std::vector<double> ends;
    for (const LineData* line : inModel<LineData>(*read))
        ends.push_back(line->end.x);
    EXPECT_EQ(ends, (std::vector{3.0, 2.0, 1.0}));
    // The order of the entities now says what the table said, so the missing table doesn't count
    // as a loss.
    EXPECT_EQ(countOf(notices, OdDbNotices::Lost, "SORTENTSTABLE"), 0u);
}

TEST(DxfWriting, KeepsTheLengthOfDashesInR12) {
    const OdDbDatabasePtr drawing = readBytes(
        section("TABLES",
                "0|TABLE|2|LTYPE|0|LTYPE|2|HIDDEN|73|2|40|3|49|2|49|-1|0|ENDTAB|0|TABLE|2|LAYER|0|LAYER|2|PIPES|"
                "6|HIDDEN|0|ENDTAB|") +
        fileOf("0|LINE|8|PIPES|11|9|48|5|0|LINE|6|HIDDEN|48|5|11|9|0|LINE|8|PIPES|11|9|0|LINE|48|5|11|9|"
               "0|ELLIPSE|8|PIPES|48|0.5|11|9|40|0.5|42|6.28|"));
    OdDbNotices notices;
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12, kDxf, &notices));
    std::vector<double> dashes;
    for (const EntityData* entity : inModel(*read)) {
        const auto* own = entity->linetype.data<LinetypeData>();
        // An entity without a line type of its own, or with ByLayer, shows that of its layer. The
        // test looks at what is shown, so the writer is free to choose the names of its line
        // types.
        const auto* shown =
            own && !own->name.iEquals("ByLayer") ? own : entity->layer.data<LayerData>()->linetype.data<LinetypeData>();
        dashes.push_back(shown->dashes.empty() ? 0 : shown->dashes[0].length);
    }
    // The dash of HIDDEN is 2 long. A scale of 5 makes it 10, whether the line type comes from the
    // layer or the entity; without a scale it stays 2. The fourth line is continuous, so no scale
    // matters, and 0.5 gives the ellipse 1.
    EXPECT_EQ(dashes, (std::vector<double>{10, 10, 2, 0, 1}));
    EXPECT_EQ(countOf(notices, OdDbNotices::Lost, "line type scale"), 0u);
}

TEST(DxfWriting, DrawsTheDotsOfAPatternInR12AsDotsWhateverPointsLookLike) {
    const OdDbDatabasePtr drawing = readBytes(
        fileOf("0|HATCH|2|DOTS|70|0|91|1|92|2|72|0|73|1|93|4|10|0|20|0|10|4|20|0|10|4|20|4|10|0|20|4|75|0|76|1|"
               "78|1|53|0|43|0.5|44|0.5|45|0|46|1|79|2|49|0|49|-1|",
               "9|$PDMODE|70|34|"));
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12));
    // A dash of length 0 and a gap of 1 put a dot at each unit along rows that are 1 apart. From
    // the base at (0.5, 0.5), a square of 4 by 4 holds 4 rows of 4.
    EXPECT_EQ(inModel(*read).size(), 16u);
    for (const LineData* dot : inModel<LineData>(*read))
        EXPECT_EQ(dot->start, dot->end);
    // $PDMODE sets how all points of a drawing look, so points would turn the dots into its
    // symbol. Lines without length stay dots.
    EXPECT_EQ(inModel<PointData>(*read).size(), 0u);
}

TEST(DxfWriting, LeavesOutAPatternThatIsTooDenseToBeShown) {
    const QByteArray square =
        "92|2|72|0|73|1|93|4|10|0|20|0|10|4|20|0|10|4|20|4|10|0|20|4|75|0|76|1|78|1|53|0|43|0|44|0|";
    // The square is 4 high, so a step of 0.01 gives about 400 lines and one of 0.00001 about
    // 400,000.
    for (const auto& [step, isShown] : {std::pair("0.01", true), {"0.00001", false}}) {
        const OdDbDatabasePtr drawing =
            readBytes(fileOf("0|HATCH|2|LINE|70|0|91|1|" + square + "45|0|46|" + step + "|79|0|"));
        OdDbNotices notices;
        EXPECT_EQ(inModel(*readBytes(written(*drawing, vR12, kDxf, &notices))).empty(), !isShown);
        // As a number, !isShown is 1 for the dense pattern and 0 for the other, which is just the
        // count of notices expected.
        EXPECT_EQ(countOf(notices, OdDbNotices::Lost, "HATCH"), !isShown);
    }
}

TEST(DxfWriting, FillsASolidHatchWithQuadranglesInR12) {
    const OdDbDatabasePtr drawing =
        readBytes(fileOf("0|HATCH|70|1|91|2|92|2|10|0|20|0|10|10|20|0|10|10|20|10|10|0|20|10|"
                         "92|2|10|2|20|2|10|6|20|2|10|4|20|6|75|0|"));
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12));
    double area = 0;
    for (const SolidData* solid : inModel<SolidData>(*read))
        area +=
            std::abs((solid->corners[3] - solid->corners[0]).crossProduct(solid->corners[2] - solid->corners[1])) / 2;
    // The triangle inside is 4 wide and 4 high, so its area of 8 is a hole in the square of 100.
    EXPECT_DOUBLE_EQ(area, 100 - 8);
}

// Some millions of quadrangles lie between the chords of this star.
TEST(DxfWriting, GivesAFilledScrawlItsOutlineInR12) {
    // Must be odd. Each step is then a little less than half a turn and comes to all corners once
    // before it closes: 5 corners would give steps of 144 degrees, the five-pointed star.
    constexpr int kCorners = 3001;
    QByteArray corners;
    for (int i = 0; i < kCorners; ++i) {
        const double angle = OdPI * (kCorners - 1) / kCorners * i;
        // Fifteen digits, because the default of six would move the corners.
        corners += "10|" + QByteArray::number(std::cos(angle), 'g', 15) + "|20|" +
                   QByteArray::number(std::sin(angle), 'g', 15) + '|';
    }
    const OdDbDatabasePtr drawing = readBytes(
        fileOf("0|HATCH|70|1|91|1|92|2|93|" + QByteArray::number(kCorners) + '|' + corners + "75|0|0|POINT|"));
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR12));
    EXPECT_TRUE(inModel<SolidData>(*read).empty());
    EXPECT_EQ(first<Polyline2dData>(*read).vertices.size(), size_t(kCorners));
    // The point comes after the hatch in the file and shows that writing goes on past it.
    EXPECT_EQ(inModel<PointData>(*read).size(), 1u);
}

TEST(DxfWriting, KeepsNamesApartThatOldVersionsWouldMerge) {
    const OdDbDatabasePtr read = readBytes(written(*readBytes(fileOf("0|LINE|8|a wall|0|LINE|8|A_WALL|")), vR14));
    EXPECT_EQ(symbolName(inModel(*read).at(0)->layer), "A_WALL");
    // In R14 both names would be "A_WALL", as the space becomes an underscore and letters become
    // capitals. The second layer gets a suffix, so that the lines don't end up on one layer.
    EXPECT_EQ(symbolName(inModel(*read).at(1)->layer), "A_WALL$1");
}

TEST(DxfWriting, TheUsualWhiteOfAVisualStyleNeedsNoTrueColour) {
    const OdDbDatabasePtr drawing = services().createDatabase();
    OdDbNotices notices;
    const OdDbDatabasePtr read = readBytes(written(*drawing, vR2000, kDxf, &notices));
    EXPECT_TRUE(notices.all().empty());
    const OdDbObjectIdArray styles =
        drawing->findObjects([](const ObjectData& record) { return record.is<VisualStyleData>(); });
    // Without a style the loop below would check nothing and still pass.
    ASSERT_FALSE(styles.empty());
    for (const OdDbObjectId id : styles)
        EXPECT_EQ(read->getOdDbObjectId(id.handle()).data<VisualStyleData>()->monoColor,
                  id.data<VisualStyleData>()->monoColor);
}

TEST(DxfWriting, LeavesOutWhatIsErasedAndRoundsOnDemand) {
    const OdDbDatabasePtr drawing = readBytes(fileOf("0|CIRCLE|40|1|0|POINT|10|0.123456789|20|1e300|30|4500000.1|"));
    // The circle is the first entity. It is only marked as erased in the drawing, and the writer
    // has to pass over it.
    ASSERT_EQ(drawing->erase(drawing->getModelSpaceId().data<BlockRecordData>()->entities.front()), eOk);
    const OdDbDatabasePtr exact = readBytes(written(*drawing, vR2018));
    ASSERT_EQ(inModel(*exact).size(), 1u);
    EXPECT_EQ(first<PointData>(*exact).position, OdGePoint3d(0.123456789, 1e300, 4500000.1));

    const OdStreamBufPtr stream = odMemoryStream();
    // written() sets just the type and version, so this calls writeCopy() itself. The last value
    // is the number of decimals: 0.123456789 becomes 0.123, while 4500000.1 needs only one and
    // keeps it.
    drawing->writeCopy(stream.get(), {kDxf, vR2018, false, 3});
    const OdDbDatabasePtr rounded = services().createDatabase(false);
    rounded->readFile(stream.get());
    // 1e300 must come through rounding unchanged, though a thousand times that fits no integer
    // type.
    EXPECT_EQ(first<PointData>(*rounded).position, OdGePoint3d(0.123, 1e300, 4500000.1));
}
