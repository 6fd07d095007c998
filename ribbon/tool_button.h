#pragma once

#include <QToolButton>

/// Shows an action on a panel. Inside a ribbon bar, its tooltip is a SARibbonToolTip.
class SARibbonToolButton : public QToolButton {
    Q_OBJECT

public:
    enum Size {
        Large, ///< the caption below the icon
        Small, ///< the caption beside the icon
    };

    SARibbonToolButton(QAction* action, Size size, QWidget* parent);

    Size buttonSize() const { return m_size; }
    /// While compact, a large button is a small one.
    void setCompact(bool compact);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void actionEvent(QActionEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QStringList captionLines() const;
    int iconSide() const;
    int arrowWidth() const;
    void paintCaption(QPainter& painter, const QRect& box) const;
    bool showRichToolTip();

    const Size m_fullSize;
    Size m_size;
};
