#pragma once

#include "core/services/iq_application.h"

#include <QMap>

class OdDbDatabase;

/// The service of the layer dock, "oda.IqLayerSystem". GUI thread only.
class IqLayerSystem {
public:
    /// False also while it lies behind another panel.
    virtual bool isPanelVisible() const = 0;
    virtual void setPanelVisible(bool visible) = 0;
    /// The layers as they were when the drawing was opened, keyed as by layerRecords(); empty for an unknown drawing.
    virtual QMap<QString, bool> capturedOnStates(OdDbDatabase* drawing) const = 0;
    virtual QMap<QString, bool> capturedThawedStates(OdDbDatabase* drawing) const = 0;

protected:
    ~IqLayerSystem() = default;
};

Q_DECLARE_INTERFACE(IqLayerSystem, "oda.IqLayerSystem")

/// Null while the panel-system module isn't loaded.
inline IqLayerSystem* getIqLayerSystem() {
    return findService<IqLayerSystem>();
}
