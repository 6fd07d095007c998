/*
 * Draws the marks of quantity items, with one entity for each part of an item and a subclass for
 * each type that has a mark. create() picks the subclass and calls rebuild(), which gets the layer
 * and lets readGeometry() fill `m_points`. worldDraw() sets the colour and calls draw(), which
 * uses those points but reads widths, opacities and label colours from the item each time. A new
 * shape or layer therefore needs rebuild(), while a new colour only needs a redraw. `m_secondView`
 * selects the colours for printing.
 */
#include "core/quantity/marks/mark_entity.h"

#include "core/quantity/marks/draw_flags_guard.h"
#include "core/quantity/marks/mark_drawing.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_item.h"
#include "kit/gi/vectorizer_override.h"

namespace {

constexpr int kPointsOfArc = 33;
constexpr int kDashedStyle = 1;

OdGePoint3dArray samplesOf(const OdGeCurve3d& curve) {
    // An arc becomes 32 chords. Any other curve gives just two points.
    return curve.getSamplePoints(dynamic_cast<const OdGeCircArc3d*>(&curve) ? kPointsOfArc : 2);
}

/// A count: its picture, with the label at its right.
class WfImageEntity : public WfQuantityEntity {
public:
    OdGeExtents3d extents() const override {
        // The only point is the centre, so the base class would give a box without size. A height
        // of 10 reaches 5 to each side; the label isn't counted.
        const OdGeVector3d half(number("_lgheight_") / 2, number("_lgheight_") / 2, 0);
        return m_points.empty() ? OdGeExtents3d() : OdGeExtents3d(m_points[0] - half, m_points[0] + half);
    }

private:
    void readGeometry() override {
        m_points = m_subItem->pointList();
        m_image = rasterImageFromQImage(item().image());
    }

    void draw(OdGiWorldDraw& context) const override {
        if (!m_image || m_points.empty())
            return;
        // A picture has no line to widen, so it grows under the cursor: 10 becomes 10.5.
        const double side = number("_lgheight_") * (isLit() ? 1.05 : 1);
        // The picture starts at its lower left corner, and the two vectors are the steps for one
        // pixel: a side of 10 over 200 pixels gives 0.05. It is stretched to a square whatever its
        // proportions. A "_lgtrans_" of 0.25 is passed on as 75.
        context.geometry().rasterImage(m_points[0] - OdGeVector3d(side / 2, side / 2, 0),
                                       {side / m_image->pixelWidth(), 0, 0}, {0, side / m_image->pixelHeight(), 0},
                                       *m_image, true, (1 - std::clamp(number("_lgtrans_"), 0.0, 1.0)) * 100);
        setLabelPen(context.subEntityTraits(), "_gtcolor_");
        drawMarkTextLines(context.geometry(), labelLines(), m_points[0] + OdGeVector3d(side / 2, 0, 0), textStyle(),
                          false);
    }

    OdGiRasterImagePtr m_image;
};

// A length. Its label stands at the first part only, unless "_ltsegment_" asks for one at each
// part.
class WfPolylineEntity : public WfQuantityEntity {
    void readGeometry() override {
        m_points = m_subItem->curve() ? samplesOf(*m_subItem->curve()) : OdGePoint3dArray();
    }

    void draw(OdGiWorldDraw& context) const override {
        setPen(context.subEntityTraits(), "_lntrans_", "_lnwidth_", "_lnstyle_");
        context.geometry().polyline(m_points);
        if (m_points.empty() || (!isFirstPart() && !item().value("_ltsegment_").toBool()))
            return;
        // The traits hold for what is drawn after them, so the label's pen must wait until the
        // line is done.
        setLabelPen(context.subEntityTraits(), "_ltcolor_");
        // Two points mean a straight part, whose text runs along it. Arcs, and labels that were
        // placed by hand, get level text.
        if (m_points.size() == 2 && !m_subItem->isLabelPlaced())
            drawMarkTextAlong(context.geometry(), labelLines(), m_points[0], m_points[1], textStyle());
        else
            drawLabel(context);
    }
};

class WfAreaEntity : public WfQuantityEntity {
    void readGeometry() override {
        m_points.clear();
        if (!m_subItem->polygon() || m_subItem->polygon()->vertexCount() == 0)
            return;
        // A copy, since closing it must not change the polygon of the item.
        WfPolygon2d boundary = *m_subItem->polygon();
        boundary.setClosed(true);
        // Each curve starts where the one before ended, so its first sample is left out below. A
        // square gives 1 + 4 points, the last equal to the first; an arc adds 32.
        m_points.push_back(boundary.vertex(0));
        for (const WfCurvePtr& curve : boundary.segmentCurves()) {
            const OdGePoint3dArray samples = samplesOf(*curve);
            m_points.insert(m_points.end(), samples.begin() + 1, samples.end());
        }
    }

    void draw(OdGiWorldDraw& context) const override {
        if (m_points.empty())
            return;
        // A grey print would bury the drawing under the fill.
        const bool isOutline = m_secondView && context.vectorizerOverride() && context.vectorizerOverride()->gray;
        setPen(context.subEntityTraits(), "_atrans_", nullptr, nullptr);
        // The grey flag is still the view's own here, because worldDraw() dismisses its guard for
        // the second view.
        context.subEntityTraits().setFillType(isOutline ? kOdGiFillNever : kOdGiFillAlways);
        context.geometry().polygon(m_points);
        // It tells the sum of all parts.
        if (!isFirstPart())
            return;
        setLabelPen(context.subEntityTraits(), "_atcolor_");
        drawLabel(context);
    }
};

class WfAngleEntity : public WfQuantityEntity {
    void readGeometry() override { m_points = m_subItem->pointList(); }

    void draw(OdGiWorldDraw& context) const override {
        // The vertex is the middle point, with the end of a leg on either side. Until all three
        // are there, nothing is drawn.
        if (m_points.size() != 3)
            return;
        const OdGePoint3d vertex = m_points[1];
        const OdGeVector3d first = m_points[0] - vertex, last = m_points[2] - vertex;
        // A third of the shorter leg keeps the arc inside both: legs of 9 and 30 give 3.
        const double radius = std::min(first.length(), last.length()) / 3;
        // The sum of two unit vectors halves the angle. For legs in opposite directions it is
        // zero, and a perpendicular of the first leg takes its place; otherwise the arc would have
        // no middle point.
        const OdGeVector3d halfway = first.normal() + last.normal();
        const OdGePoint3d middle =
            vertex +
            (halfway.isZeroLength(OdGeTol()) ? OdGeVector3d::kZAxis.crossProduct(first) : halfway).normal() * radius;

        setPen(context.subEntityTraits(), "_lntrans_", "_lnwidth_", nullptr);
        context.geometry().polyline(m_points);
        // Only the arc is dashed, so this comes after the legs have been drawn.
        context.subEntityTraits().setLineType(m_manager->lineTypeId(kDashedStyle));
        context.geometry().circularArc(vertex + first.normal() * radius, middle, vertex + last.normal() * radius);
        setLabelPen(context.subEntityTraits(), "_ltcolor_");
        // The number is measured between the legs, so it is at most 180, on the side where the arc
        // lies.
        drawMarkTextLines(context.geometry(),
                          {formatColumnNumber(kDisplayValue, odToDegrees(first.angleTo(last)), 2, "°").toString()},
                          middle, textStyle(), true);
    }
};

/// A stroke of the free-hand marker.
class WfLabelEntity : public WfQuantityEntity {
    void readGeometry() override { m_points = m_subItem->pointList(); }

    void draw(OdGiWorldDraw& context) const override {
        // Without an opacity key the stroke is opaque.
        setPen(context.subEntityTraits(), nullptr, "_lbwidth_", nullptr);
        context.geometry().polyline(m_points);
    }
};

/// A closed zigzag around a difference.
class WfCloudLineEntity : public WfQuantityEntity {
    void readGeometry() override {
        constexpr int kSteps = 20, kDepth = 80; // Shares of each side.
        const OdGePoint3dArray& corners = m_subItem->pointList();
        // Takes the first corner, or nothing from an empty list: the condition counts as 1 or 0.
        m_points.assign(corners.begin(), corners.begin() + !corners.empty());
        for (size_t index = 0; corners.size() > 1 && index < corners.size(); ++index) {
            // The remainder leads from the last corner back to the first, which closes the line.
            const OdGePoint3d from = corners[index], to = corners[(index + 1) % corners.size()];
            // At right angles to the side and an 80th of its length: 2 for a side of 160.
            const OdGeVector3d side = OdGeVector3d::kZAxis.crossProduct(to - from) / kDepth;
            // The 19 points between two corners lie on alternate sides of the line. The corner
            // itself is added exactly, so a rectangle gives 1 + 4 * 20 = 81 points.
            for (int step = 1; step < kSteps; ++step)
                m_points.push_back(odLerp(from, to, double(step) / kSteps) + (step % 2 ? side : -side));
            m_points.push_back(to);
        }
    }

    void draw(OdGiWorldDraw& context) const override {
        setPen(context.subEntityTraits(), nullptr, nullptr, nullptr);
        context.geometry().polyline(m_points);
    }
};

/// Its points are the ends of its lines, in pairs.
class WfLinearDimensionEntity : public WfQuantityEntity {
    // A copy with the item's text height, so that lines and text are built for the same size. It
    // dereferences the dimension, so there must be one.
    WfLinearDimensionData sized() const {
        WfLinearDimensionData data = *m_subItem->linearDimension();
        data.size = number("_theight_");
        return data;
    }

    void readGeometry() override {
        m_points.clear();
        for (const OdGeLineSeg3d& line :
             m_subItem->linearDimension() ? sized().buildGeometry() : std::vector<OdGeLineSeg3d>())
            m_points.insert(m_points.end(), {line.startPoint(), line.endPoint()});
    }

    void draw(OdGiWorldDraw& context) const override {
        // Without a dimension readGeometry() leaves no points, so this also guards the call of
        // sized() below.
        if (m_points.empty())
            return;
        setPen(context.subEntityTraits(), "_ldtrans_", "_ldwidth_", "_ldstyle_");
        // Each pair is drawn by itself; a single polyline would join the separate lines. The
        // points are added in twos, so the last pair is complete.
        for (size_t index = 0; index < m_points.size(); index += 2)
            context.geometry().polyline({&m_points[index], 2});
        OdGePoint3d position;
        OdGeVector3d direction;
        // This also fills in the position and the direction for the text.
        const QString text = sized().measurementText(item().scaleFactor(), position, direction);
        context.subEntityTraits().setLineWeight(markTextWeight());
        context.geometry().text(position, OdGeVector3d::kZAxis, direction, text, true, textStyle());
    }
};

/// Its points are the corners of its text.
class WfTextDimensionEntity : public WfQuantityEntity {
    void readGeometry() override {
        const double height = number("_theight_");
        // The width is an estimate of one text height for each character: four characters of
        // height 5 take 20 by 5.
        m_points = {m_subItem->position(),
                    m_subItem->position() + OdGeVector3d(m_subItem->text().size() * height, height, 0)};
    }

    void draw(OdGiWorldDraw& context) const override {
        context.subEntityTraits().setLineWeight(markTextWeight());
        context.geometry().text(m_points[0], OdGeVector3d::kZAxis, OdGeVector3d::kXAxis, m_subItem->text(), true,
                                textStyle());
    }
};

// Types without a mark give null, which create() passes on to its caller.
WfQuantityEntityPtr makeMark(int type) {
    switch (type) {
    case WfItemType::count: return odCreate<WfImageEntity>();
    case WfItemType::length: return odCreate<WfPolylineEntity>();
    case WfItemType::area: return odCreate<WfAreaEntity>();
    case WfItemType::angle: return odCreate<WfAngleEntity>();
    case WfItemType::marker: return odCreate<WfLabelEntity>();
    case WfItemType::difference: return odCreate<WfCloudLineEntity>();
    case WfItemType::linearDimension: return odCreate<WfLinearDimensionEntity>();
    case WfItemType::text: return odCreate<WfTextDimensionEntity>();
    default: return nullptr;
    }
}

} // namespace

WfQuantityEntityPtr WfQuantityEntity::create(WfQuantityMarkManager& manager, WfQuantityDetailSubItem& subItem,
                                             bool secondView) {
    const WfQuantityEntityPtr mark = makeMark(subItem.type());
    if (!mark)
        return nullptr;
    mark->m_manager = &manager;
    mark->m_subItem = &subItem;
    mark->m_secondView = secondView;
    // Last, because it needs the manager and the part.
    mark->rebuild();
    return mark;
}

void WfQuantityEntity::rebuild() {
    if (!m_subItem)
        return;
    m_layer = m_manager->markLayerId(item().layerName());
    // The results aren't used here, but the first request for them then doesn't come in the middle
    // of drawing.
    m_manager->textStyleId();
    m_manager->lineTypeId(0);
    // labelLines() hands this to the item at each drawing, so nothing from before the change may
    // be left in it.
    m_valueText.clear();
    readGeometry();
}

OdGeExtents3d WfQuantityEntity::extents() const {
    OdGeExtents3d box;
    for (const OdGePoint3d& point : m_points)
        box.addPoint(point);
    return box;
}

uint32_t WfQuantityEntity::setAttributes(OdGiSubEntityTraits* traits) const {
    if (traits)
        traits->setLayer(m_layer);
    return kDrawableIsAnEntity;
}

bool WfQuantityEntity::worldDraw(OdGiWorldDraw* context) const {
    // This also stops a mark without its part, which item() and isLit() would dereference.
    if (!isShown())
        return true;
    // It must live until draw() returns. For the second view it is dismissed, so there the view's
    // grey and thin lines do apply.
    const WfDrawFlagsGuard guard(*context, m_secondView);
    // The pens of the subclasses don't set a colour, so this one holds until setLabelPen() changes
    // it.
    context->subEntityTraits().setTrueColor(entityColorOf(markColor(item(), m_subItem->type(), isLit(), m_secondView)));
    draw(*context);
    return true;
}

const WfQuantityDetailItem& WfQuantityEntity::item() const {
    return *m_subItem->item();
}

bool WfQuantityEntity::isFirstPart() const {
    // value(0) gives null for an empty list, so this is then false.
    return m_subItem == item().subItems().value(0);
}

bool WfQuantityEntity::isLit() const {
    return m_manager->isLit(*m_subItem);
}

bool WfQuantityEntity::isShown() const {
    return m_subItem && m_subItem->isVisible();
}

double WfQuantityEntity::number(const char* key) const {
    // Zero also when the value is no number.
    return m_subItem ? item().value(key).toDouble() : 0;
}

void WfQuantityEntity::setPen(OdGiSubEntityTraits& traits, const char* opacityKey, const char* widthKey,
                              const char* styleKey) const {
    // A null key stands for 0, the thinnest and plain line. The value is limited before the cast,
    // as a double too large for an int has no defined result.
    const auto index = [this](const char* key) { return key ? int(std::clamp(number(key), 0.0, 100.0)) : 0; };
    traits.setTransparency(transparencyOfOpacity(opacityKey ? number(opacityKey) : 1));
    // Selected or lit marks are one pixel wider, and no more when both: index 2 becomes 3, which
    // gives 244.
    traits.setLineWeight(markLineWeight(index(widthKey) + (item().isSelected() || isLit())));
    traits.setLineType(m_manager->lineTypeId(index(styleKey)));
    // Undoes the item's scale: a factor of 100 gives 0.01.
    traits.setLineTypeScale(1 / item().scaleFactor());
}

void WfQuantityEntity::setLabelPen(OdGiSubEntityTraits& traits, const char* colorKey) const {
    traits.setTrueColor(entityColorOf(markStyleColor(item(), colorKey, m_secondView)));
    // Labels stay opaque however faint their mark is, since the pen before may have left another
    // opacity.
    traits.setTransparency(transparencyOfOpacity(1));
    traits.setLineWeight(markTextWeight());
}

void WfQuantityEntity::drawLabel(OdGiWorldDraw& context) const {
    // A label that wasn't placed by hand stands in the middle of the box around the points, which
    // can lie outside a bent shape.
    drawMarkTextLines(context.geometry(), labelLines(),
                      m_subItem->isLabelPlaced() ? m_subItem->labelPosition() : extents().center(), textStyle(), true);
}

OdGiTextStyle WfQuantityEntity::textStyle() const {
    return m_manager->markTextStyle(number("_theight_"));
}

QStringList WfQuantityEntity::labelLines() const {
    return item().labelLines(m_subItem, false, m_valueText);
}
