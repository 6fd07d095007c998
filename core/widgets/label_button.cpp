#include "core/widgets/label_button.h"

#include <QMouseEvent>

WfLabelButton::WfLabelButton(const QString& text, QWidget* parent) : QLabel(text, parent) {
    setObjectName("BlueTextLabel");
    setCursor(Qt::PointingHandCursor);
}

void WfLabelButton::mouseReleaseEvent(QMouseEvent* event) {
    if (isClickOn(*this, *event))
        emit sig_clicked();
}

bool isClickOn(const QWidget& widget, const QMouseEvent& release) {
    return release.button() == Qt::LeftButton && widget.rect().contains(release.pos());
}

QLabel* wrappedLabel(const QString& text) {
    auto* label = new QLabel(text);
    label->setWordWrap(true);
    return label;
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
