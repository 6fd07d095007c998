#pragma once

#include "core/services/iq_application.h"
#include "core/services/layout_map.h"

class OdDbDatabase;
class WfQuantityDetailItem;
class WfQuantityDetailTable;
class WfQuantityMarkManager;
class WfQuantityModel;

/// The service of the quantity documents and their dock, "oda.IqQuantityTableSystem". A drawing has its document from
/// the moment it first becomes the current one until it is closed. GUI thread only.
class IqQuantityTableSystem {
public:
    /// Null for a drawing without console tab, and for null.
    virtual WfQuantityModel* model(OdDbDatabase* drawing) const = 0;
    virtual WfQuantityModel* currentModel() const = 0;
    /// What shows the document's items in the drawing. Null for a document that isn't the service's own.
    virtual WfQuantityMarkManager* marks(const WfQuantityModel* document) const = 0;
    virtual WfQuantityDetailTable* detailTable(OdDbDatabase* drawing) const = 0;
    virtual WfQuantityDetailTable* currentDetailTable() const = 0;

    /// WfQuantityModel::load(), then refreshTables(). False when the user had to be told that data were left out.
    virtual bool loadModel(OdDbDatabase* drawing, const WfLayoutMap& layoutMap, bool drop) = 0;
    /// Saves what has changed. On a failure the user may try again, do without, or cancel, which answers false.
    virtual bool saveModel(OdDbDatabase* drawing) = 0;
    /// Saves all that have changed, and asks nothing: a failure shows in the status bar and the console.
    virtual void saveAll() = 0;
    /// Brings the views and the dock in line with a document that was loaded.
    virtual void refreshTables(OdDbDatabase* drawing) = 0;
    /// Makes it the only selected item, and has it shown.
    virtual void locateItem(OdDbDatabase* drawing, WfQuantityDetailItem* item) = 0;

    virtual void setPanelVisible(bool visible) = 0;
    /// False also while it lies behind another panel.
    virtual bool isPanelVisible() const = 0;
    /// Opens the dock at the first call; later the user's choice holds.
    virtual void showPanelOnce() = 0;
    /// Both are false for a drawing without a document.
    virtual bool isGrayMode(OdDbDatabase* drawing) const = 0;
    virtual bool isMarkVisible(OdDbDatabase* drawing) const = 0;

protected:
    ~IqQuantityTableSystem() = default;
};

Q_DECLARE_INTERFACE(IqQuantityTableSystem, "oda.IqQuantityTableSystem")

/// Null while the panel-system module isn't loaded.
inline IqQuantityTableSystem* getIqQuantityTableSystem() {
    return findService<IqQuantityTableSystem>();
}

/// Null without the service, too.
inline WfQuantityModel* quantityModelOf(OdDbDatabase* drawing) {
    const IqQuantityTableSystem* service = getIqQuantityTableSystem();
    return service ? service->model(drawing) : nullptr;
}

inline WfQuantityMarkManager* marksOf(const WfQuantityModel* document) {
    const IqQuantityTableSystem* service = getIqQuantityTableSystem();
    return service ? service->marks(document) : nullptr;
}
