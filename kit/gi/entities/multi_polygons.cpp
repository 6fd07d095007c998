/*
 * Draws an entity from its DXF groups alone, as a hatch with outlined rings over it. One pass
 * hands each group to three readers, which pick out the codes they know and fill one shared hatch.
 * Codes for a ring, a pattern line or a colour stop belong to the latest one begun, so the groups
 * have to come in their stored order. Drawing then leaves the work to the functions for hatches
 * and polylines.
 */
#include "kit/gi/entities/entities_p.h"

namespace {

/// Rings with a hatch between them. The class has no record of its own, but the groups of its DXF form say it all.
class MultiPolygon {
public:
    explicit MultiPolygon(const OdResBufChain& groups) {
        for (const OdResBuf& group : groups) {
            takeRing(group);
            takePattern(group);
            takeGradient(group);
        }
        // The offset is added after the pass, because groups 11 and 21 may follow the points that
        // they move.
        for (HatchLoopData& ring : m_hatch.loops)
            for (OdGePoint2d& point : ring.points)
                point += m_offset;
    }

    void draw(Painter& painter, const OdGiStyle& style) const {
        if (m_hatch.solidFill || m_hatch.gradient->enabled || !m_hatch.patternLines.empty())
            ::draw(painter, m_hatch, withColor(style, m_fillColor));
        // The outlines come after the fill, so that it does not cover them, and keep the entity's
        // own style.
        for (const HatchLoopData& ring : m_hatch.loops) {
            PolylineData outline;
            outline.closed = true;
            outline.points = ring.points;
            outline.bulges = ring.bulges;
            outline.elevation = m_hatch.elevation;
            outline.normal = m_hatch.normal;
            ::draw(painter, outline, style);
        }
    }

private:
    void takeRing(const OdResBuf& group) {
        const double number = group.getDouble();
        if (group.restype() == 92)
            m_hatch.loops.push_back({HatchLoopData::Polyline});
        // Before the first 92, a group 10 is a whole point of which just the height counts. From
        // then on it is the x of a ring's vertex.
        if (m_hatch.loops.empty()) {
            if (group.restype() == 10)
                m_hatch.elevation = group.getPoint3d().z;
            return;
        }
        HatchLoopData& ring = m_hatch.loops.back();
        // A 10 adds a vertex with y and bulge 0; a 20 or 42 then fills in the latest one. So a
        // ring has as many bulges as points.
        if (group.restype() == 10) {
            ring.points.push_back({number, 0});
            ring.bulges.push_back(0);
        } else if (group.restype() == 20 && !ring.points.empty()) {
            ring.points.back().y = number;
        } else if (group.restype() == 42 && !ring.points.empty()) {
            ring.bulges.back() = number;
        }
    }

    void takePattern(const OdResBuf& group) {
        const double number = group.getDouble();
        switch (group.restype()) {
        case 2: m_hatch.patternName = group.getString(); return;
        case 11: m_offset.x = number; return;
        case 21: m_offset.y = number; return;
        case 53: m_hatch.patternLines.push_back({odToRadians(number)}); return;
        case 71: m_hatch.solidFill = group.getBool(); return;
        case 75: m_hatch.style = group.getInt16(); return;
        case 210: m_hatch.normal = group.getPoint3d().asVector().normalOr(OdGeVector3d::kZAxis); return;
        }
        // Codes 43 to 49 describe the pattern line that the last 53 opened and are passed over
        // before the first.
        if (m_hatch.patternLines.empty())
            return;
        HatchData::PatternLine& line = m_hatch.patternLines.back();
        switch (group.restype()) {
        case 43: line.origin.x = number; return;
        case 44: line.origin.y = number; return;
        case 45: line.offset.x = number; return;
        case 46: line.offset.y = number; return;
        case 49: line.dashes.push_back(number); return;
        }
    }

    void takeGradient(const OdResBuf& group) {
        HatchData::Gradient& gradient = m_hatch.gradient.ensure();
        // A 63 or 421 before the first 463 colours the plain fill, a later one the stop that the
        // last 463 opened. Where both come, the later wins.
        OdCmEntityColor& color = gradient.stops.empty() ? m_fillColor : gradient.stops.back().color;
        switch (group.restype()) {
        case 63: color = OdCmEntityColor::fromIndex(group.getInt32()); return;
        case 421: color = OdCmEntityColor::fromRgb(OdRgb(group.getInt32())); return;
        case 450: gradient.enabled = group.getBool(); return;
        case 460: gradient.angle = group.getDouble(); return;
        case 461: gradient.shift = group.getDouble(); return;
        case 462: gradient.tint = group.getDouble(); return;
        case 463: gradient.stops.push_back({group.getDouble(), {}}); return;
        case 470: gradient.name = group.getString(); return;
        }
    }

    HatchData m_hatch;
    OdCmEntityColor m_fillColor = OdCmEntityColor::kByBlock; ///< That is the entity's.
    OdGeVector2d m_offset;
};

} // namespace

void drawMultiPolygon(Painter& painter, const OdResBufChain& groups, const OdGiStyle& style) {
    MultiPolygon(groups).draw(painter, style);
}
