/*
 * Drives the settings, feedback, about, legal and language dialogs through their child widgets and
 * checks what they store or show. Widgets are found by object name or type, and some dialogs are
 * never shown, because their values must take effect without any confirmation. Dialogs opened by a
 * command block until they close, so a handler for the next dialog is set up beforehand. Tests
 * that install translators delete them at the end, since these belong to the application and would
 * outlast the test.
 */
#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/mainwindow/information_dialogs.h"
#include "core/mainwindow/settings_dialog.h"
#include "core/services/addresses.h"
#include "core/services/appearance.h"
#include "core/services/kit_texts.h"
#include "core/widgets/multi_check_combo_box.h"
#include "core/widgets/page_panel_widget.h"
#include "tests/window/window_test.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QLabel>
#include <QMessageBox>
#include <QRegularExpression>
#include <QScreen>
#include <QTest>
#include <QTextBrowser>
#include <QTranslator>

namespace {

class Dialogs : public WindowTest {};

// The name must belong to an existing button, as the result of findChild is used unchecked.
void click(const QWidget& dialog, const QString& name) {
    dialog.findChild<QAbstractButton*>(name)->click();
}

// Reads the texts through Qt's property system, so no widget type has to be known. A child that
// lacks one of the properties just adds an empty line.
QString textsOf(const QWidget& window) {
    QStringList texts{window.windowTitle()};
    for (const QObject* child : window.findChildren<QObject*>()) {
        for (const char* property : {"text", "title", "toolTip", "plainText"})
            texts << child->property(property).toString();
    }
    return texts.join('\n');
}

// The dot stops at line breaks, so the result is the whole line around the first Chinese
// character, which makes a failure easy to place. It is empty if there is none.
QString firstChineseIn(const QWidget& window) {
    return QRegularExpression(R"(.*\p{Han}.*)").match(textsOf(window)).captured();
}

TEST_F(Dialogs, SettingsAreStoredAtOnceWhereTheyBelong) {
    // The second drawing proves that a setting of one drawing does not leak into another.
    OdDbDatabase* other = addDrawing(home.path("other.dwg"));
    OdDbDatabase* drawing = addDrawing(home.path("plan.dwg"));
    const WfOptions& options = *documentOptionsFor(drawing);
    const WfOptions& user = *WfOptions::instance();
    const WfSettingsDialog dialog(drawing);

    click(dialog, "FillAreaEnabled");
    EXPECT_FALSE(options.value("FillAreaEnabled").toBool());
    EXPECT_TRUE(documentOptionsFor(other)->value("FillAreaEnabled").toBool());

    // The slider counts in percent while the option holds a fraction: 45 is stored as 0.45.
    dialog.findChild<WfTSlider*>()->setSliderValue(45);
    EXPECT_EQ(user.value("_lgtrans_").toDouble(), 0.45);
    dialog.findChild<QComboBox*>("LengthDisplayUnit")->setCurrentText("mm");
    EXPECT_EQ(user.value("LengthDisplayUnit").toInt(), 1);

    // The current item stays the same here: only its tick changes.
    QAbstractItemView* contents = dialog.findChild<WfMultiCheckComboBox*>()->view();
    contents->setCurrentIndex(contents->model()->index(0, 0));
    QTest::keyClick(contents, Qt::Key_Space);
    EXPECT_EQ(options.value("_gtflags_").toInt(), 3);

    for (QAbstractButton* box : dialog.findChildren<QAbstractButton*>()) {
        if (box->text() == "端点" || box->text() == "最近点")
            box->click();
    }
    // Snap modes are kept for the user, not for the drawing, and both clicks above go into this
    // one value.
    EXPECT_EQ(user.value("SnapMode").toInt(), 6305);
    // This value goes to a variable of the host services instead of the options.
    dialog.findChild<QSpinBox*>("APERTURE")->setValue(23);
    EXPECT_EQ(getIqApplication()->hostServices()->variable("APERTURE").getInt16(), 23);
}

TEST_F(Dialogs, ButtonsOfAPageThatIsShownLaterKeepTheirSize) {
    WfSettingsDialog dialog(addDrawing(home.path("plan.dwg")));
    auto* pages = dialog.findChild<WfPagePanelWidget*>();
    pages->setCurrentPage(0);
    dialog.show();
    // The second page is first laid out when the dialog is already visible. Its button must not
    // take a minimum height from the size the dialog has by then.
    pages->setCurrentPage(1);
    EXPECT_LT(dialog.findChild<QWidget*>("pick_theight_")->minimumHeight(), dialog.height() / 5);
}

// Takes the place of picking a height in the drawing: it stores a fixed one without asking for
// input.
class SetsTextHeight : public WfBaseCommand {
    void run(OdDbCommandContext& context) override {
        documentOptionsFor(context.database())->setValue("_theight_", 250);
    }
};

TEST_F(Dialogs, SettingsComeBackWithThePickedHeight) {
    addDrawing(home.path("plan.dwg"));
    const CommandGroup pick("Dialogs", {command<SetsTextHeight>("pick_text_height")});
    // Filled only inside the first dialog's handler, so that it catches the second dialog and not
    // the first. Being declared out here, it outlives that handler.
    std::optional<AtNextDialog> again;
    const AtNextDialog first([&](QDialog& dialog) {
        again.emplace([](QDialog& second) {
            EXPECT_EQ(second.findChild<WfPagePanelWidget*>()->currentPageIndex(), 1);
            EXPECT_EQ(second.findChild<QDoubleSpinBox*>("_theight_")->value(), 250);
            click(second, "pick_theight_"); // The same height again ends the command.
        });
        dialog.findChild<WfPagePanelWidget*>()->setCurrentPage(1);
        // Leaves the dialog so that the command can pick the height and then show the settings
        // again, on the same page and with the new value.
        click(dialog, "pick_theight_");
    });
    console().executeCommand("settings");
}

TEST_F(Dialogs, OnlyConfiguredAddressesAreLinked) {
    EXPECT_FALSE(textsOf(WfFeedbackDialog()).contains("href"));
    EXPECT_FALSE(textsOf(WfAboutDialog()).contains("href"));

    // "%1" is replaced by the number, while "%20" must stay as it is. In the link the "&" becomes
    // "&amp;" because the label holds HTML.
    WfSettings("Addresses").setValue("chat_zh", "https://chat.example/?a=%20&to=%1");
    WfSettings("Addresses").setValue("chat_number_zh", "123");
    const WfFeedbackDialog dialog;
    EXPECT_EQ(dialog.findChild<QLabel*>("labelQQ")->text(),
              R"(<a href="https://chat.example/?a=%20&amp;to=123">123</a>)");
    // Without a configured address there is no label at all, not just an empty one.
    EXPECT_FALSE(dialog.findChild<QLabel*>("labelEMail"));
}

TEST_F(Dialogs, LegalPagesComeInBothLanguages) {
    for (const bool english : {false, true}) {
        WfOptions::instance()->setValue("Language", english ? "en" : "chs");
        // The English pattern spans the whole text: at least 200 characters, none of them Chinese.
        // For Chinese, four such characters in a row are enough.
        const QRegularExpression expected(english ? R"(^\P{Han}{200,}$)" : R"(\p{Han}{4})");
        for (const auto kind : {WfHtmlBrowserDialog::licenseTerms, WfHtmlBrowserDialog::legalNotice,
                                WfHtmlBrowserDialog::privacyPolicy}) {
            const WfHtmlBrowserDialog dialog(kind);
            auto* browser = dialog.findChild<QTextBrowser*>();
            EXPECT_TRUE(browser->toPlainText().contains(expected)) << kind;
            // Stands for a click on the link. The page it leads to must be in the same language
            // and name the font licence.
            emit browser->anchorClicked(QUrl("opensource.html"));
            EXPECT_TRUE(browser->toPlainText().contains(expected));
            EXPECT_TRUE(browser->toPlainText().contains("Arphic Public License"));
        }
    }
}

TEST_F(Dialogs, SwitchingTheLanguageRestartsIntoEnglish) {
    {
        std::optional<AtNextDialog> question;
        const AtNextDialog choice([&](QDialog& dialog) {
            // Choosing Chinese, the language in use, neither asks nor closes the dialog.
            click(dialog, "chs");
            EXPECT_TRUE(dialog.isVisible());
            // Must be ready before the next click, which does not return until the question is
            // answered.
            question.emplace([](QDialog& box) { static_cast<QMessageBox&>(box).button(QMessageBox::Yes)->click(); });
            click(dialog, "en");
        });
        console().executeCommand("switch_language");
    }
    EXPECT_TRUE(getIqApplication()->restartRequested());

    // The translators have to be installed during the restart, before the main window and its
    // texts are created again.
    restart(installTranslators);
    console().executeWords({"menu", "qrc:/cui/wrenfel_toolbar.cui"});
    EXPECT_TRUE(textsOf(mainWindow()).contains("Polyline Length"));
    EXPECT_EQ(firstChineseIn(mainWindow()), "");
    EXPECT_EQ(firstChineseIn(WfSettingsDialog(addDrawing(home.path("plan.dwg")))), "");
    EXPECT_EQ(firstChineseIn(WfAboutDialog()), "");
    qDeleteAll(qApp->findChildren<QTranslator*>());
}

TEST_F(Dialogs, NoneGrowsBeyondTheScreen) {
    // The dialog must also work without a drawing.
    WfSettingsDialog dialog(nullptr);
    dialog.resize(9000, 9000);
    dialog.show();
    const QSize room = dialog.screen()->availableSize();
    EXPECT_LT(dialog.height(), room.height());
    EXPECT_LT(dialog.width(), room.width());
}

TEST_F(Dialogs, TheKitsMessagesAreShownInChinese) {
    restart(installTranslators);
    EXPECT_EQ(errorLine(OdError(eCannotFreezeCurrentLayer).description()), "错误: 不能冻结当前图层");
    // A "%1" in a file name is part of the name and must not be filled in.
    EXPECT_EQ(errorLine(OdError_FileNotFound("%1.dwg").description()), "错误: 找不到文件\"%1.dwg\"");
    EXPECT_EQ(translatedKitText("damaged classes: the section is missing"), "已损坏的类定义：缺少该分段");
    EXPECT_EQ(translatedKitText("Total errors found 3 fixed 2"), "共发现 3 个错误，已修复 2 个");
    // The path contains ": " itself, so the message must not be split at the first colon. A text
    // without a translation comes back unchanged, and a leading "##" is dropped.
    EXPECT_EQ(translatedKitText("Can't write file \"/a: b/c.dwg\": No space left on device"),
              "无法写入文件 \"/a: b/c.dwg\"：磁盘空间不足");
    EXPECT_EQ(translatedKitText("LAYER_INDEX"), "LAYER_INDEX");
    EXPECT_EQ(translatedKitText("##Invalid input"), "Invalid input");

    // Both a complaint about an answer and the failure of a command.
    console().executeCommand("resetvars nonsense app layer");
    const QString transcript = getOdqConsole()->currentTab()->transcript();
    EXPECT_TRUE(transcript.contains("选项关键字无效。")) << qPrintable(transcript);
    // The transcript must end with the translated line and must not contain the English text
    // anywhere.
    EXPECT_TRUE(transcript.endsWith(errorLine("No Database")) && !transcript.contains("No Database"));
    qDeleteAll(qApp->findChildren<QTranslator*>());
}

} // namespace
