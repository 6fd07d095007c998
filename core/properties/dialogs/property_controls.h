#pragma once

#include "core/properties/dialogs/property_model.h"
#include "kit/base/color.h"

class QDialog;

/// An editor for the value of one property, as every widget is that createPropControl() makes. Values are texts in the
/// form of property descriptions.
class IqPropControl {
public:
    virtual ~IqPropControl() = default;

    virtual QString value() const = 0;
    /// Shows a value; that is no edit.
    virtual void setValue(const QString& value) = 0;
    /// What a combo box offers.
    virtual void setItems(const QStringList& /*texts*/, const QStringList& /*icons*/) {}

    /// Called on the next turn of the event loop after the user has edited, since that may take the control away.
    std::function<void()> edited;

protected:
    void notifyParent() const {
        if (edited)
            edited();
    }
};

enum class PropControlPlace {
    Cell, ///< The editor of a table's cell, for as long as that is edited; null where clicks alone edit.
    Pane, ///< Stands in a dialog; null for a picture.
};

/// The one place that knows which type has which editor. It already shows the item's value.
QWidget* createPropControl(const WfPropertyModel& model, const WfPropertyItem& item, PropControlPlace place,
                           QWidget* parent);
/// Shows the item's present value, and what can be chosen now.
void updatePropControl(QWidget& control, const WfPropertyModel& model, const WfPropertyItem& item);
IqPropControl* propControlOf(QWidget* widget);

// The dialogs behind the editors. They are children of `parent`, so that a table doesn't close the editor that opened
// one. Nothing when the user gives up.

std::optional<QString> askFolder(const QString& folder, QWidget* parent);
std::optional<QString> askColorRef(const QString& color, QWidget* parent);
/// Asks for an index or a colour; nothing also for a text that names none.
std::optional<OdCmEntityColor> showColorIndexDialog(std::optional<OdCmEntityColor> color, QWidget* parent);
/// Runs such a dialog, which may be gone afterwards, and answers whether it was accepted.
bool execFromEditor(QDialog& dialog);
