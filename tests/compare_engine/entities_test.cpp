// Which changes of an entity are differences.

#include "kit/db/xdata.h"
#include "tests/compare_engine/drawing_pair.h"

#include <functional>
#include <limits>

namespace {

using Make = std::function<OdDbObjectId(OdDbDatabase&)>;

// One test case: "before" fills the old drawing and "after" the revised one, and "counts" says
// whether the result has to be a difference.
struct Change {
    const char* name;
    Make before, after;
    bool counts;
};

// GoogleTest finds this function through the namespace of Change and prints the name in its
// messages instead of the bytes of the struct.
void PrintTo(const Change& change, std::ostream* out) {
    *out << change.name;
}

// Wraps an edit in a function that starts from a new default entity at each call. One entry can
// thus fill several drawings, as the two tests below need.
template <class Data, class Edit> Make make(Edit edit) {
    return [edit](OdDbDatabase& drawing) {
        Data data;
        edit(data, drawing);
        return append(drawing, std::move(data));
    };
}

/// An entity as `common` makes it, and the same with one more edit.
template <class Data, class Common, class Edit>
Change changed(const char* name, Common common, Edit edit, bool counts) {
    // "common" runs on both sides and "edit" on the second alone, so the edit is the sole
    // difference between them.
    return {name, make<Data>([=](Data& data, OdDbDatabase&) { common(data); }),
            make<Data>([=](Data& data, OdDbDatabase& drawing) {
                common(data);
                // An edit may take the drawing as well, which those need that register an
                // application; the others take just the entity.
                if constexpr (std::is_invocable_v<Edit, Data&, OdDbDatabase&>)
                    edit(data, drawing);
                else
                    edit(data);
            }),
            counts};
}

void levelLine(LineData& line) {
    line = lineFrom({0, 0, 0}, {100, 0, 0});
}

// The points lie on one straight line, so the bulges alone give the shape: 1 is a half circle to
// one side and -1 one to the other. The last 0 belongs to the end point, after which no segment
// follows.
void sCurve(PolylineData& polyline) {
    polyline.points = {{0, 0}, {10, 0}, {20, 0}};
    polyline.bulges = {1, -1, 0};
}

void plainText(TextData& text) {
    text.text = "A";
    text.position = {5, 5};
}

void paragraph(MTextData& text) {
    text.text = "Note";
    text.location = {5, 5, 0};
}

void triangle(HatchData& hatch) {
    hatch.loops.emplace_back().flags = HatchLoopData::Polyline;
    hatch.loops[0].points = {{0, 0}, {10, 0}, {0, 10}};
}

// A whole ellipse in a single edge: the major radius is 10, and the ratio of 0.5 makes the minor
// one 5.
void ellipticHatch(HatchData& hatch) {
    HatchEdgeData& edge = hatch.loops.emplace_back().edges.emplace_back();
    edge.type = HatchEdgeData::EllipticArc;
    edge.majorAxis = {10, 0};
    edge.axisRatio = 0.5;
    edge.endAngle = Od2PI;
}

// Five control points and nine knots make a cubic, as 9 - 5 - 1 = 3. The knot 5, at index 4, is
// the one inner knot; the others clamp the ends.
void controlSpline(SplineData& spline) {
    spline.controlPoints = {{0, 0, 0}, {10, 10, 0}, {20, 0, 0}, {30, 10, 0}, {40, 0, 0}};
    spline.knots = {0, 0, 0, 0, 5, 10, 10, 10, 10};
}

void rotatedDimension(RotatedDimensionData& dimension) {
    dimension.extension2 = {100, 0, 0};
    dimension.dimensionLine = {50, 20, 0};
    dimension.textPosition = {50, 20};
}

/// Overrides a dimension variable.
auto overriding(int code, OdResBuf::Value value) {
    // The override is stored as extended data of the application ACAD: after DSTYLE, between
    // braces, the code of the variable and then its value. The application has to be registered in
    // the same drawing as the dimension.
    return [=](RotatedDimensionData& dimension, OdDbDatabase& drawing) {
        setXData(dimension, registerApplication(drawing, "ACAD"),
                 {{1000, "DSTYLE"}, {1002, "{"}, {1070, int64_t(code)}, {1071, value}, {1002, "}"}});
    };
}

// The image has no path itself but points to a definition, which is added first to get an id.
// Folder, kind of slash and case are not to count: "plans/site.png" equals "..\\old\\Site.png",
// but not "plans/roof.png".
Make showing(const char* path) {
    return make<RasterImageData>([=](RasterImageData& image, OdDbDatabase& drawing) {
        ImageDefinitionData definition;
        definition.path = path;
        image.definition = drawing.addObject(std::move(definition), drawing.getNamedObjectsDictionaryId());
        image.size = {40, 30};
    });
}

// The entries hold functions and touch no drawing until a test calls them. The moves of 0.09 and
// 0.11 enclose the tolerance from both sides. NotANumber has the same NaN in both drawings and
// must come out equal, though NaN is unequal to itself.
const Change kChanges[] = {
    changed<LineData>(
        "NothingChanged", levelLine, [](LineData&) {}, false),
    changed<LineData>(
        "LineMovedWithinTheTolerance", levelLine, [](LineData& line) { line.end.y = 0.09; }, false),
    changed<LineData>(
        "LineMovedBeyondIt", levelLine, [](LineData& line) { line.end.y = 0.11; }, true),
    changed<LineData>(
        "LineTurnedByARoundingError", levelLine, [](LineData& line) { line.end.y = -1e-12; }, false),
    changed<LineData>(
        "LineGotAThickness", levelLine, [](LineData& line) { line.thickness = 5; }, false),
    changed<LineData>(
        "LineGotAHyperlink", levelLine,
        [](LineData& line, OdDbDatabase& drawing) {
            setXData(line, registerApplication(drawing, "PE_URL"), {{1000, "a.html"}});
        },
        false),
    changed<LineData>(
        "LineGotTheColourOfItsLayer", levelLine, [](LineData& line) { line.color = OdCmEntityColor::fromIndex(7); },
        false),
    changed<LineData>(
        "NotANumber", [](LineData& line) { line.start.x = std::numeric_limits<double>::quiet_NaN(); }, [](LineData&) {},
        false),
    changed<PolylineData>(
        "SCurveTurnedTheOtherWay", sCurve,
        [](PolylineData& p) {
            // The points stay the same and both half circles change sides, so a comparison of the
            // points alone would miss it.
            p.bulges = {-1, 1, 0};
        },
        true),
    changed<PolylineData>(
        "PolylineSeenFromBelow", sCurve,
        [](PolylineData& p) {
            // The stored points are unchanged, but with the normal reversed the X axis of their
            // plane runs the other way, and (10, 0) stands at X = -10.
            p.normal = {0, 0, -1};
        },
        true),
    changed<SplineData>(
        "KnotsMoved", controlSpline, [](SplineData& spline) { spline.knots[4] = 6; }, true),
    changed<SplineData>(
        "KnotsScaled", controlSpline,
        [](SplineData& spline) {
            // One factor for all knots changes the parameter but not the curve: 5 in 0 to 10
            // becomes 15 in 0 to 30, still the middle. Moving that knot alone to 6, as in the case
            // above, does change the curve.
            for (double& knot : spline.knots)
                knot *= 3;
        },
        false),
    changed<TextData>(
        "TextMirroredInSpace", plainText,
        [](TextData& text) {
            text.normal = {0, 0, -1};
        },
        true),
    changed<TextData>(
        "PercentCodeForASign", [](TextData& text) { text.text = "%%c8"; }, [](TextData& text) { text.text = "ø8"; },
        false),
    changed<TextData>(
        "MeaninglessAlignmentPoint", plainText,
        [](TextData& text) {
            // The text keeps its default justification, for which its position alone decides where
            // it stands.
            text.alignment = {90, 90};
        },
        false),
    changed<MTextData>(
        "FormatCode", paragraph, [](MTextData& text) { text.text = "{\\C1;Note}"; }, false),
    changed<MTextData>(
        "ColourOfAMaskThatIsOff", paragraph,
        [](MTextData& text) { text.background.ensure().color = OdCmEntityColor::fromIndex(3); }, false),
    changed<HatchData>(
        "AngleOfASolidFill",
        [](HatchData& hatch) {
            // A solid fill has no pattern lines to turn, so the angle has no effect; the next case
            // makes the same edit without the fill, and there it counts.
            triangle(hatch);
            hatch.solidFill = true;
        },
        [](HatchData& hatch) { hatch.patternAngle = 1; }, false),
    changed<HatchData>(
        "AngleOfAPattern", triangle, [](HatchData& hatch) { hatch.patternAngle = 1; }, true),
    changed<HatchData>(
        "BulgeOfAHatch", triangle,
        [](HatchData& hatch) {
            // The bulge at index 1 curves the side from (10, 0) to (0, 10) while the corners stay
            // where they are.
            hatch.loops[0].bulges = {0, 0.5, 0};
        },
        true),
    changed<HatchData>(
        "EllipticHatchMoved", ellipticHatch,
        [](HatchData& hatch) {
            hatch.loops[0].edges[0].center = {30, 0};
        },
        true),
    changed<RotatedDimensionData>("DecimalSign", rotatedDimension, overriding(278, int64_t(':')), true),
    changed<RotatedDimensionData>(
        "MeasurementAsStored", rotatedDimension, [](RotatedDimensionData& dimension) { dimension.measurement = 7; },
        false),
    {"OwnArrowhead", make<RotatedDimensionData>([](RotatedDimensionData& dimension, OdDbDatabase& drawing) {
         // Both sides add Arrow and Barb in the same order, so the dimension gets the same handle
         // in each drawing and differs just in the block that its override names.
         rotatedDimension(dimension);
         const OdDbObjectId arrow = addBlock(drawing, "Arrow");
         addBlock(drawing, "Barb");
         overriding(342, arrow)(dimension, drawing);
     }),
     make<RotatedDimensionData>([](RotatedDimensionData& dimension, OdDbDatabase& drawing) {
         rotatedDimension(dimension);
         addBlock(drawing, "Arrow");
         overriding(342, addBlock(drawing, "Barb"))(dimension, drawing);
     }),
     true},
    {"ImageFromAnotherFolder", showing("plans/site.png"), showing("..\\old\\Site.png"), false},
    {"AnotherImageOfTheFolder", showing("plans/site.png"), showing("plans/roof.png"), true},
};

} // namespace

class EntityChange : public DrawingPairTest, public testing::WithParamInterface<Change> {};

// Both drawings are filled alike, so the entity has the same handle in each and a change that
// counts is one "modified".
TEST_P(EntityChange, IsADifferenceOrNone) {
    const Change& change = GetParam();
    change.before(*old);
    change.after(*revised);
    EXPECT_EQ(differences(), change.counts ? "modified" : "");
}

// Under another handle a changed entity can't be recognised as the old one, so it is listed as
// deleted and added. A change that doesn't count must still let the two find each other by what
// they are.
TEST_P(EntityChange, CountsTheSameUnderAnotherHandle) {
    const Change& change = GetParam();
    revised = makeRenumberedDrawing();
    change.before(*old);
    change.after(*revised);
    EXPECT_EQ(differences(), change.counts ? "deleted added" : "");
}

// The names become parts of test names, so each has to be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Entities, EntityChange, testing::ValuesIn(kChanges),
                         [](const auto& info) { return std::string(info.param.name); });
