// The program "drawing".

#include "tests/dxf/dxf_fixture.h"
#include "tests/support/paths.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QProcess>
#include <QTemporaryDir>

namespace {

class DrawingTool : public testing::Test {
protected:
    struct Outcome {
        int code;
        QByteArray out, errors;
    };

    Outcome run(const QStringList& arguments) {
        QProcess process;
        process.setWorkingDirectory(m_folder.path());
        process.start(buildPath("bin/drawing"), arguments);
        EXPECT_TRUE(process.waitForFinished(-1) && process.exitStatus() == QProcess::NormalExit);
        return {process.exitCode(), process.readAllStandardOutput(), process.readAllStandardError()};
    }
    QJsonValue info(const QString& file) { return QJsonDocument::fromJson(run({"info", file}).out).object(); }
    void put(const QString& name, const QByteArray& bytes) { odReplaceFile(m_folder.filePath(name), bytes); }

    QTemporaryDir m_folder;
    const QByteArray m_plan =
        section("BLOCKS", "0|BLOCK|2|door|0|ARC|40|1|0|ENDBLK|") +
        fileOf("0|LINE|8|walls|10|-1|20|2|11|3|21|4|0|LINE|10|0|20|3|11|0|21|3|0|CIRCLE|67|1|40|1|");
};

} // namespace

TEST_F(DrawingTool, InfoTellsWhatAFileHolds) {
    const QString name = "a\" b|平.dxf";
    put(name, m_plan);
    const QJsonValue found = info(name);
    EXPECT_EQ(found["format"], "DXF");
    EXPECT_EQ(
        found["entities"],
        QJsonDocument::fromJson(R"({"model": {"LINE": 2}, "layouts": {"CIRCLE": 1}, "blocks": {"ARC": 1}})").object());
    EXPECT_TRUE(found["layers"].toArray().contains("walls"));
    EXPECT_EQ(found["layouts"][0], "Model");
    EXPECT_EQ(found["extents"]["min"], QJsonValue(QJsonArray{-1, 2, 0}));
    EXPECT_EQ(found["notices"]["repaired"]["undefined layer"], 1);
}

TEST_F(DrawingTool, PutsNoPictureInThePlaceOfADrawing) {
    put("plan.dxf", m_plan);
    const Outcome outcome = run({"picture", "plan.dxf", "plan.dxf"});
    EXPECT_EQ(outcome.code, 1);
    EXPECT_TRUE(outcome.errors.contains("plan.dxf"));
    EXPECT_EQ(info("plan.dxf")["format"], "DXF");
}

TEST_F(DrawingTool, ConvertsToFormsWithOneDump) {
    put("plan.dxf", m_plan);
    EXPECT_EQ(run({"convert", "plan.dxf", "text.dxf", "--version", "2018"}).code, 0);
    EXPECT_EQ(run({"convert", "text.dxf", "binary.dxf", "--binary"}).code, 0);
    EXPECT_EQ(run({"convert", "text.dxf", "twin.dwg"}).code, 0);
    EXPECT_EQ(info("binary.dxf")["format"], "binary DXF");
    EXPECT_EQ(info("twin.dwg")["version"], "AC1032");
    const std::string dump = run({"dump", "text.dxf"}).out.toStdString();
    EXPECT_NE(dump.find("\"walls\""), dump.npos);
    EXPECT_EQ(run({"dump", "binary.dxf"}).out.toStdString(), dump);
    EXPECT_EQ(run({"dump", "twin.dwg"}).out.toStdString(), dump);
}

TEST_F(DrawingTool, MakesNewDrawingsThatPassTheAudit) {
    for (const bool imperial : {false, true}) {
        EXPECT_EQ(run(QStringList{"new", "new.dxf"} + (imperial ? QStringList("--imperial") : QStringList())).code, 0);
        EXPECT_EQ(run({"audit", "new.dxf"}).code, 0);
        EXPECT_EQ(services().readFile(m_folder.filePath("new.dxf"))->header().vars.measurement, !imperial);
    }
}

TEST_F(DrawingTool, GivesWhatIsLeftOfADamagedFile) {
    put("cut.dxf", m_plan.left(m_plan.indexOf("67")));
    EXPECT_EQ(info("cut.dxf")["entities"]["model"]["LINE"], 2);
    EXPECT_TRUE(run({"info", "cut.dxf"}).errors.contains("cut off"));
    EXPECT_EQ(run({"audit", "cut.dxf"}).code, 1);
}

TEST_F(DrawingTool, FailsWithOneLineAndWritesNothing) {
    put("plan.dxf", m_plan);
    put("letter.dxf", "Dear Sir");
    for (const char* words :
         {"info missing.dxf", "dump letter.dxf", "info", "paint plan.dxf", "convert plan.dxf out.dxf --version 1999",
          "convert plan.dxf out.dxf --fast", "convert plan.dxf out.pdf", "new nowhere/out.dxf"}) {
        const Outcome outcome = run(QString(words).split(' '));
        EXPECT_EQ(outcome.code, 1) << words;
        EXPECT_EQ(outcome.errors.count('\n'), 1) << words;
        EXPECT_TRUE(outcome.out.isEmpty()) << words;
    }
    EXPECT_FALSE(QFile::exists(m_folder.filePath("out.dxf")));
}
