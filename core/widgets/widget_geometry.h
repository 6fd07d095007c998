#pragma once

#include <QString>

class QWidget;

/// Places a window before it is shown: in the middle of the main window or, for the empty name, of the primary screen.
/// It gets the size that was saved under `name` when that is usable on this screen, else the default one.
void restoreWidgetGeometry(QWidget* widget, const QString& name, int defaultWidth, int defaultHeight);

void saveWidgetGeometry(const QWidget* widget, const QString& name);
