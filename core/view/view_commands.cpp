#include "core/view/view_commands.h"

#include "core/quantity/model/model.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_rev_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/kit_diagnostics.h"
#include "core/services/refresh_events.h"
#include "core/view/command_view.h"
#include "kit/db/database.h"

namespace {

void showLayout(OdDbDatabase& database, OdDbObjectId layout) {
    database.setCurrentLayout(layout);
    getIqApplication()->refresh(RefreshEvent::dwgLayoutChanged);
    if (IqView* view = viewOf(&database))
        view->updateLayoutTabs();
}

/// The drawing's quantity document, once it has one, remembers the new state.
void toggleDisplay(OdDbCommandContext& context, const char* option, bool IWfVectorizerOverride::*isOff,
                   void (IqViewSystem::*show)(OdDbDatabase*, bool), const char* usageAction) {
    const OdqView* view = viewOfContext(context);
    if (!view)
        return;
    bool on = view->switches().*isOff;
    if (const WfQuantityModel* document = quantityModelOf(context.database())) {
        on = !document->options()->value(option).toBool();
        document->options()->setValue(option, on);
    }
    (getIqViewSystem()->*show)(context.database(), on);
    trackUsage("UI", usageAction);
}

} // namespace

void WfCmd_QVLayout::run(OdDbCommandContext& context) {
    OdDbDatabase& database = context.requireDatabase();
    const QString name = context.userIO().getString(WfCommandTr::tr("Enter layout name"));
    if (name.isEmpty())
        return;
    if (const OdDbObjectId layout = database.findLayout(name); !layout.isNull())
        showLayout(database, layout);
    else
        warnUser(tr("未知布局名称\"%1\"").arg(name));
}

void WfCmd_Model::run(OdDbCommandContext& context) {
    if (OdDbDatabase* database = context.database())
        showLayout(*database, database->layouts().at(0));
}

void WfCmd_RegenAll::run(OdDbCommandContext& context) {
    if (viewOfContext(context))
        getIqViewSystem()->regenerateViews(context.database());
}

void WfCmd_Regen::run(OdDbCommandContext& context) {
    OdqView* view = viewOfContext(context);
    if (!view)
        return;
    if (view->viewMode() == IqView::kComparison) {
        if (IqRevDiff* comparison = comparisonOf(view))
            comparison->reattachViews();
        return;
    }
    getIqViewSystem()->regenerateViews(context.database());
    trackUsage("UI", "Regen");
}

void WfCmd_ShowLineWidth::run(OdDbCommandContext& context) {
    toggleDisplay(context, "LineWeightEnabled", &IWfVectorizerOverride::lineWeightsOff,
                  &IqViewSystem::setLineWeightDisplay, "ShowLineWeight");
}

void WfCmd_ShowHatchFill::run(OdDbCommandContext& context) {
    toggleDisplay(context, "FillAreaEnabled", &IWfVectorizerOverride::fillsOff, &IqViewSystem::setFillDisplay,
                  "ShowHatchFill");
}

void WfCmd_AppToBackground::run(OdDbCommandContext& context) {
    if (IqView* view = viewOf(context.database()))
        view->updateLayoutTabs();
}

void WfCmd_SetActiveWindowByTitle::run(OdDbCommandContext& context) {
    const QString title = context.userIO().getString(WfCommandTr::tr("Enter window title"));
    IqViewSystem* views = getIqViewSystem();
    if (!title.isEmpty() && !(views && views->activateViewByTitle(title)))
        warnUser(WfCommandTr::tr("Window with title \"%1\" was not found.").arg(title));
}
