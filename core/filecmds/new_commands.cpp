#include "core/console/command_context.h"
#include "core/filecmds/commands_p.h"
#include "core/filecmds/messages_p.h"
#include "core/filecmds/open_drawing.h"
#include "core/host/host_services.h"
#include "core/services/command_tr.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "core/services/settings.h"
#include "core/services/text_helpers.h"

#include <QDir>

namespace {

/// In the folder that the file dialog showed last, and neither a file nor the name of a tab.
QString suggestNewDrawingPath() {
    const WfSettings recent("Ui/recent");
    const QString extensions = extensionsFromFilter(recent.value("filter").toString(), "+");
    const QString lastDefault = recent.value("dwg+dxf/path", documentsFolder()).toString();
    const QDir folder(recent.value(extensions + "/path", lastDefault).toString());
    for (int number = 1;; ++number) {
        const QString path = folder.absoluteFilePath(QString("Drawing%1.dwg").arg(number));
        if (!QFileInfo::exists(path) && !findOpenDrawing(path))
            return path;
    }
}

class WfCmd_New : public WfBaseCommand {
    /// Whether the template is taken without asking.
    virtual bool isQuickNew() const { return false; }

    void run(OdDbCommandContext& context) override {
        const OdDbDatabasePtr database = create(consoleContext(context));
        if (!database)
            return;
        showDrawing(database, suggestNewDrawingPath());
        getIqConsole()->putString(tr("Default Database Created."), database);
    }

    OdDbDatabasePtr create(CommandContextImpl& context) const {
        QString path = configuredTemplate();
        if (path.isEmpty() && getIqAppProps()->getBool("Vars/startup"))
            return fromScratch(context.userIO());
        if (path.isEmpty())
            path = standardTemplate();
        if (path.isEmpty())
            return agreesToScratch(context.userIO()) ? fromScratch(context.userIO()) : nullptr;
        if (!isQuickNew())
            path = askTemplate(context, QFileInfo(path));
        return path.isEmpty() ? nullptr : fromTemplate(path);
    }

    /// `path`, or nothing and a warning.
    static QString existingTemplate(const QString& path) {
        if (path.isEmpty() || QFileInfo::exists(path))
            return path;
        warnUser(tr("找不到模板文件\"%1\"。").arg(path));
        return {};
    }

    static QString configuredTemplate() {
        return existingTemplate(getIqAppProps()->getString("Options/Files/TemplateSettings/FileNameForQNew"));
    }

    static QString standardTemplate() {
        const QString folder = getIqAppProps()->getString("Options/Files/TemplateSettings/FileLocation");
        const QFileInfo file(QDir(folder), "acad.dwt");
        return !folder.isEmpty() && file.exists() ? file.absoluteFilePath() : QString();
    }

    static bool agreesToScratch(OdEdUserIO& io) {
        warnUser(tr("Folder with templates was not found.\nEnter in this console :\n"
                    "  \"ddtemplatepaths dialog\" to set path of folder with your templates\n"
                    "  \"startup false\" to restore working command \"new\" via templates\n"));
        if (io.getKeyword(WfCommandTr::tr("Do you want to create drawing from scratch [Yes/No]<Yes>"), "Yes No", 0) !=
            0)
            return false;
        getIqAppProps()->setValue("Vars/startup", true, "bool");
        return true;
    }

    static QString askTemplate(CommandContextImpl& context, const QFileInfo& proposal) {
        OdEdUserIO& io = context.userIO();
        if (!context.takesFileNameAsText())
            return io.getFilePath(
                WfCommandTr::tr("Enter template file name"), OdEd::kGfpForOpen,
                {WfCommandTr::tr("Select template"), "dwt", proposal.filePath(), "Drawing template (*.dwt)|*.dwt||"});
        const QString name = proposal.fileName();
        const QString answer = io.getString(WfCommandTr::tr("Enter template file name <%1>").arg(name), 0, name);
        if (answer != name && QFileInfo::exists(answer))
            return answer;
        return existingTemplate(proposal.dir().absoluteFilePath(answer));
    }

    static OdDbDatabasePtr fromTemplate(const QString& path) {
        // From a stream without a name: else saving and quantity data would take the drawing for the template.
        const OdStreamBufPtr file = odOpenFile(path);
        const OdDbDatabasePtr database = getHostServices()->createDatabase(false);
        database->readFile(odMemoryStream(file->contents()));
        return database;
    }

    static OdDbDatabasePtr fromScratch(OdEdUserIO& io) {
        constexpr int imperialIndex = 0, metricIndex = 1;
        const bool wasMetric = getIqAppProps()->getBool("Vars/measurement");
        const QString prompt = WfCommandTr::tr("Enter settings for new from scratch [Emperial/Metric]<%1>");
        const bool isMetric = io.getKeyword(prompt.arg(wasMetric ? "Metric" : "Emperial"), "Emperial Metric Imperial",
                                            wasMetric ? metricIndex : imperialIndex) == metricIndex;
        if (isMetric != wasMetric)
            getIqAppProps()->setValue("Vars/measurement", isMetric, "bool");
        return getHostServices()->createDatabase(true, isMetric ? OdqServices::kMetric : OdqServices::kEnglish);
    }
};

class WfCmd_QNew : public WfCmd_New {
    bool isQuickNew() const override { return true; }
};

} // namespace

std::vector<CommandEntry> newDrawingCommands() {
    return {command<WfCmd_New>("new"), command<WfCmd_QNew>("qnew")};
}
