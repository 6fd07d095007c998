/*
 * Reads the start of a file before the rest is cut into pieces, because the version, text coding
 * and classes found here decide how the rest is read. readPrelude goes from record to record and
 * stops at the first that belongs to neither HEADER nor CLASSES. It goes through the header twice:
 * as raw bytes for version and code page, then with a FieldReader that fills the loader's header.
 * Variables without a field there go to readSpecialVariable.
 */
#include "kit/dxf/reading/prelude.h"

#include "kit/db/dim_vars.h"
#include "kit/dxf/fields/header.h"
#include "kit/dxf/fields/proxies.h"
#include "kit/dxf/reading/field_reader.h"

namespace dxf {
namespace {

constexpr int kVariableName = 9;
/// Enough to meet texts, and little beside the reading of a large file.
constexpr size_t kTextProbeSize = 64 << 20;

/// These two tell how to read the texts of the others.
void readVersionAndCodePage(const RawRecord& header, FileFacts& facts) {
    // A variable is a name under group 9 with its value in the next group, hence the bound of i +
    // 1. The bytes are compared raw, as the coding of texts isn't settled yet.
    for (size_t i = 0; i + 1 < header.groups.size(); ++i) {
        const std::string_view name = header.groups[i].code == kVariableName ? trimmed(header.groups[i].bytes()) : "";
        const std::string_view value = trimmed(header.groups[i + 1].bytes());
        if (name == "$ACADVER")
            facts.version = versionOfTag(value).value_or(vUnknown);
        if (name == "$DWGCODEPAGE")
            if (const auto page = odCodePageFromName(QString::fromLatin1(value.data(), int(value.size()))))
                facts.coding.codePage = page;
    }
    // Files from R2007 on, tagged AC1021 or later, hold UTF-8, and an unknown version is treated
    // alike. The |= keeps what the source has already told.
    facts.coding.utf8 |= facts.version >= vR2007 || facts.version == vUnknown;
}

/// Many programs write UTF-8 into files of versions that know code pages only.
bool ignoresCodePage(const Source& source, OdCodePageId codePage) {
    return source.form() == Form::Text && isUtf8(source.bytes().substr(0, kTextProbeSize), codePage);
}

/// Programs name themselves in a comment at the start.
bool isWrittenWith(std::string_view library, const Source& source) {
    constexpr size_t kLongestComment = 200;
    const std::string_view start = source.bytes().substr(0, kLongestComment);
    // Cutting at SECTION keeps a text of the drawing from passing for the comment. If the word
    // isn't there, find() gives npos and substr() keeps all the bytes.
    return start.substr(0, start.find("SECTION")).find(library) != start.npos;
}

/// The variables that are no field of the header.
void readSpecialVariable(FieldReader& io, std::string_view name, OdDbLoader& loader, FileFacts& facts) {
    HeaderData& header = loader.header();
    if (name == "$HANDSEED") {
        OdDbHandle seed = 0;
        io.handle(5, seed);
        loader.setHandseed(seed);
    } else if (name == "$ACADMAINTVER") {
        // Group 70 wins over 90, and 0 stands if neither is there.
        loader.fileInfo().maintenance = io.value(70, io.value(90, 0));
    } else if (name == "$CMLSTYLE") {
        io.field(2, facts.currentMlineStyle);
    } else if (name == "$CUSTOMPROPERTYTAG") {
        // A tag opens a new property, and the $CUSTOMPROPERTY behind it fills in the value. A
        // value that comes before the first tag is dropped.
        io.field(1, header.summary.custom.emplace_back().key);
    } else if (name == "$CUSTOMPROPERTY" && !header.summary.custom.empty()) {
        io.field(1, header.summary.custom.back().value);
    } else if (name == "$DIMUNIT" || name == "$DIMFIT") {
        // Passed on under the group codes that dimension styles use for these two. A missing value
        // counts as 2.
        setDimVar(header.dim, {name == "$DIMUNIT" ? 270 : 287, io.value(70, int64_t(2))});
    }
}

void readHeader(FieldReader& io, OdDbLoader& loader, FileFacts& facts) {
    const auto fields = headerFields(loader.header());
    std::map<std::string_view, const Variable*> variables;
    for (const Variable& variable : headerVariables())
        variables.emplace(variable.name, &variable);

    io.forEachRun(kVariableName, [&] {
        const std::string_view name = io.takeWord(kVariableName);
        const auto found = variables.find(name);
        if (found == variables.end())
            return readSpecialVariable(io, name, loader, facts);
        const Variable& variable = *found->second;
        const auto isWhole = [](int code) { return OdDxfCode::isInteger(OdDxfCode::type(code)); };
        // The file's own code wins if both are integers: a variable listed with 280 but written
        // with 70 is read from 70. One listed with 40 is still looked for under 40.
        const int code = isWhole(variable.code) && isWhole(io.firstCode()) ? io.firstCode() : variable.code;
        // headerFields() must know each name of headerVariables(), since the result of find() is
        // used directly.
        headerValue(io, variable, code, fields.find(name)->second);
    });
}

/// Those of a new drawing in the same kind of units.
void addMissingLimits(HeaderData& header) {
    constexpr int kMillimetres = 4, kKilometres = 7;
    const HeaderVars& vars = header.vars;
    const bool isMetric = vars.measurement || (vars.insunits >= kMillimetres && vars.insunits <= kKilometres);
    // Equal corners count as no limits. With both at (0, 0) and insunits at 6, the upper one
    // becomes (420, 297); without metric units it becomes (12, 9).
    for (SpaceVars* space : {&header.model, &header.paper})
        if (space->limmin == space->limmax)
            space->limmax = space->limmin + (isMetric ? OdGeVector2d(420, 297) : OdGeVector2d(12, 9));
}

void readClass(FieldReader& io, FileFacts& facts) {
    ClassData& entry = facts.classes.emplace_back();
    classEntry(io, entry, 0);
    // Kept as an index, because pointers into the vector would break when it grows. For a repeated
    // name the first class stays.
    facts.classesByName.emplace(entry.dxfName, facts.classes.size() - 1);
}

} // namespace

const char* readPrelude(const Source& source, OdDbLoader& loader, FileFacts& facts, Piece& piece) {
    facts.form = source.form();
    facts.coding.utf8 = source.isUnicode();
    facts.wrapsNoTexts = isWrittenWith("dxfrw", source);
    Scanner scanner(source.bytes(), source.form(), true);
    FieldReader io(facts, loader.worker(), piece);
    RawRecord record;
    for (bool hasHeader = false;;) {
        // Both are taken before the record is read. If it turns out to lie behind the prelude, the
        // rest begins with it, and the faults met on the way to it are left to the piece that
        // reads it again.
        const char* const position = scanner.position();
        const size_t faults = scanner.faults();
        const bool hasRecord = scanner.next(record);
        io.start(record);
        const std::string_view section = hasRecord && record.type == "SECTION" ? io.takeWord(2) : "";
        // All of HEADER is a single record, as its variables begin with group 9 and not 0.
        if (section == "HEADER") {
            hasHeader = true;
            readVersionAndCodePage(record, facts);
            // Skipped if UTF-8 is already settled, which saves a look at up to 64 MiB. It has to
            // come before readHeader, which reads texts.
            facts.coding.utf8 = facts.coding.utf8 || ignoresCodePage(source, facts.coding.codePage);
            HeaderData& header = loader.header();
            // Cleared so that addMissingLimits can tell missing limits by their equal corners;
            // older values would pass for those of the file.
            header.model.limmax = header.paper.limmax = {};
            readHeader(io, loader, facts);
            addMissingLimits(header);
        } else if (hasRecord && record.type == "CLASS") {
            readClass(io, facts);
        } else if (!record.isWhole || !hasRecord || (section != "CLASSES" && record.type != "ENDSEC")) {
            // Nothing tells the code page: what is valid UTF-8 will be just that.
            facts.coding.utf8 |= !hasHeader;
            if (faults > 0)
                piece.notices[{OdDbNotices::Skipped, "bytes that are no groups"}] += faults;
            return position;
        }
    }
}

} // namespace dxf
