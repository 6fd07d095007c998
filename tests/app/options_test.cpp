#include "core/services/options.h"
#include "core/services/settings.h"
#include "tests/core_support/application_test.h"

#include <QColor>
#include <QSignalSpy>

namespace {

using Options = ApplicationTest;

TEST_F(Options, UserDefaultsKeepTheirTypesOverARestart) {
    WfOptions document;
    const QSignalSpy changes(WfOptions::instance(), &WfOptions::sigOptionChanged);
    document.setValue("BackgroundColor", QColor(1, 2, 3, 4));
    document.setValue("AutoFitWhenSelected", false);
    document.setValue("Language", "en");
    EXPECT_EQ(changes.size(), 3);

    restart([] { WfSettings("Options/opts").setValue("SnapMode", "many"); });
    EXPECT_EQ(document.value("BackgroundColor"), QColor(1, 2, 3, 4));
    EXPECT_EQ(document.value("AutoFitWhenSelected").type(), QVariant::Bool);
    EXPECT_FALSE(document.value("AutoFitWhenSelected").toBool());
    EXPECT_EQ(document.value("SnapMode"), 4261);
    EXPECT_TRUE(isEnglishUi());

    document.remove("Language");
    restart();
    EXPECT_FALSE(document.contains("Language"));
}

TEST_F(Options, ChangesReachTheDiskWithoutAnExit) {
    WfOptions::instance()->setValue("AutoSaveMinutes", 7);
    EXPECT_TRUE(waitFor([&] { return home.read(".config/Corbelund/Wrenfel CAD Viewer.conf").contains("Minutes=7"); }));
}

TEST_F(Options, ADocumentSavesWhatDiffersAndItsLayers) {
    WfOptions document;
    document.setValue("_lncolor_", "#00ff00");
    document.setValue("_theight_", 100);
    document.setValue("_lgheight_", "tall");
    document.setValue("thick", "=2*3");
    document.setValue("CurrentMeasuerCmd", 1);
    QJsonObject json = document.toJson();
    EXPECT_EQ(json.keys().filter(QRegExp("^(?!DefaultLayer)")), QStringList({"_lncolor_", "thick"}));
    EXPECT_EQ(json["DefaultLayerLine"], "测量-长度");

    json["DefaultLayerLine"] = "Lengths";
    json["Language"] = "en";
    WfOptions loaded;
    loaded.fromJson(json);
    EXPECT_EQ(loaded.value("_lncolor_"), QColor(Qt::green));
    EXPECT_EQ(loaded.value("thick"), "=2*3");
    EXPECT_EQ(loaded.value("DefaultLayerLine"), "Lengths");
    EXPECT_FALSE(isEnglishUi()) << "a file must not change the user's settings";
}

TEST_F(Options, ATypedHeightHoldsForTheModelOrForSheets) {
    WfOptions document;
    document.setValue("_theight_", 250);
    document.setValue("_autoth_", false);
    document.useHeightsOfSheets(true);
    EXPECT_TRUE(document.value("_autoth_").toBool());
    document.setValue("_theight_", 2.5);
    WfOptions loaded;
    loaded.useHeightsOfSheets(true); // A sheet may be shown while its data are read again.
    loaded.replaceWith(document.toJson());
    for (const WfOptions* options : {&document, &loaded})
        EXPECT_EQ(options->value("_theight_"), 2.5);
    loaded.useHeightsOfSheets(false);
    EXPECT_EQ(loaded.value("_theight_"), 250.0);
    EXPECT_FALSE(loaded.value("_autoth_").toBool());
    loaded.replaceWith({});
    EXPECT_TRUE(loaded.value("_autoth_").toBool());
}

TEST_F(Options, ADocumentMayHaveADefaultOfItsOwn) {
    WfOptions document;
    document.setDefault("LineWeightEnabled", false);
    EXPECT_FALSE(document.value("LineWeightEnabled").toBool());
    EXPECT_FALSE(document.isSet("LineWeightEnabled"));
    document.setValue("LineWeightEnabled", true);
    EXPECT_TRUE(document.toJson()["LineWeightEnabled"].toBool());
    document.replaceWith({});
    EXPECT_FALSE(document.value("LineWeightEnabled").toBool());

    // What was chosen stays chosen, though it equals the default of today.
    document.setValue("LineWeightEnabled", false);
    WfOptions loaded;
    loaded.setDefault("LineWeightEnabled", false);
    loaded.replaceWith(document.toJson());
    EXPECT_TRUE(loaded.isSet("LineWeightEnabled"));
    loaded.replaceWith({});
    EXPECT_FALSE(loaded.isSet("LineWeightEnabled"));
}

} // namespace
