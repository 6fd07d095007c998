#include "core/services/extension_registration.h"

#include "kit/base/registry.h"

ExtensionRegistration::ExtensionRegistration(OdRxClass* protocol, const OdRxObjectPtr& extension, OdRxClass* host)
    : m_protocol(protocol), m_host(host) {
    protocol->registerClass();
    host->addX(protocol, extension);
    odrxSysRegistry()->putAt(protocol->name(), extension);
}

ExtensionRegistration::~ExtensionRegistration() {
    odrxSysRegistry()->remove(m_protocol->name());
    m_host->delX(m_protocol);
    if (OdRxClass::find(m_protocol->name()))
        m_protocol->unregisterClass();
}
