#pragma once

// The C interface of the core library, for the launcher and for hosts that embed the viewer. GUI thread only.

class QMainWindow;
class QObject;
class QString;
class QWidget;
class WfCoreSDKContext;

extern "C" {

/// Creates the application object and the core context. Needs a QApplication.
WfCoreSDKContext* WFFunc01(int variantCode);
/// Destroys both.
void WFFunc02();
/// Makes `window` the main window and starts the core context.
void WFFunc03(QMainWindow* window);
/// Stops the core context. Must come before the main window's children die.
void WFFunc04();
/// Unloads the modules that nobody references, the console among them.
void WFFunc05();
/// Opens a drawing and answers the widget of its view; null when that failed, which the user has been told.
QWidget* WFFunc06(const QString& path);
/// Closes the drawing of a widget from `WFFunc06`. False for any other widget, and when the user keeps the drawing.
bool WFFunc07(QWidget* view);
/// Whether `object` is the view of a drawing.
bool WFFunc08(QObject* object);
/// Runs a console command, at once or on a later turn of the event loop.
void WFFunc09(const QString& command, bool now);
/// Asks the program to quit.
void WFFunc10();
/// The main routine; returns the exit code.
int WFFunc11(int variantCode, int argc, char** argv);
}
