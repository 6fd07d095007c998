/*
 * Works out the curve values that are not plain fields of a record. Ellipse questions build a
 * geometric curve from the record for each call, and polyline points pass from plane coordinates
 * into the world. An index is checked against the points before any bulge or width is read.
 */
#include "kit/db/accessors/curve_entities.h"

#include "kit/ge/polygon.h"

OdGeVector3d OdDbEllipse::minorAxis() const {
    // The normal is brought to unit length first, so only the major axis and the ratio set the
    // size: normal (0,0,2), major axis (4,0,0) and ratio 0.5 give (0,2,0).
    return data().normal.normal().crossProduct(majorAxis()) * data().axisRatio;
}

double OdDbEllipse::startAngle() const {
    const OdGeEllipArc3d curve = ellipseOf(data());
    return curve.angleAtParam(odNormalizeAngle(curve.startAng()));
}

double OdDbEllipse::endAngle() const {
    const OdGeEllipArc3d curve = ellipseOf(data());
    // Adds the sweep to the normalized start and does not normalize the sum, which keeps the end
    // above the start: a start parameter of 3π/2 with a sweep of π gives 5π/2.
    return curve.angleAtParam(odNormalizeAngle(curve.startAng()) + curve.interval().length());
}

double OdDbEllipse::paramAtAngle(double angle) const {
    return ellipseOf(data()).paramAtAngle(angle);
}

OdGePoint3d OdDbEllipse::getPointAtParam(double parameter) const {
    return ellipseOf(data()).evalPoint(parameter);
}

OdGePoint3d OdDbPolyline::getPointAt(size_t index) const {
    return planePointToWorld(OdGePoint3d(getPoint2dAt(index), elevation()), normal());
}

OdGePoint2d OdDbPolyline::getPoint2dAt(size_t index) const {
    return elementAt(data().points, index);
}

double OdDbPolyline::getBulgeAt(size_t index) const {
    // Called only for its range check; the point itself is dropped.
    elementAt(data().points, index);
    return data().bulgeAt(index);
}

PolylineData::Widths OdDbPolyline::getWidthsAt(size_t index) const {
    elementAt(data().points, index);
    return data().widthsAt(index);
}

std::unique_ptr<OdGeCurve3d> OdDbPolyline::getSegmentAt(size_t index) const {
    if (index >= segmentCount(data()))
        throw OdError_InvalidIndex();
    return segmentOf(data(), index);
}

bool OdDbPolyline::hasWidth() const {
    // An empty optional differs from 0.0, so a polyline with varying widths counts as having
    // width.
    return getConstantWidth() != 0.0;
}

std::optional<double> OdDbPolyline::getConstantWidth() const {
    // The start width of the first vertex is the measure for both ends of every stored pair; a
    // single taper from 1 to 2 already gives nothing.
    const double width = data().widthsAt(0).start;
    for (const PolylineData::Widths& widths : data().widths)
        if (widths.start != width || widths.end != width)
            return std::nullopt;
    return width;
}

double OdDbPolyline::length() const {
    return odPolylineLength(data().points, data().bulges, data().closed);
}

int OdDb2dPolyline::polyType() const {
    // The spline flag is looked at before the curve flag and wins when both are set. Curve type 5
    // is quadratic; any other value counts as cubic.
    if (data().flags & Data::SplineFit)
        return data().curveType == 5 ? 2 : 3;
    return data().flags & Data::CurveFit ? 1 : 0;
}

int OdDb3dPolyline::polyType() const {
    // The same curve type 5 gives 1 here and 2 for the 2D polyline, so the two results can't be
    // compared.
    return !(data().flags & Data::SplineFit) ? 0 : data().curveType == 5 ? 1 : 2;
}

OdDb2dVertex::Type OdDb2dVertex::vertexType() const {
    if (data().flags & Data::SplineControl)
        return kSplineControl;
    return data().flags & Data::SplineFit ? kSplineFit : data().flags & Data::CurveFit ? kCurveFit : kPlain;
}

OdGePoint3d OdDb2dVertex::position() const {
    // The vertex lies in the plane of its owner: its own z is dropped for the elevation of the
    // polyline. Without such an owner the stored position is returned unchanged.
    const auto* polyline = ownerId().data<Polyline2dData>();
    return polyline ? planePointToWorld(OdGePoint3d(data().position.convert2d(), polyline->elevation), polyline->normal)
                    : data().position;
}

int OdDbFaceRecord::getVertexAt(size_t corner) const {
    return elementAt(data().corners, corner);
}
