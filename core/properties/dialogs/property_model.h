#pragma once

#include "core/properties/dialogs/property_item.h"

#include <QAbstractItemModel>
#include <QIcon>

#include <functional>

/// Properties as a tree of names and values. The owner describes its objects in XML whenever they change, and gets each
/// edit back: the model never changes its own values. Items whose paths stay keep their rows, so that views keep their
/// selection. An index holds the number of its item, so one that outlives its row leads nowhere. GUI thread only.
class WfPropertyModel : public QAbstractItemModel {
    Q_OBJECT

public:
    enum Column { Name, Value };

    using Refresh = std::function<bool()>;
    using Apply = std::function<bool(const QString& path, const QString& value)>;
    using Values = std::function<bool(const QString& path, QStringList& values, QStringList& icons)>;

    explicit WfPropertyModel(QObject* parent = nullptr);

    /// Called after a successful edit, to describe the objects again.
    void setRefreshCallback(Refresh refresh) { m_refresh = std::move(refresh); }
    void setApplyCallback(Apply apply) { m_apply = std::move(apply); }
    /// Supplies what combo boxes offer, for properties without a list of their own.
    void setValuesCallback(Values values) { m_values = std::move(values); }

    /// Takes new XML for the properties at and below `rootPath`; the others stay as they are. False, with a message in
    /// the console, when it is unreadable.
    bool applyPropertyValue(const QString& xml, const QString& rootPath, const QString& rootTag = "Properties");

    QModelIndex indexOfPath(const QString& path, int column = Name) const;
    QModelIndex indexOfId(quintptr id, int column) const;
    /// The root for an invalid index, null for one whose item has gone.
    const WfPropertyItem* itemAt(const QModelIndex& index) const;
    /// Null when there is none.
    const WfPropertyItem* itemOfPath(const QString& path) const;
    /// What a combo box offers for a value.
    bool propertyValues(const WfPropertyItem& item, QStringList& values, QStringList& icons) const;
    /// Tells the owner that this item became the current one.
    void setCurrentItem(const QString& path);

    int columnCount(const QModelIndex& = {}) const override { return 2; }
    int rowCount(const QModelIndex& parent = {}) const override;
    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    /// Hands the value to the owner. A cell's present value is taken without asking.
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;

signals:
    /// After a refresh that has added or removed items.
    void sigItemsChanged();

private:
    void refresh(const QString& rootPath, std::vector<DescribedProperty> properties);
    WfPropertyItem* itemForPath(const QString& path, bool isInlineWithParent = false);
    WfPropertyItem* insertItem(WfPropertyItem& parent, int row, std::unique_ptr<WfPropertyItem> item);
    void removeUnwanted(WfPropertyItem& parent, const QSet<QString>& wanted);
    std::unique_ptr<WfPropertyItem> removeItems(WfPropertyItem& parent, int first, int last);
    void updatePicture(WfPropertyItem& category);
    void togglePicture(WfPropertyItem& category);
    QModelIndex indexOf(const WfPropertyItem& item, int column = Name) const;
    QVariant valueData(const WfPropertyItem& item, int role) const;
    bool applyValue(const QString& path, const QString& value);

    WfPropertyItem m_root;
    QHash<QString, WfPropertyItem*> m_itemsByPath;
    QHash<quintptr, WfPropertyItem*> m_itemsById;
    /// During a refresh: the row at which the next new child of an item is placed.
    QHash<const WfPropertyItem*, int> m_nextRows;
    quintptr m_lastId = 0;
    bool m_itemsChanged = false;

    Refresh m_refresh;
    Apply m_apply;
    Values m_values;
};

/// The picture of a resource, which is loaded once.
QIcon propertyIcon(const QString& path);
