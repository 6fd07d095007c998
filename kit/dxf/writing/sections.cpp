/*
 * Writes the header variables, the classes and the data store of a drawing. writeHeader begins
 * with the variables that describe the file itself, goes through the table of known variables, and
 * ends with those that need their own treatment. Classes and stored bytes come from the write
 * plan. In the data store the schemas must come first and in a fixed order, because the records
 * refer to them by number.
 */
#include "kit/dxf/writing/sections.h"

#include "kit/db/dim_vars.h"
#include "kit/db/exchange/complete.h"
#include "kit/dxf/fields/header.h"
#include "kit/dxf/fields/proxies.h"
#include "kit/dxf/writing/field_writer.h"

namespace dxf {
namespace {

void writeFileVariables(FieldWriter& io) {
    const WritePlan& plan = io.plan();
    const OdDbFileInfo& file = plan.database.fileInfo();
    io.field(9, "$ACADVER");
    io.out.text(1, versionTag(io.version()));
    if (io.knows(vR14)) {
        io.field(9, "$ACADMAINTVER");
        // The maintenance number belongs to the version that the drawing came from, so any other
        // version gets 0.
        io.field(io.knows(vR2018) ? 90 : 70, file.version == io.version() ? file.maintenance : 0);
    }
    // Old programs pass over it, and all others need it to read the texts.
    io.field(9, "$DWGCODEPAGE");
    io.field(3, odCodePageName(plan.coding.codePage));
    // Handles begin with R10, so an older file has no use for the variables below.
    if (!io.knows(vR10))
        return;
    if (!io.knows(vR2000)) {
        io.field(9, "$HANDLING");
        io.field(70, 1);
    }
    // The seed is the next free handle, so it has to lie above those that are written.
    io.field(9, "$HANDSEED");
    io.handle(5, plan.handseed());
}

void writeSpecialVariables(FieldWriter& io, const HeaderData& header) {
    if (!io.knows(vR13))
        return;
    io.field(9, "$CMLSTYLE");
    io.field(2, io.mlineStyleName(header.vars.cmlstyle));
    if (!io.knows(vR2000)) {
        // R2000 replaced these two variables. 270 and 287 are the codes by which dimVar finds
        // them, while the header writes both with code 70.
        for (const auto& [name, code] : {std::pair("$DIMUNIT", 270), std::pair("$DIMFIT", 287)}) {
            io.field(9, name);
            io.field(70, dimVar(header.dim, code).getInt16());
        }
    }
    if (!io.knows(vR2004))
        return;
    // A property is a tag followed by its value, and only their order ties the two together.
    for (const SummaryInfoData::Pair& pair : header.summary.custom) {
        io.field(9, "$CUSTOMPROPERTYTAG");
        io.field(1, pair.key);
        io.field(9, "$CUSTOMPROPERTY");
        io.field(1, pair.value);
    }
}

/// Strict readers refuse a null handle, and don't all know the texts of the summary.
bool isLeftOut(const FieldWriter& io, const Variable& variable, const HeaderField& field) {
    if (const auto* id = std::get_if<OdDbObjectId*>(&field))
        return variable.code > 300 && !io.isLiving(**id);
    const auto* text = std::get_if<OdString*>(&field);
    return text && (*text)->isEmpty() && variable.since == vR2004 && variable.name != "$LASTSAVEDBY";
}

/// A column of the data store, or one of their properties.
void column(FieldWriter& io, const char* name, int type) {
    io.field(2, name);
    io.field(280, type);
}

// These numbers go into group 280 as they are, so they belong to the file format and can't be
// renumbered.
enum ColumnType { kTruth = 1, kByte = 7, kHandle = 10, kBytes = 15 };
constexpr const char* kIdColumn = "AcDbDs::ID";

// The position in this array is the schema number: writeSchemas counts in this order, and
// writeDataStore picks 0 or 1.
constexpr struct {
    const char *schema, *column;
} kContents[] = {{"AcDb_Thumbnail_Schema", "Thumbnail_Data"}, {"AcDb3DSolid_ASM_Data", "ASM_Data"}};

// These schemas are numbered after those of kContents, so they are 2 to 5. ofIdColumn tells
// whether a property is attached to the ID column or to the schema as a whole.
constexpr struct {
    const char *schema, *column;
    ColumnType type;
    bool ofIdColumn;
} kProperties[] = {{"AcDbDs::TreatedAsObjectDataSchema", "AcDbDs::TreatedAsObjectData", kTruth, false},
                   {"AcDbDs::LegacySchema", "AcDbDs::Legacy", kTruth, false},
                   {"AcDbDs::IndexedPropertySchema", "AcDs:Indexable", kTruth, true},
                   {"AcDbDs::HandleAttributeSchema", "AcDbDs::HandleAttribute", kByte, true}};

void writeSchemas(FieldWriter& io) {
    int number = 0;
    const auto begin = [&](const char* name) {
        io.field(0, "ACDSSCHEMA");
        // The number is advanced at once, so after begin the current schema is number - 1.
        io.field(90, number++);
        io.field(1, name);
    };
    for (const auto& contents : kContents) {
        begin(contents.schema);
        column(io, kIdColumn, kHandle);
        io.field(91, 8);
        column(io, contents.column, kBytes);
        io.field(91, 0);
        // Each contents schema refers to the property schemas ahead of their definition, by the
        // numbers 2, 3, 4 and 5 that the last loop will give them. Both loops must therefore
        // follow the order of kProperties.
        size_t schema = std::size(kContents);
        for (const auto& property : kProperties) {
            io.field(101, "ACDSRECORD");
            property.ofIdColumn ? io.field(1, kIdColumn) : io.field(95, number - 1);
            io.field(90, schema++);
            column(io, property.column, property.type);
            io.field(property.type == kTruth ? 291 : 282, 1);
        }
    }
    for (const auto& property : kProperties) {
        begin(property.schema);
        column(io, property.column, property.type);
        // The comparison goes out as a number: 1 for a byte, 0 for a truth value.
        io.field(91, property.type == kByte);
        if (property.type == kByte)
            io.field(284, 1);
    }
}

} // namespace

void writeHeader(FieldWriter& io) {
    writeFileVariables(io);
    // A copy, so that changes made for the version don't reach the drawing. The fields below point
    // into it, so it has to outlive them.
    HeaderData header = completeHeader(io.plan().database);
    // Before R12 tilemode is written as 1, whatever the drawing says.
    header.vars.tilemode |= !io.knows(vR12);
    const auto fields = headerFields(header);
    for (const Variable& variable : headerVariables()) {
        const HeaderField& field = fields.at(variable.name);
        if (!io.knows(variable.since) || isLeftOut(io, variable, field))
            continue;
        io.out.text(9, variable.name);
        // Before R2010 this is only a truth value, with code 290. Both 1 and 2 are written as 1,
        // and for 2 the difference is noted.
        if (variable.name == "$XCLIPFRAME" && !io.knows(vR2010)) {
            io.field(290, header.vars.xclipframe != 0);
            if (header.vars.xclipframe > 1)
                io.note(OdDbNotices::Converted, "frames of clipped blocks that are only shown to plotted ones");
        } else {
            headerValue(io, variable, variable.code, field);
        }
    }
    writeSpecialVariables(io, header);
    // usual holds the defaults of a fresh HeaderVars. One note is enough, however many of these
    // variables differ from them.
    const HeaderVars &vars = header.vars, usual;
    if (hasSubUnits(header.dim) ||
        std::tie(vars.isolines, vars.facetres, vars.textqlty, vars.tstackalign, vars.tstacksize, vars.pellipse) !=
            std::tie(usual.isolines, usual.facetres, usual.textqlty, usual.tstackalign, usual.tstacksize,
                     usual.pellipse))
        io.note(OdDbNotices::Converted, "system variables that only DWG files hold to their defaults");
}

void writeClasses(FieldWriter& io) {
    for (const WritePlan::UsedClass& used : io.plan().classes()) {
        io.field(0, "CLASS");
        classEntry(io, used.data, used.instances);
    }
}

void writeDataStore(FieldWriter& io) {
    io.field(70, 2);
    io.field(71, 2);
    writeSchemas(io);
    for (const OdDbObjectId id : io.plan().stored()) {
        const ObjectData& record = io.plan().recordOf(id);
        const auto* solid = record.as<ModelerData>();
        // A solid stores its body, another record the data in its extra part. That part is read
        // without a test, so the plan may list only solids and records that have one.
        const QByteArray& bytes = solid ? solid->body : record.extra->storedData;
        // The truth value serves as the index into kContents: 1 for solids, 0 for the rest.
        const int schema = solid != nullptr;
        io.field(0, "ACDSRECORD");
        io.field(90, schema);
        column(io, kIdColumn, kHandle);
        io.field(320, id);
        column(io, kContents[schema].column, kBytes);
        // The length precedes the chunks, and is written even when there are no bytes to follow.
        io.field(94, bytes.size());
        io.bytes(310, bytes);
    }
}

} // namespace dxf
