#include "core/customization/commands.h"

#include "core/customization/customization.h"
#include "core/services/command_tr.h"
#include "core/services/iq_console.h"
#include "core/services/kit_diagnostics.h"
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

/// "menu" and "cuiload": loads a customization file, and builds the ribbon anew.
class WfCmd_Menu : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        QString path = askForFile(context);
        if (path.isEmpty())
            return;
        if (path.startsWith("qrc:/"))
            path.remove(0, 3);
        const QFileInfo file(path);
        if (!file.exists()) {
            warnUser(WfBaseCommand::tr("找不到CUI文件\"%1\"").arg(path));
            return;
        }
        if (file.suffix().toLower() != u"cui")
            throw OdError(eNotImplementedYet);
        if (!customization().loadCustomization(path).isEmpty())
            customization().rebuildUserInterface();
    }
};

/// "cuiunload": unloads the groups that a pattern names, and builds the ribbon anew.
class WfCmd_CuiUnload : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        const QStringList groups = customization().customGroups();
        if (groups.isEmpty()) {
            warnUser(WfCommandTr::tr("There is no loaded custom group data"));
            return;
        }
        // The names are offered as keywords only to a person: a finished answer that begins like one is no
        // abbreviation.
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
            warnUser(WfCommandTr::tr("There is no matched custom group to unload"));
            return;
        }
        context.userIO().putString(WfBaseCommand::tr("自定义组%1已卸载").arg(unloaded));
        customization().rebuildUserInterface();
    }
};

} // namespace

std::vector<CommandEntry> customizationCommands() {
    return {
        command<WfCmd_Menu>("menu"),
        command<WfCmd_Menu>("cuiload"),
        command<WfCmd_CuiUnload>("cuiunload"),
    };
}
