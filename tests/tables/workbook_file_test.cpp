#include "core/spreadsheet/cell_text.h"
#include "core/spreadsheet/sheet_names.h"
#include "core/spreadsheet/workbook_file.h"
#include "core/spreadsheet/zip_archive.h"
#include "kit/base/stream.h"
#include "tests/support/paths.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class WorkbookFiles : public testing::Test {
protected:
    static QJsonObject python(const QStringList& words) {
        QProcess process;
        process.start("/usr/bin/python3", QStringList(sourcePath("tests/tables/foreign_workbook.py")) + words);
        process.waitForFinished(-1);
        EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
        return QJsonDocument::fromJson(process.readAllStandardOutput()).object();
    }

    static bool addSheet(WfWorkbookFile& book, const QString& text) {
        WfSheetNames names(book.sheetNames());
        return book.addSheet(names.next({}), {{{0, 0, 2, 3, text}, {1, 1, 1, 2, "covered"}}, {20}, {30}});
    }

    QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
};

TEST_F(WorkbookFiles, AFurtherSheetLeavesAllElseAsItIs) {
    python({"make", path});
    for (int i = 0; i < 2; ++i) {
        std::optional<WfWorkbookFile> book = WfWorkbookFile::open(path);
        ASSERT_TRUE(book);
        ASSERT_TRUE(addSheet(*book, "=1+1"));
        ASSERT_TRUE(book->save(path));
    }
    const QJsonObject found = python({path});
    EXPECT_EQ(found["sheets"], (QJsonArray{"Data", "sheet1", "Sheet2", "Sheet3"}));
    EXPECT_EQ(found["formula"], "=SUM(B1:B5)");
    EXPECT_EQ(found["bold"], true);
    EXPECT_EQ(found["charts"], 1);
    EXPECT_EQ(found["text"], "=1+1");
    EXPECT_EQ(found["kind"], "s");
    EXPECT_EQ(found["border"], "thin");
    EXPECT_EQ(found["wrapped"], true);
    EXPECT_EQ(found["merged"], QJsonArray{"A1:C2"}); // the second area overlaps it
}

TEST_F(WorkbookFiles, OtherPrefixesAndPlacesAreNoHindrance) {
    constexpr char kPackage[] = "http://schemas.openxmlformats.org/package/2006/";
    constexpr char kOffice[] = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
    const QByteArray types = QByteArray("<t:Types xmlns:t=\"") + kPackage + "content-types\"/>";
    const auto relations = [&](const QByteArray& type, const QByteArray& target) {
        return QByteArray("<p:Relationships xmlns:p=\"") + kPackage +
               "relationships\"><p:Relationship Id=\"rId1\" Type=\"" + kOffice + type + "\" Target=\"" + target +
               "\"/></p:Relationships>";
    };
    std::optional<WfZipArchive> archive = WfZipArchive::open({});
    archive->write("[Content_Types].xml", types);
    archive->write("_rels/.rels", relations("/officeDocument", "/book.xml"));
    archive->write("_rels/book.xml.rels", relations("/worksheet", "one.xml"));
    archive->write("book.xml", "<x:workbook xmlns:x=\"main\"><x:sheets><x:sheet name=\"One\" sheetId=\"7\"/></x:sheets>"
                               "</x:workbook>");
    odReplaceFile(path, *archive->finish());

    std::optional<WfWorkbookFile> book = WfWorkbookFile::open(path);
    ASSERT_TRUE(book);
    ASSERT_TRUE(addSheet(*book, "a"));
    ASSERT_TRUE(book->save(path));
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const auto saved = WfZipArchive::open(file.readAll());
    const QByteArray workbook = saved->read("book.xml").value_or("");
    EXPECT_TRUE(workbook.contains("<x:sheet")) << workbook.constData();
    EXPECT_TRUE(workbook.contains("sheetId=\"8\"")) << workbook.constData();
    EXPECT_TRUE(saved->read("_rels/book.xml.rels").value_or("").contains("rId2"));
    EXPECT_TRUE(saved->contains("worksheets/sheet1.xml"));
}

TEST_F(WorkbookFiles, WhatIsNoWorkbookIsRefused) {
    std::optional<WfZipArchive> other = WfZipArchive::open({});
    other->write("notes.txt", "text");
    for (const QByteArray& bytes : {QByteArray("text"), *other->finish(), QByteArray("PK\3\4 and no more")}) {
        odReplaceFile(path, bytes);
        EXPECT_FALSE(WfWorkbookFile::open(path)) << bytes.constData();
    }
    EXPECT_FALSE(WfWorkbookFile::open(folder.filePath("missing.xlsx")));
}

TEST(SheetNames, AreAllowedAndFree) {
    WfSheetNames names({"summary", "Summary2", "Sheet1"});
    const QString longName = QString("0123456789").repeated(4);
    const struct {
        QString wanted, suffix, given;
    } cases[] = {{"Summary", "", "Summary3"},
                 {"", "", "Sheet2"},
                 {"", "C", "Sheet3"},
                 {"'[]'", "", "Sheet4"},
                 {"a/b:c'", "", "a b c"},
                 {longName, "", longName.left(27)},
                 {longName, "", longName.left(27) + "2"},
                 {longName, "C", longName.left(27) + "C"},
                 {QString("x").repeated(26) + "😀", "", QString("x").repeated(26)}};
    for (const auto& [wanted, suffix, given] : cases)
        EXPECT_EQ(names.next(wanted, suffix), given);
}

TEST(CellTexts, HoldNothingThatSpoilsTheFile) {
    const QString bad = QString("a") + QChar(0xFFFF) + QChar(0xD800) + "b" + QChar(0xDC00);
    EXPECT_EQ(storableText(bad), "ab");
    EXPECT_EQ(storableText("😀"), "😀");
    EXPECT_EQ(storableText(QString("x").repeated(40000)).size(), 32767);
    EXPECT_EQ(cellTextXml("<a> & \r\n\x01 _x000D_"), "&lt;a&gt; &amp; _x000D_\n_x0001_ _x005F_x000D_");
}

} // namespace
