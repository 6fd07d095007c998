/*
 * Pins down the table of comparison flags and its link to the compared kinds. The first test fixes
 * the table's size, positions and defaults, the second how a set of flags goes to JSON and back.
 * The third builds keys from each kind's family and row suffixes and checks them against the table
 * in both directions, so a change to either side shows up here.
 */
#include "core/compare/engine/kinds_p.h"

#include <QJsonDocument>
#include <gtest/gtest.h>

#include <set>

using namespace WfDiffTr;

TEST(DiffOptions, HaveTheirFlagsInOrder) {
    const auto& flags = WfDiffOptions::flags();
    ASSERT_EQ(flags.size(), WfDiffOptions::kCount);
    EXPECT_EQ(std::count_if(flags.begin(), flags.end(), [](auto& flag) { return flag.isOnByDefault; }), 174);

    // A position is an index into the table: a flag inserted between CmpLn at 1 and CmpPl at 12
    // moves CmpPl to 13 and shifts the families after it as well.
    const std::pair<const char*, int> families[] = {
        {"HidenEntity", 0}, {"CmpLn", 1},    {"CmpPl", 12},  {"CmpCir", 28},  {"CmpArc", 39},
        {"CmpElp", 50},     {"CmpHch", 59},  {"CmpBlk", 81}, {"CmpSpl", 98},  {"CmpTxt", 107},
        {"CmpXln", 141},    {"CmpRay", 150}, {"CmpPt", 159}, {"CmpRgn", 170}, {"CmpDim", 180},
        {"CmpHlx", 259},    {"CmpPl3", 268}, {"CmpLd", 277}, {"CmpWp", 299},
    };
    for (const auto& [key, position] : families) {
        EXPECT_EQ(WfDiffOptions::find(key), position) << key;
        EXPECT_TRUE(WfDiffOptions().isOn(key)) << key;
    }
    EXPECT_TRUE(WfDiffOptions().isOn("CmpWp_Transparency"));
    EXPECT_FALSE(WfDiffOptions().isOn("CmpLn_Transparency"));
}

TEST(DiffOptions, ReadWhatAFileHolds) {
    WfDiffOptions onlyLines;
    for (const auto& flag : WfDiffOptions::flags())
        onlyLines.set(flag.key, flag.key == "CmpLn");

    EXPECT_EQ(WfDiffOptions::fromFile("no JSON"), WfDiffOptions());
    EXPECT_EQ(WfDiffOptions::fromFile(R"({"options": {}})"), WfDiffOptions());
    // Once the object holds a flag, those left out count as off, whereas the empty object above
    // gives the defaults. The number 1 isn't taken for true.
    EXPECT_EQ(WfDiffOptions::fromFile(R"({"options": {"CmpLn": true, "CmpPl": 1}})"), onlyLines);
    EXPECT_EQ(WfDiffOptions::fromFile(onlyLines.toFile()), onlyLines);

    const QByteArray file = onlyLines.toFile();
    // QJsonObject sorts its keys, so CmpArc comes first although it stands at 39 in the table.
    EXPECT_TRUE(file.startsWith("{\n    \"options\": {\n        \"CmpArc\": false,\n")) << file.constData();
    EXPECT_EQ(QJsonDocument::fromJson(file).object().value("options").toObject().size(), 314);
}

TEST(DiffOptions, GovernTheRowsThatNameThem) {
    std::set<QString> used;
    for (const ComparedKind& kind : comparedKinds()) {
        EXPECT_GE(WfDiffOptions::find(kind.family), 0) << kind.family;
        for (const PropertyRow& row : kind.rows) {
            for (const QString& suffix : QString(row.options).split(' ', Qt::SkipEmptyParts)) {
                const QString key = QString(kind.family) + '_' + suffix;
                used.insert(key);
                // The material of these is always compared.
                EXPECT_TRUE(WfDiffOptions::find(key) >= 0 || key == "CmpPl3_Material") << qPrintable(key);
            }
        }
    }
    for (const auto& flag : WfDiffOptions::flags()) {
        const bool isForNamedValues = flag.key == "CmpBlk_UserAttributes" || flag.key == "CmpBlk_DynParams";
        const bool governsNothing = !flag.key.contains('_') || flag.key.startsWith("CmpRgn_") ||
                                    flag.key.startsWith("CmpDim_Adjust") || isForNamedValues;
        // Comparing two bools for inequality is an exclusive or: a flag is either named by a row
        // or among the exceptions, not both.
        EXPECT_NE(used.count(flag.key) > 0, governsNothing) << qPrintable(flag.key);
    }
}
