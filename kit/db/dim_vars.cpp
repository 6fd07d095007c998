/*
 * Translates between the fields of DimVars and numbered groups, finds the variables that hold for
 * one dimension, and measures dimensions from their points. A table ties codes to fields, and the
 * type of the field picks the conversion; two older codes are spread over newer fields instead.
 * The variables of an entity start from its style, and overrides in its extended data are laid
 * over them through setDimVar. Measuring projects the points onto the dimension's plane where
 * direction matters, and measurementOf then applies the length factor.
 */
#include "kit/db/dim_vars.h"

#include "kit/db/database_p.h"
#include "kit/db/records/dimensions.h"
#include "kit/db/xdata.h"
#include "kit/ge/matrix.h"

namespace {

using Member = std::variant<double DimVars::*, bool DimVars::*, int16_t DimVars::*, OdLineWeight DimVars::*,
                            OdCmColor DimVars::*, OdString DimVars::*, OdDbObjectId DimVars::*>;

// A group code and the field it stands for. The variant remembers the field's type, so std::visit
// reaches the right assign() or valueOf() without a switch over codes.
struct Variable {
    int code;
    Member member;
};

constexpr Variable kVariables[] = {
    {3, &DimVars::dimpost},      {4, &DimVars::dimapost},
    {40, &DimVars::dimscale},    {41, &DimVars::dimasz},
    {42, &DimVars::dimexo},      {43, &DimVars::dimdli},
    {44, &DimVars::dimexe},      {45, &DimVars::dimrnd},
    {46, &DimVars::dimdle},      {47, &DimVars::dimtp},
    {48, &DimVars::dimtm},       {49, &DimVars::dimfxl},
    {50, &DimVars::dimjogang},   {69, &DimVars::dimtfill},
    {70, &DimVars::dimtfillclr}, {71, &DimVars::dimtol},
    {72, &DimVars::dimlim},      {73, &DimVars::dimtih},
    {74, &DimVars::dimtoh},      {75, &DimVars::dimse1},
    {76, &DimVars::dimse2},      {77, &DimVars::dimtad},
    {78, &DimVars::dimzin},      {79, &DimVars::dimazin},
    {90, &DimVars::dimarcsym},   {140, &DimVars::dimtxt},
    {141, &DimVars::dimcen},     {142, &DimVars::dimtsz},
    {143, &DimVars::dimaltf},    {144, &DimVars::dimlfac},
    {145, &DimVars::dimtvp},     {146, &DimVars::dimtfac},
    {147, &DimVars::dimgap},     {148, &DimVars::dimaltrnd},
    {170, &DimVars::dimalt},     {171, &DimVars::dimaltd},
    {172, &DimVars::dimtofl},    {173, &DimVars::dimsah},
    {174, &DimVars::dimtix},     {175, &DimVars::dimsoxd},
    {176, &DimVars::dimclrd},    {177, &DimVars::dimclre},
    {178, &DimVars::dimclrt},    {179, &DimVars::dimadec},
    {271, &DimVars::dimdec},     {272, &DimVars::dimtdec},
    {273, &DimVars::dimaltu},    {274, &DimVars::dimalttd},
    {275, &DimVars::dimaunit},   {276, &DimVars::dimfrac},
    {277, &DimVars::dimlunit},   {278, &DimVars::dimdsep},
    {279, &DimVars::dimtmove},   {280, &DimVars::dimjust},
    {281, &DimVars::dimsd1},     {282, &DimVars::dimsd2},
    {283, &DimVars::dimtolj},    {284, &DimVars::dimtzin},
    {285, &DimVars::dimaltz},    {286, &DimVars::dimalttz},
    {288, &DimVars::dimupt},     {289, &DimVars::dimatfit},
    {290, &DimVars::dimfxlon},   {294, &DimVars::dimtxtdirection},
    {340, &DimVars::dimtxsty},   {341, &DimVars::dimldrblk},
    {342, &DimVars::dimblk},     {343, &DimVars::dimblk1},
    {344, &DimVars::dimblk2},    {345, &DimVars::dimltype},
    {346, &DimVars::dimltex1},   {347, &DimVars::dimltex2},
    {371, &DimVars::dimlwd},     {372, &DimVars::dimlwe},
};

/// Variables that are newer than some file formats are overridden under an application of their own.
constexpr std::pair<const char*, int> kLateOverrides[] = {
    {"ACAD_DSTYLE_DIM_LINETYPE", 345},        {"ACAD_DSTYLE_DIM_EXT1_LINETYPE", 346},
    {"ACAD_DSTYLE_DIM_EXT2_LINETYPE", 347},   {"ACAD_DSTYLE_DIMEXT_LENGTH", 49},
    {"ACAD_DSTYLE_DIMEXT_ENABLED", 290},      {"ACAD_DSTYLE_DIMJOGGED_JOGA", 50},
    {"ACAD_DSTYLE_DIMARC_LENGTH_SYMBOL", 90},
};

// The result points into the static table and stays good; null means a code without a field.
const Variable* findVariable(int code) {
    const auto found =
        std::find_if(std::begin(kVariables), std::end(kVariables), [&](auto& v) { return v.code == code; });
    return found == std::end(kVariables) ? nullptr : found;
}

void assign(double& field, const OdResBuf& value) {
    field = value.getDouble();
}
void assign(OdCmColor& field, const OdResBuf& value) {
    field.setColorIndex(value.getInt16());
}
void assign(OdString& field, const OdResBuf& value) {
    field = value.getString();
}
void assign(OdDbObjectId& field, const OdResBuf& value) {
    field = value.getObjectId();
}
// Takes the flags, whole numbers and line weights; the overloads above win for their own types. As
// a flag, any value but 0 is true.
template <class Whole> void assign(Whole& field, const OdResBuf& value) {
    field = Whole(value.getInt16());
}

// Only the index goes out, just as assign() only takes an index in.
OdResBuf::Value valueOf(const OdCmColor& color) {
    return int64_t(color.colorIndex());
}
template <class T> OdResBuf::Value valueOf(const T& field) {
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
        return int64_t(field);
    else
        return field;
}

/// DIMUNIT: 4 and 5 are stacked fractions, 6 and 7 the same unstacked, 8 is the desktop's format.
void setOldUnit(DimVars& vars, int unit) {
    // 7 becomes format 5 with dimfrac 2, and 5 stays 5 with dimfrac 0. 8 becomes 6 and leaves
    // dimfrac as it was.
    vars.dimlunit = int16_t(unit >= 6 ? unit - 2 : unit);
    if (unit >= 4 && unit <= 7)
        vars.dimfrac = unit >= 6 ? 2 : 0;
}

/// DIMFIT: 4 is a text with a leader, 5 one without.
void setOldFit(DimVars& vars, int fit) {
    // 2 gives dimatfit 2 and dimtmove 0; 4 gives 3 and 1; 5 gives 3 and 2.
    vars.dimatfit = int16_t(std::min(fit, 3));
    vars.dimtmove = int16_t(std::max(fit - 3, 0));
}

/// The angle of that one of the sectors between the directions which holds `toArc`.
double sectorAround(std::initializer_list<OdGeVector2d> sides, const OdGeVector2d& toArc) {
    double before = Od2PI, after = Od2PI;
    for (const OdGeVector2d& side : sides) {
        // The turn runs counterclockwise from the arc to the side, and the rest of the circle is
        // the way clockwise. The nearest side each way bounds the sector. With sides at 0 and 90
        // degrees, an arc at 45 has 45 on both sides, which makes 90; an arc at 180 has 180 and
        // 90, which makes 270.
        const double turn = OdGeVector3d(toArc).angleTo(OdGeVector3d(side), OdGeVector3d::kZAxis);
        after = std::min(after, turn);
        before = std::min(before, Od2PI - turn);
    }
    return before + after;
}

double angleBetweenLines(const Angular2LineDimensionData& dimension, const OdGeMatrix3d& toPlane) {
    const auto flat = [&](const auto& place) { return (toPlane * place).convert2d(); };
    const OdGeVector2d a = flat(dimension.line1End - dimension.line1Start),
                       b = flat(dimension.line2End - dimension.line2Start);
    const double cross = a.crossProduct(b);
    // Parallel lines, or one without length, have no vertex to measure at.
    if (cross == 0)
        return 0;
    // Where the endless lines cross. For (0,0) to (4,0) and (1,-1) to (1,1) the cross product is 8
    // and the other one 2, so the vertex lies a quarter along the first line, at (1,0).
    const OdGePoint2d vertex =
        flat(dimension.line1Start) + a * (flat(dimension.line2Start - dimension.line1Start).crossProduct(b) / cross);
    // Each line counts in both directions, so the arc may lie in any of the four sectors. Its
    // point is already flat, unlike the ends of the lines.
    return sectorAround({a, -a, b, -b}, dimension.arcPoint - vertex);
}

template <class Data> double angleAtCenter(const Data& data, const OdGeMatrix3d& toPlane) {
    // Only the two ways from the center bound the sector here, so the angle can exceed half a
    // turn.
    const auto wayTo = [&](const OdGePoint3d& point) { return (toPlane * (point - data.center)).convert2d(); };
    return sectorAround({wayTo(data.extension1), wayTo(data.extension2)}, wayTo(data.arcPoint));
}

} // namespace

// False means that the code is unknown and nothing was changed.
bool setDimVar(DimVars& vars, const OdResBuf& group) {
    if (group.restype() == kDimUnitCode)
        setOldUnit(vars, group.getInt16());
    else if (group.restype() == kDimFitCode)
        setOldFit(vars, group.getInt16());
    else if (const Variable* variable = findVariable(group.restype()))
        std::visit([&](auto member) { assign(vars.*member, group); }, variable->member);
    else
        return false;
    return true;
}

OdResBuf dimVar(const DimVars& vars, int code) {
    // Undoes setOldUnit: 4 with dimfrac 2 gives 6, and 6 gives 8. A dimfrac of 1 can't be told
    // from 0 this way.
    if (code == kDimUnitCode)
        return {code, int64_t(vars.dimlunit == 6 || (vars.dimlunit >= 4 && vars.dimfrac == 2) ? vars.dimlunit + 2
                                                                                              : vars.dimlunit)};
    // A moved text hides dimatfit: dimtmove 1 gives 4 whatever dimatfit is, and reading that back
    // sets it to 3.
    if (code == kDimFitCode)
        return {code, int64_t(vars.dimtmove > 0 ? vars.dimtmove + 3 : vars.dimatfit)};
    const Variable* variable = findVariable(code);
    return variable ? OdResBuf(code, std::visit([&](auto member) { return valueOf(vars.*member); }, variable->member))
                    : OdResBuf();
}

DimVars effectiveDimVars(const EntityData& entity, OdDbObjectId style) {
    const auto* record = style.data<DimStyleData>();
    DimVars vars = record ? record->vars : DimVars();
    if (entity.extra->xdata.empty())
        return vars;
    if (const OdResBufChain* items = findXData(entity, "ACAD")) {
        const auto mark =
            std::find_if(items->begin(), items->end(), [](auto& item) { return item.getString() == "DSTYLE"; });
        // Starts behind the mark and the item after it, then takes pairs of a code and a value
        // until an item isn't of type 1070. If the mark is at 0, items 2 and 3 could be 40 and
        // 2.0, which sets dimscale to 2. Without a mark the start lies past the end, and the loop
        // doesn't run.
        for (size_t at = size_t(mark - items->begin()) + 2; at + 1 < items->size() && (*items)[at].restype() == 1070;
             at += 2)
            setDimVar(vars, {(*items)[at].getInt16(), (*items)[at + 1].value()});
    }
    // Applied last, so these win over the same code in the list above. The value is the second
    // item.
    for (const auto& [application, code] : kLateOverrides)
        if (const OdResBufChain* items = findXData(entity, application); items && items->size() >= 2)
            setDimVar(vars, {code, (*items)[1].value()});
    return vars;
}

bool alignsTolerancesByPoint(const EntityData& entity, OdDbObjectId style) {
    // The entity is asked before its style, and the first that has a value decides, even if that
    // value is false.
    for (const ObjectData* record : {static_cast<const ObjectData*>(&entity), style.data()}) {
        const OdResBufChain* items = record ? findXData(*record, "ACAD_DSTYLE_DIMTALN") : nullptr;
        if (items && items->size() >= 2)
            return (*items)[1].getBool();
    }
    return false;
}

OdDbObjectId firstArrow(const DimVars& vars) {
    return vars.dimsah ? vars.dimblk1 : vars.dimblk;
}

OdDbObjectId secondArrow(const DimVars& vars) {
    return vars.dimsah ? vars.dimblk2 : vars.dimblk;
}

DimVars metricDimVars() {
    DimVars vars;
    vars.dimasz = vars.dimtxt = vars.dimcen = 2.5;
    vars.dimexo = vars.dimgap = 0.625;
    vars.dimdli = 3.75;
    vars.dimexe = 1.25;
    // Turns millimeters into inches for the alternate units: 25.4 is shown as 1.
    vars.dimaltf = 1 / 25.4;
    vars.dimtih = vars.dimtoh = false;
    vars.dimtofl = true;
    vars.dimtad = 1;
    vars.dimtolj = 0;
    vars.dimzin = vars.dimtzin = 8;
    vars.dimaltd = vars.dimalttd = 3;
    vars.dimdec = vars.dimtdec = 2;
    vars.dimdsep = ',';
    return vars;
}

bool hasSubUnits(const DimVars& vars) {
    // Factors count only where they differ from those of a fresh DimVars, suffixes as soon as they
    // aren't empty.
    const DimVars usual;
    return !vars.dimmzs.isEmpty() || !vars.dimaltmzs.isEmpty() || vars.dimmzf != usual.dimmzf ||
           vars.dimaltmzf != usual.dimaltmzf;
}

double measureDimension(const DimensionData& dimension) {
    const OdGeMatrix3d toPlane = OdGeMatrix3d::worldToPlane(dimension.normal);
    if (const auto* linear = dimension.as<LinearDimensionData>()) {
        // Height above the plane doesn't count. For a way of (3,4) a rotated dimension at angle 0
        // measures 3, at a right angle 4, and one that isn't rotated measures 5.
        const OdGeVector2d way = (toPlane * (linear->extension2 - linear->extension1)).convert2d();
        const auto* rotated = dimension.as<RotatedDimensionData>();
        return rotated ? std::abs(way.dotProduct(OdGeVector2d::fromAngle(rotated->rotation))) : way.length();
    }
    if (const auto* angular = dimension.as<Angular2LineDimensionData>())
        return angleBetweenLines(*angular, toPlane);
    if (const auto* angular = dimension.as<Angular3PointDimensionData>())
        return angleAtCenter(*angular, toPlane);
    // Angle times radius, with the radius taken from the first extension point: a quarter turn at
    // radius 2 gives pi.
    if (const auto* arc = dimension.as<ArcDimensionData>())
        return angleAtCenter(*arc, toPlane) * (toPlane * (arc->extension1 - arc->center)).convert2d().length();
    if (const auto* radial = dimension.as<RadialDimensionData>())
        return radial->center.distanceTo(radial->chordPoint);
    if (const auto* jogged = dimension.as<RadialLargeDimensionData>())
        return jogged->center.distanceTo(jogged->chordPoint);
    if (const auto* diametric = dimension.as<DiametricDimensionData>())
        return diametric->chordPoint.distanceTo(diametric->farChordPoint);
    // The last kind left, taken without a test: a new kind of dimension needs its own branch
    // above.
    const OrdinateDimensionData& ordinate = *dimension.as<OrdinateDimensionData>();
    // With horizontalDirection 0, a feature at (3,-4) from the origin measures 3 along X and 4
    // along Y.
    const OdGeVector2d axis =
        OdGeVector2d::fromAngle(-dimension.horizontalDirection + (ordinate.measuresX ? 0 : OdPI2));
    return std::abs((toPlane * (ordinate.feature - ordinate.origin)).convert2d().dotProduct(axis));
}

OdDbObjectIdArray dimensionsOf(const OdDbDatabase& database) {
    // Returned as a copy, because the set changes when dimensions are added or erased. Erased ones
    // are not in it.
    const auto& dimensions = database.privateData().usage().dimensions;
    return {dimensions.begin(), dimensions.end()};
}

double measurementOf(const DimensionData& dimension, const DimVars& vars) {
    const double measured = measureDimension(dimension);
    // Angles are not scaled, but the length of an arc is.
    if (dimension.is<Angular2LineDimensionData>() || dimension.is<Angular3PointDimensionData>())
        return measured;
    // A negative factor holds in paper space only.
    const OdDbDatabase* database = dimension.owner.database();
    const bool isInModel = database && dimension.owner == database->getModelSpaceId();
    // With a factor of -2, a length of 10 stays 10 in model space and becomes 20 in a layout; with
    // 2 it is 20 in both. A dimension outside a database counts as not in the model.
    return vars.dimlfac < 0 && isInModel ? measured : measured * std::abs(vars.dimlfac);
}
