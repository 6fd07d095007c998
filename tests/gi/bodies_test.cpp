#include "kit/ge/angle.h"
#include "kit/gi/vectorizer.h"
#include "tests/gi/drawing_fixture.h"
#include "tests/support/body_text.h"

namespace {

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
    const int ends[][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {2, 3}, {3, 1}};
    BodyText body;
    int vertices[4], edges[6];
    for (size_t i = 0; i < 4; ++i)
        vertices[i] = body.vertex(points[i]);
    for (size_t i = 0; i < 6; ++i)
        edges[i] = body.line(vertices[ends[i][0]], vertices[ends[i][1]], points[ends[i][0]], points[ends[i][1]]);
    const struct {
        const char* surface;
        std::vector<BodyText::Side> rim;
    } sides[] = {{"0 0 0 0 0 -1", {{edges[1]}, {edges[3], true}, {edges[0], true}}},
                 {"0 0 0 0 -1 0", {{edges[0]}, {edges[5], true}, {edges[2], true}}},
                 {"0 0 0 -1 0 0", {{edges[2]}, {edges[4], true}, {edges[1], true}}},
                 {"3 0 0 1 1 1", {{edges[3]}, {edges[4]}, {edges[5]}}}};
    for (size_t i = 0; i < faces; ++i)
        body.face(QString("plane-surface $-1 %1 1 0 0 forward_v I I I I").arg(sides[i].surface), {sides[i].rim});
    const QString placed = "transform $-1 1 0 0 0 1 0 0 0 1 " + BodyText::textOf(OdGePoint3d() + moved) + "1 #\n";
    return body.text() + placed.toLatin1();
}

QByteArray quarterOfABend() {
    BodyText bend;
    const int low = bend.vertex({4, 0, 0}), high = bend.vertex({0, 4, 0});
    const int first = bend.edge(low, 0, low, Od2PI, "ellipse-curve $-1 3 0 0 0 -1 0 1 0 0 1 I I"),
              last = bend.edge(high, 0, high, Od2PI, "ellipse-curve $-1 0 3 0 1 0 0 0 1 0 1 I I");
    bend.face("torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0 forward I I I I", {{{first, true}}, {{last, false}}});
    return bend.text();
}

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
        const std::vector<OdGePoint3d>& points = loops[0].points();
        const OdGeVector3d across = (points[1] - points[0]).crossProduct(points[2] - points[0]);
        area += across.length() / 2;
        volume += across.dotProduct(points[0].asVector()) / 6;
    }
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle&) override {
        for (size_t i = 1; i < points.size() && !at.alongFaces; ++i)
            length += points[i].distanceTo(points[i - 1]);
    }
};

} // namespace

class Bodies : public DrawingFixture {
protected:
    template <class Data = BodyData> Surveyor survey(const QByteArray& text) {
        Data body;
        body.body = text;
        Surveyor surveyor;
        OdGiVectorizer(surveyor, {kOdGiStandardDisplay, {}, {}, {}, nullptr, true}).draw(add(body));
        return surveyor;
    }
};

TEST_F(Bodies, HaveTheFacesThatTheirSurfacesAndLoopsMake) {
    const QString limits = " forward I I I I", plane = "plane-surface $-1 0 0 0 0 0 1 1 0 0" + limits,
                  cylinder = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 I I 0 1 2" + limits,
                  cone = "cone-surface $-1 0 0 0 0 0 1 2 0 0 1 F 0 F 9 -1 1 2" + limits,
                  sphere = "sphere-surface $-1 0 0 0 2 1 0 0 0 0 1" + limits,
                  ring = "torus-surface $-1 0 0 0 0 0 1 3 1 1 0 0" + limits;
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
        const auto lengthWith = [&, text = text](std::vector<ModelerData::Wire> wires) {
            Solid3dData solid;
            solid.body = text;
            solid.wires = std::move(wires);
            Surveyor surveyor;
            OdGiVectorizer(surveyor).draw(add(std::move(solid)));
            return surveyor.length;
        };
        EXPECT_NEAR(lengthWith({}) - lengthWith({{}}), length, 1e-2 * length + 1e-9) << name;
    }
}

TEST_F(Bodies, HaveFacesInTheirOwnColoursAndMaterials) {
    MaterialData wood;
    wood.name = "Wood";
    const OdDbObjectId material =
        database->addToDictionary(database->namedObject("ACAD_MATERIAL"), "Wood", std::move(wood));
    const QByteArray plain = tetrahedron(4);
    std::vector<int> faces;
    const QList<QByteArray> lines = plain.split('\n');
    for (int i = 3; i < lines.size(); ++i)
        if (lines[i].startsWith("face"))
            faces.push_back(i - 3);
    const auto attribute = [&](const char* kind, size_t face, int64_t value) {
        return kind + QByteArray("-adesk-attrib $-1 $-1 $-1 $") + QByteArray::number(faces[face]) + ' ' +
               QByteArray::number(qlonglong(value)) + " 0 #\n";
    };
    const Surveyor found = survey<Solid3dData>(
        plain + attribute("color", 0, 1) + attribute("color", 1, 250) + attribute("truecolor", 1, int32_t(0xC2102030)) +
        attribute("material", 2, int64_t(material.handle())) + attribute("color", 3, 256));
    ASSERT_EQ(found.styles.size(), 4u);
    size_t plainFaces = 0;
    for (const OdGiStyle& style : found.styles) {
        plainFaces += style.color.isByLayer() && style.material.isNull();
        EXPECT_EQ(style.material == material, style.color.isByLayer() && !style.material.isNull());
    }
    EXPECT_EQ(plainFaces, 1u);
    const auto hasColor = [&](OdCmEntityColor color) {
        return std::any_of(found.styles.begin(), found.styles.end(),
                           [&](const OdGiStyle& style) { return style.color == color; });
    };
    EXPECT_TRUE(hasColor(OdCmEntityColor::fromIndex(1)));
    EXPECT_TRUE(hasColor(OdCmEntityColor::fromRgb(0x102030)));
}

TEST_F(Bodies, ThatAreEqualShareTheirTriangles) {
    const QByteArray here = tetrahedron(4), there = tetrahedron(4, {9, 0, 0}),
                     other = bodyOf("sphere-surface $-1 0 0 0 2 1 0 0 0 0 1 forward I I I I", {});
    Surveyor surveyor;
    for (const QByteArray& text : {here, there, other}) {
        BodyData body;
        body.body = text;
        add(body);
    }
    OdGiVectorizer(surveyor, {kOdGiStandardDisplay, {}, {}, {}, nullptr, true}).drawBlock(database->getModelSpaceId());
    ASSERT_EQ(surveyor.shapes.size(), 3u);
    EXPECT_EQ(surveyor.shapes[0], surveyor.shapes[1]);
    EXPECT_NE(surveyor.shapes[0], surveyor.shapes[2]);
}

/// And a ball whose rim runs up and down the same edge.
TEST_F(Bodies, MayBeCutAlongTheirProfiles) {
    EXPECT_NEAR(survey(quarterOfABend()).area, 3 * OdPI * OdPI, 0.3);

    BodyText ball;
    const int south = ball.vertex({0, 0, -2}), north = ball.vertex({0, 0, 2});
    const int seam = ball.edge(south, -OdPI2, north, OdPI2, "ellipse-curve $-1 0 0 0 0 -1 0 2 0 0 1 I I");
    ball.face("sphere-surface $-1 0 0 0 2 1 0 0 0 0 1 forward I I I I", {{{seam}, {seam, true}}});
    EXPECT_NEAR(survey<Solid3dData>(ball.text()).volume, 32 * OdPI / 3, 0.3);
}

/// The lower half of a quarter of a cylinder, which its trimming curves cut out of a free surface.
TEST_F(Bodies, HaveFreeFacesAsTheirTrimmingCurvesLeaveThem) {
    BodyText body;
    const OdGePoint3d corners[] = {{1, 0, 0}, {0, 1, 0}, {0, 1, 1}, {1, 0, 1}};
    int vertices[4];
    for (int i = 0; i < 4; ++i)
        vertices[i] = body.vertex(corners[i]);
    const auto arc = [&](int from, int to, int height) {
        return body.edge(vertices[from], 0, vertices[to], OdPI2,
                         QString("ellipse-curve $-1 0 0 %1 0 0 1 1 0 0 1 I I").arg(height));
    };
    const int bottom = arc(0, 1, 0), right = body.line(vertices[1], vertices[2], corners[1], corners[2]),
              top = arc(3, 2, 1), left = body.line(vertices[0], vertices[3], corners[0], corners[3]);
    const auto trimming = [](double start, double end, const char* places) {
        return QString("nubs 1 open 2 %1 1 %2 1 %3").arg(start, 0, 'g', 17).arg(end, 0, 'g', 17).arg(places);
    };
    const QString surface =
        "spline-surface $-1 forward { exactsur nurbs 2 1 both open open none none 2 2 0 2 1 2 0 1 1 1 "
        "1 0 0 1 1 1 0 0.70710678118654752 0 1 0 1 1 0 2 1 1 1 2 0.70710678118654752 0 1 2 1 0 } I I I I";
    body.face(surface, {{{bottom, false, trimming(0, OdPI2, "0 0 1 0")},
                         {right, false, trimming(0, 1, "1 0 1 0.5")},
                         {top, true, trimming(-OdPI2, 0, "1 0.5 0 0.5")},
                         {left, true, trimming(-1, 0, "0 0.5 0 0")}}});
    EXPECT_NEAR(survey(body.text()).area, OdPI2, 0.01);
}

TEST_F(Bodies, HaveEdgesOnEveryKindOfCurve) {
    const QString helix = "intcurve-curve $-1 forward { helix_int_cur 22400 F 0 F 99 0 0 0 1 0 0 0 1 0 0 0 2 0 0 0 1 "
                          "null_surface null_surface nullbs nullbs } I I",
                  square = "intcurve-curve $-1 forward { exactcur nubs 1 closed 5 0 1 1 1 2 1 3 1 4 1 "
                           "0 0 0 1 0 0 1 1 0 0 1 0 0 0 0 0 } I I";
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
        EXPECT_NEAR(survey(body.text()).length, 2 * length, 2e-3 * length) << name;
    }
}
