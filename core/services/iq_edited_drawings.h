#pragma once

#include "core/services/iq_application.h"

class OdDbDatabase;

/// The service "oda.IqEditedDrawings", which the console asks before a drawing closes. An adjusted drawing is never
/// written over its own file: the user is offered a copy.
class IqEditedDrawings {
public:
    /// Whether an adjustment's changes are unsaved.
    virtual bool isCopyOwed(OdDbDatabase* database) const = 0;
    /// True once the copy is written or the user has said no to it; false keeps the drawing open.
    virtual bool offerCopy(OdDbDatabase* database) = 0;

protected:
    ~IqEditedDrawings() = default;
};

Q_DECLARE_INTERFACE(IqEditedDrawings, "oda.IqEditedDrawings")
