#include "kit/runtime/runtime.h"

#include "kit/base/system_services.h"
#include "kit/db/accessors/object.h"
#include "kit/db/file_format.h"
#include "kit/db/graphics_services.h"
#include "kit/dwg/dwg_format.h"
#include "kit/dxf/dxf_format.h"
#include "kit/gi/graphics_services.h"
#include "kit/gs/module.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

bool g_isRunning = false;

/// Left alone, the C library grows the heap of a thread page by page, each time under a lock that stops all other
/// threads from touching fresh memory. What is reserved ahead costs nothing until it is used.
void growHeapsInLargeSteps() {
#ifdef __GLIBC__
    mallopt(M_TOP_PAD, 16 << 20);
#endif
}

} // namespace

void odInitialize(OdRxSystemServices* services) {
    if (services)
        odSetSystemServices(services);
    if (std::exchange(g_isRunning, true))
        return;
    growHeapsInLargeSteps();
    odDbRegisterClasses();
    odgiInstallGraphicsServices();
    odDbGraphicsServices().highlight = odgsHighlight;
    odrxDynamicLinker()->addStaticModule<OdGsBaseModule>(OdGsBaseModule::kModuleName);
    odDbSetFileFormats({odDwgFormat(), odDxfFormat()});
}

void odUninitialize() {
    if (!std::exchange(g_isRunning, false))
        return;
    odrxDynamicLinker()->removeStaticModule(OdGsBaseModule::kModuleName);
    odDbGraphicsServices() = {};
    odDbSetFileFormats({});
    odDbUnregisterClasses();
    odSetSystemServices(nullptr);
}
