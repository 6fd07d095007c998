#include "kit/base/module.h"

#include "kit/base/system_services.h"

#include <QFileInfo>
#include <QLibrary>

#include <algorithm>

namespace {

bool isNamed(const OdString& key, const OdString& name) {
    return key == name || key == name + ".tx" || key + ".tx" == name;
}

} // namespace

template <class Call> void OdRxDynamicLinker::notify(Call call) {
    // A reactor may remove itself or another while it is called.
    for (OdRxDLinkerReactor* reactor : std::vector(m_reactors))
        if (std::count(m_reactors.begin(), m_reactors.end(), reactor))
            call(*reactor);
}

void OdRxDynamicLinker::addStaticModule(const OdString& name, OdRxModuleFactory factory) {
    const std::lock_guard lock(m_mutex);
    m_factories[name] = std::move(factory);
}

void OdRxDynamicLinker::removeStaticModule(const OdString& name) {
    const std::lock_guard lock(m_mutex);
    m_factories.erase(name);
}

OdRxModulePtr OdRxDynamicLinker::loadModule(const OdString& name, bool silent) {
    const std::lock_guard lock(m_mutex);
    if (OdRxModulePtr loaded = getModule(name))
        return loaded;
    for (const auto& [key, factory] : m_factories)
        if (isNamed(key, name))
            if (auto module = factory())
                return start(std::move(module), key);
    if (auto module = odSystemServices()->loadModuleLib(name, silent))
        return start(std::move(module), name);
    if (!silent)
        throw OdError_FileNotFound(name);
    return nullptr;
}

OdRxModulePtr OdRxDynamicLinker::loadApp(const OdString& name, bool silent) {
    const std::lock_guard lock(m_mutex);
    if (OdRxModulePtr module = loadModule(name))
        return module;
    try {
        return loadFile(name);
    } catch (const OdError&) {
        if (!silent)
            throw;
        return nullptr;
    }
}

OdRxModulePtr OdRxDynamicLinker::loadFile(const OdString& fileName) {
    const QFileInfo file(fileName);
    if (!file.isFile())
        throw OdError_FileNotFound(fileName);

    // The code stays mapped for good: class descriptors and exceptions of a module may outlive it.
    QLibrary library(file.absoluteFilePath());
    const auto create = reinterpret_cast<OdRxModule* (*)()>(library.resolve("odrxCreateModuleObject"));
    std::unique_ptr<OdRxModule> module(create ? create() : nullptr);
    if (!module)
        throw OdError_CantOpenFile(fileName, library.errorString());
    module->m_entryPoint = reinterpret_cast<void*>(create);
    return start(std::move(module), fileName);
}

OdRxModulePtr OdRxDynamicLinker::start(std::unique_ptr<OdRxModule> module, const OdString& name) {
    OdRxModule* const started = module.get();
    started->m_name = name;
    // Listed before it starts, so that it finds itself.
    m_modules.push_back(std::move(module));
    try {
        started->initApp();
    } catch (...) {
        take(started);
        throw;
    }
    // Modules that it loaded meanwhile must outlive it.
    m_modules.push_back(take(started));
    notify([&](OdRxDLinkerReactor& reactor) { reactor.rxAppLoaded(started); });
    return started;
}

std::unique_ptr<OdRxModule> OdRxDynamicLinker::take(const OdRxModule* module) {
    const auto place =
        std::find_if(m_modules.begin(), m_modules.end(), [&](const auto& entry) { return entry.get() == module; });
    std::unique_ptr<OdRxModule> taken = std::move(*place);
    m_modules.erase(place);
    return taken;
}

OdRxModulePtr OdRxDynamicLinker::getModule(const OdString& name) const {
    const std::lock_guard lock(m_mutex);
    for (const auto& module : m_modules)
        if (isNamed(module->m_name, name))
            return module.get();
    return nullptr;
}

std::vector<OdString> OdRxDynamicLinker::loadedModuleNames() const {
    const std::lock_guard lock(m_mutex);
    std::vector<OdString> names;
    for (const auto& module : m_modules)
        names.push_back(module->m_name);
    return names;
}

bool OdRxDynamicLinker::unloadModule(const OdString& name) {
    const std::lock_guard lock(m_mutex);
    OdRxModulePtr module = getModule(name);
    if (!module || module->numRefs() > 1)
        return false;
    module->uninitApp();
    const OdString fullName = module->m_name;
    take(module.detach());
    notify([&](OdRxDLinkerReactor& reactor) { reactor.rxAppUnloaded(fullName); });
    return true;
}

bool OdRxDynamicLinker::unloadUnreferenced() {
    const std::lock_guard lock(m_mutex);
    // One that goes may have been the last to hold another.
    for (bool again = true; again;) {
        again = false;
        const std::vector<OdString> names = loadedModuleNames();
        for (auto name = names.rbegin(); name != names.rend(); ++name)
            again |= unloadModule(*name);
    }
    return m_modules.empty();
}

void OdRxDynamicLinker::addReactor(OdRxDLinkerReactor* reactor) {
    const std::lock_guard lock(m_mutex);
    removeReactor(reactor);
    m_reactors.push_back(reactor);
}

void OdRxDynamicLinker::removeReactor(OdRxDLinkerReactor* reactor) {
    const std::lock_guard lock(m_mutex);
    m_reactors.erase(std::remove(m_reactors.begin(), m_reactors.end(), reactor), m_reactors.end());
}

OdRxDynamicLinker* odrxDynamicLinker() {
    // Never destroyed: modules end by unloading, not at some point of the process's exit.
    static auto* const linker = new OdRxDynamicLinker;
    return linker;
}
