#pragma once

#include "kit/base/module.h"
#include "kit/gs/device.h"

/// Makes devices. The runtime enters it under kModuleName; it also works as a plain object.
class OdGsBaseModule : public OdRxModule {
    OD_RX_CLASS(OdGsBaseModule, OdRxModule, "OdGsBaseModule");

    static constexpr const char* kModuleName = "OdaQtOpenGL.txv";

    /// For a widget.
    OdGsDevicePtr createDevice();
    /// For images; needs no display.
    OdGsDevicePtr createBitmapDevice();
};

using OdGsModulePtr = OdSmartPtr<OdGsBaseModule>;
