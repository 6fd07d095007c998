#include "kit/gs/module.h"

#include "kit/gs/device_p.h"

OdGsDevicePtr OdGsBaseModule::createDevice() {
    return odCreate<OdGsDevice>(std::make_shared<gs::DeviceState>(false, m_reactors));
}

OdGsDevicePtr OdGsBaseModule::createBitmapDevice() {
    return odCreate<OdGsDevice>(std::make_shared<gs::DeviceState>(true, m_reactors));
}

void OdGsBaseModule::addReactor(OdGsReactor* reactor) {
    removeReactor(reactor);
    m_reactors->push_back(reactor);
}

void OdGsBaseModule::removeReactor(OdGsReactor* reactor) {
    m_reactors->erase(std::remove(m_reactors->begin(), m_reactors->end(), reactor), m_reactors->end());
}
