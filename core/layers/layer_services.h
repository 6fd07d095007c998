#pragma once

#include "kit/base/rx_object.h"

#include <QHash>
#include <QPointer>

class OdDbDatabase;
class QLayout;
class WfLayerTreeView;

/// Hands out lists of layers; found as `WfLayerServices::cast(&context)`. GUI thread only.
class WfLayerServices : public OdRxObject {
    OD_RX_CLASS(WfLayerServices, OdRxObject, "WfLayerServices");

    /// Puts an empty list into `layout`, whose widget owns it, and answers its id. A null drawing gets no list.
    QString createLayerView(const QString& title, QLayout& layout, OdDbDatabase* drawing);
    /// These two do nothing for an unknown id.
    void refreshLayerView(const QString& id);
    void releaseLayerView(const QString& id);

private:
    QHash<QString, QPointer<WfLayerTreeView>> m_views;
};

/// Called while the kit starts and ends, when there is neither a window nor a console. A second call does nothing.
void registerLayerServices();
void unregisterLayerServices();
