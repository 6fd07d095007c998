#pragma once

#include <QFrame>

class QBoxLayout;
class QScrollArea;
class QToolButton;
class SARibbonPannel;

/// A page of the ribbon: a row of panels. When they don't fit, they turn compact, the last one first; when that isn't
/// enough, arrows and the wheel scroll them.
class SARibbonCategory : public QFrame {
    Q_OBJECT

public:
    SARibbonCategory(const QString& title, QWidget* parent);

    SARibbonPannel* addPannel(const QString& title);
    /// The first of that title; null when there is none.
    SARibbonPannel* pannelByName(const QString& title) const;
    QList<SARibbonPannel*> pannels() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QToolButton* createArrow(Qt::ArrowType direction);
    void fitPannels();
    void scrollBy(int pixels);
    void updateArrows();

    QScrollArea* m_scrollArea;
    QWidget* m_strip;
    QBoxLayout* m_row;
    QToolButton* m_leftArrow;
    QToolButton* m_rightArrow;
};
