#include "tests/db/drawing_fixture.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/audit.h"
#include "kit/db/dim_vars.h"
#include "kit/db/dump.h"
#include "kit/db/exchange/complete.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/xdata.h"
#include "kit/ge/matrix.h"

#include <random>
#include <thread>

using Database = DrawingTest;

TEST_F(Database, NewDrawingIsCompleteSoundAndUnedited) {
    EXPECT_EQ(symbolName(db->header().vars.clayer), "0");
    EXPECT_EQ(symbolName(db->header().vars.dimstyle), "ISO-25");
    EXPECT_EQ(symbolName(db->activeViewportId()), "*Active");
    ASSERT_EQ(db->layouts().size(), 2u);
    EXPECT_TRUE(db->layouts()[0].open<OdDbLayout>()->isModelLayout());
    EXPECT_FALSE(db->isEdited() || db->hasUndo());
    EXPECT_EQ(services.createDatabase()->header().model.limmax, OdGePoint2d(12, 9));

    OdDbAuditInfo audit;
    db->auditDatabase(&audit);
    EXPECT_EQ(audit.numErrors(), 0);

    const QByteArray before = dumpDrawing(*db);
    OdDbLoader loader(*db, false, nullptr);
    completeDrawing(loader);
    EXPECT_EQ(dumpDrawing(*db), before);
}

TEST_F(Database, NamesAreCheckedAndFoundInAnyCase) {
    const OdDbObjectId wall = addSymbol<LayerData>("Wand-Ä墙");
    EXPECT_EQ(db->findSymbol(OdDbTableType::Layer, "wand-ä墙"), wall);
    EXPECT_EQ(errorOf([&] { addSymbol<LayerData>("WAND-Ä墙"); }), eDuplicateRecordName);
    for (const char* bad : {"", " a", "a ", "|a", "*", "a*", "a/b", "a\"", "a\tb", "a`"})
        EXPECT_EQ(errorOf([&] { addSymbol<LayerData>(bad); }), eInvalidName) << bad;

    const auto rename = [](OdDbObjectId layer, const OdString& name) {
        return errorOf([&] { layer.open<OdDbLayerTableRecord>()->setName(name); });
    };
    for (const OdString& bad : {OdString("ref|Wall"), OdString("*Wall"), OdString(256, 'w')})
        EXPECT_EQ(rename(wall, bad), eInvalidName) << bad.toStdString();
    LayerData fromReference;
    fromReference.name = "ref|Door";
    fromReference.dependent = true;
    EXPECT_EQ(rename(db->addSymbol(std::move(fromReference)), "Door"), eNotApplicable);

    wall.open<OdDbLayerTableRecord>()->setName(OdString(255, 'w'));
    EXPECT_TRUE(db->findSymbol(OdDbTableType::Layer, "Wand-Ä墙").isNull());
    db->undo();
    EXPECT_EQ(db->findSymbol(OdDbTableType::Layer, "Wand-Ä墙"), wall);
    EXPECT_EQ(rename(wall, "0"), eDuplicateRecordName);
    EXPECT_EQ(rename(db->header().layerZero, "x"), eNotApplicable);
}

TEST_F(Database, ErasingTakesWhatIsOwnedAndBringsBackOnlyThat) {
    const OdDbObjectId block = addSymbol<BlockRecordData>("Door");
    const OdDbObjectId kept = add(LineData(), block), erasedBefore = add(LineData(), block);
    const OdDbObjectId dictionary = ensureExtension(kept);
    ASSERT_EQ(db->erase(erasedBefore), eOk);
    ASSERT_EQ(db->erase(block), eOk);
    EXPECT_TRUE(kept.isErased() && dictionary.isErased());
    EXPECT_EQ(kept.ownerId(), block);
    EXPECT_FALSE(kept.openObject());
    EXPECT_EQ(errorOf([&] { db->edit<LineData>(kept); }), eWasErased);

    ASSERT_EQ(db->erase(block, false), eOk);
    EXPECT_TRUE(kept.isValid() && dictionary.isValid() && erasedBefore.isErased());
    EXPECT_EQ(db->erase(db->getModelSpaceId()), eNotApplicable);
    EXPECT_EQ(db->erase(db->header().layerZero), eNotApplicable);
}

TEST_F(Database, AnEntryReplacesOneOfItsNameAndErasesNothingThatBelongsElsewhere) {
    const OdDbObjectId names = ensureDictionary(db->getNamedObjectsDictionaryId(), "NAMES");
    const OdDbObjectId own = db->addToDictionary(names, "own", PlaceholderData()), line = add(LineData());
    db->edit<DictionaryData>(names)->entries.push_back({"damaged", line});
    for (const auto& [name, old] : {std::pair("own", own), {"damaged", line}}) {
        const OdDbObjectId next = db->addToDictionary(names, name, PlaceholderData());
        EXPECT_EQ(findInDictionary(names, {name}), next);
        EXPECT_EQ(old.isValid(), old == line);
        db->undo();
        EXPECT_EQ(findInDictionary(names, {name}), old);
        db->redo();
        EXPECT_EQ(findInDictionary(names, {name}), next);
    }
}

TEST_F(Database, OnlyTheUsersWorkCountsAsEdited) {
    const auto layer = db->header().layerZero.open<OdDbLayerTableRecord>();
    db->setCurrentLayout(db->layouts()[1]);
    db->setSysVar("LWDISPLAY", {OdResBuf::kDxfBool, int64_t(1)});
    layer->setIsLocked(false);
    EXPECT_FALSE(db->hasUndo());
    layer->setIsOff(true);
    EXPECT_TRUE(db->isChanged() && db->hasUndo());
    EXPECT_FALSE(db->isEdited());
    EXPECT_EQ(errorOf([&] { layer->setIsFrozen(true); }), eCannotFreezeCurrentLayer);

    db->setSysVar("LTSCALE", {OdResBuf::kRtDouble, 50.0});
    EXPECT_TRUE(db->isEdited());
    db->setCurrentLayout(db->layouts()[0]);
    db->undo();
    EXPECT_FALSE(db->isEdited());
    EXPECT_EQ(db->header().vars.ltscale, 1);
    EXPECT_TRUE(db->header().vars.tilemode) << "undoing one variable took back a quiet change of another";
}

TEST_F(Database, WhatATransactionSavesIsOnlySettledOnceItEndsWithThat) {
    const auto save = [&] { db->writeFile(odMemoryStream().get(), {}); };
    db->startTransaction();
    add(LineData());
    save();
    db->endTransaction();
    EXPECT_FALSE(db->isEdited());

    db->startTransaction();
    add(LineData());
    save();
    add(LineData());
    db->endTransaction();
    EXPECT_TRUE(db->isEdited());

    db->startTransaction();
    add(LineData());
    save();
    db->abortTransaction();
    EXPECT_TRUE(db->isEdited()) << "the file has one line more";
    add(LineData());
    EXPECT_TRUE(db->isEdited());
}

TEST_F(Database, AbortTakesBackTheInnerTransactionOnly) {
    const OdDbObjectId old = add(LineData());
    db->startTransaction();
    const OdDbObjectId outer = add(LineData());
    db->startTransaction();
    const OdDbObjectId inner = add(LineData());
    ASSERT_EQ(db->erase(old), eOk);
    EXPECT_EQ(errorOf([&] { db->undo(); }), eNotApplicable);
    db->abortTransaction();
    db->endTransaction();
    EXPECT_TRUE(old.isValid() && outer.isValid() && inner.isErased());
    db->undo();
    EXPECT_TRUE(old.isValid() && outer.isErased());
}

TEST_F(Database, RandomEditsUndoToTheStartAndRedoToTheEnd) {
    std::mt19937 random(7);
    const auto pick = [&](const OdDbObjectIdArray& ids) { return ids[random() % ids.size()]; };
    OdDbObjectIdArray entities{add(LineData())}, layers{addSymbol<LayerData>("first")};
    const OdDbObjectId paper = db->layouts()[1], tile = db->activeViewportId();
    db->setCurrentLayout(paper);
    const auto settledDump = [&] {
        const OdDbChangeScope quiet(*db, OdDbChangeMode::Quiet);
        db->setCurrentLayout(paper);
        db->edit<ViewportRecordData>(tile)->camera.height = 1;
        return dumpDrawing(*db);
    };
    db->undo();
    db->undo();
    const QByteArray start = settledDump();
    db->redo();
    db->redo();
    double outside = 0;

    for (int step = 0; step < 10000; ++step) {
        const double value = double(random() % 1000);
        const auto entity = pick(entities).open<OdDbEntity>();
        switch (random() % 12) {
        case 0: entities.push_back(add(line({value, 0, 0}, {0, value, 0}))); break;
        case 1: layers.push_back(addSymbol<LayerData>("L" + QString::number(step))); break;
        case 2: (void)db->erase(pick(entities), random() % 3); break;
        case 3: entity ? void(entity->edit()->layer = pick(layers)) : void(); break;
        case 4: entity ? entity->transformBy(OdGeMatrix3d::rotation(value, {0, 0, 1})) : void(); break;
        case 5: entity ? entity->setXData("APP" + QString::number(step % 3), {{1040, value}}) : void(); break;
        case 6: pick(layers).open<OdDbLayerTableRecord>()->setIsOff(random() % 2); break;
        case 7: db->edit<LayoutData>(paper)->paperWidth = value; break;
        case 8: db->blockUndoRecording(!db->isUndoBlockStarted()); break;
        case 9: db->setSysVar("DIMTXT", {OdResBuf::kRtDouble, value + 1}); break;
        case 10:
            db->logOutsideChange([&outside, other = outside]() mutable { std::swap(outside, other); });
            outside = value;
            break;
        default:
            const OdDbChangeScope quiet(*db, OdDbChangeMode::Quiet);
            db->setCurrentLayout(pick(db->layouts()));
            db->edit<ViewportRecordData>(tile)->camera.height = value;
        }
    }
    const QByteArray end = settledDump();
    const double outsideAtEnd = outside;
    ASSERT_GT(end.size(), 10 * start.size());
    while (db->hasUndo())
        db->undo();
    EXPECT_EQ(settledDump(), start);
    EXPECT_EQ(outside, 0);
    EXPECT_FALSE(db->isEdited());
    while (db->hasRedo())
        db->redo();
    EXPECT_TRUE(settledDump() == end);
    EXPECT_EQ(outside, outsideAtEnd);
}

TEST_F(Database, ReactorsHearEditsAndUndoAlike) {
    struct Log : OdDbDatabaseReactor {
        void objectAppended(OdDbObjectId) override { text += '+'; }
        void objectModified(OdDbObjectId) override { text += '~'; }
        void objectErased(OdDbObjectId) override { text += '-'; }
        void goodbye(const OdDbDatabase&) override { text += '.'; }
        std::string text;
    } log;
    db->addReactor(&log);
    const OdDbObjectId id = add(LineData());
    db->edit<LineData>(id)->thickness = 0;
    db->edit<LineData>(id)->thickness = 2;
    db->undo();
    db->undo();
    db->redo();
    db.release();
    EXPECT_EQ(log.text, "+~~-+.");
}

TEST_F(Database, IndexesFollowEdits) {
    const OdDbObjectId block = addSymbol<BlockRecordData>("B"), layer = addSymbol<LayerData>("L");
    const OdDbObjectId first = add(referenceTo(block));
    EXPECT_EQ(db->blockReferences(block), OdDbObjectIdArray{first});
    const OdDbObjectId second = add(referenceTo(block));
    ASSERT_EQ(db->erase(first), eOk);
    EXPECT_EQ(db->blockReferences(block), OdDbObjectIdArray{second});
    EXPECT_FALSE(db->isLayerInUse(layer));
    db->edit<EntityData>(second)->layer = layer;
    EXPECT_TRUE(db->isLayerInUse(layer));
    db->undo();
    EXPECT_FALSE(db->isLayerInUse(layer));
    const OdDbObjectId dimension = add(RotatedDimensionData());
    EXPECT_EQ(dimensionsOf(*db), OdDbObjectIdArray{dimension});
    ASSERT_EQ(db->erase(dimension), eOk);
    EXPECT_EQ(dimensionsOf(*db), OdDbObjectIdArray());
}

TEST_F(Database, SwitchingLayoutsMovesTheNameOfThePaperSpace) {
    const OdDbObjectId first = db->getPaperSpaceId(), second = addSymbol<BlockRecordData>("*Paper_Space0");
    {
        OdDbLoader loader(*db, false, nullptr);
        completeDrawing(loader);
    }
    db->setSysVar("CTAB", {OdResBuf::kRtString, "layout2"});
    EXPECT_EQ(db->getActiveLayoutBTRId(), second);
    EXPECT_EQ(db->findSymbol(OdDbTableType::Block, "*Paper_Space"), second);
    EXPECT_EQ(db->findSymbol(OdDbTableType::Block, "*Paper_Space0"), first);
    EXPECT_TRUE(db->isOverallViewportActive());

    const OdDbObjectId window = add(ViewportData(), second);
    db->setSysVar("CVPORT", {OdResBuf::kRtInt16, int64_t(2)});
    EXPECT_EQ(db->activeViewportId(), window);
    EXPECT_EQ(db->currentLayoutId().open<OdDbLayout>()->viewportIds(), OdDbObjectIdArray{window});
}

TEST_F(Database, TwoDrawingsWithEqualHandlesStayApart) {
    OdDbDatabasePtr other = services.createDatabase(true, OdDbHostAppServices::kMetric);
    const OdDbObjectId mine = add(line({1, 0, 0}, {2, 0, 0}));
    const OdDbObjectId theirs = other->appendEntity(other->getModelSpaceId(), LineData());
    ASSERT_EQ(mine.handle(), theirs.handle());
    EXPECT_NE(mine, theirs);

    const QByteArray before = dumpDrawing(*db);
    std::thread editor([&] {
        for (int step = 0; step < 2000; ++step)
            other->edit<LineData>(other->appendEntity(other->getModelSpaceId(), LineData()))->thickness = step;
        other.release();
    });
    for (int round = 0; round < 20; ++round)
        EXPECT_EQ(dumpDrawing(*db), before);
    editor.join();
    EXPECT_EQ(db->getOdDbObjectId(mine.handle()).data<LineData>()->end.x, 2);
}

TEST_F(Database, AuditReportsAndThenMends) {
    const OdDbObjectId block = addSymbol<BlockRecordData>("Ring"), layer = addSymbol<LayerData>("Gone");
    const OdDbObjectId ring = add(referenceTo(block), block), stray = add(LineData()), lost = add(referenceTo({}));
    const OdDbObjectId unlisted = db->addObject(LineData(), db->getModelSpaceId());
    const OdDbObjectId a = db->addObject(DictionaryData(), {}), b = db->addObject(DictionaryData(), a);
    db->edit<ObjectData>(a)->owner = b;
    db->edit<LineData>(stray)->layer = layer;
    ASSERT_EQ(db->erase(layer), eOk);

    const auto errors = [&](bool fix) {
        OdDbAuditInfo audit;
        audit.setFixErrors(fix);
        db->auditDatabase(&audit);
        return audit.numErrors();
    };
    const QByteArray damaged = dumpDrawing(*db);
    EXPECT_EQ(errors(false), 5);
    EXPECT_EQ(dumpDrawing(*db), damaged);
    EXPECT_EQ(errors(true), 5);
    EXPECT_EQ(errors(false), 0);
    EXPECT_TRUE(ring.isErased() && lost.isErased());
    EXPECT_EQ(stray.data<LineData>()->layer, db->header().layerZero);
    EXPECT_EQ(db->getModelSpaceId().data<BlockRecordData>()->entities.back(), unlisted);
}

TEST_F(Database, InsertBringsWhatTheEntitiesNeedAndNothingOfTheSourceRemains) {
    const OdDbObjectId block = addSymbol<BlockRecordData>("Chair");
    LineData leg = line({0, 0, 0}, {1, 0, 0});
    leg.layer = addSymbol<LayerData>("Furniture");
    addSymbol<LayerData>("Unused");
    add(std::move(leg), block).open<OdDbEntity>()->setXData("MAKER", {{1000, "x"}});
    add(referenceTo(block));
    CircleData circle;
    circle.radius = 1;
    add(std::move(circle));

    const OdDbDatabasePtr target = services.createDatabase();
    const QByteArray empty = dumpDrawing(*target), source = dumpDrawing(*db);
    target->insert(OdGeMatrix3d::scaling(OdGeScale3d(2, 3, 1)), *db);
    EXPECT_EQ(dumpDrawing(*db), source);
    for (const OdDbObjectId id : target->allObjects())
        forEachId(*cloneRecord(*id.data()), [&](OdDbObjectId other) { EXPECT_EQ(other.database(), target.get()); });
    db.release();

    const OdDbObjectIdArray references = target->blockReferences(target->findSymbol(OdDbTableType::Block, "Chair"));
    ASSERT_EQ(references.size(), 1u);
    EXPECT_EQ(references[0].data<BlockReferenceData>()->scale, OdGeScale3d(2, 3, 1));
    EXPECT_TRUE(target->isLayerInUse(target->findSymbol(OdDbTableType::Layer, "Furniture")));
    EXPECT_TRUE(target->findSymbol(OdDbTableType::Layer, "Unused").isNull());
    EXPECT_FALSE(target->findSymbol(OdDbTableType::RegApp, "MAKER").isNull());
    EXPECT_TRUE(target->getModelSpaceId().data<BlockRecordData>()->entities.back().data<EllipseData>());
    target->undo();
    EXPECT_EQ(dumpDrawing(*target), empty);
}

TEST_F(Database, EveryKindOpensAsItsOwnRegisteredClass) {
    for (int kind = 0; kind < int(OdDbKind::Header); ++kind) {
        const OdDbObjectPtr object = OdDbObject::fromRecord(makeRecord(OdDbKind(kind)));
        EXPECT_EQ(OdRxClass::find(object->isA()->name()), object->isA());
        EXPECT_EQ(OdDbObjectPtr(object->isA()->create())->data().kind, OdDbKind(kind));
        EXPECT_EQ(object->data().is<EntityData>(), object->isKindOf(OdDbEntity::desc()));
        // Undo tells fields apart by a bit each; a record with too many would raise here.
        EXPECT_TRUE(differingFields(object->data(), object->clone()->data()).none() ||
                    object->data().is<VertexOwnerData>());
    }
}
