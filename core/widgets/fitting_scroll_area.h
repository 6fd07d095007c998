#pragma once

#include <QScrollArea>

/// Asks for as much room as its content wants, and scrolls only where it gets less.
class WfFittingScrollArea : public QScrollArea {
    Q_OBJECT

public:
    enum Directions { OnlyVertically, BothWays };

    explicit WfFittingScrollArea(QWidget* content, Directions directions = BothWays);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent* event) override;
};
