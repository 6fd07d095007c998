#pragma once

#include <QMap>
#include <QPointer>
#include <qtadvanceddocking/DockManager.h>

/// Lays out the main window: one widget in the middle, panels around it.
class WfDockManager : public ads::CDockManager {
public:
    /// Becomes the central widget of `window`, and the owner of `center`.
    WfDockManager(QWidget* window, const QString& centerTitle, QWidget* center);

    /// Docks at a side of the window; where a panel has been docked at that side before, as a further tab beside it.
    void addPanel(Qt::DockWidgetArea side, ads::CDockWidget* panel);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;

    /// The library doesn't remember which side an area was made for.
    QMap<Qt::DockWidgetArea, QPointer<ads::CDockAreaWidget>> m_areas;
};
