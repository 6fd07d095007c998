#include "kit/gi/entities/metafile_p.h"

#include "kit/base/code_page.h"

#include <functional>
#include <optional>
#include <variant>

using dwg::ByteReader;

namespace {

constexpr size_t kFileHeader = 18;

enum Function : uint16_t {
    kEnd = 0,
    kSaveState = 0x001E,
    kRestoreState = 0x0127,
    kSelectObject = 0x012D,
    kDeleteObject = 0x01F0,
    kWindowOrigin = 0x020B,
    kWindowExtent = 0x020C,
    kTextColor = 0x0209,
    kLineTo = 0x0213,
    kMoveTo = 0x0214,
    kMakePen = 0x02FA,
    kMakeFont = 0x02FB,
    kMakeBrush = 0x02FC,
    kClipToRectangle = 0x0416,
    kFillOrBitmap = 0x0940,
    kText = 0x0A32,
    kStretchBitmap = 0x0B41,
    kStretchBitmapInStripes = 0x0F43,
};

/// Calls `use` with each record's function and parameters until it answers false.
void forEachRecord(dwg::ByteSpan file, const std::function<bool(uint16_t, dwg::ByteSpan)>& use) {
    ByteReader in(file, kFileHeader);
    while (in.left() >= 6) {
        const uint64_t size = 2ull * in.u32();
        const uint16_t function = in.u16();
        if (function == kEnd || size < 6 || !use(function, in.take(size - 6)))
            return;
    }
}

struct Pen {
    bool isVisible = true;
    OdRgb color = 0;
};
struct Brush {
    bool isVisible = true;
    OdRgb color = 0xFFFFFF;
};
struct Font {
    int height = 0;
    OdCodePageId codePage = CP_ANSI_1252;
    OdString typeface;
};

OdRgb colorOf(uint32_t word) {
    return (word & 0xFF) << 16 | (word & 0xFF00) | (word >> 16 & 0xFF);
}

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
    MetafilePicture play(dwg::ByteSpan file) {
        forEachRecord(file, [this](uint16_t function, dwg::ByteSpan parameters) {
            ByteReader in(parameters);
            take(function, in);
            return true;
        });
        return std::move(m_picture);
    }

private:
    /// What a saved state brings back.
    struct State {
        Pen pen;
        Brush brush;
        Font font;
        OdRgb textColor = 0;
        OdGePoint2d position;
        OdGeExtents2d clip{{0, 0}, {1, 1}};
    };

    static int16_t number(ByteReader& in) { return in.get<int16_t>(); }

    /// Parameters hold y before x.
    OdGePoint2d point(ByteReader& in) const {
        const int y = number(in), x = number(in);
        return {(x - m_origin.x) / m_extent.x, 1 - (y - m_origin.y) / m_extent.y};
    }

    void take(uint16_t function, ByteReader& in) {
        switch (function) {
        case kSaveState:
            if (m_saved.size() < 100)
                m_saved.push_back(m_state);
            return;
        case kRestoreState:
            if (!m_saved.empty()) {
                m_state = m_saved.back();
                m_saved.pop_back();
            }
            return;
        case kWindowOrigin:
        case kWindowExtent: return setWindow(function, in);
        case kMakePen: return makePen(in);
        case kMakeBrush: return makeBrush(in);
        case kMakeFont: return makeFont(in);
        case kSelectObject: return select(in.u16());
        case kDeleteObject:
            if (const size_t slot = in.u16(); slot < m_objects.size())
                m_objects[slot].reset();
            return;
        case kTextColor: m_state.textColor = colorOf(in.u32()); return;
        case kMoveTo: m_state.position = point(in); return;
        case kLineTo: return lineTo(point(in));
        case kClipToRectangle: return clip(in);
        case kFillOrBitmap: return fill(in);
        case kText: return text(in);
        default: return;
        }
    }

    void setWindow(uint16_t function, ByteReader& in) {
        const double y = number(in), x = number(in);
        if (function == kWindowOrigin)
            m_origin = {x, y};
        else if (x != 0 && y != 0)
            m_extent = {x, y};
    }

    using Object = std::variant<Pen, Brush, Font>;

    /// Objects take the lowest free slot.
    void keep(Object object) {
        constexpr size_t kMostObjects = 0x10000;
        const auto free = std::find(m_objects.begin(), m_objects.end(), std::nullopt);
        if (free != m_objects.end())
            *free = std::move(object);
        else if (m_objects.size() < kMostObjects)
            m_objects.emplace_back(std::move(object));
    }

    void makePen(ByteReader& in) {
        constexpr uint16_t kInvisible = 5;
        const bool isVisible = (in.u16() & 0xF) != kInvisible;
        in.skip(4); // The width.
        keep(Pen{isVisible, colorOf(in.u32())});
    }

    void makeBrush(ByteReader& in) {
        constexpr uint16_t kInvisible = 1;
        const bool isVisible = in.u16() != kInvisible;
        keep(Brush{isVisible, colorOf(in.u32())});
    }

    void makeFont(ByteReader& in) {
        Font font;
        font.height = number(in);
        in.skip(11); // Width, angles, weight and lines.
        font.codePage = codePageOf(in.u8());
        in.skip(4);
        std::string name;
        while (in.left() > 0)
            name += char(in.u8());
        font.typeface = odDecodeText(name.substr(0, name.find('\0')), font.codePage);
        keep(std::move(font));
    }

    void select(size_t slot) {
        if (slot >= m_objects.size() || !m_objects[slot])
            return;
        const Object& object = *m_objects[slot];
        if (const auto* pen = std::get_if<Pen>(&object))
            m_state.pen = *pen;
        else if (const auto* brush = std::get_if<Brush>(&object))
            m_state.brush = *brush;
        else
            m_state.font = std::get<Font>(object);
    }

    void lineTo(const OdGePoint2d& end) {
        const OdGePoint2d start = std::exchange(m_state.position, end);
        if (m_state.pen.isVisible && m_state.clip.contains(start) && m_state.clip.contains(end))
            m_picture.lines.push_back({start, end, m_state.pen.color});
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

    void clip(ByteReader& in) {
        const OdGePoint2d lowerRight = point(in), upperLeft = point(in);
        m_state.clip = commonPart(m_state.clip, boxOf(lowerRight, upperLeft));
    }

    void fill(ByteReader& in) {
        constexpr size_t kWithoutBitmap = 18;
        if (in.left() != kWithoutBitmap)
            return;
        in.skip(10); // The way of mixing, and the place in the bitmap that there isn't.
        const int height = number(in), width = number(in), top = number(in), left = number(in);
        const auto place = [&](double x, double y) {
            return OdGePoint2d((x - m_origin.x) / m_extent.x, 1 - (y - m_origin.y) / m_extent.y);
        };
        const OdGeExtents2d box = commonPart(m_state.clip, boxOf(place(left, top), place(left + width, top + height)));
        if (m_state.brush.isVisible && box.isValidExtents())
            m_picture.fills.push_back({box, m_state.brush.color});
    }

    void text(ByteReader& in) {
        constexpr uint16_t kWithRectangle = 6;
        constexpr double kCapitals = 0.7, kAscent = 0.9, kEmOfCell = 0.87;
        const OdGePoint2d upperLeft = point(in);
        const size_t length = in.u16();
        in.skip(in.u16() & kWithRectangle ? 8 : 0);
        const dwg::ByteSpan bytes = in.take(length);
        in.skip(std::min<size_t>(in.left(), length % 2));
        double width = 0;
        for (size_t i = 0; i < length && in.left() >= 2; ++i)
            width += number(in);

        const int stored = m_state.font.height;
        const double em = stored < 0 ? -stored : stored * kEmOfCell;
        const OdString string =
            odDecodeText({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, m_state.font.codePage);
        const OdGePoint2d start(upperLeft.x, upperLeft.y - kAscent * em / std::abs(m_extent.y));
        if (em > 0 && !string.trimmed().isEmpty() && m_state.clip.contains(upperLeft))
            m_picture.texts.push_back({string, start, kCapitals * em / std::abs(m_extent.y),
                                       width / std::abs(m_extent.x), m_state.textColor, m_state.font.typeface});
    }

    OdGePoint2d m_origin, m_extent{1, 1};
    State m_state;
    std::vector<State> m_saved;
    std::vector<std::optional<Object>> m_objects;
    MetafilePicture m_picture;
};

} // namespace

MetafilePicture readMetafile(dwg::ByteSpan file) {
    return Player().play(file);
}

dwg::ByteSpan bitmapOfMetafile(dwg::ByteSpan file) {
    dwg::ByteSpan bitmap;
    forEachRecord(file, [&](uint16_t function, dwg::ByteSpan parameters) {
        if (function == kStretchBitmap || function == kStretchBitmapInStripes)
            bitmap = parameters;
        return bitmap.empty();
    });
    return bitmap;
}
