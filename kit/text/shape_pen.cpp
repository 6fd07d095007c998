/*
 * Runs the byte instructions of a shape and collects the strokes that the pen draws. Each shape is
 * read up to its end instruction, and steps, vectors and arcs all come down to moves, which are
 * scaled and add points while the pen is down. Subshapes run on the same pen, so place, scale and
 * saved places carry over between them. Limits on depth, steps and coordinates make even senseless
 * instructions come to an end.
 */
#include "kit/text/shape_pen_p.h"

#include "kit/text/byte_reader_p.h"
#include "kit/text/shx_font.h"

#include <QPointF>
#include <QtMath>

namespace {

// The values are the bytes in the font, so the order matters. From 16 on, a byte is a vector with
// its length and direction in it.
enum Instruction : uint8_t {
    End,
    PenDown,
    PenUp,
    Divide,
    Multiply,
    Push,
    Pop,
    Subshape,
    Step,
    Steps,
    OctantArc,
    FractionalArc,
    BulgeArc,
    BulgeArcs,
    VerticalOnly,
    FirstVector = 16
};

constexpr int kMaxDepth = 16;
constexpr size_t kMaxStack = 32;
constexpr int kMaxSteps = 100'000;
constexpr double kMaxCoordinate = 1e9;
constexpr double kOctant = M_PI / 4;
// 11.25 degrees: a full circle has 32 pieces.
constexpr double kArcStep = M_PI / 16;

QPointF polar(double radius, double angle) {
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

QPointF readStep(ByteReader& in) {
    const double x = in.read<int8_t>();
    return {x, double(in.read<int8_t>())};
}

class ShapePen {
public:
    explicit ShapePen(const OdShxFont& font) : m_font(font) {}

    OdGlyph draw(uint16_t code) {
        run(code);
        endStroke();
        // The advance is simply where the pen comes to rest.
        m_glyph.advance = {float(m_place.x()), float(m_place.y())};
        return std::move(m_glyph);
    }

private:
    void run(uint16_t code) {
        // Stops shapes that call themselves, directly or through others.
        if (m_depth == kMaxDepth)
            return;
        ++m_depth;
        // Also holds for subshapes; on return the pen stays as the subshape left it.
        m_down = true;
        ByteReader in(m_font.instructions(code));
        // The count goes on across subshapes and moves, so it limits the whole glyph and not one
        // shape.
        while (++m_steps < kMaxSteps) {
            const auto instruction = in.read<uint8_t>();
            if (instruction == End)
                break;
            if (instruction == VerticalOnly)
                skip(in);
            else
                execute(instruction, in);
        }
        --m_depth;
    }

    /// Reads one instruction with its operands by running it on a pen that goes nowhere.
    void skip(ByteReader& in) {
        ShapePen idle(m_font);
        // At this depth run() returns at once, so a skipped subshape has its operands read but
        // isn't run.
        idle.m_depth = kMaxDepth;
        idle.m_down = false;
        idle.m_steps = m_steps;
        idle.execute(in.read<uint8_t>(), in);
        // Taken back, so that skipped instructions count towards the limit too.
        m_steps = idle.m_steps;
    }

    void execute(uint8_t instruction, ByteReader& in) {
        switch (instruction) {
        case PenDown: m_down = true; break;
        case PenUp: m_down = false; break;
        // A zero counts as 1, which avoids a division by zero here and a scale of zero below.
        case Divide: m_scale /= std::max<int>(1, in.read<uint8_t>()); break;
        case Multiply: m_scale *= std::max<int>(1, in.read<uint8_t>()); break;
        case Push: push(); break;
        case Pop: pop(); break;
        case Subshape: subshape(in); break;
        case Step: step(in, false); break;
        case BulgeArc: step(in, true); break;
        case Steps:
        case BulgeArcs: steps(in, instruction == BulgeArcs); break;
        case OctantArc:
        case FractionalArc: octantArc(in, instruction == FractionalArc); break;
        default:
            if (instruction >= FirstVector)
                vector(instruction);
        }
    }

    void push() {
        // Saves the place alone; scale and pen position aren't restored by pop().
        if (m_stack.size() < kMaxStack)
            m_stack.push_back(m_place);
    }

    void pop() {
        if (m_stack.empty())
            return;
        // Otherwise the next move would be joined to the old stroke by a line.
        endStroke();
        m_place = m_stack.back();
        m_stack.pop_back();
    }

    void subshape(ByteReader& in) {
        const uint16_t code = m_font.kind() == OdShxFont::Kind::Unicode ? in.readBigEndian16() : in.read<uint8_t>();
        // In big fonts, zero announces a longer form with a two-byte code and a box.
        if (code == 0 && m_font.kind() == OdShxFont::Kind::BigFont)
            partInBox(in);
        else
            run(code);
    }

    void partInBox(ByteReader& in) {
        const uint16_t code = in.readBigEndian16();
        const QPointF corner = readStep(in);
        const double width = in.read<uint8_t>(), height = in.read<uint8_t>();
        const double cellWidth = m_font.cellWidth() > 0 ? m_font.cellWidth() : m_font.above();
        const QPointF place = m_place, scale = m_scale;
        m_down = false;
        // Moves with the pen up and in the old scale, before the scale of the part is set.
        moveBy(corner);
        // Fits the font's cell into the box: with a cell of 8 by 8 and a box of 4 by 8, x is
        // halved and y stays.
        m_scale = {scale.x() * width / cellWidth, scale.y() * height / m_font.above()};
        run(code);
        endStroke();
        m_place = place;
        m_scale = scale;
    }

    void vector(uint8_t instruction) {
        // The x share of the 16 directions, counter-clockwise from the right; y is the same table
        // a quarter turn back. The ends lie on a square, so diagonals are longer: 0x24 moves by
        // (0, 2) and 0x21 by (2, 1).
        static constexpr double kRun[] = {1, 1, 1, .5, 0, -.5, -1, -1, -1, -1, -1, -.5, 0, .5, 1, 1};
        const int direction = instruction & 15;
        moveBy(QPointF(kRun[direction], kRun[(direction + 12) % 16]) * (instruction >> 4));
    }

    void step(ByteReader& in, bool bulged) {
        const QPointF chord = readStep(in);
        bend(chord, bulged ? in.read<int8_t>() : 0, in);
    }

    void steps(ByteReader& in, bool bulged) {
        // A step of (0, 0) ends the list and has no bulge behind it.
        for (QPointF chord = readStep(in); !chord.isNull(); chord = readStep(in))
            bend(chord, bulged ? in.read<int8_t>() : 0, in);
    }

    void bend(QPointF chord, int bulge, const ByteReader& in) {
        // Asked after the operands are read, so that a step cut off by the end of the data isn't
        // drawn.
        if (!in.good())
            return;
        if (bulge == 0 || chord.isNull())
            return moveBy(chord);
        // A bulge of 127 is a half circle: the chord (2, 0) gives radius 1 and runs below the
        // chord. A negative bulge makes both sweep and radius negative, which puts the arc on the
        // other side with the same end.
        const double sweep = 4 * std::atan(bulge / 127.0);
        const double radius = std::hypot(chord.x(), chord.y()) / (2 * std::sin(sweep / 2));
        arc(radius, std::atan2(chord.y(), chord.x()) - sweep / 2 - M_PI / 2, sweep);
    }

    void octantArc(ByteReader& in, bool fractional) {
        const double begin = fractional ? in.read<uint8_t>() / 256.0 : 0;
        const double end = fractional ? in.read<uint8_t>() / 256.0 : 0;
        const double radius = fractional ? in.readBigEndian16() : in.read<uint8_t>();
        const auto octants = in.read<uint8_t>();
        const double sense = octants & 0x80 ? -1 : 1;
        // The high bit means clockwise, the next three are the first octant, and the lowest three
        // the count, where 0 is a full circle. Radius 10 with 0x02 goes a quarter turn, from the
        // right to the top.
        const int first = octants >> 4 & 7, count = octants & 7 ? octants & 7 : 8;
        // Begin and end are parts of the first and the last octant; an end of 0 means the whole of
        // it.
        if (in.good())
            arc(radius, (first + sense * begin) * kOctant, sense * (count - 1 + (end > 0 ? end : 1) - begin) * kOctant);
    }

    void arc(double radius, double start, double sweep) {
        // The small subtraction keeps a rounding error from adding a piece: a quarter circle has
        // 8.
        const int pieces = std::max(1, qCeil(std::abs(sweep) / kArcStep - 1e-6));
        for (int i = 0; i < pieces; ++i)
            moveBy(polar(radius, start + sweep * (i + 1) / pieces) - polar(radius, start + sweep * i / pieces));
    }

    void moveBy(QPointF step) {
        const QPointF target = m_place + QPointF(step.x() * m_scale.x(), step.y() * m_scale.y());
        // Written as a negation so that NaN is refused too. A refused move leaves the pen where it
        // is.
        if (++m_steps >= kMaxSteps || !(target.manhattanLength() < kMaxCoordinate))
            return;
        if (!m_down) {
            endStroke();
        } else {
            // The starting point is added only once something is drawn, so moves with the pen up
            // leave no points behind.
            if (!m_inStroke)
                addPoint(m_place);
            addPoint(target);
        }
        m_place = target;
    }

    void addPoint(QPointF point) {
        m_inStroke = true;
        m_glyph.points.push_back({float(point.x()), float(point.y())});
        m_glyph.box.add(point.x(), point.y());
    }

    void endStroke() {
        // Does nothing without an open stroke, so it can be called freely. An end is the index
        // behind the stroke's last point.
        if (std::exchange(m_inStroke, false))
            m_glyph.ends.push_back(uint32_t(m_glyph.points.size()));
    }

    const OdShxFont& m_font;
    OdGlyph m_glyph;
    QPointF m_place, m_scale{1, 1};
    std::vector<QPointF> m_stack;
    bool m_down = true, m_inStroke = false;
    int m_depth = 0, m_steps = 0;
};

} // namespace

OdGlyph drawShape(const OdShxFont& font, uint16_t code) {
    return ShapePen(font).draw(code);
}
