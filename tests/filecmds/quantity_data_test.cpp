/*
 * Checks that measured quantities stay with their drawing through saving, copying, replacing,
 * importing and exporting. The usual course is to make a drawing, measure in it and close it,
 * which writes a data file that the file index assigns to the drawing's path. A test then changes
 * the drawing or that file on disk, opens the drawing again and compares what table() holds.
 * Answers to dialogs are queued before the command that raises them, in the order of their coming.
 * Failed writes are provoked by putting a folder where the data file belongs.
 */
#include "core/app/core_context.h"
#include "core/drawing/drawing_queries.h"
#include "core/filecmds/data_archive.h"
#include "core/filecmds/write_drawing.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/model.h"
#include "core/quantity/panel/classification_data.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "core/services/refresh_events.h"
#include "core/view/view.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "kit/db/records/curves.h"
#include "kit/db/records/objects.h"
#include "kit/ge/line_seg.h"
#include "tests/core_support/file_command_test.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QKeyEvent>
#include <QProcess>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QTreeWidget>

// Adds to the command fixture what these tests share: measuring, revisions of a plan with named
// sheets, tampering with data files and the dialog sequence of an import.
class QuantityData : public FileCommandTest {
protected:
    // Asks the index rather than building a name, and gives an empty string for a drawing that has
    // no entry, such as one that was opened and closed without measuring.
    static QString fileOf(const QString& drawing) { return WfQuantityFileIndex::instance()->quantityFileFor(drawing); }

    // Adds one length item on the current layout with a line from the origin to x = 40. Its end
    // point is stored as "40,0,0", a text that several tests look for or replace in the data file,
    // so changing the coordinates here breaks them.
    static WfQuantityDetailItem* measure() {
        return addItem(WfItemType::length, [](WfQuantityDetailItem& item) {
            item.setLayoutHandle(table().model()->currentLayout());
            item.createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d({0, 0, 0}, {40, 0, 0}));
        });
    }

    /// A closed drawing with one item.
    QString makeMeasuredDrawing(const QString& name) {
        const QString path = makeDrawing(name);
        open(path);
        measure();
        // Closing is what puts the data file on disk, so callers may read or change it right after
        // this returns.
        run({"close"});
        return path;
    }

    /// With sheets of these names, numbered one after the other.
    QString makePlan(const QStringList& sheets, int lines = 1) const {
        return makeDrawing("plan.dwg", lines, [&](OdDbDatabase& database) {
            const OdDbObjectId dictionary = database.getLayoutDictionaryId();
            // The last layout that makeDrawing() provides becomes the first sheet. Its name stands
            // in the layout record and in the dictionary entry, and both have to change together.
            database.edit<LayoutData>(database.layouts().back())->name = sheets.front();
            database.edit<DictionaryData>(dictionary)->entries.back().name = sheets.front();
            for (int i = 1; i < sheets.size(); ++i) {
                BlockRecordData block;
                // The first sheet exists already, so the loop starts at 1: the second sheet gets
                // the block *Paper_Space0 and tab order 2, the third *Paper_Space1 and 3.
                block.name = "*Paper_Space" + QString::number(i - 1);
                LayoutData layout;
                layout.name = sheets[i];
                layout.block = database.addSymbol(std::move(block));
                layout.tabOrder = i + 1;
                database.addToDictionary(dictionary, sheets[i], std::move(layout));
            }
        });
    }

    /// Empty for an item without one.
    static QStringList sheetsOfItemsIn(const OdDbDatabase& drawing) {
        // Holds one entry for each item in the order of the table, so the same sheet can occur
        // more than once.
        QStringList sheets;
        for (const WfQuantityDetailItem* item : table().items())
            sheets << layoutNameOfBlock(drawing, item->layoutHandle());
        return sheets;
    }

    // Edits the saved file behind the program's back and replaces every occurrence of the text. A
    // text that isn't found fails the test, which otherwise might pass with nothing changed. The
    // ASSERT leaves only this helper, though, and the calling test runs on.
    static void changeData(const QString& drawing, const QByteArray& from, const QByteArray& to) {
        QByteArray bytes = *readWholeFile(fileOf(drawing));
        ASSERT_TRUE(bytes.contains(from)) << bytes.toStdString();
        ASSERT_TRUE(writeFileSafely(fileOf(drawing), bytes.replace(from, to)));
    }

    // Counts by the "-bk" in the name over the whole data folder, so backups of different drawings
    // add up.
    static int backupCount() { return QDir(quantityDataFolder()).entryList({"*-bk*"}).size(); }

    void chooseFirstRow(int rows, const QString& button) {
        // Copies of the arguments are needed, since the dialog comes after this function has
        // returned.
        expectDialog([=](QDialog& dialog) {
            auto* list = dialog.findChild<QTreeWidget*>();
            EXPECT_EQ(list->topLevelItemCount(), rows);
            list->setCurrentItem(list->topLevelItem(0));
            click(dialog, button);
        });
    }

    /// Into a drawing that has so many items, if it comes to that.
    void importDataFile(const QString& path, const QString& message, int replaced = 0) {
        // The order of these calls is that of the dialogs: the kind of source, the file, the
        // question before replacing, and the closing message. The question is queued only for a
        // count above zero, so a call that leaves out the count also claims that nobody is asked.
        expectButton("从数据文件");
        expectFileDialog(path);
        if (replaced > 0)
            expectBox(QString("已有 %1 条测量数据").arg(replaced), QMessageBox::Yes);
        expectBox(message);
        run({"import_table"});
    }
};

TEST_F(QuantityData, ItemsAndDisplayComeBackWithTheirDrawing) {
    const QString measured = makeDrawing("a.dwg"), onlyLookedAt = makeDrawing("b.dwg");
    open(measured);
    measure();
    table().options()->setValue("DisplayGrayMode", true);
    open(onlyLookedAt);
    EXPECT_EQ(table().itemCount(), 0);
    run({"closeall"});
    // Looking at a drawing must not leave a data file for it.
    EXPECT_EQ(fileOf(onlyLookedAt), "");

    restart();
    OdDbDatabase* drawing = open(measured);
    EXPECT_EQ(table().itemCount(), 1);
    EXPECT_EQ(marksOf(table().model())->markCount(), 1);
    EXPECT_TRUE(getIqQuantityTableSystem()->isGrayMode(drawing));
    // Restoring the items, their marks and the gray display must not count as an edit, or each
    // opening would end with a question about saving.
    EXPECT_FALSE(drawing->isEdited() || table().model()->isChanged());
}

TEST_F(QuantityData, DisplaySwitchesComeBackAsTheyWereOnTheScreenAndOnPaper) {
    // Collects four switches from the view on the screen and the same four from a print preview,
    // eight values in all, so that one comparison covers both.
    const auto state = [](OdDbDatabase* drawing) {
        QWidget* widget = nullptr;
        const IqView* const views[] = {viewOf(drawing), getIqViewSystem()->createPrintPreviewView(drawing, &widget)};
        QList<bool> all;
        for (const IqView* view : views) {
            const IWfVectorizerOverride& switches = dynamic_cast<const OdqView&>(*view).switches();
            all << switches.lineWeightsOff << switches.polylineWidthsOff << switches.fillsOff << switches.gray;
        }
        // The preview was created for this reading alone and has to be closed before the drawing
        // is.
        getIqViewSystem()->closePrintPreviewView(drawing);
        return all;
    };
    for (const bool showsWeights : {false, true}) {
        for (const char* command : {"show_line_width", "show_hatch_fill"}) {
            // No run, one run and a second one on top: with two commands and two header settings
            // that makes twelve drawings. Going through both header values shows that the switches
            // come back whatever the drawing itself says about line weights.
            for (const int times : {0, 1, 2}) {
                // A name of its own for each case keeps the data of one case from being restored
                // in the next.
                const QString path = makeDrawing(QString("%1 %2 %3.dwg").arg(showsWeights).arg(command).arg(times), 3,
                                                 [=](auto& made) { made.editHeader()->vars.lwdisplay = showsWeights; });
                OdDbDatabase* drawing = open(path);
                for (int i = 0; i < times; ++i)
                    run({command});
                // Read before the close, since the views belong to the open drawing.
                const QList<bool> before = state(drawing);
                run({"close"});
                EXPECT_EQ(state(open(path)), before) << qPrintable(path);
                run({"close"});
            }
        }
    }
}

TEST_F(QuantityData, AutoSaveTakesAllDrawingsAndANewNameGetsDataOfItsOwn) {
    const QString first = makeMeasuredDrawing("a.dwg"), second = makeDrawing("b.dwg");
    OdDbDatabase* drawing = open(first);
    open(second);
    measure();
    // Makes the first drawing current again, so the file of the second can only appear if the
    // automatic save also reaches drawings in the background.
    console().activateDatabase(drawing);
    getIqApplication()->refresh(RefreshEvent::autoSaveDue);
    EXPECT_TRUE(QFile::exists(fileOf(second)));

    // The first drawing now has two items, the one it was made with and this one. The next is
    // measured after the new name was given, so a.dwg keeps two and c.dwg ends with three.
    measure();
    run({"saveas", "2018", home.path("c.dwg")});
    measure();
    run({"close"});
    open(first);
    EXPECT_EQ(table().itemCount(), 2);
    open(home.path("c.dwg"));
    EXPECT_EQ(table().itemCount(), 3);
}

TEST_F(QuantityData, OfACopyStayWhenItIsMadeAnewFromADrawingWithoutAny) {
    const QString source = makeDrawing("a.dwg"), copy = makeMeasuredDrawing("b.dwg");
    // The copy starts with one item. Saving the empty source over it keeps that one, and measuring
    // makes two; the second round finds two and ends with three.
    for (const int count : {1, 2}) {
        open(source);
        run({"saveas", "2018", copy});
        EXPECT_EQ(table().itemCount(), count);
        measure();
        run({"close"});
        open(copy);
        EXPECT_EQ(table().itemCount(), count + 1);
        run({"close"});
    }
    // What a comparison has marked isn't measured.
    open(source);
    addItem(WfItemType::difference);
    run({"saveas", "2018", copy});
    // These are the three that the copy had before. The difference item of the source neither
    // joins them nor counts as a measurement that would replace them.
    EXPECT_EQ(table().itemCount(), 3);
    run({"close"});
    // Nothing was measured in these, so the scale that was set last holds.
    for (const double scale : {50.0, 100.0}) {
        open(source);
        table().scaleManager()->setCurrentScale(0, table().scaleManager()->addScale({}, 0, scale));
        run({"saveas", "2018", home.path("c.dwg")});
        // In the second round c.dwg has already been saved with a scale of 50, and the 100 just
        // set in the source has to win over it.
        EXPECT_EQ(table().scaleManager()->currentScaleFactor(0), scale);
        run({"close"});
    }
}

TEST_F(QuantityData, OfADeletedDrawingStayAwayFromANewOneOfItsName) {
    const QString source = makeDrawing("a.dwg"), copy = home.path("b.dwg");
    const auto setScale = [](double factor) {
        WfQuantityScaleManager& scales = *table().scaleManager();
        scales.setCurrentScale(0, scales.addScale({}, 0, factor));
    };
    // The drawing that takes over the name is once a saved one and once a new one without a file.
    for (const bool isNew : {false, true}) {
        open(source);
        setScale(50);
        run({"saveas", "2018", copy});
        measure();
        run({"close"});
        // Only the drawing goes; its data file stays behind and could be mistaken for that of the
        // next b.dwg.
        ASSERT_TRUE(QFile::remove(copy));

        // The cast gives both branches the type void, which the conditional operator needs here.
        isNew ? run({"new", "Yes", "Metric"}) : void(open(source));
        if (!isNew)
            setScale(100);
        run({"saveas", "2018", copy});
        expectButton("否"); // They are offered once to each.
        for (const char* when : {"saved", "opened again"}) {
            EXPECT_EQ(table().itemCount(), 0) << when;
            // The deleted drawing had one item and a scale of 50. Neither may come through: a new
            // drawing has the factor 1, and the source brings the 100 set above.
            EXPECT_EQ(table().scaleManager()->currentScaleFactor(0), isNew ? 1 : 100) << when;
            run({"close"});
            open(copy);
        }
        run({"close"});
        ASSERT_TRUE(QFile::remove(copy));
    }
}

TEST_F(QuantityData, OfADrawingThatWasReplacedAreOfferedWhenItIsPutBack) {
    const QString source = makeDrawing("a.dwg"), plan = makeMeasuredDrawing("plan.dwg"), away = home.path("away.dwg");
    // The second round repeats the exchange to show that neither the refusal nor the data wear
    // out.
    for (int time = 0; time < 2; ++time) {
        // Moving the measured drawing away frees its path, under which an unmeasured one is then
        // saved.
        ASSERT_TRUE(QFile::rename(plan, away));
        open(source);
        run({"saveas", "2018", plan});
        EXPECT_EQ(table().itemCount(), 0);
        run({"close"});
        EXPECT_TRUE(QFile::exists(fileOf(plan))) << "its own, without a measurement";
        if (time == 0)
            expectButton("否"); // Which holds for this drawing alone.
        open(plan);
        run({"close"});

        ASSERT_TRUE(QFile::remove(plan) && QFile::rename(away, plan));
        // The original is back under its path, but the data file there now belongs to its
        // replacement, so its own data have to be offered and taken by hand.
        expectDialog([&](QDialog& dialog) {
            EXPECT_EQ(dialog.findChild<QTreeWidget*>()->topLevelItem(0)->text(0), plan);
            click(dialog, "是");
        });
        open(plan);
        EXPECT_EQ(table().itemCount(), 1);
        run({"close"});
    }
}

TEST_F(QuantityData, AreReplacedByThoseOfAnotherDrawingOnlyWhenTheUserAgrees) {
    const QString plan = makeMeasuredDrawing("plan.dwg"), other = makeMeasuredDrawing("other.dwg");
    open(other);
    OdDbDatabase& database = *console().currentDatabase();
    // No box is queued for these two calls: the drawing's own path and a path without data are
    // nothing to ask about.
    confirmReplacingMeasurements(database, other);
    confirmReplacingMeasurements(database, home.path("new.dwg"));
    expectBox("plan.dwg 中已有测量数据", QMessageBox::Yes);
    confirmReplacingMeasurements(database, plan);
    expectBox("plan.dwg 中已有测量数据", QMessageBox::No);
    // A No is thrown as a cancel, so a calling command stops before it writes anything.
    EXPECT_THROW(confirmReplacingMeasurements(database, plan), OdEdCancel);
}

TEST_F(QuantityData, BackupsAreLookedForWhereTheyLie) {
    // The file lies straight in the data folder, whose path already ends in a slash, and has no
    // entry in the index.
    const QString backup = quantityDataFolder() + "plan.wfd";
    ASSERT_TRUE(QFile::copy(fileOf(makeMeasuredDrawing("measured.dwg")), backup));
    open(makeDrawing("plan.dwg"));
    QString usual;
    for (const bool isFirst : {true, false}) {
        expectButton("从数据文件");
        expectDialog([&](QDialog& dialog) {
            auto& files = static_cast<QFileDialog&>(dialog);
            // Remembered from the first dialog and compared again in the second, so loading a file
            // out of the data folder must not make that folder the usual one.
            if (isFirst)
                usual = files.directory().path();
            // Going to the second filter, back to the first and to the second again shows that the
            // folder follows the filter both ways.
            for (const int index : {1, 0, 1}) {
                const QString filter = files.nameFilters()[index];
                files.selectNameFilter(filter);
                // A choice by the user would send this signal, so the test sends it after setting
                // the filter in code.
                emit files.filterSelected(filter);
                EXPECT_EQ(files.directory().path() + '/', index == 1 ? quantityDataFolder() : usual + '/');
            }
            files.selectFile(backup);
            // The cast reaches accept() through QDialog, since it is protected in QFileDialog.
            isFirst ? static_cast<QDialog&>(files).accept() : dialog.reject();
        });
        if (isFirst)
            expectBox("加载数据成功");
        run({"import_table"});
    }
}

TEST_F(QuantityData, ReachTheDiskWithoutAnExit) {
    const QString path = makeDrawing("plan.dwg");
    open(path);
    for (const char* count : {"\"cnt\":1", "\"cnt\":2"}) {
        measure();
        // The drawing stays open and no command is run, so the file has to be written by the
        // program on its own. Until it exists it counts as empty, and the wait goes on.
        EXPECT_TRUE(waitFor([&] { return readWholeFile(fileOf(path)).value_or("").contains(count); }));
    }
}

TEST_F(QuantityData, FieldsOverTheDrawingComeBackAndGiveNothingOnceTheyAreGone) {
    // Looked up at each call, so that after closing and opening again it finds the object of the
    // table that is current then.
    const auto fields = []() -> WfDrawToolbarData& { return *table().model()->findChild<WfDrawToolbarData*>(); };
    const auto addColumn = [] {
        auto floor = table().columnManager()->createColumn("楼层");
        floor->setDefaultValue("1F");
        table().columnManager()->addColumn(std::move(floor));
    };
    const QString path = makeDrawing("plan.dwg");
    open(path);
    addColumn();
    // The first list holds the fields by which items are classified, the second those that are
    // shown.
    fields().setFields({"thick", "楼层"}, {"count"});
    fields().setCurrentValue("thick", 0.2);
    fields().setCurrentValue("楼层", "2F");
    run({"close"});

    open(path);
    EXPECT_EQ(fields().classifyFields(), QStringList({"thick", "楼层"}));
    EXPECT_EQ(fields().showFields(), QStringList{"count"});
    const WfQuantityDetailItem* shown = measure();
    EXPECT_EQ(shown->value("thick"), 0.2);
    EXPECT_EQ(shown->value("楼层"), "2F");
    // With the two fields taken off the panel, a new item gets no thickness at all and the
    // column's default of 1F instead of the 2F still set before.
    fields().setFields({"category"}, {});
    const WfQuantityDetailItem* hidden = measure();
    EXPECT_FALSE(hidden->value("thick").isValid());
    EXPECT_EQ(hidden->value("楼层"), "1F");

    fields().setFields({"楼层"}, {});
    // The default becomes 3F while the panel holds a value of its own, 4F. Once the field is gone,
    // the item must take the 3F, neither the panel's value nor the older 1F.
    table().columnManager()->findColumn("楼层")->setDefaultValue("3F");
    fields().setCurrentValue("楼层", "4F");
    fields().setFields({"category"}, {});
    EXPECT_EQ(measure()->value("楼层"), "3F") << "chosen meanwhile, and not for the panel";
}

TEST_F(QuantityData, ThoseOfAnotherProcessAreReplacedWithAWordAndCanBeLoadedAgain) {
    const QString path = makeMeasuredDrawing("plan.dwg");
    open(path);
    // Changing the file while its drawing is open stands for another process that saved in
    // between. The 4321 makes its version recognizable later.
    changeData(path, "40,0,0", "4321,0,0");
    measure();
    expectBox("另一个程序");
    run({"close"});
    const QStringList backups = QDir(quantityDataFolder()).entryList({"*-bk*"});
    ASSERT_EQ(backups.size(), 1);

    open(path);
    // One item was read at the first opening and one measured after it; the foreign version has
    // gone into the backup.
    EXPECT_EQ(table().itemCount(), 2);
    importDataFile(quantityDataFolder() + backups.front(), "加载数据成功", 2);
    // Both are replaced by the single item of the backup, whose line ends at 4321 instead of 40.
    ASSERT_EQ(table().itemCount(), 1);
    EXPECT_EQ(table().itemAt(0)->subItem(1)->curve()->endPoint().x, 4321);
    // No warning is queued for this close, since nobody else has touched the file since it was
    // last written or read.
    measure();
    run({"close"});
}

TEST_F(QuantityData, AFailingAutoSaveWarnsOnceAndTheDataCanStillBeExported) {
    const QString path = makeMeasuredDrawing("plan.dwg");
    open(path);
    measure();
    // A folder under the name of the data file makes writing fail for as long as it is there.
    ASSERT_TRUE(QFile::remove(fileOf(path)) && QDir().mkdir(fileOf(path)));
    // Both rounds fail, yet the transcript and the window may show one warning between them.
    getIqApplication()->refresh(RefreshEvent::autoSaveDue);
    getIqApplication()->refresh(RefreshEvent::autoSaveDue);
    EXPECT_EQ(transcript().count("未能保存"), 1) << qPrintable(transcript());
    const QList<QMessageBox*> boxes = dialogParent()->findChildren<QMessageBox*>();
    ASSERT_EQ(boxes.size(), 1);
    // The warning must not be modal, because work in the drawing goes on while it is up.
    EXPECT_TRUE(boxes.front()->text().contains("未能保存") && !boxes.front()->isModal());
    delete boxes.front();

    expectFileDialog(home.path("rescued.cbd"));
    expectBox("数据导出成功");
    run({"export_table"});
    // One line was read from the file and one measured since, so the archive has to hold the
    // coordinates twice although the usual file can't be written.
    EXPECT_EQ(readDataArchive(home.path("rescued.cbd")).value_or("").count("40,0,0"), 2);

    // This takes away the blocking folder together with the one around it, which the close then
    // has to create again.
    ASSERT_TRUE(QDir(quantityDataFolder()).removeRecursively());
    run({"close"});
    open(path);
    EXPECT_EQ(table().itemCount(), 2);
}

TEST_F(QuantityData, OneWarningStandsForAllAutoSavesThatFailUntilNoneDoes) {
    const QStringList paths{makeMeasuredDrawing("a.dwg"), makeMeasuredDrawing("b.dwg")};
    const auto warnings = [] { return dialogParent()->findChildren<QMessageBox*>(); };
    // Blocks or frees the place of a data file and then sets off an automatic save, so each call
    // ends with the program having met the new state.
    const auto replaceFile = [&](const QString& path, bool isBlocked) {
        const QString file = fileOf(path);
        ASSERT_TRUE(isBlocked ? QFile::remove(file) && QDir().mkdir(file) : QDir().rmdir(file));
        getIqApplication()->refresh(RefreshEvent::autoSaveDue);
    };
    // The first failure brings up the box; the second has to add its path to the same box rather
    // than open another.
    for (const QString& path : paths) {
        open(path);
        measure();
        replaceFile(path, true);
    }
    ASSERT_EQ(warnings().size(), 1);
    for (const QString& path : paths)
        EXPECT_TRUE(warnings().front()->text().contains(path));
    // Even with the warning active, new dialogs must get the main window as their parent: Qt
    // deletes children with their parent, and the warning can vanish at any successful save.
    QApplication::setActiveWindow(warnings().front());
    EXPECT_EQ(callingWindow(), dialogParent()) << "a dialog would go with the warning";

    // With a.dwg writable again the box stays for b.dwg alone and drops only the first path.
    replaceFile(paths[0], false);
    EXPECT_TRUE(waitFor([&] { return !warnings().front()->text().contains(paths[0]); }));
    EXPECT_TRUE(warnings().front()->text().contains(paths[1]));
    // The second drawing was opened last, so the close below writes its data; with no failure
    // left, the box has to disappear by itself.
    ASSERT_TRUE(QDir().rmdir(fileOf(paths[1])));
    run({"close"}); // Saves, too.
    EXPECT_TRUE(waitFor([&] { return warnings().isEmpty(); }));
}

TEST_F(QuantityData, AreHiddenWithoutLayersThatTheirDrawingHasItself) {
    // Makes revisions of the same plan that differ only in whether they have a layer of this name
    // themselves.
    const auto makeRevision = [&](const QString& name, bool hasLayer) {
        return makeDrawing(name, 3, [&](OdDbDatabase& database) {
            LayerData layer;
            layer.name = "外墙";
            if (hasLayer)
                database.addSymbol(std::move(layer));
        });
    };
    const QString path = makeRevision("old/plan.dwg", false);
    open(path);
    // The drawing has no such layer yet, so the name lives in the item alone at first.
    measure()->setLayerName("外墙");
    run({"close"});
    const QString data = home.write("data.wfd", *readWholeFile(fileOf(path)));

    // Expects one item on that layer, hides the marks and looks at two layers of the same name:
    // the drawing's own has to stay on, and the one that carries the marks has to go off. It ends
    // by closing the drawing, so each way starts afresh.
    const auto hideMarks = [&](const char* way) {
        ASSERT_EQ(table().itemCount(), 1) << way;
        EXPECT_EQ(table().itemAt(0)->layerName(), "外墙") << way << ": prices may depend on it";
        run({"hidemark"});
        EXPECT_FALSE(current()->findSymbol(OdDbTableType::Layer, "外墙").data<LayerData>()->off) << way;
        EXPECT_TRUE(marksOf(table().model())->markLayerId("外墙").data<LayerData>()->off) << way;
        run({"showmark"});
        run({"close"});
    };
    // A namesake in another folder is asked about before its data are taken over.
    expectButton("是");
    open(makeRevision("new/plan.dwg", true));
    hideMarks("taken over at the opening");
    open(makeRevision("other.dwg", true));
    importDataFile(data, "加载数据成功");
    hideMarks("loaded");
    // This overwrites the plan in place, so its data come back by the path and without a question.
    open(makeRevision("old/plan.dwg", true));
    hideMarks("the file was replaced");
}

TEST_F(QuantityData, AreSavedBeforeAnOpeningHoldsUpTheAutoSave) {
    const QString path = makeDrawing("plan.dwg");
    open(path);
    measure();
    expectDialog([&](QDialog& dialog) {
        // Checked while the dialog is still up: the open command must write the data first,
        // because the automatic save can't run as long as the dialog waits.
        EXPECT_TRUE(QFile::exists(fileOf(path)));
        dialog.reject();
    });
    run({"open"});
}

TEST_F(QuantityData, ANewDrawingThatWasMeasuredAsksForANameBeforeItCloses) {
    run({"new", "Yes", "Metric"});
    measure();
    expectBox("保存", QMessageBox::Yes);
    // The first round gives no name, and the drawing with its measurement has to stay open.
    expectFileDialog({});
    run({"close"});
    ASSERT_TRUE(current());

    expectBox("保存", QMessageBox::Yes);
    expectFileDialog(home.path("named.dwg"));
    run({"close"});
    EXPECT_FALSE(current());
    open(home.path("named.dwg"));
    EXPECT_EQ(table().itemCount(), 1);
}

TEST_F(QuantityData, AFailedSaveStopsTheCloseAndCanBeTriedAgain) {
    const QString path = makeMeasuredDrawing("plan.dwg"), file = fileOf(path);
    open(path);
    measure();
    ASSERT_TRUE(QFile::remove(file) && QDir().mkdir(file));
    // Cancel means that the close is given up, not that the data are.
    expectBox("未能保存", QMessageBox::Cancel);
    run({"close"});
    ASSERT_TRUE(current());

    expectDialog([&](QDialog& dialog) {
        // The obstacle goes while the box is still waiting, so the Retry that follows finds a free
        // place.
        QDir().rmdir(file);
        static_cast<QMessageBox&>(dialog).button(QMessageBox::Retry)->click();
    });
    run({"close"});
    EXPECT_FALSE(current());
    open(path);
    // One item from before and one measured after opening: the failed attempt has cost neither.
    EXPECT_EQ(table().itemCount(), 2);
}

TEST_F(QuantityData, NewerDataGoOnlyAfterTwoYesesAGoodReadAndABackup) {
    const QString path = makeMeasuredDrawing("plan.dwg");
    // Version 1.10 is newer than 1.4 because the parts are compared as numbers, 10 against 4. Read
    // as text or as a decimal fraction it would pass for older.
    changeData(path, "\"1.4\"", "\"1.10\"");
    const QByteArray data = *readWholeFile(fileOf(path)), drawing = home.read("plan.dwg");

    // A No to the second question leads back to the first, which then has to be answered once
    // more.
    expectButton("继续打开");
    expectBox("确认直接覆盖", QMessageBox::No);
    expectButton("放弃打开");
    run({"open", path});
    expectDialog([](QDialog& dialog) {
        // Enter goes to whatever has the focus when the dialog opens, and so tries the default
        // answer of a hasty user.
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
        QCoreApplication::sendEvent(dialog.focusWidget(), &enter);
    });
    run({"open", path});
    expectButton("继续打开");
    expectBox("确认直接覆盖", QMessageBox::Yes);
    expectBox("plan.dwg");
    // Both questions are answered with yes, but the drawing can't be read. The data file has to be
    // the same byte for byte, since overwriting waits for a good read.
    run({"open", home.write("plan.dwg", "junk")});
    EXPECT_FALSE(current());
    EXPECT_EQ(readWholeFile(fileOf(path)), data);

    expectButton("继续打开");
    expectBox("确认直接覆盖", QMessageBox::Yes);
    open(home.write("plan.dwg", drawing));
    EXPECT_EQ(table().itemCount(), 0);
    // Exactly one, so none of the attempts that were given up or failed has left a backup.
    EXPECT_EQ(backupCount(), 1);
}

TEST_F(QuantityData, UnreadableDataAreToldOfAndKept) {
    const QString path = makeMeasuredDrawing("plan.dwg");
    // Without its key the table's value has no name, and the file no longer reads as a whole.
    changeData(path, "\"DetailTable\":", "");
    expectBox("未能完整读取");
    open(path);
    EXPECT_EQ(backupCount(), 1);
}

TEST_F(QuantityData, AreCopiedFromANamesakeOrFromAnOpenDrawing) {
    makeMeasuredDrawing("old/plan.dwg");
    const QString path = makeDrawing("new/plan.dwg");
    for (const char* state : {"no data yet", "an entry whose file was never written"}) {
        // The first round has nothing to remove. In the second, the file saved by the first goes
        // while its index entry stays, and the namesake has to be offered again.
        QFile::remove(fileOf(path));
        expectButton("是");
        open(path);
        EXPECT_EQ(table().itemCount(), 1) << state;
        run({"close"});
    }

    // With the older plan out of the index, its data can't be offered again beside those of the
    // open drawing.
    WfQuantityFileIndex::instance()->removeMapping(home.path("old/plan.dwg"));
    open(path);
    measure();
    open(makeDrawing("other.dwg"));
    measure();
    expectButton("从最近");
    expectDialog([](QDialog& dialog) {
        const auto isReady = [&] { return dialog.findChild<WfButtonGroup*>()->firstButton()->isEnabled(); };
        auto* list = dialog.findChild<QTreeWidget*>();
        // NoUpdate moves the current row without selecting it, as keyboard focus does, and the
        // button has to follow the selection.
        list->setCurrentItem(list->topLevelItem(0), 0, QItemSelectionModel::NoUpdate);
        EXPECT_FALSE(isReady()) << "the keyboard has come to a row, which nobody has chosen";
        list->setCurrentItem(list->topLevelItem(0));
        EXPECT_TRUE(isReady());
        click(dialog, "确定");
    });
    expectBox("已有 1 条测量数据", QMessageBox::Yes);
    run({"import_table"});
    // The plan has one item from its file and one measured since, and both replace the single item
    // of other.dwg.
    EXPECT_EQ(table().itemCount(), 2);
}

TEST_F(QuantityData, OfAnOlderIssueLeaveTheMarksOfAComparisonAsTheyAre) {
    // The x of the first point serves as a label, by which differences() can tell later whose mark
    // an item is.
    const auto markDifference = [](double x) {
        addItem(WfItemType::difference, [&](WfQuantityDetailItem& item) {
            item.createSubItem(WfItemType::difference)->setPointList({{x, 0, 0}, {x, 9, 0}, {x + 9, 9, 0}});
        });
        table().itemAt(table().itemCount() - 1)->setCategory("直线-新增");
    };
    const auto differences = [] {
        std::vector<double> places;
        for (const WfQuantityDetailItem* item : table().items())
            if (item->type() == WfItemType::difference && item->category() == "直线-新增")
                places.push_back(item->subItem(1)->pointList().at(0).x);
        return places;
    };
    const QString older = makeMeasuredDrawing("old/plan.dwg");
    open(older);
    markDifference(10);
    run({"close"});
    const QString data = home.write("data.wfd", *readWholeFile(fileOf(older)));

    expectButton("是");
    // The older plan also had a difference mark. Only its measurement comes along, because the
    // mark belongs to a comparison of another issue.
    open(makeDrawing("new/plan.dwg"));
    EXPECT_EQ(table().itemCount(), 1) << "taken over at the opening";
    markDifference(20);
    // The table holds two items, but the question speaks of one, since the mark doesn't count as
    // measured.
    importDataFile(data, "加载数据成功", 1);
    EXPECT_EQ(table().itemCount(), 2);
    // The 20 marked here is kept, and the 10 in the file is left out.
    EXPECT_EQ(differences(), std::vector<double>{20});

    // A colleague has the same issue somewhere else.
    ASSERT_TRUE(QFile::copy(older, home.path("colleague.dwg")));
    // The colleague's file is an exact copy of the older plan, so it is the same issue and the
    // mark at 10 belongs to it.
    open(home.path("colleague.dwg"));
    importDataFile(data, "加载数据成功");
    EXPECT_EQ(differences(), std::vector<double>{10});

    // Data of older builds don't tell their issue.
    const QString unnamed = home.write("unnamed.wfd", readWholeFile(data)->replace("\"Issue\"", "\"Other\""));
    open(makeDrawing("other/plan 2.dwg"));
    importDataFile(unnamed, "加载数据成功");
    EXPECT_EQ(differences(), std::vector<double>{10}) << "nothing is lost";
    markDifference(30);
    importDataFile(unnamed, "加载数据成功", 1);
    // The second import replaces the measurement but neither drops the 30 nor adds the 10 a second
    // time.
    EXPECT_EQ(differences(), (std::vector<double>{10, 30})) << "nor replaced";
}

TEST_F(QuantityData, OfAPlanThatWasMovedSinceAreSaidToLieBesideIt) {
    makeMeasuredDrawing("old/plan.dwg");
    const QString data = home.write("data.wfd", *readWholeFile(fileOf(home.path("old/plan.dwg"))));
    // The new plan has nothing but a line from x = 5000 to 6000, while the item lies between 0 and
    // 40, so the two can't overlap.
    const QString moved = makeDrawing("new/plan.dwg", 0, [](OdDbDatabase& made) {
        LineData line;
        line.start = {5000, 0, 0};
        line.end = {6000, 100, 0};
        made.appendEntity(made.getModelSpaceId(), std::move(line));
    });
    expectButton("是");
    // The hint comes at the opening as well as after an import, each time with the name of the
    // command that moves the data.
    expectBox("可用“平移图纸”");
    open(moved);
    importDataFile(data, "可用“平移图纸”", 1);
}

TEST_F(QuantityData, OnAnExternalReferenceArentSaidToLieBesideThePlan) {
    makeMeasuredDrawing("old/plan.dwg");
    // One reference leads to a drawing that exists and one to a path where there is none. The
    // host's own line lies as far off as a moved plan would, but no hint is queued: the item may
    // lie on the reference, even if that can't be loaded.
    for (const QString& part : {makeDrawing("part.dwg"), home.path("missing.dwg")}) {
        // Folders named after the part keep the two hosts apart, while both remain namesakes of
        // the measured plan.
        const QString host = makeDrawing(QFileInfo(part).baseName() + "/plan.dwg", 0, [&](OdDbDatabase& made) {
            LineData frame;
            frame.start = {5000, 0, 0};
            frame.end = {6000, 100, 0};
            made.appendEntity(made.getModelSpaceId(), std::move(frame));
            addReferenceTo(part, made);
        });
        expectButton("是");
        open(host);
        EXPECT_EQ(table().itemCount(), 1);
    }
}

TEST_F(QuantityData, StayWhenTheirDrawingIsClosedWhileTheUserChoosesOthers) {
    makeMeasuredDrawing("other.dwg");
    const QString path = makeMeasuredDrawing("plan.dwg");
    const QByteArray own = *readWholeFile(fileOf(path));
    open(path);
    expectButton("从最近");
    expectDialog([](QDialog& dialog) {
        // The target of the import disappears while its dialog is open. Going on must not touch
        // the closed drawing, nor write the chosen data into its file.
        console().closeDatabase(current());
        dialog.findChild<QTreeWidget*>()->topLevelItem(0)->setSelected(true);
        click(dialog, "确定");
    });
    run({"import_table"});
    EXPECT_TRUE(allDialogsCame());
    EXPECT_EQ(readWholeFile(fileOf(path)), own);
}

TEST_F(QuantityData, OfANamesakeAreNotOfferedAgainToWhoRefusesThem) {
    makeMeasuredDrawing("old/plan.dwg");
    const QString path = makeDrawing("new/plan.dwg");
    // One refusal is queued for two openings, so a second question would find no answer.
    expectButton("否");
    for (int time = 0; time < 2; ++time) {
        open(path);
        run({"close"});
    }
    EXPECT_TRUE(allDialogsCame());
    // A refusal holds for the drawing that gave it, and another namesake is asked afresh.
    expectButton("是");
    open(makeDrawing("newer/plan.dwg"));
}

TEST_F(QuantityData, AreExportedWhereTheirFilesAreKeptAndNotWhereABackupLay) {
    const QString backup = home.write("hidden/plan.wfd", *readWholeFile(fileOf(makeMeasuredDrawing("plan.dwg"))));
    open(home.path("plan.dwg"));
    importDataFile(backup, "加载数据成功", 1);
    expectDialog([](QDialog& dialog) {
        // Loading a backup must not turn its folder into the place where exports are suggested.
        EXPECT_FALSE(static_cast<QFileDialog&>(dialog).directory().path().endsWith("hidden"));
        dialog.reject();
    });
    run({"export_table"});
}

TEST_F(QuantityData, ADataFileCarriesThemAndNoOtherFileChangesThem) {
    // The additional dot and the Chinese characters have to survive in the name of the file inside
    // the archive.
    const QString source = makeMeasuredDrawing("图纸.a.dwg");
    open(source);
    measure();
    // The name is given without an ending, and the export adds .cbd.
    expectFileDialog(home.path("data"));
    expectBox("数据导出成功");
    run({"export_table"});
    const QByteArray data = *readWholeFile(fileOf(source)), archive = home.read("data.cbd");
    // The script unpacks the archive with an independent reader. It fails unless there is exactly
    // one entry, with the bytes of the data file and a name in which the file's path ends; exit
    // code 0 means that both conditions hold.
    const QStringList unzip{"-c",
                            "import sys, zipfile; z = zipfile.ZipFile(sys.argv[1]); (n,) = z.namelist();"
                            "sys.exit(z.read(n) != open(sys.argv[2], 'rb').read() or not sys.argv[2].endswith(n))",
                            home.path("data.cbd"), fileOf(source)};
    EXPECT_EQ(QProcess::execute("python3", unzip), 0);

    open(makeDrawing("renamed.dwg"));
    measure();
    // In turn: bytes that are no archive, a good archive with foreign content, one damaged in the
    // middle, and one from a higher version. The copy through QByteArray is needed because
    // replace() changes the array it is called on.
    const std::pair<QByteArray, const char*> refused[] = {
        {"no archive", "格式不正确"},
        {*packDataArchive("notes.txt", "text"), "格式不正确"},
        {QByteArray(archive).replace(archive.size() / 2, 4, "oops"), "格式不正确"},
        {*packDataArchive("a", QByteArray(data).replace("\"1.4\"", "\"2.0\"")), "版本高于"}};
    for (const auto& [bytes, message] : refused) {
        importDataFile(home.write("bad.cbd", bytes), message);
        // A refused file must leave the item of this drawing alone, and no question about
        // replacing comes before the refusal.
        EXPECT_EQ(table().itemCount(), 1);
    }
    importDataFile(home.path("data.cbd"), "加载数据成功", 1);
    EXPECT_EQ(table().itemCount(), 2);
    // The replaced item has to be found in a backup.
    EXPECT_GE(backupCount(), 1);
}

TEST_F(QuantityData, StayWhenTheUserGivesUpReplacingThemOrPlacingOthersOnHisLayouts) {
    const auto pressEnter = [](QDialog& dialog) {
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
        // Without a focused widget the key goes to the dialog itself, since sendEvent() needs a
        // receiver.
        QCoreApplication::sendEvent(dialog.focusWidget() ? dialog.focusWidget() : &dialog, &enter);
    };
    const auto giveUp = [=](QDialog& dialog) {
        pressEnter(dialog);
        // Enter alone must not accept the choice of layouts, because items without a layout could
        // be lost by it.
        EXPECT_TRUE(dialog.isVisible()) << "a hasty Enter must not leave any behind";
        dialog.reject();
    };
    const QString other = makeMeasuredDrawing("other.dwg"), path = makeMeasuredDrawing("plan.dwg");
    // Gives the items of the other drawing a layout handle that plan.dwg doesn't have, so an
    // import has to ask where they belong.
    changeData(other, "\"0\"", "\"4294967449\"");
    const QByteArray own = *readWholeFile(fileOf(path));
    open(path);
    expectButton("从数据文件");
    expectFileDialog(home.write("other.wfd", *readWholeFile(fileOf(other))));
    expectBox("已有 1 条测量数据", QMessageBox::Yes);
    expectDialog(giveUp);
    run({"import_table"});
    expectButton("从最近");
    chooseFirstRow(1, "确定");
    expectBox("已有 1 条测量数据", QMessageBox::Yes);
    expectDialog(giveUp);
    run({"import_table"});
    expectButton("从最近");
    chooseFirstRow(1, "确定");
    // Here Enter meets the question about replacing, and its default must not be the Yes.
    expectDialog(pressEnter);
    run({"import_table"});

    EXPECT_TRUE(allDialogsCame());
    // Three imports were given up at different points, one from a file and two from the list, and
    // the saved data have to be unchanged to the byte.
    EXPECT_EQ(readWholeFile(fileOf(path)), own);
    EXPECT_EQ(table().itemCount(), 1);
}

TEST_F(QuantityData, ItemsOfALostLayoutGoWhereTheUserSays) {
    const QString path = makeDrawing("plan.dwg");
    const OdDbHandle layout = open(path)->layouts().back().data<LayoutData>()->block.handle();
    table().model()->announceLayout(layout);
    measure();
    run({"close"});
    // Handle and name are both changed, so neither leads to the sheet any more and only the user
    // can tell.
    changeData(path, '"' + QByteArray::number(quint64(layout)) + '"', "\"4294967449\"");
    changeData(path, "\"Layout1\"", "\"Old\"");

    // Who gives up is asked again, also after a save.
    expectDialog([](QDialog& dialog) { dialog.reject(); });
    open(path);
    measure();
    run({"close"});

    expectDialog([](QDialog& dialog) {
        QComboBox* lastRow = dialog.findChildren<QComboBox*>().last();
        // The choice starts at "none", so a plain confirmation assigns nothing; index 1 is the
        // first real choice.
        EXPECT_EQ(lastRow->currentText(), "不指定");
        lastRow->setCurrentIndex(1);
        click(dialog, "确定");
    });
    open(path);
    // Item 0 is the one from before the loss, as the second was measured after the first refusal.
    EXPECT_EQ(table().itemAt(0)->layoutHandle(), layout);
}

TEST_F(QuantityData, ItemsStayOnTheirSheetsInTheNextRevision) {
    // Each row is a revision of a plan with A-1, A-2 and A-3. sheetsOfItems tells where the three
    // items have to be found, in the order of measuring; an empty name stands for an item without
    // a sheet. With "all names" only the handles can lead there, with "numbers" only the names.
    const struct {
        const char* change;
        int lines; ///< Each of them gets a handle, and so moves those of the later sheets.
        QStringList sheets, sheetsOfItems;
        const char* message;
    } revisions[] = {
        {"nothing", 1, {"A-1", "A-2", "A-3"}, {"A-1", "A-2", "A-3"}, ""},
        {"numbers", 9, {"A-1", "A-2", "A-3"}, {"A-1", "A-2", "A-3"}, ""},
        {"order", 1, {"A-3", "A-2", "A-1"}, {"A-1", "A-2", "A-3"}, ""},
        {"all names", 1, {"X", "Y", "Z"}, {"X", "Y", "Z"}, ""},
        {"case and blanks, with the order", 1, {"a-2", "A-3 ", "A-1"}, {"A-1", "a-2", "A-3 "}, ""},
        {"one is gone", 1, {"A-1", "A-3"}, {"A-1", "", "A-3"}, "A-2"},
    };
    for (const auto& [change, lines, sheets, sheetsOfItems, message] : revisions) {
        SCOPED_TRACE(change);
        const QString path = makePlan({"A-1", "A-2", "A-3"});
        const OdDbDatabase* drawing = open(path);
        for (const char* sheet : {"A-1", "A-2", "A-3"}) {
            // One item goes on each sheet, so one that moves to a wrong sheet shows up in the
            // list.
            table().model()->announceLayout(drawing->findLayout(sheet).data<LayoutData>()->block.handle());
            measure();
        }
        run({"close"});
        const QByteArray data = *readWholeFile(fileOf(path));

        // Written over the same path, as a new revision would be.
        makePlan(sheets, lines);
        for (const bool isAgain : {false, true}) {
            // A lost sheet is reported at the first opening and not repeated at the second.
            if (*message && !isAgain)
                expectBox(QString("已保留，布局恢复后会重新出现：") + message);
            open(path);
            EXPECT_EQ(sheetsOfItemsIn(*current()), sheetsOfItems);
            run({"close"});
        }
        // The data file has to take up the names of this revision, so that the next one can be
        // matched against them.
        for (const QString& sheet : sheets)
            EXPECT_TRUE(readWholeFile(fileOf(path))->contains("\"nam\":\"" + sheet.toUtf8() + '"'))
                << "for the one after";
        // Into a drawing that has none, what finds no sheet isn't taken.
        WfQuantityFileIndex::instance()->removeMapping(path);
        open(path);
        expectButton("从数据文件");
        expectFileDialog(home.write("data.wfd", data));
        if (*message)
            expectBox(QString("不会加载，布局恢复后也不会出现：") + message);
        expectBox("加载数据成功");
        run({"import_table"});
        // Unlike the opening, an import drops items without a sheet, so their empty places are
        // removed from the expected list.
        QStringList taken = sheetsOfItems;
        taken.removeAll("");
        EXPECT_EQ(sheetsOfItemsIn(*current()), taken);
        run({"close"});
        // Takes the data of this round out of the way of the next.
        WfQuantityFileIndex::instance()->removeMapping(path);
    }
}

TEST_F(QuantityData, WhatWasMeasuredOnASheetThatIsGoneGoesToNoOtherAndComesBackWithIt) {
    // Nothing is measured on the sheet that takes over its handle.
    const QString path = makePlan({"A-1", "A-2", "A-3"});
    const OdDbHandle sheet = open(path)->findLayout("A-2").data<LayoutData>()->block.handle();
    table().model()->announceLayout(sheet);
    measure();
    run({"close"});
    const auto chooseNone = [](QDialog& dialog) {
        for (const QComboBox* choice : dialog.findChildren<QComboBox*>())
            EXPECT_EQ(choice->currentText(), "不指定");
        click(dialog, "确定");
    };
    // First the sheet is missing, then a new one appears as well, and at last it returns in
    // another order. The second value is the sheet where the item has to be found, empty while
    // there is none.
    const std::pair<QStringList, const char*> revisions[] = {
        {{"A-1", "A-3"}, ""}, {{"A-1", "A-3", "A-4"}, ""}, {{"A-2", "A-3", "A-1"}, "A-2"}};
    for (const auto& [sheets, found] : revisions) {
        makePlan(sheets);
        // Only the new sheet may be the old one under another name, and one answer is enough.
        if (sheets.contains("A-4"))
            expectDialog(chooseNone);
        else if (!*found)
            expectBox("A-2");
        // The second opening has no answer queued, so neither the message nor the question may
        // come again.
        for (int time = 0; time < 2; ++time) {
            open(path);
            EXPECT_EQ(sheetsOfItemsIn(*current()), QStringList(found));
            run({"close"});
        }
    }
}

TEST_F(QuantityData, AlsoTheLastOfManySheetsCanBeChosenForThoseOfALostOne) {
    const QString path = makePlan({"A-1", "A-2", "A-3"});
    const OdDbHandle lost = open(path)->findLayout("A-2").data<LayoutData>()->block.handle();
    table().model()->announceLayout(lost);
    measure();
    run({"close"});
    // Two old sheets and forty new ones make 42, enough rows to outgrow a screen.
    QStringList sheets{"A-1", "A-3"};
    for (int number = 1; number <= 40; ++number)
        sheets << QString("B-%1").arg(number);
    makePlan(sheets);

    expectDialog([](QDialog& dialog) {
        QComboBox* lastRow = dialog.findChildren<QComboBox*>().last();
        // Only after scrolling can the last row show, and it must be wholly visible together with
        // a button while the dialog stays lower than the screen.
        dialog.findChild<QScrollArea*>()->ensureWidgetVisible(lastRow);
        EXPECT_LT(dialog.height(), dialog.screen()->availableSize().height());
        for (const QWidget* widget : std::initializer_list<QWidget*>{lastRow, dialog.findChild<QAbstractButton*>()})
            EXPECT_EQ(widget->visibleRegion().boundingRect(), widget->rect());
        // Index 1 in the last row is what brings the item to B-40.
        lastRow->setCurrentIndex(1);
        click(dialog, "确定");
    });
    open(path);
    EXPECT_EQ(sheetsOfItemsIn(*current()), QStringList("B-40"));
}

TEST_F(QuantityData, ScalesStayWithTheirSheetsInTheNextRevision) {
    const QString path = makePlan({"A-1", "A-2", "A-3"});
    const auto sheet = [](const char* name) { return current()->findLayout(name).data<LayoutData>()->block.handle(); };
    open(path);
    WfQuantityScaleManager& scales = *table().scaleManager();
    // Different factors, 20 and 30, so that a scale landing on the wrong sheet is noticed.
    scales.setCurrentScale(sheet("A-2"), scales.addScale({}, sheet("A-2"), 20));
    scales.setCurrentScale(sheet("A-3"), scales.addScale({}, sheet("A-3"), 30));
    measure();
    run({"close"});
    // A-2 is missing from the first revision and back in the second, where its factor of 20 has to
    // be found although the plan was saved without it in between.
    for (const QStringList& sheets : {QStringList{"A-1", "A-3"}, {"A-3", "A-2"}}) {
        makePlan(sheets);
        open(path);
        for (const auto& [name, factor] : {std::pair("A-2", 20), {"A-3", 30}}) {
            if (sheets.contains(name)) {
                EXPECT_EQ(table().scaleManager()->currentScaleFactor(sheet(name)), factor);
            }
        }
        run({"close"});
    }
}

TEST_F(QuantityData, SummaryRowsOfASheetThatIsGoneComeBackWithItThoughNothingWasMeasuredThere) {
    const QString path = makePlan({"A-1", "A-2", "A-3"});
    const auto rowsOn = [](const char* sheet) {
        return table().model()->collectTable(0)->rowCount(
            current()->findLayout(sheet).data<LayoutData>()->block.handle());
    };
    open(path);
    // This item lies in the model, so nothing is measured on A-2 and only the row added by hand
    // ties data to it.
    measure();
    const OdDbHandle sheet = current()->findLayout("A-2").data<LayoutData>()->block.handle();
    table().model()->collectTable(0)->addManualRow({"by hand"}, sheet);
    run({"close"});
    // No dialog is queued for any of these, not even with the new A-4: without measurements on the
    // lost sheet there is nothing to ask.
    for (const QStringList& sheets : {QStringList{"A-1", "A-3"}, {"A-1", "A-3", "A-4"}, {"A-3", "A-2", "A-1"}}) {
        makePlan(sheets);
        for (int time = 0; time < 2; ++time) {
            open(path);
            for (const QString& name : sheets)
                EXPECT_EQ(rowsOn(name.toUtf8()), name == "A-2") << name.toStdString();
            run({"close"});
        }
    }
}

TEST_F(QuantityData, ALinkSelectsItsItemAndRunsNothingElse) {
    // No drawing is open yet, so the link can only ask for one.
    expectBox("请打开翎索");
    run({"locate", "check/?cbid=1"});
    open(makeDrawing("plan.dwg"));
    measure();
    WfQuantityDetailItem* item = measure();
    // The id is found with or without the address before it, among empty parts and before trailing
    // ones, and the last cbid wins over the 77. A second equals sign or a key in capitals finds
    // nothing.
    const std::pair<QString, bool> links[] = {
        {"corbelund://check/?cbid=%1", true}, {"cbid=%1", true},    {"a=1&&cbid=77&cbid=%1&", true},
        {"cbid=%1&\" close \"", true},        {"cbid=%1=3", false}, {"CBID=%1", false}};
    for (const auto& [link, locates] : links) {
        // Cleared each time, or the hit of the link before would pass for one of this link.
        table().setSelectedItems({});
        run({"locate", link.arg(item->id())});
        // One link carries the name of the close command in quotes; the drawing being still open
        // shows that it wasn't run.
        ASSERT_TRUE(current());
        EXPECT_EQ(table().selectedItems(), locates ? WfQuantityItemList{item} : WfQuantityItemList())
            << qPrintable(link);
    }
    expectBox("未能找到");
    run({"locate", "cbid=abc"});
}

TEST_F(QuantityData, ALinkOpensTheTableAndLeadsToTheLayoutOfItsItem) {
    const OdDbHandle sheet = open(makeDrawing("plan.dwg"))->layouts().back().data<LayoutData>()->block.handle();
    table().model()->announceLayout(sheet);
    WfQuantityDetailItem* item = measure();
    // Goes back to the model, so that the link has to change the layout itself to reach the item.
    table().model()->announceLayout(0);
    run({"locate", QString("cbid=%1").arg(item->id())});
    EXPECT_TRUE(getIqQuantityTableSystem()->isPanelVisible());
    EXPECT_EQ(table().model()->currentLayout(), sheet);
    EXPECT_EQ(marksOf(table().model())->markCount(), 1);
    EXPECT_TRUE(item->isSelected());
}
