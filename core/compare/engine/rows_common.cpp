/*
 * Supplies the properties that entities of different kinds share, such as colour, layer and line
 * type, as rows that pair a label with a function that reads the value. `commonRows` puts them
 * together, and the tables of the single kinds add their own rows to the result. The row functions
 * read the entity's record where that is enough and open the object through its Subject where it
 * isn't. The helpers for names, line weights and dimension variables serve other tables too.
 */
#include "core/compare/engine/kinds_p.h"
#include "core/compare/engine/value_texts.h"
#include "kit/db/accessors/entity.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/dim_vars.h"
#include "kit/db/extra_values.h"

namespace WfDiffTr {

namespace {

// They live as long as the program, since `nameOf` returns a reference to one and the line type
// row a pointer to the other.
const OdString kEmpty, kByLayer = "ByLayer";

/// The layer's colour where the entity has none of its own.
OdCmEntityColor shownColor(const EntityData& entity) {
    // With the layer's colour in place of ByLayer, recolouring a layer changes the value of the
    // entities that follow it. If the layer can't be read, ByLayer itself remains.
    const auto* layer = entity.color.isByLayer() ? entity.layer.data<LayerData>() : nullptr;
    return layer ? layer->color.entityColor() : entity.color;
}

WfDiffText plotStyle(const EntityData&, const Subject& subject) {
    const OdString name = subject.id.open<OdDbEntity>()->plotStyleName();
    // In a drawing that plots by colour the entity's own style name doesn't count, so the check
    // comes before the name is used.
    if (subject.drawing.plotsByColor || name.startsWith("Color_"))
        return {QT_TR_NOOP("ByColor"), true, {}};
    return nameText(name);
}

std::optional<QString> transparency(const EntityData& entity) {
    switch (entity.transparency.method()) {
    case OdCmTransparency::kByLayer: return "ByLayer";
    case OdCmTransparency::kByBlock: return "ByBlock";
    // From alpha to per cent of transparency: 255 gives 0, and 127 gives 100 - 49.8, rounded to
    // 50.
    case OdCmTransparency::kByAlpha: return QString::number(qRound(100 - entity.transparency.alpha() / 2.55));
    default: return std::nullopt;
    }
}

std::optional<QString> hyperlink(const EntityData& entity) {
    const std::optional<OdDbHyperlink> link = hyperlinkOf(entity);
    return link ? std::optional<QString>(link->name + link->subLocation) : std::nullopt;
}

} // namespace

DrawingFacts::DrawingFacts(const OdDbDatabase& drawing)
    : database(drawing), plotsByColor(drawing.header().vars.pstylemode),
      annotationScale(currentAnnotationScale(drawing)) {}

// Worked out on the first call and kept, as several rows may ask. The entity must be a dimension
// or a leader, for whatever isn't a dimension is read as a leader without a check.
const DimVars& Subject::dimVars() const {
    if (!m_dimVars) {
        const auto* dimension = entity.as<DimensionData>();
        m_dimVars = effectiveDimVars(entity, dimension ? dimension->style : entity.as<LeaderData>()->style);
    }
    return *m_dimVars;
}

std::optional<double> Subject::annotationFactor() const {
    return annotationFactorOf(entity, drawing.annotationScale);
}

WfDiffValue valueOf(OdLineWeight weight) {
    switch (weight) {
    case kLnWtByLayer: return valueOf(Word{QT_TR_NOOP("ByLayer")});
    case kLnWtByBlock: return valueOf(Word{QT_TR_NOOP("ByBlock")});
    case kLnWtByLwDefault: return valueOf(Word{QT_TR_NOOP("默认")});
    // Other weights are hundredths of a millimetre: 25 becomes "0.25 mm". The special values must
    // be caught before this.
    default: return valueOf(QString("%1 mm").arg(weight / 100.0, 0, 'f', 2));
    }
}

// Null tells a symbol that can't be read from one with an empty name; `nameOf` makes both empty.
const OdString* knownNameOf(OdDbObjectId symbol) {
    const auto* record = symbol.data<SymbolData>();
    return record ? &record->name : nullptr;
}

const OdString& nameOf(OdDbObjectId symbol) {
    const OdString* name = knownNameOf(symbol);
    return name ? *name : kEmpty;
}

std::optional<QString> annotationScale(const EntityData&, const Subject& subject) {
    const std::optional<double> factor = subject.annotationFactor();
    return factor ? std::optional<QString>(scaleRatioText(*factor)) : std::nullopt;
}

PropertyRows commonRows(bool withMaterial, bool withAssociative) {
    PropertyRows rows = rowsOf<EntityData>({
        {1, kGeneral, QT_TR_NOOP("颜色"), "Color", shownColor},
        {0, kGeneral, QT_TR_NOOP("图层"), "Layer", [](const EntityData& entity) { return &nameOf(entity.layer); }},
        {2, kGeneral, QT_TR_NOOP("线型"), "LineType",
         [](const EntityData& entity) { return entity.linetype.isNull() ? &kByLayer : &nameOf(entity.linetype); }},
        {3, kGeneral, QT_TR_NOOP("线型比例"), "LineTypeScale", &EntityData::linetypeScale},
        {6, kGeneral, QT_TR_NOOP("打印样式"), "PlotStyle", plotStyle},
        {4, kGeneral, QT_TR_NOOP("线宽"), "LineWeight", &EntityData::lineWeight},
        {7, kGeneral, QT_TR_NOOP("透明度"), "Transparency", transparency},
        {8, kGeneral, QT_TR_NOOP("超链接"), "HyperLink", hyperlink},
    });
    // Picked by position below: first the associative row, then the material. A new row in front
    // would shift both.
    const PropertyRows optional = rowsOf<EntityData>({
        {9, kGeneral, QT_TR_NOOP("关联"), kAlways,
         [](const EntityData&, const Subject& subject) { return isAssociative(subject.id); }},
        {10, QT_TR_NOOP("三维效果"), QT_TR_NOOP("材质"), "Material",
         [](const EntityData& entity, const Subject& subject) {
             return nameText(entity.extra->material.isNull() ? kByLayer : subject.id.open<OdDbEntity>()->material());
         }},
    });
    if (withAssociative)
        rows.push_back(optional[0]);
    if (withMaterial)
        rows.push_back(optional[1]);
    return rows;
}

} // namespace WfDiffTr
