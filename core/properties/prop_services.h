#pragma once

#include "kit/base/rx_object.h"

#include <QStringList>

class OdDbCommandContext;

/// What commands get as `OdPropServices::cast(&context)`: dialogs that are put together from property descriptions, and
/// message boxes. GUI thread only.
class OdPropServices : public OdRxObject {
    OD_RX_CLASS(OdPropServices, OdRxObject, "OdPropServices");

    /// Whether a script or a macro supplies the answers, so that no dialog may open.
    bool hasPendingInput(const OdDbCommandContext& context) const;

    /// The id of a new dialog; empty when none can be shown, and the command asks on the command line instead. There
    /// are no property widgets yet, so it is always empty.
    QString openDialog(const QString& title);

    /// Answers the index of the clicked button, or -1. "%ls" stands for the program's name; a label that begins with
    /// '~' is the default button. Words in the title choose the icon: "error", "warning", "are you".
    int messageBox(const QString& title, const QString& text, const QStringList& labels = {}) const;
};

/// Called while the kit starts and ends, when there is neither a window nor a console. A second call does nothing.
void registerPropServices();
void unregisterPropServices();
