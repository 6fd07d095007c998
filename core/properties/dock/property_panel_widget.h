#pragma once

#include "core/properties/dock/property_rows.h"
#include "core/properties/dock/property_source.h"
#include "core/quantity/model/item_types.h"

#include <QPointer>
#include <QScrollArea>
#include <QSet>
#include <QTimer>

class WfPropertyField;

/// Shows and edits the selected items of a detail table or, while a measuring tool runs, what its next item will get.
/// It follows the table's signals, and outlives both the table and any of its items.
class WfPropertyPanelWidget : public QScrollArea {
    Q_OBJECT

public:
    /// Without a table it stays empty.
    explicit WfPropertyPanelWidget(WfQuantityDetailTable* table, QWidget* parent = nullptr);
    ~WfPropertyPanelWidget() override;

    /// From top to bottom.
    const QList<WfPropertyField*>& fields() const { return m_fields; }

    QSize sizeHint() const override { return {200, 800}; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void follow(WfQuantityDetailTable& table);
    void onOptionChanged(const QString& key, const QVariant& value);
    /// Without any, what the running tool's next one will get.
    void display(const QList<WfQuantityDetailItem*>& items);
    WfPropertySources currentSources() const;

    void queueRefresh();
    void queueRebuild();
    void rebuild();
    void followZoom();
    void clearRows();
    void setRows(const WfPropertyRows& rows);
    void reloadValues();
    void reloadField(WfPropertyField& field);
    void storeField(WfPropertyField& field);
    void explainRefusal();

    QPointer<WfQuantityDetailTable> m_table;
    /// In the table's order. Only those that are in m_livingItems too may be touched.
    QList<WfQuantityDetailItem*> m_items;
    QSet<const WfQuantityDetailItem*> m_livingItems;
    int m_toolCode = WfItemType::none; ///< Of the tool whose defaults are shown.
    double m_heightOfNewMarks = 0;

    QList<WfPropertyField*> m_fields;
    /// Makes one refresh of a burst of changes.
    QTimer m_refreshTimer;
    bool m_rebuildWanted = false;
    /// Values are on their way between editors and sources; what the editors signal meanwhile isn't the user's doing.
    bool m_busy = false;
};
