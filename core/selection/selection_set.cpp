#include "core/selection/selection_set.h"

#include "kit/base/error.h"

int WfSelectionSet::numEntities() const {
    return OdDbSelectionSet::numEntities() + selectedItems().size();
}

WfQuantityItemList WfSelectionSet::selectedItems() const {
    WfQuantityItemList items;
    for (const int id : m_items) {
        if (WfQuantityDetailItem* item = m_table ? m_table->itemById(id) : nullptr)
            items.append(item);
    }
    return items;
}

void WfSelectionSet::setSelectedItems(const WfQuantityItemList& items) {
    m_items.clear();
    m_itemSet.clear();
    for (const WfQuantityDetailItem* item : items)
        addItem(item);
}

bool WfSelectionSet::containsItem(const WfQuantityDetailItem* item) const {
    return item->table() == m_table && m_itemSet.contains(item->id());
}

void WfSelectionSet::addItem(const WfQuantityDetailItem* item) {
    if (containsItem(item))
        return;
    m_table = item->table();
    m_items.push_back(item->id());
    m_itemSet.insert(item->id());
}

QList<WfQuantityDetailSubItem*> WfSelectionSet::selectedMarks() const {
    QList<WfQuantityDetailSubItem*> marks;
    for (const auto& [itemId, subItemId] : m_marks) {
        const WfQuantityDetailItem* item = m_table ? m_table->itemById(itemId) : nullptr;
        if (WfQuantityDetailSubItem* subItem = item ? item->subItem(subItemId) : nullptr)
            marks.append(subItem);
    }
    return marks;
}

bool WfSelectionSet::containsMark(const WfQuantityDetailSubItem* subItem) const {
    return subItem->item()->table() == m_table && m_markSet.contains({subItem->item()->id(), subItem->id()});
}

void WfSelectionSet::addMark(const WfQuantityDetailSubItem* subItem) {
    if (containsMark(subItem))
        return;
    m_markSet.insert(m_marks.emplace_back(subItem->item()->id(), subItem->id()));
    addItem(subItem->item());
}

WfSelectionSetPtr createSelectionSet(OdDbDatabase* database) {
    if (!database)
        throw OdError(eNoDatabase);
    return odCreate<WfSelectionSet>(database);
}

WfQuantityItemList toggledItems(const WfQuantityItemList& items, const WfQuantityItemList& picked) {
    return withoutItems(items, picked) + withoutItems(picked, items);
}

WfQuantityItemList withoutItems(const WfQuantityItemList& items, const WfQuantityItemList& picked) {
    const QSet<WfQuantityDetailItem*> unwanted(picked.begin(), picked.end());
    WfQuantityItemList rest;
    std::copy_if(items.begin(), items.end(), std::back_inserter(rest),
                 [&](WfQuantityDetailItem* item) { return !unwanted.contains(item); });
    return rest;
}
