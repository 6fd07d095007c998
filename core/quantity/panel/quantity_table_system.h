#pragma once

#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"

#include <map>

class QMessageBox;
class WfClassificationPanel;
class WfQuantityDock;

/// Owns the quantity documents and their dock, follows the console's drawings, and saves on the auto-save timer and at
/// its own end. It is registered for as long as it lives. Whatever shows a document follows its signals.
class WfQuantityTableSystem : public QObject, public IqQuantityTableSystem {
    Q_OBJECT
    Q_INTERFACES(IqQuantityTableSystem)

public:
    WfQuantityTableSystem();
    ~WfQuantityTableSystem() override;

    WfQuantityModel* model(OdDbDatabase* drawing) const override;
    WfQuantityModel* currentModel() const override;
    WfQuantityMarkManager* marks(const WfQuantityModel* document) const override;
    WfQuantityDetailTable* detailTable(OdDbDatabase* drawing) const override;
    WfQuantityDetailTable* currentDetailTable() const override;
    bool loadModel(OdDbDatabase* drawing, const WfLayoutMap& layoutMap, bool drop) override;
    bool saveModel(OdDbDatabase* drawing) override;
    void saveAll() override;
    void refreshTables(OdDbDatabase* drawing) override;
    void locateItem(OdDbDatabase* drawing, WfQuantityDetailItem* item) override;
    void setPanelVisible(bool visible) override;
    bool isPanelVisible() const override;
    void showPanelOnce() override;
    bool isGrayMode(OdDbDatabase* drawing) const override { return isOptionOn(drawing, "DisplayGrayMode"); }
    bool isMarkVisible(OdDbDatabase* drawing) const override { return isOptionOn(drawing, "MarkVisible"); }

signals:
    /// The drawing has no view yet, and the document is empty.
    void sigModelAdded(OdDbDatabase* drawing, WfQuantityModel* model);
    /// The document still lives.
    void sigModelRemoved(OdDbDatabase* drawing, WfQuantityModel* model);
    void sigTablesRefreshed(OdDbDatabase* drawing);
    /// A link has led to the item, which is selected now.
    void sigItemLocated(OdDbDatabase* drawing, WfQuantityDetailItem* item);

public slots:
    void refresh(const QString& key, const QString& argument);

private:
    bool isOptionOn(OdDbDatabase* drawing, const char* key) const;
    void addModel(OdDbDatabase* drawing);
    void removeModel(OdDbDatabase* drawing);
    void showClassification(WfQuantityModel* document);
    void startSavingAll();
    /// Tells the user what there is to tell, without stopping a measurement.
    void reportSaving(OdDbDatabase* drawing, WfQuantityModel& document, bool isSaved);
    /// Its data are safe, or given up: nobody has to be warned of it any more.
    void forgetFailure(OdDbDatabase* drawing);
    QString failureTexts() const;

    struct Document {
        Document() : marks(*model.detailTable()) {}

        WfQuantityModel model;
        WfQuantityMarkManager marks;
    };

    std::map<OdDbDatabase*, std::unique_ptr<Document>> m_documents;
    std::map<OdDbDatabase*, QString> m_failures; ///< What the user knows of an auto-save that fails still.
    QPointer<QMessageBox> m_failureWarning;      ///< One for all of them.
    std::unique_ptr<WfQuantityDock> m_dock;
    QPointer<WfClassificationPanel> m_classification; ///< In the console's frame over the drawings.
    bool m_panelWasWanted = false;
};
