#include "core/drawing/drawing_helpers.h"
#include "core/tables/extraction.h"
#include "tests/support/paths.h"
#include "tests/support/sketch.h"
#include "tests/tables/plain_data.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

/// "row,column,rows,columns:text" of each cell, sorted.
QStringList cellsOf(const WfTableCells& table) {
    QStringList cells;
    for (const WfTableCell& cell : table)
        cells << QString("%1,%2,%3,%4:").arg(cell.row).arg(cell.column).arg(cell.rowSpan).arg(cell.columnSpan) +
                     cell.text();
    cells.sort();
    return cells;
}

QStringList cellsOf(const QJsonValue& table) {
    QStringList cells;
    for (const QJsonValue cell : table["cells"].toArray()) {
        QStringList place;
        for (int i = 0; i < 4; ++i)
            place << QString::number(cell[i].toInt());
        cells << place.join(',') + ':' + cell[4].toString();
    }
    cells.sort();
    return cells;
}

/// Drawings of tables with all ways to draw them, and the cells that a person reads in them.
TEST(TableTruth, SheetsGiveWhatAPersonReads) {
    const QString maker = sharedPath("tools/drawings/make_tables.py");
    if (!QFile::exists(maker))
        GTEST_SKIP() << "there is no " << maker.toStdString();
    const QTemporaryDir folder;
    ASSERT_EQ(QProcess::execute("/usr/bin/python3", {maker, "--out", folder.path()}), 0);
    QFile file(folder.filePath("tables.json"));
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QJsonDocument truth = QJsonDocument::fromJson(file.readAll());

    Sketch host; // brings the kit up
    for (const QJsonValue drawing : truth["sheets"].toArray()) {
        const OdDbDatabasePtr database =
            host.database->appServices()->readFile(folder.filePath(drawing["drawing"].toString()));
        const QList<WfPickRecord> records = collectModelSpaceEntities(*database);
        const std::vector<WfTableFrame> frames =
            extractTableFrames({records.begin(), records.end()}, *database, vardellOrmTableOptions());
        const QJsonArray expected = drawing["frames"].toArray();
        ASSERT_EQ(int(frames.size()), expected.size());
        for (int i = 0; i < expected.size(); ++i) {
            const QJsonValue sheet = expected[i];
            SCOPED_TRACE(sheet["case"].toString().toStdString());
            EXPECT_EQ(frames[i].cornerTable.name, sheet["name"].toString());
            EXPECT_EQ(cellsOf(frames[i].cornerTable.cells), cellsOf(sheet["title_block"]));
            EXPECT_NEAR(widthOf(frames[i].frameRect), sheet["rect"][2].toDouble(), 0.01);
            QStringList notes;
            for (const WfTableText& note : frames[i].notes)
                notes << note.text;
            EXPECT_EQ(notes, sheet["notes"].toVariant().toStringList());
            const QJsonArray tables = sheet["tables"].toArray();
            ASSERT_EQ(int(frames[i].tables.size()), tables.size());
            for (int j = 0; j < tables.size(); ++j)
                EXPECT_EQ(cellsOf(frames[i].tables[j].cells), cellsOf(tables[j]));
        }
    }
}

} // namespace
