// Kinds without comparable properties of their own are held against each other by what they draw.

#include "core/compare/engine/kinds_p.h"
#include "kit/base/file_search.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/records/objects.h"
#include "kit/db/records/shapes.h"
#include "kit/ge/circ_arc.h"
#include "kit/ge/ellip_arc.h"
#include "kit/gi/vectorizer.h"

#include <set>

namespace WfDiffTr {

namespace {

/// Where a turned block is looked at: close enough to see a small turn.
constexpr double kFar = 100;

/// What an entity draws, piece by piece.
struct Drawn {
    // A digest matches entirely or not at all, so nothing that may vary by rounding belongs in it.
    // Coordinates go into the numbers instead.
    Digest words;                ///< Of texts, colours and the kinds of pieces: equal pictures share it.
    std::vector<double> numbers; ///< Coordinates, which need only be close.

    // Adds x, y and z together, so the count is a multiple of three. firstPoint relies on this
    // when it reads two numbers after testing only for empty.
    void add(const OdGePoint3d& point) { numbers.insert(numbers.end(), {point.x, point.y, point.z}); }
};

/// Entities that draw nothing can't be told apart.
void addTo(EntityHash& hash, const Drawn& drawn) {
    // Decided by the coordinates alone. The words may hold something even then, such as the name
    // of an image that draws nothing.
    hash.isBlank = drawn.numbers.empty();
    hash.addExact(drawn.words);
    // The count is added exactly, so a picture that merely continues another one doesn't pass for
    // it on the strength of the coordinates they share.
    hash.addExact(uint64_t(drawn.numbers.size()));
    for (const double number : drawn.numbers)
        hash.all.add(number);
}

/// The words as whole numbers, which are closer than the tolerance only when they are equal.
WfDiffValue valueOf(Drawn drawn) {
    const uint64_t words = drawn.words.word();
    // A double holds whole numbers exactly only up to 2^53, so the 64 bits are split into two
    // halves of 32. The word 0x0000000100000002 becomes 2 and 1. They go behind the coordinates,
    // which keep their places.
    drawn.numbers.insert(drawn.numbers.end(), {double(uint32_t(words)), double(words >> 32)});
    return std::move(drawn.numbers);
}

// Receives the pieces from the vectorizer and writes them into a Drawn. Every callback calls begin
// before it adds points, because begin notes the traversal that add needs.
class Sink : public OdGiPrimitiveSink {
public:
    Sink(const EntityData& entity, Drawn& drawn) : m_color(entity.color), m_drawn(drawn) {}

private:
    // The values serve as tags in the digest and must differ from each other, or a path could pass
    // for a line with the same points.
    enum Piece : uint64_t { Instance, Line, Path, Arc, Ellipse, Text, Fill, Hatch, Picture, Point, EndlessLine };

    bool instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle& style) override {
        begin(at, Instance, style);
        add({0, 0, 0}, instance.transform);
        // Three points fix where the block's plane lies, how it is turned and how it is scaled. At
        // a distance of 100 a turn of 0.001 radians moves the point by about 0.1; at a distance of
        // 1 it would be 0.001 and could vanish in the tolerance.
        add({kFar, 0, 0}, instance.transform);
        add({0, kFar, 0}, instance.transform);
        return true;
    }

    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override {
        begin(at, Line, style);
        for (const OdGePoint3d& point : points)
            add(point);
    }

    void path(const OdGiTraversal& at, const OdGiPath& path, bool, const OdGiStyle& style) override {
        begin(at, Path, style);
        add(path);
    }

    void arc(const OdGiTraversal& at, const OdGeCircArc3d& arc, const OdGiStyle& style) override {
        begin(at, Arc, style);
        add(arc);
    }

    void ellipse(const OdGiTraversal& at, const OdGeEllipArc3d& ellipse, const OdGiStyle& style) override {
        begin(at, Ellipse, style);
        add(ellipse);
    }

    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override {
        begin(at, Text, style);
        m_drawn.words.add(QStringView(run.text));
        // Three corners of the box describe its size, slant and direction. With low (0, 0) and
        // high (10, 2) they are (0, 0), (10, 0) and (10, 2), laid along the axes of the run.
        for (const OdGePoint2d& corner : {run.low, {run.high.x, run.low.y}, run.high})
            add(run.origin + run.xAxis * corner.x + run.yAxis * corner.y);
    }

    void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override {
        // Each loop counts as a piece of its own, so the digest records where one ends and the
        // next begins.
        for (const OdGiPath& loop : loops) {
            begin(at, Fill, style);
            add(loop);
        }
    }

    void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) override {
        for (const OdGiPath& loop : hatch.loops) {
            begin(at, Hatch, style);
            m_drawn.words.addName(hatch.patternName);
            // A copy, since transformBy changes the path in place and the hatch is const. The
            // plane comes first and the traversal's transform after it, in add.
            OdGiPath outline = loop;
            outline.transformBy(hatch.plane);
            add(outline);
        }
    }

    void picture(const OdGiTraversal& at, const OdGiPicture& picture, const OdGiStyle& style) override {
        begin(at, Picture, style);
        const QImage& image = picture.image;
        // The bytes that pixels really use, rounded up: 10 pixels of 1 bit take 2 bytes, 10 of 24
        // bits take 30. QImage pads its rows to a multiple of 4, and the padding may hold
        // anything, so it must stay out of the digest.
        const size_t rowSize = (size_t(image.width()) * size_t(image.depth()) + 7) / 8;
        for (int row = 0; row < image.height(); ++row)
            m_drawn.words.addBytes(image.constScanLine(row), rowSize);
        for (const OdGePoint3d& corner : {picture.origin, picture.origin + picture.u, picture.origin + picture.v})
            add(corner);
    }

    void point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath>, double,
               const OdGiStyle& style) override {
        begin(at, Point, style);
        add(position);
    }

    void infiniteLine(const OdGiTraversal& at, const OdGePoint3d& base, const OdGeVector3d& direction, bool,
                      const OdGiStyle& style) override {
        begin(at, EndlessLine, style);
        add(base);
        // The direction is added as a second point so that it passes through the same transform as
        // the base.
        add(base + direction);
    }

    /// The entity's own colour is compared by itself.
    void begin(const OdGiTraversal& at, Piece piece, const OdGiStyle& style) {
        // Must precede any add of the piece, as add reads the transform through this pointer.
        m_at = &at;
        m_drawn.words.add(piece);
        // Marks where the piece starts. Lines of 2 and 3 points and lines of 3 and 2 points may
        // have the same coordinates, but their second pieces start at 6 and at 9.
        m_drawn.words.add(uint64_t(m_drawn.numbers.size()));
        if (style.color != m_color)
            m_drawn.words.add(uint64_t(style.color.color()));
    }

    // All points end up in world coordinates, so pieces from nested blocks are comparable with
    // direct ones.
    void add(const OdGePoint3d& point) { m_drawn.add(m_at->transformed ? m_at->toWorld * point : point); }
    void add(const OdGePoint3d& point, const OdGeMatrix3d& toLocal) { add(toLocal * point); }
    void add(const OdGiPath& path) {
        path.traceMarks([this](const OdGePoint3d& point) { add(point); });
    }
    void add(const OdGeCurve3d& curve) {
        // Five points, ends included. A full circle from 0 to 2 pi is sampled at 0, pi / 2, pi, 3
        // pi / 2 and 2 pi, so the starting angle and the sense of rotation count too.
        constexpr int kSteps = 4;
        const OdGeInterval range = curve.interval();
        for (int step = 0; step <= kSteps; ++step)
            add(curve.evalPoint(range.lower + range.length() * step / kSteps));
    }

    const OdCmEntityColor m_color;
    Drawn& m_drawn;
    // Belongs to the caller and is meant for the current callback only; begin replaces it for the
    // next piece.
    const OdGiTraversal* m_at = nullptr;
};

/// A single cell tells where an array begins. What a block holds is compared on its own.
Drawn drawnArray(const MInsertBlockData& array) {
    Drawn drawn;
    // Columns and rows are counts and must match exactly, so they go into the words.
    drawn.words.add(uint64_t(array.columns));
    drawn.words.add(uint64_t(array.rows));
    // The origins of the first cell and its two neighbours give the place and both spacings.
    for (const auto& [column, row] : {std::pair(0, 0), {1, 0}, {0, 1}})
        drawn.add(blockTransformOf(array, column, row).getCsOrigin());
    // The origins say nothing about how a cell is turned or scaled; these two distant points add
    // that.
    for (const OdGePoint3d& point : {OdGePoint3d(kFar, 0, 0), OdGePoint3d(0, kFar, 0)})
        drawn.add(blockTransformOf(array) * point);
    return drawn;
}

Drawn drawnBy(const EntityData& entity, const Subject& subject) {
    if (const auto* array = entity.as<MInsertBlockData>())
        return drawnArray(*array);
    Drawn drawn;
    OdGiVectorizerOptions options;
    options.withIsolines = false;
    // Image files load in the background: their frames tell where they lie, and their names what they show.
    if (const auto* image = entity.as<RasterImageData>()) {
        options.regenType = kOdGiForExtents;
        // The name goes in before anything is drawn. An image whose definition can't be read is
        // compared by its frame alone.
        if (const auto* definition = image->definition.data<ImageDefinitionData>())
            drawn.words.addName(odBareFileName(definition->path));
    }
    Sink sink(entity, drawn);
    OdGiVectorizer(sink, options).draw(subject.id);
    return drawn;
}

// Draws the whole entity to learn its first point, so a call isn't cheap. Blank entities get the
// default point.
OdGePoint2d firstPoint(const Subject& subject) {
    const Drawn drawn = drawnBy(subject.entity, subject);
    return drawn.numbers.empty() ? OdGePoint2d() : OdGePoint2d(drawn.numbers[0], drawn.numbers[1]);
}

/// Equal bodies are mostly stored alike, and drawing them takes long.
void hashDrawn(const Subject& subject, EntityHash& hash) {
    const auto* modeler = subject.entity.as<ModelerData>();
    // Without a stored body there are no bytes to compare, so the drawing decides, as for other
    // entities.
    if (!modeler || modeler->body.isEmpty())
        return addTo(hash, drawnBy(subject.entity, subject));
    // The stored bytes don't tell where the body lies, so its placement is added number by number.
    hash.all.addBytes(modeler->body.constData(), size_t(modeler->body.size()));
    for (const double number : modeler->placement)
        hash.all.add(number);
}

PropertyRows drawnRows() {
    const std::set<QByteArray> kVisible = {"Color", "Layer", "LineType", "LineTypeScale", "LineWeight"};
    PropertyRows rows = rowsOf<EntityData>({{kHiddenGeometry, kGeometry, "", kAlways, drawnBy, Hidden}});
    // Works on the single row made above, so it must come before the common rows are added. Only
    // the hash is replaced; the value of the row is still what drawnBy returns.
    rows.front().hash = hashDrawn;
    for (const PropertyRow& row : commonRows(false, false)) {
        if (kVisible.count(row.options))
            rows.push_back(row);
    }
    return rows;
}

/// They share the options of what they look like.
const char* familyOf(OdDbKind kind) {
    return kind == OdDbKind::Polyline2d ? "CmpPl" : kind == OdDbKind::MInsertBlock ? "CmpBlk" : nullptr;
}

} // namespace

std::vector<ComparedKind> drawnKinds() {
    std::vector<ComparedKind> kinds;
    // Built once and copied into each kind, as the rows don't depend on the kind.
    const PropertyRows rows = drawnRows();
    for (int kind = int(EntityData::kFirstKind); kind <= int(EntityData::kLastKind); ++kind) {
        // Passes over kinds that comparedKind already knows, so one with rows of its own isn't
        // entered a second time.
        if (!comparedKind(OdDbKind(kind)))
            kinds.push_back({OdDbKind(kind), familyOf(OdDbKind(kind)), rows, firstPoint,
                             [](const Subject&, const Subject&) { return true; }, true});
    }
    return kinds;
}

} // namespace WfDiffTr
