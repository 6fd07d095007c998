// Readers that are not ours look at what we write.

#include "tests/dwg/dwg_fixture.h"
#include "tests/support/paths.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

namespace {

class DwgJudges : public DwgVersionTest {
protected:
    QString save(const OdDbDatabase& drawing, OdDb::SaveType type = OdDb::kDwg) {
        const QString path = m_folder.filePath(QString::number(++m_files));
        const dwg::Bytes bytes = write(drawing, GetParam(), type);
        odReplaceFile(path, {reinterpret_cast<const char*>(bytes.data()), int(bytes.size())});
        return path;
    }

    /// Real drawings of the oldest and the newest kind, where the samples are there.
    std::vector<OdDbDatabasePtr> samples() {
        std::vector<OdDbDatabasePtr> drawings;
        for (const QString& path : sampleFiles({"sample_AC1014.dwg", "sample_AC1032.dwg"}))
            drawings.push_back(services.readFile(path));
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
    EXPECT_TRUE(process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
        << (output + process.readAllStandardError()).toStdString();
    return output;
}

void expectSameEntity(const QJsonObject& judged, const EntityData& entity) {
    const auto point = [&](const char* key) {
        return OdGePoint3d(judged[key]["x"].toDouble(), judged[key]["y"].toDouble(), judged[key]["z"].toDouble());
    };
    const auto isAscii = [](const QString& text) { return text.toUtf8().size() == text.size(); };
    if (const OdString layer = entity.layer.data<LayerData>()->name; isAscii(layer)) {
        EXPECT_EQ(judged["layer"].toString(), layer);
    }
    if (const auto* line = entity.as<LineData>()) {
        EXPECT_EQ(point("start"), line->start);
    } else if (const auto* circle = entity.as<CircularData>()) {
        EXPECT_EQ(point("center"), circle->center);
    } else if (const auto* text = entity.as<MTextData>(); text && isAscii(text->text)) {
        EXPECT_EQ(judged["text"].toString(), text->text);
    }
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
    EXPECT_EQ(ask("/usr/bin/python3", arguments).count(" 0 problems"), arguments.size() - 3);
}

TEST_P(DwgJudges, LibreDwgFindsWhatWeWrote) {
    if (!QFileInfo::exists(sourcePath("tests/node_modules/@mlightcad/libredwg-web")))
        GTEST_SKIP() << "LibreDWG is not installed: ./test does that where node 20 or newer is there";
    constexpr int wrongChecksum = 1, firstFatalError = 128;
    addManyKinds(GetParam());
    std::vector<OdDbDatabasePtr> drawings = samples();
    drawings.push_back(db);
    for (const OdDbDatabasePtr& drawing : drawings) {
        const QByteArray output = ask("node", {sourcePath("tests/dwg/libredwg_judge.mjs"), save(*drawing)});
        const QJsonObject verdict = QJsonDocument::fromJson(output.mid(output.indexOf("{\"file\""))).object();
        EXPECT_LT(verdict["error"].toInt(firstFatalError), firstFatalError);
        EXPECT_FALSE(verdict["error"].toInt() & wrongChecksum);
        EXPECT_EQ(size_t(verdict["layers"].toArray().size()), drawing->symbols(OdDbTableType::Layer).size());
        // It passes over the kinds that it has no form for.
        const QJsonArray entities = verdict["entities"].toArray();
        EXPECT_GE(size_t(entities.size()) + 5, modelEntities(*drawing).size());
        for (const QJsonValue& judged : entities) {
            const OdDbObjectId id = drawing->getOdDbObjectId(judged["handle"].toString().toULongLong(nullptr, 16));
            ASSERT_TRUE(id.data<EntityData>());
            expectSameEntity(judged.toObject(), *id.data<EntityData>());
        }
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
                EXPECT_EQ(points[QString::number(id.handle(), 16).toUpper()].toArray(),
                          (QJsonArray{line->end.x, line->end.y}));
            }
        }
    }
}
