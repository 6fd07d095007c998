/*
 * Turns the records of a 16-bit metafile into a list of areas, lines, texts and bitmaps. The
 * player cuts the file into records and offers each one to the settings, then to the object table,
 * then to the drawing methods. Settings and selected objects are copied into one current state,
 * which the drawing methods read. Coordinates pass through the window's origin and extent at the
 * moment they are read, so records must be played in file order. Parts are appended as they are
 * drawn, which makes their order the order from below to above.
 */
#include "kit/gi/entities/metafile_p.h"

#include "kit/base/code_page.h"
#include "kit/ge/angle.h"
#include "kit/ge/polygon.h"
#include "kit/gi/entities/image_files_p.h"
#include "kit/gi/entities/metafile_shapes_p.h"

#include <QImage>

using dwg::ByteReader;

namespace {

constexpr size_t kFileHeader = 18;

enum Function : uint16_t {
    kEnd = 0,
    kSaveState = 0x001E,
    kMakePalette = 0x00F7,
    kFillMode = 0x0106,
    kRestoreState = 0x0127,
    kSelectClipRegion = 0x012C,
    kSelectObject = 0x012D,
    kTextAlignment = 0x012E,
    kMakeBitmapBrush = 0x0142,
    kDeleteObject = 0x01F0,
    kMakePatternBrush = 0x01F9,
    kGroundColor = 0x0201,
    kTextColor = 0x0209,
    kWindowOrigin = 0x020B,
    kWindowExtent = 0x020C,
    kMoveWindow = 0x020F,
    kLineTo = 0x0213,
    kMoveTo = 0x0214,
    kMakePen = 0x02FA,
    kMakeFont = 0x02FB,
    kMakeBrush = 0x02FC,
    kPolygon = 0x0324,
    kPolyline = 0x0325,
    kScaleWindow = 0x0410,
    kClipToRectangle = 0x0416,
    kEllipse = 0x0418,
    kRectangle = 0x041B,
    kPlainText = 0x0521,
    kPolygons = 0x0538,
    kRoundRectangle = 0x061C,
    kFill = 0x061D,
    kMakeRegion = 0x06FF,
    kArc = 0x0817,
    kPie = 0x081A,
    kChord = 0x0830,
    kFillOrBitmap = 0x0940,
    kText = 0x0A32,
    kStretchBitmap = 0x0B41,
    kPlaceBitmap = 0x0D33,
    kStretchBitmapInStripes = 0x0F43,
};

// Width is already in the picture's units. A pen has either a width or dashes, since makePen
// leaves wide pens solid.
struct Pen {
    bool isVisible = true;
    OdRgb color = 0;
    double width = 0;
    int dashes = 0; ///< An index to kDashes.
};
struct Brush {
    bool isVisible = true;
    OdRgb color = 0xFFFFFF;
};
struct Font {
    // Kept with its sign, because text() reads a negative height differently from a positive one.
    int height = 0;
    double angle = 0;
    OdCodePageId codePage = CP_ANSI_1252;
    OdString typeface;
};
struct Palette {};
using Region = OdGeExtents2d; ///< The box is all that we look at.

/// In pixels of the screen that the picture was made for.
const std::vector<double> kDashes[] = {{}, {18, 6}, {3, 3}, {9, 6, 3, 6}, {9, 3, 3, 3, 3, 3}};

// The file keeps red in the lowest byte, while OdRgb has it above green and blue. For example,
// 0x000000FF becomes 0xFF0000. The highest byte is dropped.
OdRgb colorOf(uint32_t word) {
    return (word & 0xFF) << 16 | (word & 0xFF00) | (word >> 16 & 0xFF);
}

// A character set that isn't in the table falls back to 1252, so text is decoded in any case.
OdCodePageId codePageOf(uint8_t characterSet) {
    constexpr std::pair<uint8_t, OdCodePageId> kPages[] = {
        {128, CP_ANSI_932},  {129, CP_ANSI_949},  {134, CP_ANSI_936},  {136, CP_ANSI_950},
        {161, CP_ANSI_1253}, {162, CP_ANSI_1254}, {177, CP_ANSI_1255}, {178, CP_ANSI_1256},
        {186, CP_ANSI_1257}, {204, CP_ANSI_1251}, {222, CP_ANSI_874},  {238, CP_ANSI_1250}};
    const auto* found =
        std::find_if(std::begin(kPages), std::end(kPages), [&](auto& page) { return page.first == characterSet; });
    return found == std::end(kPages) ? CP_ANSI_1252 : found->second;
}

class Player {
public:
    // Good for one call only, as the picture is moved out at the end.
    MetafilePicture play(dwg::ByteSpan file) {
        try {
            constexpr size_t kMostParts = 1'000'000;
            ByteReader in(file, kFileHeader);
            // Six bytes are the size and the function, the least that a record can hold. The limit
            // on parts is checked between records, so a single record may still go beyond it.
            while (in.left() >= 6 && m_picture.parts.size() < kMostParts) {
                // Sizes are stored in 16-bit words and include these six bytes. The sum is done in
                // 64 bits because doubling a large 32-bit size would overflow.
                const uint64_t size = 2ull * in.u32();
                const uint16_t function = in.u16();
                // A size below 6 would wrap around in the subtraction below, and there would be no
                // telling where the next record begins.
                if (function == kEnd || size < 6)
                    break;
                // The reader moves past the whole record before anything in it is interpreted.
                // However much or little a handler reads, the next record starts in the right
                // place.
                take(function, in.take(size - 6));
            }
        } catch (const dwg::Damage&) {
            // What was drawn so far is worth showing.
        }
        // A bitmap that is the whole picture is stretched over all of it, whatever box its record
        // gave.
        if (m_picture.parts.size() == 1)
            if (auto* bitmap = std::get_if<MetafilePicture::Bitmap>(&m_picture.parts.front()))
                bitmap->box = {{0, 0}, OdGePoint2d() + m_picture.size}; // Some metafiles have no window.
        return std::move(m_picture);
    }

private:
    /// What a saved state brings back.
    struct State {
        // Objects are held by value, so deleting or replacing the slot that one was selected from
        // doesn't change what is drawn next.
        Pen pen;
        Brush brush;
        Font font;
        OdRgb textColor = 0, groundColor = 0xFFFFFF;
        uint16_t textAlignment = 0;
        // Matters only to polygons(), which decides by it whether loops are filled together or one
        // by one.
        bool fillsOverlaps = false;
        // In the picture's units, already converted by placeOf.
        OdGePoint2d position;
        // Empty means that nothing but the picture's own border limits drawing.
        std::optional<OdGeExtents2d> clip;
    };

    static int16_t number(ByteReader& in) { return in.get<int16_t>(); }

    // Maps window coordinates to the picture and turns y over, since y grows downwards in the
    // window and upwards in the picture. With origin (0, 0), extent (200, 100) and size (200,
    // 100), the point (50, 25) lands at (50, 75). A negative extent mirrors that axis. The extent
    // is a divisor here, which is why setWindow turns zeros away.
    OdGePoint2d placeOf(double x, double y) const {
        const OdGeVector2d& size = m_picture.size;
        return {(x - m_origin.x) / m_extent.x * size.x, (1 - (y - m_origin.y) / m_extent.y) * size.y};
    }
    // Uses the vertical scale. The extent's sign is dropped so that a window turned upside down
    // doesn't make lengths negative.
    double lengthOf(double length) const { return length * m_picture.size.y / std::abs(m_extent.y); }

    /// Most parameters hold y before x.
    OdGePoint2d point(ByteReader& in) const {
        // The variables of one declaration are initialized from left to right, so y is read first.
        // Passing both calls straight to placeOf would leave their order open.
        const int y = number(in), x = number(in);
        return placeOf(x, y);
    }
    /// Lists of points hold x first.
    OdGePoint2dArray points(ByteReader& in, size_t count) const {
        OdGePoint2dArray result;
        for (; count > 0; --count) {
            const int x = number(in), y = number(in);
            result.push_back(placeOf(x, y));
        }
        return result;
    }
    OdGeExtents2d box(ByteReader& in) const {
        // The corners may turn out the other way round when an extent is negative. boxOf accepts
        // them in any order.
        const OdGePoint2d lowerRight = point(in), upperLeft = point(in);
        return boxOf(lowerRight, upperLeft);
    }
    /// The same by its size and its upper left corner.
    OdGeExtents2d sizedBox(ByteReader& in) const {
        // A negative height or width is fine: top 10 with height -10 spans 0 to 10, because boxOf
        // sorts the corners after the conversion.
        const int height = number(in), width = number(in), top = number(in), left = number(in);
        return boxOf(placeOf(left, top), placeOf(left + width, top + height));
    }

    // The first two methods return whether the function was theirs, and draw gets what is left.
    // Damage is caught here and not only in play, so that one bad record costs no more than
    // itself.
    void take(uint16_t function, dwg::ByteSpan parameters) {
        ByteReader in(parameters);
        try {
            if (!takeSetting(function, in) && !takeObject(function, in))
                draw(function, in);
        } catch (const dwg::Damage&) {
            // The next record begins where it should.
        }
    }

    // Returns true for every function it knows, even if the record changed nothing. Otherwise the
    // record would be offered to the other methods too.
    bool takeSetting(uint16_t function, ByteReader& in) {
        switch (function) {
        case kSaveState:
            // The limit keeps a file with nothing but saves from piling up states.
            if (m_saved.size() < 100)
                m_saved.push_back(m_state);
            return true;
        case kRestoreState:
            if (!m_saved.empty()) {
                // The window and the object table are not part of the state, so they stay as they
                // are.
                m_state = m_saved.back();
                m_saved.pop_back();
            }
            return true;
        case kWindowOrigin:
        case kWindowExtent:
        case kMoveWindow:
        case kScaleWindow: setWindow(function, in); return true;
        case kTextColor: m_state.textColor = colorOf(in.u32()); return true;
        case kGroundColor: m_state.groundColor = colorOf(in.u32()); return true;
        case kTextAlignment: m_state.textAlignment = in.u16(); return true;
        case kFillMode: m_state.fillsOverlaps = in.u16() == 2; return true;
        case kMoveTo: m_state.position = point(in); return true;
        // Can only shrink the current clip, whereas selecting a region replaces it.
        case kClipToRectangle: m_state.clip = commonPart(clip(), box(in)); return true;
        default: return false;
        }
    }

    void setWindow(uint16_t function, ByteReader& in) {
        if (function == kScaleWindow) {
            // Parameters are stored last to first, and each divisor comes before its factor. An
            // extent of 1000 with x = 1 and xDivisor = 2 becomes 500.
            const double yDivisor = number(in), y = number(in), xDivisor = number(in), x = number(in);
            // A zero divisor can't be used, and a zero factor would leave an extent that placeOf
            // can't divide by.
            if (x != 0 && y != 0 && xDivisor != 0 && yDivisor != 0)
                m_extent = {m_extent.x * x / xDivisor, m_extent.y * y / yDivisor};
            return;
        }
        const double y = number(in), x = number(in);
        if (function == kWindowOrigin)
            m_origin = {x, y};
        else if (function == kMoveWindow)
            m_origin += OdGeVector2d(x, y);
        else if (x != 0 && y != 0)
            m_extent = {x, y};
        // The size follows the window only until the first part is drawn. After that, parts
        // already stand in units of this size, so a later window changes how points are mapped but
        // not the size. An extent of (-300, 200) gives a size of (300, 200).
        if (m_picture.parts.empty())
            m_picture.size = {std::abs(m_extent.x), std::abs(m_extent.y)};
    }

    using Object = std::variant<Pen, Brush, Font, Palette, Region>;

    /// Every kind takes a slot, whatever we do with it.
    bool takeObject(uint16_t function, ByteReader& in) {
        switch (function) {
        case kMakePen: keep(makePen(in)); return true;
        case kMakeBrush: keep(makeBrush(in)); return true;
        case kMakeFont: keep(makeFont(in)); return true;
        // The empty object only holds the slot. If a pen, a palette and a brush are made in turn,
        // the file refers to the brush as 2, and without this it would sit at 1.
        case kMakePalette: keep(Palette()); return true;
        case kMakeBitmapBrush:
        // Patterns are not drawn as such: the rest of the record is read as a bitmap and becomes
        // one plain colour.
        case kMakePatternBrush: keep(Brush{true, meanColorOf(in.take(in.left()))}); return true;
        case kMakeRegion: keep(makeRegion(in)); return true;
        case kSelectObject: select(in.u16()); return true;
        case kSelectClipRegion: {
            // get_if returns null for a null pointer as well as for another kind of object, so an
            // empty slot needs no check of its own. In either case the clip is lifted.
            const auto* region = std::get_if<Region>(objectAt(in.u16()));
            m_state.clip = region ? std::optional(*region) : std::nullopt;
            return true;
        }
        case kDeleteObject:
            // The slot is emptied and not erased, because erasing would shift the numbers of all
            // objects after it.
            if (const size_t slot = in.u16(); slot < m_objects.size())
                m_objects[slot].reset();
            return true;
        default: return false;
        }
    }

    /// Objects take the lowest free slot.
    void keep(Object object) {
        // Slots are addressed by 16-bit numbers, so an object beyond this count could never be
        // selected.
        constexpr size_t kMostObjects = 0x10000;
        // With slots 0 to 2 taken and 1 deleted, the next object goes to 1. The file counts on
        // this rule, as it never states the slot of a new object.
        const auto free = std::find(m_objects.begin(), m_objects.end(), std::nullopt);
        if (free != m_objects.end())
            *free = std::move(object);
        else if (m_objects.size() < kMostObjects)
            m_objects.emplace_back(std::move(object));
    }

    // Null for a slot that is out of range or empty. The pointer refers into the table, so it must
    // not be kept across a call of keep.
    const Object* objectAt(size_t slot) const {
        return slot < m_objects.size() && m_objects[slot] ? &*m_objects[slot] : nullptr;
    }

    Pen makePen(ByteReader& in) const {
        constexpr size_t kInvisible = 5;
        // The lowest four bits hold the line style; the others are ignored.
        const size_t style = in.u16() & 0xF;
        const int width = number(in);
        in.skip(2);
        const OdRgb color = colorOf(in.u32());
        // Widths up to 1 become 0, the thinnest line, and only such pens keep their dashes. Style
        // 2 gives the dashes {3, 3} at width 1 but a solid line at width 5. The check against the
        // size of kDashes keeps the index valid for dashesOfPen.
        return {style != kInvisible, color, width > 1 ? lengthOf(width) : 0,
                width <= 1 && style < std::size(kDashes) ? int(style) : 0};
    }

    // Any style but the invisible one fills with the plain colour, hatches included.
    static Brush makeBrush(ByteReader& in) {
        constexpr uint16_t kInvisible = 1;
        const bool isVisible = in.u16() != kInvisible;
        return {isVisible, colorOf(in.u32())};
    }

    static OdRgb meanColorOf(dwg::ByteSpan bitmap) {
        // Scaling smoothly to a single pixel does the averaging, and the mask removes its alpha. A
        // bitmap that can't be read counts as medium grey, so the brush still fills.
        const QImage image = largestBitmapIn(bitmap);
        return image.isNull()
                   ? 0x808080
                   : image.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixel(0, 0) & 0xFFFFFF;
    }

    static Font makeFont(ByteReader& in) {
        Font font;
        font.height = number(in);
        in.skip(2);
        // Stored in tenths of a degree: 900 is a quarter turn.
        font.angle = odToRadians(number(in) / 10.0);
        in.skip(7); // The angle of the letters, weight and lines.
        font.codePage = codePageOf(in.u8());
        in.skip(4);
        std::string name;
        while (in.left() > 0)
            name += char(in.u8());
        // The name ends at the first zero, and what follows it in the record is ignored. Without a
        // zero, find returns npos and substr keeps everything. The code page must be known by now.
        font.typeface = odDecodeText(name.substr(0, name.find('\0')), font.codePage);
        return font;
    }

    Region makeRegion(ByteReader& in) const {
        in.skip(14); // Its kind, size and counts.
        const OdGePoint2dArray corners = points(in, 2);
        return boxOf(corners[0], corners[1]);
    }

    // The kind of the object decides what is replaced. Palettes, regions and empty slots leave the
    // state alone.
    void select(size_t slot) {
        const Object* object = objectAt(slot);
        if (const auto* pen = std::get_if<Pen>(object))
            m_state.pen = *pen;
        else if (const auto* brush = std::get_if<Brush>(object))
            m_state.brush = *brush;
        else if (const auto* font = std::get_if<Font>(object))
            m_state.font = *font;
    }

    void draw(uint16_t function, ByteReader& in) {
        switch (function) {
        case kLineTo: {
            const OdGePoint2d end = point(in);
            // The exchange yields the old position and stores the new one, so successive records
            // join up. It happens even if the pen is invisible.
            return line({std::exchange(m_state.position, end), end});
        }
        // The reader is passed by reference, so the count is read before the points that follow
        // it.
        case kPolyline: return line(points(in, in.u16()));
        case kPolygon: return shapes({points(in, in.u16())});
        case kPolygons: return polygons(in);
        case kRectangle: return shapes({cornersOf(box(in))});
        case kRoundRectangle: return roundRectangle(in);
        case kEllipse: return shapes({ellipseIn(box(in), 0, Od2PI)});
        case kArc:
        case kPie:
        case kChord: return arc(function, in);
        case kFill: return fill(in, 0);
        case kFillOrBitmap:
        case kStretchBitmap:
        case kStretchBitmapInStripes:
        case kPlaceBitmap: return bitmap(function, in);
        case kText:
        case kPlainText: return text(function, in);
        default: return;
        }
    }

    static OdGeExtents2d boxOf(const OdGePoint2d& a, const OdGePoint2d& b) {
        OdGeExtents2d box;
        box.addPoint(a);
        box.addPoint(b);
        return box;
    }

    static OdGeExtents2d commonPart(const OdGeExtents2d& a, const OdGeExtents2d& b) {
        return {{std::max(a.minPoint().x, b.minPoint().x), std::max(a.minPoint().y, b.minPoint().y)},
                {std::min(a.maxPoint().x, b.maxPoint().x), std::min(a.maxPoint().y, b.maxPoint().y)}};
    }

    // The corners go around the box in order, without repeating the first; shapes() closes the
    // outline itself.
    static OdGePoint2dArray cornersOf(const OdGeExtents2d& box) {
        const OdGePoint2d low = box.minPoint(), high = box.maxPoint();
        return {low, {high.x, low.y}, high, {low.x, high.y}};
    }

    // Stays within the picture even when a selected region is larger.
    OdGeExtents2d clip() const {
        const OdGeExtents2d whole({0, 0}, OdGePoint2d() + m_picture.size);
        return m_state.clip ? commonPart(*m_state.clip, whole) : whole;
    }

    void line(OdGePoint2dArray points) {
        const Pen& pen = m_state.pen;
        if (!pen.isVisible || points.size() < 2)
            return;
        // Clipping comes before dashing, so dashes are made only for what is visible. Each visible
        // piece starts the pattern anew.
        for (const OdGePoint2dArray& piece : lineWithin(std::move(points), clip()))
            for (OdGePoint2dArray& dash : dashesOf(piece, dashesOfPen()))
                m_picture.parts.push_back(MetafilePicture::Line{std::move(dash), pen.color, pen.width});
    }

    /// Programs that count in finer units than pixels mean a screen's pixels all the same.
    std::vector<double> dashesOfPen() const {
        constexpr double kMostPixels = 1500;
        std::vector<double> lengths = kDashes[m_state.pen.dashes];
        // A picture of 3000 by 2000 units with a window of the same extent has a factor of max(1,
        // 3000 / 1500) = 2, so {18, 6} becomes {36, 12}. At 300 by 200 the factor is 1.
        for (double& length : lengths)
            length *= std::max(lengthOf(1), std::max(m_picture.size.x, m_picture.size.y) / kMostPixels);
        return lengths;
    }

    void area(const std::vector<OdGePoint2dArray>& loops, OdRgb color) {
        MetafilePicture::Area area{{}, color};
        // Clipping can leave a loop with too few points to enclose anything. The other loops stay
        // together in one part, so that inner ones can still cut holes by the even-odd rule.
        for (const OdGePoint2dArray& loop : loops)
            if (OdGePoint2dArray shown = polygonWithin(loop, clip()); shown.size() > 2)
                area.loops.push_back(std::move(shown));
        if (!area.loops.empty())
            m_picture.parts.push_back(std::move(area));
    }

    void shapes(const std::vector<OdGePoint2dArray>& loops) {
        // The fill goes first, as later parts lie above earlier ones and the outline must not be
        // covered.
        if (m_state.brush.isVisible)
            area(loops, m_state.brush.color);
        for (OdGePoint2dArray loop : loops) {
            // Lines aren't closed by themselves, so the first point is repeated. An empty loop has
            // no first point to take.
            if (!loop.empty())
                loop.push_back(loop.front());
            line(std::move(loop));
        }
    }

    void polygons(ByteReader& in) {
        // All the counts stand before the first point, so they must be read in a pass of their
        // own.
        std::vector<size_t> counts(in.u16());
        for (size_t& count : counts)
            count = in.u16();
        std::vector<OdGePoint2dArray> loops;
        bool turnAlike = true;
        for (const size_t count : counts) {
            loops.push_back(points(in, count));
            // Signed areas of opposite turns have a negative product: 16 and -4 give -64. One such
            // loop is enough to clear the flag. A loop without area counts as turning alike.
            turnAlike &= odSignedArea(loops.front()) * odSignedArea(loops.back()) >= 0;
        }
        // An area knows only the even-odd rule. If the loops turn alike, filling overlaps means
        // that each is filled whole, so they are drawn one by one: a square inside another stays
        // filled. A loop that turns the other way may be a hole, which only shows when the loops
        // are drawn together.
        if (!m_state.fillsOverlaps || !turnAlike)
            return shapes(loops);
        for (OdGePoint2dArray& loop : loops)
            shapes({std::move(loop)});
    }

    void roundRectangle(ByteReader& in) {
        const double height = lengthOf(number(in)), width = lengthOf(number(in));
        const OdGeExtents2d outer = box(in);
        // The corner ellipse may not be larger than the box, or the bends would overlap.
        const OdGeVector2d corner(std::min(std::abs(width), outer.diagonal().x),
                                  std::min(std::abs(height), outer.diagonal().y));
        // Both are lower left corners of corner ellipses. In a box from (0, 0) to (100, 60) with
        // corners of 20 by 10, `high` is (80, 50).
        const OdGePoint2d low = outer.minPoint(), high = outer.maxPoint() - corner;
        OdGePoint2dArray outline;
        int quarter = 0;
        // The order is upper right, upper left, lower left, lower right, matching quarters that
        // begin at 0, 90, 180 and 270 degrees. The straight sides arise where one bend is joined
        // to the next.
        for (const OdGePoint2d& at : {high, {low.x, high.y}, low, {high.x, low.y}}) {
            const OdGePoint2dArray bend = ellipseIn({at, at + corner}, OdPI2 * quarter++, OdPI2);
            outline.insert(outline.end(), bend.begin(), bend.end());
        }
        shapes({std::move(outline)});
    }

    void arc(uint16_t function, ByteReader& in) {
        const OdGePoint2d end = point(in), start = point(in);
        const OdGeExtents2d whole = box(in);
        const OdGeVector2d size = whole.diagonal();
        // Written with a negation so that a size that isn't a number is turned away too. Both
        // sizes are divisors below.
        if (!(size.x > 0) || !(size.y > 0))
            return;
        // Dividing by the size gives the angle that ellipseIn expects, which is not the one seen.
        // In an ellipse of 200 by 100, the spoke (50, 25) gives 45 degrees, though it rises by
        // only about 27.
        const auto angleOf = [&](const OdGePoint2d& point) {
            const OdGeVector2d spoke = point - whole.center();
            return std::atan2(spoke.y / size.y, spoke.x / size.x);
        };
        const double from = angleOf(start);
        OdGePoint2dArray points = ellipseIn(whole, from, odSweepAngle(from, angleOf(end)));
        // An arc stays open and unfilled. For a chord the closing line of shapes() is enough,
        // while a pie goes by way of the centre.
        if (function == kArc)
            return line(std::move(points));
        if (function == kPie)
            points.push_back(whole.center());
        shapes({std::move(points)});
    }

    void fill(ByteReader& in, size_t unused) {
        constexpr uint32_t kBlack = 0x00000042, kWhite = 0x00FF0062, kWithBrush = 0x00F00021;
        const uint32_t mixing = in.u32();
        // `unused` is the number of bytes between the mixing and the box, which differs between
        // the two records that end up here.
        in.skip(unused);
        const OdGeExtents2d box = sizedBox(in);
        // Other mixings draw nothing.
        if (mixing == kBlack || mixing == kWhite)
            area({cornersOf(box)}, mixing == kBlack ? 0 : 0xFFFFFF);
        else if (mixing == kWithBrush && m_state.brush.isVisible)
            area({cornersOf(box)}, m_state.brush.color);
    }

    void bitmap(uint16_t function, ByteReader& in) {
        constexpr size_t kWithoutBitmap = 18;
        constexpr uint32_t kAnd = 0x008800C6, kOr = 0x00EE0086, kXor = 0x00660046;
        // Without a bitmap the record has 4 bytes of mixing, 6 to pass over and 8 for the box, 18
        // in all.
        if (function == kFillOrBitmap && in.left() == kWithoutBitmap)
            return fill(in, 6);
        const uint32_t mixing = function == kPlaceBitmap ? 0 : in.u32();
        // The part of the bitmap that is wanted: nearly always all of it.
        in.skip(function == kFillOrBitmap ? 4 : function == kStretchBitmap ? 8 : 10);
        MetafilePicture::Bitmap part{sizedBox(in), {}, {}};
        const dwg::ByteSpan bytes = in.take(in.left());
        part.bytes.assign(bytes.begin(), bytes.end());
        // Combining with white by AND, or with black by OR or XOR, leaves the ground as it was.
        // That colour can therefore be treated as clear.
        if (mixing == kAnd)
            part.clear = 0xFFFFFF;
        else if (mixing == kOr || mixing == kXor)
            part.clear = 0;
        // Bitmaps aren't cut: one that touches the clip is kept whole.
        if (part.box.intersects(clip()))
            m_picture.parts.push_back(std::move(part));
    }

    void text(uint16_t function, ByteReader& in) {
        constexpr uint16_t kOnGround = 2, kClipped = 4;
        if (function == kPlainText) {
            const size_t length = in.u16();
            const dwg::ByteSpan bytes = in.take(length);
            // Strings are padded to an even length, and here the place follows: 5 letters take 6
            // bytes.
            in.skip(length % 2);
            return text(point(in), bytes, 0);
        }
        const OdGePoint2d place = point(in);
        const size_t length = in.u16();
        const uint16_t options = in.u16();
        // The rectangle is present if either flag is set, so it must be read in both cases to
        // reach the string. Only the first flag fills it.
        if (options & (kOnGround | kClipped)) {
            const OdGePoint2dArray corners = points(in, 2);
            if (options & kOnGround)
                area({cornersOf(boxOf(corners[0], corners[1]))}, m_state.groundColor);
        }
        const dwg::ByteSpan bytes = in.take(length);
        // The padding may be missing when the string ends the record.
        in.skip(std::min<size_t>(in.left(), length % 2));
        double width = 0;
        // The optional distances between letters add up to the width: 10, 12 and 8 make 30. If
        // there are none, it stays 0.
        for (size_t i = 0; i < length && in.left() >= 2; ++i)
            width += number(in);
        text(place, bytes, width / std::abs(m_extent.x) * m_picture.size.x);
    }

    void text(OdGePoint2d place, dwg::ByteSpan bytes, double width) {
        constexpr uint16_t kAtPosition = 1, kRight = 2, kMiddle = 6, kBottom = 8, kBaseline = 24;
        constexpr double kAscent = 0.9, kDescent = 0.2, kEmOfCell = 0.87;
        const uint16_t alignment = m_state.textAlignment;
        // The text starts at the current position and moves it on by the width, so that the next
        // one continues there.
        if (alignment & kAtPosition)
            place = std::exchange(m_state.position, m_state.position + OdGeVector2d(width, 0));
        const Font& font = m_state.font;
        // A negative height is the size of the font itself, and a positive one is that of the cell
        // around it: 100 gives 87 before scaling. A height of 0 draws nothing.
        const double em = lengthOf(font.height < 0 ? -font.height : font.height * kEmOfCell);
        // The middle has the bit for the right set as well, so it must be tested first and in
        // full. The same goes for the baseline and the bottom in the next line: 24 gives 0, 8
        // gives -0.2 and 0 gives 0.9.
        const double before = (alignment & kMiddle) == kMiddle ? 0.5 : alignment & kRight ? 1 : 0;
        const double below = (alignment & kBaseline) == kBaseline ? 0 : alignment & kBottom ? -kDescent : kAscent;
        const OdString string =
            odDecodeText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, font.codePage);
        // The place alone decides: text is kept whole or left out, never cut.
        if (em > 0 && !string.trimmed().isEmpty() && clip().contains(place))
            m_picture.parts.push_back(MetafilePicture::Text{string, place, font.angle, before, below, em, width,
                                                            m_state.textColor, font.typeface});
    }

    // An extent of 1 lets placeOf work before any window is set.
    OdGePoint2d m_origin, m_extent{1, 1};
    State m_state;
    std::vector<State> m_saved;
    // The index is the number by which the file refers to an object.
    std::vector<std::optional<Object>> m_objects;
    MetafilePicture m_picture;
};

} // namespace

MetafilePicture readMetafile(dwg::ByteSpan file) {
    return Player().play(file);
}
