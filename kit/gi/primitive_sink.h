#pragma once

#include "kit/base/string.h"
#include "kit/gi/hatch_pattern.h"
#include "kit/gi/shape.h"
#include "kit/gi/traversal.h"
#include "kit/text/glyph.h"

#include <QImage>

class OdGeCircArc3d;
class OdGeEllipArc3d;

/// One line of text, or a piece of one, in one colour. Lines over, under and through it come as polylines.
struct OdGiTextRun {
    OdString text;
    OdGePoint3d origin; ///< The plane of the text: origin + x * xAxis + y * yAxis.
    OdGeVector3d xAxis, yAxis;
    OdGePoint2d low, high; ///< The box of the strokes and blanks in that plane.
    OdSpan<const OdPlacedGlyph> glyphs;
    double height = 0;      ///< Of capitals, in that plane.
    OdDbObjectId textStyle; ///< May be null.
};

/// Colours that run across a fill.
struct OdGiGradient {
    enum class Shape { Linear, Cylinder, Spherical, Hemispherical, Curved };
    Shape shape = Shape::Linear;
    OdRgb from = 0, to = 0; ///< `to` is at the far end, the axis or the centre; swap them for an inverted gradient.
    double angle = 0;       ///< In the plane of the hatch.
    double shift = 0;       ///< 0 centred, 1 moved up and to the left.
};

/// A hatch in its own plane: z is 0 in all loops.
struct OdGiHatch {
    OdString patternName;
    OdGeMatrix3d plane;                     ///< From the hatch's plane to local coordinates.
    OdSpan<const OdGiPath> loops;           ///< Even-odd; those that the hatch style ignores are left out.
    OdSpan<const OdGiPatternLines> pattern; ///< Scaled and turned. Empty for a solid or gradient fill.
    const OdGiGradient* gradient = nullptr;
};

/// A picture over the parallelogram origin + [0, 1] * u + [0, 1] * v; origin is its lower left corner.
struct OdGiPicture {
    QImage image; ///< Adjusted; ink in the style's colour if Format_Alpha8. Sinks may keep it: hand over the same one.
    OdGePoint3d origin;
    OdGeVector3d u, v;
    OdSpan<const OdGiPath> clip; ///< Even-odd, in local coordinates; empty for the whole picture.
};

/// One showing of a block: by a reference (once per cell of an array), a dimension, a table, an arrowhead.
struct OdGiInstance {
    OdDbObjectId block;          ///< May belong to another database: the model space of an external reference.
    OdGeMatrix3d transform;      ///< From the block's coordinates (its base point counted in) to local ones.
    OdSpan<const OdGiPath> clip; ///< Even-odd, in the block's coordinates; empty for no clipping.
};

/// Takes what entities are made of, each thing at its own level and in drawing order. Every operation falls back on
/// simpler ones and in the end on polyline(), so a new sink starts small. Nothing handed over outlives the call.
/// Line types are not applied and layers are not looked at: that is up to the sink, through the style.
class OdGiPrimitiveSink {
public:
    virtual ~OdGiPrimitiveSink() = default;

    /// An entity or nested drawable begins, `at.entity` or `at.drawable`; false skips it, and leave() with it.
    virtual bool enter(const OdGiTraversal&) { return true; }
    virtual void leave(const OdGiTraversal&) {}

    /// True takes the block as a whole; with false the vectorizer goes into it. `style` is what the contents inherit.
    virtual bool instance(const OdGiTraversal&, const OdGiInstance&, const OdGiStyle&) { return false; }

    /// One point is a dot. The line type runs through the vertices.
    virtual void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) = 0;
    /// Polylines with bulges, splines. With `dashEachSegment` the line type starts anew at every vertex.
    virtual void path(const OdGiTraversal& at, const OdGiPath& path, bool dashEachSegment, const OdGiStyle& style);
    /// Also whole circles.
    virtual void arc(const OdGiTraversal& at, const OdGeCircArc3d& arc, const OdGiStyle& style);
    virtual void ellipse(const OdGiTraversal& at, const OdGeEllipArc3d& ellipse, const OdGiStyle& style);
    virtual void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style);
    /// An even-odd area; loops need not end with their first point. Falls back on the outlines.
    virtual void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style);
    /// A piece of a surface, flat or nearly so, that hides what lies behind it; loops after the first are holes. Its
    /// edges come as lines besides. Falls back on nothing, and comes only if the vectorizer was asked for faces.
    virtual void face(const OdGiTraversal&, OdSpan<const OdGiPath> /*loops*/, const OdGiStyle&) {}
    /// The same for those faces of a body that have this style, by their numbers. Falls back on face().
    virtual void shape(const OdGiTraversal& at, const std::shared_ptr<const OdGiShape>& shape,
                       OdSpan<const uint32_t> faces, const OdGiStyle& style);
    /// Falls back on the pattern's dashes, or on fill().
    virtual void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style);
    /// Falls back on the outline.
    virtual void picture(const OdGiTraversal& at, const OdGiPicture& picture, const OdGiStyle& style);
    /// A point entity. `figure` is what PDMODE asks for, in a square of side 1 around (0, 0); `size` is PDSIZE: in
    /// drawing units, or below 0 in percent of the view's height, with 0 for 5 percent. Falls back on the figure if
    /// its size is known, else on a dot.
    virtual void point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath> figure, double size,
                       const OdGiStyle& style);
    /// A ray, or with `bothWays` a construction line. Falls back on nothing.
    virtual void infiniteLine(const OdGiTraversal&, const OdGePoint3d& /*base*/, const OdGeVector3d& /*direction*/,
                              bool /*bothWays*/, const OdGiStyle&) {}
};
