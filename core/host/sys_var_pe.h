#pragma once

#include "kit/base/rx_object.h"

#include <QStringList>

#include <optional>

class OdDbCommandContext;
class OdDbUserIO;
class OdResBuf;

/// Lists, shows and edits system variables by name, in any letter case. `OdSysVarPE::cast(&context)` gives the one
/// that knows them all: the drawing's, the application variables and the state of the program. That of a database
/// knows the drawing's alone. `owner` is the object that was cast.
class OdSysVarPE : public OdRxObject {
    OD_RX_CLASS(OdSysVarPE, OdRxObject, "OdSysVarPE");

    struct Value {
        QString text; ///< without quotes; truth values are "true" and "false"
        int type;     ///< an `OdResBuf::ValueType` or a `PropertyType`
    };

    /// In upper case, each once.
    virtual QStringList getNames(OdRxObject& owner, bool skipHidden) const = 0;
    /// Nothing for an unknown name.
    virtual std::optional<Value> valueToString(OdRxObject& owner, const QString& name) const = 0;
    virtual bool isWritable(OdRxObject& owner, const QString& name) const = 0;
    enum Edit { UnknownName, Kept, Set };
    /// Asks the user for a new value and sets it, or shows a read-only one. Who answers with Enter keeps the old value.
    virtual Edit editValue(OdDbCommandContext& context, const QString& name) const = 0;
};

/// Attaches the two extensions; the console module does it for as long as it is loaded. A second call does nothing.
void registerSysVarPEs();
void unregisterSysVarPEs();

/// Asks for a new value of the type that `value` has, and stores it there. False when the user keeps the current one,
/// or when that type can't be asked for.
bool promptForValue(OdDbUserIO& io, const QString& name, OdResBuf& value, const QString& currentText);
