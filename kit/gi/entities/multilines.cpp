/*
 * Draws a multiline segment by segment: the fill between its outer elements, then the elements
 * with their breaks, then the joint across the segment's start. Caps follow at the ends of an open
 * one. All steps share one order of the elements, sorted by offset, whose front and back are the
 * outer edges. The offsets and breaks come from the vertices, the looks from the multiline's
 * style, or from a default one if it has none.
 */
#include "kit/gi/entities/entities_p.h"

#include <numeric>

namespace {

class Multiline {
public:
    Multiline(Painter& painter, const MlineData& data, const MlineStyleData& look, const OdGiStyle& style)
        : m_painter(painter), m_data(data), m_look(look), m_style(style), m_closed(data.flags & MlineData::Closed) {
        // Vertices may list different numbers of elements. The smallest number counts, so that an
        // index in m_order is valid at every vertex. There has to be a first vertex.
        size_t count = data.vertices[0].elements.size();
        for (const MlineData::Vertex& vertex : data.vertices)
            count = std::min(count, vertex.elements.size());
        m_order.resize(count);
        std::iota(m_order.begin(), m_order.end(), 0);
        // The offsets at the first vertex decide for the whole multiline; equal ones keep their
        // stored order.
        std::stable_sort(m_order.begin(), m_order.end(),
                         [&](size_t a, size_t b) { return offsetOf(0, a) < offsetOf(0, b); });
    }

    void draw() {
        if (m_order.empty())
            return;
        const size_t last = m_data.vertices.size() - 1, right = m_order.front(), left = m_order.back();
        // A closed multiline has one more segment, back to vertex 0: with 4 vertices, i runs up to
        // 3 instead of 2.
        for (size_t i = 0; i < last + m_closed; ++i) {
            const size_t next = i == last ? 0 : i + 1;
            if (isFilled())
                m_painter.solid(
                    OdGiPath(std::array{corner(i, right), corner(next, right), corner(next, left), corner(i, left)}),
                    withColor(m_style, m_look.fillColor));
            for (const size_t element : m_order)
                drawPieces(i, next, element);
            if (m_look.flags & MlineStyleData::ShowJoints && (i > 0 || m_closed))
                m_painter.line(corner(i, right), corner(i, left), m_style);
        }
        if (!m_closed && !(m_data.flags & MlineData::NoStartCaps))
            drawCap(0, m_look.flags, -1);
        // The bits for the end's cap lie four places above those for the start, which are the ones
        // drawCap() tests.
        if (!m_closed && !(m_data.flags & MlineData::NoEndCaps))
            drawCap(last, m_look.flags >> 4, 1);
    }

private:
    bool isFilled() const { return m_look.flags & MlineStyleData::Fill && m_painter.showsFills(); }

    double offsetOf(size_t vertex, size_t element) const {
        const std::vector<double>& parameters = m_data.vertices[vertex].elements[element].parameters;
        return parameters.empty() ? 0 : parameters[0];
    }

    // The offset is measured along the vertex's miter, not square to a segment, so that both
    // segments at a vertex share this corner.
    OdGePoint3d corner(size_t vertex, size_t element) const {
        return m_data.vertices[vertex].position + m_data.vertices[vertex].miter * offsetOf(vertex, element);
    }

    OdGiStyle styleOf(size_t element) const {
        // A vertex may list more elements than the style describes; the surplus ones look like the
        // multiline itself.
        if (element >= m_look.elements.size())
            return m_style;
        const MlineStyleData::Element& look = m_look.elements[element];
        return withPen(m_style, look.color.isByLayer() ? m_style.color : look.color.entityColor(), look.linetype,
                       kLnWtByBlock);
    }

    void drawPieces(size_t vertex, size_t next, size_t element) {
        const std::vector<double>& parameters = m_data.vertices[vertex].elements[element].parameters;
        const OdGePoint3d start = corner(vertex, element), end = corner(next, element);
        if (parameters.size() < 2)
            return m_painter.line(start, end, styleOf(element));
        const OdGeVector3d& direction = m_data.vertices[vertex].direction;
        // After the offset come distances from the start where pieces begin and end by turns. With
        // {0.5, 0, 2, 3} one piece runs from 0 to 2 and another from 3 to the next corner, as its
        // end is not listed.
        for (size_t i = 1; i < parameters.size(); i += 2)
            m_painter.line(start + direction * parameters[i],
                           i + 1 < parameters.size() ? start + direction * parameters[i + 1] : end, styleOf(element));
    }

    /// `flags` has the cap's bits where those of the start are; `outward` is -1 at the start.
    void drawCap(size_t vertex, int flags, double outward) {
        const size_t count = m_order.size();
        if (flags & MlineStyleData::StartSquare)
            m_painter.line(corner(vertex, m_order.front()), corner(vertex, m_order.back()), m_style);
        // Arcs join the elements in pairs from the outside in. Of 5 elements, 0 joins 4 and 1
        // joins 3, while the middle one gets no arc.
        for (size_t i = 0; i < count / 2; ++i) {
            if (!(flags & (i == 0 ? MlineStyleData::StartRound : MlineStyleData::StartInnerArcs)))
                continue;
            OdGiPath arc;
            arc.start(corner(vertex, m_order[i]));
            // A bulge of 1 or -1 is a half circle; the sign makes it swell away from the
            // multiline.
            arc.bulgeTo(corner(vertex, m_order[count - 1 - i]), outward, m_data.normal);
            if (i == 0 && isFilled())
                m_painter.solid(arc, withColor(m_style, m_look.fillColor));
            m_painter.path(arc, styleOf(m_order[i]));
        }
    }

    Painter& m_painter;
    const MlineData& m_data;
    const MlineStyleData& m_look;
    const OdGiStyle& m_style;
    const bool m_closed;
    std::vector<size_t> m_order; ///< The elements from right to left.
};

} // namespace

void draw(Painter& painter, const MlineData& multiline, const OdGiStyle& style) {
    static const MlineStyleData plain;
    const auto* look = multiline.style.data<MlineStyleData>();
    if (multiline.vertices.size() > 1)
        Multiline(painter, multiline, look ? *look : plain, style).draw();
}
