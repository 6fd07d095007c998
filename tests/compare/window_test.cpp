/*
 * Drives the comparison window the way a user does, through its buttons, keys, lists, panels and
 * commands, and reads the outcome from rendered pixels, list rows and open databases. Many tests
 * compare the fixture's two revisions, while others write small drawings of their own with
 * makeDrawing(). A dialog is announced with expectDialog() or expectBox() before the step that
 * raises it, because it is answered while that step runs. Several tests check that the
 * comparison's drawing stays apart from the one being edited, others that windows and databases go
 * away together.
 */
#include "core/compare/layer_panel.h"
#include "core/drawing/navigation.h"
#include "core/layers/layer_tree_model.h"
#include "core/mainwindow/main_window.h"
#include "core/measure/find/find_text_widget.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/accessors/object.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/texts.h"
#include "kit/ed/selection_set.h"
#include "tests/compare/compare_window_test.h"
#include "tests/core_support/hand.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListView>
#include <QRadioButton>
#include <QTabWidget>
#include <QTest>
#include <QTreeView>
#include <QWindow>

using CompareWindow = CompareWindowTest;

namespace {

// What the fixture's places show: grey for unchanged, yellow and cyan for a change before and
// after, red for deleted, green for added, and black where nothing is drawn.
constexpr char kBlackHex[] = "#000000", kGreyHex[] = "#808080", kYellowHex[] = "#ffff00", kCyanHex[] = "#00ffff",
               kRedHex[] = "#ff0000", kGreenHex[] = "#00ff00";

bool hasColor(IqView& view, const QColor& color) {
    const QImage picture = view.renderPixmap(0, 0).toImage();
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            if (picture.pixelColor(x, y) == color)
                return true;
        }
    }
    return false;
}

} // namespace

TEST_F(CompareWindow, ColoursEachDifferenceInEachMode) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    EXPECT_EQ(window->windowTitle(), QString("图纸对比[%1 VS %2]").arg(firstPath, secondPath));
    EXPECT_EQ(colorsIn(*window), QStringList({kGreyHex, kYellowHex, kCyanHex, kRedHex, kGreenHex}));

    // Indexed by the entry of the combo box. Mode 0 shows both drawings, 1 only what the first
    // holds, 2 only what the second holds, and 3 only the differences, so the unchanged square
    // turns black.
    const QStringList modes[] = {
        {kGreyHex, kYellowHex, kCyanHex, kRedHex, kGreenHex},
        {kGreyHex, kYellowHex, kBlackHex, kRedHex, kBlackHex},
        {kGreyHex, kBlackHex, kCyanHex, kBlackHex, kGreenHex},
        {kBlackHex, kYellowHex, kCyanHex, kRedHex, kGreenHex},
    };
    auto* choice = window->findChild<QComboBox*>();
    size_t built = 0;
    // Goes around the modes in both directions, so that each is entered from either neighbour. The
    // number of batches, taken at the first step, must then stay the same.
    for (const int mode : {1, 2, 3, 0, 3, 2, 1, 0}) {
        choice->setCurrentIndex(mode);
        EXPECT_EQ(colorsIn(*window), modes[mode]) << mode;
        const size_t nowBuilt = viewOf(*window).getGsModel(false)->batchesBuilt();
        EXPECT_TRUE(built == 0 || built == nowBuilt) << "a change of mode vectorizes again";
        built = nowBuilt;
    }
    // Settings may have every view make a new device.
    viewOf(*window).updateLayoutTabs();
    EXPECT_EQ(colorsIn(*window), modes[0]);
    // Counted afresh, because a new device may have built its batches again. From here on a new
    // colour must reach the picture through applyColors() without any more of them.
    built = viewOf(*window).getGsModel(false)->batchesBuilt();
    WfOptions::instance()->setValue("DiffColor_Delete", QColor(Qt::blue));
    widgetOf(*window).applyColors();
    EXPECT_EQ(colorsIn(*window)[3], "#0000ff");
    EXPECT_EQ(viewOf(*window).getGsModel(false)->batchesBuilt(), built);
}

TEST_F(CompareWindow, SmallTextsThatChangedDontLookAdded) {
    const auto makeText = [this](const QString& name, OdCmEntityColor color) {
        return makeDrawing(name, 0, [=](OdDbDatabase& drawing) {
            addSquare(drawing, kept);
            // A square 1000 units away stretches the drawing, which leaves a text 4 units high
            // only a few pixels.
            addSquare(drawing, {kept.x + 1000, kept.y});
            TextData text;
            text.text = QString(50, 'E');
            text.position = {100, 0};
            text.height = 4;
            text.color = color;
            drawing.appendEntity(drawing.getModelSpaceId(), std::move(text));
        });
    };
    const WfDiffViewDialog* window = compare(makeText("one.dwg", {255, 0, 0}), makeText("two.dwg", {0, 0, 255}));
    ASSERT_TRUE(window);
    ASSERT_EQ(listOf(*window).model()->rowCount(), 1);
    const QImage picture = viewOf(*window).renderPixmap(0, 0).toImage();
    int cyan = 0, green = 0;
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            const QColor pixel = picture.pixelColor(x, y);
            // Text edges blend into the background, so pixels are sorted by a margin of 40 instead
            // of by exact colour. Pure cyan {0, 255, 255} counts as cyan, since 255 isn't above
            // 255 + 40, and pure green {0, 255, 0} as green. Grey and yellow have as much red as
            // green and count as neither.
            const bool isGreenish = pixel.green() > pixel.red() + 40;
            green += isGreenish && pixel.green() > pixel.blue() + 40;
            cyan += isGreenish && pixel.green() <= pixel.blue() + 40;
        }
    }
    EXPECT_GT(cyan, 10 * green);
    EXPECT_GT(cyan, 50);
}

TEST_F(CompareWindow, ListsAndStepsThroughWhatChanged) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    WfDiffViewTreeView& list = listOf(*window);
    ASSERT_EQ(list.model()->rowCount(), 3);
    QStringList kinds;
    for (const QString& row : rowsOf(*list.model()))
        kinds.append(row.section(' ', 2));
    EXPECT_EQ(kinds, QStringList({"填充 修改", "填充 删除", "填充 新增"}));
    EXPECT_EQ(listOf(*window, 1).model()->rowCount(), 0);

    QList<int> chosen;
    QObject::connect(&list, &WfDiffViewTreeView::sig_focus_item,
                     [&](const WfDiffItem&) { chosen.append(list.currentIndex().row()); });
    EXPECT_EQ(list.currentIndex().row(), 0);
    const auto press = [&](Qt::Key key) {
        QKeyEvent event(QEvent::KeyPress, key, {});
        QApplication::sendEvent(&list, &event);
    };
    // Up at the first row does nothing. Of the three Downs two move, to rows 1 and 2, and the
    // third stops at the end. The button then goes back to row 1, the deleted square.
    press(Qt::Key_Up);
    EXPECT_EQ(chosen, QList<int>());
    for (int i = 0; i < 3; ++i)
        press(Qt::Key_Down);
    click(*window, "上一个");
    EXPECT_EQ(chosen, QList<int>({1, 2, 1}));
    // The view has gone to the square that was deleted.
    const OdGePoint3d target = viewOf(*window).getActiveGsView()->target();
    EXPECT_LT(target.convert2d().distanceTo(deleted), 1e-6);
}

TEST_F(CompareWindow, TheMarkedRowIsTheOneThatIsShown) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    WfDiffViewTreeView& list = listOf(*window);
    EXPECT_EQ(window->focusWidget(), &list);
    // Row and view must agree: the camera's target has to be the middle of the square that the
    // current row stands for.
    const auto expectShown = [&](int row, OdGePoint2d square, const char* why) {
        EXPECT_EQ(list.currentIndex().row(), row) << why;
        EXPECT_LT(viewOf(*window).getActiveGsView()->target().convert2d().distanceTo(square), 1e-6) << why;
    };
    const auto middleOf = [&](int row) { return list.visualRect(list.model()->index(row, 1)).center(); };
    enum { Modified, Deleted, Added };
    // Pressed on one row and let go on another, the row of the press counts.
    Hand::press(*list.viewport(), middleOf(Deleted));
    Hand::move(*list.viewport(), middleOf(Added));
    Hand::release(*list.viewport(), middleOf(Added));
    expectShown(Deleted, deleted, "a slip of the hand");
    QTest::keyClick(&list, Qt::Key_End);
    expectShown(Added, added, "End");

    const auto compareAgain = [&] {
        expectBox("重新对比完成");
        click(*window, "重新对比");
    };
    // The frame around the shown item is magenta or blue, colours that no square has here.
    const auto isFramed = [&] { return hasColor(viewOf(*window), Qt::magenta) || hasColor(viewOf(*window), Qt::blue); };
    compareAgain();
    expectShown(Added, added, "compared again");
    EXPECT_EQ(window->focusWidget(), &list) << "Up and Down go on there";
    EXPECT_TRUE(isFramed());
    // Up moves to the deleted square, whose entity is then erased from the loaded first drawing.
    // With unchanged files the new comparison works on that loaded copy, so the row disappears.
    // The first row becomes current, but nothing is framed.
    QTest::keyClick(&list, Qt::Key_Up);
    EXPECT_EQ(list.currentItem().first.openObject()->erase(), eOk);
    compareAgain();
    EXPECT_EQ(list.model()->rowCount(), 2);
    EXPECT_EQ(list.currentIndex().row(), 0);
    EXPECT_FALSE(isFramed());
}

TEST_F(CompareWindow, ComparesFilesAsTheyAreWhenOneWasReplaced) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    const WfDiffViewTreeView& list = listOf(*window);
    click(*window, "图层");
    const auto compareAgain = [&](const char* message) {
        expectBox(message);
        click(*window, "重新对比");
        return list.model()->rowCount();
    };
    // With the second file gone, the message names it and the three old rows stay.
    ASSERT_TRUE(QFile::remove(secondPath));
    EXPECT_EQ(compareAgain("second"), 3) << "the old result";
    ASSERT_TRUE(QFile::copy(firstPath, secondPath));
    // Moved away from the opening view, so that keeping the camera differs from showing the whole
    // drawing again.
    zoomView(viewOf(*window), 3, {100, 100});
    const OdGsCamera camera = viewOf(*window).getActiveGsView()->camera();
    EXPECT_EQ(compareAgain("重新对比完成"), 0);
    EXPECT_TRUE(viewOf(*window).getActiveGsView()->camera() == camera) << "the part that the user looks at";
    EXPECT_EQ(colorsIn(*window).filter(kRedHex), QStringList());
    EXPECT_TRUE(hasWindows(1));
}

TEST_F(CompareWindow, SaysThatItLeavesOutWhatIsNotSavedYet) {
    run({"open", secondPath});
    OdDbDatabase& open = *current();
    // Changes only the open drawing, not its file. The comparison reads the file, so it lists 3
    // differences until qsave, and 4 afterwards.
    addSquare(open, {0, 0});
    const WfDiffViewDialog* window = compare(firstPath, secondPath, "尚未保存的修改：\n" + secondPath);
    ASSERT_TRUE(window);
    EXPECT_EQ(listOf(*window).model()->rowCount(), 3);
    expectBox("尚未保存的修改：\n" + secondPath);
    click(*window, "重新对比");
    run({"qsave"});
    expectDialog([](QDialog& dialog) {
        EXPECT_FALSE(static_cast<QMessageBox&>(dialog).text().contains("尚未保存"));
        dialog.accept();
    });
    click(*window, "重新对比");
    EXPECT_EQ(listOf(*window).model()->rowCount(), 4);
}

TEST_F(CompareWindow, EscClosesItsPanels) {
    mainWindow().show(); // It has the console's shortcuts.
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    for (const char* opener : {"图层", "查看详情"}) {
        click(*window, opener);
        QWidget* panel = nullptr;
        for (auto* dialog : widgetOf(*window).findChildren<QDialog*>())
            panel = dialog->isVisible() ? dialog : panel;
        ASSERT_TRUE(panel) << opener;
        QApplication::setActiveWindow(panel);
        // Closing may delete the panel, so a guarded pointer is asked afterwards. Hidden and
        // deleted both count as closed.
        const QPointer<QWidget> guarded = panel;
        QTest::keyClick(panel->focusWidget() ? panel->focusWidget() : panel, Qt::Key_Escape);
        EXPECT_FALSE(guarded && guarded->isVisible()) << opener;
    }
    EXPECT_TRUE(window->isVisible());
}

TEST_F(CompareWindow, WarnsOfRowsThatTheModeHides) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    QList<WfDiffItem> rows;
    for (int row = 0; row < 3; ++row) {
        listOf(*window).setCurrentIndex(listOf(*window).model()->index(row, 0));
        rows.append(listOf(*window).currentItem());
    }
    enum { Modified, Deleted, Added };
    // Indexed by mode. A modified item has a part in each drawing, so it is incomplete in mode 1
    // as well as in mode 2; an added one is hidden only in mode 1, a deleted one only in mode 2.
    const QList<QList<int>> hiddenRows = {{}, {Modified, Added}, {Modified, Deleted}, {}};
    for (int mode = 0; mode < 4; ++mode) {
        widgetOf(*window).setViewMode(mode);
        for (int row = 0; row < 3; ++row) {
            int prompts = 0;
            if (hiddenRows[mode].contains(row))
                expectDialog([&](QDialog& dialog) {
                    ++prompts;
                    dialog.reject();
                });
            widgetOf(*window).showItem(rows[row]);
            EXPECT_EQ(prompts, hiddenRows[mode].contains(row)) << mode << ' ' << row;
        }
    }
    // Ticking the box turns ShowHiddenPrompt off, so the last call is made without announcing a
    // dialog.
    widgetOf(*window).setViewMode(1);
    expectDialog([](QDialog& dialog) {
        dialog.findChild<QCheckBox*>()->setChecked(true);
        dialog.accept();
    });
    widgetOf(*window).showItem(rows[Added]);
    EXPECT_FALSE(WfOptions::instance()->value("ShowHiddenPrompt").toBool());
    widgetOf(*window).showItem(rows[Added]);
}

TEST_F(CompareWindow, ZoomExtentsTakesInBothDrawings) {
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    for (int mode = 0; mode < 4; ++mode) {
        widgetOf(*window).setViewMode(mode);
        // Zoomed in first, so that the command has something to do. The cyan square reaches up to
        // 30, while the first drawing ends at 10, so extents of the first alone would miss it.
        viewOf(*window).getActiveGsView()->zoom(100);
        console().executeCommand("zoom e", true, viewOf(*window).getDatabase());
        const QStringList colors = colorsIn(*window);
        EXPECT_EQ(colors.contains(kCyanHex), mode != 1) << mode;
        EXPECT_EQ(colors.contains(kRedHex), mode != 2) << mode;
    }
}

TEST_F(CompareWindow, LeavesTheMainWindowToItsOwnDrawing) {
    OdDbDatabase* shown = open(firstPath);
    const WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    OdDbDatabase* compared = viewOf(*window).getDatabase();
    EXPECT_NE(compared, shown);
    EXPECT_EQ(console().currentDatabase(), shown);
    EXPECT_FALSE(quantityModelOf(compared));

    // A command of the comparison's view leaves it so, and one that measures or saves is refused.
    for (const char* command : {"regen", "show_hatch_fill", "find_text", "measure_line", "qsave"})
        console().executeCommand(command, true, compared);
    EXPECT_EQ(console().currentDatabase(), shown);
    EXPECT_FALSE(console().isCommandRunning(compared));

    delete window;
    EXPECT_EQ(console().currentDatabase(), shown);
    EXPECT_EQ(console().openDatabases(), QList<OdDbDatabase*>({shown}));
}

TEST_F(CompareWindow, FindsTheTextsOfBothDrawingsThatAreOnTheScreen) {
    const auto makeTexts = [this](const QString& name, const std::vector<std::pair<QString, double>>& texts) {
        return makeDrawing(name, 0, [&](OdDbDatabase& drawing) {
            for (const auto& [words, y] : texts) {
                TextData text;
                text.text = words;
                text.position = {0, y};
                text.height = 4;
                // The colour differs by drawing, so the two "Room 1" texts are not equal entities.
                // They have the same words at the same place and are expected once when both are
                // shown.
                text.color = OdCmEntityColor::fromIndex(name == "one.dwg" ? 1 : 5);
                drawing.appendEntity(drawing.getModelSpaceId(), std::move(text));
            }
        });
    };
    const WfDiffViewDialog* window = compare(makeTexts("one.dwg", {{"Room 1", 0}, {"Room 2", 10}}),
                                             makeTexts("two.dwg", {{"Room 1", 0}, {"Room 2b", 10}, {"Room 3", 20}}));
    ASSERT_TRUE(window);
    console().executeCommand("find_text", true, viewOf(*window).getDatabase());
    auto* panel = viewOf(*window).renderWidget()->findChild<WfFindTextWidget*>();
    ASSERT_TRUE(panel);
    auto* query = panel->findChild<QLineEdit*>();
    query->setText("room");
    const QStringList found[] = {
        {"Room 1", "Room 2", "Room 2b", "Room 3"}, {"Room 1", "Room 2"}, {"Room 1", "Room 2b", "Room 3"}};
    for (const int mode : {0, 1, 2}) {
        // The search runs again with Return after the mode has changed, and lists only texts of
        // the drawings that are shown.
        window->findChild<QComboBox*>()->setCurrentIndex(mode);
        QTest::keyClick(query, Qt::Key_Return);
        EXPECT_EQ(rowsOf(*panel->findChild<QListView*>()->model()), found[mode]) << mode;
    }
}

TEST_F(CompareWindow, HasTheKeysThatArePressedInIt) {
    OdDbDatabase* shown = open(firstPath);
    mainWindow().show();
    WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    const auto press = [](QWidget& pressedIn, Qt::Key key) {
        QApplication::setActiveWindow(&pressedIn);
        QTest::keyClick(&pressedIn, key, Qt::ControlModifier);
    };
    // Ctrl+A in the comparison must not select in the drawing behind it. The same keys in the main
    // window at the end show that the shortcut does work there.
    const auto isAllSelected = [&] { return !console().workingSelectionSet(shown)->isEmpty(); };
    press(*window, Qt::Key_A);
    press(*window, Qt::Key_F);
    EXPECT_TRUE(waitFor([&] { return viewOf(*window).renderWidget()->findChild<WfFindTextWidget*>(); }));
    EXPECT_FALSE(mainWindow().centralWidget()->findChild<WfFindTextWidget*>());
    EXPECT_FALSE(isAllSelected());
    press(mainWindow(), Qt::Key_A);
    EXPECT_TRUE(waitFor(isAllSelected));
}

TEST_F(CompareWindow, NeverGivesTheMainWindowItsDrawing) {
    OdDbDatabase* shown = open(firstPath);
    ASSERT_TRUE(compareRevisions());
    // Once with closeDatabase() and once with the command, the main window loses its only drawing.
    // The comparison's database is still open then, but must not become the current one.
    EXPECT_TRUE(console().closeDatabase(shown));
    EXPECT_FALSE(console().currentDatabase());
    open(secondPath);
    run({"close"});
    EXPECT_FALSE(console().currentDatabase());
    EXPECT_EQ(windows().size(), 1);
}

TEST_F(CompareWindow, FramesALevelLineWithoutCoveringIt) {
    const auto makeLine = [this](const char* name, int lines) {
        return makeDrawing(name, 0, [lines](OdDbDatabase& drawing) {
            addSquare(drawing, kept);
            LineData line;
            line.start = {0, 50, 0};
            line.end = {100, 50, 0};
            for (int i = 0; i < lines; ++i)
                drawing.appendEntity(drawing.getModelSpaceId(), LineData(line));
        });
    };
    const WfDiffViewDialog* window = compare(makeLine("one.dwg", 1), makeLine("two.dwg", 0));
    ASSERT_TRUE(window);
    widgetOf(*window).showItem(listOf(*window).currentItem());
    IqView& view = viewOf(*window);
    const QImage picture = view.renderPixmap(0, 0).toImage();
    const OdGePoint3d middle = view.getActiveGsView()->worldToDeviceMatrix() * OdGePoint3d(50, 50, 0);
    QStringList seen;
    // Walks down the pixel column through the middle of the line, {50, 50}, and notes each change
    // of colour. From the top come background, the magenta frame, background again and the red
    // line, so the frame keeps a gap.
    for (int y = 0; y <= int(middle.y) + 1; ++y) {
        const QString color = picture.pixelColor(int(middle.x), y).name();
        if (seen.isEmpty() || seen.last() != color)
            seen << color;
    }
    EXPECT_EQ(seen.mid(0, 4), QStringList({kBlackHex, "#ff00ff", kBlackHex, kRedHex}));
}

TEST_F(CompareWindow, ShowsASpatialDrawingUpright) {
    const auto makeIsometric = [this](const char* name) {
        return makeDrawing(name, 1, [](OdDbDatabase& drawing) {
            drawing.edit<ViewportRecordData>(drawing.activeViewportId())->camera.direction = {-1, -1, 1};
        });
    };
    const WfDiffViewDialog* window = compare(makeIsometric("one.dwg"), makeIsometric("two.dwg"));
    ASSERT_TRUE(window);
    // Looking along a diagonal, the drawing's Z axis shows as a line. Upright means that it has no
    // sideways part and points up on the screen.
    const OdGeVector3d up = viewOf(*window).getActiveGsView()->viewingMatrix() * OdGeVector3d::kZAxis;
    EXPECT_NEAR(up.x, 0, 1e-9);
    EXPECT_GT(up.y, 0);
}

TEST_F(CompareWindow, HasMessagesOverTheWindowThatTheUserIsIn) {
    WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    // Tried with either window active. The message is given no parent, so it has to find the
    // window in front itself.
    for (QWidget* front : {static_cast<QWidget*>(&mainWindow()), static_cast<QWidget*>(window)}) {
        QApplication::setActiveWindow(front);
        expectDialog([front](QDialog& message) {
            EXPECT_EQ(message.windowHandle()->transientParent(), front->windowHandle());
            message.accept();
        });
        showInformationMessage("done");
    }
}

TEST_F(CompareWindow, ClosesWithoutAQuestionWhoeverClosesIt) {
    for (const char* way : {"the window", "its view", "closeall", "the console"}) {
        // Two comparisons, of which one is closed, show that the other survives; only "closeall"
        // ends both.
        compareRevisions();
        const WfDiffViewDialog* window = compareRevisions();
        ASSERT_TRUE(window) << way;
        ASSERT_EQ(windows().size(), 2);
        OdDbDatabase* compared = viewOf(*window).getDatabase();
        // Layers and the like may have touched it.
        addLine(*compared);
        // Wrapped in QByteArray to compare the text; `==` on two char pointers would compare
        // addresses.
        if (way == QByteArray("the window"))
            windows().last()->close();
        else if (way == QByteArray("its view"))
            viewOf(*window).closeView();
        else if (way == QByteArray("closeall"))
            run({"closeall"});
        else
            console().closeDatabase(compared);
        EXPECT_TRUE(hasWindows(way == QByteArray("closeall") ? 0 : 1)) << way;
        // A window accounts for one open database in the console, so a database left behind would
        // show here.
        EXPECT_EQ(console().openDatabases().size(), windows().size()) << way;
        for (WfDiffViewDialog* left : windows())
            left->close();
        EXPECT_TRUE(hasWindows(0)) << way;
    }
}

TEST_F(CompareWindow, MayCloseWhileItAsks) {
    WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    expectDialog([](QDialog& options) {
        for (QRadioButton* choice : options.findChildren<QRadioButton*>())
            choice->setChecked(choice->text().contains("不进行对比"));
        options.accept();
    });
    widgetOf(*window).showOptions();
    QApplication::setActiveWindow(window);
    // The view is closed from within the dialog that recompare() is waiting for. When the call
    // returns, the window may be gone, so `window` must not be used any more.
    expectDialog([&](QDialog&) { viewOf(*window).closeView(); });
    widgetOf(*window).recompare();
    EXPECT_TRUE(windows().isEmpty());
}

TEST_F(CompareWindow, QuittingClosesComparisonsUnlessADrawingStays) {
    OdDbDatabase* drawing = open(firstPath);
    compareRevisions();
    mainWindow().show();
    addLine(*drawing);
    // Cancel keeps the main window, and with it the comparison. With No the drawing is given up,
    // the main window closes and the comparison has to go too.
    expectBox("你要保存", QMessageBox::Cancel);
    mainWindow().close();
    EXPECT_TRUE(waitFor([this] { return allDialogsCame(); }));
    EXPECT_TRUE(hasWindows(1));

    expectBox("你要保存", QMessageBox::No);
    mainWindow().close();
    EXPECT_TRUE(waitFor([this] { return !mainWindow().isVisible(); }));
    EXPECT_TRUE(windows().isEmpty());
}

TEST_F(CompareWindow, EndsWithTheProgram) {
    ASSERT_TRUE(compareRevisions());
    // The comparison is still open here, so the end of the program has to clear away both window
    // and database.
    restart();
    EXPECT_TRUE(windows().isEmpty());
    EXPECT_TRUE(console().openDatabases().isEmpty());
}

TEST_F(CompareWindow, OpensNoWindowForWhatCannotBeRead) {
    const QString text = home.write("text.dwg", "no drawing at all");
    expectDialog([=](QDialog& dialog) {
        dialog.findChild<QComboBox*>("lineEditDrawing1")->setEditText(firstPath);
        dialog.findChild<QComboBox*>("lineEditDrawing2")->setEditText(text);
        FileCommandTest::click(dialog, "开始对比");
    });
    // The message names the file that can't be read. The first drawing can be, but its database
    // must not stay open either.
    expectBox("text.dwg");
    run({"start_diff_view"});
    EXPECT_TRUE(windows().isEmpty());
    EXPECT_TRUE(console().openDatabases().isEmpty());
}

TEST_F(CompareWindow, AsksForTwoDifferentFiles) {
    open(firstPath);
    compareRevisions();
    // A folder doesn't count as a file, as the second case shows, and the last one spells the same
    // file in another way, so comparing the paths as plain text would not do.
    const std::tuple<QString, QString, const char*> cases[] = {
        {"", "", "图纸1文件不存在。"},
        {home.path(), secondPath, "图纸1文件不存在。"},
        {firstPath, home.path("none.dwg"), "图纸2文件不存在。"},
        {firstPath, home.path("./first.dwg"), "两个图纸不能相同。"},
    };
    expectDialog([&](QDialog& dialog) {
        auto* first = dialog.findChild<QComboBox*>("lineEditDrawing1");
        EXPECT_EQ(first->count(), 1) << "the comparison's copies are no open drawings";
        EXPECT_EQ(first->currentText(), "");
        // The dialog stays open after a refusal, so the four cases run in one dialog and reject()
        // ends it.
        for (const auto& [one, other, message] : cases) {
            first->setEditText(one);
            dialog.findChild<QComboBox*>("lineEditDrawing2")->setEditText(other);
            expectBox(message);
            FileCommandTest::click(dialog, "开始对比");
        }
        dialog.reject();
    });
    run({"start_diff_view"});
}

TEST_F(CompareWindow, LayersOfEitherDrawingHideWhatLiesOnThem) {
    // With a count of 1 only `kept` is drawn, with 2 also `added`, both on the layer "walls".
    const auto makeSquares = [this](const QString& name, int count) {
        return makeDrawing(name, 0, [=](OdDbDatabase& drawing) {
            LayerData layer;
            layer.name = "walls";
            const OdDbObjectId walls = drawing.addSymbol(std::move(layer));
            for (int i = 0; i < count; ++i)
                addSquare(drawing, std::array{kept, added}[size_t(i)], walls);
        });
    };
    const WfDiffViewDialog* window = compare(makeSquares("one.dwg", 1), makeSquares("two.dwg", 2));
    ASSERT_TRUE(window);
    click(*window, "图层");
    auto* panel = window->findChild<WfDiffViewLayerWidget*>();
    auto* tabs = panel->findChild<QTabWidget*>();
    // Tab 0 lists the layers of the first drawing, tab 1 those of the second. The tab is made
    // current as well, and the reset button works on the current one.
    const auto toggleWalls = [&](int tab) {
        tabs->setCurrentIndex(tab);
        QAbstractItemModel* layers = static_cast<QTreeView*>(tabs->widget(tab))->model();
        for (int row = 0; row < layers->rowCount(); ++row) {
            if (layers->index(row, WfLayerTreeModel::kName).data() == "walls")
                layers->setData(layers->index(row, WfLayerTreeModel::kOn), {}, WfLayerTreeModel::kValueRole);
        }
    };
    const auto seen = [&] {
        const QStringList colors = colorsIn(*window);
        return QStringList{colors[0], colors[4]};
    };
    EXPECT_EQ(seen(), QStringList({kGreyHex, kGreenHex}));
    // Off in the second drawing, only the added square goes, as the unchanged one is still drawn
    // from the first. Off in both, it goes as well. The reset on tab 0 then brings back only the
    // unchanged square.
    toggleWalls(1);
    EXPECT_EQ(seen(), QStringList({kGreyHex, kBlackHex}));
    toggleWalls(0);
    EXPECT_EQ(seen(), QStringList({kBlackHex, kBlackHex}));
    click(*window, "恢复初始图层");
    EXPECT_EQ(seen(), QStringList({kGreyHex, kBlackHex}));

    // Written again with the same content, which makes it a new file. The layer must stay off
    // although the drawing was replaced.
    makeSquares("two.dwg", 2);
    expectBox("重新对比完成");
    click(*window, "重新对比");
    EXPECT_EQ(seen(), QStringList({kGreyHex, kBlackHex})) << "the file was replaced, the layer is still off";
    click(*window, "图层");
    // Looked up again, because the panel may not be the one from before the new comparison.
    tabs = window->findChild<WfDiffViewLayerWidget*>()->findChild<QTabWidget*>();
    tabs->setCurrentIndex(1);
    click(*window, "恢复初始图层");
    EXPECT_EQ(seen(), QStringList({kGreyHex, kGreenHex}));
    toggleWalls(1);
    click(*window, "显示全部图层");
    EXPECT_EQ(seen(), QStringList({kGreyHex, kGreenHex}));
}
