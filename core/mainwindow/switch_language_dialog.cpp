#include "core/mainwindow/switch_language_dialog.h"

#include "core/services/options.h"

#include <QPushButton>
#include <QVBoxLayout>

WfSwitchLanguageDialog::WfSwitchLanguageDialog(QWidget* parent) : WfDialog(parent) {
    setWindowTitle(tr("切换语言"));
    setMinimumWidth(256);
    (new QVBoxLayout(this))->setMargin(12);
    addLanguage("中文", "chs", !isEnglishUi()); // not translated
    addLanguage("English", "en", isEnglishUi());
}

QString WfSwitchLanguageDialog::restartQuestion() {
    return tr("必须重启软件才能使语言生效。是否要现在重启？\n"
              "You must restart Corbelund Cad Viewer to finish switching language. Do you want to restart now?");
}

void WfSwitchLanguageDialog::addLanguage(const QString& name, const QString& code, bool isCurrent) {
    auto* button = new QPushButton(name);
    button->setObjectName(code);
    button->setDefault(isCurrent);
    layout()->addWidget(button);
    if (isCurrent)
        return;
    connect(button, &QPushButton::clicked, this, [this, code] {
        WfOptions::instance()->setValue("Language", code);
        accept();
    });
}
