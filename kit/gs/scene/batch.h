#pragma once

#include "kit/gi/vectorizer.h"
#include "kit/gs/scene/box_tree.h"

#include <optional>

namespace gs {

struct Block;

constexpr uint32_t kNone = ~uint32_t(0);

/// Some elements of one of a batch's arrays.
struct Range {
    uint32_t first = 0, count = 0;

    bool operator==(const Range& other) const { return first == other.first && count == other.count; }
    template <class T> OdSpan<const T> of(const std::vector<T>& all) const { return {all.data() + first, count}; }
};

struct PathView {
    OdSpan<const OdGePoint3d> points;
    OdSpan<const OdGiBend> bends; ///< Empty, or one for each point.
};

struct StoredPath {
    Range points;
    uint32_t firstBend = kNone;
};

struct Primitive {
    enum class Kind : uint8_t {
        Path,         ///< range: points; detail: the first bend, or none
        Area,         ///< range: loops; detail: its filling, or none for plain colour
        Text,         ///< range: glyphs; detail: its text
        Instance,     ///< range: loops that clip; detail: its instance
        Point,        ///< range: loops of the figure; detail: its anchor
        Ray,          ///< detail: its anchor
        InfiniteLine, ///< detail: its anchor
        Face,         ///< range: loops; detail: the first normal of its corners, or none
        Shape         ///< range: shapeFaces; detail: its shape
    };
    static bool isFace(Kind kind) { return kind == Kind::Face || kind == Kind::Shape; }

    Kind kind = Kind::Path;
    bool dashEachSegment = false;
    bool alongFaces = false;  ///< An edge or the filling of faces.
    bool acrossFaces = false; ///< A line on a round face, not where it meets another.
    uint32_t style = 0;
    uint32_t entity = 0;
    uint32_t part = kNone;
    Range range;
    uint32_t detail = kNone;
};

struct Style {
    OdGiStyle style;
    uint32_t container = kNone; ///< The style that it inherits from within its entity: an attribute's reference.
    Range scales;               ///< Those in which an annotative entity shows; none for all others.
};

/// What is told apart within one entity when it is picked.
struct Part {
    OdDbObjectId entity; ///< An attribute; null for the entity itself.
    int64_t marker = -1;
};

struct Plane {
    OdGePoint3d origin;
    OdGeVector3d u, v;

    OdGePoint3d at(double x, double y) const { return origin + u * x + v * y; }
};

/// What an area has in place of plain colour. Gradient and picture cover the unit square of the plane.
struct Filling {
    Plane plane;
    std::vector<OdGiPatternLines> pattern;
    std::optional<OdGiGradient> gradient;
    QImage picture;
};

struct Text {
    Plane plane;
    OdGePoint2d low, high;
    double height = 0;      ///< Of capitals, whatever the letters are.
    double strokeWidth = 0; ///< Of the widest strokes; 0: the pen's.
};

struct Instance {
    OdGeMatrix3d transform;
    OdDbObjectId blockId;
    const Block* block = nullptr; ///< Set by the scene; stays null where following it would never end.
};

/// A body with its place. Equal ones share their triangles.
struct PlacedShape {
    OdGeMatrix3d transform;
    std::shared_ptr<const OdGiShape> shape;
};

struct Anchor {
    OdGePoint3d position;
    OdGeVector3d direction;
    double size = 0; ///< Of a point's figure, as a part of the view's height.
};

/// The geometry of a run of entities of one block, or of one transient drawable, in drawing order and with its own
/// spatial index. It holds nothing that depends on a camera, a layer's state or a display switch.
struct Batch {
    std::vector<OdDbObjectId> entities;
    std::vector<uint32_t> entityEnds; ///< One behind each entity's last primitive.
    std::vector<Primitive> primitives;
    std::vector<Style> styles;
    std::vector<OdDbObjectId> scales;
    std::vector<Part> parts;

    std::vector<OdGePoint3d> points;
    std::vector<OdGiBend> bends;
    std::vector<StoredPath> loops;
    std::vector<Filling> fillings;
    std::vector<Text> texts;
    std::vector<OdPlacedGlyph> glyphs;
    std::vector<Instance> instances;
    std::vector<Anchor> anchors;
    std::vector<OdGeVector3d> normals; ///< For smooth shading.
    std::vector<PlacedShape> shapes;
    std::vector<uint32_t> shapeFaces;          ///< By their numbers in the shape.
    std::vector<OdDbObjectId> blocks;          ///< Those of the instances, each once.
    std::vector<OdGiImageInWork> imagesInWork; ///< These show as frames until the batch is made again.

    // Made by buildIndex().
    bool indexed = false;
    OdGePoint3d origin;
    std::vector<Box> boxes; ///< One for each primitive.
    BoxTree tree;
    double pointSize = 0;     ///< The largest figure that keeps its size on the screen, and so reaches beyond its box.
    double linetypeScale = 0; ///< The largest: with it, shapes of line types reach furthest beyond their boxes.
    double weight = 0;        ///< The number of primitives with all instances unfolded.

    /// Its entities are listed, but not yet drawn.
    bool isPending() const { return entityEnds.empty(); }
    PathView path(const StoredPath& stored) const {
        if (stored.firstBend == kNone)
            return {stored.points.of(points), {}};
        return {stored.points.of(points), {bends.data() + stored.firstBend, stored.points.count}};
    }
    PathView path(const Primitive& primitive) const { return path(StoredPath{primitive.range, primitive.detail}); }
    Range primitivesOf(uint32_t entity) const;

    /// The blocks of the instances must have their extents.
    void buildIndex();
};

} // namespace gs
