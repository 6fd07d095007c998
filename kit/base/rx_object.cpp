/*
 * Keeps the process-wide tables behind the run-time class descriptors: one finds a class by name,
 * the other an extension by class and protocol. One mutex guards both. Registration also sets the
 * constructor that create() calls, whereas extensions work for classes that were never registered.
 */
#include "kit/base/rx_object.h"

#include <map>
#include <mutex>

namespace {

struct ClassTables {
    std::mutex mutex;
    std::map<OdString, OdRxClass*> byName;
    /// By class and protocol.
    std::map<std::pair<const OdRxClass*, const OdRxClass*>, OdRxObjectPtr> extensions;
};

ClassTables& tables() {
    // Never destroyed: static extensions may be gone before it at the end of the process.
    static auto* const instance = new ClassTables;
    return *instance;
}

} // namespace

void odThrowNotThatKindOfClass() {
    throw OdError_NotThatKindOfClass();
}

OdRxObjectPtr OdRxClass::create() const {
    if (!m_constructor)
        throw OdError(eNotApplicable);
    return m_constructor();
}

void OdRxClass::registerClass(Constructor constructor) {
    const std::lock_guard lock(tables().mutex);
    // A taken name raises before the constructor is set, so the descriptor stays as it was.
    if (!tables().byName.emplace(name(), this).second)
        throw OdError(eExtendedError);
    m_constructor = constructor;
}

void OdRxClass::unregisterClass() {
    const std::lock_guard lock(tables().mutex);
    const auto found = tables().byName.find(name());
    // Another class may hold the same name; its entry must stay.
    if (found == tables().byName.end() || found->second != this)
        throw OdError(eNotInitializedYet);
    tables().byName.erase(found);
    m_constructor = nullptr;
}

OdRxClass* OdRxClass::find(const OdString& name) {
    const std::lock_guard lock(tables().mutex);
    const auto found = tables().byName.find(name);
    return found == tables().byName.end() ? nullptr : found->second;
}

OdRxObjectPtr OdRxClass::addX(const OdRxClass* protocol, OdRxObject* extension) {
    const std::lock_guard lock(tables().mutex);
    // Set before the entry exists and not cleared by delX(): odCastOrExtension() skips the search
    // while it is false.
    protocol->m_isProtocol = true;
    return std::exchange(tables().extensions[{this, protocol}], extension);
}

OdRxObjectPtr OdRxClass::delX(const OdRxClass* protocol) {
    return addX(protocol, nullptr);
}

OdRxObjectPtr OdRxClass::queryX(const OdRxClass* protocol) const {
    const std::lock_guard lock(tables().mutex);
    for (const OdRxClass* owner = this; owner; owner = owner->m_parent) {
        const auto found = tables().extensions.find({owner, protocol});
        // delX() leaves a null entry behind; skipping it lets an ancestor's extension show
        // through.
        if (found != tables().extensions.end() && found->second)
            return found->second;
    }
    return nullptr;
}
