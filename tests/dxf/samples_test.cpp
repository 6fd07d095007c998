// Real drawings, and ezdxf as the judge of what we write.

#include "kit/db/accessors/symbol_tables.h"
#include "tests/dxf/dxf_fixture.h"
#include "tests/support/paths.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QTemporaryDir>

using namespace OdDb;

namespace {

std::optional<OdGePoint3d> judgedPointOf(const EntityData& entity) {
    if (const auto* line = entity.as<LineData>())
        return line->end;
    if (const auto* circle = entity.as<CircularData>())
        return circle->center;
    if (const auto* text = entity.as<MTextData>())
        return text->location;
    if (entity.kind == OdDbKind::Text)
        return OdGePoint3d(entity.as<TextData>()->position, 0);
    if (entity.kind == OdDbKind::BlockReference)
        return entity.as<BlockReferenceData>()->position;
    return {};
}

void expectAgreement(const OdDbDatabase& drawing, const QJsonObject& found) {
    const QJsonObject layers = found["layers"].toObject(), points = found["points"].toObject();
    QJsonObject counts;
    for (const OdDbObjectId id : drawing.getModelSpaceId().data<BlockRecordData>()->entities) {
        const EntityData& entity = *id.data<EntityData>();
        const QString handle = QString::number(id.handle(), 16).toUpper();
        const auto* proxy = entity.as<ProxyEntityData>();
        const bool inShell =
            proxy && (proxy->contents.streams || proxy->contents.groups.at(0).getString() == "AcDbProxyEntity");
        const QString type = inShell ? "ACAD_PROXY_ENTITY" : dxfName(entity);
        counts[type] = counts[type].toInt() + 1;
        if (layers.contains(handle)) {
            EXPECT_EQ(layers[handle].toString(), symbolName(entity.layer));
        }
        if (const auto point = judgedPointOf(entity)) {
            EXPECT_EQ(points[handle], QJsonValue(QJsonArray{point->x, point->y}));
        }
        if (entity.kind == OdDbKind::Text) {
            EXPECT_EQ(found["texts"][handle].toString().toStdString(), entity.as<TextData>()->text.toStdString());
        }
    }
    EXPECT_EQ(QJsonDocument(counts).toJson().toStdString(),
              QJsonDocument(found["counts"].toObject()).toJson().toStdString());
}

/// Collects files, since starting the judge takes longer than most of them.
class Court {
public:
    void add(const QString& name, const QByteArray& bytes) {
        m_files << m_folder.filePath(QString::number(m_files.size()) + '-' + name.section('/', -1));
        odReplaceFile(m_files.last(), bytes);
    }

    void judge(bool mayFix) {
        const QByteArrayList verdicts = runPython("judge.py", m_files);
        ASSERT_EQ(verdicts.size(), m_files.size());
        for (int i = 0; i < m_files.size(); ++i) {
            SCOPED_TRACE(m_files[i].toStdString());
            const QJsonObject found = QJsonDocument::fromJson(verdicts[i]).object();
            for (const QJsonValue& error : found["errors"].toArray())
                ADD_FAILURE() << error.toString().toStdString();
            for (const QJsonValue& fix : mayFix ? QJsonArray() : found["fixes"].toArray())
                // It finds no owner for the end of attributes in any file that names no owners.
                EXPECT_TRUE(fix.toString().startsWith("Deleted SEQEND")) << fix.toString().toStdString();
            expectAgreement(*services().readFile(m_files[i]), found);
        }
    }

private:
    QTemporaryDir m_folder;
    QStringList m_files;
};

} // namespace

TEST(DxfSamples, ComeBackAsTheyWere) {
    for (const QString& file : sampleFiles({"*.dxf"})) {
        SCOPED_TRACE(file.toStdString());
        const OdDbDatabasePtr drawing = services().readFile(file);
        const DwgVersion version = drawing->originalFileVersion();
        OdDbNotices notices;
        const OdDbDatabasePtr again = readBytes(written(*drawing, version, kDxf, &notices));
        EXPECT_EQ(notices.count(OdDbNotices::Lost), 0u);
        EXPECT_TRUE(haveSameDump(*again, *readBytes(written(*drawing, version, kDxb))));
        // What older files lack is made anew with each reading, under new handles.
        if (version >= vR2000)
            EXPECT_TRUE(haveSameDump(*drawing, *again));
        else
            EXPECT_EQ(inModel(*drawing).size(), inModel(*again).size());
    }
}

TEST(DxfSamples, HaveTheEntitiesOfTheirDwgTwin) {
    SKIP_WITHOUT_SAMPLES();
    const OdDbDatabasePtr twin = services().readFile(sharedPath("samples/versions/sample_AC1032.dwg"));
    const auto expected = inModel(*twin);
    for (const char* name : {"AC1015_ascii", "AC1021_ascii", "AC1032_ascii", "AC1032_binary"}) {
        const OdDbDatabasePtr drawing =
            services().readFile(sharedPath("samples/versions/sample_" + QString(name) + ".dxf"));
        const auto found = inModel(*drawing);
        ASSERT_EQ(found.size(), expected.size()) << name;
        for (size_t i = 0; i < found.size(); ++i) {
            EXPECT_EQ(found[i]->kind, expected[i]->kind);
            EXPECT_EQ(found[i]->lineWeight, expected[i]->lineWeight);
            if (const auto point = judgedPointOf(*expected[i])) {
                EXPECT_LT(point->distanceTo(judgedPointOf(*found[i]).value()), 1e-9);
            }
        }
    }
}

TEST(DxfJudge, FindsNothingToMendInNewDrawingsOfAnyVersion) {
    const QTemporaryDir folder;
    runPython("every_kind.py", {folder.filePath("kinds.dxf")});
    const OdDbDatabasePtr kinds = services().readFile(folder.filePath("kinds.dxf"));
    Court court;
    for (const DwgVersion version : kAllVersions) {
        court.add("new", written(*services().createDatabase(), version));
        // Before R10 there are no handles to compare by.
        if (version >= vR10)
            court.add("kinds", written(*kinds, version));
    }
    court.add("binary", written(*kinds, vR2018, kDxb));
    court.add("old-binary", written(*kinds, vR12, kDxb));
    court.judge(false);
}

TEST(DxfJudge, AgreesOnTheSamplesAsWeWriteThem) {
    Court court;
    for (const QString& file : sampleFiles({"*.dxf", "2*.dwg", "geoloc.dwg", "sample_AC1032.dwg"})) {
        const OdDbDatabasePtr drawing = services().readFile(file);
        if (!file.endsWith("columns_R2007.dxf")) // the judge joins the texts of several columns into one
            court.add(file, written(*drawing, drawing->originalFileVersion()));
    }
    court.judge(true); // some have flaws of their own, such as dimensions without a picture
}
