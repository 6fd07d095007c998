#include "core/selection/snap_marker.h"

#include "core/quantity/marks/draw_flags_guard.h"
#include "kit/ge/matrix.h"
#include "kit/gi/draw_context.h"

#include <QGuiApplication>

using namespace OdDb;

namespace {

/// Polylines around the origin, in units of kHalfSize.
using Sign = std::vector<OdGePoint2dArray>;

constexpr double kHalfSize = 8;
constexpr int kTwoPixelsWide = 242;

OdGePoint2dArray circle(double radius) {
    constexpr int kSides = 24;
    OdGePoint2dArray points;
    for (int side = 0; side <= kSides; ++side)
        points.emplace_back(radius * std::cos(side * Od2PI / kSides), radius * std::sin(side * Od2PI / kSides));
    return points;
}

Sign signOf(OsnapMode mode) {
    const OdGePoint2dArray square = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}, {1, 1}};
    const OdGePoint2dArray falling = {{-1, 1}, {1, -1}}, rising = {{-1, -1}, {1, 1}};
    switch (mode) {
    case kOsModeEnd: return {square};
    case kOsModeMid: return {{{-1.2, -0.6}, {0, 1.4}, {1.2, -0.6}, {-1.2, -0.6}}};
    case kOsModeCen: return {circle(1.4)};
    case kOsModeIntersec: return {falling, rising};
    case kOsModePerp: return {{{-1, 1}, {-1, -1}, {1, -1}}, {{-1, 0}, {0, 0}, {0, -1}}};
    case kOsModeNear: return {{{1, 1}, {-1, 1}, {1, -1}, {-1, -1}, {1, 1}}};
    default: return {falling, rising, square};
    }
}

void drawSign(OdGiViewportDraw& context, const Sign& sign, const OdGePoint3d& point, OdCmEntityColor color,
              int weight) {
    const WfDrawFlagsGuard inColor(context);
    context.subEntityTraits().setTrueColor(color);
    context.subEntityTraits().setLineWeight(weight);
    const OdGePoint3d centre = context.viewport().getWorldToEyeTransform() * point;
    const double size = kHalfSize * screenPixelAt(context, point);
    for (const OdGePoint2dArray& stroke : sign) {
        OdGePoint3dArray line;
        for (const OdGePoint2d& corner : stroke)
            line.push_back(centre + OdGeVector3d(corner.x, corner.y, 0) * size);
        context.geometry().polylineEye(line);
    }
}

} // namespace

void drawSnapMarker(OdGiViewportDraw& context, OsnapMode mode, const OdGePoint3d& point) {
    drawSign(context, signOf(mode), point, OdCmEntityColor(0, 255, 255), kTwoPixelsWide);
}

void drawCentreCross(OdGiViewportDraw& context, const OdGePoint3d& point) {
    drawSign(context, {{{0, 1}, {0, -1}}, {{1, 0}, {-1, 0}}}, point, OdCmEntityColor::fromIndex(7), 0);
}

double screenPixelAt(const OdGiViewportDraw& context, const OdGePoint3d& point) {
    return qGuiApp->devicePixelRatio() / context.viewport().getNumPixelsInUnitSquare(point).x;
}
