/*
 * Moves solids and checks that they stand at the new place after their file was written and read
 * again. The first test hands short body texts to odMovedBody() itself; later ones go through
 * write() and read() of the fixture and look in "written" for what the last write() reported.
 * Shapes are compared by shapeOf() and differenceOf() as boxes around the edges, so the texts of
 * the bodies may differ. HistoriesOfSolids builds solids with the objects that tell how they were
 * made and follows when these get into the file.
 */
#include "kit/db/accessors/entity.h"
#include "kit/db/exchange/moved_bodies.h"
#include "kit/db/geometry/geometry.h"
#include "kit/db/graphics_services.h"
#include "kit/db/xdata.h"
#include "kit/dwg/codec/bit_reader.h"
#include "kit/dwg/codec/bit_writer.h"
#include "kit/dwg/io/group_bytes.h"
#include "tests/dwg/dwg_fixture.h"
#include "tests/support/body_text.h"
#include "tests/support/paths.h"

using namespace OdDb;

namespace {

/// The boxes around the edges of a solid and its isolines.
std::vector<OdGePoint3d> shapeOf(const ModelerData& solid, const OdDbDatabase& drawing, bool withIsolines) {
    // Works on a copy, since the record may belong to a drawing and its wires may be replaced
    // here. An edge adds the two corners of its box, so the direction it runs in doesn't matter;
    // what gives no curve is left out.
    const RecordPtr copy = cloneRecord(solid);
    if (!withIsolines)
        copy->as<ModelerData>()->wires.assign(1, {});
    std::vector<OdGePoint3d> points;
    for (const RecordPtr& edge : odDbGraphicsServices().explode(*copy->as<EntityData>(), &drawing)) {
        if (const auto curve = curveOf(*edge->as<EntityData>())) {
            points.push_back(curve->extents().minPoint());
            points.push_back(curve->extents().maxPoint());
        }
    }
    return points;
}

// An empty text means that they are the same. Points are paired by their place in the lists, so
// both solids have to yield their edges in the same order.
std::string differenceOf(const std::vector<OdGePoint3d>& expected, const std::vector<OdGePoint3d>& found) {
    if (expected.size() != found.size())
        return std::to_string(found.size()) + " points instead of " + std::to_string(expected.size());
    double distance = 0, size = 1;
    for (size_t i = 0; i < found.size(); ++i) {
        distance = std::max(distance, expected[i].distanceTo(found[i]));
        size = std::max(size, expected[i].asVector().length());
    }
    // The tolerance grows with the greatest distance of an expected point from the origin, taken
    // as at least 1: at 1000 units points may lie 1e-6 apart, close to the origin 1e-9.
    return distance > 1e-9 * size ? std::to_string(distance) + " apart" : std::string();
}

OdDbObjectIdArray solidsOf(const OdDbDatabase& drawing) {
    return drawing.findObjects([](const ObjectData& record) { return record.is<ModelerData>(); });
}

/// As ones and zeros.
QByteArray bitsOf(dwg::ByteSpan bytes, size_t count) {
    // One character stands for one bit, so that patterns which don't begin at a byte can be
    // searched and replaced.
    QByteArray bits;
    for (dwg::BitReader in(bytes); count > 0; --count)
        bits += in.b() ? '1' : '0';
    return bits;
}

void move(const OdDbDatabase& drawing, const OdGeMatrix3d& matrix) {
    for (const OdDbObjectId id : solidsOf(drawing))
        id.open<OdDbEntity>()->transformBy(matrix);
}

} // namespace

// Records refer to each other by "$" and an index that counts from 0, and "$-1" refers to none. A
// new record therefore goes behind the others, or the old references would point to wrong ones.
TEST(MovedSolids, TheirRecordsStillReferToEachOther) {
    const OdGeMatrix3d matrix = OdGeMatrix3d::translation({10, 20, 30});
    // An empty "after" means that no moved text can be made. In the first case the place is there
    // already: its 1 2 3 become 11 22 33, and the 2 behind them stays. In the second, body and
    // lump are 0 and 1, so the new record is 2: the body's last "$-1" becomes "$2", and the count
    // in the first line goes from 2 to 3. In the third, "@3" announces the three signs "# #",
    // which end no record, so the new one is again 2; a count of 0 stays 0.
    const struct {
        const char *name, *before, *after;
    } cases[] = {
        {"a place of R14", "106 2 1 0\nbody $-1 $-1 $-1 $1 #\ntransform $-1 0 1 0 -1 0 0 0 0 1 1 2 3 2 1 0 0 #\n",
         "106 2 1 0\nbody $-1 $-1 $-1 $1 #\ntransform $-1 0 1 0 -1 0 0 0 0 1 11 22 33 2 1 0 0 #\n"},
        {"none in R14", "106 2 1 0\nbody $-1 $1 $-1 $-1 #\nlump $-1 $-1 $-1 $0 #\nEnd-of-ACIS-data\n",
         "106 3 1 0\nbody $-1 $1 $-1 $2 #\nlump $-1 $-1 $-1 $0 #\ntransform $-1 1 0 0 0 1 0 0 0 1 10 20 30 1 0 0 0 #\n"
         "End-of-ACIS-data\n"},
        {"none beside numbers of a history, and a text that looks like a mark",
         "700 0 1 0\nA\n1 1 1\nbody $1 -1 $-1 $-1 $-1 $-1 #\nname-attrib $-1 -1 @3 # # #\n",
         "700 0 1 0\nA\n1 1 1\nbody $1 -1 $-1 $-1 $-1 $2 #\nname-attrib $-1 -1 @3 # # #\n"
         "transform $-1 -1 1 0 0 0 1 0 0 0 1 10 20 30 1 no_rotate no_reflect no_shear #\n"},
        {"none among numbered records", "400 1 1 0\nA\n1 1 1\n-0 body $-1 $-1 $-1 $-1 #\n",
         "400 2 1 0\nA\n1 1 1\n-0 body $-1 $-1 $-1 $1 #\n"
         "-1 transform $-1 1 0 0 0 1 0 0 0 1 10 20 30 1 no_rotate no_reflect no_shear #\n"},
        {"none in front of a history", "400 1 1 0\nA\n1 1 1\nbody $-1 $-1 $-1 $-1 #\nBegin-of-ACIS-History-Data\n", ""},
        {"two bodies", "400 2 1 0\nA\n1 1 1\nbody $-1 $-1 $-1 $-1 #\nbody $-1 $-1 $-1 $-1 #\n", ""},
        {"a place that isn't there", "400 1 1 0\nA\n1 1 1\nbody $-1 $-1 $-1 $7 #\n", ""},
        {"a place without a size",
         "106 2 1 0\nbody $-1 $-1 $-1 $1 #\ntransform $-1 1 0 0 0 1 0 0 0 1 1 2 3 0 0 0 0 #\n", ""},
        {"nothing", "", ""},
    };
    for (const auto& [name, before, after] : cases)
        EXPECT_EQ(odMovedBody(before, false, matrix).toStdString(), after) << name;
}

TEST_F(DwgTest, ADamagedBodyShowsItsEdges) {
    BodyText edge;
    edge.line(edge.vertex({0, 0, 0}), edge.vertex({1, 2, 3}), {0, 0, 0}, {1, 2, 3});
    Solid3dData solid;
    // The undamaged text comes first, then two with stray end marks behind the edge, which mustn't
    // cost what was read before them. The box of a straight edge has its two ends as corners here.
    for (const char* damage : {"", "#\n", "#\n# # edge\n"}) {
        solid.body = edge.text() + damage;
        EXPECT_EQ(differenceOf({{0, 0, 0}, {1, 2, 3}}, shapeOf(solid, *db, true)), "") << damage;
    }
}

class HistoriesOfSolids : public DwgTest {
protected:
    /// A solid and the objects that hold how it was made, as files of that version have them.
    OdDbObjectIdArray addWithHistory(OdDbObjectId block, DwgVersion version) {
        // Each part is owned by the one before it: solid, history, box. The history also refers to
        // the box in its stream, so leaving out the box alone would leave a reference to nothing.
        const OdDbObjectId solid = add(Solid3dData(), block), history = addPart("ACSH_HISTORY_CLASS", solid, version),
                           box = addPart("ACSH_BOX_CLASS", history, version);
        db->edit<ProxyObjectData>(history)->contents.streams.ensure().references = {{3, box}};
        // From 2007 on the solid has a field for its history. For older versions the link is a
        // record in the solid's extension dictionary, with the history's id in group 360.
        if (version >= vR2007) {
            db->edit<Solid3dData>(solid)->history = history;
        } else {
            XrecordData link;
            link.items = {{102, "ACAD_SOLID_HIST"}, {360, history}};
            db->addToDictionary(ensureExtension(solid), "ACAD_XREC_ROUNDTRIP", std::move(link));
        }
        // The solid comes first, which the tests rely on. The box gets a dictionary of its own, to
        // see that what hangs on a part goes or stays with it.
        return {solid, history, box, ensureExtension(box)};
    }

    static size_t dangling(const OdDbDatabase& drawing) {
        // Counts references to objects that aren't there. forEachId() hands out ids that could be
        // changed, so it gets a copy of the record.
        size_t count = 0;
        for (const OdDbObjectId id : drawing.allObjects())
            forEachId(*cloneRecord(*id.data()), [&](OdDbObjectId& other) { count += !other.isValid(); });
        return count;
    }

private:
    OdDbObjectId addPart(const char* name, OdDbObjectId owner, DwgVersion version) {
        ProxyObjectData part;
        part.originalClass = {name, name, "Classes", 1153};
        part.contents.groups = {{100, name}};
        DwgStreamsData& streams = part.contents.streams.ensure();
        streams.version = version;
        streams.bits = "\x80";
        streams.bitCount = 1;
        return db->addObject(std::move(part), owner);
    }
};

TEST_F(HistoriesOfSolids, StayOutOfTheFileWhereTheSolidWasMoved) {
    const struct {
        SaveType type;
        DwgVersion version;
    } cases[] = {{kDwg, vR2018}, {kDwg, vR2007}, {kDwg, vR2004}, {kDxf, vR2018}, {kDxf, vR2004}};
    for (const auto& [type, version] : cases) {
        SCOPED_TRACE(std::string(OdDb::releaseName(version)) + (type == kDwg ? " DWG" : " DXF"));
        db = services.createDatabase(true, OdDbHostAppServices::kMetric);
        const OdDbObjectId block = addSymbol<BlockRecordData>("Part");
        // One solid is moved below; of the other just the reference to its block is, so it stays
        // as it is within the block and keeps its history. The plain solid further down has no
        // history and mustn't be counted: the notice speaks of 1 solid.
        const OdDbObjectIdArray moved = addWithHistory({}, version), inBlock = addWithHistory(block, version);
        add(referenceTo(block));
        add(Solid3dData());
        const auto expectHistories = [&](bool ofMoved) {
            const OdDbDatabasePtr back = read(write(*db, version, type));
            for (const OdDbObjectId id : inBlock)
                EXPECT_TRUE(back->getOdDbObjectId(id.handle()).isValid());
            // The moved solid itself has to come back in both cases, the three other objects only
            // if its history is kept.
            for (const OdDbObjectId id : moved)
                EXPECT_EQ(back->getOdDbObjectId(id.handle()).isValid(), ofMoved || id == moved.front());
            EXPECT_EQ(listed(written, OdDbNotices::Converted).find("1 solid to one without its history") !=
                          std::string::npos,
                      !ofMoved);
            EXPECT_EQ(listed(written, OdDbNotices::Lost), "");
            EXPECT_EQ(dangling(*back), 0u);
        };
        expectHistories(true);
        {
            // The braces close the undo step before undo() is called, so that the moves are taken
            // back as one.
            const OdDbUndoBlock step(*db);
            for (const OdDbObjectId id : modelEntities(*db))
                id.open<OdDbEntity>()->transformBy(OdGeMatrix3d::translation({10, 20, 30}));
        }
        expectHistories(false);
        // Written a second time, to see that the histories were left out of the file and not taken
        // out of the drawing.
        expectHistories(false);
        db->undo();
        expectHistories(true);
    }
}

TEST_F(HistoriesOfSolids, StayWithASolidThatStaysWhereItWas) {
    const OdDbObjectIdArray solid = addWithHistory({}, vR2007);
    // A body that isn't understood can't be moved. The solid stays where it was, which is reported
    // as lost, and as the history still fits that place, it is kept.
    db->edit<Solid3dData>(solid.front())->body = "something unknown";
    solid.front().open<OdDbEntity>()->transformBy(OdGeMatrix3d::translation({10, 20, 30}));
    const OdDbDatabasePtr back = read(write(*db, vR2007));
    EXPECT_EQ(listed(written, OdDbNotices::Lost), "1 new position of a solid\n");
    EXPECT_TRUE(back->getOdDbObjectId(solid.front().handle()).data<Solid3dData>()->history.isValid());
}

class MovedSolidsOfSamples : public DwgTest {};

TEST_F(MovedSolidsOfSamples, StandWhereTheyWereWhenTheFileIsReadAgain) {
    SKIP_WITHOUT_SAMPLES();
    const OdGeMatrix3d first = OdGeMatrix3d::translation({1000, -200, 30}),
                       second = OdGeMatrix3d::rotation(0.7, {1, 2, 3}, {5, 5, 5}) *
                                OdGeMatrix3d::scaling(OdGeScale3d(-2.5, 2.5, 2.5), {1, 1, 1});
    size_t compared = 0;
    for (const QString& path : sampleFiles({"*.dwg", "*.dxf"})) {
        const OdDbDatabasePtr drawing = services.readFile(path);
        const OdDbObjectIdArray solids = solidsOf(*drawing);
        if (solids.empty())
            continue;
        const bool isBinary = solids.front().data<ModelerData>()->binaryBody;
        for (const SaveType type : {kDwg, kDxf}) {
            const OdDbDatabasePtr original = services.readFile(path);
            // A newer DXF file can't hold what a DWG file of 2004 to 2010 can.
            const DwgVersion own = type == kDxf && isBinary ? std::max(original->originalFileVersion(), vR2013)
                                                            : original->originalFileVersion();
            // The original is moved twice in memory and serves as the expectation. Its twin is
            // written and read after either move, so the second write starts from a body that has
            // already been in a file.
            move(*original, first);
            const OdDbDatabasePtr once = read(write(*original, own, type));
            EXPECT_EQ(listed(written, OdDbNotices::Lost).find("new position"), std::string::npos);
            move(*original, second);
            move(*once, second);
            const OdDbDatabasePtr twice = read(write(*once, isBinary ? vR2018 : vR2000, type));
            for (const OdDbObjectId id : solidsOf(*original)) {
                const auto* found = twice->getOdDbObjectId(id.handle()).data<ModelerData>();
                ASSERT_TRUE(found) << path.toStdString();
                EXPECT_EQ(differenceOf(shapeOf(*id.data<ModelerData>(), *original, type == kDwg),
                                       shapeOf(*found, *twice, type == kDwg)),
                          "")
                    << path.toStdString() << (type == kDwg ? " as DWG" : " as DXF");
                ++compared;
            }
        }
    }
    // Without this, the test would also pass if no solid had been found.
    EXPECT_GT(compared, 50u);
}

TEST_F(MovedSolidsOfSamples, HowSurfacesWereMadeMovesWithThem) {
    SKIP_WITHOUT_SAMPLES();
    // A bit double takes 2 bits for 0 and 1 and 66 for other numbers, so the identity takes 32
    // bits and the translation, with its 10, 20 and 30, takes 224. What follows the matrix is
    // shifted by 192 bits.
    const auto bitsOfMatrix = [](const OdGeMatrix3d& matrix) {
        dwg::BitWriter bits;
        for (int i = 0; i < 16; ++i)
            bits.bd(matrix[i / 4][i % 4]);
        return bitsOf(bits.bytes(), bits.position());
    };
    const auto constructionsOf = [](const OdDbDatabase& drawing) {
        std::map<OdDbHandle, QByteArray> found;
        for (const OdDbObjectId id : solidsOf(drawing))
            if (const auto* surface = id.data<SurfaceData>(); surface && surface->construction.streams) {
                const DwgStreamsData& streams = *surface->construction.streams;
                found[id.handle()] = bitsOf(dwg::bytesOf(streams.bits), size_t(streams.bitCount));
            }
        return found;
    };
    const OdGeMatrix3d matrix = OdGeMatrix3d::translation({10, 20, 30});
    const OdDbDatabasePtr drawing = services.readFile(sharedPath("samples/objects/2004-Surface.dwg"));
    const auto before = constructionsOf(*drawing);
    move(*drawing, matrix);
    const auto after = constructionsOf(*read(write(*drawing, vR2004)));
    EXPECT_EQ(before.size(), 4u);
    ASSERT_EQ(after.size(), before.size());
    for (const auto& [handle, bits] : before) {
        // The bits have to differ, and putting the identity in place of the translation has to
        // give the old ones: the matrix was changed and nothing else. This needs constructions
        // that had the identity before the move.
        EXPECT_NE(after.at(handle), bits);
        EXPECT_EQ(QByteArray(after.at(handle)).replace(bitsOfMatrix(matrix), bitsOfMatrix({})), bits);
    }
}

TEST_F(MovedSolidsOfSamples, OneDrawingShowsThemAtOnePlaceInAllVersions) {
    SKIP_WITHOUT_SAMPLES();
    const OdDbDatabasePtr newest = services.readFile(sharedPath("samples/versions/sample_AC1032.dwg"));
    for (const char* version : {"AC1014", "AC1015", "AC1018", "AC1027"}) {
        const OdDbDatabasePtr drawing =
            services.readFile(sharedPath(QString("samples/versions/sample_%1.dwg").arg(version)));
        for (const OdDbObjectId id : solidsOf(*newest)) {
            const auto* found = drawing->getOdDbObjectId(id.handle()).data<ModelerData>();
            ASSERT_TRUE(found) << version;
            const OdGeExtents3d expected = extentsOf(*id.data<EntityData>(), newest.get()),
                                box = extentsOf(*found, drawing.get());
            // The distances between the lower and between the upper corners are added, and have to
            // stay below 1e-3 together.
            EXPECT_LT(expected.minPoint().distanceTo(box.minPoint()) + expected.maxPoint().distanceTo(box.maxPoint()),
                      1e-3)
                << version;
        }
    }
}
