#pragma once

#include <QObject>

/// The service of the property dock.
class IqPropSystem {
public:
    virtual bool isPanelVisible() const = 0;

protected:
    ~IqPropSystem() = default;
};

Q_DECLARE_INTERFACE(IqPropSystem, "oda.IqPropSystem")
