#include "core/host/sys_var_pe_p.h"
#include "core/services/extension_registration.h"
#include "core/services/kit_diagnostics.h"
#include "kit/db/database.h"
#include "kit/db/system_variables.h"
#include "kit/ed/command_context.h"

namespace {

std::optional<ExtensionRegistration> sysVarRegistration;

OdSysVarPE::Value describe(const OdResBuf& value, const OdDbDatabase& database) {
    return {odFormatValue(value, &database), value.restype()};
}

bool askTruthValue(OdDbUserIO& io, const QString& prompt) {
    while (true) {
        const QString answer = io.getString(prompt, OdEd::kInpThrowEmpty).toLower();
        if (answer == "true" || answer == "on" || answer == "1")
            return true;
        if (answer == "false" || answer == "off" || answer == "0")
            return false;
        refuse(io, "Requires 0 or 1 only");
    }
}

/// Typing the current value as it is shown, which may be rounded, raises OdEdKeyword.
std::optional<OdResBuf::Value> askValue(OdDbUserIO& io, const QString& prompt, int type, const QString& currentText) {
    const OdEdKeywords current(QStringList{currentText});
    constexpr OdEd::Options kOptions = OdEd::kInpThrowEmpty;
    switch (type) {
    case OdResBuf::kDxfBool: return int64_t(askTruthValue(io, prompt));
    case OdResBuf::kDxfInt8:
    case OdResBuf::kRtInt16:
    case OdResBuf::kRtInt32: return int64_t(io.getInt(prompt, kOptions, 0, current));
    case OdResBuf::kRtDouble: return io.getReal(prompt, kOptions, 0, current);
    case OdResBuf::kRtPoint2d:
    case OdResBuf::kRtPoint3d: return io.getPoint(prompt, kOptions, {}, current);
    case OdResBuf::kRtAngle: return io.getAngle(prompt, kOptions, 0, current);
    case OdResBuf::kRtOrient: return io.getAngle(prompt, kOptions | OdEd::kGanOrientation, 0, current);
    case OdResBuf::kRtColor: return int64_t(io.getColor(prompt, kOptions, {}, current).color());
    case OdResBuf::kRtString: return OdString(io.getString(prompt, kOptions | OdEd::kGstAllowSpaces));
    default: return {};
    }
}

} // namespace

bool promptForValue(OdDbUserIO& io, const QString& name, OdResBuf& value, const QString& currentText) {
    const QString prompt = OdString::format("Enter new value for %ls <%ls>:", {name.toUpper(), currentText});
    try {
        const std::optional<OdResBuf::Value> answer = askValue(io, prompt, value.restype(), currentText);
        if (answer)
            value.value() = *answer;
        return answer.has_value();
    } catch (const OdEdEmptyInput&) {
        return false;
    } catch (const OdEdKeyword&) {
        return false;
    }
}

QString shownText(const OdSysVarPE::Value& value) {
    return value.type == OdResBuf::kRtString ? '"' + value.text + '"' : value.text;
}

void printReadOnly(OdDbUserIO& io, const QString& name, const OdSysVarPE::Value& value) {
    io.putString(OdString::format("%ls = %ls (read only)", {name.toUpper(), shownText(value)}));
}

QStringList OdDbSysVarPEImpl::getNames(OdRxObject&, bool) const {
    QStringList names;
    for (const auto& [name, variable] : odSysVars())
        names << name;
    return names;
}

std::optional<OdSysVarPE::Value> OdDbSysVarPEImpl::valueToString(OdRxObject& owner, const QString& name) const {
    const OdDbDatabase* database = odCast<OdDbDatabase>(&owner);
    const OdSysVar* variable = database ? odFindSysVar(name) : nullptr;
    return variable ? std::optional(describe(variable->get(*database), *database)) : std::nullopt;
}

bool OdDbSysVarPEImpl::isWritable(OdRxObject&, const QString& name) const {
    const OdSysVar* variable = odFindSysVar(name);
    return variable && variable->set;
}

OdSysVarPE::Edit OdDbSysVarPEImpl::editValue(OdDbCommandContext& context, const QString& name) const {
    const OdDbDatabasePtr database = context.database();
    const OdSysVar* variable = database ? odFindSysVar(name) : nullptr;
    if (!variable)
        return UnknownName;
    OdResBuf value = variable->get(*database);
    const Value current = describe(value, *database);
    if (!variable->set) {
        printReadOnly(context.userIO(), name, current);
        return Kept;
    }
    if (!promptForValue(context.userIO(), name, value, shownText(current)))
        return Kept;
    database->setSysVar(name, value);
    return Set;
}

void registerSysVarPEs() {
    if (sysVarRegistration)
        return;
    sysVarRegistration.emplace(OdSysVarPE::desc(), odCreate<OdqAppSysVarPEImpl>(), OdEdCommandContext::desc());
    OdDbDatabase::desc()->addX(OdSysVarPE::desc(), odCreate<OdDbSysVarPEImpl>());
}

void unregisterSysVarPEs() {
    OdDbDatabase::desc()->delX(OdSysVarPE::desc());
    sysVarRegistration.reset();
}
