#pragma once

#include "kit/base/module.h"
#include "kit/ed/command_stack.h"

/// Has the menus of a module loaded and unloaded along with it.
class OdqDynLinkerReactor : public OdRxDLinkerReactor {
public:
    explicit OdqDynLinkerReactor(OdEdCommandStackReactor& lastReactor) : m_lastReactor(lastReactor) {}

    void rxAppLoaded(OdRxModule* module) override;
    void rxAppUnloaded(const OdString& name) override;

private:
    OdEdCommandStackReactor& m_lastReactor;
};
