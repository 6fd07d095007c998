#include "core/mainwindow/message_boxes.h"

#include "core/app/iq_application.h"

#include <QCoreApplication>

void showErrorMessage(const QString& text) {
    showMessage(QMessageBox::Critical, QCoreApplication::translate("WfMessageBox", "错误"), text);
}

void showInformationMessage(const QString& text) {
    showMessage(QMessageBox::Information, QCoreApplication::translate("WfMessageBox", "提示"), text);
}

QMessageBox::StandardButton askQuestion(const QString& text, bool withCancel) {
    QMessageBox::StandardButtons buttons = QMessageBox::Yes | QMessageBox::No;
    buttons.setFlag(QMessageBox::Cancel, withCancel);
    return showMessage(QMessageBox::Question, QCoreApplication::translate("WfMessageBox", "确认"), text, buttons);
}

QMessageBox::StandardButton showMessage(QMessageBox::Icon icon, const QString& title, const QString& text,
                                        QMessageBox::StandardButtons buttons) {
    QMessageBox box(icon, title, text, buttons, dialogParent());
    box.setTextFormat(Qt::PlainText);
    box.exec();
    return box.standardButton(box.clickedButton());
}
