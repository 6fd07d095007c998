// A module for the /ld switch. It asks for a program to be run after the exit, as an update would.

#include "core/services/iq_application.h"
#include "kit/base/module.h"

namespace {

class ExitModule : public OdRxModule {
public:
    void initApp() override {
        getIqApplication()->setProgramToRunAfterExit(qEnvironmentVariable("PROGRAM_AFTER_EXIT"));
    }
};

} // namespace

extern "C" OdRxModule* odrxCreateModuleObject() {
    return new ExitModule;
}
