#pragma once

#include <QObject>

/// The service of the layer dock.
class IqLayerSystem {
public:
    virtual bool isPanelVisible() const = 0;

protected:
    ~IqLayerSystem() = default;
};

Q_DECLARE_INTERFACE(IqLayerSystem, "oda.IqLayerSystem")
