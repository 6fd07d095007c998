#pragma once

#include <QLabel>

/// A text that looks and acts like a link.
class WfLabelButton : public QLabel {
    Q_OBJECT

public:
    explicit WfLabelButton(const QString& text, QWidget* parent = nullptr);

signals:
    void sig_clicked();

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
};

/// Gives an emphasised control its golden text; replaces the widget's style sheet.
void setAccentTextColor(QWidget* widget);

/// False leaves the font as it is.
void setFontUnderline(QWidget* widget, bool underline);
