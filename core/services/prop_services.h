#pragma once

#include "kit/base/rx_object.h"

#include <QStringList>

class OdDbCommandContext;
class QObject;

/// Some settings that a dialog shows: they are described as properties, and take edited values by the path of a
/// property. It must outlive the dialog that it was added to.
class OdPropSource {
public:
    /// What the dialog does after a value was taken. `Rebuild` may stand beside the last two: it makes all widgets
    /// anew, which is needed when properties have come or gone outside a grid.
    enum Action { Accept = 1, Reject = 2, Rebuild = 4, RefreshSource = 8, RefreshAll = 16 };

    /// The elements, with or without a root element around them. See propertyLine().
    virtual bool getXml(QString& xml) = 0;
    /// False when the value was refused. A row that becomes the current one sends its path with `kSetCurrent`.
    virtual bool setValue(const QString& path, const QString& value, int& actions) = 0;
    /// What a combo box offers, where the property itself has no list.
    virtual bool getValues(const QString& /*path*/, QStringList& /*values*/, QStringList& /*icons*/) { return false; }

    static constexpr char kSetCurrent[] = "<setCurrent>";

protected:
    ~OdPropSource() = default;
};

using PropertyAttributes = std::initializer_list<std::pair<const char*, QString>>;

/// One element of a property description, whatever characters the texts have. Attributes with a null text are left out.
QString propertyLine(const QString& path, const QString& name, const char* type, PropertyAttributes attributes = {});
/// "true" or "false".
QString propertyText(bool value);

/// What commands get as `OdPropServices::cast(&context)`: dialogs that are put together from property descriptions, and
/// message boxes. In titles and texts, "%ls" stands for the program's name. GUI thread only.
class OdPropServices : public OdRxObject {
    OD_RX_CLASS(OdPropServices, OdRxObject, "OdPropServices");

    /// Answers the id of a new dialog, which lives until closeDialog(). It is a window, or part of a given layout.
    virtual QString openDialog(const QString& title, QObject* layout = nullptr) = 0;
    /// The operations with an id answer false when no dialog has it.
    /// A row inside a column, or a column inside a row, takes what is added until it is popped.
    virtual bool pushLayout(const QString& id) = 0;
    virtual bool popLayout(const QString& id) = 0;
    /// Adds a pane with the properties below `path`. The style "title=..." puts a titled frame around it; several
    /// styles are joined by `separator`.
    virtual bool addSource(const QString& id, OdPropSource* source, const QString& path, const QString& rootTag = {},
                           const QString& style = {}, QChar separator = ':') = 0;
    /// Runs the dialog; true when it was accepted.
    virtual bool execDialog(const QString& id) = 0;
    /// A null `source` stands for all of them.
    virtual bool refreshSources(const QString& id, const OdPropSource* source, bool rebuild) = 0;
    virtual bool closeDialog(const QString& id) = 0;

    /// Answers the index of the clicked button, or -1. A label that begins with '~' is the default button. Words in the
    /// title choose the icon: "error", "warning", "are you".
    virtual int messageBox(const QString& title, const QString& text, const QStringList& labels = {}) const = 0;

    /// Whether a script or a macro supplies the answers, so that no dialog may open.
    virtual bool hasPendingInput(const OdDbCommandContext& context) const = 0;
};
