/*
 * Runs the commands that open, recover, audit, create and close drawings, and checks the open
 * databases, their views and the transcript. The fixture writes drawings into a home directory,
 * and a command's dialogs are answered by expectations that are queued before it runs. The later
 * tests call the layers below directly: work in the background, the reading of external
 * references, and the entry points that give a host a view.
 */
#include "core/app/entry_points.h"
#include "core/drawing/view_queries.h"
#include "core/filecmds/background_work.h"
#include "core/filecmds/open_drawing.h"
#include "core/filecmds/read_drawing.h"
#include "core/host/host_services.h"
#include "core/services/iq_app_props.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/accessors/layout.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/symbols.h"
#include "kit/gi/external_references.h"
#include "kit/gs/view.h"
#include "tests/core_support/file_command_test.h"

#include <QApplication>
#include <QFileDialog>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

#include <sys/stat.h>

using Opening = FileCommandTest;

TEST_F(Opening, SeveralAtOnceAndTheSameOneAgainOnlyComesToTheFront) {
    // The first name holds a quote, blank, semicolon, $( and the bar that separates paths in a
    // list. It must still arrive as one path.
    const QString first = makeDrawing("a\" b;$(x)|.dwg"), second = makeDrawing("B.dxf", 5);
    // Differs from B.dxf only in case, and both must open as separate drawings. That needs a file
    // system that tells the two names apart.
    const QString sameButForCase = makeDrawing("b.dxf", 7);
    OdDbDatabase* drawing = open(first);
    EXPECT_TRUE(viewOf(drawing));

    expectBox("absent.dwg不存在");
    // The missing file comes first to show that the others are still opened. The last in the list
    // becomes current, hence 7 entities.
    run({"open", home.path("absent.dwg") + '|' + second + '|' + sameButForCase});
    EXPECT_EQ(entityCount(*current()), 7u);

    // The link leads to a file that is already open, so its drawing is activated and the count
    // stays at 3.
    ASSERT_TRUE(QFile::link(first, home.path("link.dwg")));
    run({"open", home.path("link.dwg")});
    EXPECT_EQ(current(), drawing);
    EXPECT_EQ(console().openDatabases().size(), 3);
}

TEST_F(Opening, ADrawingThatWasReplacedOnDiskCanBeReadAnew) {
    const QString first = makeDrawing("a.dwg"), second = makeDrawing("b.dwg");
    OdDbDatabase* drawing = open(first);
    // The file is unchanged, so this only activates the drawing and no question is expected.
    run({"open", first});
    // Writes the same path again with 7 entities while the old content is open.
    makeDrawing("a.dwg", 7);
    expectBox("是否重新打开", QMessageBox::No);
    run({"open", first});
    EXPECT_EQ(current(), drawing);

    expectBox("是否重新打开", QMessageBox::Yes);
    // Reading anew closes the old database, so two are open afterwards and not three. The pointer
    // drawing is stale from here on, which is why the drawing is looked up by its path.
    run({"open", first + '|' + second});
    EXPECT_EQ(console().openDatabases().size(), 2);
    EXPECT_TRUE(console().activateDatabase(findOpenDrawing(first)));
    EXPECT_EQ(entityCount(*current()), 7u);
    EXPECT_TRUE(viewOf(current()));
}

TEST_F(Opening, TheDialogOpensAFileAndGivesWayToAnotherCommand) {
    const QString path = makeDrawing("plan.dwg");
    expectFileDialog(path);
    run({"open"});
    EXPECT_EQ(console().filePath(current()), path);

    makeDrawing("elsewhere/other.dwg");
    open(home.path("elsewhere/other.dwg"));
    // The dialog must start in the directory of the current drawing, not in that of the file
    // chosen before.
    expectDialog([this](QDialog& dialog) {
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).directory().path(), home.path("elsewhere"));
        dialog.reject();
    });
    run({"open"});
    // Closes other.dwg, so that plan.dwg is the one drawing left for the next step.
    run({"close"});

    // The command is sent while the dialog is still up. It has to dismiss the dialog and then
    // close plan.dwg, which leaves nothing open.
    expectDialog([](QDialog&) { console().executeCommand("^C^C close"); });
    run({"open"});
    EXPECT_TRUE(console().openDatabases().empty());
}

TEST_F(Opening, AScriptGoesOnInTheDrawingThatItOpensAndInTheOneLeftAfterAClose) {
    makeDrawing("a.dwg", 1);
    makeDrawing("b.dwg", 2);
    // Each line must act on the drawing that is current by then: b2 is saved from b, and after
    // close a2 is saved from a. The entity counts 1 and 2 tell them apart. arg fills in the path
    // at each %1.
    const QString script = "open \"%1/a.dwg\"\nopen \"%1/b.dwg\"\nsaveas 2004 \"%1/b2.dwg\"\n"
                           "close\nsaveas 2004 %1/a2.dwg\n";
    console().runScript(home.write("run.scr", script.arg(home.path()).toUtf8()), nullptr);
    EXPECT_EQ(entityCount(*read(home.path("a2.dwg"))), 1u);
    EXPECT_EQ(entityCount(*read(home.path("b2.dwg"))), 2u);
}

TEST_F(Opening, AScriptEndsWithTheDrawingThatItWasMeantForAndThatDoesntCome) {
    const QString plan = makeDrawing("my plan.dwg");
    makeDrawing("other.dxf");
    home.write("broken.dwg", "AC1032");
    home.write("inner.scr", "open gone.dwg\n");
    // The flag says whether the script may go on to its next line. Going on after a failed open
    // would save the wrong drawing under the new name.
    const std::pair<const char*, bool> cases[] = {
        {"open %1/my plan.dwg", true},    {"open %1/gone.dwg", false},
        {"open %1/broken.dwg", false},    {"open ^C", false},
        {"recover %1/other.dxf", true},   {"recover %1/gone.dwg", false},
        {"recover %1/broken.dwg", false}, {"new No", false},
        {"script \"%1/inner\"", false},
    };
    for (const auto& [line, goesOn] : cases) {
        // An open plan gives a script that wrongly goes on something to save, so the copy would
        // betray it.
        open(plan);
        const QString script = QString(line) + "\nsaveas 2018 %1/copy of it.dwg\n";
        console().runScript(home.write("run.scr", script.arg(home.path()).toUtf8()), current());
        // remove tells whether the copy was written and clears it away for the next case.
        EXPECT_EQ(QFile::remove(home.path("copy of it.dwg")), goesOn) << line;
        // The copy would refuse to be written again while it is open.
        run({"closeall"});
    }
}

TEST_F(Opening, WhatCantBeOpenedIsRefusedAtOnceWithAReason) {
    const QString pipe = home.path("pipe.dwg");
    // Opening a pipe for reading blocks until somebody writes to it. The command must therefore
    // refuse it before it reads, or the test would hang.
    ASSERT_EQ(mkfifo(QFile::encodeName(pipe), 0600), 0);
    expectBox("pipe.dwg");
    run({"open", pipe});
    expectBox("其他编码");
    // The replacement character stands for what could not be decoded in a file name, so the box
    // speaks of another encoding.
    run({"open", home.path(QString("plan") + QChar(QChar::ReplacementCharacter) + ".dwg")});
    EXPECT_TRUE(console().openDatabases().empty());
}

TEST_F(Opening, AStoredViewThatShowsNothingGivesWayToTheExtents) {
    // Puts a line far from the origin, with its middle at x = 550000, where the stored view
    // doesn't reach.
    const auto far = [](OdDbDatabase& database) {
        LineData line;
        line.start = {5e5, 1e5, 0};
        line.end = {6e5, 2e5, 0};
        database.appendEntity(database.getModelSpaceId(), std::move(line));
    };
    open(makeDrawing("far.dwg", 0, far));
    EXPECT_TRUE(current()->fileInfo().hasStoredView);
    EXPECT_NEAR(viewOf(current())->getActiveModelGsView()->target().x, 5.5e5, 1e4);
    // Moving the view on opening must not count as a change, or closing would ask about saving.
    EXPECT_FALSE(current()->isEdited());

    // Three entities near the origin are visible in the stored view, so it is kept although the
    // far line lies outside. The extents would have put the target far beyond 1e4.
    open(makeDrawing("near.dwg", 3, far));
    EXPECT_LT(viewOf(current())->getActiveModelGsView()->target().x, 1e4);
}

TEST_F(Opening, OnlyAViewThatSomebodyHasSavedIsShown) {
    // Each row gives a stored view and the length of a diagonal line that starts at the origin and
    // rises half as much as it runs. isSaved says whether the view is to be kept or replaced by
    // the extents. At 50,25 the line crosses the view. At 50,40 the view spans 35 to 45 in height
    // while the line passes near 25, so it shows nothing. The speck takes up 12 of 800 units.
    struct {
        OdGePoint2d center;
        double height, lineLength;
        bool isSaved;
    } const cases[] = {
        {{0, 0}, 1000, 900, false}, // what libraries write, whatever they have drawn
        {{0, 0}, 100, 900, false},
        {{0, 0}, 300, 900, false},
        {{286.3055555555555, 148.5}, 297, 5000, false},
        {{10.42990654205607, 4.5}, 9, 900, false},
        {{210, 148.5}, 341, 400, false},
        {{0.651828, -0.16}, 5.13732, 900, false},
        {{0, 0}, 999, 900, true},
        {{0, 0}, 10, 5000, true},       // a detail at the origin
        {{210, 148.5}, 297, 900, true}, // the limits of a sheet
        {{50, 25}, 10, 5000, true},
        {{50, 40}, 10, 5000, false}, // beside the line, but within its box
        {{0, 0}, 800, 12, false},    // a speck
    };
    for (const auto& [center, height, lineLength, isSaved] : cases) {
        // The bindings are copied by name because C++17 doesn't let a lambda capture structured
        // bindings directly.
        const QString path = makeDrawing(
            "plan.dxf", 0, [&, center = center, height = height, lineLength = lineLength](OdDbDatabase& drawing) {
                LineData line;
                line.end = {lineLength, lineLength / 2, 0};
                drawing.appendEntity(drawing.getModelSpaceId(), std::move(line));
                CameraData& camera = drawing.edit<ViewportRecordData>(activeViewportRecords(drawing).front())->camera;
                camera.center = center;
                camera.height = camera.width = height;
            });
        const OdGsView& view = *viewOf(open(path))->getActiveModelGsView();
        // A kept view is centred where it was stored, a replaced one on the middle of the line:
        // 450,225 for a length of 900.
        const OdGePoint3d middle = isSaved ? OdGePoint3d(center) : OdGePoint3d(lineLength / 2, lineLength / 4, 0);
        // The tolerance grows with the line: 9 units for a length of 900.
        EXPECT_LT(view.target().distanceTo(middle), lineLength / 100) << center.x << ' ' << height;
        EXPECT_FALSE(current()->isEdited());
        // The next round writes the same path again. Were the drawing still open, opening it would
        // ask whether to read it anew.
        run({"close"});
    }
}

TEST_F(Opening, ADrawingWhoseOnlyContentIsASheetOpensWithIt) {
    const auto onSheet = [](OdDbDatabase& database) { database.appendEntity(database.getPaperSpaceId(), LineData()); };
    // Viewports alone are no content, so a sheet that holds nothing else must not be preferred to
    // the model.
    const auto emptyWindow = [](OdDbDatabase& database) {
        database.appendEntity(database.getPaperSpaceId(), ViewportData());
        database.appendEntity(database.getPaperSpaceId(), ViewportData());
    };
    open(makeDrawing("sheet.dwg", 0, onSheet));
    EXPECT_FALSE(viewOf(current())->isModelLayoutShown());
    EXPECT_FALSE(current()->isEdited());
    // One entity in the model is enough for the model to be shown, whatever the sheet holds.
    open(makeDrawing("both.dwg", 1, onSheet));
    EXPECT_TRUE(viewOf(current())->isModelLayoutShown());
    open(makeDrawing("nothing.dwg", 0, emptyWindow));
    EXPECT_TRUE(viewOf(current())->isModelLayoutShown());
}

TEST_F(Opening, ForeignFilesGiveOneMessageThatNamesThem) {
    // From nothing at all, through a file of another kind and a bare signature, to a signature
    // followed by rubbish and plain zeros: each has to end in the same single box.
    const QByteArray contents[] = {"", "%PDF-1.7\n%\xe2\xe3", "AC1032", "AC1015" + QByteArray(400, '\xff'),
                                   QByteArray(5000, 0)};
    for (const QByteArray& content : contents) {
        expectBox("foreign.dwg");
        run({"open", home.write("foreign.dwg", content)});
        // Checked in each round, so that a failure names the content that caused it.
        EXPECT_TRUE(allDialogsCame() && console().openDatabases().empty()) << content.left(8).toStdString();
    }
    expectBox(home.path());
    run({"open", home.path()});
}

TEST_F(Opening, ACutFileGivesWhatIsLeftWithANoticeAndAsksBeforeItIsOverwritten) {
    makeDrawing("cut.dxf", 1000);
    const QByteArray whole = home.read("cut.dxf");
    // Cuts at the first line entity past the middle of the file. About half of the 1000 entities
    // should survive, hence the wide bounds of 300 and 700.
    const QByteArray cut = whole.left(whole.indexOf("AcDbLine", whole.size() / 2));
    expectBox("cut.dxf 已损坏");
    const OdDbDatabase* drawing = open(home.write("cut.dxf", cut));
    EXPECT_GT(entityCount(*drawing), 300u);
    EXPECT_LT(entityCount(*drawing), 700u);

    // Answering No must leave the cut file as it is, byte for byte.
    expectBox("未能读取", QMessageBox::No);
    run({"qsave"});
    EXPECT_EQ(home.read("cut.dxf"), cut);
    expectBox("未能读取", QMessageBox::Yes);
    run({"qsave"});
    // The file now holds exactly what had been read, and what was cut off is gone for good.
    EXPECT_EQ(entityCount(*read(home.path("cut.dxf"))), entityCount(*drawing));
    // No box is announced for this save: once the file has been overwritten the question is
    // settled.
    run({"qsave"});
}

TEST_F(Opening, RecoverReportsInTheNewTabAndLeavesNoTabAfterAFailure) {
    // The failed recovery has no tab of its own, so its report is looked for in the transcript,
    // and no database may stay open.
    run({"recover", home.write("junk.dwg", "junk")});
    EXPECT_TRUE(console().openDatabases().empty());
    EXPECT_TRUE(transcript().contains("Error Recovering Database..."));

    makeDrawing("cut.dxf", 1000);
    run({"recover", home.write("cut.dxf", home.read("cut.dxf").left(60'000))});
    ASSERT_TRUE(viewOf(current()));
    // Exactly one report is expected, so neither a missing nor a repeated validation passes.
    EXPECT_EQ(transcript().count("Validation"), 1) << qPrintable(transcript());
    EXPECT_FALSE(current()->isEdited()) << "what is missing is no work that is worth saving";
}

TEST_F(Opening, WhatRecoverHasMendedIsWorthSaving) {
    // Makes the sheet the current layout. The model has content too, and recover is expected to
    // show that.
    const auto onSheet = [](OdDbDatabase& drawing) {
        drawing.appendEntity(drawing.getPaperSpaceId(), LineData());
        drawing.setCurrentLayout(drawing.getPaperSpaceId().data<BlockRecordData>()->layout);
    };
    run({"recover", makeDrawing("whole.dwg", 3, onSheet)});
    EXPECT_TRUE(viewOf(current())->isModelLayoutShown());
    EXPECT_FALSE(current()->isEdited());

    const QString path = makeDrawing("faulty.dwg", 3, [](OdDbDatabase& drawing) {
        // A block record is no layer, so this reference is a fault for recover to mend.
        drawing.edit<EntityData>(addLine(drawing))->layer = drawing.getModelSpaceId();
    });
    run({"recover", path});
    const OdDbDatabase* drawing = current();
    // The mending exists only in memory. Marking the drawing as edited makes close offer to save
    // it.
    EXPECT_TRUE(drawing->isEdited());
    expectBox("你要保存", QMessageBox::Yes);
    run({"close"});
    // The saved file is whole by now, so a second recovery finds nothing to mend and leaves the
    // drawing unedited.
    run({"recover", path});
    EXPECT_FALSE(current()->isEdited());
}

TEST_F(Opening, RecoverBeginsBesideTheDrawingWithTheKindOfFileThatItHadLast) {
    // The file can't be recovered, but choosing it is enough for the dialog to remember the DXF
    // filter.
    expectFileDialog(home.write("junk.dxf", "junk"));
    run({"recover"});
    open(makeDrawing("site/plan.dwg"));
    expectDialog([](QDialog& dialog) {
        // The folder follows the current drawing, while the filter still comes from the earlier
        // choice.
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).directory().dirName(), "site");
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).selectedNameFilter(), "DXF files (*.dxf)");
        dialog.reject();
    });
    run({"recover"});
}

TEST_F(Opening, AuditRepairsOnlyWhenAskedAndThatCanBeUndone) {
    OdDbDatabase* drawing = open(makeDrawing("plan.dwg"));
    const OdDbObjectId line = addLine(*drawing);
    // Points the layer of the line at a block record, a fault that audit can find and repair.
    drawing->edit<EntityData>(line)->layer = drawing->getModelSpaceId();
    run({"audit", "No"});
    EXPECT_TRUE(transcript().contains("AcDbLine")) << qPrintable(transcript());
    // With No the fault is reported but stays in the drawing.
    EXPECT_EQ(line.data<EntityData>()->layer, drawing->getModelSpaceId());
    run({"audit", "Yes"});
    // data gives a null pointer for a record of another type, so this holds only when the layer is
    // a real one again.
    EXPECT_TRUE(line.data<EntityData>()->layer.data<LayerData>());

    run({"_u"});
    EXPECT_EQ(line.data<EntityData>()->layer, drawing->getModelSpaceId());
    // The undos run until nothing is left to undo. Then _mredo refuses 0, asks again and takes
    // All, which brings back both the line and its repair.
    console().executeCommand("_u _u _mredo 0 All");
    EXPECT_TRUE(transcript().contains("Everything has been undone") && transcript().contains("between 1 and 32767"));
    EXPECT_TRUE(line.isValid() && line.data<EntityData>()->layer.data<LayerData>());
}

TEST_F(Opening, AnObliqueViewIsTurnedToTheTopOnRequest) {
    const QString path = makeDrawing("oblique.dwg", 3, [](OdDbDatabase& drawing) {
        // Looks at the model from the side and from above, so the stored view is no top view.
        drawing.edit<ViewportRecordData>(activeViewportRecords(drawing).front())->camera.direction = {1, -1, 1};
    });
    expectBox("顶视图", QMessageBox::No);
    EXPECT_FALSE(isTopView(open(path)));
    run({"close"});
    expectBox("顶视图", QMessageBox::Yes);
    EXPECT_TRUE(isTopView(open(path)));
    // Switching to a sheet and back must not bring the oblique view of the file back.
    console().executeCommand("qvlayout Layout1 model");
    EXPECT_TRUE(isTopView(current()));
    run({"close"});
}

TEST_F(Opening, TheWindowLivesWhileAWorkerRunsAndCancelStopsIt) {
    QTimer user;
    // The timer fires within the event loop that runs while the dialog is modal. Ticks before the
    // dialog appears do nothing.
    connect(&user, &QTimer::timeout, [] {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        QTest::keyClick(dialog, Qt::Key_Return);
        EXPECT_TRUE(dialog->isVisible()) << "who presses Enter twice has just started the work";
        click(*dialog, "取消");
    });
    user.start(1);
    // The loop has no end of its own, so only the cancel can finish the work. Reporting no
    // progress still goes through the meter, where a cancel can take effect.
    const auto endless = [] {
        const OdDbScopedMeter meter(getHostServices());
        for (OdProgress progress(meter.get(), {}, 100);; std::this_thread::yield())
            progress.advance(0);
    };
    EXPECT_THROW(runInBackground("plan", endless), OdEdCancel);
    // The timer must stop before the next run, or it would cancel that one as well.
    user.stop();
    // An exception of the worker has to reach the caller with its own type.
    EXPECT_THROW(runInBackground("plan", [] { throw OdError_InvalidIndex(); }), OdError_InvalidIndex);
}

TEST_F(Opening, ExternalReferencesAreReadBeforeTheDrawingIsShown) {
    const auto referringTo = [](const char* file) {
        return [file](OdDbDatabase& drawing) { addReferenceTo(file, drawing); };
    };
    // Goes through the block named outside to the database that was read for it.
    const auto referredBy = [](const OdDbDatabase& drawing) {
        return odgiExternalModelSpace(drawing.findSymbol(OdDbTableType::Block, "outside")).database();
    };
    // The two parts refer to each other, so the reading must notice the circle and come to an end.
    const QStringList parts{makeDrawing("part.dwg", 1, referringTo("detail.dwg")),
                            makeDrawing("detail.dwg", 5, referringTo("part.dwg"))};
    const QString path = makeDrawing("host.dwg", 0, referringTo("part.dwg"));
    const OdDbDatabasePtr host = readOrRecover(path);
    readExternalReferences(*host);

    // With the files gone, whatever is still found must have been read into memory beforehand.
    for (const QString& part : parts)
        ASSERT_TRUE(QFile::remove(part));
    ASSERT_TRUE(referredBy(*host) && referredBy(*referredBy(*host)));
    // From host to part to detail, which holds its five entities and the reference back to part:
    // 6.
    EXPECT_EQ(entityCount(*referredBy(*referredBy(*host))), 6u);

    // The parts no longer exist, so opening the host must list the reference that can't be read,
    // on a line of its own.
    open(path);
    EXPECT_TRUE(transcript().contains("外部参照") && transcript().contains("\n  part.dwg"));
}

TEST_F(Opening, FileInformationListsVersionAndProperties) {
    open(makeDrawing("plan.dwg", 1, [](OdDbDatabase& drawing) {
        drawing.editHeader()->summary.author = "张工";
        drawing.editHeader()->summary.custom = {{"楼层", "3"}};
    }));
    expectDialog([](QDialog& dialog) {
        const auto* tree = dialog.findChild<QTreeWidget*>();
        // Accepted before the checks, because a failed ASSERT leaves the lambda and would keep the
        // dialog open.
        dialog.accept();
        ASSERT_EQ(tree->topLevelItemCount(), 11);
        EXPECT_EQ(tree->topLevelItem(0)->text(1), "R32 (2018) release");
        EXPECT_EQ(tree->topLevelItem(4)->text(1), "张工");
        // Custom properties hang below the last of the 11 rows as its children.
        EXPECT_EQ(tree->topLevelItem(10)->child(0)->text(0), "楼层");
    });
    run({"fileinfo"});
}

TEST_F(Opening, NewDrawingsGetFreeNamesAndNeverThatOfTheirTemplate) {
    console().executeCommand("new Yes Metric");
    ASSERT_TRUE(viewOf(current()));
    EXPECT_EQ(current()->getSysVar("MEASUREMENT").getInt32(), 1);
    EXPECT_EQ(console().tabTitle(current()), "Drawing1.dwg");

    // The template has 4 entities, which shows below that qnew really used it.
    getIqAppProps()->setValue("Options/Files/TemplateSettings/FileNameForQNew", makeDrawing("house.dwt", 4));
    const QByteArray pattern = home.read("house.dwt");
    run({"qnew"});
    EXPECT_EQ(entityCount(*current()), 4u);
    // The number goes on from the first drawing, and the name of the template doesn't appear.
    EXPECT_EQ(console().tabTitle(current()), "Drawing2.dwg");

    addLine(*current());
    // A new drawing has no file yet, so qsave has to ask for one. The name comes without a suffix
    // and gets .dwg.
    expectFileDialog(home.path("mine"));
    run({"qsave"});
    EXPECT_EQ(console().filePath(current()), home.path("mine.dwg"));
    // The drawing has been changed and saved, yet the template must keep its bytes.
    EXPECT_EQ(home.read("house.dwt"), pattern);
}

TEST_F(Opening, AHostGetsAViewAndClosesOnlyItsOwn) {
    QWidget* view = WFFunc06(makeDrawing("plan.dwg"));
    ASSERT_TRUE(WFFunc08(view));
    QWidget other;
    // A widget that WFFunc06 didn't return is refused, and the drawing stays open for the next
    // call.
    EXPECT_FALSE(WFFunc07(&other));
    EXPECT_TRUE(WFFunc07(view));
    EXPECT_TRUE(console().openDatabases().empty());
    expectBox("absent.dwg\"失败");
    // A failure gives a null pointer besides the box, so the host can tell that it got no view.
    EXPECT_FALSE(WFFunc06(home.path("absent.dwg")));
}
