#pragma once

#include "core/quantity/model/linear_dimension_data.h"
#include "core/quantity/model/polygon2d.h"

class WfQuantityDetailItem;

/// One piece of an item's geometry, in the world coordinates of its layout. Which members count depends on its type.
/// It lives until its table's sigDetailSubItemRemoved; every setter announces a change.
class WfQuantityDetailSubItem {
public:
    WfQuantityDetailSubItem(WfQuantityDetailItem& item, int id, int type) : m_item(item), m_id(id), m_type(type) {}

    WfQuantityDetailItem* item() const { return &m_item; }
    int id() const { return m_id; }
    int type() const { return m_type; }
    /// An invisible part still counts in the values.
    bool isVisible() const { return m_visible; }
    void setVisible(bool visible);

    /// Of a length: a line segment or a circular arc; null at first. Other curves raise eInvalidInput.
    const OdGeCurve3d* curve() const { return m_curve.get(); }
    void setCurve(const OdGeCurve3d& curve);
    /// Of an area; null at first.
    const WfPolygon2d* polygon() const { return m_polygon.get(); }
    void setPolygon(const WfPolygon2d& polygon);
    /// Of an angle, whose vertex is the second.
    OdGePoint3d point1() const { return pointAt(0); }
    OdGePoint3d point2() const { return pointAt(1); }
    OdGePoint3d point3() const { return pointAt(2); }
    void setPoints(const OdGePoint3d& a, const OdGePoint3d& vertex, const OdGePoint3d& c) {
        setPointList({a, vertex, c});
    }
    /// Of a marker or a difference cloud.
    const OdGePoint3dArray& pointList() const { return m_points; }
    void setPointList(const OdGePoint3dArray& points);
    /// Of a count or a text.
    OdGePoint3d position() const { return pointAt(0); }
    void setPosition(double x, double y) { setPointList({{x, y, 0}}); }
    const QString& text() const { return m_text; }
    void setText(const QString& text);
    /// Null at first.
    const WfLinearDimensionData* linearDimension() const { return m_dimension.get(); }
    void setLinearDimension(const WfLinearDimensionData& dimension);

    /// The user has put the label of a length or area somewhere.
    bool isLabelPlaced() const { return m_labelPlaced; }
    void setLabelPlaced(bool placed);
    OdGePoint3d labelPosition() const { return OdGePoint3d(m_labelPosition); }
    void setLabelPosition(double x, double y);

    /// The lines and arcs of a length, an area or an angle. A circle is whole, also for a part that is half of it.
    WfCurveList curves() const;
    OdGePoint3dArray gripPoints() const;

private:
    WfCurvePtr wholeCurve() const;
    OdGePoint3d pointAt(size_t index) const { return index < m_points.size() ? m_points[index] : OdGePoint3d(); }
    template <class T> void change(T& member, const T& value);
    template <class T> void change(std::unique_ptr<T>& member, const T& value);

    WfQuantityDetailItem& m_item;
    int m_id, m_type;
    bool m_visible = true, m_labelPlaced = false;
    OdGePoint2d m_labelPosition;
    WfCurvePtr m_curve;
    std::unique_ptr<WfPolygon2d> m_polygon;
    std::unique_ptr<WfLinearDimensionData> m_dimension;
    OdGePoint3dArray m_points;
    QString m_text;
};
