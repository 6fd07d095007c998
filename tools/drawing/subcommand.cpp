/*
 * Does what the subcommands have in common: takes their words apart, opens and saves drawings, and
 * writes to the standard streams. Arguments uses up its words: what is taken is removed, and
 * takeFiles() accepts only a rest without options. So a subcommand must ask for all its options
 * before the files, and an unknown one ends in the usage text. Notices from reading and writing go
 * through tell(), one type at a time.
 */
#include "tools/drawing/subcommand.h"

#include "kit/db/audit.h"
#include "kit/db/host_services.h"

#include <cstdio>

namespace {

void tell(const QString& fileName, const OdDbNotices& notices, OdDbNotices::Type type) {
    for (const OdDbNotices::Notice& notice : notices.all())
        if (notice.type == type)
            complain(fileName + ": " + OdDbNotices::typeName(type) + ": " + notice.text +
                     QString(" (%1)").arg(notice.count));
}

} // namespace

bool Arguments::takeFlag(const QString& name) {
    // A flag given twice counts as one, since all its copies go.
    return m_words.removeAll(name) > 0;
}

// Takes the first occurrence only. A second one stays among the words and makes takeFiles()
// refuse.
std::optional<QString> Arguments::takeOption(const QString& name) {
    const int place = m_words.indexOf(name);
    if (place < 0)
        return {};
    if (place + 1 == m_words.size())
        refuse();
    m_words.removeAt(place);
    // With the name gone, its value has moved to the same index.
    return m_words.takeAt(place);
}

QStringList Arguments::takeFiles(int count) {
    const auto isOption = [](const QString& word) { return word.startsWith("--"); };
    if (m_words.size() != count || std::any_of(m_words.begin(), m_words.end(), isOption))
        refuse();
    return std::exchange(m_words, {});
}

void Arguments::refuse() const {
    throw OdError(eInvalidInput, QString("usage: drawing ") + m_usage);
}

OdDbHostAppServices& hostServices() {
    static OdStaticRxObject<OdDbHostAppServices> services;
    return services;
}

OdDbDatabasePtr openDrawing(const QString& fileName) {
    try {
        return hostServices().readFile(fileName);
    } catch (const OdError& error) {
        // Only damage leads to a second reading, this time with recovery. Other errors go on to
        // the caller.
        if (error.code() != eDamagedFile)
            throw;
    }
    OdDbAuditInfo recovery;
    const OdDbDatabasePtr database = hostServices().readFile(fileName, &recovery);
    tell(fileName, database->fileInfo().notices, OdDbNotices::Skipped);
    return database;
}

SaveArguments::SaveArguments(Arguments& arguments) : binary(arguments.takeFlag("--binary")) {
    const auto release = arguments.takeOption("--version");
    // The assignment inside the test is meant: it keeps the version and finds an unknown release
    // at once. Capitals are made first, so r14 works as R14.
    if (release && !(version = OdDb::versionOfRelease(release->toUpper().toStdString())))
        throw OdError(eInvalidInput, "There is no version " + *release);
}

void SaveArguments::save(const OdDbDatabase& database, const QString& fileName, OdDb::DwgVersion usualVersion) const {
    const bool isDwg = fileName.endsWith(".dwg", Qt::CaseInsensitive);
    if (!isDwg && !fileName.endsWith(".dxf", Qt::CaseInsensitive))
        throw OdError(eInvalidInput, fileName + " ends neither in .dwg nor in .dxf");
    if (isDwg && binary)
        throw OdError(eInvalidInput, "--binary is for DXF files");
    OdDbWriteOptions options;
    options.type = isDwg ? OdDb::kDwg : binary ? OdDb::kDxb : OdDb::kDxf;
    // A usual version below R13 is raised for DWG but kept for DXF: an R12 drawing becomes an R13
    // DWG or an R12 DXF. A version from --version is passed on unchanged.
    options.version = version.value_or(isDwg ? std::max(usualVersion, OdDb::vR13) : usualVersion);
    // The file is created only after the checks above, so a refused name or option leaves nothing
    // behind.
    const OdDbNotices notices = database.writeCopy(odCreateFile(fileName).get(), options);
    tell(fileName, notices, OdDbNotices::Converted);
    tell(fileName, notices, OdDbNotices::Lost);
}

void print(const QByteArray& text) {
    // Output is buffered, so a full disk may show only when it is flushed.
    if (std::fwrite(text.constData(), 1, size_t(text.size()), stdout) != size_t(text.size()) ||
        std::fflush(stdout) != 0)
        throw OdError(eFileWriteError, "Can't write to standard output");
}

void complain(const QString& text) {
    std::fprintf(stderr, "drawing: %s\n", qUtf8Printable(QString(text).replace('\n', ' ')));
}
