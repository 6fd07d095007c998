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

/// Whether the release of a button was a click on the widget: a label also gets the other buttons, and releases that
/// come after the mouse has left it.
bool isClickOn(const QWidget& widget, const QMouseEvent& release);

/// A text that takes as many lines as it needs.
QLabel* wrappedLabel(const QString& text);

/// Gives an emphasised control its golden text; replaces the widget's style sheet.
void setAccentTextColor(QWidget* widget);

/// False leaves the font as it is.
void setFontUnderline(QWidget* widget, bool underline);
