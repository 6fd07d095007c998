#include "core/host/computed_variables_p.h"

#include "core/services/iq_application.h"
#include "core/services/iq_console.h"
#include "core/services/iq_layer_system.h"
#include "core/services/iq_prop_system.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/base/system_services.h"
#include "kit/db/database.h"

namespace {

using Value = OdSysVarPE::Value;
using Drawing = OdDbDatabase*;

Value text(const QString& text) {
    return {text, OdResBuf::kRtString};
}

Value number(int number) {
    return {QString::number(int16_t(number)), OdResBuf::kRtInt16};
}

Value truth(bool truth) {
    return {truth ? "true" : "false", OdResBuf::kDxfBool};
}

/// What a service answers; false or empty when the service is absent.
template <class Service, class Result, class... Arguments>
Result ask(Result (Service::*question)(Arguments...) const, Arguments... arguments) {
    const Service* service = findService<Service>();
    return service ? (service->*question)(arguments...) : Result();
}

QString pathOf(Drawing drawing) {
    return drawing ? ask(&IqConsole::filePath, drawing) : QString();
}

Value fileName(Drawing drawing) {
    const QString path = pathOf(drawing);
    return text(path.mid(path.lastIndexOf('/') + 1));
}

Value filePrefix(Drawing drawing) {
    const QString path = pathOf(drawing);
    return text(path.contains('/') ? path.left(path.lastIndexOf('/') + 1) : path);
}

Value isTitled(Drawing drawing) {
    return truth(!pathOf(drawing).isEmpty() && pathOf(drawing) == drawing->getFilename());
}

Value isModelSpace(Drawing drawing) {
    return number(drawing && drawing->getActiveLayoutBTRId() == drawing->getModelSpaceId());
}

Value isConsoleOpen(Drawing) {
    return number(ask(&IqConsole::isConsoleOpen));
}

Value programName(Drawing) {
    return text(getIqApplication()->applicationBaseName());
}

Value zero(Drawing) {
    return number(0);
}

Value nothing(Drawing) {
    return text({});
}

} // namespace

const std::vector<ComputedVariable>& computedVariables() {
    constexpr auto listed = ComputedVariable::listed;
    constexpr auto withDrawing = ComputedVariable::listedWithDrawing;
    constexpr auto hidden = ComputedVariable::hidden;
    // The constant ones exist because customization files ask for them. A drawing's own variable of the same name, and
    // an application variable, come first.
    static const std::vector<ComputedVariable> table = {
        {"filename", listed, fileName},
        {"fileprefix", listed, filePrefix},
        {"dgnname", withDrawing, fileName},
        {"dgnprefix", withDrawing, filePrefix},
        {"dwgname", hidden, fileName},
        {"dwgprefix", hidden, filePrefix},
        {"dwgtitled", hidden, isTitled},
        {"dwgcodepage", listed, [](Drawing) { return text(odCodePageName(odSystemServices()->systemCodePage())); }},
        {"tigname", hidden, nothing},
        {"tilemode", hidden, [](Drawing) { return truth(true); }},
        {"cvport", hidden, zero},
        {"clistate", listed, isConsoleOpen},
        {"cleanscreenstate", hidden, zero},
        {"blockeditor", hidden, zero},
        {"bvmode", hidden, zero},
        {"refeditname", hidden, nothing},
        {"matstate", hidden, zero},
        {"renderprefsstate", hidden, zero},
        {"layermanagerstate", hidden, zero},
        {"opmstate", hidden, [](Drawing) { return number(ask(&IqPropSystem::isPanelVisible)); }},
        {"layerstate", hidden, [](Drawing) { return number(ask(&IqLayerSystem::isPanelVisible)); }},
        {"qtystate", hidden, [](Drawing) { return number(ask(&IqQuantityTableSystem::isPanelVisible)); }},
        {"isgraymode", hidden, [](Drawing d) { return number(ask(&IqQuantityTableSystem::isGrayMode, d)); }},
        {"markvisible", hidden, [](Drawing d) { return number(ask(&IqQuantityTableSystem::isMarkVisible, d)); }},
        {"ismodelspace", hidden, isModelSpace},
        {"snapbarstate", hidden, [](Drawing) { return number(ask(&IqConsole::isSnapBarVisible)); }},
        {"adcstate", hidden, zero},
        {"tpstate", hidden, zero},
        {"ssmstate", hidden, zero},
        {"msmstate", hidden, zero},
        {"qcstate", hidden, zero},
        {"lightliststate", hidden, zero},
        {"sunpropertiesstate", hidden, zero},
        {"vsstate", hidden, zero},
        {"erstate", hidden, zero},
        {"ribbonstate", hidden, zero},
        {"parametersstatus", hidden, zero},
        {"showpalettestate", hidden, isConsoleOpen},
        {"program", listed, programName},
        {"product", listed, programName},
        {"cmdnames", listed, [](Drawing d) { return text(ask(&IqConsole::runningCommandName, d)); }},
        {"cmdactive", listed, [](Drawing d) { return number(ask(&IqConsole::isCommandRunning, d)); }},
        {"vpmaximizedstate", hidden, zero},
        {"dynconstraintdisplay", hidden, zero},
        {"dynmode", hidden, zero},
        {"lockui", hidden, zero},
        {"laylockfadectl", hidden, zero},
        {"xdwgfadectl", hidden, zero},
        {"perspective", hidden, [](Drawing) { return truth(false); }},
    };
    return table;
}

const ComputedVariable* findComputedVariable(const QString& lowerCaseName) {
    for (const ComputedVariable& variable : computedVariables()) {
        if (lowerCaseName == QLatin1String(variable.name))
            return &variable;
    }
    return nullptr;
}
