#include "core/widgets/text_fields.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QPointer>

QLineEdit* fieldOf(QWidget* widget) {
    if (const auto* combo = qobject_cast<QComboBox*>(widget))
        return combo->lineEdit();
    if (auto* box = qobject_cast<QAbstractSpinBox*>(widget))
        return box->findChild<QLineEdit*>();
    return qobject_cast<QLineEdit*>(widget);
}

void selectText(QWidget* widget) {
    if (QLineEdit* field = fieldOf(widget))
        field->selectAll();
}

void handOverTypedText() {
    const QPointer<QWidget> typing = QApplication::focusWidget();
    if (!typing)
        return;
    const QPointer<QWidget> around = typing->parentWidget();
    typing->clearFocus();
    // A cell closes with it, and its table goes on.
    if (QWidget* next = typing && typing->isVisible() ? typing : around)
        next->setFocus();
}
