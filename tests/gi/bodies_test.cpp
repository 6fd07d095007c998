/*
 * Draws solids, sheets and bare edges from body records and measures what comes out. The tests put
 * the records together with BodyText, wrap them in entities of the fixture's database and let a
 * vectorizer send triangles and lines to a Surveyor, which adds up area, signed volume and length.
 * The expected sums come from geometry, so a face that is missing, turned round or cut on the
 * wrong side shows as a wrong number. Where no face can be made, edges are expected as lines
 * instead. The mesh tests also look for sides of triangles without a neighbour.
 */
#include "kit/db/audit.h"
#include "kit/ge/angle.h"
#include "kit/ge/line_seg.h"
#include "kit/gi/vectorizer.h"
#include "tests/gi/drawing_fixture.h"
#include "tests/support/body_text.h"
#include "tests/support/paths.h"

#include <map>

namespace {

// A rim at some height. Its edge runs counterclockwise seen from above; clockwise passes it
// backwards, which puts the face on its other side.
struct Circle {
    double height, radius;
    bool clockwise = false;
};

/// One face around the z axis, bounded by circles.
QByteArray bodyOf(const QString& surface, const std::vector<Circle>& circles) {
    BodyText body;
    std::vector<std::vector<BodyText::Side>> rims;
    for (const auto& [height, radius, clockwise] : circles) {
        const int vertex = body.vertex({radius, 0, height});
        // Seventeen digits bring back the same double. With Qt's usual six, a radius of sqrt(3)
        // would be off by nearly 1e-6.
        const QString curve =
            QString("ellipse-curve $-1 0 0 %1 0 0 1 %2 0 0 1 I I").arg(height).arg(radius, 0, 'g', 17);
        rims.push_back({{body.edge(vertex, 0, vertex, Od2PI, curve), clockwise}});
    }
    body.face(surface, rims);
    return body.text();
}

/// A tetrahedron in the corner of the axes, without the faces behind the first `faces`.
QByteArray tetrahedron(size_t faces, const OdGeVector3d& moved = {}) {
    const OdGePoint3d points[] = {{0, 0, 0}, {3, 0, 0}, {0, 3, 0}, {0, 0, 3}};
    // Each of the six is passed by two sides, once in each direction. Leaving out the last face
    // opens edges 3, 4 and 5.
    const int ends[][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {2, 3}, {3, 1}};
    BodyText body;
    int vertices[4], edges[6];
    for (size_t i = 0; i < 4; ++i)
        vertices[i] = body.vertex(points[i]);
    for (size_t i = 0; i < 6; ++i)
        edges[i] = body.line(vertices[ends[i][0]], vertices[ends[i][1]], points[ends[i][0]], points[ends[i][1]]);
    // True passes an edge backwards: the first side goes from 0 to 2, 2 to 1 and 1 to 0, which is
    // counterclockwise seen against its normal (0, 0, -1).
    const struct {
        const char* surface;
        std::vector<BodyText::Side> rim;
    } sides[] = {{"0 0 0 0 0 -1", {{edges[1]}, {edges[3], true}, {edges[0], true}}},
                 {"0 0 0 0 -1 0", {{edges[0]}, {edges[5], true}, {edges[2], true}}},
                 {"0 0 0 -1 0 0", {{edges[2]}, {edges[4], true}, {edges[1], true}}},
                 {"3 0 0 1 1 1", {{edges[3]}, {edges[4]}, {edges[5]}}}};
    for (size_t i = 0; i < faces; ++i)
        body.face(QString("plane-surface $-1 %1 1 0 0 forward_v I I I I").arg(sides[i].surface), {sides[i].rim});
    // The move is a record of its own, so bodies in different places still have the same faces and
    // points.
    const QString placed = "transform $-1 1 0 0 0 1 0 0 0 1 " + BodyText::textOf(OdGePoint3d() + moved) + "1 #\n";
    return body.text() + placed.toLatin1();
}

/// Its ends have one straight and one bent edge.
BodyText halfCylinder() {
    BodyText body;
    int left[2], right[2], chords[2], arcs[2];
    // Chords run from left to right along the x axis, arcs back from right to left over positive
    // y. The faces below use each edge twice, once forwards and once backwards, which closes the
    // body.
    for (const int height : {0, 1}) {
        const OdGePoint3d from(-1, 0, height), to(1, 0, height);
        left[height] = body.vertex(from);
        right[height] = body.vertex(to);
        chords[height] = body.line(left[height], right[height], from, to);
        arcs[height] = body.edge(right[height], 0, left[height], OdPI,
                                 QString("ellipse-curve $-1 0 0 %1 0 0 1 1 0 0 1 I I").arg(height));
    }
    const int onLeft = body.line(left[0], left[1], {-1, 0, 0}, {-1, 0, 1}),
              onRight = body.line(right[0], right[1], {1, 0, 0}, {1, 0, 1});
    const QString limits = " forward I I I I";
    body.face("plane-surface $-1 0 0 0 0 0 -1 1 0 0" + limits, {{{chords[0], true}, {arcs[0], true}}});
    body.face("plane-surface $-1 0 0 1 0 0 1 1 0 0" + limits, {{{chords[1]}, {arcs[1]}}});
    body.face("plane-surface $-1 0 0 0 0 -1 0 1 0 0" + limits,
              {{{chords[0]}, {onRight}, {chords[1], true}, {onLeft, true}}});
    body.face("cone-surface $-1 0 0 0 0 0 1 1 0 0 1 I I 0 1 1" + limits,
              {{{arcs[0]}, {onLeft}, {arcs[1], true}, {onRight, true}}});
    return body;
}

// The face lies between two whole circles around the tube, with centers (3, 0, 0) and (0, 3, 0).
// Their directions choose the quarter between them; the rest of the ring would have three times
// the area.
QByteArray quarterOfABend() {
    BodyText bend;
    const int low = bend.vertex({4, 0, 0}), high = bend.vertex({0, 4, 0});
    const int first = bend.edge(low, 0, low, Od2PI, "ellipse-curve $-1 3 0 0 0 -1 0 1 0 0 1 I I"),
              last = bend.edge(high, 0, high, Od2PI, "ellipse-curve $-1 0 3 0 1 0 0 0 1 0 1 I I");
    bend.face("torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0 forward I I I I", {{{first, true}}, {{last, false}}});
    return bend.text();
}

// Adds up what is drawn. Shapes and styles get one entry each per call, so equal indices belong
// together, and the shapes stay alive as long as the surveyor does.
struct Surveyor : OdGiPrimitiveSink {
    double area = 0;
    double volume = 0; ///< Below 0 if the faces look inwards.
    double length = 0; ///< Of the lines that belong to no face.
    std::vector<std::shared_ptr<const OdGiShape>> shapes;
    std::vector<OdGiStyle> styles; ///< Of these.

    void shape(const OdGiTraversal& at, const std::shared_ptr<const OdGiShape>& shape, OdSpan<const uint32_t> faces,
               const OdGiStyle& style) override {
        shapes.push_back(shape);
        styles.push_back(style);
        OdGiPrimitiveSink::shape(at, shape, faces, style);
    }
    void face(const OdGiTraversal&, OdSpan<const OdGiPath> loops, const OdGiStyle&) override {
        // Takes the face for a triangle: further corners or loops wouldn't count.
        const std::vector<OdGePoint3d>& points = loops[0].points();
        // Its length is twice the area. Its dot product with a corner is six times the signed
        // volume of the tetrahedron between triangle and origin, and over a closed body the parts
        // outside cancel.
        const OdGeVector3d across = (points[1] - points[0]).crossProduct(points[2] - points[0]);
        area += across.length() / 2;
        volume += across.dotProduct(points[0].asVector()) / 6;
    }
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle&) override {
        for (size_t i = 1; i < points.size() && !at.alongFaces; ++i)
            length += points[i].distanceTo(points[i - 1]);
    }
};

Surveyor surveyOf(OdDbObjectId entity) {
    Surveyor surveyor;
    OdGiVectorizer(surveyor, {kOdGiStandardDisplay, {}, {}, {}, nullptr, true}).draw(entity);
    return surveyor;
}

/// How many sides of triangles don't have exactly one neighbour. Where a round face is cut open, it may have one more
/// point on a side of the next face.
size_t openSides(const OdGiShape& shape) {
    const double size = shape.extents().diagonal().length(), near = 1e-9 * size;
    const auto mesh = shape.mesh(size / 100);
    std::vector<OdGePoint3d> points;
    std::vector<size_t> corners;
    for (const uint32_t corner : mesh->corners) {
        // Gives corners at the same place one index, even where the mesh has the point twice, as
        // neighbours are found by index.
        const auto known = std::find_if(points.begin(), points.end(), [&](const OdGePoint3d& point) {
            return point.distanceTo(mesh->points[corner]) <= near;
        });
        corners.push_back(size_t(known - points.begin()));
        if (known == points.end())
            points.push_back(mesh->points[corner]);
    }
    std::map<std::pair<size_t, size_t>, int> uses;
    for (size_t i = 0; i < corners.size(); ++i) {
        size_t from = corners[i];
        const OdGePoint3d start = points[from];
        // The third corner of a triangle leads back to its first: for i = 5 the side ends at
        // corner 3.
        const OdGeLineSeg3d side(start, points[corners[i % 3 == 2 ? i - 2 : i + 1]]);
        // Points on the side in order of their distance from its start, its own end among them.
        // With c between a and b, the side counts as a to c and c to b, which can match two
        // shorter sides of the next face.
        std::map<double, size_t> stops;
        for (size_t k = 0; k < points.size(); ++k)
            if (k != from && side.distanceTo(points[k]) <= near)
                stops[start.distanceTo(points[k])] = k;
        for (const auto& stop : stops)
            ++uses[{std::exchange(from, stop.second), stop.second}];
    }
    // In a closed mesh each piece is passed once in each direction. Counted are those passed more
    // than once the same way and those that nothing passes back.
    return size_t(std::count_if(uses.begin(), uses.end(), [&](const auto& use) {
        const auto back = uses.find({use.first.second, use.first.first});
        return use.second != 1 || back == uses.end();
    }));
}

} // namespace

class Bodies : public DrawingFixture {
protected:
    template <class Data = BodyData> Surveyor survey(const QByteArray& text, bool binary = false) {
        Data body;
        body.body = text;
        body.binaryBody = binary;
        return surveyOf(add(body));
    }
};

TEST_F(Bodies, HaveTheFacesThatTheirSurfacesAndLoopsMake) {
    const QString limits = " forward I I I I", plane = "plane-surface $-1 0 0 0 0 0 1 1 0 0" + limits,
                  cylinder = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 I I 0 1 2" + limits,
                  cone = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 F 0 F 9 -1 1 2" + limits,
                  tinyCone = "cone-surface $-1 0 0 0 0 0 1 2e-4 0 0 1 F 0 F 9 -1 1 2e-4" + limits,
                  sphere = "sphere-surface $-1 0 0 0 2 1 0 0 0 0 1" + limits,
                  ring = "torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0" + limits;
    // The cone has a slant of 2 * sqrt(2), so its area is pi * 2 * 2 * sqrt(2). A zone of the ball
    // has 2 * pi * 2 times its height, so the cap above z = 1 has 4 pi. Cap and rest, like the two
    // halves of the ring, have the same circles and differ only in their direction.
    const struct {
        const char* name;
        QString surface;
        std::vector<Circle> circles;
        double area;
    } cases[] = {
        {"disc with a hole", plane, {{0, 2}, {0, 1, true}}, 3 * OdPI},
        {"tube", cylinder, {{0, 2}, {3, 2, true}}, 12 * OdPI},
        {"cone with its tip", cone, {{0, 2}}, 4 * std::sqrt(2) * OdPI},
        {"cone without it", cone, {{0, 2}, {1, 1, true}}, 3 * std::sqrt(2) * OdPI},
        {"tiny one", tinyCone, {{0, 2e-4}, {1e-4, 1e-4, true}}, 3e-8 * std::sqrt(2) * OdPI},
        {"ball", sphere, {}, 16 * OdPI},
        {"its cap", sphere, {{1, std::sqrt(3)}}, 4 * OdPI},
        {"its rest", sphere, {{1, std::sqrt(3), true}}, 12 * OdPI},
        {"its belt", sphere, {{-1, std::sqrt(3)}, {1, std::sqrt(3), true}}, 8 * OdPI},
        {"ring", ring, {}, 12 * OdPI * OdPI},
        {"its upper half", ring, {{0, 4}, {0, 2, true}}, 6 * OdPI * OdPI},
        {"its lower half", ring, {{0, 2}, {0, 4, true}}, 6 * OdPI * OdPI},
        {"open tube", cylinder, {{0, 2}}, 0},
        {"tube whose rims don't agree", cylinder, {{0, 2}, {3, 2}}, 0},
        {"rim beside its surface", cylinder, {{0, 2}, {3, 2.1, true}}, 0},
        {"unknown free surface", "spline-surface $-1 forward", {{0, 2}}, 0},
    };
    for (const auto& [name, surface, circles, area] : cases) {
        const Surveyor surveyor = survey(bodyOf(surface, circles));
        // For an expected 0 the tolerance is 0 too, so not even a sliver may be drawn.
        EXPECT_NEAR(surveyor.area, area, 0.01 * area) << name;
        EXPECT_EQ(surveyor.length > 0, area == 0) << name;
    }
}

TEST_F(Bodies, ShowFacesOnlyWhenTheseCloseThem) {
    const Surveyor whole = survey<Solid3dData>(tetrahedron(4));
    EXPECT_NEAR(whole.volume, 4.5, 1e-9);
    EXPECT_EQ(whole.length, 0);

    const Surveyor damaged = survey<Solid3dData>(tetrahedron(3));
    EXPECT_EQ(damaged.area, 0);
    // Three edges of 3 and three of 3 * sqrt(2), each drawn once although faces share some of
    // them.
    EXPECT_NEAR(damaged.length, 9 + 9 * std::sqrt(2), 1e-9);
    EXPECT_NEAR(survey<SurfaceData>(tetrahedron(3)).area, 13.5, 1e-9) << "a sheet may be open";
    const QByteArray sheet = bodyOf("plane-surface $-1 0 0 0 0 0 1 1 0 0 forward_v I I I I", {{0, 2}});
    EXPECT_GT(survey(sheet).area, 0);
    EXPECT_EQ(survey(QByteArray(sheet).replace("face $-1", "face $99")).area, 0) << "records are missing";
}

TEST_F(Bodies, GetIsolinesWhereTheirFileBringsNone) {
    const QString limits = " forward I I I I", ring = "torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0" + limits,
                  tube = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 I I 0 1 2" + limits,
                  cone = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 F 0 F 9 -1 1 2" + limits,
                  ball = "sphere-surface $-1 0 0 0 2 1 0 0 0 0 1" + limits;
    // The ball has four half circles of length 2 pi and three circles across, with radii 2,
    // sqrt(2) and sqrt(2). Its cap has four arcs over 60 degrees and one circle halfway up, at 60
    // degrees of latitude, with radius 2 * cos(60°) = 1. The bend has one circle round the tube
    // and four quarter arcs with radii 4, 3, 2 and 3.
    const struct {
        const char* name;
        QByteArray text;
        double length;
    } cases[] = {
        {"tube", bodyOf(tube, {{0, 2}, {3, 2, true}}), 4 * 3},
        {"cone with its tip", bodyOf(cone, {{0, 2}}), 4 * 2 * std::sqrt(2)},
        {"ball", bodyOf(ball, {}), 4 * Od2PI + 2 * Od2PI * (1 + std::sqrt(2))},
        {"cap of a ball", bodyOf(ball, {{1, std::sqrt(3)}}), 4 * 2 * OdPI / 3 + Od2PI},
        {"upper half of a ring", bodyOf(ring, {{0, 4}, {0, 2, true}}), 4 * OdPI + Od2PI * (3.5 + 2.5)},
        {"quarter of a bend", quarterOfABend(), Od2PI + OdPI2 * (4 + 3 + 2 + 3)},
        {"flat sides", tetrahedron(4), 0},
        {"tube whose rims don't agree", bodyOf(tube, {{0, 2}, {3, 2}}), 0},
    };
    for (const auto& [name, text, length] : cases) {
        // Before C++20 a lambda can't capture a structured binding, so the text is captured as a
        // copy of the same name.
        const auto lengthWith = [&, text = text](std::vector<ModelerData::Wire> wires) {
            Solid3dData solid;
            solid.body = text;
            solid.wires = std::move(wires);
            Surveyor surveyor;
            OdGiVectorizer(surveyor).draw(add(std::move(solid)));
            return surveyor.length;
        };
        // A single wire, even an empty one, counts as isolines from the file and keeps others from
        // being computed. The difference thus leaves out the edges, which both drawings have.
        EXPECT_NEAR(lengthWith({}) - lengthWith({{}}), length, 1e-2 * length + 1e-9) << name;
    }
}

TEST_F(Bodies, HaveFacesInTheirOwnColoursAndMaterials) {
    MaterialData wood;
    wood.name = "Wood";
    const OdDbObjectId material =
        database->addToDictionary(database->namedObject("ACAD_MATERIAL"), "Wood", std::move(wood));
    Solid3dData solid;
    solid.color = OdCmEntityColor::fromIndex(3);
    const QByteArray plain = tetrahedron(4);
    // The number of the first face record. If that stands on line L, counted from 0, the text
    // before it has L - 1 line ends, so this gives L - 3: records count from the fourth line on.
    const int face = plain.left(plain.indexOf("\nface ")).count('\n') - 2;
    const auto attribute = [&](const char* kind, int64_t value) {
        return kind + QByteArray("-adesk-attrib $-1 $-1 $-1 $") + QByteArray::number(face) + ' ' +
               QByteArray::number(qlonglong(value)) + " 0 #\n";
    };
    // A true colour wins over the index beside it, and its lower three bytes are the colour:
    // 0xC2102030 gives 0x102030. The indices 256 and 0 mean by layer and by block. A material is
    // named by its handle and leaves the colour of the solid in place.
    const struct {
        QByteArray attributes;
        OdCmEntityColor color;
        OdDbObjectId material;
    } cases[] = {
        {attribute("color", 1), OdCmEntityColor::fromIndex(1), {}},
        {attribute("color", 250) + attribute("truecolor", int32_t(0xC2102030)), OdCmEntityColor::fromRgb(0x102030), {}},
        {attribute("color", 256), OdCmEntityColor::kByLayer, {}},
        {attribute("color", 0), OdCmEntityColor::kByBlock, {}},
        {attribute("material", int64_t(material.handle())), solid.color, material},
    };
    for (const auto& [attributes, color, ownMaterial] : cases) {
        // Attributes go to the end, so that no record before them changes its number.
        solid.body = plain + attributes;
        const std::vector<OdGiStyle> styles = surveyOf(add(solid)).styles;
        ASSERT_EQ(styles.size(), 2u) << attributes.toStdString();
        EXPECT_EQ(styles[0].color, solid.color) << "the other faces";
        EXPECT_TRUE(styles[0].material.isNull());
        EXPECT_EQ(styles[1].color, color) << attributes.toStdString();
        EXPECT_EQ(styles[1].material, ownMaterial);
    }
}

TEST_F(Bodies, ShareTheirTrianglesWithEqualOnesOnly) {
    const Surveyor here = survey(tetrahedron(4)), there = survey(tetrahedron(4, {9, 0, 0}));
    ASSERT_EQ(here.shapes.size(), 1u);
    // Compares pointers, not contents: both surveys must have met the very same shape.
    EXPECT_EQ(here.shapes, there.shapes);

    const char* const surfaces[] = {"sphere-surface $-1 0 0 0 2 1 0 0 0 0 1", "sphere-surface $-1 0 0 0 3 1 0 0 0 0 1",
                                    "torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0"};
    for (const bool binary : {false, true}) {
        // Surveyors are kept until all are compared, as a freed shape could leave its address to a
        // new one, which would then look shared.
        std::vector<Surveyor> found;
        for (const char* surface : surfaces)
            for (int times = 0; times < 2; ++times) {
                BodyText body;
                body.face(surface + QString(" forward I I I I"), {});
                found.push_back(survey(binary ? body.binary() : body.text(), binary));
                ASSERT_EQ(found.back().shapes.size(), 1u) << surface;
            }
        // Each surface was surveyed twice, so i / 2 and k / 2 agree just for the same surface, as
        // with 2 and 3.
        for (size_t i = 0; i < found.size(); ++i)
            for (size_t k = 0; k < i; ++k)
                EXPECT_EQ(found[i].shapes == found[k].shapes, i / 2 == k / 2) << i << ' ' << k << " binary " << binary;
    }
}

TEST_F(Bodies, ThatAreClosedHaveClosedMeshes) {
    const Surveyor half = survey<Solid3dData>(halfCylinder().text());
    ASSERT_EQ(half.shapes.size(), 1u);
    EXPECT_EQ(openSides(*half.shapes[0]), 0u);
    EXPECT_NEAR(half.volume, OdPI2, 0.02);

    size_t count = 0;
    for (const QString& file : sampleFiles({"*.dxf", "*.dwg"})) {
        OdDbAuditInfo audit;
        const OdDbDatabasePtr drawing = services.readFile(file, &audit);
        for (const OdDbObjectId id : drawing->allObjects()) {
            const Surveyor found = id.data<Solid3dData>() ? surveyOf(id) : Surveyor();
            for (const auto& shape : found.shapes)
                EXPECT_EQ(openSides(*shape), 0u) << file.toStdString() << ' ' << id.handle();
            count += found.shapes.size();
        }
    }
    // Without this, sample files that have no solids would let the test pass with nothing
    // examined.
    EXPECT_GT(count, 0u);
}

/// And a ball whose rim runs up and down the same edge.
TEST_F(Bodies, MayBeCutAlongTheirProfiles) {
    EXPECT_NEAR(survey(quarterOfABend()).area, 3 * OdPI * OdPI, 0.3);

    BodyText ball;
    const int south = ball.vertex({0, 0, -2}), north = ball.vertex({0, 0, 2});
    // From -pi/2 to pi/2 the circle leads from the south over (2, 0, 0) to the north.
    const int seam = ball.edge(south, -OdPI2, north, OdPI2, "ellipse-curve $-1 0 0 0 0 -1 0 2 0 0 1 I I");
    // Up and back along one edge, the rim parts nothing from the rest, so the face has to be the
    // whole ball.
    ball.face("sphere-surface $-1 0 0 0 2 1 0 0 0 0 1 forward I I I I", {{{seam}, {seam, true}}});
    EXPECT_NEAR(survey<Solid3dData>(ball.text()).volume, 32 * OdPI / 3, 0.3);
}

/// Patches between two quarters of circles, which their trimming curves cut out of free surfaces.
TEST_F(Bodies, HaveFreeFacesAsTheirTrimmingCurvesLeaveThem) {
    const QString cylinder = "exactsur nurbs 2 1 both open open none none 2 2 0 2 1 2 0 1 1 1 "
                             "1 0 0 1 1 1 0 0.70710678118654752 0 1 0 1 1 0 2 1 1 1 2 0.70710678118654752 0 1 2 1 0",
                  turnedLine = "helix_spl_line 22800 F 0 F 1 F 0 F 2 F 0 F 2 0 0 0 1 0 0 0 1 0 0 0 0 %1 0 0 1 "
                               "null_surface null_surface nullbs nullbs 1 %2";
    using Corners = std::array<OdGePoint3d, 4>;
    using Places = std::array<OdGePoint2d, 4>;
    // Corner i in space belongs to place i in the parameters of the surface. The cylinder is 2
    // high, so v = 0.5 lies at z = 1. On the turned line the first parameter is the radius less 1
    // and the second is the angle; radii from 1 to 2 over a quarter turn give 3 pi / 4.
    const Corners onTube{{{1, 0, 0}, {0, 1, 0}, {0, 1, 1}, {1, 0, 1}}},
        onRing{{{2, 0, 0}, {0, 2, 0}, {0, 1, 0}, {1, 0, 0}}};
    const Places onCylinder{{{0, 0}, {1, 0}, {1, 0.5}, {0, 0.5}}}, onLine{{{1, 0}, {1, OdPI2}, {0, OdPI2}, {0, 0}}};
    // Offsets near 1e-16 count as rounding and change nothing, while 0.1 makes a surface that gets
    // no face.
    const struct {
        const char* name;
        QString surface;
        Corners corners;
        Places places;
        double gap; ///< Between the ends of two trimming curves.
        double area;
    } cases[] = {
        {"lower half of a cylinder", cylinder, onTube, onCylinder, 0, OdPI2},
        {"gap in its rim", cylinder, onTube, onCylinder, 2e-3, OdPI2},
        {"turned line", turnedLine.arg(0).arg("0 0"), onRing, onLine, 0, 3 * OdPI / 4},
        {"computed one", turnedLine.arg("2e-16").arg("3e-16 -3e-16"), onRing, onLine, 0, 3 * OdPI / 4},
        {"unknown one", turnedLine.arg(0).arg("0.1 0"), onRing, onLine, 0, 0},
    };
    for (const auto& [name, surface, corners, places, gap, area] : cases) {
        BodyText body;
        int vertices[4];
        for (size_t i = 0; i < 4; ++i)
            vertices[i] = body.vertex(corners[i]);
        // The radius is the x of the first corner, so that corner has to lie above the x axis, as
        // 0 and 3 do.
        const auto arc = [&, &corners = corners](size_t from, size_t to) {
            return body.edge(
                vertices[from], 0, vertices[to], OdPI2,
                QString("ellipse-curve $-1 0 0 %1 0 0 1 %2 0 0 1 I I").arg(corners[from].z).arg(corners[from].x));
        };
        const auto trimming = [](double start, double end, OdGePoint2d from, OdGePoint2d to) {
            QString text = "nubs 1 open 2";
            for (const double number : {start, 1.0, end, 1.0, from.x, from.y, to.x, to.y})
                text += ' ' + QString::number(number, 'g', 17);
            return text;
        };
        // The rim goes through 0, 1, 2, 3 and back to 0, but high and left run against it, from 3
        // to 2 and from 0 to 3.
        const int low = arc(0, 1), right = body.line(vertices[1], vertices[2], corners[1], corners[2]),
                  high = arc(3, 2), left = body.line(vertices[0], vertices[3], corners[0], corners[3]);
        // For an edge passed backwards, the trimming curve runs over the negated range, so 0 to
        // pi/2 becomes -pi/2 to 0. The gap moves only the end of the first curve, away from the
        // start of the second.
        body.face("spline-surface $-1 forward { " + surface + " } I I I I",
                  {{{low, false, trimming(0, OdPI2, places[0], places[1] + OdGeVector2d(gap, gap))},
                    {right, false, trimming(0, 1, places[1], places[2])},
                    {high, true, trimming(-OdPI2, 0, places[2], places[3])},
                    {left, true, trimming(-1, 0, places[3], places[0])}}});
        EXPECT_NEAR(survey(body.text()).area, area, 0.01 * area) << name;
    }
}

TEST_F(Bodies, HaveEdgesOnEveryKindOfCurve) {
    const QString helix = "intcurve-curve $-1 forward { helix_int_cur 22400 F 0 F 99 0 0 0 1 0 0 0 1 0 0 0 2 0 0 0 1 "
                          "null_surface null_surface nullbs nullbs } I I",
                  square = "intcurve-curve $-1 forward { exactcur nubs 1 closed 5 0 1 1 1 2 1 3 1 4 1 "
                           "0 0 0 1 0 0 1 1 0 0 1 0 0 0 0 0 } I I";
    // The helix climbs 2 per turn at radius 1, so each of its two turns is hypot(2 pi, 2) long.
    // The spline goes round a unit square, one side per unit of its parameter. From 3.5 to 4.5 it
    // passes its end at 4 and goes on along the first side, from (0, 0.5, 0) over the origin to
    // (0.5, 0, 0).
    const struct {
        const char* name;
        QString curve;
        double from, to;
        OdGePoint3d start, end;
        double length;
    } cases[] = {
        {"helix", helix, 0, 2 * Od2PI, {1, 0, 0}, {1, 0, 4}, 2 * std::hypot(Od2PI, 2)},
        {"part of a closed spline", square, 0.5, 1.5, {0.5, 0, 0}, {1, 0.5, 0}, 1},
        {"part across its seam", square, 3.5, 4.5, {0, 0.5, 0}, {0.5, 0, 0}, 1},
    };
    for (const auto& [name, curve, from, to, start, end, length] : cases) {
        BodyText body;
        body.edge(body.vertex(start), from, body.vertex(end), to, curve);
        EXPECT_NEAR(survey(body.text()).length, length, 1e-3 * length) << name;
        // Another edge that only refers to the same curve.
        body.edge(body.vertex(start), from, body.vertex(end), to, "intcurve-curve $-1 forward { ref 0 } I I");
        // Reference 0 leads to the curve that the first edge brought, so the same length has to
        // come a second time.
        EXPECT_NEAR(survey(body.text()).length, 2 * length, 2e-3 * length) << name;
    }
}
