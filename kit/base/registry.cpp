/*
 * Keeps counted objects by name behind one mutex and holds a reference to each.
 */
#include "kit/base/registry.h"

OdRxObjectPtr OdRxDictionary::putAt(const OdString& name, OdRxObject* object) {
    const std::lock_guard lock(m_mutex);
    // The old reference leaves in the result, so an object that dies with it does so after the
    // lock is released.
    return std::exchange(m_objects[name], object);
}

OdRxObjectPtr OdRxDictionary::getAt(const OdString& name) const {
    const std::lock_guard lock(m_mutex);
    const auto found = m_objects.find(name);
    return found == m_objects.end() ? OdRxObjectPtr() : found->second;
}

OdRxObjectPtr OdRxDictionary::remove(const OdString& name) {
    const std::lock_guard lock(m_mutex);
    // A missing name gives an empty node and so a null result.
    const auto node = m_objects.extract(name);
    return node ? node.mapped() : OdRxObjectPtr();
}

OdRxDictionary* odrxSysRegistry() {
    // Never destroyed: static services may be gone before it at the end of the process.
    static auto* const registry = new OdStaticRxObject<OdRxDictionary>;
    return registry;
}
