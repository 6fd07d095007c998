#pragma once

#include <QWidget>

/// Minimise, maximise or restore, and close, for a window that draws its own title.
class SAWindowButtonGroup : public QWidget {
    Q_OBJECT

public:
    explicit SAWindowButtonGroup(QWidget* parent);

signals:
    void minimizeClicked();
    void maximizeClicked();
    void closeClicked();
};
