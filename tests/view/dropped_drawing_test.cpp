#include "core/mainwindow/main_window.h"
#include "tests/core_support/view_test.h"

#include <QApplication>
#include <QClipboard>
#include <QDropEvent>
#include <QMimeData>
#include <cstring>

namespace {

class DroppedDrawings : public ShownViewTest {
protected:
    /// What a program that hands over pieces of drawings puts on the clipboard or into a drag.
    static std::unique_ptr<QMimeData> data(const QString& file, const OdGePoint3d& point, bool wide, int cut = 0) {
        QByteArray record(wide ? 1120 : 592, '\0');
        if (wide)
            std::memcpy(record.data(), file.utf16(), size_t(file.size()) * 2);
        else
            std::memcpy(record.data(), file.toUtf8(), size_t(file.toUtf8().size()));
        std::memcpy(record.data() + (wide ? 1056 : 528), &point, 3 * sizeof(double));
        auto mime = std::make_unique<QMimeData>();
        mime->setData(QString("application/x-qt-windows-mime;value=\"AutoCAD.%1\"").arg(wide ? "r18" : "r15"),
                      record.left(record.size() - cut));
        return mime;
    }

    /// A line from (10, 10) to (30, 10) in a file of its own.
    const QString piece = home.write("piece.dxf", "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\n0\n10\n10\n20\n10\n11\n30\n21\n"
                                                  "10\n0\nENDSEC\n0\nEOF\n");
    const OdDbObjectIdArray& entities = plan.database->getModelSpaceId().data<BlockRecordData>()->entities;
    const size_t before = entities.size();
};

TEST_F(DroppedDrawings, AreInsertedFromTheClipboardAtTheGivenPoint) {
    for (const bool wide : {false, true}) {
        QApplication::clipboard()->setMimeData(data(piece, {10, 10, 0}, wide).release());
        run(wide ? "dropgeom 50,60" : "dropgeom 70,80,5");
        ASSERT_EQ(entities.size(), before + 1 + size_t(wide));
        EXPECT_TRUE(
            isNear(entities.back().data<LineData>()->start, wide ? OdGePoint3d(50, 60, 0) : OdGePoint3d(70, 80, 5)));
    }
}

TEST_F(DroppedDrawings, AreRefusedWhenTheirRecordIsCutOrAbsurd) {
    const struct {
        QMimeData* mime; // The clipboard takes it.
        const char* message;
    } cases[] = {{data(piece, {}, true, 1).release(), "Clipboard is Empty."},
                 {data(piece, {std::nan(""), 0, 0}, true).release(), "Invalid input"},
                 {data(home.path("absent.dxf"), {}, true).release(), "absent.dxf"}};
    for (const auto& given : cases) {
        QApplication::clipboard()->setMimeData(given.mime);
        run("dropgeom 1,1");
        EXPECT_TRUE(tab().transcript().contains(given.message)) << given.message;
        EXPECT_EQ(entities.size(), before);
    }
}

TEST_F(DroppedDrawings, LandUnderTheMouseAndLeaveTheClipboardAloneUntilThen) {
    QApplication::clipboard()->setText("mine");
    const std::unique_ptr<QMimeData> mime = data(piece, {10, 10, 0}, true);
    const QPoint pixel(150, 120), inWindow = view().renderWidget()->mapTo(&mainWindow(), pixel);
    QDragEnterEvent enter(inWindow, Qt::CopyAction, mime.get(), Qt::LeftButton, {});
    QApplication::sendEvent(&mainWindow(), &enter);
    EXPECT_TRUE(enter.isAccepted());
    EXPECT_EQ(QApplication::clipboard()->text(), "mine");

    QDropEvent drop(inWindow, Qt::CopyAction, mime.get(), Qt::LeftButton, {});
    QApplication::sendEvent(&mainWindow(), &drop);
    EXPECT_TRUE(drop.isAccepted());
    ASSERT_EQ(entities.size(), before + 1);
    EXPECT_TRUE(isNear(entities.back().data<LineData>()->start, worldAt(pixel)));
}

} // namespace
