#include "kit/gi/vectorizer.h"
#include "tests/gi/sketch.h"

namespace {

struct Circle {
    double height, radius;
    bool clockwise = false;
};

/// A body of one face around the z axis, bounded by circles.
QByteArray bodyOf(const QString& surface, const std::vector<Circle>& circles) {
    QString body = "400 0 1 0\nwriter\n1 1e-6 1e-10\nface $-1 $1 forward #\n" + surface + " #\n";
    int next = 2;
    for (const auto& [height, radius, clockwise] : circles) {
        body += QString("loop $-1 $%1 $0 #\n coedge $-1 $%1 $%2 %3 $%4 #\n edge $-1 $%5 $%5 $%6 forward #\n")
                    .arg(next + 1)
                    .arg(next + 2)
                    .arg(clockwise ? "reversed" : "forward")
                    .arg(next)
                    .arg(next + 3)
                    .arg(next + 5);
        body += QString("vertex $-1 $%1 #\n point $-1 %2 0 %3 #\n ellipse-curve $-1 0 0 %3 0 0 1 %2 0 0 1 I I #\n")
                    .arg(next + 4)
                    .arg(radius)
                    .arg(height);
        next += 6;
    }
    return body.toLatin1();
}

/// A face of four straight sides on a free surface.
QByteArray freeBodyOf(const OdGePoint3dArray& corners) {
    constexpr int kFirst = 3, kPerSide = 5;
    QString body = "400 0 1 0\nwriter\n1 1e-6 1e-10\nface $-1 $2 $1 forward #\n spline-surface $-1 forward #\n"
                   "loop $-1 $3 $0 #\n";
    for (int i = 0; i < int(corners.size()); ++i) {
        const int here = kFirst + kPerSide * i, next = kFirst + kPerSide * ((i + 1) % int(corners.size()));
        body += QString("coedge $-1 $%1 $%2 forward $2 #\n edge $-1 $%3 $%4 $%5 forward #\n vertex $-1 $%6 #\n")
                    .arg(next)
                    .arg(here + 1)
                    .arg(here + 2)
                    .arg(next + 2)
                    .arg(here + 4)
                    .arg(here + 3);
        body += QString("point $-1 %1 %2 %3 #\n straight-curve $-1 0 0 0 1 0 0 I I #\n")
                    .arg(corners[size_t(i)].x)
                    .arg(corners[size_t(i)].y)
                    .arg(corners[size_t(i)].z);
    }
    return body.toLatin1();
}

struct Surveyor : OdGiPrimitiveSink {
    double area = 0;
    int loose = 0; ///< Lines that belong to no face.

    void face(const OdGiTraversal&, OdSpan<const OdGiPath> loops, const OdGiStyle&) override {
        for (const OdGiPath& loop : loops) {
            const std::vector<OdGePoint3d> points = loop.flattened();
            OdGeVector3d doubled;
            for (size_t i = 2; i < points.size(); ++i)
                doubled += (points[i - 1] - points[0]).crossProduct(points[i] - points[0]);
            area += (&loop == loops.data() ? 0.5 : -0.5) * doubled.length();
        }
    }
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d>, const OdGiStyle&) override {
        loose += !at.alongFaces;
    }
};

} // namespace

class Bodies : public Sketch {};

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
        {"free surface with one side", "spline-surface $-1 forward", {{0, 2}}, 0},
    };
    for (const auto& [name, surface, circles, area] : cases) {
        Solid3dData solid;
        solid.body = bodyOf(surface, circles);
        solid.wires = {{1, 0, 256, {{0, 0, 0}, {1, 0, 0}}}};
        Surveyor surveyor;
        OdGiVectorizer(surveyor, {kOdGiStandardDisplay, {}, {}, {}, nullptr, true}).draw(add(solid));
        EXPECT_NEAR(surveyor.area, area, 0.01 * area) << name;
        EXPECT_EQ(surveyor.loose > 0, area == 0) << name;
    }
}

TEST_F(Bodies, AFreeFaceLiesBetweenItsSides) {
    const struct {
        OdGePoint3dArray corners;
        double area;
    } cases[] = {{{{0, 0, 0}, {4, 0, 0}, {4, 3, 4}, {0, 3, 4}}, 20}, {{{0, 0, 0}, {4, 0, 0}, {4, 3, 0}}, 6}};
    for (const auto& [corners, area] : cases) {
        Solid3dData solid;
        solid.body = freeBodyOf(corners);
        Surveyor surveyor;
        OdGiVectorizer(surveyor, {kOdGiStandardDisplay, {}, {}, {}, nullptr, true}).draw(add(solid));
        EXPECT_NEAR(surveyor.area, area, 1e-6);
    }
}
