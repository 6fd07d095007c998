/*
 * Compares sample drawings with what becomes of them on the way through our writer and reader, and
 * with twins that another program saved in other versions or as DXF. Objects are paired by handle,
 * and many are compared as the text that dumpRecord() or dumpDrawing() makes of them. Where a
 * format lacks or rounds something, fieldsWithout() first takes those fields out on both sides.
 * Tests on DwgSamples are skipped without the samples; those on DwgTest loop over sampleFiles()
 * and check nothing if it lists none.
 */
#include "kit/db/accessors/entity.h"
#include "kit/db/dump.h"
#include "kit/dwg/codec/reed_solomon.h"
#include "tests/dwg/dwg_fixture.h"
#include "tests/support/paths.h"

using namespace OdDb;

namespace {

class DwgSamples : public DwgTest {
protected:
    // A skip in SetUp() keeps the body of the test from running, so the tests can open their files
    // without asking again.
    void SetUp() override { SKIP_WITHOUT_SAMPLES(); }
    OdDbDatabasePtr open(const QString& name) { return services.readFile(sharedPath("samples/" + name)); }
};

/// The fields of an entity without those that hold one of the words.
QByteArray fieldsWithout(OdDbObjectId id, const QByteArrayList& words) {
    // A line is dropped if the part in front of its "=" contains one of the words, in the same
    // case. So "olor" takes out names with "color" and with "Color", and "text" also takes out
    // "textHeight": a short word can hide several fields.
    QByteArrayList lines = dumpRecord(*id.data()).split('\n');
    const auto named = [&](const QByteArray& line) {
        return std::any_of(words.begin(), words.end(), [&](auto& word) { return line.split('=')[0].contains(word); });
    };
    lines.erase(std::remove_if(lines.begin(), lines.end(), named), lines.end());
    return lines.join('\n');
}

// Gives null for what is carried neither as an entity nor as an object, which the tests use to
// tell such records apart.
const CarriedData* contentsOf(OdDbObjectId id) {
    const auto* entity = id.data<ProxyEntityData>();
    const auto* object = id.data<ProxyObjectData>();
    return entity ? &entity->contents : object ? &object->contents : nullptr;
}

} // namespace

TEST_F(DwgTest, SamplesAreReadWholeAndComeBackEqual) {
    for (const QString& path : sampleFiles({"*.dwg"})) {
        SCOPED_TRACE(path.toStdString());
        const OdDbDatabasePtr drawing = services.readFile(path);
        const OdDbFileInfo& info = drawing->fileInfo();
        EXPECT_EQ(listed(info.notices, OdDbNotices::Skipped) + listed(info.notices, OdDbNotices::Repaired), "");
        // Written in the drawing's own version, where nothing has to be converted or dropped, so
        // that no notice at all is allowed.
        const OdDbDatabasePtr back = read(write(*drawing, info.version));
        EXPECT_TRUE(written.all().empty());
        EXPECT_EQ(difference(dumpDrawing(*drawing), dumpDrawing(*back)), "");
        EXPECT_EQ(back->fileInfo().thumbnailBitmap, info.thumbnailBitmap);
        EXPECT_EQ(back->fileInfo().thumbnailPng, info.thumbnailPng);
    }
}

// The files were saved by another program, one by one. Each older one lacks more, or says it in another way.
TEST_F(DwgSamples, OneDrawingReadsAlikeInAllVersions) {
    const OdDbDatabasePtr newest = open("versions/sample_AC1032.dwg");
    const QByteArrayList varying = {"extra", "cells", "body", "Body", "Guid", "wires", "history", "columns", "actual"};
    // The order from new to old matters, since the words of a version are also ignored in the ones
    // below it. AC1018 has no words of its own, but goes without those of AC1024 and AC1021. A new
    // word belongs to the newest file that needs it.
    const std::pair<const char*, QByteArrayList> files[] = {
        {"AC1027", {}},
        {"AC1024", {"fit", "knot", "controlPoints", "Tangent", "Tolerance"}},
        {"AC1021", {"layer", "textHeight", "textWidth", "ttachment", "context", "overrides", "landing"}},
        {"AC1018", {}},
        {"AC1015", {"olor", "transparency", "text", "background", "gradient"}},
        {"AC1014", {"lineWeight", "measurement", "attachment"}},
    };
    QByteArrayList ignored = varying;
    for (const auto& [tag, lacking] : files) {
        ignored += lacking;
        const OdDbDatabasePtr older = open(QString("versions/sample_%1.dwg").arg(tag));
        // Goes by the newest drawing: each entity of its model space must be in the older file
        // under the same handle.
        for (OdDbObjectId id : modelEntities(*newest)) {
            const OdDbObjectId twin = older->getOdDbObjectId(id.handle());
            ASSERT_TRUE(twin.isValid()) << tag;
            EXPECT_EQ(difference(fieldsWithout(id, ignored), fieldsWithout(twin, ignored)), "")
                << tag << ' ' << kindName(id.data()->kind);
        }
    }
}

// Bits to groups, groups to the bits of another version, and both ways again: the first bits have to come out.
TEST_F(DwgSamples, DescribedClassesSurviveADetourThroughAnotherVersion) {
    size_t checked = 0;
    for (const QString& path : sampleFiles({"BLOCK*.dwg", "sample_AC1032.dwg", "geoloc.dwg", "2018-*.dwg"})) {
        const OdDbDatabasePtr drawing = services.readFile(path);
        const OdDbDatabasePtr back = read(write(*read(write(*drawing, vR2010)), drawing->originalFileVersion()));
        for (OdDbObjectId id : drawing->allObjects()) {
            const CarriedData* before = contentsOf(id);
            // Contents that were taken apart into groups or values can be put together for another
            // version. What is there as bare bits is left out of the comparison.
            const bool described = before && (!before->groups.empty() || !before->streams->values.empty());
            if (!described || id.ownerId().data<ProxyEntityData>() || dxfName(*id.data()).endsWith("VIEWSTYLE"))
                continue;
            const CarriedData* after = contentsOf(back->getOdDbObjectId(id.handle()));
            if (!after && dxfName(*id.data()) == "ACAD_EVALUATION_GRAPH")
                continue; // that of a solid's history, which has no description
            ASSERT_TRUE(after) << path.toStdString() << ' ' << dxfName(*id.data()).toStdString();
            EXPECT_EQ(after->streams->bits, before->streams->bits) << dxfName(*id.data()).toStdString();
            EXPECT_EQ(after->streams->textBits, before->streams->textBits) << dxfName(*id.data()).toStdString();
            ++checked;
        }
    }
    // Guards against passing because the conditions above skipped everything.
    EXPECT_GT(checked, 100u);
}

// What we make of the bits, against what the other program wrote into the DXF of the same drawing.
TEST_F(DwgSamples, DwgAndItsDxfTwinAgree) {
    const OdDbDatabasePtr fromDwg = open("versions/sample_AC1032.dwg"),
                          fromDxf = open("versions/sample_AC1032_ascii.dxf");
    // What one of the formats lacks, rounds, or gives a new handle with every save.
    const QByteArrayList varying = {"streams",  "extra", "actual", "multiline", "heights", "offset",     "body",
                                    "isolines", "cells", "owner",  "block",     "points",  "textHeight", "textWidth"};
    size_t described = 0;
    for (OdDbObjectId id : fromDwg->allObjects()) {
        const OdDbObjectId twin = fromDxf->getOdDbObjectId(id.handle());
        const CarriedData* contents = contentsOf(id);
        // Carried contents are compared if they have groups, apart from one class. Of the rest,
        // materials and entities are, except splines and shapes. An object without a twin in the
        // DXF is passed over and is no failure.
        const bool isCompared =
            contents
                ? !contents->groups.empty() && dxfName(*id.data()) != "BLOCKGRIPLOCATIONCOMPONENT"
                : id.data<MaterialData>() || (id.data<EntityData>() && !id.data<SplineData>() && !id.data<ShapeData>());
        if (!isCompared || !twin.isValid())
            continue;
        // Counts the carried ones alone, so that plain entities can't hide that no class was
        // compared.
        described += bool(contents);
        EXPECT_EQ(difference(fieldsWithout(id, varying), fieldsWithout(twin, varying)), "")
            << dxfName(*id.data()).toStdString();
    }
    EXPECT_GT(described, 20u);
}

TEST_F(DwgSamples, TheCellsOfTablesSurviveBothOfTheirForms) {
    // The texts, and how many columns and rows each cell spans.
    const auto cells = [](const OdDbDatabase& drawing) {
        // The chosen groups are joined in their order to one text, so that a cell that is lost,
        // moved or spans something else shows as a difference.
        QStringList found;
        for (OdDbObjectId id : modelEntities(drawing))
            if (const auto* table = id.data<TableData>())
                for (const OdResBuf& group : table->cells.groups)
                    if (group.restype() == 302 || group.restype() == 175 || group.restype() == 176)
                        found << group.getString() + QString::number(group.getInt32());
        return found.join('|').toStdString();
    };
    const OdDbDatabasePtr fromDxf = open("versions/sample_AC1032_ascii.dxf");
    const std::string expected = cells(*fromDxf);
    // Two empty lists would be equal, so a known text has to be there first.
    ASSERT_NE(expected.find("Table sample"), std::string::npos);
    EXPECT_EQ(cells(*open("versions/sample_AC1032.dwg")), expected);
    // Written as 2013 and read, then written as 2007 and read, so that the cells have to pass from
    // one form to the other.
    EXPECT_EQ(cells(*read(write(*read(write(*fromDxf, vR2013)), vR2007))), expected);
}

TEST_F(DwgTest, EveryDxfKeepsItsEntitiesInDwg) {
    size_t number = 0;
    for (const QString& path : sampleFiles({"*.dxf"})) {
        SCOPED_TRACE(path.toStdString());
        const OdStreamBufPtr file = odOpenFile(path);
        const OdDbDatabasePtr drawing = recover(file->contents());
        // The versions take turns from file to file: with eight of them, the ninth file is again
        // written in the first.
        const OdDbDatabasePtr back = read(write(*drawing, kWrittenVersions[number++ % kWrittenVersions.size()]));
        const OdDbNotices& notices = back->fileInfo().notices;
        EXPECT_EQ(listed(notices, OdDbNotices::Skipped) + listed(notices, OdDbNotices::Repaired), "");
        for (OdDbObjectId id : modelEntities(*drawing)) {
            const auto* twin = back->getOdDbObjectId(id.handle()).data<EntityData>();
            // A twin has to be of the same kind. One that is missing is accepted just where the
            // original was a proxy.
            ASSERT_TRUE(twin ? twin->kind == id.data()->kind : bool(id.data<ProxyEntityData>()))
                << kindName(id.data()->kind);
        }
    }
}

TEST_F(DwgSamples, GroupsOfADxfComeBackFromTheirBits) {
    for (const auto& [file, name] : {std::pair{"dxf/VP4.dxf", "MENTALRAYRENDERSETTINGS"},
                                     {"dxf/hatches_1.dxf", "RAPIDRTRENDERSETTINGS"},
                                     {"objects/2018-LiveSection1.dxf", "SECTION_SETTINGS"},
                                     {"dxf/mtext_complex_inline_codes.dxf", "FIELD"}}) { // with texts in pieces
        const OdDbDatabasePtr drawing = open(file), back = read(write(*drawing, vR2018));
        const OdDbObjectIdArray ids =
            drawing->findObjects([name = name](const ObjectData& record) { return dxfName(record) == name; });
        ASSERT_FALSE(ids.empty()) << name;
        for (OdDbObjectId id : ids) {
            const OdDbObjectId twin = back->getOdDbObjectId(id.handle());
            ASSERT_TRUE(twin.isValid()) << name;
            EXPECT_EQ(difference(dumpRecord(*id.data()), dumpRecord(*twin.data())), "") << name;
        }
    }
}

TEST_F(DwgSamples, ASolidThatLosesItsBodyStillShows) {
    const OdDbDatabasePtr drawing = open("dxf/uncommon.dxf"), back = read(write(*drawing, vR2000));
    const OdDbObjectIdArray solids =
        drawing->findObjects([](auto& record) { return record.template is<Solid3dData>(); });
    ASSERT_FALSE(solids.empty());
    for (OdDbObjectId id : solids) {
        const auto twin = back->getOdDbObjectId(id.handle()).open<OdDbEntity>();
        // The body has to be gone, or the test would show nothing about a solid without it. The
        // extents must then come from something else that the file holds, and the distances of
        // both corners may add up to almost 0.01.
        EXPECT_TRUE(twin->data().as<Solid3dData>()->body.isEmpty());
        OdGeExtents3d before, after;
        ASSERT_EQ(id.open<OdDbEntity>()->getGeomExtents(before), eOk);
        ASSERT_EQ(twin->getGeomExtents(after), eOk);
        EXPECT_LT(before.minPoint().distanceTo(after.minPoint()) + before.maxPoint().distanceTo(after.maxPoint()),
                  0.01);
    }
}

TEST_F(DwgSamples, OurCheckBytesAreThoseOfARealFile) {
    const OdStreamBufPtr file = odOpenFile(sharedPath("samples/versions/sample_AC1021.dwg"));
    const dwg::ReedSolomon& code = dwg::ReedSolomon::forSystemPages();
    // The bytes from 0x80 on are three interleaved words of kWordSize bytes, of which dataSize()
    // are data. Taking out the data and interleaving it again computes the check bytes anew, so
    // they have to equal those in the file.
    const dwg::ByteSpan header = file->contents().subspan(0x80, 3 * code.kWordSize);
    EXPECT_EQ(code.interleave(code.deinterleave(header, 3, 3 * code.dataSize()), {}),
              dwg::Bytes(header.begin(), header.end()));
}
