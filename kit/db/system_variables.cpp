/*
 * Builds one table of system variables by name and carries out reads and writes through it. Each
 * entry has a getter and, if it can be changed, a setter; they reach the header, the layouts and
 * viewports, a dictionary of the drawing, its file data or the host's services. A value on its way
 * into the header is converted to the variable's type by odConvertValue(), checked against its
 * range and only then written. odFormatValue() turns values into text by their type code. The
 * order in which odSysVars() adds the groups matters, as later ones replace or complete earlier
 * entries.
 */
#include "kit/db/system_variables.h"

#include "kit/base/numbers.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/fields.h"
#include "kit/db/host_services.h"
#include "kit/db/units_formatter.h"
#include "kit/db/xdata.h"

#include <QFileInfo>

namespace {

using Variables = std::map<OdString, OdSysVar>;

// Both ends are allowed values.
struct Range {
    const char* name;
    double least, greatest;
};

// As the ends are inclusive, kTiny as the least value means "above 0": a TEXTSIZE of 0 is refused,
// while a DIMSCALE of 0 is taken.
constexpr double kTiny = 1e-300, kHuge = 1e300;
// Variables that aren't listed are held only to the limits of their type.
constexpr Range kRanges[] = {
    {"LUNITS", 1, 5},           {"LUPREC", 0, 8},         {"AUNITS", 0, 4},          {"AUPREC", 0, 8},
    {"UNITMODE", 0, 1},         {"ATTMODE", 0, 2},        {"PDMODE", 0, 100},        {"MEASUREMENT", 0, 1},
    {"INSUNITS", 0, 24},        {"XCLIPFRAME", 0, 2},     {"DIMZIN", 0, 15},         {"DIMDEC", 0, 8},
    {"DIMLUNIT", 1, 6},         {"DIMAUNIT", 0, 4},       {"DIMTAD", 0, 4},          {"DIMSCALE", 0, kHuge},
    {"DIMASZ", 0, kHuge},       {"DIMTXT", kTiny, kHuge}, {"LTSCALE", kTiny, kHuge}, {"CELTSCALE", kTiny, kHuge},
    {"TEXTSIZE", kTiny, kHuge},
};

// Numbers of the header that are angles. A double doesn't show this by its type, so bufferOf()
// looks here to choose the code, and odFormatValue() then writes them in the angle units of the
// drawing.
const QStringList kAngles = {"ANGBASE", "CHAMFERD", "DIMJOGANG", "LOFTANG1", "LOFTANG2", "NORTHDIRECTION"};
// These get no setter, so setSysVar() answers with eNotApplicable.
const QStringList kReadOnly = {"EXTMIN",          "EXTMAX",      "PEXTMIN",          "PEXTMAX", "PSTYLEMODE",
                               "FINGERPRINTGUID", "VERSIONGUID", "REQUIREDVERSIONS", "UCSORG",  "UCSXDIR",
                               "UCSYDIR",         "PUCSORG",     "PUCSXDIR",         "PUCSYDIR"};
/// Looking at a drawing sets these.
const QStringList kQuiet = {"LWDISPLAY"};

/// Variables that hold a record, which is given by its name. Those that may be empty stand last.
constexpr std::pair<const char*, OdDbTableType> kRecordVariables[] = {
    {"CLAYER", OdDbTableType::Layer},       {"TEXTSTYLE", OdDbTableType::TextStyle},
    {"CELTYPE", OdDbTableType::Linetype},   {"DIMSTYLE", OdDbTableType::DimStyle},
    {"DIMTXSTY", OdDbTableType::TextStyle}, {"DIMLDRBLK", OdDbTableType::Block},
    {"DIMBLK", OdDbTableType::Block},       {"DIMBLK1", OdDbTableType::Block},
    {"DIMBLK2", OdDbTableType::Block},      {"DIMLTYPE", OdDbTableType::Linetype},
    {"DIMLTEX1", OdDbTableType::Linetype},  {"DIMLTEX2", OdDbTableType::Linetype},
};
// Splits the table above by position: the rows up to DIMTXSTY need a record, those from DIMLDRBLK
// on may be cleared. A new row has to go on the right side of the split, and one that needs a
// record raises this number.
constexpr size_t kRequiredRecordVariables = 5;

[[noreturn]] void refuse() {
    throw OdError(eInvalidInput);
}

void checkRange(const OdString& name, const OdResBuf& value) {
    // Written as a negated "within", so that NaN would be refused too. The value has been
    // converted already, so the limits are compared in the variable's own type.
    for (const Range& range : kRanges)
        if (name == range.name && !(value.getDouble() >= range.least && value.getDouble() <= range.greatest))
            refuse();
}

// The type of the member alone picks the code, except for angles, which go by name. bool is tested
// first because it is an integral type as well and would end up as kDxfInt8. A date becomes days
// with a fraction: 43200000 milliseconds add 0.5. An id is given as a name, from the symbol table
// or else from its dictionary.
template <class T> OdResBuf bufferOf(const T& field, const OdString& name) {
    if constexpr (std::is_same_v<T, bool>)
        return {OdResBuf::kDxfBool, int64_t(field)};
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
        return {sizeof field == 1   ? OdResBuf::kDxfInt8
                : sizeof field == 2 ? OdResBuf::kRtInt16
                                    : OdResBuf::kRtInt32,
                int64_t(field)};
    else if constexpr (std::is_same_v<T, double>)
        return {kAngles.contains(name) ? OdResBuf::kRtAngle : OdResBuf::kRtDouble, field};
    else if constexpr (std::is_same_v<T, OdString>)
        return {OdResBuf::kRtString, field};
    else if constexpr (std::is_same_v<T, OdCmColor>)
        return {OdResBuf::kRtColor, int64_t(field.color())};
    else if constexpr (std::is_same_v<T, DateData>)
        return {OdResBuf::kRtDouble, field.days + field.milliseconds / 86400000.0};
    else if constexpr (std::is_same_v<T, OdDbObjectId>)
        return {OdResBuf::kRtString, field.template data<SymbolData>() ? symbolName(field) : dictionaryKey(field)};
    else if constexpr (std::is_same_v<T, OdGePoint2d>)
        return {OdResBuf::kRtPoint2d, OdGePoint3d(field)};
    else
        return {OdResBuf::kRtPoint3d, OdGePoint3d(field.x, field.y, field.z)};
}

// Null for a variable that isn't in the table. recordFor() also uses the position of the row.
const std::pair<const char*, OdDbTableType>* recordVariable(const OdString& name) {
    const auto found = std::find_if(std::begin(kRecordVariables), std::end(kRecordVariables),
                                    [&](auto& row) { return name == row.first; });
    return found == std::end(kRecordVariables) ? nullptr : found;
}

// The variable must have a row in kRecordVariables. headerVariable() sees to that by giving other
// ids no setter.
OdDbObjectId recordFor(const OdDbDatabase& database, const OdString& variable, const OdString& name) {
    const auto* row = recordVariable(variable);
    // An empty name or "." clears an optional variable such as DIMBLK. For a required one such as
    // CLAYER it goes on to the lookup like any other name.
    if ((name.isEmpty() || name == ".") && size_t(row - kRecordVariables) >= kRequiredRecordVariables)
        return {};
    const OdDbObjectId id = database.findSymbol(row->second, name);
    // The cast gives null for records that aren't layers, so the frozen test affects CLAYER alone.
    if (const auto* layer = id.data<LayerData>(); id.isNull() || (layer && layer->frozen))
        refuse();
    return id;
}

/// `value` has the code that bufferOf() gives.
template <class T> T fieldOf(const OdResBuf& value, const OdDbDatabase& database, const OdString& name) {
    // The colour is dereferenced without a test because odConvertValue() has refused words that
    // don't make one. Dates don't come here, as they get no setter.
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
        return T(value.getInt64());
    else if constexpr (std::is_same_v<T, double>)
        return value.getDouble();
    else if constexpr (std::is_same_v<T, OdString>)
        return value.getString();
    else if constexpr (std::is_same_v<T, OdCmColor>)
        return *OdCmEntityColor::fromWord(uint32_t(value.getInt64()));
    else if constexpr (std::is_same_v<T, OdDbObjectId>)
        return recordFor(database, name, value.getString());
    else if constexpr (std::is_same_v<T, OdGePoint2d>)
        return value.getPoint2d();
    else
        return {value.getPoint3d().x, value.getPoint3d().y, value.getPoint3d().z};
}

// Makes the entry for one member of the header, found by its distance in bytes from the start. T
// must be the exact type of the member at that offset, since the memory is read as a T.
template <class T> OdSysVar headerVariable(const OdString& name, ptrdiff_t offset) {
    const auto field = [offset](const HeaderData& header) -> const T& {
        return *reinterpret_cast<const T*>(reinterpret_cast<const char*>(&header) + offset);
    };
    // The closures capture by value because they outlive this call: they stay in the table.
    OdSysVar variable{[=](const OdDbDatabase& database) { return bufferOf(field(database.header()), name); }};
    if constexpr (!std::is_same_v<T, DateData>) {
        // An id without a row in kRecordVariables can be read by name but not set, as the table to
        // search for the name isn't known.
        if (kReadOnly.contains(name) || (std::is_same_v<T, OdDbObjectId> && !recordVariable(name)))
            return variable;
        variable.set = [=](OdDbDatabase& database, const OdResBuf& given) {
            // Conversion, range check and record lookup can each refuse. They come before
            // editHeader(), so a refused value leaves the header as it was.
            const OdResBuf value = odConvertValue(given, bufferOf(T(), name).restype());
            checkRange(name, value);
            const T converted = fieldOf<T>(value, database, name);
            // Declared outside the condition, so that the scope lasts until the header has been
            // written.
            std::optional<OdDbChangeScope> quiet;
            if (kQuiet.contains(name))
                quiet.emplace(database, OdDbChangeMode::Quiet);
            const_cast<T&>(field(*database.editHeader())) = converted;
        };
    }
    return variable;
}

void addHeaderVariables(Variables& variables) {
    // Serves only to measure offsets and to list the members; its values aren't used.
    const HeaderData header;
    const auto addAll = [&](const auto& group, const char* prefix) {
        forEachField(group, [&](std::string_view member, const auto& field) {
            // The name is the member's in capitals, with a P in front for paper space: extmin
            // gives EXTMIN from the model group and PEXTMIN from the paper group. 3DDWFPREC is the
            // exception, since a C++ name can't begin with a digit.
            const OdString name = member == "dwfprec3d"
                                      ? "3DDWFPREC"
                                      : prefix + QString::fromLatin1(member.data(), int(member.size())).toUpper();
            const ptrdiff_t offset = reinterpret_cast<const char*>(&field) - reinterpret_cast<const char*>(&header);
            variables[name] = headerVariable<std::decay_t<decltype(field)>>(name, offset);
        });
    };
    addAll(header.vars, "");
    addAll(header.model, "");
    addAll(header.paper, "P");
    addAll(header.dim, "");
}

OdResBuf text(const OdString& value) {
    return {OdResBuf::kRtString, value};
}

OdString textOf(const OdResBuf& value) {
    return odConvertValue(value, OdResBuf::kRtString).getString();
}

/// Viewports count from 1 in a layout, where the first is the sheet, and from 2 in model space.
OdDbObjectIdArray numberedViewports(const OdDbDatabase& database) {
    if (!database.header().vars.tilemode)
        return viewportsOfBlock(database.getPaperSpaceId());
    OdDbObjectIdArray tiles = activeViewportRecords(database);
    // The null id takes number 1, so the first tile gets 2.
    tiles.insert(tiles.begin(), OdDbObjectId());
    return tiles;
}

// Expects a tile or a viewport entity and takes whatever isn't a tile for the latter. As a
// template it keeps a const object's camera const.
template <class Object> auto* cameraOf(Object& viewport) {
    auto* tile = viewport.template as<ViewportRecordData>();
    return tile ? &tile->camera : &viewport.template as<ViewportData>()->camera;
}

void addSpaceVariables(Variables& variables) {
    // Replaces just the setter. The getter is the one from addHeaderVariables(), which therefore
    // has to run first. Changing the variable means changing to the layout of the model or paper
    // space block, not merely storing a flag.
    variables["TILEMODE"].set = [](OdDbDatabase& database, const OdResBuf& value) {
        const bool model = odConvertValue(value, OdResBuf::kDxfBool).getBool();
        database.setCurrentLayout(
            (model ? database.getModelSpaceId() : database.getPaperSpaceId()).data<BlockRecordData>()->layout);
    };
    variables["CTAB"] = {[](const OdDbDatabase& database) {
                             const auto* layout = database.currentLayoutId().data<LayoutData>();
                             return text(layout ? layout->name : OdString());
                         },
                         [](OdDbDatabase& database, const OdResBuf& value) {
                             // An unknown layout name is refused and the current layout stays.
                             const OdDbObjectId layout = database.findLayout(textOf(value));
                             layout.isNull() ? refuse() : database.setCurrentLayout(layout);
                         }};
    variables["CVPORT"] = {
        [](const OdDbDatabase& database) {
            const OdDbObjectIdArray all = numberedViewports(database);
            // The position in the list, counted from 1: with two tiles the list is null, A, B, and
            // an active A gives 2.
            return OdResBuf(OdResBuf::kRtInt16,
                            int64_t(std::find(all.begin(), all.end(), database.activeViewportId()) - all.begin() + 1));
        },
        [](OdDbDatabase& database, const OdResBuf& value) {
            const OdDbObjectIdArray all = numberedViewports(database);
            // A value of 0 or less wraps round to a huge index, so the one comparison below
            // refuses numbers at both ends.
            const size_t index = size_t(odConvertValue(value, OdResBuf::kRtInt16).getInt64() - 1);
            index < all.size() ? database.setActiveViewport(all[index]) : refuse();
        }};
    variables["PERSPECTIVE"] = {[](const OdDbDatabase& database) {
                                    // Without an active viewport this reads as off.
                                    const ObjectData* viewport = database.activeViewportId().data();
                                    return OdResBuf(OdResBuf::kDxfBool,
                                                    int64_t(viewport && cameraOf(*viewport)->perspective));
                                },
                                [](OdDbDatabase& database, const OdResBuf& value) {
                                    const bool on = odConvertValue(value, OdResBuf::kDxfBool).getBool();
                                    // The overall viewport, which stands for the sheet, can't be
                                    // put in perspective. Switching it off there is accepted.
                                    if (on && database.isOverallViewportActive())
                                        refuse();
                                    // Has to stand before the edit, which is to fall under the
                                    // quiet mode, and lasts to the end of the setter.
                                    const OdDbChangeScope quiet(database, OdDbChangeMode::Quiet);
                                    cameraOf(*database.edit<ObjectData>(database.activeViewportId()))->perspective = on;
                                }};
}

void addDictionaryVariables(Variables& variables) {
    const auto scaleName = [](const OdDbDatabase& database) {
        // A drawing that doesn't store the variable reads as "1:1".
        return text(dictionaryVariable(database, "CANNOSCALE").value_or("1:1"));
    };
    variables["CANNOSCALE"] = {scaleName, [=](OdDbDatabase& database, const OdResBuf& value) {
                                   const auto* scale = findAnnotationScale(database, textOf(value)).data<ScaleData>();
                                   if (!scale)
                                       refuse();
                                   // Writes only on a real change, so setting the current scale
                                   // again doesn't touch the drawing. The name stored is the one
                                   // in the scale's record, not the text that was given.
                                   if (scale->name != scaleName(database).getString())
                                       setDictionaryVariable(database, "CANNOSCALE", scale->name);
                               }};

    const auto scalesLinetypes = [](const OdDbDatabase& database) {
        // Kept as text in the dictionary. Absent counts as on, and a text that isn't a number
        // reads as 0, thus off.
        return OdResBuf(OdResBuf::kDxfBool,
                        int64_t(dictionaryVariable(database, "MSLTSCALE").value_or("1").toInt() != 0));
    };
    variables["MSLTSCALE"] = {scalesLinetypes, [=](OdDbDatabase& database, const OdResBuf& given) {
                                  // The comparison covers code and value. Both sides are kDxfBool
                                  // here, so it comes down to the value, and an unchanged setting
                                  // isn't written.
                                  if (const OdResBuf value = odConvertValue(given, OdResBuf::kDxfBool);
                                      value != scalesLinetypes(database))
                                      setDictionaryVariable(database, "MSLTSCALE", value.getBool() ? "1" : "0");
                              }};
}

void addFileVariables(Variables& variables) {
    variables["DWGNAME"].get = [](const OdDbDatabase& database) {
        return text(QFileInfo(database.getFilename()).fileName());
    };
    variables["DWGPREFIX"].get = [](const OdDbDatabase& database) {
        // Tested first, since a slash is appended below and an unnamed drawing should give an
        // empty prefix.
        return text(database.getFilename().isEmpty() ? QString()
                                                     : QFileInfo(database.getFilename()).absolutePath() + '/');
    };
    variables["DWGCODEPAGE"].get = [](const OdDbDatabase& database) {
        return text(odCodePageName(database.fileInfo().codePage));
    };
    variables["DBMOD"].get = [](const OdDbDatabase& database) {
        return OdResBuf(OdResBuf::kRtInt16, int64_t(database.isEdited()));
    };
}

void addRegistryVariables(Variables& variables) {
    // Services are looked up at each use, as they belong to the database at hand while the table
    // serves all databases. Without them both reading and writing raise eNotApplicable.
    const auto services = [](const OdDbDatabase& database) {
        return database.appServices() ? database.appServices() : throw OdError(eNotApplicable);
    };
    // The key is in capitals because odFindSysVar() searches that way; the services get the name
    // in its own spelling.
    for (const OdRegistryVariable& variable : odRegistryVariables())
        variables[QString(variable.name).toUpper()] = {
            [=, name = variable.name](const OdDbDatabase& database) { return services(database)->variable(name); },
            [=, name = variable.name](OdDbDatabase& database, const OdResBuf& value) {
                services(database)->setVariable(name, value);
            }};
}

/// The least and greatest value of a whole-number type.
std::optional<std::pair<int64_t, int64_t>> limitsOf(int code) {
    // Signed and unsigned readings of a width are both allowed: one byte takes -128 to 255, and a
    // 32-bit value or colour word may come as a negative number or as its unsigned twin. No limits
    // means that the code isn't for whole numbers.
    switch (code) {
    case OdResBuf::kDxfBool: return {{0, 1}};
    case OdResBuf::kDxfInt8: return {{-128, 255}};
    case OdResBuf::kRtInt16: return {{INT16_MIN, INT16_MAX}};
    case OdResBuf::kRtInt32:
    case OdResBuf::kRtColor: return {{INT32_MIN, UINT32_MAX}};
    default: return std::nullopt;
    }
}

bool isAngle(int code) {
    return code == OdResBuf::kRtAngle || code == OdResBuf::kRtOrient || code == OdResBuf::kDxfAngle;
}

bool isPoint(int code) {
    return code == OdResBuf::kRtPoint2d || code == OdResBuf::kRtPoint3d;
}

OdDbUnitsFormatter formatterOf(const OdDbDatabase* database) {
    return database ? OdDbUnitsFormatter(*database) : OdDbUnitsFormatter();
}

} // namespace

const std::map<OdString, OdSysVar>& odSysVars() {
    // Built once, at the first use, and not changed afterwards, so pointers into it stay valid.
    // The header group comes after the registry group and wins where both have a name; the space
    // group follows the header group because it completes TILEMODE.
    static const Variables variables = [] {
        Variables all;
        addRegistryVariables(all);
        addHeaderVariables(all);
        addSpaceVariables(all);
        addDictionaryVariables(all);
        addFileVariables(all);
        return all;
    }();
    return variables;
}

// Upper and lower case make no difference in the name. Null when there is no such variable.
const OdSysVar* odFindSysVar(const OdString& name) {
    const auto found = odSysVars().find(name.toUpper());
    return found == odSysVars().end() ? nullptr : &found->second;
}

OdResBuf OdDbDatabase::getSysVar(const OdString& name) const {
    if (const OdSysVar* variable = odFindSysVar(name))
        return variable->get(*this);
    throw OdError(eKeyNotFound);
}

void OdDbDatabase::setSysVar(const OdString& name, const OdResBuf& value) {
    const OdSysVar* variable = odFindSysVar(name);
    // Tells the two failures apart: eNotApplicable for a variable that can only be read,
    // eKeyNotFound for an unknown one.
    if (!variable || !variable->set)
        throw OdError(variable ? eNotApplicable : eKeyNotFound);
    variable->set(*this, value);
}

OdResBuf odConvertValue(const OdResBuf& value, int code) {
    // Text comes only from text; numbers aren't written out here. The comma expression gives the
    // branch that refuses a type, as the conditional needs one on both sides.
    if (code == OdResBuf::kRtString)
        return value.holds<OdString>() ? OdResBuf(code, value.value()) : (refuse(), value);
    if (isPoint(code)) {
        // A point has to come as a point with finite coordinates. For a 2D code its z is dropped.
        if (!value.holds<OdGePoint3d>() || !value.getPoint3d().isFinite())
            refuse();
        return {code, code == OdResBuf::kRtPoint2d ? OdGePoint3d(value.getPoint2d()) : value.getPoint3d()};
    }
    if ((!value.holds<int64_t>() && !value.holds<double>()) || !std::isfinite(value.getDouble()))
        refuse();
    const auto limits = limitsOf(code);
    // Codes without limits are for real numbers, so a whole 3 is stored as 3.0 and the variant
    // holds a double afterwards.
    if (!limits)
        return {code, value.getDouble()};
    const int64_t whole = value.getInt64();
    // A real number is taken for a whole one only if nothing is lost: 2.0 gives 2, but 2.5 reads
    // as 2 and is refused. 1e19 is refused as well, since getInt64() makes it 0. An Int16 of 40000
    // passes the first test and fails the limits.
    if (double(whole) != value.getDouble() || whole < limits->first || whole > limits->second ||
        (code == OdResBuf::kRtColor && !OdCmEntityColor::fromWord(uint32_t(whole))))
        refuse();
    return {code, whole};
}

OdString odFormatValue(const OdResBuf& value, const OdDbDatabase* database) {
    const int code = value.restype();
    // The code has to be looked at before the kind of value: truth values, colours and plain
    // numbers are all held as int64_t and would come out as bare digits.
    if (code == OdResBuf::kDxfBool)
        return value.getBool() ? "true" : "false";
    if (code == OdResBuf::kRtColor) {
        const OdCmEntityColor color = OdCmEntityColor::fromWord(uint32_t(value.getInt64())).value_or(OdCmEntityColor());
        // A true colour is written like "255,0,0", others by their index. A word that makes no
        // colour is shown as the default one.
        return color.isByColor() ? QString("%1,%2,%3").arg(color.red()).arg(color.green()).arg(color.blue())
                                 : QString::number(color.colorIndex());
    }
    if (isAngle(code))
        return formatterOf(database).formatAngle(value.getDouble());
    if (value.holds<OdGePoint3d>()) {
        const OdGePoint3d point = value.getPoint3d();
        return odFormatDouble(point.x) + ',' + odFormatDouble(point.y) +
               (code == OdResBuf::kRtPoint2d ? QString() : ',' + odFormatDouble(point.z));
    }
    // What is left goes by the kind held. A value that is neither number nor text, such as a
    // binary chunk, comes out empty.
    if (value.holds<int64_t>())
        return QString::number(value.getInt64());
    return value.holds<double>() ? odFormatDouble(value.getDouble()) : value.getString();
}
