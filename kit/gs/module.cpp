/*
 * Gives each device a fresh state, whose flag tells bitmap devices from widget ones.
 */
#include "kit/gs/module.h"

#include "kit/gs/device_p.h"

OdGsDevicePtr OdGsBaseModule::createDevice() {
    return odCreate<OdGsDevice>(std::make_shared<gs::DeviceState>(false));
}

OdGsDevicePtr OdGsBaseModule::createBitmapDevice() {
    return odCreate<OdGsDevice>(std::make_shared<gs::DeviceState>(true));
}
