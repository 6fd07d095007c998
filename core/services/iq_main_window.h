#pragma once

#include "core/services/iq_application.h"

#include <QMainWindow>

class QTabWidget;

namespace ads {
class CDockWidget;
}

/// What our main window has room for.
class IqMainWindow {
public:
    virtual QTabWidget* drawingTabs() const = 0;
    /// Docks a panel at a side of the window, which then owns it.
    virtual void addPanel(Qt::DockWidgetArea area, ads::CDockWidget* panel) = 0;

protected:
    ~IqMainWindow() = default;
};

Q_DECLARE_INTERFACE(IqMainWindow, "oda.IqMainWindow")

/// Null without a main window, and in a host that has one of its own.
inline IqMainWindow* getIqMainWindow() {
    return getIqApplication() ? qobject_cast<IqMainWindow*>(getIqApplication()->mainWindow()) : nullptr;
}

/// The tab widget that holds the views of the drawings. A host's own window has it as a child of the name
/// "WFViewTabWidget". Null without either.
QTabWidget* viewTabWidget();

/// Gives the keyboard to the drawing in front, whose tools have letters for keys. Does nothing without a drawing.
void focusDrawing();
