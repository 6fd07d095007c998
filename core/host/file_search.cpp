#include "core/host/file_search.h"

#include "core/services/command_line_arguments.h"
#include "core/services/gui_thread.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_console.h"
#include "kit/base/file_search.h"

#include <QFileInfo>
#include <QStandardPaths>

namespace {

using Host = OdDbBaseHostAppServices;

QStringList candidateSuffixes(FileSearch::Kind kind) {
    switch (kind) {
    case Host::kFontFile:
    case Host::kCompiledShapeFile: return {".shx"};
    case Host::kTrueTypeFontFile: return {".ttf", ".ttc", ".otf"};
    case Host::kXRefDrawing: return {".dwg"};
    case Host::kPatternFile: return {".pat"};
    case Host::kTXApplication: return {".tx", ".dll", ".so"};
    default: return {};
    }
}

bool isLibraryName(const QString& fileName) {
    const QString suffix = QFileInfo(fileName).suffix().toLower();
    return suffix == "dll" || suffix == "dylib" || suffix == "so";
}

/// The name itself, then the name with each suffix of its kind when it has none, or that of some system's libraries.
QStringList candidateNames(const QString& fileName, FileSearch::Kind kind) {
    QStringList names{fileName};
    const QFileInfo info(fileName);
    if (info.suffix().isEmpty() || (kind == Host::kTXApplication && isLibraryName(fileName))) {
        for (const QString& suffix : candidateSuffixes(kind))
            names << info.completeBaseName() + suffix;
    }
    return names;
}

QString drawingPath(const OdDbDatabase* database, const QString& fileBeingRead) {
    const IqConsole* console = database && isGuiThread() ? getIqConsole() : nullptr;
    QString path = console ? console->filePath(const_cast<OdDbDatabase*>(database)) : QString();
    if (path.isEmpty() && database)
        path = database->getFilename();
    return path.isEmpty() ? fileBeingRead : path;
}

QString configuredFolder(const QString& variablePath, const char* environmentName) {
    const QString configured = getIqAppProps() ? getIqAppProps()->getString(variablePath) : QString();
    return configured.isEmpty() ? qEnvironmentVariable(environmentName) : configured;
}

} // namespace

QStringList plotStyleFolders() {
    return configuredFolder("Vars/ddplotstylepaths", "DDPLOTSTYLEPATHS").split(';', Qt::SkipEmptyParts);
}

FileSearch::FileSearch()
    : m_programFolder(QCoreApplication::applicationDirPath()),
      m_extraSearchFolders(CommandLineArguments::parse(QCoreApplication::arguments()).searchFolders) {
    takeConfiguredFolders();
}

QString FileSearch::find(const QString& name, Kind kind, const OdDbDatabase* database, const QString& fileBeingRead) {
    const QString fileName = odBareFileName(name);
    if (kind == Host::kDefault && isLibraryName(fileName))
        kind = Host::kTXApplication;

    QStringList folders = searchFolders(kind, fileName);
    const QString drawing = drawingPath(database, fileBeingRead);
    if (!drawing.isEmpty())
        folders.prepend(QFileInfo(drawing).absolutePath());

    const QStringList names = candidateNames(fileName, kind);
    for (const QString& folder : qAsConst(folders)) {
        for (const QString& candidate : names) {
            const QString path = odFindFile(candidate, {folder});
            if (!path.isEmpty())
                return path;
        }
    }
    return {};
}

void FileSearch::takeConfiguredFolders() {
    if (!isGuiThread())
        return;
    const std::lock_guard lock(m_mutex);
    m_supportFolders = configuredFolder("Vars/acad", "ACAD").split(';');
    m_plotStyleFolders = plotStyleFolders();
}

QStringList FileSearch::searchFolders(Kind kind, const QString& name) {
    takeConfiguredFolders();
    const std::lock_guard lock(m_mutex);
    const bool isPlotStyle = name.endsWith(".ctb", Qt::CaseInsensitive) || name.endsWith(".stb", Qt::CaseInsensitive);
    const bool isSupportFile = kind == Host::kFontFile || kind == Host::kCompiledShapeFile ||
                               kind == Host::kTrueTypeFontFile || kind == Host::kPatternFile;

    QStringList folders{m_programFolder};
    if (kind != Host::kTXApplication)
        folders << m_extraSearchFolders;
    if (kind == Host::kTrueTypeFontFile)
        folders << QStandardPaths::standardLocations(QStandardPaths::FontsLocation);
    if (isSupportFile)
        folders << m_supportFolders;
    if (kind == Host::kDefault && isPlotStyle)
        folders << m_plotStyleFolders;
    folders.removeAll(QString());
    return folders;
}
