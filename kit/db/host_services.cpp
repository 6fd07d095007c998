/*
 * Answers for a host that has no user to ask: it finds files, keeps the user's settings, and makes
 * or reads drawings. One fixed table gives every setting its name, type and default. Each services
 * object copies the defaults in table order, so the index found for a name fits both the table and
 * the copy. A mutex guards the copied values, while the table and its index stay constant once
 * built. A new drawing is stamped, made metric if asked and then completed, in that order; reading
 * starts from an empty shell instead.
 */
#include "kit/db/host_services.h"

#include "kit/base/file_search.h"
#include "kit/base/system_services.h"
#include "kit/db/dim_vars.h"
#include "kit/db/exchange/complete.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/plot_settings_validator.h"
#include "kit/db/system_variables.h"

#include <QDateTime>
#include <QFileInfo>
#include <QHash>
#include <QUuid>

namespace {

OdRegistryVariable flag(const char* name, bool value) {
    return {name, {OdResBuf::kDxfBool, int64_t(value)}};
}

OdRegistryVariable int8(const char* name, int64_t value) {
    return {name, {OdResBuf::kDxfInt8, value}};
}

OdRegistryVariable int16(const char* name, int64_t value) {
    return {name, {OdResBuf::kRtInt16, value}};
}

// Takes int64_t, so a value with its top bit set needs a cast by the caller: int32_t(0xC2ADADAD)
// arrives as -1028805203, but the bare constant would arrive as 3266162093, beyond a signed 32-bit
// range.
OdRegistryVariable int32(const char* name, int64_t value) {
    return {name, {OdResBuf::kRtInt32, value}};
}

OdRegistryVariable real(const char* name, double value) {
    return {name, {OdResBuf::kRtDouble, value}};
}

OdRegistryVariable text(const char* name, const char* value) {
    return {name, {OdResBuf::kRtString, value}};
}

// Gives the position of a variable in odRegistryVariables(), which is also its position in
// m_variables. Names must differ by more than case: a duplicate would replace its key without
// growing the hash, and every later index would be one too low.
size_t indexOfVariable(const OdString& name) {
    static const QHash<QString, size_t> indexes = [] {
        QHash<QString, size_t> all;
        for (const OdRegistryVariable& variable : odRegistryVariables())
            all.insert(QString(variable.name).toUpper(), size_t(all.size()));
        return all;
    }();
    const auto found = indexes.constFind(name.toUpper());
    if (found == indexes.constEnd())
        throw OdError(eKeyNotFound);
    return *found;
}

// Overwrites only what differs for metric drawings; all other header values stay as they were.
void makeMetric(HeaderData& header) {
    HeaderVars& vars = header.vars;
    vars.measurement = 1;
    vars.insunits = 4;
    vars.textsize = 2.5;
    vars.tracewid = vars.sketchinc = 1;
    vars.cmlscale = 20;
    vars.psolwidth = 5;
    vars.psolheight = 80;
    header.model.limmax = header.paper.limmax = {420, 297};
    // addMetricDimStyle() later copies these into the ISO-25 style, so the header and its current
    // style start out equal.
    header.dim = metricDimVars();
}

void stampAsNew(HeaderVars& vars) {
    // Read once, so that the creation and update times of a new drawing are identical.
    const QDateTime now = QDateTime::currentDateTime();
    // A date is a Julian day number plus the milliseconds since local midnight; noon gives
    // 43200000.
    vars.tdcreate = vars.tdupdate = {int32_t(now.date().toJulianDay()), now.time().msecsSinceStartOfDay()};
    vars.fingerprintguid = QUuid::createUuid().toString().toUpper();
    vars.versionguid = QUuid::createUuid().toString().toUpper();
}

// Needs the header's dimension variables to be metric already, so it comes after makeMetric(). The
// style is added first because the header refers to it by id.
void addMetricDimStyle(OdDbDatabase& database) {
    const OdDbChangeScope quiet(database, OdDbChangeMode::Quiet);
    DimStyleData style;
    style.name = "ISO-25";
    style.vars = database.header().dim;
    const OdDbObjectId id = database.addSymbol(std::move(style));
    database.editHeader()->vars.dimstyle = id;
}

} // namespace

// The code in each default fixes the type of the variable for good, since setVariable() converts
// to it. Being a local static, the table is built on the first call, even if that comes from
// another static's initialisation.
const std::vector<OdRegistryVariable>& odRegistryVariables() {
    static const std::vector<OdRegistryVariable> kVariables = {
        int16("PLOTTRANSPARENCYOVERRIDE", 1),
        flag("ATTREQ", true),
        flag("ATTDIA", false),
        flag("BLIPMODE", false),
        flag("DELOBJ", true),
        flag("FILEDIA", true),
        int16("COORDS", 1),
        int16("DRAGMODE", 2),
        int16("OSMODE", 37),
        flag("PICKFIRST", true),
        int16("PICKBOX", 3),
        int16("APERTURE", 10),
        int16("PICKADD", 2),
        int16("PICKSTYLE", 1),
        real("LWDISPSCALE", 0.55),
        int32("LWDEFAULT", 25),
        text("FONTALT", "simplex.shx"),
        int16("PLINETYPE", 2),
        int32("PROXYSHOW", 1),
        flag("TEXTFILL", true),
        int16("GRIPHOVER", 3),
        int16("GRIPOBJLIMIT", 100),
        int16("GRIPTIPS", 1),
        int16("HPASSOC", 1),
        text("LOCALROOTPREFIX", ""),
        int16("LOGFILEMODE", 0),
        int32("MAXHATCHDENSITY", 1000000),
        int16("FIELDDISPLAY", 1),
        int8("AcisProxyMode", 1),
        int16("UCSVIEW", 1),
        int16("GRIPBLOCK", 0),
        int16("GRIPCOLOR", 160),
        int16("GRIPDYNCOLOR", 140),
        int16("GRIPHOT", 1),
        int16("GRIPS", 1),
        int16("GRIPSIZE", 5),
        int16("SAVEFIDELITY", 1),
        flag("DWFOSNAP", true),
        flag("DGNOSNAP", true),
        int8("OLEQUALITY", 3),
        int8("OLEHIDE", 0),
        int16("ISAVEPERCENT", 50),
        int16("DEMANDLOAD", 3),
        int16("LAYLOCKFADECTL", 50),
        int16("THUMBSIZE", 3),
        int16("PUBLISHHATCH", 1),
        int16("OPENPARTIAL", 1),
        real("DGNIMPORTMAX", 0.0),
        int16("PLINECONVERTMODE", 0),
        flag("PDFOSNAP", true),
        int16("XFADECTL", 50),
        int16("XDWGFADECTL", 50),
        int16("PARAMETERCOPYMODE", 1),
        int16("OBJECTISOLATIONMODE", 0),
        int16("ARRAYTYPE", 0),
        int16("POINTCLOUDAUTOUPDATE", 1),
        int16("POINTCLOUDDENSITY", 15),
        int16("POINTCLOUDLOCK", 0),
        int16("POINTCLOUDRTDENSITY", 5),
        int16("ARRAYASSOCIATIVITY", 1),
        int16("POINTCLOUDBOUNDARY", 1),
        int32("POINTCLOUDPOINTMAX", 1500000),
        int16("TEXTALIGNMODE", 9),
        int16("LINESMOOTHING", 0),
        int16("HPLINETYPE", 0),
        int32("POINTCLOUDPOINTMAXLEGACY", 1500000),
        int16("POINTCLOUDLOD", 10),
        int16("REVCLOUDCREATEMODE", 1),
        int16("REVCLOUDGRIPS", 1),
        flag("LTGAPSELECTION", false),
        flag("SAVEROUNDTRIP", true),
        real("R12SaveDeviation", 0.0),
        int16("R12SaveAccuracy", 8),
        int16("AcisSaveAsMode", 0),
        flag("PLINECACHE", false),
        flag("DxfTextAdjustAlignment", false),
        flag("RecomputeDimBlocksRequired", true),
        flag("AllowSavingEmptyAcisObjects", false),
        flag("RestoreHatchFromBlkRef", true),
        int16("MtMode", 1),
        flag("NegativeHandlesReserved", false),
        int32("VerticalApplicationsMode", -1),
        flag("EnableAcisAudit", false),
        flag("HonourLockedLayer", false),
        flag("TableIndicator", true),
        flag("TableLinkIndicator", true),
        flag("TableSelectIndicator", true),
        int32("TableIndicatorColor", int32_t(0xC2ADADAD)),
        text("PDFIMPORTIMAGEPATH", ""),
        flag("PartialViewingMode", false),
    };
    return kVariables;
}

OdString OdDbBaseHostAppServices::findFile(const OdString& name, const OdDbDatabase* database, FindFileHint hint) {
    QStringList folders;
    // A drawing that was never saved has no file name and adds no folder to the search.
    if (database && !database->getFilename().isEmpty())
        folders << QFileInfo(database->getFilename()).absolutePath();
    const bool isFont = hint == kFontFile || hint == kCompiledShapeFile || hint == kTrueTypeFontFile;
    OdString found = odFindFile(name, folders);
    // The second try adds an extension only if the name, without its folders, has no dot. The font
    // "txt" is tried again as "txt.shx" and the reference "plan" as "plan.dwg", but "plan.v2" is
    // not tried again.
    if (found.isEmpty() && !odBareFileName(name).contains('.') && (hint == kXRefDrawing || isFont))
        found = odFindFile(name + (isFont ? ".shx" : ".dwg"), folders);
    // A missing font gives back the name as it was passed in, without the extension of the second
    // try.
    return found.isEmpty() && isFont ? name : found;
}

OdString OdDbBaseHostAppServices::getSubstituteFont(const OdString&, FindFileHint, OdCodePageId) {
    return {};
}

QStringList OdDbBaseHostAppServices::fileDialog(int, const OdString&, const OdString&, const OdString&, const OdString&,
                                                OdString*) {
    throw OdError(eNotApplicable);
}

// Must keep the order of the table, as values are found by index alone. Every services object has
// its own set of values.
OdDbHostAppServices::OdDbHostAppServices() {
    for (const OdRegistryVariable& variable : odRegistryVariables())
        m_variables.push_back(variable.defaultValue);
}

OdDbHostAppServices::~OdDbHostAppServices() = default;

OdDbPlotSettingsValidator* OdDbHostAppServices::plotSettingsValidator() {
    // Unlike the variables, this is created without a lock, hence the limit to one thread. The
    // pointer returned is good only as long as this object lives.
    if (!m_validator)
        m_validator = odCreate<OdDbPlotSettingsValidator>();
    return m_validator;
}

OdDbDatabasePtr OdDbHostAppServices::createDatabase(bool defaultContents, Measurement measurement) {
    OdDbDatabasePtr database = odCreate<OdDbDatabase>(this);
    // The shell gets no time stamps, GUIDs or default contents; readFile() relies on this form.
    if (!defaultContents)
        return database;
    OdDbLoader loader(*database, false, nullptr);
    stampAsNew(loader.header().vars);
    if (measurement == kMetric)
        makeMetric(loader.header());
    completeDrawing(loader);
    // Works on the database itself, not through the loader, and so waits until the drawing is
    // complete.
    if (measurement == kMetric)
        addMetricDimStyle(*database);
    return database;
}

OdDbDatabasePtr OdDbHostAppServices::readFile(const OdString& fileName, OdDbAuditInfo* auditInfo) {
    // The call is virtual, so a host that overrides createDatabase() also supplies the shell that
    // files are read into. If reading throws, the smart pointer lets go of the partly read
    // drawing.
    OdDbDatabasePtr database = createDatabase(false);
    database->readFile(odSystemServices()->createFile(fileName), auditInfo);
    return database;
}

OdResBuf OdDbHostAppServices::variable(const OdString& name) const {
    // Looked up before locking, since the index never changes once built; an unknown name throws
    // without taking the mutex.
    const size_t index = indexOfVariable(name);
    const std::lock_guard lock(m_mutex);
    return m_variables[index];
}

void OdDbHostAppServices::setVariable(const OdString& name, const OdResBuf& value) {
    const size_t index = indexOfVariable(name);
    const std::lock_guard lock(m_mutex);
    // The present value supplies the type, which therefore survives every assignment: a real 5.0
    // for PICKBOX is stored as a 16-bit integer. If the conversion throws, the old value remains.
    m_variables[index] = odConvertValue(value, m_variables[index].restype());
}

OdDbScopedMeter::OdDbScopedMeter(OdDbBaseHostAppServices* services)
    : m_services(services), m_meter(services ? services->newProgressMeter() : nullptr) {}

// A meter exists only if there were services to ask, so m_services needs no check of its own. The
// services must outlive the scope.
OdDbScopedMeter::~OdDbScopedMeter() {
    if (m_meter)
        m_services->releaseProgressMeter(m_meter);
}
