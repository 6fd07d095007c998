/*
 * Checks how DWG files that are damaged, cut, encrypted or too old are received. Most tests start
 * from a drawing with thousands of lines in model space, written to bytes and then harmed, usually
 * through rebuild, which takes the container apart, lets a lambda alter sections and object
 * places, and packs it again. expectRefusedButRecovered then demands that a plain read fails while
 * recover brings back a given number of lines. Because rebuild starts from the current `file` and
 * replaces it, harm adds up over several calls until the drawing is written afresh.
 */
#include "kit/db/audit.h"
#include "kit/db/dump.h"
#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/container/object_map.h"
#include "kit/dwg/objects/object_frame.h"
#include "tests/dwg/dwg_fixture.h"

#include <QTemporaryDir>

#include <random>

using namespace dwg;

namespace {

// Must stay above 101, since tests pick out the entities at positions 100 and 101.
constexpr size_t kLines = 3000;

class DwgDamage : public DwgVersionTest {
protected:
    DwgDamage() {
        for (size_t i = 0; i < kLines; ++i)
            add(line({double(i) / 7, 1, 0}, {2, double(i) / 3, 0}));
        // Tests look up handles in `db` to find objects in `file`, so the two must describe the
        // same drawing; a test that changes `db` has to write it again.
        file = write(*db, GetParam());
    }

    /// Builds the file anew, with right checksums in the container, after `change` has had its sections.
    void rebuild(const std::function<void(PerSection<Bytes>&, ObjectPlaces&)>& change) {
        const OpenFile open = openFile(file, *readFileStart(file));
        FileContents contents{open.start};
        contents.places = readObjectMap(open.sections[Section::Handles]).places;
        PerSection<Bytes> sections;
        for (size_t i = 0; i < sections.size(); ++i)
            sections.at(i).assign(open.sections.at(i).begin(), open.sections.at(i).end());
        // The altered bytes are handed to `contents` only afterwards, because `change` may
        // lengthen a section by appending an object to it.
        change(sections, contents.places);
        std::copy(sections.begin(), sections.end(), contents.sections.begin());
        Bytes rebuilt;
        writeFile(contents, [&](ByteSpan piece) { append(rebuilt, piece); });
        file = rebuilt;
    }

    // The handle must be in the map: the result of the search is used without a test for the end.
    // The reference points into `places`, so it must not be kept across an erase.
    static ObjectPlace& placeOf(OdDbObjectId id, ObjectPlaces& places) {
        return *std::find_if(places.begin(), places.end(), [&](auto& place) { return place.handle == id.handle(); });
    }

    // Both bounds are inclusive, and equal ones ask for an exact count. Besides the count,
    // recovery must leave at least one notice, and what it gives must be sound enough to be
    // written and then read strictly with as many entities.
    void expectRefusedButRecovered(size_t fewest, size_t most) {
        EXPECT_EQ(errorOf([&] { read(file); }), eDamagedFile);
        const OdDbDatabasePtr drawing = recover(file);
        EXPECT_GE(modelEntities(*drawing).size(), fewest);
        EXPECT_LE(modelEntities(*drawing).size(), most);
        EXPECT_FALSE(drawing->fileInfo().notices.all().empty());
        EXPECT_EQ(modelEntities(*read(write(*drawing, GetParam()))).size(), modelEntities(*drawing).size());
    }

    Bytes file;
};

} // namespace

// These are four of the eight versions in kWrittenVersions, so a test for an older layout of the
// file, such as `GetParam() < vR2004`, holds here for vR2000 alone.
INSTANTIATE_TEST_SUITE_P(Dwg, DwgDamage, testing::Values(vR2000, vR2004, vR2007, vR2018),
                         [](auto& test) { return std::string(releaseName(test.param)); });

TEST_P(DwgDamage, OneBrokenObjectCostsOnlyItself) {
    rebuild([&](auto& sections, auto& places) {
        // Overwrites the start of one line's record. As rebuild makes the container's checksums
        // right again, the damage is met only when the object itself is read.
        std::fill_n(&sections[Section::Objects][placeOf(modelEntities(*db)[100], places).offset], 12, 0xFF);
    });
    expectRefusedButRecovered(kLines - 1, kLines - 1);
}

TEST_P(DwgDamage, AWrongChecksumAloneCostsNothing) {
    rebuild([&](auto& sections, auto& places) {
        // The byte before an object's offset belongs to the end of the object stored ahead of it,
        // where its checksum stands. That object's data stays whole, so all 3000 lines are
        // expected back.
        sections[Section::Objects][placeOf(modelEntities(*db)[101], places).offset - 1] ^= 1;
    });
    expectRefusedButRecovered(kLines, kLines);
}

TEST_P(DwgDamage, ModelSpaceSurvivesItsRecordAndTheHeaderVariables) {
    rebuild([&](auto& sections, auto& places) {
        // With the model space record gone, its list of entities is gone too, so the lines have to
        // be assigned to model space by other means.
        std::fill_n(&sections[Section::Objects][placeOf(db->getModelSpaceId(), places).offset], 12, 0xFF);
        sections[Section::Header][60] ^= 0x10;
    });
    expectRefusedButRecovered(kLines, kLines);
}

TEST_P(DwgDamage, TheSpacesAreFoundWithoutTheHeaderVariablesAndTheTableOfBlocks) {
    const auto damageHeader = [](auto& sections, auto&) { sections[Section::Header][60] ^= 0x10; };
    const auto damageTable = [&](auto& sections, auto& places) {
        sections[Section::Objects][placeOf(db->tableId(OdDbTableType::Block), places).offset + 8] ^= 0x10;
    };
    // The second pass works on the file left by the first, so it has both the damaged header
    // variables and the damaged table. The first element names its type so that the list can be
    // deduced; the second converts to it.
    for (const auto& damage : {std::function<void(PerSection<Bytes>&, ObjectPlaces&)>(damageHeader), {damageTable}}) {
        rebuild(damage);
        expectRefusedButRecovered(kLines, kLines);
        EXPECT_EQ(recover(file)->symbols(OdDbTableType::Block).size(), db->symbols(OdDbTableType::Block).size());
    }
}

TEST_P(DwgDamage, ObjectsAreFoundWhereTheMapIsWrong) {
    rebuild([&](auto&, auto& places) {
        // Places 0, 3, 6 and so on now point five bytes past the start of their object, while the
        // objects themselves are untouched. Hence no line may be lost.
        for (size_t i = 0; i < places.size(); i += 3)
            places[i].offset += 5;
    });
    expectRefusedButRecovered(kLines, kLines);
}

// The maps stand at the end, and in paged files the classes and header variables too.
TEST_P(DwgDamage, ACutFileGivesItsStart) {
    file.resize(file.size() * 3 / 4);
    // Of 3000 lines at least 1500 must return, and at most 2999, which also proves that the cut
    // reached the lines.
    expectRefusedButRecovered(kLines / 2, kLines - 1);
}

TEST_P(DwgDamage, ACountOfBillionsIsNotBelieved) {
    rebuild([&](auto& sections, auto& places) {
        ObjectPlace& place = placeOf(db->namedObject("ACAD_GROUP"), places);
        OutStreams out;
        const size_t begun = beginObject(out, 42, place.handle, GetParam());
        out.data.bs(0);
        // Announces 2147483648 entries in an object that ends right after. Reserving room for them
        // before checking what is left would exhaust memory.
        out.data.bl(1u << 31); // reactors
        out.handles.h(4, 0);
        // Must be read before closeObject appends the new object, as the present size is where
        // that object will begin. The old one stays in the section, but the map no longer leads to
        // it.
        place.offset = sections[Section::Objects].size();
        closeObject(out, begun, GetParam(), sections[Section::Objects]);
    });
    expectRefusedButRecovered(kLines, kLines);
}

TEST_P(DwgDamage, DeletedBlocksAndEmptyObjectsAreNone) {
    const OdDbObjectId deleted = addSymbol<BlockRecordData>("deleted");
    add(line({0, 0, 0}, {1, 0, 0}), deleted);
    const OdDbObjectId background = db->addToDictionary(db->namedObject("ACAD_GROUP"), "BACKGROUND", XrecordData());
    const auto rebuildWithout = [&] {
        file = write(*db, GetParam());
        rebuild([&](auto& sections, auto& places) {
            OutStreams out;
            const size_t begun = beginObject(out, 54, background.handle(), GetParam());
            placeOf(background, places).offset = sections[Section::Objects].size();
            closeObject(out, begun, GetParam(), sections[Section::Objects]);
            // Only the block record leaves the map; the line inside the block keeps its place and
            // must not cause a notice.
            places.erase(std::remove_if(places.begin(), places.end(),
                                        [&](auto& place) { return place.handle == deleted.handle(); }),
                         places.end());
        });
    };
    rebuildWithout(); // The table and a dictionary go on listing them.
    const OdDbDatabasePtr drawing = read(file);
    OdDbAuditInfo audit;
    drawing->auditDatabase(&audit);
    EXPECT_EQ(audit.numErrors(), 0);
    EXPECT_TRUE(drawing->fileInfo().notices.all().empty());

    // A missing block goes unmentioned until something uses it: this reference cannot be kept, and
    // gives the single Skipped notice.
    add(referenceTo(deleted));
    rebuildWithout();
    EXPECT_EQ(read(file)->fileInfo().notices.count(OdDbNotices::Skipped), 1u);
}

TEST_P(DwgDamage, TheLayoutTellsWhichViewportStandsForTheSheet) {
    const OdDbObjectId paper = db->getPaperSpaceId(), layout = paper.data<BlockRecordData>()->layout;
    const OdDbObjectId sheet = add(ViewportData(), paper), window = add(ViewportData(), paper);
    Bytes stored;
    // Called with false, it keeps the layout's bytes from a fresh file; with true, it puts them
    // back into one. The layout's end is taken from the next place, so this relies on the map
    // following the order of the section and on the layout having the same size both times.
    const auto exchange = [&](bool back) {
        file = write(*db, GetParam());
        rebuild([&](auto& sections, auto& places) {
            const ObjectPlace* place = &placeOf(layout, places);
            const auto begin = sections[Section::Objects].begin() + ptrdiff_t(place->offset);
            const auto end = sections[Section::Objects].begin() + ptrdiff_t(place[1].offset);
            back ? void(std::copy(stored.begin(), stored.end(), begin)) : stored.assign(begin, end);
        });
    };
    exchange(false);
    // Now the block lists `window` first, while the stored layout still comes from when `sheet`
    // was first. The two disagree, which shows whose word counts.
    db->edit<BlockRecordData>(paper)->entities = {window, sheet};
    exchange(true);
    // Older layouts have no list.
    const OdDbObjectId expected = GetParam() < vR2004 ? window : sheet;
    const OdDbDatabasePtr drawing = read(file);
    EXPECT_EQ(drawing->getPaperSpaceId().data<BlockRecordData>()->entities.front().handle(), expected.handle());
}

TEST_P(DwgDamage, OwnersInARingDoNoHarm) {
    const OdDbObjectId groups = db->namedObject("ACAD_GROUP"), root = db->getNamedObjectsDictionaryId();
    // The root dictionary gets one of its own entries as owner, and the next line lists the root
    // inside that entry. A walk up the owners or down the entries would go round without end
    // unless it is stopped.
    db->edit<DictionaryData>(root)->owner = groups;
    db->edit<DictionaryData>(groups)->entries.push_back({"Root", root});
    db->addToDictionary(groups, "Unwritable", ProxyObjectData());
    EXPECT_EQ(modelEntities(*recover(write(*db, GetParam()))).size(), kLines);
}

TEST_P(DwgDamage, FlippedBitsGiveAnErrorOrADrawingButNeverAWrongOneInSilence) {
    db = services.createDatabase();
    add(line({1, 2, 3}, {4, 5, 6}));
    file = write(*db, GetParam());
    const QByteArray whole = dumpRecord(*modelEntities(*db)[0].data());
    // A fixed seed makes a failing round repeatable.
    std::mt19937 random(7);
    for (int round = 0; round < 100; ++round) {
        Bytes damaged = file;
        // Flips one bit anywhere from byte 6 to the last. The first six bytes hold the version
        // mark and are spared, so each round still tests the same format.
        damaged[6 + random() % (file.size() - 6)] ^= uint8_t(1 << random() % 8);
        (void)errorOf([&] { EXPECT_EQ(dumpRecord(*modelEntities(*read(damaged)).at(0).data()), whole); });
        (void)errorOf([&] { write(*recover(damaged), GetParam()); });
    }
}

TEST_F(DwgTest, EncryptedAndAncientFilesAreNotCalledDamaged) {
    Bytes file = write(*db, vR2004);
    file[0x18] |= 1;
    EXPECT_EQ(errorOf([&] { read(file); }), eEncryptedData);
    EXPECT_EQ(errorOf([&] { recover(file); }), eEncryptedData);
    // The flag set above is still there, so this also shows that the version is judged before
    // encryption.
    std::copy_n("AC1009", 6, file.begin());
    EXPECT_EQ(errorOf([&] { read(file); }), eUnsupportedVersion);
}

TEST_F(DwgTest, AFileThatIsCutWhileItIsReadGivesAnError) {
    for (int i = 0; i < 20000; ++i)
        add(line({0.1 * i, 0.3, 0}, {0.7, 0.9 * i, 0}));
    const QTemporaryDir folder;
    const QString path = folder.filePath("plan");
    for (const OdDb::SaveType type : {OdDb::kDwg, OdDb::kDxf, OdDb::kDxb}) {
        db->writeCopy(odCreateFile(path).get(), {type, OdDb::vR2000});
        // The stream is opened before the file shrinks, so the loss happens under a reader that
        // already has it open. That must count as a read error and not as a damaged file, in each
        // of the three formats.
        const OdStreamBufPtr file = odOpenFile(path);
        ASSERT_TRUE(QFile::resize(path, qint64(file->length() / 2)));
        EXPECT_EQ(errorOf([&] { services.createDatabase(false)->readFile(file.get()); }), eFileReadError);
    }
}
