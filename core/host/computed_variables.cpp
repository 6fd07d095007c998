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
    constexpr auto kListed = ComputedVariable::listed;
    constexpr auto kWithDrawing = ComputedVariable::listedWithDrawing;
    constexpr auto kHidden = ComputedVariable::hidden;
    // The constant ones exist because customization files ask for them. A drawing's own variable of the same name, and
    // an application variable, come first.
    static const std::vector<ComputedVariable> kTable = {
        {"filename", kListed, fileName},
        {"fileprefix", kListed, filePrefix},
        {"dgnname", kWithDrawing, fileName},
        {"dgnprefix", kWithDrawing, filePrefix},
        {"dwgname", kHidden, fileName},
        {"dwgprefix", kHidden, filePrefix},
        {"dwgtitled", kHidden, isTitled},
        {"dwgcodepage", kListed, [](Drawing) { return text(odCodePageName(odSystemServices()->systemCodePage())); }},
        {"tigname", kHidden, nothing},
        {"tilemode", kHidden, [](Drawing) { return truth(true); }},
        {"cvport", kHidden, zero},
        {"clistate", kListed, isConsoleOpen},
        {"cleanscreenstate", kHidden, zero},
        {"blockeditor", kHidden, zero},
        {"bvmode", kHidden, zero},
        {"refeditname", kHidden, nothing},
        {"matstate", kHidden, zero},
        {"renderprefsstate", kHidden, zero},
        {"layermanagerstate", kHidden, zero},
        {"opmstate", kHidden, [](Drawing) { return number(ask(&IqPropSystem::isPanelVisible)); }},
        {"layerstate", kHidden, [](Drawing) { return number(ask(&IqLayerSystem::isPanelVisible)); }},
        {"qtystate", kHidden, [](Drawing) { return number(ask(&IqQuantityTableSystem::isPanelVisible)); }},
        {"isgraymode", kHidden, [](Drawing d) { return number(ask(&IqQuantityTableSystem::isGrayMode, d)); }},
        {"markvisible", kHidden, [](Drawing d) { return number(ask(&IqQuantityTableSystem::isMarkVisible, d)); }},
        {"ismodelspace", kHidden, isModelSpace},
        {"snapbarstate", kHidden, [](Drawing) { return number(ask(&IqConsole::isSnapBarVisible)); }},
        {"adcstate", kHidden, zero},
        {"tpstate", kHidden, zero},
        {"ssmstate", kHidden, zero},
        {"msmstate", kHidden, zero},
        {"qcstate", kHidden, zero},
        {"lightliststate", kHidden, zero},
        {"sunpropertiesstate", kHidden, zero},
        {"vsstate", kHidden, zero},
        {"erstate", kHidden, zero},
        {"ribbonstate", kHidden, zero},
        {"parametersstatus", kHidden, zero},
        {"showpalettestate", kHidden, isConsoleOpen},
        {"program", kListed, programName},
        {"product", kListed, programName},
        {"cmdnames", kListed, [](Drawing d) { return text(ask(&IqConsole::runningCommandName, d)); }},
        {"cmdactive", kListed, [](Drawing d) { return number(ask(&IqConsole::isCommandRunning, d)); }},
        {"vpmaximizedstate", kHidden, zero},
        {"dynconstraintdisplay", kHidden, zero},
        {"dynmode", kHidden, zero},
        {"lockui", kHidden, zero},
        {"laylockfadectl", kHidden, zero},
        {"xdwgfadectl", kHidden, zero},
        {"perspective", kHidden, [](Drawing) { return truth(false); }},
    };
    return kTable;
}

const ComputedVariable* findComputedVariable(const QString& lowerCaseName) {
    for (const ComputedVariable& variable : computedVariables()) {
        if (lowerCaseName == QLatin1String(variable.name))
            return &variable;
    }
    return nullptr;
}
