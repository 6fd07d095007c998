#include "core/console/variables.h"

#include "core/host/host_services.h"
#include "core/host/sys_var_pe.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/refresh_events.h"
#include "kit/base/wildcard.h"

namespace {

/// What "setvar" offers the next time.
QString lastVariable = "?";
QString lastPattern = "*";

OdSmartPtr<OdSysVarPE> variablesOf(const OdDbCommandContext& context) {
    OdSmartPtr<OdSysVarPE> variables = OdSysVarPE::cast(&context);
    if (!variables)
        throw OdError(eNotApplicable);
    return variables;
}

void applyToViews(OdDbDatabase* database, const QString& name) {
    IqView* view = viewOf(database);
    if (!view)
        return;
    if (name == u"cvport") {
        view->updateViewportBorders();
        view->repaintNow();
    } else if (name == u"cannoscale") {
        getIqViewSystem()->regenerateViews(database);
    } else if (name == u"perspective") {
        view->updateLayoutTabs();
    } else if (name == u"lwdisplay") {
        if (WfQuantityModel* document = quantityModelOf(database))
            document->followLineWeightDisplay(*database);
        getIqViewSystem()->followDisplayOptions(database);
    }
}

/// Three names to a line.
QString nameColumns(const QStringList& names) {
    QStringList lines;
    for (int first = 0; first < names.size(); first += 3) {
        QString line = "  " + names[first];
        for (int column = 1; column < 3 && first + column < names.size(); ++column)
            line = (line + u' ').leftJustified(2 + 22 * column) + names[first + column];
        lines.append(line);
    }
    return lines.join(u'\n');
}

} // namespace

std::optional<QString> variableText(const OdDbCommandContext& context, const QString& name) {
    const OdSmartPtr<OdSysVarPE> variables = OdSysVarPE::cast(&context);
    const auto value =
        variables ? variables->valueToString(const_cast<OdDbCommandContext&>(context), name) : std::nullopt;
    if (!value)
        return std::nullopt;
    if (value->type == OdResBuf::kDxfBool)
        return value->text == u"false" || value->text == u"0" ? "0" : "1";
    return value->text;
}

bool editVariable(OdDbCommandContext& context, const QString& name) {
    const OdSysVarPE::Edit edit = variablesOf(context)->editValue(context, name);
    if (edit == OdSysVarPE::UnknownName)
        return false;
    lastVariable = name;
    if (edit == OdSysVarPE::Kept)
        return true;

    const QString key = name.toLower();
    applyToViews(context.database(), key);
    if (key == u"osmode")
        getIqApplication()->refresh(RefreshEvent::appvarChanged, key);
    if (key == u"largetoolbars")
        getIqApplication()->refresh(RefreshEvent::toolbarsizeChanged);
    return true;
}

namespace {

/// "setvar": lists variables, or edits one.
class WfCmd_SetVar : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        OdDbUserIO& io = context.userIO();
        const QString name = io.getStringOrKeyword(QStringLiteral("Enter variable name or [%1]:").arg(lastVariable), 0,
                                                   lastVariable, QStringList{lastVariable.toLower()});
        if (name == u"?")
            list(context);
        else if (!editVariable(context, name))
            refuse(io, "Unknown variable name. Type SETVAR ? for a list of variables.");
    }

    static void list(OdDbCommandContext& context) {
        OdDbUserIO& io = context.userIO();
        const OdSmartPtr<OdSysVarPE> variables = variablesOf(context);
        lastVariable = "?";
        // No keyword: "OS" must not be taken for an abbreviation of the last pattern, "OS*".
        lastPattern = io.getString(QStringLiteral("Enter variable(s) to list <%1>:").arg(lastPattern), 0, lastPattern);

        for (const QString& name : variables->getNames(context, !getIqAppProps()->getBool("Vars/showhiddenprops"))) {
            const auto value =
                odWildcardMatch(name, lastPattern) ? variables->valueToString(context, name) : std::nullopt;
            if (!value)
                continue;
            QString shown = value->type == OdResBuf::kRtString ? u'"' + value->text + u'"' : value->text;
            if (!variables->isWritable(context, name))
                shown = (shown + u' ').leftJustified(40) + tr("(只读)");
            io.putString("  " + (name + u' ').leftJustified(24) + shown);
        }
    }
};

/// "resetvars": puts the host's or the application's variables back to their defaults.
class WfCmd_ResetVars : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        enum Group { All, Dwg, App };
        OdDbUserIO& io = context.userIO();
        const QString prompt = "Enter group of registry variables to restore [ALl/Dwg/App]<%1>";
        const int group = io.getKeyword(prompt.arg(context.database() ? "dwg" : "app"), "ALl Dwg App",
                                        context.database() ? Dwg : App);
        QStringList names;
        if (group != App)
            names += getHostServices()->resetHostSysVars();
        if (group != Dwg)
            names += getIqAppProps()->resetAppVars();
        if (names.isEmpty())
            return io.putString(tr("已完成。"));

        io.putString(tr("  The next variables were restored to default values:"));
        io.putString(nameColumns(names));
        if (names.contains("largetoolbars", Qt::CaseInsensitive))
            getIqApplication()->refresh(RefreshEvent::toolbarsizeChanged);
    }
};

} // namespace

std::vector<CommandEntry> variableCommands() {
    return {
        command<WfCmd_SetVar>("setvar"),
        command<WfCmd_SetVar>("_setvar"),
    };
}

std::vector<CommandEntry> resetCommands() {
    return {
        command<WfCmd_ResetVars>("resetvars"),
    };
}
