#include "tests/core_support/measure_test.h"

#include "core/drawing/drawing_queries.h"
#include "core/drawing/navigation.h"
#include "core/host/host_services.h"
#include "core/layers/layer_operations.h"
#include "core/mainwindow/main_window.h"
#include "core/measure/adjustments/explode_helper.h"
#include "core/measure/adjustments/translate_dialogs.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/db/dump.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/host_services.h"
#include "kit/db/xdata.h"
#include "kit/gi/vectorizer.h"
#include "kit/gs/abstract_view.h"
#include "tests/support/paths.h"
#include "tests/support/pictures.h"

#include <QAbstractButton>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QStatusBar>

class Adjustments : public MeasureTest {
protected:
    /// Answers the box with that text.
    void answerBox(const QString& text, const QString& answer) {
        atDialog([=](QDialog& dialog) {
            auto* box = qobject_cast<QMessageBox*>(&dialog);
            ASSERT_TRUE(box) << qPrintable(dialog.windowTitle());
            EXPECT_TRUE(box->text().contains(text)) << qPrintable(box->text());
            QMetaObject::invokeMethod(button(dialog, answer), "click", Qt::QueuedConnection);
        });
    }
    void declineCopy() { answerBox("是否另存一份", "暂不保存"); }
    static void addText(const QString& text, const OdGePoint2d& at) {
        WfQuantityDetailItem* item = addItem(WfItemType::text);
        item->setValue("_theight_", 5);
        WfQuantityDetailSubItem* part = item->createSubItem(WfItemType::text);
        part->setPosition(at.x, at.y);
        part->setText(text);
    }
    void exportTo(const QString& path) {
        atDialog(
            [](QDialog& dialog) { QMetaObject::invokeMethod(button(dialog, "确定"), "click", Qt::QueuedConnection); });
        atDialog([path](QDialog& dialog) {
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(path);
            QMetaObject::invokeMethod(&dialog, "accept", Qt::QueuedConnection);
        });
    }
    const OdDbObjectIdArray& modelSpace() const {
        return plan.database->getModelSpaceId().data<BlockRecordData>()->entities;
    }
    size_t livingEntities(OdDbObjectId block) const {
        const OdDbObjectIdArray& all = block.data<BlockRecordData>()->entities;
        return size_t(std::count_if(all.begin(), all.end(), [](OdDbObjectId id) { return id.isValid(); }));
    }
};

TEST_F(Adjustments, ExplodingAReferenceKeepsThePictureAndIsOneStepOfUndo) {
    const OdDbObjectId block = plan.beginBlock("Desk");
    plan.add(line({0, 0}, {40, 0}), 1);
    plan.add(line({0, 0}, {0, 20}), 1);
    plan.endBlock();
    const OdDbObjectId desk = plan.add(reference(block, {60, -30}), 7);
    const size_t before = livingEntities(plan.database->getModelSpaceId());

    clickAt({{80, -30}});
    rightClick();
    answerBox("本次打散1个图形", "OK");
    declineCopy();
    run("explode_drawing");
    EXPECT_FALSE(desk.isValid());
    EXPECT_EQ(livingEntities(plan.database->getModelSpaceId()), before + 1);
    EXPECT_TRUE(shows(kRed, {80, -30}));
    run("_u");
    EXPECT_TRUE(desk.isValid());
    EXPECT_EQ(livingEntities(plan.database->getModelSpaceId()), before);

    run("select Last ^J");
    answerBox("本次打散1个图形", "OK");
    run("explode_drawing");
    EXPECT_FALSE(desk.isValid());
    EXPECT_TRUE(console().workingSelectionSet()->isEmpty());

    rightClick();
    answerBox("本次打散0个图形", "OK");
    run("explode_drawing");
    escape();
    run("explode_drawing");
}

/// What covers something goes on covering it, also in the copy that is saved.
TEST_F(Adjustments, PiecesAreDrawnWhereTheirEntityWas) {
    const OdDbObjectId sign = plan.beginBlock("Sign");
    plan.add(solidHatch({rectangle(0, 0, 20, 20)}), 1);
    plan.add(solidHatch({rectangle(5, 5, 10, 10)}), 3);
    plan.endBlock();
    const auto addPile = [&](double x, int lowest = 5, int topmost = 6) {
        OdDbObjectIdArray pile{plan.add(solidHatch({rectangle(x, -40, 20, 20)}), lowest)};
        pile.push_back(plan.add(reference(sign, {x, -40})));
        pile.push_back(plan.add(solidHatch({rectangle(x, -40, 20, 20)}), topmost));
        return pile;
    };
    const auto expectPiles = [&](const OdDbDatabase& drawing, const std::vector<double>& places) {
        const OdDbObjectIdArray order = odgiDrawOrder(drawing.getModelSpaceId());
        for (const double x : places) {
            std::vector<int> colors;
            for (const OdDbObjectId id : order)
                if (const auto* hatch = id.data<HatchData>())
                    if (std::abs(extentsOf(*hatch, &drawing).center().x - x - 10) < 1)
                        colors.push_back(hatch->color.colorIndex());
            EXPECT_EQ(colors, (std::vector<int>{5, 1, 3, 6})) << x;
        }
    };
    const auto expectPilesInCopies = [&](const std::vector<double>& places) {
        expectPiles(*plan.database, places);
        for (const OdDb::SaveType type : {OdDb::kDwg, OdDb::kDxf}) {
            const QString path = home.path("copy");
            plan.database->writeCopy(odCreateFile(path), {type});
            expectPiles(*plan.database->appServices()->readFile(path), places);
        }
    };
    const OdDbObjectIdArray pile = addPile(60), next = addPile(90);
    WfExplodeHelper(*plan.database).explodeEntities({next[1], pile[1]});
    expectPilesInCopies({60, 90});

    // With a stored order, which turns one of them over.
    const OdDbObjectIdArray upsideDown = addPile(120, 6, 5), last = addPile(150);
    SortentsTableData table;
    table.block = plan.database->getModelSpaceId();
    table.entries = {{upsideDown[0], upsideDown[2].handle()}, {upsideDown[2], upsideDown[0].handle()}};
    const OdDbObjectId stored =
        plan.database->addToDictionary(ensureExtension(table.block), "ACAD_SORTENTS", std::move(table));
    const QByteArray before = dumpDrawing(*plan.database);
    WfExplodeHelper(*plan.database).explodeEntities({upsideDown[1], last[1]});
    expectPilesInCopies({120, 150});
    std::set<OdDbHandle> handles;
    for (const SortentsTableData::Entry& entry : stored.data<SortentsTableData>()->entries)
        EXPECT_TRUE(handles.insert(entry.sortHandle).second) << "other programs may not know which of two goes first";
    plan.database->undo();
    EXPECT_EQ(dumpDrawing(*plan.database), before);
    plan.database->redo();
    expectPiles(*plan.database, {120, 150});
}

TEST_F(Adjustments, PiecesStayOnTheSheetOfTheirReference) {
    const OdDbObjectId block = plan.beginBlock("Stamp");
    plan.add(line({0, 0}, {40, 0}), 1);
    plan.endBlock();
    const OdDbObjectId sheet = plan.database->layouts()[1].data<LayoutData>()->block;
    plan.drawInto(sheet);
    plan.add(reference(block, {20, 10}), 7);
    clickLayoutTab(1);
    const size_t onSheet = livingEntities(sheet), inModel = livingEntities(plan.database->getModelSpaceId());
    atWait([] { click(pixelOf({40, 10, 0})); });
    rightClick();
    answerBox("本次打散1个图形", "OK");
    declineCopy();
    run("explode_drawing");
    EXPECT_EQ(livingEntities(sheet), onSheet);
    EXPECT_EQ(livingEntities(plan.database->getModelSpaceId()), inModel);
    EXPECT_TRUE(sheet.data<BlockRecordData>()->entities.back().data<LineData>());
}

TEST_F(Adjustments, AWindowOnASheetExplodesThePaperAndNotThePlanInItsViewports) {
    const OdDbObjectId block = plan.beginBlock("Stamp");
    plan.add(line({0, 0}, {40, 0}), 1);
    plan.endBlock();
    const OdDbObjectId inModel = plan.add(reference(block, {60, -15}), 7);
    plan.drawInto(plan.database->layouts()[1].data<LayoutData>()->block);
    const OdDbObjectId onSheet = plan.add(reference(block, {130, 100}), 7);
    clickLayoutTab(1);
    gsView().setView({148, 105, 1}, {148, 105, 0}, OdGeVector3d::kYAxis, 320, 180);
    clickAt({{20, 190}, {280, 20}});
    rightClick();
    answerBox("本次打散1个图形", "OK");
    declineCopy();
    run("explode_drawing");
    EXPECT_FALSE(onSheet.isValid());
    EXPECT_TRUE(inModel.isValid());
}

TEST_F(Adjustments, AHatchSplitsIntoItsOuterLoopsWithTheirHoles) {
    HatchData hatch = solidHatch({rectangle(65, -25, 10, 10), rectangle(60, -30, 40, 20), rectangle(110, -30, 40, 20)});
    HatchLoopData ellipse;
    HatchEdgeData& edge = ellipse.edges.emplace_back();
    edge.type = HatchEdgeData::EllipticArc;
    edge.center = {130, -20};
    edge.majorAxis = {8, 0};
    edge.axisRatio = 0.5;
    edge.endAngle = Od2PI;
    hatch.loops.push_back(ellipse);
    EXPECT_EQ(hatchLoopGroups(hatch), (std::vector<std::vector<size_t>>{{0, 1}, {2, 3}}));

    const double area = areaOf(hatch);
    const OdDbObjectId id = plan.add(std::move(hatch), 1);
    WfExplodeHelper helper(*plan.database);
    helper.explodeEntities({id, modelSpace().front()});
    EXPECT_EQ(helper.explodedCount(), 1);
    const OdDbObjectIdArray all = modelSpace();
    EXPECT_NEAR(areaOf(*all[all.size() - 1].data<HatchData>()) + areaOf(*all[all.size() - 2].data<HatchData>()), area,
                1e-6);

    WfExplodeHelper again(*plan.database);
    again.explodeEntities({all.back()});
    EXPECT_EQ(again.explodedCount(), 0) << "a loop with its holes is one piece";
}

TEST_F(Adjustments, TheDrawingMovesToAPickedOrTypedPoint) {
    const OdDbObjectId room = modelSpace().front();
    const OdGeExtents3d before = extentsOf(*room.data<EntityData>(), plan.database);
    declineCopy();
    run("translate_drawing 0,0 123456.5,-65432.25,3 ^C");
    EXPECT_TRUE(isNear(extentsOf(*room.data<EntityData>(), plan.database).minPoint(),
                       before.minPoint() + OdGeVector3d(123456.5, -65432.25, 3)));
    run("_u");

    clickAt({{60, -30}});
    atWait([this] {
        option("手工输入目标点")->click();
        QTimer::singleShot(0, [this] {
            auto* dialog = mainWindow().findChild<WfInputCoordDialog*>();
            ASSERT_TRUE(dialog);
            option("图上指定目标点")->click();
        });
    });
    atWait([this] {
        EXPECT_FALSE(mainWindow().findChild<WfInputCoordDialog*>());
        option("手工输入目标点")->click();
        QTimer::singleShot(0, [this] {
            auto* dialog = mainWindow().findChild<WfInputCoordDialog*>();
            ASSERT_TRUE(dialog);
            const QList<QLineEdit*> fields = dialog->findChildren<QLineEdit*>();
            const AtNextDialog refuse([](QDialog& box) { box.accept(); });
            fields.at(0)->setText("12 m");
            button(*dialog, "确定")->click();
            EXPECT_TRUE(dialog->isVisible());
            fields.at(0)->setText(" 62.5 ");
            fields.at(1)->setText("7");
            button(*dialog, "确定")->click();
        });
    });
    run("translate_drawing");
    EXPECT_TRUE(isNear(extentsOf(*room.data<EntityData>(), plan.database).minPoint(),
                       before.minPoint() + OdGeVector3d(2.5, 37, 0)));
}

TEST_F(Adjustments, OnASheetTheDrawingStaysWhereItIs) {
    const OdDbObjectId room = modelSpace().front();
    const OdGeExtents3d before = extentsOf(*room.data<EntityData>(), plan.database);
    clickLayoutTab(1);
    answerBox("切换到模型", "OK");
    run("translate_drawing 0,0 10,10 ^C");
    EXPECT_TRUE(isNear(extentsOf(*room.data<EntityData>(), plan.database).minPoint(), before.minPoint()));
}

TEST_F(Adjustments, SheetsShowTheMovedDrawingAsBeforeAndSoAfterUndo) {
    const auto sheet = [] {
        clickLayoutTab(0);
        clickLayoutTab(1);
        return screen();
    };
    const QImage before = sheet();
    clickLayoutTab(0);
    declineCopy();
    run("translate_drawing 0,0 123456.5,-65432.25,3 ^C");
    EXPECT_EQ(differingPixels(sheet(), before), 0);
    // While the sheet is shown, too, and nobody has moved it since.
    for (const char* command : {"_u", "_mredo 1", "_u"}) {
        run(command);
        EXPECT_EQ(differingPixels(screen(), before), 0) << command;
        EXPECT_EQ(differingPixels(sheet(), before), 0) << command;
    }
}

TEST_F(Adjustments, TheScreenAndNamedViewsGoAlongWhereTheDrawingWouldBeGone) {
    ViewData view;
    view.name = "Room";
    view.camera.target = {7, 8, 0};
    const OdDbObjectId named = plan.database->addSymbol(ViewData(view)), shown = plan.database->activeViewportId();
    view.name = "Titles";
    view.isPaperSpace = true;
    const OdDbObjectId onPaper = plan.database->addSymbol(ViewData(view));
    const OdGsCamera before = gsView().camera();
    const auto expectMoved = [&](const OdGeVector3d& screen, const OdGeVector3d& drawing) {
        EXPECT_TRUE(isNear(gsView().camera().target, before.target + screen, 1e-6));
        EXPECT_TRUE(isNear(OdAbstractViewPE(shown.openObject()).camera().target, before.target + screen, 1e-6));
        EXPECT_NEAR(gsView().fieldWidth(), before.fieldWidth, 1e-6);
        EXPECT_TRUE(isNear(named.data<ViewData>()->camera.target, view.camera.target + drawing));
        EXPECT_TRUE(isNear(onPaper.data<ViewData>()->camera.target, view.camera.target));
    };
    declineCopy();
    const OdGeVector3d far(123456.5, -65432.25, 0), near(10, 5, 0);
    run("translate_drawing 0,0 123456.5,-65432.25 ^C");
    expectMoved(far, far);
    run("_u");
    expectMoved({}, {});
    run("_mredo 1");
    expectMoved(far, far);
    run("_u");
    // Who moves it by a little sees it move.
    run("translate_drawing 0,0 10,5 ^C");
    expectMoved({}, near);
    run("_u");
    expectMoved({}, {});
    // It is still found beside an empty place.
    panView(Adjustments::view(), {5000, 0});
    const OdGePoint3d beside = gsView().target();
    run("translate_drawing 0,0 123456.5,-65432.25 ^C");
    EXPECT_TRUE(isNear(gsView().target(), beside + far, 1e-6));
}

TEST_F(Adjustments, WhoTypesWhatTheStatusBarShowsGetsThere) {
    WfQuantityScaleManager& scales = *table().scaleManager();
    scales.setCurrentScale(0, scales.addScale({}, 0, 1000));
    plan.database->edit<ViewportRecordData>(plan.database->activeViewportId())->ucs = {
        {100, 0, 0}, {0, 1, 0}, {-1, 0, 0}};
    const OdDbObjectId room = modelSpace().front();
    const OdGePoint3d before = extentsOf(*room.data<EntityData>(), plan.database).minPoint();
    clickAt({{0, 0}});
    atWait([this] {
        point({60, -30});
        const QStringList shown = mainWindow().statusBar()->currentMessage().remove('(').split(", ");
        ASSERT_EQ(shown.size(), 3);
        option("手工输入目标点")->click();
        QTimer::singleShot(0, [this, shown] {
            auto* dialog = mainWindow().findChild<WfInputCoordDialog*>();
            ASSERT_TRUE(dialog);
            const QList<QLineEdit*> fields = dialog->findChildren<QLineEdit*>();
            fields.at(0)->setText(shown[0]);
            fields.at(1)->setText(shown[1]);
            button(*dialog, "确定")->click();
        });
    });
    declineCopy();
    run("translate_drawing");
    EXPECT_TRUE(
        isNear(extentsOf(*room.data<EntityData>(), plan.database).minPoint(), before + OdGeVector3d(60, -30, 0), 0.3));
}

TEST_F(Adjustments, RealPlansMoveAsAWholeAndStayThereWhenSaved) {
    SKIP_WITHOUT_SAMPLES();
    const OdGeVector3d displacement(123456.5, -65432.25, 0);
    const auto boxes = [](const OdDbDatabase& drawing) {
        std::map<OdDbHandle, OdGeExtents3d> all;
        for (const OdDbObjectId id : drawing.getModelSpaceId().data<BlockRecordData>()->entities)
            all[id.handle()] = id.isValid() ? extentsOf(*id.data<EntityData>(), &drawing) : OdGeExtents3d();
        return all;
    };
    OdStaticRxObject<OdDbHostAppServices> services;
    for (const char* name : {"pavilion-r12.dxf", "house.dxf", "desk.dwg"}) {
        const OdDbDatabasePtr drawing = services.readFile(sharedPath("samples/plans/") + name);
        const std::map<OdDbHandle, OdGeExtents3d> before = boxes(*drawing);
        const size_t blocks = drawing->symbols(OdDbTableType::Block).size();
        EXPECT_EQ(translateModelSpace(*drawing, displacement), 0);
        EXPECT_EQ(drawing->symbols(OdDbTableType::Block).size(), blocks) << "old pictures of dimensions";
        const OdStreamBufPtr stream = odMemoryStream();
        drawing->writeFile(stream, {});
        const OdDbDatabasePtr reopened = services.createDatabase(false);
        reopened->readFile(odMemoryStream(stream->contents()));
        std::map<OdDbHandle, OdGeExtents3d> after = boxes(*reopened);
        for (const auto& [handle, box] : before) {
            if (!box.isValidExtents())
                continue;
            EXPECT_TRUE(isNear(after[handle].minPoint(), box.minPoint() + displacement, 1e-3) &&
                        isNear(after[handle].maxPoint(), box.maxPoint() + displacement, 1e-3))
                << name << ' ' << std::hex << handle;
        }
    }
}

TEST_F(Adjustments, TextMarksBecomeTextsOfANewFileAndTheOldOneKeepsItsMeasurements) {
    OdDbDatabase& database = *plan.database;
    run("measure_line 0,0 10,0 ^C");
    exportTo(home.path("marks.dwg"));
    answerBox("未保存图形", "OK");
    run("export_to_drawing");
    EXPECT_FALSE(QFile::exists(home.path("marks.dwg")));

    addText("50%%c%\\U+2205", {60, -30});
    clickLayoutTab(1);
    addText("on paper", {20, 20});
    const QString original = database.getFilename();
    const size_t inModel = livingEntities(database.getModelSpaceId());
    exportTo(home.path("missing/marks.dwg"));
    answerBox("保存到图纸失败", "OK");
    run("export_to_drawing");
    EXPECT_EQ(table().itemCount(), 3);
    EXPECT_EQ(livingEntities(database.getModelSpaceId()), inModel);

    exportTo(home.path("marks.dwg"));
    run("export_to_drawing");
    EXPECT_EQ(table().itemCount(), 0);
    EXPECT_EQ(database.getFilename(), home.path("marks.dwg"));
    EXPECT_FALSE(database.isEdited());
    const auto* text = database.getModelSpaceId().data<BlockRecordData>()->entities.back().data<TextData>();
    ASSERT_TRUE(text);
    EXPECT_EQ(text->text, "50%%%%%%c%%%%%092U+2205");
    EXPECT_EQ(text->height, 5);
    EXPECT_EQ(
        database.layouts()[1].data<LayoutData>()->block.data<BlockRecordData>()->entities.back().data<TextData>()->text,
        "on paper");
}

TEST_F(Adjustments, TextsOfHiddenMarksAreSeenInTheNewFileAndInEachLaterOne) {
    addText("here", {60, -30});
    run("hidemark");
    exportTo(home.path("marks.dwg"));
    run("export_to_drawing");
    for (const char* when : {"exported", "saved again"}) {
        const OdDbDatabasePtr file = getHostServices()->readFile(home.path("marks.dwg"));
        const auto* text = file->getModelSpaceId().data<BlockRecordData>()->entities.back().data<TextData>();
        ASSERT_TRUE(text) << when;
        EXPECT_FALSE(text->layer.data<LayerData>()->off) << when;
        run("qsave");
    }
}

TEST_F(Adjustments, TextsWhoseLayerWasSwitchedOffByItselfStayHiddenInTheNewFile) {
    addText("seen", {60, -30});
    addText("hidden", {60, -50});
    WfQuantityDetailItem& hidden = *table().itemAt(1);
    hidden.setLayerName("Notes");
    hideItemLayer(*plan.database, hidden);
    exportTo(home.path("marks.dwg"));
    run("export_to_drawing");
    const OdDbDatabasePtr file = getHostServices()->readFile(home.path("marks.dwg"));
    const OdDbObjectIdArray& texts = file->getModelSpaceId().data<BlockRecordData>()->entities;
    for (const size_t fromEnd : {2, 1}) {
        const auto* text = texts[texts.size() - fromEnd].data<TextData>();
        ASSERT_TRUE(text);
        EXPECT_EQ(text->layer.data<LayerData>()->off, text->text == "hidden") << qPrintable(text->text);
    }
}

TEST_F(Adjustments, AnotherOpenDrawingGivesWayToTheTextsAndLeavesItsMeasurements) {
    const QString path = home.path("other.dwg");
    plan.database->writeCopy(odCreateFile(path), {});
    console().executeWords({"open", path});
    OdDbDatabase* other = console().currentDatabase();
    ASSERT_NE(other, plan.database);
    run("measure_line 0,0 10,0 ^C");
    ASSERT_EQ(lengths(), std::vector<double>{10});
    addText("there", {60, -30});
    run("hidemark");

    console().activateDatabase(plan.database);
    addText("here", {60, -30});
    exportTo(path);
    answerBox("other.dwg", "&Yes");
    run("export_to_drawing");
    EXPECT_TRUE(console().isTabClosed(other));
    EXPECT_EQ(console().currentDatabase(), plan.database);
    EXPECT_EQ(plan.database->getFilename(), path);
    EXPECT_EQ(lengths(), std::vector<double>({10, 0}));
    EXPECT_FALSE(modelSpace().back().data<TextData>()->layer.data<LayerData>()->off);
}

TEST_F(Adjustments, AClosedDrawingThatIsReplacedByTheTextsKeepsItsMeasurements) {
    const QString path = home.path("other.dwg");
    plan.database->writeCopy(odCreateFile(path), {});
    console().executeWords({"open", path});
    run("measure_line 0,0 10,0 ^C");
    run("close");
    addText("here", {60, -30});
    exportTo(path);
    answerBox("other.dwg", "&Yes");
    run("export_to_drawing");
    EXPECT_EQ(plan.database->getFilename(), path);
    EXPECT_EQ(lengths(), std::vector<double>{10});
}
