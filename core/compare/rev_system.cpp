/*
 * Announces the service to the application while the object lives, and finds comparisons by a
 * view's database.
 */
#include "core/compare/rev_system.h"

#include "core/services/iq_view.h"

OdqRevSystem::OdqRevSystem() {
    getIqApplication()->registerSharedObject(qobject_interface_iid<IqRevSystem*>(), this);
}

OdqRevSystem::~OdqRevSystem() {
    getIqApplication()->unregisterSharedObject(qobject_interface_iid<IqRevSystem*>(), this);
}

// Without a view it looks for a null database.
IqRevDiff* OdqRevSystem::find(const IqView* view) const {
    const auto found = m_comparisons.find(view ? view->getDatabase() : nullptr);
    return found == m_comparisons.end() ? nullptr : found->second;
}
