#include "kit/base/file_search.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/database.h"
#include "kit/db/host_services.h"
#include "kit/db/xdata.h"
#include "kit/dwg/codec/bytes.h"
#include "kit/gi/entities/entities_p.h"
#include "kit/gi/entities/image_files_p.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/text/line_layout.h"

namespace {

OdGiPath wholeOf(const RasterImageData& image) {
    const OdGeVector3d u = image.u * image.size.x, v = image.v * image.size.y;
    return OdGiPath(std::array{image.origin, image.origin + u, image.origin + u + v, image.origin + v}, true);
}

/// The loops around what is shown of an image or wipeout.
std::vector<OdGiPath> shownPartOf(const RasterImageData& image) {
    std::vector<OdGiPath> loops{OdGiPath(outlineOf(image), true)};
    if (image.clipInverted && image.clipping)
        loops.push_back(wholeOf(image));
    return loops;
}

/// The drawing's choice for a kind of frames: 0 hidden, 1 shown and plotted, 2 only shown. It is a group of an object
/// that the kit has no record for.
int frameMode(const Painter& painter, const char* objectName) {
    const auto* variables =
        painter.database() ? painter.database()->namedObject(objectName).data<ProxyObjectData>() : nullptr;
    if (variables)
        for (const OdResBuf& group : variables->contents.groups)
            if (group.restype() == 70)
                return group.getInt16();
    return 1;
}

/// The same for embedded objects.
int embeddedFrameMode(const Painter& painter) {
    constexpr int kOnlyShown = 2;
    const auto stored = painter.database() ? dictionaryVariable(*painter.database(), "OLEFRAME") : std::nullopt;
    bool isNumber = false;
    const int mode = QString(stored.value_or(OdString())).toInt(&isNumber);
    return isNumber ? mode : kOnlyShown;
}

void drawFrame(Painter& painter, const std::vector<OdGiPath>& loops, int mode, const OdGiStyle& style) {
    if (mode == 0)
        return;
    for (const OdGiPath& loop : loops)
        painter.path(loop, withRole(undashed(style), mode == 1 ? OdGiRole::Frame : OdGiRole::ScreenFrame));
}

/// Writes a name into the middle of the parallelogram that `area` spans.
void drawName(Painter& painter, const OdString& name, const TextPlane& area, const OdGiStyle& style) {
    OdTextFormat format;
    const double length = odLayOutLine(name, format, true).advance;
    format.height = std::min(0.8 * area.x.length() / length, 0.1 * area.y.length());
    if (!(format.height > 0))
        return;
    const TextPlane plane{area.at(0.5, 0.5), area.x.normal(), area.y.normal()};
    drawRun(painter, odLayOutLine(name, format, true), plane.movedTo(-length * format.height / 2, -format.height / 2),
            style);
}

/// Nothing while it is being decoded.
std::optional<QImage> imageOf(const ImageDefinitionData& definition, const Painter& painter) {
    const OdDbDatabase* database = painter.database();
    OdDbHostAppServices* host = database ? database->appServices() : nullptr;
    if (!host || !definition.loaded)
        return QImage();
    return imageOfFile(host->findFile(definition.path, database, host->kEmbeddedImageFile),
                       painter.options.imagesInWork);
}

/// The parallelogram around a loop, with its sides along those of `area`.
TextPlane partOf(const TextPlane& area, OdGiPath loop) {
    const auto toUnit =
        OdGeMatrix3d::coordSystem(area.origin, area.x, area.y, area.x.crossProduct(area.y)).tryInverse();
    if (!toUnit)
        return area;
    loop.transformBy(*toUnit);
    const OdGeExtents3d box = loop.extents();
    return {area.at(box.minPoint().x, box.minPoint().y), area.x * box.diagonal().x, area.y * box.diagonal().y};
}

/// Draws the parts of a metafile, in its own coordinates.
class MetafileParts {
public:
    MetafileParts(Painter& painter, const OdGiStyle& style)
        : m_painter(painter), m_style(withRole(undashed(style), OdGiRole::Pasted)) {}

    void operator()(const MetafilePicture::Area& area) const {
        std::vector<OdGiPath> loops;
        for (const OdGePoint2dArray& loop : area.loops)
            loops.push_back(boundaryOf(loop));
        m_painter.sink.fill(m_painter.at, loops, colored(area.color));
    }

    void operator()(const MetafilePicture::Line& line) const {
        PolylineData polyline;
        polyline.points = line.points;
        polyline.constantWidth = line.width;
        draw(m_painter, polyline, colored(line.color));
    }

    void operator()(const MetafilePicture::Text& text) const {
        constexpr double kCapitals = 0.7;
        OdTextFormat format{&OdTextFont::find({text.typeface, {}, true}, m_painter.fontFinder()),
                            kCapitals * text.height};
        OdTextRun run = odLayOutLine(text.text, format, true);
        if (text.width > 0 && run.advance > 0) {
            format.fit = std::clamp(text.width / run.advance, 0.5, 1.5);
            run = odLayOutLine(text.text, format, true);
        }
        const TextPlane plane = TextPlane::turned(OdGePoint3d(text.place), OdGeVector3d::kZAxis, text.angle);
        drawRun(m_painter, run, plane.movedTo(-text.before * run.advance, -text.below * text.height),
                colored(text.color));
    }

    void operator()(const MetafilePicture::Bitmap& bitmap) const {
        if (const QImage image = imageOfBitmap(bitmap); !image.isNull())
            picture(image, bitmap.box);
    }

    void picture(const QImage& image, const OdGeExtents2d& box) const {
        const OdGeVector2d size = box.diagonal();
        m_painter.sink.picture(m_painter.at, {image, OdGePoint3d(box.minPoint()), {size.x, 0, 0}, {0, size.y, 0}},
                               m_style);
    }

private:
    OdGiStyle colored(OdRgb color) const { return withColor(m_style, OdCmEntityColor::fromRgb(color)); }

    Painter& m_painter;
    const OdGiStyle m_style;
};

void drawMetafile(Painter& painter, const MetafilePicture& picture, const TextPlane& area, const OdGiStyle& style) {
    if (picture.parts.empty())
        return;
    const OdGeVector3d x = area.x / picture.size.x, y = area.y / picture.size.y;
    const TransformScope placed(painter.at, OdGeMatrix3d::coordSystem(area.origin, x, y, x.crossProduct(y)));
    const MetafileParts parts(painter, style);
    // Pasted objects lie on a white sheet.
    const OdGePoint2d corner = OdGePoint2d() + picture.size;
    parts(MetafilePicture::Area{{{{0, 0}, {corner.x, 0}, corner, {0, corner.y}}}, 0xFFFFFF});
    for (const auto& part : picture.parts)
        std::visit(parts, part);
}

} // namespace

void draw(Painter& painter, const RasterImageData& image, const OdGiStyle& style) {
    const std::vector<OdGiPath> loops = shownPartOf(image);
    const auto* definition = image.definition.data<ImageDefinitionData>();
    if (!definition || !(image.displayFlags & RasterImageData::Show) ||
        painter.options.regenType != kOdGiStandardDisplay)
        return drawFrame(painter, loops, 1, style);

    const TextPlane area{image.origin, image.u * image.size.x, image.v * image.size.y};
    const std::optional<QImage> pixels = imageOf(*definition, painter);
    if (!pixels || pixels->isNull()) {
        drawName(painter, odBareFileName(definition->path), partOf(area, loops.back()), style);
        return drawFrame(painter, loops, 1, style);
    }
    const bool isInk = pixels->format() == QImage::Format_Alpha8;
    if (isInk && !(image.displayFlags & RasterImageData::Transparent))
        painter.sink.fill(painter.at, loops, withRole(undashed(style), OdGiRole::Mask));
    painter.sink.picture(painter.at,
                         {isInk ? *pixels : adjustedImage(*pixels, image.brightness, image.contrast, image.fade),
                          area.origin, area.x, area.y, loops},
                         style);
    drawFrame(painter, loops, frameMode(painter, "ACAD_IMAGE_VARS"), style);
}

void draw(Painter& painter, const WipeoutData& wipeout, const OdGiStyle& style) {
    const std::vector<OdGiPath> loops = shownPartOf(wipeout);
    const bool masks = painter.options.regenType != kOdGiForExplode && !painter.unfilled;
    if (masks)
        painter.sink.fill(painter.at, loops, withRole(undashed(style), OdGiRole::Mask));
    drawFrame(painter, loops, masks ? frameMode(painter, "ACAD_WIPEOUT_VARS") : 1, style);
}

/// The documents behind underlays aren't read: they show their boundary, if they have one, and their name.
void draw(Painter& painter, const UnderlayData& underlay, const OdGiStyle& style) {
    const TextPlane plane =
        TextPlane::turned(planePointToWorld(underlay.position, underlay.normal), underlay.normal, underlay.rotation);
    const OdGeVector3d x = plane.x * underlay.scale.x, y = plane.y * underlay.scale.y;
    const OdGePoint2dArray unit{{0, 0}, {1, 1}};
    const OdGePoint2dArray& points = underlay.clipPoints.size() < 2 ? unit : underlay.clipPoints;
    const OdGiPath boundary = boundaryOf(points, OdGeMatrix3d::coordSystem(plane.origin, x, y, {}));
    painter.path(boundary, undashed(style));
    if (const auto* definition = underlay.definition.data<UnderlayDefinitionData>())
        drawName(painter, odBareFileName(definition->path), partOf({plane.origin, x, y}, boundary), style);
}

void draw(Painter& painter, const Ole2FrameData& frame, const OdGiStyle& style) {
    using Corners = std::array<OdGePoint3d, 4>; // Clockwise from the upper left one.
    constexpr size_t kMarkSize = 2;
    if (size_t(frame.contents.size()) < kMarkSize + sizeof(Corners))
        return;
    const auto corners = dwg::load<Corners>(frame.contents.constData() + kMarkSize);
    const TextPlane area{corners[3], corners[2] - corners[3], corners[0] - corners[3]};
    const std::vector<OdGiPath> outline{OdGiPath(corners, true)};
    if (painter.options.regenType != kOdGiStandardDisplay)
        return drawFrame(painter, outline, 1, style);
    if (const QImage preview = previewOfEmbeddedObject(frame.contents); !preview.isNull())
        painter.sink.picture(painter.at, {preview, area.origin, area.x, area.y}, style);
    else
        drawMetafile(painter, drawingOfEmbeddedObject(frame.contents), area, style);
    drawFrame(painter, outline, embeddedFrameMode(painter), style);
}
