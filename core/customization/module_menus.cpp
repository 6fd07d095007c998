/*
 * Queues a "cuiload" when a module arrives and a "cuiunload" when it goes. Both derive the menu
 * file's name from the module's name; loading then looks for the file, while unloading asks the
 * customization which group came from it. Without a console, a file or a group nothing is queued.
 */
#include "core/customization/module_menus.h"

#include "core/customization/customization.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "kit/base/wildcard.h"

#include <QDir>

namespace {

/// "tools.cui", for "tools.tx" as well as for "libtools.so".
QString menuFileOf(const QString& module) {
    // The "lib" goes only together with ".so": "libtools.so" gives "tools.cui", but "libtools.tx"
    // gives "libtools.cui".
    const QString name = QFileInfo(module).completeBaseName();
    return (module.endsWith(".so") && name.startsWith("lib") ? name.mid(3) : name) + ".cui";
}

QString findCustomizationFile(const QString& fileName) {
    // Folders are tried in the order of the setting, and the built-in resource comes last. Empty
    // entries must be skipped, as QDir takes an empty path for the current directory.
    for (const QString& entry : getIqAppProps()->getString("Vars/tdcuipaths").split(u';')) {
        const QString folder = entry.trimmed();
        if (!folder.isEmpty() && QDir(folder).exists(fileName))
            return QDir::toNativeSeparators(QDir(folder).filePath(fileName));
    }
    return QFile::exists(":/cui/" + fileName) ? "qrc:/cui/" + fileName : QString();
}

} // namespace

void OdqDynLinkerReactor::rxAppLoaded(OdRxModule* module) {
    // The module may have brought a reactor that knows more names.
    odedRegCmds()->addReactor(&m_lastReactor);

    const QString path = findCustomizationFile(menuFileOf(module->moduleName()));
    if (IqConsole* console = getIqConsole(); console && !path.isEmpty())
        console->postponeWords({"cuiload", path}, true, nullptr, 100);
}

void OdqDynLinkerReactor::rxAppUnloaded(const OdString& name) {
    IqConsole* console = getIqConsole();
    const QString group = console ? customization().customGroupForFile(menuFileOf(name)) : QString();
    // Escaped, so that wildcard characters in a group's name stand for themselves.
    if (!group.isEmpty())
        console->postponeWords({"cuiunload", odWildcardEscape(group)}, true, nullptr, 100);
}
