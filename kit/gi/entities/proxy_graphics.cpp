/*
 * Draws proxy entities from the picture stored with them: a run of sized chunks, of which some
 * draw and others change the style or the transform for the chunks after them. draw() first asks
 * proxyShow() whether to draw the picture, a box or nothing, then applies the placement and lets
 * ProxyPlayer walk the chunks in stored order. That order matters, since colour, layer, fill and
 * pushed matrices persist from chunk to chunk in the player's members. Damage inside a chunk costs
 * only the rest of that chunk, because the next one is found by size and not by where reading
 * stopped.
 */
#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/dwg/codec/bit_reader.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/text/line_layout.h"

#include <deque>

namespace {

using dwg::ByteReader;

// The values are the numbers stored in the file, so unnumbered names depend on their place:
// CircleThrough is 3, ColorIndex 14, PopMatrix 31, LightPolyline 33. Inserting a name before one
// of them would shift its number.
enum Chunk : uint32_t {
    Circle = 2,
    CircleThrough,
    Arc,
    ArcThrough,
    Polyline,
    Polygon,
    Mesh,
    Shell,
    Text,
    StyledText,
    Xline,
    Ray,
    ColorIndex,
    Layer = 16,
    Linetype = 18,
    Fill = 20,
    TrueColor = 22,
    LineWeight,
    LinetypeScale,
    PushMatrix = 29,
    PushOtherMatrix,
    PopMatrix,
    PolylineWithNormal,
    LightPolyline,
    WideText = 36,
    WideStyledText = 38,
    Ellipse = 44,
    Transparency = 51
};

// Stored in place of a table position, so setLinetype() has to test for them before it looks
// anything up.
constexpr uint32_t kLinetypeByLayer = 0x7FFF, kLinetypeByBlock = 0x7FFE;

// The whole list is cut out of the chunk before a point is stored, so the array grows from bytes
// in hand and not from the count alone. Capping the count keeps the multiplication by the point
// size within 64 bits.
OdGePoint3dArray readPoints(ByteReader& in, uint64_t count) {
    ByteReader list(in.take(std::min<uint64_t>(count, UINT32_MAX) * sizeof(OdGePoint3d)));
    OdGePoint3dArray points;
    while (list.left() > 0)
        points.push_back(list.get<OdGePoint3d>());
    return points;
}

// The flags tell which optional fields are present, and a field whose bit is clear takes no bits
// at all. The reads must therefore keep this order. Braced initialisers are used for points and
// vectors because they evaluate their reads from left to right, which call arguments don't
// guarantee.
PolylineData readLightPolyline(dwg::BitReader in, OdDb::DwgVersion version) {
    PolylineData polyline;
    const uint16_t flags = in.bs();
    polyline.closed = flags & 512;
    polyline.constantWidth = flags & 4 ? in.bd() : 0;
    polyline.elevation = flags & 8 ? in.bd() : 0;
    polyline.thickness = flags & 2 ? in.bd() : 0;
    if (flags & 1)
        polyline.normal = OdGeVector3d{in.bd(), in.bd(), in.bd()};
    // The counts stand together ahead of the lists, so they are read before the first point.
    const uint64_t points = in.bl(), bulges = flags & 16 ? in.bl() : 0, ids = flags & 1024 ? in.bl() : 0,
                   widths = flags & 32 ? in.bl() : 0;
    // An item takes at least two bits, so a byte holds four at most: 400 items ask for 100 bytes
    // here, before the loops start to fill arrays on the word of the counts.
    in.need((points + bulges + ids + widths) / 4);
    // From R2000 on, a coordinate after the first point is coded against the same coordinate of
    // the point before, which is why the last point is carried along. The first point, and every
    // point up to R14, is stored in full.
    for (OdGePoint2d last; polyline.points.size() < points; polyline.points.push_back(last))
        last = polyline.points.empty() || version <= OdDb::vR14 ? OdGePoint2d{in.rd(), in.rd()}
                                                                : OdGePoint2d{in.dd(last.x), in.dd(last.y)};
    while (polyline.bulges.size() < bulges)
        polyline.bulges.push_back(in.bd());
    while (polyline.vertexIds.size() < ids)
        polyline.vertexIds.push_back(int32_t(in.bl()));
    while (polyline.widths.size() < widths)
        polyline.widths.push_back({in.bd(), in.bd()});
    // Data that ran out midway gives an empty polyline instead of one with made-up vertices.
    return in.overrun() ? PolylineData() : polyline;
}

/// Plays back the picture that a program has left of its own kind of entity.
class ProxyPlayer {
public:
    ProxyPlayer(Painter& painter, const ProxyEntityData& proxy, const OdGiStyle& style)
        : m_painter(painter), m_proxy(proxy), m_entityStyle(style), m_style(style) {}
    // A picture may push more matrices than it pops. The scopes left over are ended newest first,
    // as nested scopes must be; the deque's own destructor promises no such order.
    ~ProxyPlayer() {
        while (!m_transforms.empty())
            m_transforms.pop_back();
    }

    // A chunk begins with its size, header included, and then its kind. With a size of 20, 12
    // bytes are content and the next header lies 20 bytes on. A size below 8 would stop the walk
    // from advancing properly, and one beyond the rest has no content to match, so either ends the
    // picture.
    void play() {
        constexpr size_t kHeaderSize = 8; // Of the whole and of each chunk: two numbers.
        dwg::ByteSpan rest =
            dwg::bytesOf({m_proxy.graphics.constData(), size_t(m_proxy.graphics.size())}).subspan(kHeaderSize);
        while (rest.size() >= kHeaderSize) {
            const auto size = dwg::load<uint32_t>(rest.data());
            if (size < kHeaderSize || size > rest.size())
                return;
            // The try stands inside the loop so that the step to the next chunk is still taken
            // after damage. What was drawn or set before the damage stays.
            try {
                ByteReader in(rest.subspan(kHeaderSize, size - kHeaderSize));
                playChunk(dwg::load<uint32_t>(rest.data() + 4), in);
            } catch (const dwg::Damage&) {
                // The next chunk starts where this one said it would.
            }
            rest = rest.subspan(size);
        }
    }

private:
    // Kinds that draw or move are handled here and the others go on to setTrait(). A kind may
    // leave part of its content unread, since play() moves on by the chunk's size.
    void playChunk(uint32_t kind, ByteReader& in) {
        switch (kind) {
        case Circle:
        case Arc: return arc(in, kind == Circle);
        case CircleThrough:
        case ArcThrough: return arcThrough(readPoints(in, 3), kind == CircleThrough);
        case Ellipse: return ellipse(in);
        case Polyline:
        // The normal that may follow the points is left unread.
        case PolylineWithNormal: return m_painter.polyline(readPoints(in, in.u32()), m_style);
        case Polygon: return area(OdGiPath(readPoints(in, in.u32()), true));
        case LightPolyline:
            return draw(m_painter, readLightPolyline(dwg::BitReader(in.take(in.u32())), m_proxy.graphicsVersion),
                        m_style);
        case Mesh: return mesh(in);
        case Shell: return shell(in);
        case Text:
        case WideText:
        case StyledText:
        // The wide kinds, 36 and 38, have higher numbers than the narrow ones, 10 and 11, so one
        // comparison tells them apart.
        case WideStyledText: return text(in, kind >= WideText, kind == StyledText || kind == WideStyledText);
        case Xline:
        case Ray: return infiniteLine(readPoints(in, 2), kind == Xline);
        case PushMatrix:
        // The scope outlives this call: it stays in force for later chunks until a PopMatrix or
        // the end of the player.
        case PushOtherMatrix: m_transforms.emplace_back(m_painter.at, in.get<OdGeMatrix3d>()); return;
        case PopMatrix:
            // A pop without a push is ignored, as popping an empty deque is undefined.
            if (!m_transforms.empty())
                m_transforms.pop_back();
            return;
        default: return setTrait(kind, in);
        }
    }

    // Changes the style for the chunks that follow. Values are resolved against the entity's own
    // style, not against the last trait, and a number that matches no case changes nothing.
    void setTrait(uint32_t kind, ByteReader& in) {
        switch (kind) {
        case ColorIndex: setColor(OdCmEntityColor::fromIndex(in.get<int32_t>())); break;
        // A word that gives no colour keeps the current one.
        case TrueColor: setColor(OdCmEntityColor::fromWord(in.u32()).value_or(m_style.color)); break;
        case Layer: m_style.layer = symbol(OdDbTableType::Layer, in.u32(), m_entityStyle.layer); break;
        case Linetype: setLinetype(in.u32()); break;
        case Fill: m_filled = in.u32() == 1; break;
        case LineWeight: m_style.lineWeight = withPen(m_entityStyle, {}, {}, OdLineWeight(in.u32())).lineWeight; break;
        case LinetypeScale: m_style.linetypeScale = float(in.get<double>()); break;
        case Transparency: m_style.transparency = OdCmTransparency::fromWord(in.u32()); break;
        }
    }

    void setColor(OdCmEntityColor color) { m_style.color = withColor(m_entityStyle, color).color; }

    // Table numbers leave out the two leading records, so number 0 means record 2. The sum is made
    // in size_t so that, with 64 bits, a huge number can't wrap round to a valid record.
    void setLinetype(uint32_t number) {
        constexpr uint32_t kUncounted = 2; // ByBlock and ByLayer lead the table.
        if (number == kLinetypeByLayer)
            m_style.linetype = {};
        else if (number == kLinetypeByBlock)
            m_style.linetype = m_entityStyle.linetype;
        else
            m_style.linetype = symbol(OdDbTableType::Linetype, size_t(number) + kUncounted, m_entityStyle.linetype);
    }

    // Gives the fallback when there is no database, no table, no such record or an invalid one, so
    // a bad number still leaves the style usable.
    OdDbObjectId symbol(OdDbTableType type, size_t index, OdDbObjectId otherwise) const {
        const auto* table =
            m_painter.database() ? m_painter.database()->tableId(type).data<SymbolTableData>() : nullptr;
        return table && index < table->records.size() && table->records[index].isValid() ? table->records[index]
                                                                                         : otherwise;
    }

    void area(const OdGiPath& outline) {
        m_filled ? m_painter.solid(outline, m_style) : m_painter.path(outline, m_style);
    }

    // Only a full circle can be filled, and for that it becomes a path. An open arc stays a curve
    // even while filling is on.
    void curve(const OdGeCircArc3d& arc, bool whole) {
        whole&& m_filled ? area(pathOf(arc)) : m_painter.sink.arc(m_painter.at, arc, m_style);
    }

    // A circle's content ends after the normal, so the start direction and sweep are read for arcs
    // alone.
    void arc(ByteReader& in, bool whole) {
        const auto center = in.get<OdGePoint3d>();
        const auto radius = in.get<double>();
        const auto normal = in.get<OdGeVector3d>();
        if (whole)
            return curve({center, normal, radius}, true);
        const auto start = in.get<OdGeVector3d>();
        const auto sweep = in.get<double>();
        // The lower angle must come first: a sweep of -1.5 gives the range -1.5 to 0, and one of
        // 1.5 gives 0 to 1.5, both measured from the start direction.
        curve({center, normal, start, radius, std::min(0.0, sweep), std::max(0.0, sweep)}, false);
    }

    // Points that no arc passes through are joined by straight lines instead. A full circle is
    // rebuilt from centre, normal and radius to drop the arc's end angles.
    void arcThrough(const OdGePoint3dArray& points, bool whole) {
        if (const auto arc = OdGeCircArc3d::through(points[0], points[1], points[2]))
            curve(whole ? OdGeCircArc3d(arc->center(), arc->normal(), arc->radius()) : *arc, whole);
        else
            m_painter.polyline(points, m_style);
    }

    void ellipse(ByteReader& in) {
        const auto center = in.get<OdGePoint3d>();
        const auto normal = in.get<OdGeVector3d>();
        const auto [major, minor, start, end, rotation] = in.get<std::array<double, 5>>();
        const TextPlane axes = TextPlane::turned(center, normal, rotation);
        m_painter.sink.ellipse(m_painter.at, OdGeEllipArc3d(center, axes.x * major, axes.y * minor, start, end),
                               m_style);
    }

    void infiniteLine(const OdGePoint3dArray& points, bool bothWays) {
        // Equal points give no direction to extend.
        if (points[0] != points[1])
            m_painter.sink.infiniteLine(m_painter.at, points[0], points[1] - points[0], bothWays, m_style);
    }

    void mesh(ByteReader& in) {
        // Held in 64 bits because the product of two 32-bit counts can exceed 32 bits.
        const uint64_t rows = in.u32(), columns = in.u32();
        drawGrid(m_painter, readPoints(in, rows * columns), columns, false, false, m_style);
    }

    /// The visibilities among the traits of a shell's edges; empty when all are shown.
    static dwg::ByteSpan edgeVisibilities(ByteReader& in, size_t edges) {
        // Flags that are absent count as 0. The lists present lie one after another, so those
        // ahead of the visibilities must be skipped by exact size. With flags 0x41 and 5 edges,
        // the two-byte list takes 10 bytes, padded to 12, and the visibilities are the next 20.
        const uint32_t flags = in.left() >= 4 ? in.u32() : 0;
        if (!(flags & 0x40))
            return {};
        for (const uint32_t shortList : {1, 2, 4})
            in.skip(flags & shortList ? dwg::roundUp(2 * edges, 4) : 0);
        in.skip(flags & 0x20 ? 4 * edges : 0);
        return in.take(4 * edges);
    }

    // The face list holds a size and then that many point indices; a size that isn't positive adds
    // a loop to the face before it. So 4 0 1 2 3 -3 4 5 6 is one face with a triangular hole and 7
    // edges. Faces are gathered before drawing because the visibilities come after the list and
    // need the total of edges.
    void shell(ByteReader& in) {
        const OdGePoint3dArray points = readPoints(in, in.u32());
        std::vector<std::vector<OdGiPath>> faces; // Each with its holes.
        size_t edges = 0;
        for (ByteReader list(in.take(4ull * in.u32())); list.left() > 0;) {
            // 64 bits, since the smallest 32-bit number has no positive counterpart for std::abs.
            const int64_t size = list.get<int32_t>();
            if (size > 0 || faces.empty())
                faces.emplace_back();
            OdGiPath& loop = faces.back().emplace_back();
            for (int64_t left = std::abs(size); left > 0; --left, ++edges) {
                const uint32_t index = list.u32();
                // One bad index drops the whole shell; nothing of it has been drawn yet.
                if (index >= points.size())
                    return;
                loop.lineTo(points[index]);
            }
        }
        ByteReader visible(edgeVisibilities(in, edges));
        const ValueScope<bool> alongFaces(m_painter.at.alongFaces, true);
        for (const std::vector<OdGiPath>& loops : faces) {
            m_painter.face(loops, m_style);
            if (m_filled && m_painter.showsFills())
                m_painter.sink.fill(m_painter.at, loops, undashed(m_style));
            else
                outline(loops, visible);
        }
    }

    // Takes one visibility per edge from a reader shared by the shell's faces, so loops must be
    // visited in the order shell() counted them. Once the list is used up, or if there was none,
    // edges are shown. The modulo joins the last point to the first.
    void outline(const std::vector<OdGiPath>& loops, ByteReader& visible) {
        for (const OdGiPath& loop : loops)
            for (size_t i = 0, count = loop.points().size(); i < count; ++i)
                if (visible.left() == 0 || visible.u32() != 0)
                    m_painter.line(loop.points()[i], loop.points()[(i + 1) % count], m_style);
    }

    // Reads up to the zero that ends the string, then skips to a multiple of four: ending at 7
    // skips one byte. The skip is limited to what is left, so a last string may lack its padding.
    OdString string(ByteReader& in, bool wide) const {
        QString text;
        std::string bytes;
        while (const char16_t unit = wide ? in.u16() : in.u8()) {
            if (wide)
                text += QChar(unit);
            else
                bytes += char(unit);
        }
        in.skip(std::min(in.left(), dwg::roundUp(in.position(), 4) - in.position()));
        return wide ? odDecodeEscapes(text) : odDecodeText(bytes, m_painter.fontFinder().codePage);
    }

    // Plain text has its numbers before the string and styled text has them after it, so the two
    // branches read in different order.
    void text(ByteReader& in, bool wide, bool styled) {
        const auto start = in.get<OdGePoint3d>();
        const auto [normal, direction] = in.get<std::array<OdGeVector3d, 2>>();
        TextPlane plane = TextPlane::along(start, normal, direction);
        if (!styled) {
            const auto [height, width, oblique] = in.get<std::array<double, 3>>();
            return drawRun(m_painter, odLayOutLine(string(in, wide), {&m_painter.font({}), height, width, oblique}),
                           plane, m_style);
        }
        const OdString message = string(in, wide);
        const auto [length, raw] = in.get<std::array<int32_t, 2>>();
        const auto [height, width, oblique, tracking] = in.get<std::array<double, 4>>();
        const auto [backward, upsideDown, vertical, underline, overline] = in.get<std::array<uint32_t, 5>>();
        in.skip(wide ? 16 : 0); // Bold, italic, character set, family.
        const OdString typeface = wide ? string(in, true) : OdString(), file = string(in, wide),
                       bigFont = string(in, wide);
        // A typeface name takes precedence over the font file.
        const OdFontNames names =
            typeface.isEmpty() ? OdFontNames{file, bigFont} : OdFontNames{typeface, bigFont, true};
        OdTextFormat format{&OdTextFont::find(names, m_painter.fontFinder()), height, width > 0 ? width : 1, oblique,
                            tracking > 0 ? tracking : 1};
        format.underline = underline != 0;
        format.overline = overline != 0;
        // Flipping an axis of the plane mirrors the text about its start point.
        plane.x *= backward ? -1 : 1;
        plane.y *= upsideDown ? -1 : 1;
        drawRun(m_painter, odLayOutLine(message.left(length), format, raw), plane, m_style);
    }

    Painter& m_painter;
    const ProxyEntityData& m_proxy;
    // Stays as given, as the base that traits are resolved against; m_style is the one that
    // changes.
    const OdGiStyle m_entityStyle;
    OdGiStyle m_style;
    bool m_filled = false;
    // A deque adds and removes at its end without moving the other scopes.
    std::deque<TransformScope> m_transforms;
};

// The order matches the values 0, 1 and 2 of PROXYSHOW.
enum ProxyShow { Hidden, Shown, AsBox };

// The setting counts only for standard display with a host at hand; elsewhere the picture is
// shown.
int proxyShow(const Painter& painter) {
    const OdDbHostAppServices* host = painter.database() ? painter.database()->appServices() : nullptr;
    return host && painter.options.regenType == kOdGiStandardDisplay ? host->variable("PROXYSHOW").getInt32() : Shown;
}

} // namespace

void draw(Painter& painter, const ProxyEntityData& proxy, const OdGiStyle& style) {
    if (const int mode = proxyShow(painter); mode != Shown) {
        // The box is flat, spanned by the two corners of the extents in x and y. It is left out if
        // the extents are invalid.
        const OdGeExtents2d box = extentsOf(proxy, painter.database()).convert2d();
        if (mode == AsBox && box.isValidExtents())
            painter.path(boundaryOf(std::array{box.minPoint(), box.maxPoint()}), style);
        return;
    }
    const TransformScope moved(painter.at, matrixOfRows(proxy.placement));
    // A multi-polygon stored without a picture can still be drawn from its own contents.
    if (proxy.graphics.isEmpty() && proxy.originalClass.dxfName == "MPOLYGON")
        drawMultiPolygon(painter, proxy.contents.groups, style);
    else
        ProxyPlayer(painter, proxy, style).play();
}
