#include "kit/db/audit.h"
#include "tests/support/paths.h"
#include "tests/support/sketch.h"

#include <QProcess>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

bool isBlank(const QImage& image) {
    QImage blank(image.size(), image.format());
    blank.fill(image.pixel(0, 0));
    return image == blank;
}

TEST(Samples, EveryLayoutWithExtentsShowsSomething) {
    OdDbHostAppServices& services = *Sketch().database->appServices();
    for (const QString& file : sampleFiles({"*.dxf", "*.dwg"})) {
        OdDbAuditInfo audit;
        const OdDbDatabasePtr database = services.readFile(file, &audit);
        for (const OdDbObjectId layout : database->layouts()) {
            const OdGsLayoutHelperPtr device = odgsSetUpPicture(*database, {{160, 100}, layout, {}, 0x123456});
            device->update();
            EXPECT_FALSE(device->viewAt(0)->viewExtents() && isBlank(device->frame())) << file.toStdString();
        }
    }
}

/// A line on layer "walls" from (-10, 0) to (10, 0), and a red circle of radius 5 around (0, 5.1).
const char* const kDrawing = "0\nSECTION\n2\nENTITIES\n"
                             "0\nLINE\n5\nA1\n8\nwalls\n10\n-10\n20\n0\n11\n10\n21\n0\n"
                             "0\nCIRCLE\n5\nA2\n8\n0\n62\n1\n10\n0\n20\n5.1\n40\n5\n"
                             "0\nENDSEC\n0\nEOF\n";

class Tool : public testing::Test {
protected:
    Tool() { odReplaceFile(m_folder.filePath("in.dxf"), kDrawing); }

    /// What it prints, or "failed".
    std::string run(const QString& words) {
        QProcess tool;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove("DISPLAY");
        tool.setProcessEnvironment(environment);
        tool.setWorkingDirectory(m_folder.path());
        tool.start(buildPath("bin/drawing"), words.split(' '));
        tool.waitForFinished(-1);
        return tool.exitStatus() != QProcess::NormalExit ? "crashed"
               : tool.exitCode()                         ? "failed"
                                                         : tool.readAll().toStdString();
    }

    QTemporaryDir m_folder;
};

TEST_F(Tool, TakesAPictureWithoutADisplay) {
    for (const QString renderer : {"", " --opengl"}) {
        ASSERT_EQ(run("picture in.dxf out.png --size 200x100 --window -10,-4.95,10,5.05 --background 000040 --gray" +
                      renderer),
                  "");
        const QImage image(m_folder.filePath("out.png"));
        ASSERT_EQ(image.size(), QSize(200, 100));
        EXPECT_EQ(image.pixel(10, 50), 0xFF808080);
        EXPECT_EQ(image.pixel(10, 52), 0xFF000040);
    }
    for (const char* wrong : {"--size 0x5", "--size big", "--window 1,2,3", "--background red", "--layout none"})
        EXPECT_EQ(run(QString("picture in.dxf out.png ") + wrong), "failed") << wrong;
}

TEST_F(Tool, ListsTheNearestFirst) {
    EXPECT_EQ(run("pick in.dxf 0,0.02"), "LINE A1 layer \"walls\"\nCIRCLE A2 layer \"0\"\n");
    EXPECT_EQ(run("pick in.dxf 0,0.08"), "CIRCLE A2 layer \"0\"\nLINE A1 layer \"walls\"\n");
    EXPECT_EQ(run("pick in.dxf -0.01,0.1 --aperture 2"), "CIRCLE A2 layer \"0\"\n");
    EXPECT_EQ(run("pick in.dxf 0,5"), "");
}

} // namespace
