#include "platform/file_association.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStandardPaths>

namespace {

constexpr char kMimeTool[] = "xdg-mime";
constexpr char kDwgType[] = "image/vnd.dwg";
constexpr char kDxfType[] = "image/vnd.dxf";

QString desktopFileName(const QString& programId) {
    return programId + ".desktop";
}

/// As one argument of an Exec line, which is unescaped twice: as a value, then as a command line.
QString execArgument(QString path) {
    path.replace(QRegularExpression(R"((["`$\\]))"), R"(\\1)");
    return u'"' + path.replace(u'\\', R"(\\)").replace(u'\n', R"(\n)").replace(u'%', "%%") + u'"';
}

/// Desktops can't look into our resources. Without the file they show an icon of their own.
void installIcon(const QString& programId, const QString& iconFile) {
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/icons");
    if (folder.mkpath("."))
        QFile::copy(iconFile, folder.filePath(programId + ".png"));
}

bool writeDesktopFile(const QString& programId, const QString& programName, const QStringList& types) {
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation));
    QSaveFile file(folder.filePath(desktopFileName(programId)));
    if (!folder.mkpath(".") || !file.open(QIODevice::WriteOnly))
        return false;
    const QFileInfo program(QCoreApplication::applicationFilePath());
    file.write(QString("[Desktop Entry]\nType=Application\nName=%1\nExec=%2 %u\nMimeType=%3;\nCategories=Graphics;\n"
                       "Icon=%4\nStartupWMClass=%5\n")
                   .arg(programName, execArgument(program.filePath()), types.join(u';'), programId, program.fileName())
                   .toUtf8());
    return file.commit();
}

} // namespace

void whenNotDefaultDwgViewer(const QString& programId, QObject* context, const std::function<void()>& act) {
    auto* query = new QProcess(context);
    QObject::connect(
        query, qOverload<int, QProcess::ExitStatus>(&QProcess::finished), query,
        [=](int exitCode, QProcess::ExitStatus status) {
            query->deleteLater();
            const bool hasAnswered = status == QProcess::NormalExit && exitCode == 0;
            if (hasAnswered && query->readAllStandardOutput().trimmed() != desktopFileName(programId))
                act();
        },
        // A process that dies with its parent reports its end from its destructor.
        Qt::QueuedConnection);
    query->start(kMimeTool, {"query", "default", kDwgType});
}

void writeDwgAssociation(const QString& programId, const QString& programName, const QString& iconFile,
                         const QString& linkScheme) {
    const QString linkType = "x-scheme-handler/" + linkScheme;
    installIcon(programId, iconFile);
    if (writeDesktopFile(programId, programName, {kDwgType, kDxfType, linkType}))
        QProcess::startDetached(kMimeTool, {"default", desktopFileName(programId), kDwgType, linkType});
}
