/*
 * Opens files, passes on warnings and finds the services in force, with defaults that work until
 * an application installs its own.
 */
#include "kit/base/system_services.h"

#include "kit/base/module.h"

namespace {
std::atomic<OdRxSystemServices*> installedServices{nullptr};
}

OdStreamBufPtr OdRxSystemServices::createFile(const OdString& name, Oda::FileAccessMode access, Oda::FileShareMode,
                                              Oda::FileCreationDisposition disposition) {
    // The disposition counts only with the write bit: kFileRead with kCreateAlways still opens the
    // old file.
    if (!(access & Oda::kFileWrite))
        return odOpenFile(name);
    if (disposition == Oda::kCreateAlways)
        return odCreateFile(name);

    // Opened first, so that a missing file raises before a new one is begun.
    const OdStreamBufPtr old = odOpenFile(name);
    OdStreamBufPtr copy = odCreateFile(name);
    copy->write(old->contents());
    copy->seek(0);
    return copy;
}

std::unique_ptr<OdRxModule> OdRxSystemServices::loadModuleLib(const OdString&, bool) {
    return nullptr;
}

void OdRxSystemServices::warning(const char*, const OdString& text) {
    odTrace(text);
}

OdRxSystemServices* odSystemServices() {
    if (OdRxSystemServices* services = installedServices)
        return services;
    // Never deleted, so it still serves destructors that run at exit.
    static auto* const defaults = new OdStaticRxObject<OdRxSystemServices>;
    return defaults;
}

void odSetSystemServices(OdRxSystemServices* services) {
    installedServices = services;
}
