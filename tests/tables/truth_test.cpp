#include "core/drawing/drawing_helpers.h"
#include "core/selection/entity_picker.h"
#include "core/selection/view_cursor.h"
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

/// Drawings of tables with all ways to draw them, and the cells that a person reads in them. The drawings are in
/// millimetres; the parameter is another unit.
class TableTruth : public testing::TestWithParam<double> {
protected:
    void SetUp() override {
        const QString maker = sharedPath("tools/drawings/make_tables.py");
        if (!QFile::exists(maker))
            GTEST_SKIP() << "there is no " << maker.toStdString();
        ASSERT_EQ(QProcess::execute("/usr/bin/python3", {maker, "--out", folder.path()}), 0);
        QFile file(folder.filePath("tables.json"));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        truth = QJsonDocument::fromJson(file.readAll());
    }

    OdDbDatabasePtr read(const QString& drawing, const OdGeMatrix3d& change) {
        const OdDbDatabasePtr database = host.database->appServices()->readFile(folder.filePath(drawing));
        for (const OdDbObjectId id : database->getModelSpaceId().data<BlockRecordData>()->entities)
            id.open<OdDbEntity>()->transformBy(change);
        return database;
    }

    const double unit = 1 / GetParam();
    Sketch host; // brings the kit up
    QTemporaryDir folder;
    QJsonDocument truth;
};

TEST_P(TableTruth, TablesGiveWhatAPersonReads) {
    for (const QJsonValue plain : truth["plain"].toArray()) {
        SCOPED_TRACE(plain["case"].toString().toStdString());
        const OdDbDatabasePtr database = read(plain["drawing"].toString(), OdGeMatrix3d::scaling(unit));
        OdGsPictureOptions options;
        const auto at = [&](int i) { return plain["window"][i].toDouble() * unit; };
        options.window = {{at(0), at(1)}, {at(2), at(3)}};
        const OdGsLayoutHelperPtr device = odgsSetUpPicture(*database, options);
        const auto pixelAt = [&](int x, int y) { return devicePointOf(*device->viewAt(0), {at(x), at(y), 0}); };
        const WfTablePick pick{pickEntitiesInBox(*device, pixelAt(0, 1), pixelAt(2, 3)),
                               {{{at(0), at(1), 0}, {at(2), at(1), 0}, {at(2), at(3), 0}, {at(0), at(3), 0}}}};
        const std::optional<WfTableData> table = extractTable(pick, *database);
        EXPECT_EQ(table ? cellsOf(table->cells) : QStringList(), cellsOf(plain["table"]));
    }
}

TEST_P(TableTruth, SheetsGiveWhatAPersonReads) {
    for (const QJsonValue drawing : truth["sheets"].toArray()) {
        const OdDbDatabasePtr database = read(drawing["drawing"].toString(), OdGeMatrix3d::scaling(unit));
        const QList<WfPickRecord> records = collectModelSpaceEntities(*database);
        WfTableIdentifyOptions options = vardellOrmTableOptions();
        options.frameMarkerWidth *= unit;
        const std::vector<WfTableFrame> frames =
            extractTableFrames({records.begin(), records.end()}, *database, options);
        const QJsonArray expected = drawing["frames"].toArray();
        ASSERT_EQ(int(frames.size()), expected.size());
        for (int i = 0; i < expected.size(); ++i) {
            const QJsonValue sheet = expected[i];
            SCOPED_TRACE(sheet["case"].toString().toStdString());
            EXPECT_EQ(frames[i].cornerTable.name, sheet["name"].toString());
            EXPECT_EQ(cellsOf(frames[i].cornerTable.cells), cellsOf(sheet["title_block"]));
            EXPECT_NEAR(widthOf(frames[i].frameRect), sheet["rect"][2].toDouble() * unit, 0.01 * unit);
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

INSTANTIATE_TEST_SUITE_P(Units, TableTruth, testing::Values(1, 25.4, 1000));

} // namespace
