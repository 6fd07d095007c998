#include "core/quantity/model/detail_sub_item.h"

#include "core/quantity/model/detail_item.h"
#include "kit/base/error.h"

template <class T> void WfQuantityDetailSubItem::change(T& member, const T& value) {
    if (member == value)
        return;
    member = value;
    m_item.subItemChanged(this);
}

template <class T> void WfQuantityDetailSubItem::change(std::unique_ptr<T>& member, const T& value) {
    if (member && *member == value)
        return;
    member = std::make_unique<T>(value);
    m_item.subItemChanged(this);
}

void WfQuantityDetailSubItem::setVisible(bool visible) {
    change(m_visible, visible);
}

void WfQuantityDetailSubItem::setCurve(const OdGeCurve3d& curve) {
    if (!dynamic_cast<const OdGeLineSeg3d*>(&curve) && !dynamic_cast<const OdGeCircArc3d*>(&curve))
        throw OdError(eInvalidInput);
    if (m_curve && m_curve->type() == curve.type() && m_curve->getSamplePoints(4) == curve.getSamplePoints(4))
        return;
    m_curve = curve.copy();
    m_item.subItemChanged(this);
}

void WfQuantityDetailSubItem::setPolygon(const WfPolygon2d& polygon) {
    change(m_polygon, polygon);
}

void WfQuantityDetailSubItem::setPointList(const OdGePoint3dArray& points) {
    change(m_points, points);
}

void WfQuantityDetailSubItem::setText(const QString& text) {
    change(m_text, text);
}

void WfQuantityDetailSubItem::setLinearDimension(const WfLinearDimensionData& dimension) {
    change(m_dimension, dimension);
}

void WfQuantityDetailSubItem::setLabelPlaced(bool placed) {
    change(m_labelPlaced, placed);
}

void WfQuantityDetailSubItem::setLabelPosition(double x, double y) {
    change(m_labelPosition, {x, y});
}

WfCurvePtr WfQuantityDetailSubItem::wholeCurve() const {
    // There may be thousands of lines, and each move of the mouse asks.
    if (!dynamic_cast<const OdGeCircArc3d*>(m_curve.get()))
        return m_curve->copy();
    for (const WfQuantityDetailSubItem* other : m_item.subItems()) {
        if (const auto circle = other->m_curve ? circleOfArcs(*m_curve, *other->m_curve) : std::nullopt)
            return circle->copy();
    }
    return m_curve->copy();
}

WfCurveList WfQuantityDetailSubItem::curves() const {
    WfCurveList curves = m_polygon ? m_polygon->segmentCurves() : WfCurveList();
    if (const auto circle = curves.size() == 2 ? circleOfArcs(*curves[0], *curves[1]) : std::nullopt) {
        curves.clear();
        curves.push_back(circle->copy());
    }
    if (m_curve)
        curves.push_back(wholeCurve());
    for (size_t index = 1; m_type == WfItemType::angle && index < m_points.size(); ++index)
        curves.push_back(std::make_unique<OdGeLineSeg3d>(m_points[index - 1], m_points[index]));
    return curves;
}

OdGePoint3dArray WfQuantityDetailSubItem::gripPoints() const {
    if (const auto* arc = dynamic_cast<const OdGeCircArc3d*>(curve()))
        return {arc->startPoint(), arcMidPoint(*arc), arc->endPoint()};
    if (m_curve)
        return {m_curve->startPoint(), m_curve->endPoint()};
    if (m_dimension)
        return {m_dimension->p1, m_dimension->p2, m_dimension->linePoint};
    if (m_type == WfItemType::count || m_type == WfItemType::text || m_type == WfItemType::angle)
        return m_points;
    OdGePoint3dArray vertices;
    for (int index = 0; m_polygon && index < m_polygon->vertexCount(); ++index)
        vertices.push_back(m_polygon->vertex(size_t(index)));
    return vertices;
}
