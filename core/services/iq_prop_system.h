#pragma once

#include "core/services/iq_application.h"

/// The service of the property dock.
class IqPropSystem {
public:
    /// False also while it lies behind another panel.
    virtual bool isPanelVisible() const = 0;
    /// Opens the dock at the first call; later the user's choice holds.
    virtual void showPanelOnce() = 0;
    /// Shows and raises the dock.
    virtual void showPanel() = 0;
    virtual void hidePanel() = 0;

protected:
    ~IqPropSystem() = default;
};

Q_DECLARE_INTERFACE(IqPropSystem, "oda.IqPropSystem")

/// Null while there is no property dock.
inline IqPropSystem* getIqPropSystem() {
    return findService<IqPropSystem>();
}
