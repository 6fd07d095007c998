#include "kit/db/accessors/entity.h"

#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/geometry/transform.h"
#include "kit/db/graphics_services.h"
#include "kit/db/records/symbols.h"
#include "kit/ge/polygon.h"

namespace {

/// One undo step where the entity is in a database.
std::optional<OdDbUndoBlock> stepOf(const OdDbObject& object) {
    return object.objectId().database() ? std::optional<OdDbUndoBlock>(std::in_place, *object.database())
                                        : std::nullopt;
}

OdGePoint3dArray samplesOf(const OdGeCurve3d& curve) {
    OdGePoint3dArray points;
    curve.appendSamplePoints(1e-8 * curve.extents().diagonal().length(), points);
    return points;
}

bool liesInPlane(const OdGePoint3dArray& points) {
    if (points.size() < 4)
        return true;
    const auto farthest = [&](auto distance) {
        return *std::max_element(points.begin(), points.end(), [&](auto& a, auto& b) {
            return distance(a) < distance(b);
        }) - points[0];
    };
    const OdGeVector3d u = farthest([&](auto& p) { return p.distanceTo(points[0]); });
    const OdGeVector3d v = farthest([&](auto& p) { return u.crossProduct(p - points[0]).length(); });
    const OdGeVector3d normal = u.crossProduct(v).normalOr({});
    return std::all_of(points.begin(), points.end(),
                       [&](auto& p) { return std::abs(normal.dotProduct(p - points[0])) <= 1e-9 * u.length(); });
}

} // namespace

OdDbObjectId OdDbEntity::blockId() const {
    return ownerId().data<EntityData>() ? ownerId().ownerId() : ownerId();
}

void OdDbEntity::change(bool subEntities, const std::function<void(EntityData&)>& apply) {
    const auto step = stepOf(*this);
    apply(*edit());
    for (const OdDbObjectId part : subEntities ? partsOf(data()) : OdDbObjectIdArray())
        apply(*OdDbEdit<EntityData>(part));
}

OdString OdDbEntity::layer() const {
    return symbolName(layerId());
}

void OdDbEntity::setLayer(OdDbObjectId layer, bool subEntities) {
    if (!layer.data<LayerData>() || (!objectId().isNull() && layer.database() != database()))
        throw OdError(eInvalidInput);
    setContext(layer.database());
    change(subEntities, [&](EntityData& entity) { entity.layer = layer; });
}

void OdDbEntity::setLayer(const OdString& name, bool subEntities) {
    const OdDbObjectId layer = requireDatabase().findSymbol(OdDbTableType::Layer, name);
    if (layer.isNull())
        throw OdError(eKeyNotFound);
    setLayer(layer, subEntities);
}

OdCmColor OdDbEntity::color() const {
    const OdString& name = data().extra->colorName;
    const int mark = name.indexOf('$');
    return {data().color, name.mid(mark + 1), name.left(std::max(mark, 0))};
}

void OdDbEntity::setColor(const OdCmColor& color, bool subEntities) {
    const OdString name =
        color.bookName().isEmpty() ? color.colorName() : OdString(color.bookName() + '$' + color.colorName());
    change(subEntities, [&](EntityData& entity) {
        entity.color = color;
        if (name == entity.extra->colorName)
            return;
        entity.extra.ensure().colorName = name;
        entity.extra.ensure().colorObject = {};
    });
}

OdDbObjectId OdDbEntity::linetypeId() const {
    return data().linetype.isNull() && database() ? database()->header().linetypeByLayer : data().linetype;
}

OdString OdDbEntity::linetype() const {
    return data().linetype.isNull() ? "ByLayer" : symbolName(data().linetype);
}

void OdDbEntity::setLinetype(OdDbObjectId linetype, bool subEntities) {
    if (!linetype.data<LinetypeData>() || (!objectId().isNull() && linetype.database() != database()))
        throw OdError(eInvalidInput);
    setContext(linetype.database());
    const bool isByLayer = linetype == linetype.database()->header().linetypeByLayer;
    change(subEntities, [&](EntityData& entity) { entity.linetype = isByLayer ? OdDbObjectId() : linetype; });
}

OdString OdDbEntity::plotStyleName() const {
    if (database() && database()->header().vars.pstylemode)
        return "ByColor";
    constexpr const char* kNames[] = {"ByLayer", "ByBlock", "Normal"};
    const ExtraData& extra = *data().extra;
    return extra.plotStyleType < std::size(kNames) ? kNames[extra.plotStyleType] : dictionaryKey(extra.plotStyle);
}

OdString OdDbEntity::material() const {
    return materialId().isValid() ? dictionaryKey(materialId()) : "ByLayer";
}

void OdDbEntity::setPropertiesFrom(const OdDbEntity& other) {
    if (!objectId().isNull() && other.database() && other.database() != database())
        throw OdError(eInvalidInput);
    setContext(other.database());
    change(true, [&](EntityData& entity) { copyProperties(other.data(), entity); });
}

OdResult OdDbEntity::getGeomExtents(OdGeExtents3d& extents) const {
    extents = extentsOf(data(), database());
    return extents.isValidExtents() ? eOk : eInvalidExtents;
}

void OdDbEntity::highlight(bool on, const OdDbObjectIdArray* path) const {
    const auto show = odDbGraphicsServices().highlight;
    if (!show || objectId().isNull())
        return;
    if (path && !path->empty())
        show(*path, on);
    else
        show({objectId()}, on);
}

uint32_t OdDbEntity::setAttributes(OdGiSubEntityTraits*) const {
    return kDrawableIsAnEntity | (data().invisible ? kDrawableIsInvisible : kDrawableNone);
}

std::unique_ptr<OdGeCurve3d> OdDbCurve::getOdGeCurve() const {
    return curveOf(data());
}

std::optional<OdGePoint3d> OdDbCurve::getStartPoint() const {
    if (const auto* ray = data().as<RayData>())
        return ray->basePoint;
    const auto curve = getOdGeCurve();
    return curve ? std::optional(curve->startPoint()) : std::nullopt;
}

std::optional<OdGePoint3d> OdDbCurve::getEndPoint() const {
    const auto curve = getOdGeCurve();
    return curve ? std::optional(curve->endPoint()) : std::nullopt;
}

std::optional<double> OdDbCurve::getArea() const {
    const auto segmentArea = [](double a, double b, double sweep) { return a * b * (sweep - std::sin(sweep)) / 2; };
    const auto polylineArea = [](PolylineData polyline) {
        if (!polyline.closed && polyline.bulges.size() == polyline.points.size() && !polyline.bulges.empty())
            polyline.bulges.back() = 0;
        return odSignedArea(polyline.points, polyline.bulges);
    };
    if (const auto* light = data().as<PolylineData>())
        return polylineArea(*light);
    if (const auto* heavy = data().as<Polyline2dData>())
        return polylineArea(lightPolylineOf(*heavy));
    const auto curve = getOdGeCurve();
    if (const auto* arc = dynamic_cast<const OdGeCircArc3d*>(curve.get()))
        return segmentArea(arc->radius(), arc->radius(), arc->interval().length());
    if (const auto* ellipse = dynamic_cast<const OdGeEllipArc3d*>(curve.get()))
        return segmentArea(ellipse->majorRadius(), ellipse->minorRadius(), ellipse->interval().length());
    const OdGePoint3dArray points = curve ? samplesOf(*curve) : OdGePoint3dArray();
    if (points.empty() || !liesInPlane(points))
        return std::nullopt;
    OdGeVector3d sum;
    for (size_t index = 2; index < points.size(); ++index)
        sum += (points[index - 1] - points[0]).crossProduct(points[index] - points[0]);
    return sum.length() / 2;
}

bool OdDbCurve::isClosed() const {
    if (const auto* light = data().as<PolylineData>())
        return light->closed;
    if (const auto* heavy = data().as<VertexOwnerData>())
        return heavy->flags & VertexOwnerData::Closed;
    if (data().is<LineData>() || data().is<LeaderData>())
        return false;
    const auto curve = getOdGeCurve();
    return curve && curve->isClosed(OdGeTol(1e-9 * curve->extents().diagonal().length()));
}

bool OdDbCurve::isPlanar() const {
    if (const auto* spline = data().as<SplineData>())
        return liesInPlane(nurbsOf(*spline).controlPoints());
    if (const auto* polyline = data().as<Polyline3dData>())
        return liesInPlane(pointsOf(*polyline));
    return true;
}

bool isShown(const EntityData& entity) {
    const auto* layer = entity.layer.data<LayerData>();
    return !entity.invisible && !(layer && (layer->off || layer->frozen));
}
