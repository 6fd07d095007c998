#include "core/console/utility_commands.h"

#include "core/console/command_context.h"
#include "core/console/console.h"
#include "core/host/host_services.h"
#include "core/selection/snap_modes.h"
#include "core/services/analytics.h"
#include "core/services/command_tr.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/services/settings.h"
#include "kit/base/system_services.h"

#include <QApplication>
#include <QFileInfo>
#include <QStyle>

using namespace OdEd;

void WfCmd_Diesel::run(OdDbCommandContext& context) {
    static QString expression = "$(strlen,\"Hello world!\")";
    OdDbUserIO& io = context.userIO();
    for (;;) {
        expression = io.getString(QStringLiteral("Enter Expression to evaluate<%1>").arg(expression), kGstAllowSpaces,
                                  expression);
        io.putString(getIqConsole()->evaluateDiesel(expression, context.database()));
    }
}

void WfCmd_Handle::run(OdDbCommandContext& context) {
    if (!context.database())
        return;
    QStringList handles;
    for (OdDbObjectId id : context.userIO().select({}, OdEd::kSelAllowEmpty)->objectIdArray()) {
        if (id.handle())
            handles.append(QString::number(id.handle(), 16).toUpper());
    }
    if (!handles.isEmpty())
        context.userIO().putString("\nUse to select via lisp:\n  select (handent \"" + handles.join(u',') + "\") ^J\n");
}

void WfCmd_OSnap::run(OdDbCommandContext& context) {
    const QStringList modes = {"Endpoint",  "Midpoint",      "Center",  "Node",   "Quadrant",
                               "Insertion", "Perpendicular", "Tangent", "Nearest"};
    constexpr int bits[] = {0x4, 0x8, 0x10, 0x20, 0x40, 0x100, 0x200, 0x400, 0x800};
    enum Answer { Yes, No };

    OdDbUserIO& io = context.userIO();
    const int mode = io.getKeyword("Enter osmode name[" + modes.join(u'/') + "]<Endpoint>", modes, 0);
    const bool wasOn = snapModeBits() & bits[mode];
    const QString prompt = QStringLiteral("Enter %1 state[Yes/No]<%2>").arg(modes[mode], wasOn ? "Yes" : "No");
    const bool on = io.getKeyword(prompt, "Yes No", wasOn ? Yes : No) == Yes;

    // Read again: the snap bar works while the question waits.
    const int changed = on ? snapModeBits() | bits[mode] : snapModeBits() & ~bits[mode];
    if (changed != snapModeBits())
        setSnapModeBits(changed);
}

void WfCmd_Script::run(OdDbCommandContext& context) {
    CommandContextImpl& console = consoleContext(context);
    OdDbUserIO& io = context.userIO();
    const QString prompt = WfCommandTr::tr("Enter name of script to execute");
    QString name = console.takesFileNameAsText() ? io.getString(prompt) : QString();
    if (name.isEmpty())
        name = io.getFilePath(prompt, kGfpForOpen,
                              {WfCommandTr::tr("Select Script File"), "scr", {}, "Script (*.scr)|*.scr||"});
    if (name.isEmpty())
        return;

    const QFileInfo file(name);
    const bool isSearchedFor = file.suffix().isEmpty() && !file.exists() && !QFileInfo::exists(name + ".scr");
    bool opened = false;
    const OdVariant result =
        getIqConsole()->runScript(isSearchedFor ? file.fileName() : name, context.database(), &opened);
    console.currentState().result = result;
    if (!opened)
        odSystemServices()->warning("", tr("找不到脚本文件\"%1\"。").arg(name));
}

void WfCmd_UiConsoleShow::run(OdDbCommandContext&) {
    getOdqConsole()->showConsole(true);
}

void WfCmd_UiConsoleHide::run(OdDbCommandContext&) {
    getOdqConsole()->showConsole(false);
}

template <bool shown> void WfCmd_SnapBar<shown>::run(OdDbCommandContext&) {
    getIqConsole()->setSnapBarVisible(shown);
    trackUsage("UI", shown ? "ShowSnapBar" : "HideSnapBar");
}

template class WfCmd_SnapBar<true>;
template class WfCmd_SnapBar<false>;

void WfCmd_ReloadQSS::run(OdDbCommandContext&) {
    const WfSettings settings("Developer");
    QFile file(settings.value("styleSheet", "D:/wrenfel.qss").toString());
    if (file.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(file.readAll()));
    if (QFile::exists(settings.value("theme", "D:/OfficeTheme.ini").toString())) {
        QApplication::style()->unpolish(qApp);
        QApplication::style()->polish(qApp);
    }
}
