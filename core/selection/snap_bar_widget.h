#pragma once

#include <QWidget>

/// The buttons in the status bar that switch the modes of the object snap. The console makes, shows and hides it.
class WfSnapBarWidget : public QWidget {
    Q_OBJECT

public:
    explicit WfSnapBarWidget(QWidget* parent);

    void refreshChecks();

public slots:
    void refresh(const QString& key, const QString& argument);
};
