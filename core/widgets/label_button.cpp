#include "core/widgets/label_button.h"

WfLabelButton::WfLabelButton(const QString& text, QWidget* parent) : QLabel(text, parent) {
    setObjectName("BlueTextLabel");
    setCursor(Qt::PointingHandCursor);
}

void WfLabelButton::mouseReleaseEvent(QMouseEvent*) {
    emit sig_clicked();
}

void setAccentTextColor(QWidget* widget) {
    if (widget)
        widget->setStyleSheet("color: #E8B420");
}

void setFontUnderline(QWidget* widget, bool underline) {
    if (!underline)
        return;
    QFont font = widget->font();
    font.setUnderline(true);
    widget->setFont(font);
}
