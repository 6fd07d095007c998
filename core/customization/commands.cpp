#include "core/customization/commands.h"

#include "core/customization/customization.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "kit/base/system_services.h"
#include "kit/base/wildcard.h"
#include "kit/ed/user_io.h"

#include <QFileInfo>

namespace {

QString askForFile(OdDbCommandContext& context) {
    const QString prompt = WfCommandTr::tr("Enter CUI file name");
    if (getIqConsole()->hasPendingInput(context))
        return context.userIO().getString(prompt);
    return context.userIO().getFilePath(
        prompt, OdEd::kGfpForOpen,
        {WfCommandTr::tr("Select Customization File"), "cui", {}, "Customized User Information (*.cui)|*.cui||"});
}

} // namespace

void WfCmd_Menu::run(OdDbCommandContext& context) {
    QString path = askForFile(context);
    if (path.isEmpty())
        return;
    if (path.startsWith("qrc:/"))
        path.remove(0, 3);
    const QFileInfo file(path);
    if (!file.exists()) {
        odSystemServices()->warning("", WfBaseCommand::tr("找不到CUI文件\"%1\"").arg(path));
        return;
    }
    if (file.suffix().toLower() != u"cui")
        throw OdError(eNotImplementedYet);
    if (!customization().loadCustomization(path).isEmpty())
        customization().rebuildUserInterface();
}

void WfCmd_CuiUnload::run(OdDbCommandContext& context) {
    const QStringList groups = customization().customGroups();
    if (groups.isEmpty()) {
        odSystemServices()->warning("", WfCommandTr::tr("There is no loaded custom group data"));
        return;
    }
    // The names are offered as keywords only to a person: a finished answer that begins like one is no abbreviation.
    const QString keywords = getIqConsole()->hasPendingInput(context) ? QString() : groups.join(u' ');
    const QString pattern = context.userIO().getStringOrKeyword(
        WfCommandTr::tr("Enter custom group name to unload [%1]").arg(groups.join(u'/')), 0, {}, keywords);
    if (pattern.isEmpty())
        return;

    QString unloaded;
    for (const QString& name : groups) {
        if (odWildcardMatch(name, pattern) && customization().clearGroupLoadedFlag(name))
            unloaded += name;
    }
    if (unloaded.isEmpty()) {
        odSystemServices()->warning("", WfCommandTr::tr("There is no matched custom group to unload"));
        return;
    }
    context.userIO().putString(WfBaseCommand::tr("自定义组%1已卸载").arg(unloaded));
    customization().rebuildUserInterface();
}
