/*
 * Checks the comparison's options on three levels: the table of pages against the table of flags,
 * the settings dialog, and a window that compares with them. keysOfBoxes() flattens the pages into
 * keys for the first. The dialog works on a copy that applyTo() hands out, and a changed option
 * takes effect with the next comparison and is read back from the data folder by a later window.
 */
#include "core/compare/option_pages.h"
#include "core/compare/options_dialog.h"
#include "core/quantity/model/data_files.h"
#include "core/services/options.h"
#include "tests/compare/compare_window_test.h"

#include <QCheckBox>
#include <QRadioButton>
#include <QSet>

namespace {

// The family is a key itself, and a box adds its flag after an underscore, as in "CmpLn" and
// "CmpLn_Color". A box without a flag is skipped.
QStringList keysOfBoxes() {
    QStringList keys;
    for (const WfDiffOptionPages::Page& page : WfDiffOptionPages::all()) {
        keys.append(page.family);
        for (const WfDiffOptionPages::Group& group : page.groups) {
            for (const WfDiffOptionPages::Row& row : group.rows) {
                for (const WfDiffOptionPages::Box& box : row) {
                    if (box.flag)
                        keys.append(QString(page.family) + '_' + box.flag);
                }
            }
        }
    }
    return keys;
}

} // namespace

using CompareOptions = CompareWindowTest;

TEST(CompareOptionPages, ShowEveryFlagOnceButTheRegions) {
    const QStringList keys = keysOfBoxes();
    const QSet<QString> shown(keys.begin(), keys.end());
    // A set drops duplicates, so equal sizes mean that no key has two boxes.
    EXPECT_EQ(shown.size(), keys.size());
    QStringList hidden;
    for (const WfDiffOptions::Flag& flag : WfDiffOptions::flags()) {
        if (!shown.contains(flag.key) && !flag.key.startsWith("CmpRgn"))
            hidden.append(flag.key);
    }
    EXPECT_EQ(hidden, QStringList({"HidenEntity", "CmpBlk_Annotative"}));
    for (const QString& key : keys)
        EXPECT_GE(WfDiffOptions::find(key), 0) << qPrintable(key);
}

TEST_F(CompareOptions, DialogEditsACopy) {
    WfDiffOptions options;
    options.set("CmpLn_Color", false);
    // Has no box on the pages, yet must come through the dialog unchanged.
    options.set("CmpRgn", false);
    WfOptions::instance()->setValue("ShowHiddenPrompt", false);
    WfDiffViewSettingsDialog dialog(options, nullptr);
    WfDiffOptions result;
    dialog.applyTo(result);
    EXPECT_EQ(result, options);

    const auto box = [&](const QString& caption) {
        for (auto* found : dialog.findChildren<QAbstractButton*>()) {
            if (found->text() == caption)
                return found;
        }
        return static_cast<QAbstractButton*>(nullptr);
    };
    box("对比直线类型")->click();
    // This choice clears "HidenEntity", one of the two flags that the pages leave out.
    box("视为不存在不进行对比")->click();
    dialog.applyTo(result);
    options.set("CmpLn", false);
    options.set("HidenEntity", false);
    EXPECT_EQ(result, options);

    FileCommandTest::click(dialog, "恢复初始设置");
    EXPECT_TRUE(box("对比直线类型")->isChecked());
    EXPECT_TRUE(box("正常对比")->isChecked());
    dialog.applyTo(result);
    EXPECT_EQ(result, WfDiffOptions()) << "also for the flags that have no box";
    // Resetting the comparison's flags leaves this prompt setting of the program as it was.
    EXPECT_FALSE(WfOptions::instance()->value("ShowHiddenPrompt").toBool());
}

TEST_F(CompareOptions, CountFromTheNextComparisonAndAreKept) {
    WfDiffViewDialog* window = compareRevisions();
    ASSERT_TRUE(window);
    expectDialog([](QDialog& dialog) {
        for (auto* box : dialog.findChildren<QCheckBox*>()) {
            if (box->text() == "对比图案填充类型")
                box->click();
        }
        FileCommandTest::click(dialog, "确定");
    });
    click(*window, "选项设置");
    // Still the old result, until the drawings are compared again.
    EXPECT_EQ(listOf(*window).model()->rowCount(), 3);
    expectBox("重新对比完成");
    click(*window, "重新对比");
    // The hatches move from the list of changes to the list of what was not compared.
    EXPECT_EQ(listOf(*window, 0).model()->rowCount(), 0);
    EXPECT_GT(listOf(*window, 1).model()->rowCount(), 0);
    EXPECT_FALSE(colorsIn(*window).contains("#00ff00"));

    delete window;
    const WfDiffOptions stored =
        WfDiffOptions::fromFile(readWholeFile(quantityDataFolder() + "DiffViewOptions.dat").value_or(QByteArray()));
    EXPECT_FALSE(stored.isOn("CmpHch"));
    EXPECT_TRUE(stored.isOn("CmpLn"));
    window = compareRevisions();
    EXPECT_EQ(listOf(*window, 0).model()->rowCount(), 0);
}
