#include "core/host/app_services.h"
#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/services/iq_app_props.h"
#include "core/services/options.h"
#include "core/widgets/progress_meter_widget.h"
#include "tests/core_support/application_test.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QProgressBar>
#include <QTest>

#include <future>

namespace {

struct HostServices : ApplicationTest {
    static OdqServices& host() { return *getHostServices(); }
};

TEST_F(HostServices, SystemVariablesSurviveARestartExactly) {
    host().setVariable("LWDISPSCALE", {OdResBuf::kRtDouble, 0.123456789012});
    host().setVariable("FONTALT", {OdResBuf::kRtString, "宋体, bold.shx"});
    host().setVariable("FILEDIA", {OdResBuf::kDxfBool, 0.0});
    restart([] {
        WfSettings settings("Options/sysvars");
        EXPECT_EQ(settings.childKeys().size(), 90);
        settings.setValue("PICKBOX", "7x");
    });
    EXPECT_EQ(host().variable("LWDISPSCALE").getDouble(), 0.123456789012);
    EXPECT_EQ(host().variable("FONTALT").getString(), "宋体, bold.shx");
    EXPECT_EQ(host().variable("PICKBOX").getInt32(), 3);

    EXPECT_EQ(host().resetHostSysVars(), QStringList({"FILEDIA", "LWDISPSCALE", "LWDEFAULT", "FONTALT"}));
    EXPECT_EQ(host().resetHostSysVars(), QStringList());
}

TEST_F(HostServices, RegistryValuesAreTexts) {
    const auto services = ExAppServices::cast(&host());
    services->writeRegistryValue("/module\\byte", {OdResBuf::kDxfInt8, int64_t(200)});
    EXPECT_EQ(WfSettings().value("Options/module/byte"), "-56");
    EXPECT_EQ(services->readRegistryValue("module/byte", OdResBuf::kRtInt16)->getInt32(), -56);
    EXPECT_FALSE(services->readRegistryValue("module/byte", OdResBuf::kDxfBool)->getBool());
    EXPECT_FALSE(services->readRegistryValue("module/byte", OdResBuf::kRtColor));
    EXPECT_FALSE(services->readRegistryValue("module/absent", OdResBuf::kRtString));
}

TEST_F(HostServices, ObjectSnapsHaveOneStore) {
    host().setVariable("osmode", {OdResBuf::kRtInt16, int64_t(12)});
    EXPECT_EQ(getIqAppProps()->getInt("Vars/osmode"), 12);
    EXPECT_TRUE(getIqAppProps()->setValue("Vars/osmode", "20"));
    EXPECT_FALSE(getIqAppProps()->setValue("Vars/osmode", "none"));
    restart();
    EXPECT_EQ(WfOptions::instance()->value("SnapMode"), 20);
    EXPECT_EQ(host().variable("OSMODE").getInt32(), 20);
}

TEST_F(HostServices, FindsFilesByKind) {
    const QString font = home.write("support/Office.SHX");
    const QString style = home.write("styles/mono.ctb");
    const QString reference = home.write("support/base.dwg");
    home.write("support/arial.ttf");
    getIqAppProps()->setValue("Vars/acad", "/nowhere;" + home.path("support"), "folder");
    getIqAppProps()->setValue("Vars/ddplotstylepaths", home.path("styles"));
    const struct {
        QString name;
        OdqServices::FindFileHint kind;
        QString found;
    } cases[] = {
        {"simplex.shx", OdqServices::kFontFile, ":/fonts/simplex.shx"},
        {"SimPlex.shx", OdqServices::kFontFile, ":/fonts/simplex.shx"},
        {"C:\\Fonts\\office", OdqServices::kFontFile, font},
        {"unknown.shx", OdqServices::kFontFile, "unknown.shx"},
        {"arial.ttf", OdqServices::kTrueTypeFontFile, ""},
        {"\\\\192.168.0.1\\office.shx", OdqServices::kFontFile, ""},
        {"MONO.ctb", OdqServices::kDefault, style},
        {"base.dwg", OdqServices::kXRefDrawing, ""},
        {reference, OdqServices::kXRefDrawing, reference},
    };
    for (const auto& test : cases) {
        const auto find = [&] { return host().findFile(test.name, nullptr, test.kind); };
        EXPECT_EQ(find(), test.found) << qPrintable(test.name);
        EXPECT_EQ(std::async(std::launch::async, find).get(), test.found) << qPrintable(test.name);
    }
}

TEST_F(HostServices, MetersShowOnlyOnTheGuiThreadAndMayBeReleasedLate) {
    std::async(std::launch::async, [] { host().releaseProgressMeter(host().newProgressMeter()); }).get();
    EXPECT_FALSE(mainWindow().findChild<WfProgressMeterWidget*>());

    OdDbHostAppProgressMeter* meter = host().newProgressMeter();
    const auto* bar = mainWindow().findChild<WfProgressMeterWidget*>()->findChild<QProgressBar*>();
    const auto advance = [meter] {
        for (int step = 0; step < 250; ++step)
            meter->meterProgress();
    };
    meter->setLimit(1000);
    advance();
    EXPECT_EQ(bar->value(), 25);
    std::async(std::launch::async, advance).get();
    EXPECT_EQ(bar->value(), 25);
    EXPECT_TRUE(waitFor([bar] { return bar->value() == 50; }));

    deleteAllProgressMeters();
    host().releaseProgressMeter(meter);
    EXPECT_FALSE(mainWindow().findChild<WfProgressMeterWidget*>());
}

constexpr char kDrawingFilter[] = "DWG (*.dwg;*.dwt)|*.dwg;*.dwt|DXF, text|*.dxf||";

void chooseWithNextFilter(QDialog& dialog, const QString& path) {
    QTest::keyClick(dialog.findChild<QComboBox*>("fileTypeCombo"), Qt::Key_Down);
    dialog.findChild<QLineEdit*>("fileNameEdit")->setText(path);
    dialog.accept();
}

TEST_F(HostServices, TheOpenDialogRemembersFilterAndFolder) {
    const QString path = home.write("plans/a|b.dxf");
    const AtNextDialog first([&](QDialog& dialog) {
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).nameFilters(),
                  QStringList({"DWG (*.dwg *.dwt)", "DXF, text (*.dxf)"}));
        chooseWithNextFilter(dialog, path);
    });
    EXPECT_EQ(host().fileDialog(0, "Open", {}, {}, kDrawingFilter), QStringList(path));

    restart();
    const AtNextDialog second([&](QDialog& dialog) {
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).selectedNameFilter(), "DXF, text (*.dxf)");
        EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).directory().path(), home.path("plans"));
        dialog.reject();
    });
    EXPECT_THROW(host().fileDialog(0, "Open", {}, {}, kDrawingFilter), OdEdCancel);
}

TEST_F(HostServices, TheSaveDialogGivesTheSuffixOfTheChosenFilter) {
    const std::pair<const char*, const char*> cases[] = {{"copy", "copy.dxf"},
                                                         {"office V1.2", "office V1.2.dxf"},
                                                         {"office V1.2.dxf", "office V1.2.dxf"},
                                                         {"copy.DWG", "copy.DWG"}};
    for (const auto& [typed, path] : cases) {
        const AtNextDialog user([name = typed](QDialog& dialog) {
            EXPECT_EQ(dynamic_cast<QFileDialog&>(dialog).selectedNameFilter(), "DWG (*.dwt *.dwg)");
            chooseWithNextFilter(dialog, name);
        });
        OdString filter;
        EXPECT_EQ(
            host().fileDialog(OdqServices::kFileDialogSave, "Save", "dwg", home.path("a.dwg"), kDrawingFilter, &filter),
            QStringList(home.path(path)));
        EXPECT_EQ(filter, "DXF, text|*.dxf");
    }
}

TEST_F(HostServices, ThePasswordIsHiddenAndHandedOverInCapitals) {
    const AtNextDialog user([](QDialog& dialog) {
        auto* edit = dialog.findChild<QLineEdit*>();
        EXPECT_EQ(edit->echoMode(), QLineEdit::Password);
        edit->setText("Sesame");
        dialog.accept();
    });
    OdString password;
    EXPECT_TRUE(host().getPassword("a.dwg", false, password));
    EXPECT_EQ(password, "SESAME");
}

} // namespace
