#pragma once

#include "kit/base/rx_object.h"

/// Publishes a service to the kit and to loaded modules for as long as it lives: `protocol` is a registered class,
/// and `extension` answers for it on the class `host` and stands in the system registry under the protocol's name.
class ExtensionRegistration {
public:
    ExtensionRegistration(OdRxClass* protocol, const OdRxObjectPtr& extension, OdRxClass* host);
    ~ExtensionRegistration();
    Q_DISABLE_COPY(ExtensionRegistration)

private:
    OdRxClass* m_protocol;
    OdRxClass* m_host;
};
