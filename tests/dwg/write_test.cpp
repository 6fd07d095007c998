/*
 * Builds small drawings, writes them to memory as DWG or DXF of a chosen version, reads the bytes
 * back and compares what returns with what went in. The drawing under test is db, and the notices
 * of a save are read from written, so they have to be looked at before the next write replaces
 * them. Objects are matched between drawings by handle, since an id belongs to one database. Where
 * a version has no place for a value, the tests check both the substitute that comes back and the
 * notice that names it. Some tests also save to real folders, because relative paths and a failing
 * disk can't be seen in memory.
 */
#include "kit/db/accessors/entity.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/audit.h"
#include "kit/db/dump.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/stored_fields.h"
#include "kit/db/xdata.h"
#include "kit/dwg/objects/leftovers.h"
#include "tests/dwg/dwg_fixture.h"

#include <QBuffer>
#include <QImage>
#include <QScopeGuard>
#include <QSet>
#include <QTemporaryDir>

#include <csignal>
#include <malloc.h>
#include <sys/resource.h>

using namespace OdDb;

FOR_EACH_VERSION(DwgWrite);

// Compares text dumps of whole drawings, so a field that a round trip changes shows up without
// being listed here, as long as the dump contains it.
TEST_P(DwgWrite, ADrawingComesBackAsItWas) {
    // A first round takes out of the new drawing what the version has no field for.
    db = read(write(*db, GetParam()));
    // This first round may convert values but not lose them. The second, below, starts from values
    // that the version can hold and must therefore pass without either kind of notice.
    EXPECT_EQ(listed(written, OdDbNotices::Lost), "");
    addManyKinds(GetParam());

    const OdDbDatabasePtr back = read(write(*db, GetParam()));
    EXPECT_EQ(listed(written, OdDbNotices::Lost) + listed(written, OdDbNotices::Converted), "");
    EXPECT_TRUE(back->fileInfo().notices.all().empty());
    EXPECT_EQ(back->originalFileVersion(), GetParam());
    const auto comparable = [](const QByteArray& dump) { // old names are in capitals, and R13 has no such mark
        // For R14 and older both dumps are put in capitals before the ownership mark is removed,
        // which is why the mark is spelled in capitals here. Later versions are compared letter by
        // letter.
        return GetParam() <= vR14 ? dump.toUpper().replace("  HARDOWNER = 1\n", "") : dump;
    };
    EXPECT_EQ(difference(comparable(dumpDrawing(*db)), comparable(dumpDrawing(*back))), "");
}

// The entities get distinct start points, so that a lost, doubled or swapped one is found by its
// position in the list.
TEST_P(DwgWrite, ManyPagesAndBatchesKeepTheOrderOfEntities) {
    constexpr int kCount = 6000;
    for (int i = 0; i < kCount; ++i)
        add(line({i * 0.37, 1.0 / (i + 1), 0}, {1, 2, 3}));
    {
        // The inner block ends the life of model before the drawing is written.
        auto model = db->edit<BlockRecordData>(db->getModelSpaceId());
        // Positions 10 to 5989 are reversed and ten entities at each end stay, so the order of
        // drawing differs from the order of creation. Position 10 then holds the line made with i
        // = 5989, which starts at x = 2215.93. A reader that sorted by creation would fail at that
        // index.
        std::reverse(model->entities.begin() + 10, model->entities.end() - 10);
    }
    const OdDbDatabasePtr back = read(write(*db, GetParam()));
    const OdDbObjectIdArray before = modelEntities(*db), after = modelEntities(*back);
    // A wrong count has to stop the test here, because the loop indexes before with the positions
    // of after.
    ASSERT_EQ(after.size(), size_t(kCount));
    for (size_t i = 0; i < after.size(); ++i)
        ASSERT_EQ(after[i].data<LineData>()->start, before[i].data<LineData>()->start) << i;
}

// Two cases share one missing block. As long as nothing in use points to it, its remains go
// without a notice; once a block reference needs it, a line that it owned counts as skipped.
TEST_F(DwgTest, WhatAPurgeLeftBehindIsNoDamage) {
    const OdDbObjectId left = add(line({0, 0, 0}, {1, 0, 0})), begin = db->addObject(BlockBeginData(), {}),
                       dictionary = db->addObject(DictionaryData(), {}),
                       inside = db->addObject(XrecordData(), dictionary), used = db->addObject(XrecordData(), {});
    OdDbLoader loader(*db, false, nullptr);
    // Both ids are made without a record behind them, so they stand for owners that no longer
    // exist.
    const OdDbObjectId block = loader.newId(), object = loader.newId(); // They lead to nothing.
    OdDbLoader::record(left)->owner = block;
    OdDbLoader::record(dictionary)->owner = OdDbLoader::record(used)->owner = object;
    // The owner of used is missing as well, but model space refers to it as its extension
    // dictionary, and that link has to keep it alive.
    OdDbLoader::record(db->getModelSpaceId())->extra.ensure().extensionDictionary = used;

    std::vector<dwg::LinkEntry> entries;
    // Each entry pairs an object with its owner as it is now, so the owners must be changed before
    // this loop.
    for (const OdDbObjectId id : db->allObjects())
        entries.push_back({id, id.ownerId(), 0, dwg::Role::None});
    dwg::dropLeftovers(loader, entries, {left});
    EXPECT_EQ(loader.notices().count(OdDbNotices::Skipped), 0u);
    // The xrecord inside has a valid owner of its own, the dictionary, and has to go along with
    // it. The block begin has no owner at all.
    EXPECT_FALSE(left.isValid() || begin.isValid() || dictionary.isValid() || inside.isValid());
    EXPECT_TRUE(used.isValid());

    const OdDbObjectId lost = add(line({0, 0, 0}, {1, 0, 0}));
    OdDbLoader::record(lost)->owner = block;
    entries.push_back({lost, block, 0, dwg::Role::None});
    // This reference to the missing block turns the same situation into damage: lost has the owner
    // that left had, yet now one notice is expected.
    entries.push_back({add(referenceTo(block)), db->getModelSpaceId(), 0, dwg::Role::None});
    dwg::dropLeftovers(loader, entries, {lost});
    EXPECT_EQ(loader.notices().count(OdDbNotices::Skipped), 1u);
}

// As other programs write them into files of 2013.
TEST_F(DwgTest, ALaterProgramsTextsAreTakenFromBesideTheOlderOnes) {
    // Stores a record under the given name in the extension dictionary of the entity, which is
    // created if need be. The reader is expected to find the later text there.
    const auto addBeside = [&](OdDbObjectId entity, const char* name, OdResBufChain items) {
        XrecordData record;
        record.items = std::move(items);
        db->addToDictionary(ensureExtension(entity), name, std::move(record));
    };
    MTextData reduced;
    reduced.text = "130";
    const OdDbObjectId unchanged = add(MTextData(reduced)), changed = add(MTextData(reduced));
    // The sum tells whether the plain text was edited after the richer one was stored. It weights
    // each character code by its position: for "130" that is 1 * 49 + 2 * 51 + 3 * 48 = 295. The
    // first text has this sum and takes the stored version; the second has 300, so its stored
    // version is out of date and the plain text stays.
    for (const auto& [text, sum] : {std::pair{unchanged, 49 + 2 * 51 + 3 * 48}, {changed, 300}})
        addBeside(text, "ACAD_MTEXT_2008_RT", {{40, double(sum)}, {3, "\\pxqc;"}, {1, "130"}});

    BlockReferenceData reference = referenceTo(db->getPaperSpaceId());
    const OdDbObjectId block = add(std::move(reference));
    OdDbObjectIdArray lines;
    for (const char* text : {"Anna", "Bert"}) {
        AttributeData line;
        line.text = text;
        // The size is read before the line is added, so the tags are NAMES_001 and NAMES_002.
        line.tag = "NAMES_00" + QString::number(lines.size() + 1);
        lines.push_back(db->addObject(std::move(line), block));
    }
    db->edit<BlockReferenceData>(block)->attributes = lines;
    // The record hangs on the first line and refers to the second by id. Reading has to join both
    // into one attribute with the tag and the text given here, and to remove the second.
    addBeside(lines[0], "ACAD_MLATT",
              {{70, int64_t(2)},
               {70, int64_t(0)},
               {70, int64_t(1)},
               {340, lines[1]},
               {40, 1.0},
               {2, "NAMES"},
               {1, "Embedded Object"},
               {1, "Anna\\PBert"}});

    OdDbDatabasePtr drawing = db;
    // Each round starts from the result of the one before, in alternating formats. The first has
    // to merge the texts, and the other two must find nothing left to merge: a prefix added twice
    // or a name joined again would show here.
    for (const SaveType type : {kDwg, kDxf, kDwg}) {
        drawing = read(write(*drawing, vR2013, type));
        EXPECT_EQ(drawing->getOdDbObjectId(unchanged.handle()).data<MTextData>()->text, "\\pxqc;130");
        EXPECT_EQ(drawing->getOdDbObjectId(changed.handle()).data<MTextData>()->text, "130");
        const auto& names = *drawing->getOdDbObjectId(lines[0].handle()).data<AttributeData>();
        EXPECT_EQ(names.tag, "NAMES");
        // The plain text has a blank where the multiline text has its paragraph break.
        EXPECT_EQ(names.text, "Anna Bert");
        EXPECT_EQ(names.multiline->text, "Anna\\PBert");
        EXPECT_FALSE(drawing->getOdDbObjectId(lines[1].handle()).isValid());
    }
}

// The formatted lines of an attribute definition have to survive in versions down to R14, in both
// formats, together with their place, direction, width and style.
TEST_F(DwgTest, OlderFilesKeepTheLinesOfAttributes) {
    AttributeDefinitionData plain;
    plain.tag = "SIZE";
    MTextData& text = plain.multiline.ensure();
    // Formatting, a paragraph break and 600 more letters are combined so that neither the codes
    // nor the length may be cut. The plain form expected below is "150X125 PLAIN" followed by the
    // letters.
    text.text = "150X125\\P{\\H2x;PLAIN}" + OdString(600, 'm');
    text.location = {1, 2, 3};
    text.direction = {0, 1, 0};
    text.actualWidth = 7;
    text.style = addSymbol<TextStyleData>("Narrow");
    const OdDbObjectId withField = add(AttributeDefinitionData(plain)), alone = add(std::move(plain));
    // Only this definition has an extension dictionary of its own. The other shows whether a save
    // leaves one behind that the drawing didn't have.
    ensureExtension(withField, {"ACAD_FIELD"});
    const QByteArray before = dumpDrawing(*db);
    for (const DwgVersion version : {vR2013, vR2004, vR14})
        for (const SaveType type : {kDwg, kDxf}) {
            // The second round writes what the first has read, so a loss that needs two saves is
            // found as well.
            const OdDbDatabasePtr once = read(write(*db, version, type)), back = read(write(*once, version, type));
            for (const OdDbObjectId id : {withField, alone}) {
                const auto& expected = *id.data<AttributeDefinitionData>();
                const auto* found = back->getOdDbObjectId(id.handle()).data<AttributeDefinitionData>();
                ASSERT_TRUE(found);
                EXPECT_EQ(found->tag, "SIZE");
                EXPECT_EQ(found->text, "150X125 PLAIN" + OdString(600, 'm'));
                EXPECT_EQ(found->multiline->text, expected.multiline->text);
                EXPECT_EQ(found->multiline->location, expected.multiline->location);
                EXPECT_EQ(found->multiline->direction, expected.multiline->direction);
                EXPECT_EQ(found->multiline->actualWidth, expected.multiline->actualWidth);
                EXPECT_EQ(found->multiline->style.handle(), expected.multiline->style.handle());
                // The dictionary has to be there for withField and absent for alone, however the
                // lines were stored in the file.
                EXPECT_EQ(found->extra->extensionDictionary.isValid(), id == withField);
            }
            OdDbAuditInfo audit;
            back->auditDatabase(&audit);
            EXPECT_EQ(audit.numErrors(), 0);
        }
    EXPECT_EQ(dumpDrawing(*db), before) << "saving a copy must change nothing";
}

// The extended data names a height of 9, while the text has its own. The text's own value must
// win.
TEST_F(DwgTest, ALeftOverHeightOfATextGivesWayToItsOwn) {
    MTextData text;
    text.height = 5;
    setXData(text, registerApplication(*db, "ACAD"),
             {{1000, "ACAD_MTEXT_DEFINED_HEIGHT_BEGIN"},
              {1070, int64_t(46)},
              {1040, 9.0},
              {1000, "ACAD_MTEXT_DEFINED_HEIGHT_END"}});
    // Zero is tried beside 5 because a reader could take it for a missing height and put the 9 in
    // its place.
    for (const double height : {5, 0}) {
        text.height = height;
        const OdDbHandle handle = add(MTextData(text)).handle();
        EXPECT_EQ(read(write(*db, vR2004))->getOdDbObjectId(handle).data<MTextData>()->height, height);
    }
}

// References that go by name in DXF are tested with names that are easy to confuse or not there at
// all. Comparing handles shows which record was really found.
TEST_F(DwgTest, DxfRefersToTheRightBlocksAndStyles) {
    TextData text;
    text.style = addSymbol<TextStyleData>("Other");
    // The text still refers to this style by id, but a name alone can't lead to it any more.
    db->edit<TextStyleData>(text.style)->name.clear();
    addSymbol<BlockRecordData>("archtick");
    // The two block names differ only in case and the leading underscore. The arrow must not end
    // up at "archtick", which was added first.
    db->editHeader()->dim.dimblk = addSymbol<BlockRecordData>("_ArchTick");
    const OdDbObjectId id = add(TextData(text));
    for (const DwgVersion version : {vR14, vR2018}) {
        const OdDbDatabasePtr back = read(write(*db, version, kDxf));
        EXPECT_EQ(back->getOdDbObjectId(id.handle()).data<TextData>()->style.handle(), text.style.handle());
        EXPECT_EQ(back->header().dim.dimblk.handle(), db->header().dim.dimblk.handle());
    }
}

TEST_F(DwgTest, ACalloutShowsTheStoredValuesOfItsFields) {
    // Makes a field out of raw groups, as an object of a class that the program keeps without
    // interpreting. The parts are its child fields, and their count has to agree with the
    // references that follow it.
    const auto fieldOf = [](const char* evaluator, const char* code, const OdDbObjectIdArray& parts,
                            const char* value) {
        ProxyObjectData field;
        field.originalClass = {"FIELD", "AcDbField", "ObjectDBX Classes", 1152, false, false};
        OdResBufChain& groups = field.contents.groups;
        groups = {{100, "AcDbField"}, {1, evaluator}, {2, code}, {90, int64_t(parts.size())}};
        for (const OdDbObjectId part : parts)
            groups.emplace_back(360, part);
        groups.insert(groups.end(), {{97, int64_t()},
                                     {4, ""},
                                     {91, int64_t(63)},
                                     {92, int64_t()},
                                     {94, int64_t(27)},
                                     {95, int64_t(2)},
                                     {96, int64_t()},
                                     {300, ""},
                                     {93, int64_t()},
                                     {7, "ACFD_FIELD_VALUE"},
                                     {90, int64_t(4)},
                                     {1, value},
                                     {301, ""},
                                     {98, int64_t(1)}});
        return field;
    };
    const OdDbObjectId block = addSymbol<BlockRecordData>("B");
    MLeaderData leader;
    leader.context.text.ensure().width = 1;
    const OdDbObjectId id = add(std::move(leader), block), reference = add(referenceTo(block));
    // The inner field is made first because the outer one needs its id. Its owner can only be set
    // after the outer field exists.
    const OdDbObjectId length = db->addObject(fieldOf("AcObjProp", "\\AcObjProp Object(1).Length", {}, "5"), {});
    const OdDbObjectId outer = db->addToDictionary(ensureExtension(id, {"ACAD_FIELD"}), "TEXT",
                                                   fieldOf("_text", "L=%<\\_FldIdx 0>%m", {length}, ""));
    db->edit<ObjectData>(length)->owner = outer;
    const OdDbDatabasePtr back = read(write(*db, vR2004));
    EXPECT_EQ(labelTextOf(*back->getOdDbObjectId(id.handle()).data<MLeaderData>()), "L=5m");
    // Exploding the block reference puts a copy of the leader into model space. The copy has to
    // show the same text although it's a new object.
    ASSERT_EQ(back->getOdDbObjectId(reference.handle()).open<OdDbEntity>()->explodeToOwnerSpace(), eOk);
    // The piece was added last, so it is at the end of the list.
    const auto* piece = modelEntities(*back).back().data<MLeaderData>();
    ASSERT_TRUE(piece);
    EXPECT_EQ(labelTextOf(*piece), "L=5m");
}

// The two layer names differ only in case and in a blank against an underscore. A version that
// folds both would give them one name, and one layer would hide the other.
TEST_F(DwgTest, NamesStayUniqueInOldVersionsWhateverTheirCase) {
    addSymbol<LayerData>("видовое окно");
    addSymbol<LayerData>("ВИДОВОЕ_ОКНО");
    for (const auto& [version, type] : {std::pair{vR14, kDwg}, {vR12, kDxf}}) {
        QSet<QString> names;
        const OdDbDatabasePtr back = read(write(*db, version, type));
        for (const OdDbObjectId id : back->symbols(OdDbTableType::Layer))
            names.insert(symbolName(id).toUpper());
        EXPECT_EQ(size_t(names.size()), db->symbols(OdDbTableType::Layer).size());
    }
}

TEST_F(DwgTest, AHatchKeepsASplineThatHasOnlyFitPoints) {
    HatchData hatch;
    HatchEdgeData edge;
    edge.type = HatchEdgeData::Spline;
    // The edge has fit points but no control points, and it ends where it starts. The curve has to
    // be computed from them both before and after the round trip.
    edge.nurbs.ensure().fitPoints = {{0, 0}, {5, 8}, {10, 0}, {0, 0}};
    hatch.loops.resize(1);
    hatch.loops[0].edges = {edge};
    const OdDbHandle handle = add(HatchData(hatch)).handle();
    // The middle is taken from the edge in memory, so files are measured against the source and
    // not against each other.
    const OdGePoint3d middle = curveOf(edge)->evalPoint(0.5);
    for (const SaveType type : {kDwg, kDxf}) {
        const OdDbDatabasePtr back = read(write(*db, vR2004, type));
        const auto curve = curveOf(back->getOdDbObjectId(handle).data<HatchData>()->loops.at(0).edges.at(0));
        ASSERT_TRUE(curve);
        EXPECT_LT(curve->evalPoint(0.5).distanceTo(middle), 1e-6);
    }
}

// The context of a dimension at one scale is built as raw groups and has to come back equal group
// by group, through DWG and then through DXF.
TEST_F(DwgTest, TheScalesOfAnAnnotativeDimensionAreObjectsInDxf) {
    BlockRecordData picture;
    picture.name = "*D";
    picture.anonymous = true;
    const OdDbObjectId block = addSymbol<BlockRecordData>("*D7", picture);
    ProxyObjectData context;
    context.originalClass.dxfName = "ACDB_ALDIMOBJECTCONTEXTDATA_CLASS";
    context.originalClass.className = "AcDbAlignedDimensionObjectContextData";
    OdResBufChain& groups = context.contents.groups;
    const auto add = [&](auto... all) { (groups.push_back(all), ...); };
    // A flag gets the last bit of its own group code, so 291 is 1 and 292 is 0. Neighbours with
    // different values reveal flags that were stored in the wrong order. The fold runs from left
    // to right and keeps the order of the codes.
    const auto addFlags = [&](auto... codes) { (groups.emplace_back(codes, int64_t(codes % 2)), ...); };
    add(OdResBuf(100, "AcDbObjectContextData"));
    addFlags(70, 290);
    add(OdResBuf(100, "AcDbAnnotScaleObjectContextData"),
        OdResBuf(340, db->addObject(ScaleData(), db->getNamedObjectsDictionaryId())),
        OdResBuf(100, "AcDbDimensionObjectContextData"), OdResBuf(2, symbolName(block)));
    addFlags(293);
    add(OdResBuf(10, 6.0), OdResBuf(20, 300.0));
    addFlags(294);
    add(OdResBuf(140, 0.5));
    addFlags(298, 291, 70, 292, 71, 280, 295, 296, 297);
    add(OdResBuf(100, "AcDbAlignedDimensionObjectContextData"), OdResBuf(11, OdGePoint3d(-1, 298, 0)));
    const OdDbObjectId id = db->addToDictionary(db->namedObject("ACAD_GROUP"), "*A1", std::move(context));
    // The DXF is written from the drawing that was read from DWG, so both conversions of the
    // record are in one chain.
    const OdDbDatabasePtr fromDwg = read(write(*db, vR2018)), fromDxf = read(write(*fromDwg, vR2018, kDxf));
    for (const OdDbDatabasePtr& drawing : {fromDwg, fromDxf}) {
        const ObjectData* back = drawing->getOdDbObjectId(id.handle()).data();
        ASSERT_TRUE(back);
        EXPECT_EQ(difference(dumpRecord(*id.data()), dumpRecord(*back)), "");
    }
}

TEST_F(DwgTest, AReferenceThatShowsInOneViewportKeepsItsClass) {
    const ClassData classes[] = {
        {"ACIDBLOCKREFERENCE", "AcIdBlockReference", "AcIdObj", 0, false, true},
        {"ACDBVIEWREPBLOCKREFERENCE", "AcDbViewRepBlockReference", "AcSynergyObj", 0, false, true}};
    BlockRecordData block;
    block.name = "part";
    BlockReferenceData reference;
    reference.block = db->addSymbol(std::move(block));
    db->appendEntity(reference.block, line({0, 0, 0}, {1, 0, 0}));
    // The viewport is in paper space, so the references must not show in model space; the extents
    // checked below are invalid although the block contains a line.
    reference.extra.ensure().onlyInViewport = db->addObject(ViewportData(), db->getPaperSpaceId());
    // The handle is kept because db is replaced below, and an id of the old drawing would mean
    // nothing in the new one.
    const OdDbHandle viewport = reference.extra->onlyInViewport.handle();
    for (const ClassData& entry : classes) {
        reference.extra.ensure().ownClass = entry;
        add(BlockReferenceData(reference));
    }
    EXPECT_FALSE(extentsOfBlock(db->getModelSpaceId()).isValidExtents());
    OdDbLoader(*db, false, nullptr).fileInfo().viewReferences = vR2018;
    db = read(write(*db, vR2018));
    db = read(write(*db, vR2018));
    const QTemporaryDir folder;
    // Saving as R2000 must not take the class away from the drawing in memory. That is why db is
    // saved as R2018 once more afterwards and checked for it.
    db->writeFile(odCreateFile(folder.filePath("older")).get(), {kDwg, vR2000});
    const OdDbDatabasePtr older = read(write(*db, vR2000));
    db = read(write(*db, vR2018));
    for (size_t i = 0; i < std::size(classes); ++i) {
        const ObjectData& back = *modelEntities(*db).at(i).data();
        ASSERT_TRUE(back.is<BlockReferenceData>());
        EXPECT_EQ(back.extra->ownClass.className, classes[i].className);
        EXPECT_EQ(back.extra->onlyInViewport.handle(), viewport);
        // In the older version the entity is a plain block reference without a class of its own.
        EXPECT_EQ(modelEntities(*older).at(i).data()->extra->ownClass.dxfName, "");
    }
}

// A drawing written to another folder needs other relative paths. writeCopy may change them in the
// copy only, while writeFile moves the drawing itself.
TEST_F(DwgTest, ACopyInAnotherFolderFindsWhatItRefersTo) {
    const QTemporaryDir folder;
    for (const char* name : {"plans/refs", "copies"})
        QDir(folder.path()).mkpath(name);
    // One letter is enough as content, since only the existence of these files is tested.
    for (const char* name : {"house.dwg", "logo.png", "map.pdf"})
        odReplaceFile(folder.filePath(QString("plans/refs/") + name), "x");
    BlockRecordData house;
    house.name = "house";
    house.isXref = true;
    // The three paths are written in different ways: with a leading dot, with a slash and with a
    // backslash. All of them are relative to the folder plans.
    house.xrefPath = ".\\refs\\house.dwg";
    ImageDefinitionData logo;
    logo.path = "refs/logo.png";
    UnderlayDefinitionData map;
    map.path = "refs\\map.pdf";
    const OdDbObjectId root = db->getNamedObjectsDictionaryId();
    const OdDbHandle handles[] = {db->addSymbol(std::move(house)).handle(),
                                  db->addToDictionary(root, "LOGO", std::move(logo)).handle(),
                                  db->addToDictionary(root, "MAP", std::move(map)).handle()};
    const auto pathsIn = [&](const OdDbDatabase& drawing) {
        const auto at = [&](size_t i) { return drawing.getOdDbObjectId(handles[i]); };
        return std::array{at(0).data<BlockRecordData>()->xrefPath, at(1).data<ImageDefinitionData>()->path,
                          at(2).data<UnderlayDefinitionData>()->path};
    };
    // This save gives the drawing its place on disk, which the relative paths start from. The
    // paths it leaves are the reference for the rest.
    db->writeFile(odCreateFile(folder.filePath("plans/plan.dwg")), {});
    const auto paths = pathsIn(*db);
    const OdDbWriteOptions formats[] = {{kDwg, vR2000}, {kDwg, vR2018}, {kDxf, vR2000}, {kDxf, vR2018}};
    for (const OdDbWriteOptions& options : formats) {
        for (const char* name : {"plans/copy", "copies/copy"}) {
            db->writeCopy(odCreateFile(folder.filePath(name)), options);
            const OdDbDatabasePtr copy = services.readFile(folder.filePath(name));
            // Only "plans/copy" begins with p. In the same folder the paths have to stay as they
            // were; in copies they have to differ and still lead to the files.
            EXPECT_EQ(pathsIn(*copy) == paths, name[0] == 'p');
            for (const OdString& path : pathsIn(*copy))
                EXPECT_TRUE(QFileInfo::exists(services.findFile(path, copy.get()))) << path.toStdString();
        }
    }
    EXPECT_EQ(pathsIn(*db), paths);
    db->writeFile(odCreateFile(folder.filePath("copies/plan.dwg")), {});
    for (const OdString& path : pathsIn(*db))
        EXPECT_TRUE(QFileInfo::exists(services.findFile(path, db.get()))) << path.toStdString();
    // The paths were adapted by the save itself and must not make the drawing count as edited.
    EXPECT_FALSE(db->isEdited());
    db->writeFile(odCreateFile(folder.filePath("plans/plan.dwg")), {});
    // Back in its first folder, the drawing gets the first spelling again, including the dot and
    // the backslashes.
    EXPECT_EQ(pathsIn(*db)[0], paths[0]);
}

// Collects values that R2000 has no field for. Entities keep their order, so the indices below
// follow the order of the calls to add.
TEST_F(DwgTest, WhatAnOldVersionCantHoldIsConvertedOrNamed) {
    LineData colored = line({0, 0, 0}, {1, 0, 0});
    // This is one step of blue away from pure red, so the nearest index is 1.
    colored.color = {255, 0, 1};
    colored.transparency = OdCmTransparency::fromAlpha(10);
    add(LineData(colored));
    add(std::move(colored));
    SplineData closed;
    closed.closed = true;
    closed.fitPoints = {{0, 0, 0}, {4, 0, 0}, {4, 3, 0}};
    add(SplineData(closed));
    AttributeDefinitionData definition;
    definition.multiline.ensure().text = "one\\Ptwo";
    add(std::move(definition));

    RotatedDimensionData flipped;
    flipped.flipArrow2 = true;
    add(std::move(flipped));

    const OdDbDatabasePtr back = read(write(*db, vR2000));
    // Equal notices are added up: the two lines give one entry with the count 2. Colours are
    // absent here because an index replaces them, which is a conversion.
    EXPECT_EQ(listed(written, OdDbNotices::Lost), "1 flipped arrow of a dimension\n2 transparency\n");
    EXPECT_NE(listed(written, OdDbNotices::Converted).find("true colour"), std::string::npos);
    const OdDbObjectIdArray entities = modelEntities(*back);
    EXPECT_EQ(entities[0].data<LineData>()->color, OdCmEntityColor::fromIndex(1));
    // The closed spline had only fit points. Its control points have to be those that our own
    // computation gives for the same curve.
    EXPECT_EQ(nurbsOf(*entities[2].data<SplineData>()).controlPoints(), nurbsOf(closed).controlPoints());
    EXPECT_EQ(entities[3].data<TextData>()->text, "one two");
}

// Index 7 turns black on a light background, which suits a line that has to be seen but not a
// white fill that covers something. The expected index therefore depends on whether the entity
// fills an area.
TEST_F(DwgTest, FillsKeepTheirColoursInOldFilesAndAWhiteLineIsSeen) {
    const auto white = OdCmEntityColor::fromRgb(0xFFFFFF);
    LayerData paper;
    paper.name = "Paper";
    paper.color = white;
    const OdDbObjectId whiteLayer = db->addSymbol(std::move(paper));
    const auto filled = [](bool solid) {
        HatchData hatch;
        hatch.solidFill = solid;
        hatch.loops.resize(1);
        hatch.loops[0].flags = HatchLoopData::Polyline;
        hatch.loops[0].points = {{0, 0}, {4, 0}, {4, 4}};
        return hatch;
    };
    PolylineData thin, wide;
    thin.points = wide.points = {{0, 0}, {9, 0}};
    wide.constantWidth = 1;
    HatchData gradient = filled(true);
    gradient.gradient.ensure().enabled = true;
    gradient.gradient.ensure().stops = {{0, OdCmEntityColor::fromRgb(0xFF0000)}, {1, white}};

    std::vector<std::pair<OdDbHandle, int>> expected;
    // Adds the entity and notes the index that R2000 should give it. R2004 has true colours, so
    // there the original colour is expected instead.
    const auto expect = [&](auto entity, OdCmEntityColor color, OdDbObjectId layer, int index) {
        entity.color = color;
        entity.layer = layer;
        expected.emplace_back(add(std::move(entity)).handle(), index);
    };
    const OdDbObjectId usual = db->header().layerZero;
    constexpr int kForeground = 7, kWhite = 255, kByLayer = 256, kPink = 11;
    expect(filled(true), white, usual, kWhite);
    expect(filled(false), white, usual, kForeground);
    // A solid fill that takes its white from the layer needs index 255 itself. The pattern on the
    // same layer below consists of lines and goes on following the layer.
    expect(filled(true), OdCmEntityColor::kByLayer, whiteLayer, kWhite);
    expect(filled(false), OdCmEntityColor::kByLayer, whiteLayer, kByLayer);
    expect(filled(true), OdCmEntityColor::kByLayer, usual, kByLayer);
    expect(PolylineData(wide), white, usual, kWhite);
    expect(PolylineData(thin), white, usual, kForeground);
    // One index has to stand for the whole gradient from red to white. Halfway between them is
    // about (255, 127, 127), which is index 11.
    expect(HatchData(gradient), OdCmEntityColor::kByLayer, usual, kPink);
    for (const SaveType type : {kDwg, kDxf}) {
        const OdDbDatabasePtr old = read(write(*db, vR2000, type)), later = read(write(*db, vR2004, type));
        for (const auto& [handle, index] : expected) {
            EXPECT_EQ(old->getOdDbObjectId(handle).data<EntityData>()->color.colorIndex(), index);
            EXPECT_EQ(later->getOdDbObjectId(handle).data<EntityData>()->color,
                      db->getOdDbObjectId(handle).data<EntityData>()->color);
        }
    }
}

TEST_F(DwgTest, WhatProgramsPutBehindABodyStaysOutOfFilesWhoseReadersStopAtItsEnd) {
    // The words of the end mark are each preceded by their length, such as 3 for "End" and 4 for
    // "data". The body ends right after them, and the rest is what a program appended.
    const QByteArray body = "ACIS BinaryFile\16\3End\16\2of\16\4ACIS\15\4data", behind = "and more";
    Solid3dData solid;
    solid.binaryBody = true;
    solid.body = body + behind;
    solid.isolines = 4;
    const OdDbHandle handle = add(std::move(solid)).handle();
    for (const DwgVersion version : {vR2004, vR2007, vR2010, vR2013}) {
        const OdDbDatabasePtr back = read(write(*db, version));
        EXPECT_TRUE(back->fileInfo().notices.all().empty());
        const auto* copy = back->getOdDbObjectId(handle).data<Solid3dData>();
        ASSERT_TRUE(copy);
        // Before R2013 only the part up to the mark may be stored; from then on everything is
        // kept. The isolines show that the other data of the solid still come out right.
        EXPECT_EQ(copy->body, version < vR2013 ? body : body + behind);
        EXPECT_EQ(copy->isolines, 4);
        EXPECT_EQ(listed(written, OdDbNotices::Converted).find("behind the body") != std::string::npos,
                  version < vR2013);
    }
}

TEST_F(DwgTest, WhereABodyCantBeStoredItsEdgesKeepTheirColours) {
    Solid3dData solid;
    // After three header lines the records count from 0: the edge, two vertices, the curve and two
    // points. The edge refers to vertices 1 and 2 and to curve 3, so it is one straight line from
    // the origin to (1, 0, 0).
    solid.body = "400 0 1 0\n0\n1 0 0\n"
                 "edge $-1 $1 0 $2 1 $3 forward #\nvertex $-1 $4 #\nvertex $-1 $5 #\n"
                 "straight-curve $-1 0 0 0 1 0 0 I I #\npoint $-1 0 0 0 #\npoint $-1 1 0 0 #\n";
    const OdDbHandle plain = add(Solid3dData(solid)).handle();
    solid.color = OdCmEntityColor::fromIndex(3);
    const OdDbHandle coloured = add(Solid3dData(solid)).handle();
    // The attribute belongs to record 0, the edge, and gives it colour 2. The solid itself still
    // has colour 3, so this case shows that the edge's own colour wins.
    solid.body += "color-adesk-attrib $-1 $-1 $-1 $0 2 #\n";
    const OdDbHandle withColouredEdge = add(std::move(solid)).handle();
    // The DXF is written from the drawing whose solids are already reduced to wires, and each one
    // becomes a line under the handle of its solid.
    const OdDbDatabasePtr back = read(write(*db, vR2013)), thenAsDxf = read(write(*back, vR2013, kDxf));
    for (const auto& [handle, color] : {std::pair(plain, 256), {coloured, 3}, {withColouredEdge, 2}}) {
        const auto* copy = back->getOdDbObjectId(handle).data<Solid3dData>();
        ASSERT_TRUE(copy && copy->wires.size() == 1);
        EXPECT_EQ(copy->wires[0].color, color);
        const auto* edge = thenAsDxf->getOdDbObjectId(handle).data<LineData>();
        ASSERT_TRUE(edge);
        EXPECT_EQ(edge->color.colorIndex(), color);
    }
}

// A text with two columns is written as two texts, which together have to cover the same area as
// before.
TEST_F(DwgTest, ColumnsAreTextsOfTheirOwnInOlderFiles) {
    MTextData text;
    text.text = "\\A1;{\\C1;one\\Ptwo {\\Lthree}\\Nfour} five";
    text.location = {100, 50, 0};
    text.width = 70;
    // Two columns of width 30 with a gap of 10 make up the full width of 70. The second column
    // therefore starts at 100 + 30 + 10 = 140.
    text.columns.ensure() = {2, 2, 30, 10, false, false, {0, 0}};
    const OdDbHandle whole = add(MTextData(text)).handle(), behind = add(line({0, 0, 0}, {1, 0, 0})).handle();
    text.attachment = 6; // middle right
    const OdDbHandle centred = add(MTextData(text)).handle();
    text.text = "one";
    // This text has columns but no break, so it fills only one and has to stay a single object
    // that still knows its column count.
    const OdDbHandle single = add(MTextData(text)).handle();

    for (const auto& [version, type] : {std::pair(vR14, kDwg), {vR2000, kDxf}, {vR2007, kDwg}, {vR2013, kDxf}}) {
        const OdDbDatabasePtr copy = read(write(*db, version, type));
        EXPECT_NE(listed(written, OdDbNotices::Converted).find("2 columns of a multiline text"), std::string::npos);
        const OdDbObjectIdArray entities = modelEntities(*copy);
        // Two parts of whole, the line, two parts of centred and single make six. A second part
        // follows directly after its first, so the line between the texts keeps its place in the
        // order.
        ASSERT_EQ(entities.size(), 6u);
        EXPECT_EQ(entities[0].handle(), whole);
        EXPECT_EQ(entities[2].handle(), behind);
        EXPECT_EQ(entities[3].handle(), centred);
        EXPECT_EQ(entities[5].handle(), single);
        const auto column = [&](size_t index) { return *entities[index].data<MTextData>(); };
        EXPECT_EQ(column(0).text, "\\A1;{\\C1;one\\Ptwo {\\Lthree}\\N}");
        // The break is inside a group. The first part has to close the brace, and the second has
        // to open it again with the alignment and the colour; the underline had ended before the
        // break and isn't repeated.
        EXPECT_EQ(column(1).text, "\\A1;{\\C1;four} five");
        EXPECT_EQ(column(1).location, OdGePoint3d(140, 50, 0));
        EXPECT_EQ(column(1).width, 30);
        EXPECT_EQ(column(5).columns->count, 2);
        // They show where they did, in our program, too.
        for (const auto& [first, original] : {std::pair<size_t, OdDbHandle>{0, whole}, {3, centred}}) {
            // The box around both parts is compared with the box of the unsplit text. For centred
            // this also checks the shift that an attachment at the middle right needs.
            OdGeExtents3d shown = extentsOf(column(first), copy);
            shown.addExt(extentsOf(column(first + 1), copy));
            const OdGeExtents3d before = extentsOf(*db->getOdDbObjectId(original).data<EntityData>(), db);
            EXPECT_LT(shown.minPoint().distanceTo(before.minPoint()) + shown.maxPoint().distanceTo(before.maxPoint()),
                      0.01);
        }
    }
}

TEST_F(DwgTest, BlankColumnsAreNoTextsInOlderFiles) {
    // Blank columns at the end make no text, but one between two others keeps its place, so "one",
    // nothing and "three" give 3. Underlined blanks can be seen and count as contents.
    const std::pair<const char*, size_t> cases[] = {{"\\pxqc;one\\N", 1},
                                                    {"one\\N \\P", 1},
                                                    {"one\\Ntwo\\N\\P", 2},
                                                    {"one\\N\\Nthree", 3},
                                                    {"one\\N{\\L      }", 2}};
    for (const auto& [contents, count] : cases) {
        // Each case needs an empty drawing, because the entities of model space are counted.
        db = services.createDatabase(true);
        MTextData text;
        text.text = contents;
        text.width = 110;
        text.columns.ensure() = {2, 3, 30, 10, false, false, {0, 0, 0}};
        add(std::move(text));
        const OdDbDatabasePtr copy = read(write(*db, vR2007));
        const OdDbObjectIdArray entities = modelEntities(*copy);
        EXPECT_EQ(entities.size(), count) << contents;
        // A notice is due only if the text was really split. It's checked before the DXF below is
        // written, which would replace the notices.
        EXPECT_EQ(written.count(OdDbNotices::Converted) > 0, count > 1) << contents;
        if (count > 1)
            continue;
        EXPECT_EQ(difference(dumpRecord(*modelEntities(*db)[0].data()), dumpRecord(*entities[0].data())), "");
        const dwg::Bytes file = write(*db, vR2000, kDxf);
        const QByteArray dxf(reinterpret_cast<const char*>(file.data()), int(file.size()));
        // Squeezing the white space puts group code 41 and its value side by side. It has to be
        // the column width of 30, not the 110 of the whole text.
        EXPECT_TRUE(dxf.simplified().contains(" 41 30")) << "the width of its column for other programs";
    }
}

TEST_F(DwgTest, NothingButTheDrawingGetsIntoItsFile) {
    // Its rows end within a word, and it is large enough for memory that is filled.
    QImage picture(253, 100, QImage::Format_Indexed8);
    picture.setColorTable(QVector<QRgb>(256, qRgb(255, 0, 0)));
    picture.fill(1);
    QBuffer png;
    picture.save(&png, "PNG");
    OdDbLoader(*db, false, nullptr).fileInfo().thumbnailPng = png.data();
    addManyKinds(vR2018);
    // The setting applies to the whole process and would otherwise reach the tests that follow.
    const auto resetMemory = qScopeGuard([] { mallopt(M_PERTURB, 0); });
    for (const SaveType type : {kDwg, kDxf}) {
        for (const DwgVersion version : kWrittenVersions) {
            mallopt(M_PERTURB, 0x55); // what fresh memory holds
            const dwg::Bytes first = write(*db, version, type);
            mallopt(M_PERTURB, 0xAA);
            // The two fill values differ in every bit, so a byte copied from memory that was never
            // set can't be the same in both files. A value that changes from one save to the next
            // would fail here, too.
            EXPECT_TRUE(first == write(*db, version, type)) << releaseName(version);
        }
    }
}

// The drawing gets all the values at once, and each case looks for one of them by name in a format
// that can't hold it.
TEST_F(DwgTest, EachValueWithoutAPlaceIsNamed) {
    MaterialData wood;
    wood.name = "Wood";
    db->edit<LayerData>(db->header().layerZero)->material =
        db->addToDictionary(db->namedObject("ACAD_MATERIAL"), "Wood", std::move(wood));
    SplineData spline;
    spline.controlPoints = {{0, 0, 0}, {1, 0, 0}};
    spline.knots = {0, 0, 1, 1};
    spline.degree = 1;
    spline.fitTolerance = 1;
    add(std::move(spline));
    Ole2FrameData frame;
    frame.lockAspect = 2;
    add(std::move(frame));
    MLeaderData leader;
    leader.look.topAttachment = 10;
    add(std::move(leader));
    ViewportData viewport;
    viewport.off = true;
    add(std::move(viewport), db->getPaperSpaceId());
    db->edit<DimStyleData>(db->header().vars.dimstyle)->vars.dimmzf = 10;

    const std::tuple<const char*, DwgVersion, SaveType> cases[] = {
        {"material of a layer", vR2004, kDwg}, {"fit tolerance", vR2018, kDwg},
        {"locked proportions", vR14, kDwg},    {"settings of a multileader", vR2007, kDwg},
        {"viewport that is off", vR14, kDwg},  {"settings of a dimension style", vR2018, kDxf},
    };
    for (const auto& [what, version, type] : cases) {
        // The lambda reads the notices when it's called, so it serves both writes below. The name
        // is captured by a copy of its own, since a structured binding can't be captured directly
        // before C++20.
        const auto isNamed = [&, what = what] {
            return (listed(written, OdDbNotices::Lost) + listed(written, OdDbNotices::Converted)).find(what) !=
                   std::string::npos;
        };
        write(*db, version, type);
        EXPECT_TRUE(isNamed()) << what;
        // The same value is then written as R2018 in the other format, which has a field for it. A
        // notice there would be a false alarm.
        write(*db, vR2018, type == kDwg ? kDxf : kDwg);
        EXPECT_FALSE(isNamed()) << what << " has its place there";
    }
}

// A material only shows on something with a surface. On a flat line, or as ByBlock on a reference,
// leaving it out changes nothing in a plan and is no loss.
TEST_F(DwgTest, WhatNobodySeesInAPlanCountsAsConverted) {
    const OdDbObjectId materials = db->namedObject("ACAD_MATERIAL"), byBlock = findInDictionary(materials, {"ByBlock"});
    MaterialData material;
    material.name = "Wood";
    const OdDbObjectId wood = db->addToDictionary(materials, "Wood", std::move(material));
    const auto addWith = [&](auto record, OdDbObjectId material) {
        record.extra.ensure().material = material;
        return add(std::move(record));
    };
    const BlockReferenceData reference = referenceTo(addSymbol<BlockRecordData>("Table"));
    addWith(LineData(), wood);
    addWith(reference, byBlock);
    DimVars& dim = db->edit<DimStyleData>(db->header().vars.dimstyle)->vars;
    // Two settings of one style are changed, yet the notice below counts 1, once for the style.
    dim.dimfxlon = dim.dimtxtdirection = true;
    write(*db, vR2004);
    EXPECT_EQ(listed(written, OdDbNotices::Lost), "");
    const std::string told = listed(written, OdDbNotices::Converted);
    for (const char* what : {"2 material of an entity", "1 later settings of a dimension style"})
        EXPECT_NE(told.find(what), std::string::npos) << told;

    // A face, a reference with a real material and a line with thickness can show it. The earlier
    // entities are still in the drawing, so a count of exactly 3 proves that they aren't taken for
    // losses.
    addWith(FaceData(), wood);
    addWith(reference, wood);
    LineData wall;
    wall.thickness = 3;
    addWith(wall, wood);
    write(*db, vR2004);
    EXPECT_EQ(listed(written, OdDbNotices::Lost), "3 material of an entity\n");
}

TEST_F(DwgTest, UnknownObjectsSurviveInTheirVersionAndAreNamedInOthers) {
    const OdDbObjectId target = add(line({0, 0, 0}, {1, 0, 0}));
    ProxyObjectData object;
    object.originalClass = {"ACME_RULE", "AcmeRule", "Acme", 1};
    DwgStreamsData& streams = object.contents.streams.ensure();
    streams.version = vR2013;
    streams.bits = "\xDE\xAD\xA0";
    // 19 bits are two whole bytes and the first three bits of the third, and the text takes two
    // bits of its one byte. Neither ends at a byte boundary, so the counts have to survive as
    // well.
    streams.bitCount = 19;
    streams.textBits = "\x80";
    streams.textBitCount = 2;
    // The second reference is null and has to keep its place and its kind like the first.
    streams.references = {{5, target}, {3, {}}};
    ProxyEntityData entity;
    entity.originalClass = {"ACME_WALL", "AcmeWall", "Acme", 1, false, true};
    entity.contents = object.contents;
    // The length is given because the data contain zero bytes, at which a plain string would end.
    entity.graphics = QByteArray("\10\0\0\0\0\0\0\0", 8);
    entity.graphicsVersion = vR2013;
    const OdDbObjectId wall = add(std::move(entity));
    const OdDbObjectId rule = db->addToDictionary(db->getNamedObjectsDictionaryId(), "Rule", std::move(object));
    // This dictionary belongs to the rule, so where the rule can't be written it goes too, and the
    // notices name it on its own.
    ensureExtension(rule);

    const OdDbDatabasePtr same = read(write(*db, vR2013));
    for (OdDbObjectId id : {rule, wall})
        EXPECT_EQ(difference(dumpRecord(*id.data()), dumpRecord(*same->getOdDbObjectId(id.handle()).data())), "");
    EXPECT_EQ(listed(same->fileInfo().notices, OdDbNotices::Unknown), "1 ACME_RULE\n1 ACME_WALL\n");

    const OdDbDatabasePtr other = read(write(*db, vR2018));
    // The raw bits only make sense in the version they came from. The object is therefore left
    // out, while the entity loses its data but keeps its class and its picture.
    EXPECT_EQ(listed(written, OdDbNotices::Lost),
              "1 ACME_RULE\n1 DICTIONARY\n1 data of ACME_WALL, whose picture is kept\n");
    EXPECT_TRUE(other->namedObject("Rule").isNull());
    const auto* picture = other->getOdDbObjectId(wall.handle()).data<ProxyEntityData>();
    EXPECT_EQ(picture->originalClass.className, "AcmeWall");
    EXPECT_EQ(picture->graphics, wall.data<ProxyEntityData>()->graphics);
}

TEST_F(DwgTest, VersionsBeforeR13AreNotWritten) {
    // This concerns DWG only: the test of layer names above writes the same version as DXF.
    EXPECT_EQ(errorOf([&] { write(*db, vR12); }), eNotImplementedYet);
}

// Writes over an existing file and lets the save fail halfway in two ways, once with an error and
// once by the death of the process. In both the old contents have to remain.
TEST_F(DwgTest, AFullDiskOrAKilledProcessLeavesTheOldFile) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("plan.dwg");
    odReplaceFile(path, "the old drawing");
    const auto saveWithLittleRoom = [&](sighandler_t onOverflow) {
        // No file may grow beyond 2000 bytes. The system then sends SIGXFSZ; if that is ignored,
        // the write itself fails and has to be reported as eFileWriteError.
        const rlimit limit{2000, 2000};
        setrlimit(RLIMIT_FSIZE, &limit);
        signal(SIGXFSZ, onOverflow);
        _exit(errorOf([&] { db->writeFile(odCreateFile(path).get(), {}); }) == eFileWriteError ? 0 : 1);
    };
    // Each of these runs in a child process, so the limit and the signal handler don't affect the
    // other tests.
    EXPECT_EXIT(saveWithLittleRoom(SIG_IGN), testing::ExitedWithCode(0), "");
    // SIGKILL can't be caught, so the save gets no chance to clean up or to restore anything.
    EXPECT_EXIT(saveWithLittleRoom([](int) { raise(SIGKILL); }), testing::KilledBySignal(SIGKILL), "");
    // "the old drawing" has 15 characters.
    EXPECT_EQ(odOpenFile(path)->length(), 15u);
}
