#pragma once

#include "core/quantity/model/detail_table.h"
#include "kit/ed/selection_set.h"

#include <QPointer>
#include <QSet>

/// A selection of entities, measured items and their marks. Items and marks are noted by id: what their table removes
/// is gone from here too. clear() leaves them.
class WfSelectionSet : public OdDbSelectionSet {
    OD_RX_CLASS(WfSelectionSet, OdDbSelectionSet, "WfSelectionSet");

    using OdDbSelectionSet::OdDbSelectionSet;

    /// Entities and items.
    int numEntities() const override;

    /// In the order in which they were added.
    WfQuantityItemList selectedItems() const;
    /// Leaves the marks.
    void setSelectedItems(const WfQuantityItemList& items);
    bool containsItem(const WfQuantityDetailItem* item) const;
    void addItem(const WfQuantityDetailItem* item);

    QList<WfQuantityDetailSubItem*> selectedMarks() const;
    bool containsMark(const WfQuantityDetailSubItem* subItem) const;
    /// With its item.
    void addMark(const WfQuantityDetailSubItem* subItem);

private:
    using MarkId = QPair<int, int>;

    QPointer<WfQuantityDetailTable> m_table;
    std::vector<int> m_items;
    QSet<int> m_itemSet;
    std::vector<MarkId> m_marks;
    QSet<MarkId> m_markSet;
};

using WfSelectionSetPtr = OdSmartPtr<WfSelectionSet>;

/// Raises eNoDatabase for null.
WfSelectionSetPtr createSelectionSet(OdDbDatabase* database);

/// `items` with each of `picked` taken out when it is there, and appended when not.
WfQuantityItemList toggledItems(const WfQuantityItemList& items, const WfQuantityItemList& picked);
/// `items` less `picked`.
WfQuantityItemList withoutItems(const WfQuantityItemList& items, const WfQuantityItemList& picked);
