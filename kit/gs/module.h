#pragma once

#include "kit/base/module.h"
#include "kit/gs/device.h"

class OdGsReactor {
public:
    virtual ~OdGsReactor() = default;
    /// The view has its client information and its device's context, and nothing else yet.
    virtual void viewWasCreated(OdGsView* view) = 0;
};

/// Makes devices. The runtime enters it under kModuleName; it also works as a plain object.
class OdGsBaseModule : public OdRxModule {
    OD_RX_CLASS(OdGsBaseModule, OdRxModule, "OdGsBaseModule");

    static constexpr const char* kModuleName = "OdaQtOpenGL.txv";

    /// For a widget.
    OdGsDevicePtr createDevice();
    /// For images; needs no display.
    OdGsDevicePtr createBitmapDevice();

    void addReactor(OdGsReactor* reactor);
    void removeReactor(OdGsReactor* reactor);

private:
    /// Shared with the devices, which may outlive the module.
    std::shared_ptr<std::vector<OdGsReactor*>> m_reactors = std::make_shared<std::vector<OdGsReactor*>>();
};

using OdGsModulePtr = OdSmartPtr<OdGsBaseModule>;
