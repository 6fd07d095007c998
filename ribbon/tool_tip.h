#pragma once

#include <QFrame>
#include <QTimer>

class QLabel;

/// The tooltip of ribbon buttons: title, icon and a wrapped text that may be rich. There is at most one; it deletes
/// itself at the next click, wheel or change of focus, and shortly after the mouse has left.
class SARibbonToolTip : public QFrame {
    Q_OBJECT

public:
    /// Null while none is shown.
    static SARibbonToolTip* current();

    QString title() const;
    QString text() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    friend void showRibbonToolTip(QPoint, const QString&, const QString&, const QIcon&, QWidget*);

    explicit SARibbonToolTip(QWidget* parent);
    void refill(const QString& title, const QString& text, const QIcon& icon);
    void placeAt(QPoint point, const QWidget* widget);
    void scheduleHide();

    QLabel* m_title;
    QLabel* m_icon;
    QLabel* m_text;
    QTimer m_hideTimer;
    QTimer m_lifeTimer;
};

/// Shows the tooltip of `widget` with its top left corner at the global `point`, as far as the screen allows. An empty
/// text lets a visible one go.
void showRibbonToolTip(QPoint point, const QString& title, const QString& text, const QIcon& icon, QWidget* widget);
