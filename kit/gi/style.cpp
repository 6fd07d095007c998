/*
 * Settles what styles leave open, by layer or by block, into finished appearances, and turns line
 * type records into dashes with ready strokes. odgiResolve() works on one style and one container;
 * OdGiTraversal::resolve() runs it down the stack, so that each reference's result is the
 * container of the next. Records are looked up through their ids at every call and nothing
 * resolved is kept, so a changed layer shows at the next call.
 */
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database.h"
#include "kit/db/font_files.h"
#include "kit/gi/entities/text_drawing_p.h"
#include "kit/text/line_layout.h"

namespace {

const HeaderData* headerOf(OdDbObjectId id) {
    return id.database() ? &id.database()->header() : nullptr;
}

// Compares with layer zero of the id's own database, so contents of an external reference are
// recognised too. A container without a layer changes nothing.
OdDbObjectId layerThatCounts(OdDbObjectId own, const OdGiAppearance* container) {
    const HeaderData* header = headerOf(own);
    return container && !container->layer.isNull() && header && own == header->layerZero ? container->layer : own;
}

OdDbObjectId resolveLinetype(OdDbObjectId linetype, const LayerData& layer, const OdGiAppearance& container) {
    const HeaderData* header = headerOf(linetype);
    if (header && linetype == header->linetypeByBlock)
        return container.linetype;
    if (!header || linetype == header->linetypeByLayer)
        linetype = layer.linetype;
    const auto* record = linetype.data<LinetypeData>();
    // A record without dashes becomes null too, so that continuous has one form.
    return record && !record->dashes.empty() ? linetype : OdDbObjectId();
}

int16_t resolveLineWeight(int16_t weight, const LayerData& layer, const OdGiAppearance& container) {
    if (weight == kLnWtByBlock)
        return container.lineWeight;
    const int16_t own = weight == kLnWtByLayer ? int16_t(layer.lineWeight) : weight;
    // Negative values left here end as the default: by layer on a layer that has -3 gives
    // kLnWtByLwDefault, while 25 or 0 stays.
    return own < 0 ? int16_t(kLnWtByLwDefault) : own;
}

// By layer and by block are told by the names of their records here, not by ids; an id without a
// record counts as by layer.
void resolveMaterial(OdDbObjectId material, const LayerData& layer, const OdGiAppearance& container,
                     OdGiAppearance& look) {
    const auto* record = material.data<MaterialData>();
    const bool isByLayer = !record || record->name.iEquals(QStringLiteral("ByLayer"));
    const bool isByBlock = !isByLayer && record->name.iEquals(QStringLiteral("ByBlock"));
    look.material = isByLayer ? layer.material : isByBlock ? container.material : material;
    look.ownMaterial = isByBlock ? container.ownMaterial : !isByLayer;
}

std::vector<OdPlacedGlyph> glyphsOf(const LinetypeData::Dash& dash, const OdFontFinder& finder) {
    const auto* style = dash.style.data<TextStyleData>();
    if (dash.flags & LinetypeData::HasText) {
        OdTextFormat format{&fontOf(dash.style, finder)};
        if (style) {
            format.height = style->height > 0 ? style->height : 1;
            format.widthFactor = style->widthFactor > 0 ? style->widthFactor : 1;
        }
        return odLayOutLine(dash.text, format).glyphs;
    }
    const OdShxFont* shapes = style ? OdTextFont::findShapes(style->font, finder) : nullptr;
    const OdGlyph* glyph = shapes ? shapes->glyph(uint16_t(dash.shapeNumber)) : nullptr;
    if (!glyph)
        return {};
    const auto scale = float(1 / shapes->above());
    return {{glyph, 0, 0, scale, scale}};
}

std::vector<OdGiPath> ornamentStrokes(const LinetypeData::Dash& dash, const OdFontFinder& finder) {
    const OdGeVector3d x(OdGeVector2d::fromAngle(dash.rotation) * dash.scale);
    // y is x turned by a quarter and equally long: rotation 0 and scale 2 give x = (2, 0) and y =
    // (0, 2).
    const TextPlane plane{{dash.offset.x, dash.offset.y, 0}, x, {-x.y, x.x, 0}};
    std::vector<OdGiPath> strokes;
    for (const OdPlacedGlyph& glyph : glyphsOf(dash, finder))
        appendStrokes(glyph, plane, strokes);
    return strokes;
}

/// From (0, 0) to the far corner of their box.
double reachOf(const std::vector<OdGiPath>& strokes) {
    // Starts as the point (0, 0), not empty, so low is never above 0 nor high below it. Strokes
    // from (-1, 0) to (3, 4) give hypot(3, 4) = 5.
    OdGeExtents3d box{{}, {}};
    for (const OdGiPath& stroke : strokes)
        box.addExt(stroke.extents());
    const OdGePoint3d &low = box.minPoint(), &high = box.maxPoint();
    return std::hypot(std::max(-low.x, high.x), std::max(-low.y, high.y));
}

/// Turned by half around their middle.
std::vector<OdGiPath> upsideDown(std::vector<OdGiPath> strokes) {
    OdGeExtents3d box;
    for (const OdGiPath& stroke : strokes)
        box.addExt(stroke.extents());
    for (OdGiPath& stroke : strokes)
        stroke.transformBy(OdGeMatrix3d::rotation(OdPI, OdGeVector3d::kZAxis, box.center()));
    return strokes;
}

} // namespace

OdGiAppearance odgiResolve(const OdGiStyle& style, const OdGiAppearance* container) {
    static const LayerData noLayer;
    const OdCmEntityColor foreground = OdCmEntityColor::fromIndex(OdCmEntityColor::kACIforeground);
    // In a space, by block means foreground colour, continuous, default weight and opaque.
    const OdGiAppearance outer = container ? *container : OdGiAppearance{{}, {}, {}, {}, foreground};

    OdGiAppearance look;
    look.layer = layerThatCounts(style.layer, container);
    const auto* record = look.layer.data<LayerData>();
    const LayerData& layer = record ? *record : noLayer;
    // Off isn't taken over from the container, but frozen is, and one unplottable level is enough
    // to keep what is inside it out of plots.
    look.off = layer.off;
    look.frozen = layer.frozen || outer.frozen;
    look.plottable = layer.plottable && outer.plottable && !layer.name.iEquals(QStringLiteral("Defpoints"));

    look.color = style.color.isByLayer()   ? layer.color.entityColor()
                 : style.color.isByBlock() ? outer.color
                                           : style.color;
    if (!look.color.isByACI() && !look.color.isByColor())
        look.color = foreground;
    look.linetype = resolveLinetype(style.linetype, layer, outer);
    resolveMaterial(style.material, layer, outer, look);
    look.lineWeight = resolveLineWeight(style.lineWeight, layer, outer);
    const OdDbObjectId plotStyles[] = {layer.plotStyle, outer.plotStyle, {}, style.plotStyle};
    // The mask keeps the index within the four entries: 6 picks the third one, null.
    look.plotStyle = plotStyles[style.plotStyleType & 3];
    if (style.transparency.isByBlock())
        look.alpha = outer.alpha;
    else
        look.alpha = (style.transparency.isByLayer() ? layerTransparency(layer) : style.transparency).alpha();
    return look;
}

OdGiAppearance OdGiTraversal::resolve(const OdGiStyle& style) const {
    std::optional<OdGiAppearance> outer;
    // Outermost first. The new value is complete before it replaces the one that the pointer led
    // to.
    for (const OdGiContainer& container : stack)
        outer = odgiResolve(container.style, outer ? &*outer : nullptr);
    return odgiResolve(style, outer ? &*outer : nullptr);
}

OdGiDashPattern odgiDashPattern(OdDbObjectId linetype) {
    OdGiDashPattern pattern;
    const auto* record = linetype.data<LinetypeData>();
    if (!record)
        return pattern;
    double distance = 0;
    for (const LinetypeData::Dash& dash : record->dashes) {
        pattern.dashes.push_back(dash.length);
        // Added before the ornament is stored, which thus sits at the end of its own dash: 0.5,
        // then -0.2 with a text, puts it at 0.7.
        distance += std::abs(dash.length);
        if (!(dash.flags & (LinetypeData::HasText | LinetypeData::HasShape)))
            continue;
        const std::vector<OdGiPath> strokes = ornamentStrokes(dash, fontFinderOf(linetype.database()));
        pattern.reach = std::max(pattern.reach, reachOf(strokes));
        const bool turns = dash.flags & LinetypeData::Upright && !strokes.empty();
        pattern.ornaments.push_back({distance, strokes, turns ? upsideDown(strokes) : std::vector<OdGiPath>()});
    }
    // A pattern of dots alone has length 0, and repeating it would never get along the line; it
    // counts as continuous.
    return distance > 0 && std::isfinite(distance) ? pattern : OdGiDashPattern();
}
