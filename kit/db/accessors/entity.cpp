/*
 * Answers questions common to entities and curves: effective properties, extents, highlighting,
 * visibility, area, closedness and planarity. Properties fall back from the entity to its layer or
 * the database. Curve questions look at the record type first, since polylines can answer from
 * their own fields, and build a geometric curve only for the rest. Where no formula fits, the
 * curve is sampled into points, and these are tested for a common plane.
 */
#include "kit/db/accessors/entity.h"

#include "kit/db/accessors/objects.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/symbols.h"
#include "kit/ge/polygon.h"

namespace {

OdGePoint3dArray samplesOf(const OdGeCurve3d& curve) {
    OdGePoint3dArray points;
    // The tolerance grows with the curve: a diagonal of 100 gives 1e-6.
    curve.appendSamplePoints(1e-8 * curve.extents().diagonal().length(), points);
    return points;
}

bool liesInPlane(const OdGePoint3dArray& points) {
    // Up to three points share a plane in any case.
    if (points.size() < 4)
        return true;
    const auto farthest = [&](auto distance) {
        return *std::max_element(points.begin(), points.end(), [&](auto& a, auto& b) {
            return distance(a) < distance(b);
        }) - points[0];
    };
    // Takes the point farthest from the first, then the one farthest from the line through both.
    // Such a wide triangle keeps the normal steady where neighboring points would nearly coincide.
    const OdGeVector3d u = farthest([&](auto& p) { return p.distanceTo(points[0]); });
    const OdGeVector3d v = farthest([&](auto& p) { return u.crossProduct(p - points[0]).length(); });
    // Points on one line give a zero product, which has no direction; the default vector then
    // stands in for the normal.
    const OdGeVector3d normal = u.crossProduct(v).normalOr({});
    return std::all_of(points.begin(), points.end(),
                       [&](auto& p) { return std::abs(normal.dotProduct(p - points[0])) <= 1e-9 * u.length(); });
}

} // namespace

OdDbObjectId OdDbEntity::linetypeId() const {
    // A null linetype reads as by layer, but only with a database to supply that id.
    return data().linetype.isNull() && database() ? database()->header().linetypeByLayer : data().linetype;
}

OdString OdDbEntity::plotStyleName() const {
    // With this header variable set, the entity's own plot style is not looked at.
    if (database() && database()->header().vars.pstylemode)
        return "ByColor";
    constexpr const char* kNames[] = {"ByLayer", "ByBlock", "Normal"};
    const ExtraData& extra = *data().extra;
    // Types 0 to 2 have fixed names; from 3 on, the name is the key of the plot style object in
    // its dictionary.
    return extra.plotStyleType < std::size(kNames) ? kNames[extra.plotStyleType] : dictionaryKey(extra.plotStyle);
}

OdString OdDbEntity::material() const {
    const OdDbObjectId material = data().extra->material;
    return material.isValid() ? dictionaryKey(material) : "ByLayer";
}

OdResult OdDbEntity::getGeomExtents(OdGeExtents3d& extents) const {
    // The caller's extents are overwritten even when the result is eInvalidExtents.
    extents = extentsOf(data(), database());
    return extents.isValidExtents() ? eOk : eInvalidExtents;
}

void OdDbEntity::highlight(bool on, const OdDbObjectIdArray* path) const {
    const auto show = odDbGraphicsServices().highlight;
    if (!show || objectId().isNull())
        return;
    // A path that isn't empty replaces the entity's own id, so the two are not highlighted
    // together.
    if (path && !path->empty())
        show(*path, on);
    else
        show({objectId()}, on);
}

uint32_t OdDbEntity::setAttributes(OdGiSubEntityTraits*) const {
    return kDrawableIsAnEntity | (data().invisible ? kDrawableIsInvisible : kDrawableNone);
}

std::optional<double> OdDbCurve::getArea() const {
    // Area between an arc and its chord: radius 2 and a sweep of π give 2π, the half disc, and a
    // full sweep gives πab.
    const auto segmentArea = [](double a, double b, double sweep) { return a * b * (sweep - std::sin(sweep)) / 2; };
    const auto polylineArea = [](PolylineData polyline) {
        // The last bulge of an open polyline belongs to no drawn segment, so it is cleared and a
        // straight line closes the area. The polyline is passed by value, which leaves the record
        // as it was.
        if (!polyline.closed && polyline.bulges.size() == polyline.points.size() && !polyline.bulges.empty())
            polyline.bulges.back() = 0;
        return odSignedArea(polyline.points, polyline.bulges);
    };
    if (const auto* light = data().as<PolylineData>())
        return polylineArea(*light);
    if (const auto* heavy = data().as<Polyline2dData>())
        return polylineArea(lightPolylineOf(*heavy));
    const auto curve = curveOf(data());
    if (const auto* arc = dynamic_cast<const OdGeCircArc3d*>(curve.get()))
        return segmentArea(arc->radius(), arc->radius(), arc->interval().length());
    if (const auto* ellipse = dynamic_cast<const OdGeEllipArc3d*>(curve.get()))
        return segmentArea(ellipse->majorRadius(), ellipse->minorRadius(), ellipse->interval().length());
    const OdGePoint3dArray points = curve ? samplesOf(*curve) : OdGePoint3dArray();
    if (points.empty() || !liesInPlane(points))
        return std::nullopt;
    OdGeVector3d sum;
    // Adds up a fan of triangles from the first point. Summing vectors lets dents cancel out; a
    // unit square gives two products of length 1, and half their sum is 1.
    for (size_t index = 2; index < points.size(); ++index)
        sum += (points[index - 1] - points[0]).crossProduct(points[index] - points[0]);
    return sum.length() / 2;
}

bool OdDbCurve::isClosed() const {
    if (const auto* light = data().as<PolylineData>())
        return light->closed;
    if (const auto* heavy = data().as<VertexOwnerData>())
        return heavy->flags & VertexOwnerData::Closed;
    // Answered by type, so a leader whose ends meet still counts as open.
    if (data().is<LineData>() || data().is<LeaderData>())
        return false;
    const auto curve = curveOf(data());
    return curve && curve->isClosed(OdGeTol(1e-9 * curve->extents().diagonal().length()));
}

bool OdDbCurve::isPlanar() const {
    // A spline stays within the hull of its control points, so if these share a plane, the curve
    // does too.
    if (const auto* spline = data().as<SplineData>())
        return liesInPlane(nurbsOf(*spline).controlPoints());
    if (const auto* polyline = data().as<Polyline3dData>())
        return liesInPlane(pointsOf(*polyline));
    return true;
}

bool isShown(const EntityData& entity) {
    // An entity whose layer can't be read is judged by its own flag alone.
    const auto* layer = entity.layer.data<LayerData>();
    return !entity.invisible && !(layer && (layer->off || layer->frozen));
}
