/*
 * Turns short text into drawings and drawings back into bytes, so that a test can pass a drawing
 * through a format and look at what is left. Text with bars becomes the lines of a DXF file,
 * readBytes() loads them into a new database, and written() gives the bytes of a copy in a chosen
 * version and format, ready for readBytes() again. These steps stay in memory and share the host
 * services. Drawings are compared by their text dumps, losses by adding up the notices of a write.
 */
#include "tests/dxf/dxf_fixture.h"

#include "kit/db/audit.h"
#include "kit/db/dump.h"
#include "kit/runtime/runtime.h"
#include "tests/support/paths.h"

#include <QProcess>

OdDbHostAppServices& services() {
    static OdStaticRxObject<OdDbHostAppServices> instance;
    // Runs at each call, not just the first, because only the object above is static.
    odInitialize();
    return instance;
}

OdDbDatabasePtr readBytes(const QByteArray& bytes) {
    const OdDbDatabasePtr drawing = services().createDatabase(false);
    drawing->readFile(odMemoryStream(bytes).get());
    return drawing;
}

OdDbDatabasePtr recoverBytes(const QByteArray& bytes) {
    const OdDbDatabasePtr drawing = services().createDatabase(false);
    OdDbAuditInfo audit;
    drawing->readFile(odMemoryStream(bytes).get(), &audit);
    return drawing;
}

QByteArray written(const OdDbDatabase& drawing, OdDb::DwgVersion version, OdDb::SaveType type, OdDbNotices* notices) {
    const OdStreamBufPtr stream = odMemoryStream();
    const OdDbNotices told = drawing.writeCopy(stream.get(), {type, version});
    if (notices)
        *notices = told;
    // The size is passed along because binary formats hold zero bytes, at which a plain C string
    // would end. The bytes are copied, so they outlive the stream.
    return {reinterpret_cast<const char*>(stream->contents().data()), int(stream->contents().size())};
}

QByteArray groups(const QByteArray& withBars) {
    // No value can hold a bar itself. "1||" gives the code 1 and an empty line as its value.
    return QByteArray(withBars).replace('|', '\n');
}

QByteArray section(const QByteArray& name, const QByteArray& withBars) {
    return groups("0|SECTION|2|" + name + '|' + withBars + "0|ENDSEC|");
}

QByteArray fileOf(const QByteArray& entities, const QByteArray& variables) {
    return (variables.isEmpty() ? "" : section("HEADER", variables)) + section("ENTITIES", entities) + groups("0|EOF|");
}

size_t countOf(const OdDbNotices& notices, OdDbNotices::Type type, const QString& textStart) {
    size_t count = 0;
    for (const OdDbNotices::Notice& notice : notices.all())
        if (notice.type == type && notice.text.startsWith(textStart))
            count += notice.count;
    return count;
}

testing::AssertionResult haveSameDump(const OdDbDatabase& a, const OdDbDatabase& b) {
    // A copy states the extents of model space where its original doesn't.
    const auto linesOf = [](const OdDbDatabase& drawing) {
        QByteArrayList lines = dumpDrawing(drawing).split('\n');
        const auto isExtent = [](const QByteArray& line) { return line.startsWith("  model.ext"); };
        lines.erase(std::remove_if(lines.begin(), lines.end(), isExtent), lines.end());
        return lines;
    };
    const QByteArrayList first = linesOf(a), second = linesOf(b);
    QByteArray object;
    for (int i = 0; i < std::max(first.size(), second.size()); ++i) {
        // value() gives an empty array past the end of the shorter list, so a dump that stops
        // early differs at the first line with text that it lacks.
        if (first.value(i) != second.value(i))
            return testing::AssertionFailure() << "after " << object.constData() << ":\n"
                                               << first.value(i).constData() << "\n"
                                               << second.value(i).constData();
        // Lines without indentation head an object; the last one seen tells the reader of a
        // failure where the difference lies.
        if (!first[i].startsWith(' '))
            object = first[i];
    }
    return testing::AssertionSuccess();
}

QByteArrayList runPython(const QString& script, const QStringList& arguments) {
    QProcess python;
    python.start("/usr/bin/python3", QStringList(sourcePath("tests/dxf/" + script)) + arguments);
    EXPECT_TRUE(python.waitForFinished(-1) && python.exitCode() == 0) << python.readAllStandardError().constData();
    // Without trimmed() the final line break would add an empty last line. A script that prints
    // nothing still gives one empty element.
    return python.readAllStandardOutput().trimmed().split('\n');
}
