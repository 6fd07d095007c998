#pragma once

#include <QObject>

class OdDbDatabase;

/// The service of the quantity documents and their dock.
class IqQuantityTableSystem {
public:
    virtual bool isPanelVisible() const = 0;
    /// Both are false for a null drawing.
    virtual bool isGrayMode(OdDbDatabase* drawing) const = 0;
    virtual bool isMarkVisible(OdDbDatabase* drawing) const = 0;

protected:
    ~IqQuantityTableSystem() = default;
};

Q_DECLARE_INTERFACE(IqQuantityTableSystem, "oda.IqQuantityTableSystem")
