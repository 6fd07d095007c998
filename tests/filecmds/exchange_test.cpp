/*
 * Exports the shown view to picture files and imports pictures into a drawing, through the same
 * commands that a user types. The export test judges the written files by their pixels or first
 * bytes, the import test looks at the image objects in the database. Expected dialogs and boxes
 * are announced before the command that raises them.
 */
#include "kit/db/records/objects.h"
#include "kit/db/records/shapes.h"
#include "kit/db/records/symbols.h"
#include "tests/core_support/file_command_test.h"

#include <QImage>

using Exchange = FileCommandTest;

namespace {

// A pixel counts as dark when its grey value is below 128, the middle of the range from 0 to 255.
size_t countDark(const QImage& image) {
    size_t count = 0;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            count += qGray(image.pixel(x, y)) < 128;
    return count;
}

OdDbObjectIdArray imagesIn(const OdDbDatabase& drawing) {
    return drawing.findObjects([](const ObjectData& record) { return record.kind == OdDbKind::RasterImage; });
}

} // namespace

TEST_F(Exchange, TheViewIsExportedInTheFormatOfTheFilterOrTheSuffix) {
    open(makeDrawing("plan.dwg"));
    expectFileDialog(home.path("shown.png"), "PNG (*.png)");
    run({"export"});
    const QImage shown(home.path("shown.png"));
    ASSERT_FALSE(shown.isNull());
    // The corner shows the white background. The dark pixels below prove that the drawing itself
    // was painted, not just an empty page.
    EXPECT_EQ(shown.pixelColor(0, 0), QColor(Qt::white));
    EXPECT_GT(countDark(shown), 10u);

    run({"export", home.path("typed.jpeg")});
    // JPEG data begins with these two bytes, so the content is checked and not merely the suffix.
    EXPECT_TRUE(home.read("typed.jpeg").startsWith("\xFF\xD8"));
    // A name without a suffix gets .jpg, while an unknown suffix is refused with a message.
    run({"export", home.path("bare")});
    EXPECT_TRUE(home.read("bare.jpg").startsWith("\xFF\xD8"));
    run({"export", home.path("plan.xyz")});
    EXPECT_TRUE(transcript().contains("Unknow filter"));
    expectBox("absent/plan.png\"失败");
    run({"export", home.path("absent/plan.png")});
}

TEST_F(Exchange, AnImageIsPlacedAtTheOriginAsOneStep) {
    OdDbDatabase* drawing = open(makeDrawing("plan.dwg"));
    QImage picture(30, 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    ASSERT_TRUE(picture.save(home.path("site plan.png")));
    run({"import", home.path("site plan.png")});
    ASSERT_EQ(imagesIn(*drawing).size(), 1u);
    const auto& image = *imagesIn(*drawing).front().data<RasterImageData>();
    EXPECT_EQ(image.origin, OdGePoint3d());
    // One pixel becomes one drawing unit: 30 x 20 pixels give a size of 30 x 20.
    EXPECT_EQ(image.size, OdGeVector2d(30, 20));
    EXPECT_EQ(image.definition.data<ImageDefinitionData>()->path, home.path("site plan.png"));
    // A single undo must take the whole import back, whatever number of objects it added.
    run({"_u"});
    EXPECT_TRUE(imagesIn(*drawing).empty());

    // The suffix is right but the content is no picture, so the failure comes from reading it.
    // Neither this nor the absent file may leave an image behind.
    home.write("bad.png", "no picture");
    run({"import", home.path("bad.png")});
    EXPECT_TRUE(transcript().contains("无法导入文件"));
    run({"import", home.path("absent.png")});
    EXPECT_TRUE(transcript().contains("was not found"));
    EXPECT_TRUE(imagesIn(*drawing).empty());
}
