// Readers that are not ours look at what we write.

#include "tests/dwg/dwg_fixture.h"
#include "tests/support/paths.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <set>

namespace {

// Each test runs once for every version in kWrittenVersions, which GetParam() tells. QTemporaryDir
// removes the saved files together with the fixture, so a path is good only until the test ends.
class DwgJudges : public DwgVersionTest {
protected:
    // The counter gives every file a name of its own, "1", "2" and so on, so that a test can save
    // many drawings first and hand their paths to one process. The names have no ending, whether
    // they hold DWG or DXF.
    QString save(const OdDbDatabase& drawing, OdDb::SaveType type = OdDb::kDwg) {
        const QString path = m_folder.filePath(QString::number(++m_files));
        const dwg::Bytes bytes = write(drawing, GetParam(), type);
        odReplaceFile(path, {reinterpret_cast<const char*>(bytes.data()), int(bytes.size())});
        return path;
    }

    /// One with many kinds of objects, and real ones of the oldest and the newest version, where these are there.
    std::vector<OdDbDatabasePtr> samples() {
        std::vector<OdDbDatabasePtr> drawings;
        for (const QString& path : sampleFiles({"objects.dwg", "sample_AC1014.dwg", "sample_AC1032.dwg"}))
            drawings.push_back(services.readFile(path));
        return drawings;
    }

    /// Every eighth of all samples, so that each is judged in one of the versions.
    std::vector<OdDbDatabasePtr> shareOfSamples() {
        const auto version = std::find(std::begin(kWrittenVersions), std::end(kWrittenVersions), GetParam());
        const QStringList paths = sampleFiles({"*.dwg", "*.dxf"});
        std::vector<OdDbDatabasePtr> drawings;
        // The place of the version in the list is the first index and the number of versions is
        // the step: of eight versions, the third judges the files 2, 10, 18 and so on. Together
        // they cover each file once, as long as sampleFiles() keeps its order from run to run.
        for (int i = int(version - std::begin(kWrittenVersions)); i < paths.size();
             i += int(std::size(kWrittenVersions)))
            drawings.push_back(services.readFile(paths[i]));
        return drawings;
    }

private:
    QTemporaryDir m_folder;
    int m_files = 0;
};

/// The standard output of a program that has to succeed.
QByteArray ask(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished(-1);
    const QByteArray output = process.readAllStandardOutput();
    // EXPECT, because ASSERT can't be used in a function that returns a value. After a failure the
    // caller still gets what was printed and goes on with it.
    EXPECT_TRUE(process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
        << (output + process.readAllStandardError()).toStdString();
    return output;
}

/// It reads them, and leaves them out of what it tells.
bool isUntoldByLibreDwg(OdDbKind kind) {
    using Kind = OdDbKind;
    constexpr Kind kUntold[] = {Kind::ArcDimension, Kind::Helix,       Kind::MInsertBlock, Kind::PolyFaceMesh,
                                Kind::PolygonMesh,  Kind::ProxyEntity, Kind::Region,       Kind::RadialLargeDimension,
                                Kind::SubDMesh,     Kind::Surface,     Kind::Trace,        Kind::Underlay};
    return std::find(std::begin(kUntold), std::end(kUntold), kind) != std::end(kUntold);
}

// Compares just the layer and, for lines, circular ones and texts of MTextData, one point or the
// text. Entities of other kinds pass with the layer alone.
void expectSameEntity(const QJsonObject& judged, const EntityData& entity) {
    const auto point = [&](const char* key) {
        return OdGePoint3d(judged[key]["x"].toDouble(), judged[key]["y"].toDouble(), judged[key]["z"].toDouble());
    };
    // Every sign beyond ASCII takes more bytes in UTF-8 than units in UTF-16: "é" takes 2 against
    // 1. Equal sizes therefore mean plain ASCII.
    const auto isAscii = [](const QString& text) { return text.toUtf8().size() == text.size(); };
    // Up to R14 names have capitals and few other signs.
    static const QRegularExpression kPlainName("^[\\w$-]{1,31}$");
    // Names that don't fit the pattern, such as one with a space or with 32 signs, aren't
    // compared. The others are put in capitals on both sides, as the case may be lost in an old
    // version.
    if (const QString layer = entity.layer.data<LayerData>()->name; layer.contains(kPlainName)) {
        EXPECT_EQ(judged["layer"].toString().toUpper(), layer.toUpper());
    }
    if (const auto* line = entity.as<LineData>()) {
        EXPECT_EQ(point("start"), line->start);
    } else if (const auto* circle = entity.as<CircularData>()) {
        EXPECT_EQ(point("center"), circle->center);
    } else if (const auto* text = entity.as<MTextData>(); text && isAscii(text->text)) {
        const QString whole = QString(text->text).remove(QChar()); // DWG has no null characters
        if (text->columns->count > 1)                              // Up to 2013, each is a text of its own.
            EXPECT_TRUE(whole.contains(judged["text"].toString())) << judged["text"].toString().toStdString();
        else
            EXPECT_EQ(judged["text"].toString(), whole);
    }
}

/// Of texts in columns, the further ones have no handle in the drawing.
bool isFurtherColumn(const QJsonObject& judged, const OdDbDatabase& drawing) {
    const QString text = judged["text"].toString();
    const OdDbObjectIdArray entities = modelEntities(drawing);
    // An answer without a text is turned down first, since an empty text would be found in every
    // other one.
    return judged.contains("text") && std::any_of(entities.begin(), entities.end(), [&](OdDbObjectId id) {
               const auto* whole = id.data<MTextData>();
               return whole && whole->columns->count > 1 && whole->text.contains(text);
           });
}

} // namespace

INSTANTIATE_TEST_SUITE_P(Dwg, DwgJudges, testing::ValuesIn(kWrittenVersions),
                         [](auto& test) { return std::string(OdDb::releaseName(test.param)); });

TEST_P(DwgJudges, ThePythonReaderUsesUpEveryObject) {
    const QString reader = sharedPath("tools/dwg/dwgdump.py");
    if (!QFileInfo::exists(reader))
        GTEST_SKIP() << "there is no " << reader.toStdString();
    addManyKinds(GetParam());
    QStringList arguments{"-B", reader, "-t", save(*db)};
    for (const OdDbDatabasePtr& drawing : samples())
        arguments << save(*drawing);
    // Classes that are carried as groups: before 2007 the place of a text among the other fields matters.
    for (const QString& path : sampleFiles({"BLOCK*.dwg", "2018-LiveSection1.dxf", "VP4.dxf", "hatches_1.dxf"}))
        arguments << save(*services.readFile(path));
    // One " 0 problems" is due for each file. The 3 are "-B", the script and "-t", so 10 arguments
    // mean 7 files; another option would have to change that number. The blank in front keeps "10
    // problems" from being counted.
    EXPECT_EQ(ask("/usr/bin/python3", arguments).count(" 0 problems"), arguments.size() - 3);
}

TEST_P(DwgJudges, TheContextOfAMultileaderReachesAnotherVersion) {
    const QString reader = sharedPath("tools/dwg/dwgdump.py");
    if (!QFileInfo::exists(reader))
        GTEST_SKIP() << "there is no " << reader.toStdString();
    ProxyObjectData context;
    context.originalClass = {"ACDB_MLEADEROBJECTCONTEXTDATA_CLASS", "AcDbMLeaderObjectContextData", "Classes"};
    // Version 4; one root whose last point has x = 7.5, with index 3; a text. All else has its default.
    const auto whole = [](int code, int64_t value) { return OdResBuf(code, value); };
    context.contents.streams.ensure().values = {whole(70, 4), whole(90, 1),  {40, 7.5},   whole(90, 0),
                                                whole(90, 3), whole(290, 1), {1, "Valve"}};
    db->addToDictionary(db->getNamedObjectsDictionaryId(), "Context", std::move(context));

    // The detour leads through 2004 when 2010 is judged and through 2010 otherwise, so the record
    // has been read from a version other than the one it is saved in.
    const QString path = save(*read(write(*db, GetParam() == OdDb::vR2010 ? OdDb::vR2004 : OdDb::vR2010)));
    EXPECT_TRUE(ask("/usr/bin/python3", {"-B", reader, "-t", path}).contains("0 without decoder, 0 problems"));
    const QByteArray fields =
        ask("/usr/bin/python3", {"-B", reader, "-o", "ACDB_MLEADEROBJECTCONTEXTDATA_CLASS", path});
    EXPECT_TRUE(fields.contains("(7.5, 0.0, 0.0)") && fields.contains("Valve")) << fields.toStdString();
}

TEST_P(DwgJudges, LibreDwgFindsWhatWeWrote) {
    if (!QFileInfo::exists(sourcePath("tests/node_modules/@mlightcad/libredwg-web")))
        GTEST_SKIP() << "LibreDWG is not installed: ./test does that where node 20 or newer is there";
    // The error is a set of bits. Values below 128 are let pass unless the lowest bit is set: 64
    // is accepted, 65 isn't, and 128 is too much in any case.
    constexpr int kWrongChecksum = 1, kFirstFatalError = 128;
    addManyKinds(GetParam());
    std::vector<OdDbDatabasePtr> drawings = samples();
    drawings.push_back(db);
    for (const OdDbDatabasePtr& sample : shareOfSamples())
        drawings.push_back(sample);
    QStringList arguments{sourcePath("tests/dwg/libredwg_judge.mjs")};
    for (const OdDbDatabasePtr& drawing : drawings)
        arguments << save(*drawing);

    std::vector<QJsonObject> verdicts;
    // Other output may stand between the verdicts, or in front of one on the same line, so each is
    // taken from where its JSON begins.
    for (const QByteArray& line : ask("node", arguments).split('\n'))
        if (const int start = line.indexOf("{\"file\""); start >= 0)
            verdicts.push_back(QJsonDocument::fromJson(line.mid(start)).object());
    // Verdicts and drawings are paired by their place in the lists, so the script has to answer in
    // the order of its arguments. With a verdict missing, the loop would read past the end.
    ASSERT_EQ(verdicts.size(), drawings.size());
    for (size_t i = 0; i < drawings.size(); ++i) {
        const OdDbDatabase& drawing = *drawings[i];
        SCOPED_TRACE(drawing.getFilename().toStdString());
        // A verdict without an error number counts as a fatal one.
        const int error = verdicts[i]["error"].toInt(kFirstFatalError);
        EXPECT_LT(error, kFirstFatalError);
        EXPECT_FALSE(error & kWrongChecksum);
        EXPECT_EQ(size_t(verdicts[i]["layers"].toArray().size()), drawing.symbols(OdDbTableType::Layer).size());
        std::set<OdDbObjectId> found;
        for (const QJsonValue& judged : verdicts[i]["entities"].toArray()) {
            const OdDbObjectId id = drawing.getOdDbObjectId(judged["handle"].toString().toULongLong(nullptr, 16));
            // An entity that the drawing doesn't know is passed over if it is a further column.
            // Otherwise the next line fails and ends the test before the missing data is used.
            if (!id.data<EntityData>() && isFurtherColumn(judged.toObject(), drawing))
                continue;
            ASSERT_TRUE(id.data<EntityData>());
            expectSameEntity(judged.toObject(), *id.data<EntityData>());
            found.insert(id);
        }
        // Now the other direction: an entity of ours has to be among those found above, or of a
        // kind that is left out.
        for (const OdDbObjectId id : modelEntities(drawing))
            EXPECT_TRUE(found.count(id) || isUntoldByLibreDwg(id.data()->kind)) << kindName(id.data()->kind);
    }
}

TEST_P(DwgJudges, EzdxfAcceptsTheDxfMadeFromOurDwg) {
    addManyKinds(GetParam());
    std::vector<OdDbDatabasePtr> drawings = samples();
    drawings.push_back(db);
    for (const OdDbDatabasePtr& drawing : drawings) {
        const QString path = save(*read(write(*drawing, GetParam())), OdDb::kDxf);
        const QJsonObject verdict =
            QJsonDocument::fromJson(ask("/usr/bin/python3", {sourcePath("tests/dxf/judge.py"), path})).object();
        EXPECT_EQ(QJsonDocument(verdict["errors"].toArray()).toJson(QJsonDocument::Compact).toStdString(), "[]");
        const QJsonObject points = verdict["points"].toObject();
        for (OdDbObjectId id : modelEntities(*drawing)) {
            if (const auto* line = id.data<LineData>()) {
                // The points are keyed by handle in hexadecimal capitals: 31 is "1F". A line that
                // the judge doesn't list gives an empty array and fails as well.
                EXPECT_EQ(points[QString::number(id.handle(), 16).toUpper()].toArray(),
                          (QJsonArray{line->end.x, line->end.y}));
            }
        }
    }
}
