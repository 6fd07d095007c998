/*
 * Supports the tests of the drawing comparison. The constructor prepares two drawings that differ
 * in a known way, and compare() runs the command on two paths and returns the window that opens.
 * The other helpers read that window back, as colours at the centres of the squares or as rows of
 * its lists, and press its buttons. Since windows appear and vanish through the event loop,
 * opening and counting them involves waiting.
 */
#include "tests/compare/compare_window_test.h"

#include "core/mainwindow/main_window.h"
#include "tests/core_support/hand.h"
#include "tests/support/sketch.h"

#include <QComboBox>
#include <QPushButton>
#include <QTabWidget>

CompareWindowTest::CompareWindowTest() {
    // In this order, so that equal squares have equal handles.
    firstPath = makeDrawing("first.dwg", 0, [](OdDbDatabase& drawing) {
        for (const OdGePoint2d middle : {kept, before, deleted})
            addSquare(drawing, middle);
    });
    secondPath = makeDrawing("second.dwg", 0, [](OdDbDatabase& drawing) {
        for (const OdGePoint2d middle : {kept, after, deleted, added})
            addSquare(drawing, middle);
        // The third square is drawn and then erased instead of being left out, so that the added
        // one does not take its handle. The second square has the same handle in both drawings but
        // another place, which makes it a changed object.
        const OdDbObjectIdArray squares = drawing.getModelSpaceId().data<BlockRecordData>()->entities;
        EXPECT_EQ(squares[2].openObject()->erase(), eOk);
    });
}

void CompareWindowTest::addSquare(OdDbDatabase& drawing, OdGePoint2d middle, OdDbObjectId layer) {
    // A filled square of 10 by 10 around the point, so the pixel at its middle shows its colour.
    HatchData square = solidHatch({rectangle(middle.x - 5, middle.y - 5, 10, 10)});
    square.layer = layer;
    drawing.appendEntity(drawing.getModelSpaceId(), std::move(square));
}

WfDiffViewDialog* CompareWindowTest::compare(const QString& first, const QString& second, const QString& message) {
    // The answers are registered before the command runs, and the texts are captured by value
    // because the callback runs later.
    expectDialog([=](QDialog& dialog) {
        dialog.findChild<QComboBox*>("lineEditDrawing1")->setEditText(first);
        dialog.findChild<QComboBox*>("lineEditDrawing2")->setEditText(second);
        FileCommandTest::click(dialog, "开始对比");
    });
    if (!message.isEmpty())
        expectBox(message);
    // Windows from earlier comparisons may still be open, so the new one is recognised by not
    // being in this list. Without a new window the result is null.
    const QList<WfDiffViewDialog*> already = windows();
    run({"start_diff_view"});
    for (WfDiffViewDialog* window : windows()) {
        if (already.contains(window))
            continue;
        // The window shows first, and then the drawings in it.
        EXPECT_TRUE(waitFor([&] { return viewOf(*window).renderWidget()->isVisible(); }));
        return window;
    }
    return nullptr;
}

QList<WfDiffViewDialog*> CompareWindowTest::windows() const {
    return mainWindow().findChildren<WfDiffViewDialog*>();
}

// Waits for the count to be reached, because closing and opening windows may need the event loop
// to run.
bool CompareWindowTest::hasWindows(int count) const {
    return waitFor([&] { return windows().size() == count; });
}

WfDiffViewWidget& CompareWindowTest::widgetOf(const WfDiffViewDialog& window) {
    return *window.findChild<WfDiffViewWidget*>();
}

// The view is reached from its drawing area, the child with a known name, by going up to the
// parent.
IqView& CompareWindowTest::viewOf(const WfDiffViewDialog& window) {
    return *dynamic_cast<IqView*>(window.findChild<QWidget*>("RenderArea")->parentWidget());
}

QStringList CompareWindowTest::colorsIn(const WfDiffViewDialog& window) {
    IqView& view = viewOf(window);
    const QImage picture = view.renderPixmap(0, 0).toImage();
    QStringList colors;
    // The colours come in this order, and a point outside the picture gives an empty text, so
    // positions in the list stay fixed.
    for (const OdGePoint2d point : {kept, before, after, deleted, added}) {
        const OdGePoint3d pixel = view.getActiveGsView()->worldToDeviceMatrix() * OdGePoint3d(point);
        const QPoint position(int(pixel.x), int(pixel.y));
        colors.append(picture.valid(position) ? picture.pixelColor(position).name() : QString());
    }
    return colors;
}

QStringList CompareWindowTest::rowsOf(const QAbstractItemModel& model) {
    QStringList rows;
    for (int row = 0; row < model.rowCount(); ++row) {
        QStringList cells;
        for (int column = 0; column < model.columnCount(); ++column)
            cells.append(model.index(row, column).data().toString());
        // One text for a row, its cells separated by blanks, which lets tests compare a whole list
        // at once.
        rows.append(cells.join(' '));
    }
    return rows;
}

WfDiffViewTreeView& CompareWindowTest::listOf(const WfDiffViewDialog& window, int tab) {
    // The cast is not checked, so tab must be the index of a page that holds such a tree.
    return *static_cast<WfDiffViewTreeView*>(window.findChild<QTabWidget*>()->widget(tab));
}

void CompareWindowTest::click(const WfDiffViewDialog& window, const QString& buttonText) {
    // Takes the first button with exactly this text and returns right after the click, so no other
    // button is touched once the click may have closed the window. If none matches, the test fails
    // but goes on.
    for (QPushButton* button : window.findChildren<QPushButton*>()) {
        if (button->text() == buttonText)
            return Hand::click(*button);
    }
    ADD_FAILURE() << "no button " << qPrintable(buttonText);
}
