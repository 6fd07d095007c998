#pragma once

#include "kit/gi/painter_p.h"
#include "kit/text/paragraph_layout.h"

/// Where the plane of a text lies.
struct TextPlane {
    OdGePoint3d origin;
    OdGeVector3d x, y;

    static TextPlane along(const OdGePoint3d& origin, const OdGeVector3d& normal, const OdGeVector3d& direction);
    /// Turned by `rotation` from the x axis of the plane that has this normal.
    static TextPlane turned(const OdGePoint3d& origin, const OdGeVector3d& normal, double rotation);

    OdGePoint3d at(double u, double v) const { return origin + x * u + y * v; }
    TextPlane movedTo(double u, double v) const { return {at(u, v), x, y}; }
    OdGiPath outline(const OdTextBox& box) const;
    OdGiPath bar(const OdTextRule& rule) const;
};

/// A paragraph text that is laid out, so that it can be measured before it is drawn.
class ParagraphText {
public:
    /// With a gap, the text is parted by the line of its dimension.
    ParagraphText(Painter& painter, const MTextData& text, std::optional<double> dimensionGap = {});

    const OdParagraphLayout& layout() const { return m_layout; }
    TextPlane plane;
    void draw(const OdGiStyle& style) const;

private:
    void drawBackground(const OdGiStyle& style) const;

    Painter& m_painter;
    const MTextData& m_text;
    OdParagraphLayout m_layout;
};

void drawRun(Painter& painter, const OdTextRun& run, const TextPlane& plane, OdGiStyle style,
             OdDbObjectId textStyle = {});
void appendStrokes(const OdPlacedGlyph& glyph, const TextPlane& plane, std::vector<OdGiPath>& strokes);
