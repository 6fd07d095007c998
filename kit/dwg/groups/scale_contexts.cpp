// What an annotative entity looks like at each of its scales.

#include "kit/db/fields.h"
#include "kit/dwg/fields/dimensions.h"
#include "kit/dwg/groups/descriptions_p.h"

namespace dwg {
namespace {

// Describes the data an entity keeps for one annotation scale. The functions build on each other:
// each starts with scaleContext, directly or through another one, and then adds the fields of its
// own class. The multileader is different, as its content is held in a MLeaderContextData and
// exchanged in two forms, one of them produced by asValues, which walks through the fields
// recursively. The table at the end binds the class names to the functions.
void scaleContext(GroupIo& g) {
    g.subclass("AcDbObjectContextData");
    g.bs(70, 4);
    g.b(290);
    g.subclass("AcDbAnnotScaleObjectContextData");
    g.id(HardPointer, 340);
}

void textContext(GroupIo& g) {
    scaleContext(g);
    g.bs(70);
    g.bd(50);
    g.plainPoint(10);
    g.plainPoint(11);
}

void attributeContext(GroupIo& g) {
    textContext(g);
    g.b(290);
}

void multilineTextContext(GroupIo& g) {
    constexpr int kDynamicColumns = 2;
    scaleContext(g);
    g.bl(70);
    g.point(10);
    g.point(11);
    for (int code : {40, 41, 42, 43})
        g.bd(code);
    const int type = g.bl(71);
    // Without columns the record ends here, and no count, width or height follows.
    if (type == 0)
        return;
    const int count = g.bl(72);
    g.bd(44);
    g.bd(45);
    const bool autoHeight = g.b(73);
    g.b(74);
    // Heights are listed only for dynamic columns without automatic height: type 2 with a count of
    // 3 and the flag off gives three groups 46. With the flag on there are none, although the
    // count was exchanged.
    g.repeat(type == kDynamicColumns && !autoHeight ? count : 0, [&] { g.bd(46); });
}

void plainLeaderContext(GroupIo& g) {
    scaleContext(g);
    g.repeat(g.bl(70), [&] { g.point(10); });
    g.point(11);
    g.b(290);
    g.point(12);
    g.point(13);
}

void blockContext(GroupIo& g) {
    scaleContext(g);
    g.bd(50);
    g.point(10);
    g.point(11);
}

void dimensionContext(GroupIo& g) {
    scaleContext(g);
    g.subclass("AcDbDimensionObjectContextData");
    // The groups 2 and 293 have their place here, but their fields are exchanged after 140.
    // Setting them aside lets the two orders differ.
    const auto picture = g.aside({2, 293});
    g.plainPoint(10);
    g.b(294);
    g.bd(140);
    g.from(picture, [&] {
        g.symbol(OdDbTableType::Block, 2, {});
        g.b(293);
    });
    // 70 and 71 are flags in this record, not shorts.
    for (int code : {298, 291, 70, 292, 71})
        g.b(code);
    g.rc(280);
    for (int code : {295, 296, 297})
        g.b(code);
}

void alignedDimensionContext(GroupIo& g) {
    dimensionContext(g);
    g.subclass("AcDbAlignedDimensionObjectContextData");
    g.point(11);
}

// The number of points is a template argument so that each instance is a plain function that fits
// into the table.
template <int points> void otherDimensionContext(GroupIo& g) {
    dimensionContext(g);
    g.repeat(points, [&] { g.point(11); });
}

// Declared ahead because EachAsValues and asValues call each other.
template <class T> void asValues(GroupIo& g, T& value);

struct EachAsValues {
    GroupIo& g;
    template <class T> void operator()(std::string_view, T& field) const { asValues(g, field); }
};

/// A part of a record as one value after the other.
template <class T> void asValues(GroupIo& g, T& value) {
    // The first branch that fits decides, so a type with fields is taken apart before the simpler
    // tests are tried.
    if constexpr (kHasFields<T>) {
        forEachField(value, EachAsValues{g});
    } else if constexpr (kIsRare<T>) {
        // A flag tells whether the part is there; ensure is called only if it is, so an absent
        // part stays absent.
        if (g.b(290, bool(value)))
            asValues(g, value.ensure());
    } else if constexpr (std::is_same_v<T, decltype(MLeaderBlockData::matrix)>) {
        // The elements go without a count, unlike those of a list.
        for (double& element : value)
            asValues(g, element);
    } else if constexpr (kIsList<T>) {
        g.list(90, value, [&](auto& element) { asValues(g, element); });
    } else if constexpr (std::is_same_v<T, OdString>) {
        value = g.text(1, value);
    } else if constexpr (std::is_same_v<T, OdDbObjectId>) {
        value = g.id(HardPointer, 340, value);
    } else if constexpr (std::is_same_v<T, OdCmColor>) {
        value = g.trueColor(62, value);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        // Booleans are integral too, so they go out as 90 and not as 290.
        value = T(g.bl(90, int(value)));
    } else {
        // What is left is split into doubles, so a point with three coordinates becomes three
        // groups 40.
        forCoordinates(value, [&](double& number) { number = g.bd(40, number); });
    }
}

void multileaderContext(GroupIo& g) {
    scaleContext(g);
    MLeaderContextData context;
    // Both steps work on the same context, which carries the content from one form to the other.
    g.inTwoSteps([&] { g.withBits([&](auto& io) { leaderContext(io, context); }); }, [&] { asValues(g, context); });
}

constexpr auto kValues = Description::Values;
// The dimensions that share otherDimensionContext differ just in their number of points, from one
// to three.
constexpr Description kClasses[] = {
    {"ACDB_TEXTOBJECTCONTEXTDATA_CLASS", textContext},
    {"ACDB_MTEXTOBJECTCONTEXTDATA_CLASS", multilineTextContext},
    {"ACDB_LEADEROBJECTCONTEXTDATA_CLASS", plainLeaderContext},
    {"ACDB_MLEADEROBJECTCONTEXTDATA_CLASS", multileaderContext, kValues},
    {"ACDB_MTEXTATTRIBUTEOBJECTCONTEXTDATA_CLASS", attributeContext, kValues},
    {"ACDB_BLKREFOBJECTCONTEXTDATA_CLASS", blockContext, kValues},
    {"ACDB_ALDIMOBJECTCONTEXTDATA_CLASS", alignedDimensionContext},
    {"ACDB_ANGDIMOBJECTCONTEXTDATA_CLASS", otherDimensionContext<1>, kValues},
    {"ACDB_RADIMOBJECTCONTEXTDATA_CLASS", otherDimensionContext<1>, kValues},
    {"ACDB_DMDIMOBJECTCONTEXTDATA_CLASS", otherDimensionContext<2>, kValues},
    {"ACDB_ORDDIMOBJECTCONTEXTDATA_CLASS", otherDimensionContext<2>, kValues},
    {"ACDB_RADIMLGOBJECTCONTEXTDATA_CLASS", otherDimensionContext<3>, kValues},
};

} // namespace

OdSpan<const Description> scaleContextClasses() {
    return kClasses;
}

} // namespace dwg
