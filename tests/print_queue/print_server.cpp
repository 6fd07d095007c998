#include "tests/print_queue/print_server.h"

#include <QDir>
#include <QStandardPaths>
#include <gtest/gtest.h>

namespace {

constexpr char kServerFiles[] = R"(ServerRoot %1
RequestRoot %1/spool
TempDir %1/spool/tmp
CacheDir %1/cache
StateDir %1/state
Printcap %1/printcap
ErrorLog %1/error
AccessLog %1/access
PageLog %1/pages
FileDevice Yes
)";

constexpr char kServer[] = R"(Listen %1/socket
Browsing No
WebInterface No
PreserveJobFiles Yes
DirtyCleanInterval 0
DefaultAuthType None
<Location />
  Order allow,deny
</Location>
<Policy default>
  <Limit All>
    Order deny,allow
  </Limit>
</Policy>
)";

constexpr char kPrinterStart[] = R"PPD(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "TEST.PPD"
*Manufacturer: "Test"
*Product: "(Test)"
*ModelName: "Test"
*ShortNickName: "Test"
*NickName: "Test"
*PSVersion: "(3010.000) 0"
*LanguageLevel: "3"
*ColorDevice: %1
*DefaultColorSpace: %2
*cupsFilter: "application/pdf 0 -"
*OpenUI *Duplex/Sides: PickOne
*DefaultDuplex: None
*Duplex None/One: ""
*Duplex DuplexNoTumble/Long edge: ""
*Duplex DuplexTumble/Short edge: ""
*CloseUI: *Duplex
*OpenUI *InputSlot/Tray: PickOne
*DefaultInputSlot: Upper
*InputSlot Upper/Upper: ""
*InputSlot Lower/Lower: ""
*CloseUI: *InputSlot
)PPD";

struct Paper {
    const char* name;
    int width, height; ///< Points.
};
constexpr Paper kPapers[] = {{"A4", 595, 842}, {"A3", 842, 1191}, {"Letter", 612, 792}};

/// With margins of 12 points. A small one has only the first paper, and no colours.
QString printerDescription(const char* usualPaper, bool isSmall) {
    const std::vector<Paper> papers(std::begin(kPapers), isSmall ? std::begin(kPapers) + 1 : std::end(kPapers));
    QString text = QString(kPrinterStart).arg(isSmall ? "False" : "True", isSmall ? "Gray" : "RGB");
    for (const char* choice : {"PageSize", "PageRegion"}) {
        text += QString("*OpenUI *%1: PickOne\n*Default%1: %2\n").arg(choice, usualPaper);
        for (const Paper& paper : papers)
            text += QString("*%1 %2: \"<</PageSize[%3 %4]>>setpagedevice\"\n")
                        .arg(choice, paper.name)
                        .arg(paper.width)
                        .arg(paper.height);
        text += QString("*CloseUI: *%1\n").arg(choice);
    }
    text += QString("*DefaultImageableArea: %1\n*DefaultPaperDimension: %1\n").arg(usualPaper);
    for (const Paper& paper : papers)
        text += QString("*ImageableArea %1: \"12 12 %2 %3\"\n*PaperDimension %1: \"%4 %5\"\n")
                    .arg(paper.name)
                    .arg(paper.width - 12)
                    .arg(paper.height - 12)
                    .arg(paper.width)
                    .arg(paper.height);
    return text;
}

QString find(const QString& program) {
    return QStandardPaths::findExecutable(program, {"/usr/sbin", "/usr/bin", "/sbin"});
}

QString numbered(char kind, int job) {
    return QString("spool/%1%2").arg(kind).arg(job, 5, 10, QChar('0'));
}

} // namespace

void PrintServer::write(const QString& name, const QString& text) const {
    QFile file(path(name));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(text.toUtf8());
}

void PrintServer::writeConfiguration() const {
    // Run by root, the server works as another user.
    QFile::setPermissions(m_folder.path(), QFile::Permissions(0x7755));
    for (const char* folder : {"spool/tmp", "cache", "state"})
        QDir(m_folder.path()).mkpath(folder);
    write("files.conf", QString(kServerFiles).arg(m_folder.path()));
    write("server.conf", QString(kServer).arg(m_folder.path()));
    write("Test.ppd", printerDescription("A4", false));
    write("Small.ppd", printerDescription("A4", true));
    write("American.ppd", printerDescription("Letter", false));
}

PrintServer::PrintServer() {
    qputenv("CUPS_SERVER", QFile::encodeName(path("socket")));
    const QString server = find("cupsd"), admin = find("lpadmin");
    if (server.isEmpty() || admin.isEmpty()) {
        m_problem = "Debian's packages cups and cups-client are not installed";
        return;
    }
    writeConfiguration();
    m_server.setProcessChannelMode(QProcess::MergedChannels);
    m_server.start(server, {"-f", "-c", path("server.conf"), "-s", path("files.conf")});
    constexpr int kPauseMs = 50, kMostPauses = 200;
    for (int i = 0; i < kMostPauses && !QFile::exists(path("socket")) && m_server.state() != QProcess::NotRunning; ++i)
        m_server.waitForFinished(kPauseMs);
    for (const char* name : {"Small", "American", "Test"})
        manage(admin, {"-p", name, "-E", "-v", "file:///dev/null", "-P", path(name) + ".ppd"});
    manage(admin, {"-d", "Test"});
}

void PrintServer::manage(const QString& admin, const QStringList& arguments) {
    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(admin, arguments);
    if (!process.waitForFinished() || process.exitCode() != 0)
        m_problem += process.readAll() + m_server.readAll();
}

PrintServer::~PrintServer() {
    m_server.terminate();
    if (m_server.state() != QProcess::NotRunning && !m_server.waitForFinished(5000))
        m_server.kill();
    m_server.waitForFinished();
}

QString PrintServer::document(int job) const {
    return path(numbered('d', job) + "-001");
}

QByteArray PrintServer::request(int job) const {
    QFile file(path(numbered('c', job)));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
