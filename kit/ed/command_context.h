#pragma once

#include "kit/base/rx_object.h"
#include "kit/ed/user_io.h"

class OdDbDatabase;

/// What a running command is given. Protocol extensions such as the system variables hang on this class.
class OdEdCommandContext : public OdRxObject {
    OD_RX_CLASS(OdEdCommandContext, OdRxObject, "OdEdCommandContext");

    virtual OdEdUserIO& userIO() = 0;
    /// Objects that outlive a command, by name; null removes one.
    virtual OdRxObjectPtr arbitraryData(const QString& name) const = 0;
    virtual void setArbitraryData(const QString& name, OdRxObject* object) = 0;
};

/// The context of commands that work on a drawing.
class OdDbCommandContext : public OdEdCommandContext {
    OD_RX_CLASS(OdDbCommandContext, OdEdCommandContext, "OdDbCommandContext");

    OdDbUserIO& userIO() override = 0;
    /// Null while no drawing is open.
    virtual OdDbDatabase* database() const = 0;
    /// For commands that can't do without: raises eNoDatabase.
    OdDbDatabase& requireDatabase() const {
        if (!database())
            throw OdError(eNoDatabase);
        return *database();
    }
};

using OdDbCommandContextPtr = OdSmartPtr<OdDbCommandContext>;
