/*
 * Works out where the sheet of a paper layout lies in paper space and draws it. The page set-up is
 * first turned to how the sheet is read, still in millimetres, and then divided by the millimetres
 * per unit to give the boxes of the sheet and its printable area. A drawable turns those boxes
 * into polygons and dashes, which the vectorizer collects into a batch. The place and outline of
 * viewports come from here too; like the boxes, they are empty where there is nothing to show.
 */
#include "kit/gs/layout_paper_p.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/geometry/geometry.h"
#include "kit/gi/vectorizer.h"
#include "kit/gs/paint/canvas.h"
#include "kit/gs/scene/batch_builder.h"

OdGsPage odgsPageOf(const PlotSettingsData& settings) {
    OdGsPage page;
    page.turns = settings.rotation & 3;
    std::array<double, 4> margins{settings.marginLeft, settings.marginBottom, settings.marginRight, settings.marginTop};
    // Reverse iterators make this a rotation to the right. Margins of 1, 2, 3, 4 for left, bottom,
    // right, top become 4, 1, 2, 3 after one turn, so the old top margin is now on the left.
    std::rotate(margins.rbegin(), margins.rbegin() + page.turns, margins.rend());
    // Odd turns swap the axes: paper of 210 by 297 reads as 297 by 210.
    const auto turned = [&](double x, double y) { return page.turns % 2 ? OdGeVector2d(y, x) : OdGeVector2d(x, y); };
    page.size = turned(settings.paperWidth, settings.paperHeight);
    page.before = {margins[0], margins[1]};
    page.after = {margins[2], margins[3]};
    page.offset = turned(settings.origin.x, settings.origin.y);
    return page;
}

OdGsSheet odgsSheetOf(OdDbObjectId layoutId) {
    const auto* layout = layoutId.data<LayoutData>();
    if (!layout)
        return {};
    OdGsSheet sheet;
    const double scale = layout->scaleNumerator / layout->scaleDenominator;
    const double unit = layout->paperUnit();
    // A scale that is zero, negative, infinite or NaN counts as 1, which keeps the divisions below
    // meaningful. With a unit of 25.4 and a scale of 1 to 2 the result is 12.7.
    sheet.millimetresPerUnit = unit * (scale > 0 && std::isfinite(scale) ? scale : 1);

    const OdGsPage page = odgsPageOf(*layout);
    const OdGeVector2d size = page.size / sheet.millimetresPerUnit;
    const OdGeVector2d before = page.before / sheet.millimetresPerUnit, after = page.after / sheet.millimetresPerUnit;
    // Written as a negation so that NaN fails too. The sheet then has empty boxes but still a
    // usable millimetresPerUnit.
    if (!(size.x > 0 && size.y > 0 && size.length() < 1e12))
        return sheet;

    // As it is plotted. The limits of a layout that was never shown say something else.
    const OdGePoint2d corner =
        OdGePoint2d() - before - page.offset / sheet.millimetresPerUnit - layout->imageOrigin.asVector() / unit;
    // With margins of 5, a factor of 1 and no offsets, the paper starts at (-5, -5) and the
    // printable area at (0, 0), the origin of paper space.
    sheet.paper = {corner, corner + size};
    sheet.printable = {corner + before, corner + size - after};
    return sheet;
}

OdGeExtents2d odgsPlaceOf(const ViewportData& viewport) {
    // The negated test also turns away a width or height that is NaN.
    if (viewport.off || !(viewport.width > 0 && viewport.height > 0))
        return {};
    const OdGeVector2d half(viewport.width / 2, viewport.height / 2);
    return {viewport.center.convert2d() - half, viewport.center.convert2d() + half};
}

namespace gs {
namespace {

using Corners = std::array<OdGePoint3d, 4>;

// Counter-clockwise from the lower left, so that even sides are horizontal and odd ones vertical;
// dashes() depends on it.
Corners cornersOf(const OdGeExtents2d& box, const OdGeVector2d& shift = {}) {
    const OdGePoint2d low = box.minPoint() + shift, high = box.maxPoint() + shift;
    return {{{low.x, low.y, 0}, {high.x, low.y, 0}, {high.x, high.y, 0}, {low.x, high.y, 0}}};
}

class SheetDrawable : public OdGiDrawable {
public:
    // The sheet is read once, here, so a changed layout needs a new drawable. m_pixel is the size
    // of a pixel in paper units, and pixelsPerUnit must not be zero.
    SheetDrawable(OdDbObjectId layout, const SheetColors& colors, double pixelsPerUnit)
        : m_sheet(odgsSheetOf(layout)), m_colors(colors), m_pixel(1 / pixelsPerUnit) {}

    bool worldDraw(OdGiWorldDraw* context) const override {
        if (!m_sheet.paper.isValidExtents())
            return true;
        const Corners paper = cornersOf(m_sheet.paper);
        // Back to front: the shadow, 4 pixels to the right and down at any zoom, then the paper
        // over it, then its outline.
        polygon(*context, cornersOf(m_sheet.paper, OdGeVector2d(4, -4) * m_pixel), m_colors.shadow, kOdGiFillAlways);
        polygon(*context, paper, m_colors.paper, kOdGiFillAlways);
        polygon(*context, paper, m_colors.lines, kOdGiFillNever);
        const OdGeVector2d printable = m_sheet.printable.maxPoint() - m_sheet.printable.minPoint();
        // Without margins the dashes would fall on the outline, and margins wider than the sheet
        // leave a negative size. The dashes set no colour and take that of the outline drawn just
        // before.
        if (m_sheet.printable != m_sheet.paper && printable.x > 0 && printable.y > 0)
            dashes(*context, cornersOf(m_sheet.printable));
        return true;
    }

private:
    static void polygon(OdGiWorldDraw& context, const Corners& corners, OdRgb color, OdGiFillType fill) {
        context.subEntityTraits().setTrueColor(OdCmEntityColor::fromRgb(color));
        context.subEntityTraits().setFillType(fill);
        context.geometry().polygon(corners);
    }

    /// As many for every sheet, so that they don't crawl while one zooms.
    static void dashes(OdGiWorldDraw& context, const Corners& corners) {
        constexpr int kSteps = 31;
        const double width = corners[0].distanceTo(corners[1]), height = corners[1].distanceTo(corners[2]);
        // Both counts are odd, so a side starts and ends with a dash. A sheet of 297 by 210 gets
        // 31 steps across and 21 up, with dashes about 9.6 and 10 long. The limit gives a very
        // narrow sheet at most 1001 steps.
        const int steps[] = {kSteps, 1 + int(std::min(height / width * kSteps - 1, 1000.0)) / 2 * 2};
        for (size_t side = 0; side < corners.size(); ++side) {
            const OdGePoint3d &from = corners[side], &to = corners[(side + 1) % corners.size()];
            const int count = steps[side % 2];
            // Even steps are dashes and odd ones gaps: 31 steps make 16 dashes.
            for (int step = 0; step < count; step += 2) {
                const OdGePoint3d ends[] = {odLerp(from, to, double(step) / count),
                                            odLerp(from, to, (step + 1.0) / count)};
                context.geometry().polyline(ends);
            }
        }
    }

    OdGsSheet m_sheet;
    SheetColors m_colors;
    double m_pixel;
};

} // namespace

// shadow is mixed from desk, so desk has to stay declared before it in the struct.
SheetColors::SheetColors(OdRgb ground)
    : paper(ground), desk(mix(ground, 0x808080, 120)), shadow(mix(desk, 0, 90)), lines(mix(ground, 0x808080, 190)) {}

Batch sheetBatch(OdDbObjectId layout, const SheetColors& colors, double pixelsPerUnit) {
    BatchBuilder builder;
    OdGiVectorizer(builder, {kOdGiStandardDisplay, layout.database()})
        .draw(OdStaticRxObject<SheetDrawable>(layout, colors, pixelsPerUnit));
    builder.endEntity({});
    Batch batch = builder.take();
    // The index is built last, over the finished batch.
    batch.buildIndex();
    return batch;
}

OdGiPath outlineOf(OdDbObjectId entity) {
    const auto* record = entity.data<EntityData>();
    const std::unique_ptr<OdGeCurve3d> curve = record ? curveOf(*record) : nullptr;
    if (!curve)
        return {};
    OdGePoint3dArray points;
    // The tolerance goes with the size of the curve: a diagonal of 500 gives 0.05.
    curve->appendSamplePoints(curve->extents().diagonal().length() * 1e-4, points);
    return OdGiPath(points);
}

} // namespace gs
