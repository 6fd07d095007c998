#include "core/widgets/message_boxes.h"

#include "core/services/iq_console.h"
#include "core/services/text_helpers.h"
#include "core/services/work_mode.h"
#include "core/widgets/dialog.h"
#include "core/widgets/typed_text.h"

#include <QApplication>
#include <QLineEdit>
#include <QPointer>
#include <QUrl>

namespace {

/// A line in the console that is also given to `note`.
void print(const QString& text, void (*note)(const QString&)) {
    if (IqConsole* console = getIqConsole())
        console->putString(text);
    note(text);
}

/// A box while the user watches.
void tell(QMessageBox::Icon icon, const QString& title, const QString& text, void (*note)(const QString&)) {
    if (WorkMode::isWatched())
        showMessage(icon, title, text);
    else
        print(text, note);
}

} // namespace

void showErrorMessage(const QString& text) {
    tell(QMessageBox::Critical, QCoreApplication::translate("WfMessageBox", "错误"), text, WorkMode::noteFailure);
}

void showFailureMessage(const QString& text) {
    tell(QMessageBox::Information, QCoreApplication::translate("WfMessageBox", "提示"), text, WorkMode::noteFailure);
}

void showInformationMessage(const QString& text) {
    tell(QMessageBox::Information, QCoreApplication::translate("WfMessageBox", "提示"), text, logInfo);
}

void showFileLinkMessage(const QString& text, const QString& path) {
    const QString url = QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded);
    const QString page = QString("<html><body>%1<br/><a href=\"%2\">%3</a></body></html>")
                             .arg(text.toHtmlEscaped(), url.toHtmlEscaped(), path.toHtmlEscaped());
    const QPointer<QMessageBox> box =
        new QMessageBox(QMessageBox::Information, QCoreApplication::translate("WfMessageBox", "提示"), page,
                        QMessageBox::Ok, callingWindow());
    box->setTextFormat(Qt::RichText);
    box->exec();
    delete box;
}

QMessageBox* showStandingWarning(const QString& title, const QString& text) {
    auto* box = new QMessageBox(QMessageBox::Warning, title, text, QMessageBox::Ok, dialogParent());
    box->setTextFormat(Qt::PlainText);
    box->setWindowModality(Qt::NonModal);
    box->setAttribute(Qt::WA_ShowWithoutActivating);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->show();
    // Not every desktop heeds that it takes no keys.
    if (QWidget* inUse = QApplication::activeWindow())
        inUse->activateWindow();
    return box;
}

int execQuestion(QDialog& dialog) {
    if (!WorkMode::isUnattended())
        return dialog.exec();
    const auto* box = qobject_cast<QMessageBox*>(&dialog);
    if (box && box->standardButtons() == QMessageBox::Ok)
        print(box->text(), box->icon() == QMessageBox::Information ? logInfo : WorkMode::noteFailure);
    else
        print(QCoreApplication::translate("WfMessageBox", "无人回答，已拒绝：%1")
                  .arg(box ? box->text() : dialog.windowTitle()),
              WorkMode::noteFailure);
    return QDialog::Rejected;
}

QMessageBox::StandardButton askQuestion(const QString& text, bool withCancel) {
    QMessageBox::StandardButtons buttons = QMessageBox::Yes | QMessageBox::No;
    buttons.setFlag(QMessageBox::Cancel, withCancel);
    return showMessage(QMessageBox::Question, QCoreApplication::translate("WfMessageBox", "确认"), text, buttons,
                       QMessageBox::Yes);
}

bool confirmLoss(const QString& text, bool isSeen) {
    return showMessage(QMessageBox::Question, QCoreApplication::translate("WfMessageBox", "确认"), text,
                       QMessageBox::Yes | QMessageBox::No,
                       isSeen ? QMessageBox::Yes : QMessageBox::No) == QMessageBox::Yes;
}

void showMessage(QMessageBox::Icon icon, const QString& title, const QString& text) {
    showMessage(icon, title, text, QMessageBox::Ok, QMessageBox::Ok);
}

QMessageBox::StandardButton showMessage(QMessageBox::Icon icon, const QString& title, const QString& text,
                                        QMessageBox::StandardButtons buttons,
                                        QMessageBox::StandardButton defaultButton) {
    const QPointer<QWidget> window = callingWindow();
    // Its parent may die before it closes.
    const QPointer<QMessageBox> box = new QMessageBox(icon, title, text, buttons, window);
    box->setTextFormat(Qt::PlainText);
    box->setDefaultButton(defaultButton);
    execQuestion(*box);
    const auto answer = box ? box->standardButton(box->clickedButton()) : QMessageBox::NoButton;
    delete box;
    // What a form was told about it is typed anew, and only that where the form has selected a part.
    const QLineEdit* field = qobject_cast<QDialog*>(window) ? fieldOf(window->focusWidget()) : nullptr;
    if (field && !field->hasSelectedText())
        selectText(window->focusWidget());
    return answer;
}
