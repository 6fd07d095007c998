#pragma once

#include "kit/base/rx_object.h"

#include <functional>
#include <map>
#include <mutex>
#include <vector>

/// A part of the program that is started and ended by name. The linker owns it; the count only tells whether
/// somebody else still holds it. This base class is a module that does nothing.
class OdRxModule : public OdRxObject {
    OD_RX_CLASS(OdRxModule, OdRxObject, "OdRxModule");

    virtual void initApp() {}
    virtual void uninitApp() {}

    OdString moduleName() const { return m_name; }
    /// The entry point of a module that came from a file; null for one that is linked in.
    void* sysData() const { return m_entryPoint; }

    void addRef() override { ++m_references; }
    void release() override { --m_references; }
    long numRefs() const override { return m_references; }

private:
    friend class OdRxDynamicLinker;
    OdString m_name;
    void* m_entryPoint = nullptr;
    std::atomic<int> m_references{0};
};

using OdRxModulePtr = OdSmartPtr<OdRxModule>;
using OdRxModuleFactory = std::function<std::unique_ptr<OdRxModule>()>;

class OdRxDLinkerReactor {
public:
    virtual ~OdRxDLinkerReactor() = default;
    virtual void rxAppLoaded(OdRxModule*) {}
    virtual void rxAppUnloaded(const OdString& /*name*/) {}
};

/// Knows the modules that are linked in, and keeps the loaded ones. Names are case-sensitive; "name" also finds
/// "name.tx".
class OdRxDynamicLinker {
public:
    void addStaticModule(const OdString& name, OdRxModuleFactory factory);
    template <class Module> void addStaticModule(const OdString& name) {
        addStaticModule(name, [] { return std::make_unique<Module>(); });
    }
    void removeStaticModule(const OdString& name);

    /// The loaded module, else a linked-in one, else what the system services offer. Never reads a file. When there
    /// is none: null if `silent`, else OdError_FileNotFound.
    OdRxModulePtr loadModule(const OdString& name, bool silent = true);
    /// Like loadModule(), but also loads a library file that exports
    /// `extern "C" OdRxModule* odrxCreateModuleObject()`. Only for files that the user asked for.
    OdRxModulePtr loadApp(const OdString& name, bool silent = true);
    OdRxModulePtr getModule(const OdString& name) const;
    /// In the order of loading.
    std::vector<OdString> loadedModuleNames() const;

    /// False when the module is not loaded or still held.
    bool unloadModule(const OdString& name);
    /// Unloads, last first, every module that nobody holds. True when none is left.
    bool unloadUnreferenced();

    void addReactor(OdRxDLinkerReactor* reactor);
    void removeReactor(OdRxDLinkerReactor* reactor);

private:
    OdRxModulePtr start(std::unique_ptr<OdRxModule> module, const OdString& name);
    OdRxModulePtr loadFile(const OdString& fileName);
    std::unique_ptr<OdRxModule> take(const OdRxModule* module);
    template <class Call> void notify(Call call);

    mutable std::recursive_mutex m_mutex;
    std::map<OdString, OdRxModuleFactory> m_factories;
    std::vector<std::unique_ptr<OdRxModule>> m_modules;
    std::vector<OdRxDLinkerReactor*> m_reactors;
};

OdRxDynamicLinker* odrxDynamicLinker();
