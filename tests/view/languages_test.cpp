#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/services/appearance.h"
#include "core/services/iq_view_system.h"
#include "core/services/options.h"
#include "kit/db/database.h"
#include "tests/core_support/application_test.h"
#include "tests/support/sketch.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <QRegularExpression>
#include <QTextDocumentFragment>
#include <QTranslator>

namespace {

/// Reads all that commands ask, and answers nothing.
class Reader : public QObject {
public:
    Reader() { startTimer(0); }

    QStringList texts;

private:
    void timerEvent(QTimerEvent*) override {
        OdqConsoleTab* tab = getOdqConsole()->currentTab();
        if (auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
            readWidgets(*dialog);
            dialog->reject();
        } else if (tab && tab->isWaitingForInput()) {
            readWidgets(*tab);
            tab->cancelCommand();
        }
    }

    void readWidgets(const QWidget& parent) {
        for (const auto* label : parent.findChildren<QLabel*>())
            texts << QTextDocumentFragment::fromHtml(label->text()).toPlainText();
        for (const auto* button : parent.findChildren<QAbstractButton*>())
            texts << button->text() << button->toolTip();
    }
};

struct Language {
    const char* code;
    const char* foreign;
    QStringList exceptions = {};
};

void PrintTo(const Language& language, std::ostream* out) {
    *out << language.code;
}

/// Their prompts are the same in every language, as in what is written about them.
const QStringList kEnglishCommands = {"setvar", "_setvar", "diesel", "osnap", "resetvars"};

class Languages : public ApplicationTest, public testing::WithParamInterface<Language> {};

TEST_P(Languages, EveryCommandSpeaksThatOfTheUser) {
    WfOptions::instance()->setValue("Language", GetParam().code);
    restart(installTranslators);
    const QRegularExpression foreign(GetParam().foreign);
    const QStringList exceptions = QStringList{"quit", "close", "closeall", "switch_language"} + GetParam().exceptions;
    const Sketch plan;
    Reader reader;
    for (const QString& command : getIqConsole()->commandNames()) {
        if (exceptions.contains(command))
            continue;
        if (!getIqConsole()->currentDatabase()) {
            getIqConsole()->addDatabase(plan.database, home.path("plan.dwg"));
            getIqViewSystem()->createViews(plan.database);
        }
        const int before = getOdqConsole()->currentTab()->transcript().size();
        getIqConsole()->executeCommand(command);
        reader.texts << getOdqConsole()->currentTab()->transcript().mid(before).split('\n');
        for (const QString& text : std::exchange(reader.texts, {}))
            EXPECT_FALSE(text.contains(foreign)) << qPrintable(command) << ": " << qPrintable(text);
    }
    qDeleteAll(qApp->findChildren<QTranslator*>());
}

INSTANTIATE_TEST_SUITE_P(Both, Languages,
                         testing::Values(Language{"en", "[\u4e00-\u9fff]"},
                                         // A sentence, not a name.
                                         Language{"chs", "^[^\u4e00-\u9fff]*[A-Za-z]{3,} [a-z]{2,}[^\u4e00-\u9fff]*$",
                                                  kEnglishCommands}));

} // namespace
