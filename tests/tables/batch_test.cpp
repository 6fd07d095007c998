#include "kit/base/stream.h"
#include "kit/db/database.h"
#include "tests/core_support/program_process.h"
#include "tests/core_support/temporary_home.h"
#include "tests/support/sketch.h"
#include "tests/support/workbook.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonObject>

#include <gtest/gtest.h>

namespace {

TEST(TableBatch, ASheetGoesIntoAWorkbookAndFailuresChangeNothing) {
    const TemporaryHome home;
    const QString framed = home.path("框 \"1\".dxf"), bare = home.path("bare.dxf"), workbook = home.path("表 '1'.xlsx");
    Sketch sketch;
    for (const double y : {100.0, 110.0, 120.0})
        sketch.add(line({100, y}, {160, y}));
    for (const double x : {100.0, 130.0, 160.0})
        sketch.add(line({x, 100}, {x, 120}));
    sketch.add(text("a", {105, 103}, 3));
    sketch.database->writeCopy(odCreateFile(bare), {OdDb::kDxf});
    PolylineData marker = polyline(rectangle(0, 0, 420, 297), {}, true);
    marker.constantWidth = 8.888;
    sketch.add(marker, OdCmEntityColor::kACIMagenta);
    sketch.database->writeCopy(odCreateFile(framed), {OdDb::kDxf});

    odReplaceFile(workbook, "old");
    const QByteArray drawing = home.read("框 \"1\".dxf");
    EXPECT_EQ(ProgramProcess({"/excel=" + workbook, bare}).waitForExitCode(), 1);
    EXPECT_EQ(ProgramProcess({"/excel=" + home.path("missing/a.xlsx"), framed}).waitForExitCode(), 1);
    EXPECT_EQ(ProgramProcess({"/excel=" + framed, framed}).waitForExitCode(), 1);
    EXPECT_EQ(home.read("表 '1'.xlsx"), "old");
    EXPECT_EQ(home.read("框 \"1\".dxf"), drawing);

    const QString cut = home.write("cut.dxf", drawing.chopped(40));
    for (const auto& [source, exitCode] : {std::pair(framed, 0), {cut, 1}}) {
        EXPECT_EQ(ProgramProcess({"/excel=" + workbook, source}).waitForExitCode(), exitCode);
        const QJsonObject sheet = readWorkbook(workbook);
        EXPECT_EQ(sheet["sheets"], QJsonArray{"Sheet1"});
        EXPECT_EQ(sheet["cells"]["A2"]["value"], "a");
        QFile::remove(workbook);
    }
}

} // namespace
