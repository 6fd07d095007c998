/*
 * Creates layer lists under generated ids and registers the service that does so with the command
 * context. A list belongs to the widget of its layout; the service keeps a weak pointer, so
 * releasing an id forgets the list without deleting it.
 */
#include "core/layers/layer_services.h"

#include "core/layers/layer_tree_model.h"
#include "core/layers/layer_tree_view.h"
#include "core/services/extension_registration.h"
#include "kit/ed/command_context.h"

#include <QLayout>
#include <QUuid>

namespace {

std::optional<ExtensionRegistration> registration;

} // namespace

QString WfLayerServices::createLayerView(const QString& title, QLayout& layout, OdDbDatabase* drawing) {
    const QString id = QUuid::createUuid().toString();
    if (drawing) {
        auto* view = new WfLayerTreeView(new WfLayerTreeModel(drawing));
        view->setAccessibleName(title);
        layout.addWidget(view);
        m_views.insert(id, view);
    }
    return id;
}

void WfLayerServices::refreshLayerView(const QString& id) {
    // Null for an unknown id, and also once the widget has been destroyed.
    if (WfLayerTreeView* view = m_views.value(id))
        view->refreshRows();
}

void WfLayerServices::releaseLayerView(const QString& id) {
    m_views.remove(id);
}

void registerLayerServices() {
    if (!registration)
        registration.emplace(WfLayerServices::desc(), odCreate<WfLayerServices>(), OdEdCommandContext::desc());
}

void unregisterLayerServices() {
    registration.reset();
}
