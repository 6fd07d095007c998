/*
 * Keeps a tree of properties in step with the owner's descriptions and passes edits back. New XML
 * is parsed completely, then items no longer described are removed, and then the rest are created
 * or updated in the order of the list. Two hashes, by path and by id, point into the tree that the
 * root owns, so every insertion and removal has to go through insertItem and removeItems. An edit
 * travels from setData to the apply callback and then to the refresh callback, and a new value
 * shows only when the owner describes it.
 */
#include "core/properties/dialogs/property_model.h"

#include "core/properties/dialogs/property_texts.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/prop_services.h"

#include <QApplication>
#include <QPalette>
#include <QPointer>
#include <QSet>

namespace {

// "A/B" gives "A". Without a slash the search gives -1, which is raised to 0, so "A" gives the
// empty path of the root.
QString parentPath(const QString& path) {
    return path.left(qMax(path.lastIndexOf(u'/'), 0));
}

} // namespace

QIcon propertyIcon(const QString& path) {
    // The icons stay for the life of the program and are shared by all models, without a lock.
    static QHash<QString, QIcon> icons;
    if (path.isEmpty())
        return {};
    const auto known = icons.constFind(path);
    return known != icons.constEnd() ? *known : *icons.insert(path, QIcon(path));
}

WfPropertyModel::WfPropertyModel(QObject* parent) : QAbstractItemModel(parent) {
    // With the root under the empty path, the lookup for a top-level item's parent needs no
    // special case. The root has no entry by id, as its index is the invalid one.
    m_itemsByPath.insert({}, &m_root);
}

bool WfPropertyModel::applyPropertyValue(const QString& xml, const QString& rootPath, const QString& rootTag) {
    std::vector<DescribedProperty> properties;
    // Parsing ends before the tree is touched, so an unreadable text leaves all items as they
    // were, even if some elements were read before the error.
    const QString error = readProperties(xml, rootPath, rootTag, properties);
    if (!error.isEmpty()) {
        if (IqConsole* console = getIqConsole())
            console->putString(error, nullptr);
        return false;
    }
    refresh(rootPath, std::move(properties));
    return true;
}

void WfPropertyModel::refresh(const QString& rootPath, std::vector<DescribedProperty> properties) {
    // Direct parents are wanted too, so that a parent without an element of its own is not removed
    // while a child of it is described.
    QSet<QString> wanted;
    for (const DescribedProperty& property : properties)
        wanted << property.path << parentPath(property.path);

    m_itemsChanged = false;
    // The keys are addresses of items, which may since have been deleted. An item without an entry
    // starts at row 0.
    m_nextRows.clear();
    // When nothing has this path yet, there is nothing to remove. The root itself can't be
    // removed, only emptied.
    if (WfPropertyItem* top = m_itemsByPath.value(rootPath)) {
        if (top != &m_root && !wanted.contains(top->path))
            removeItems(*top->parent, top->row, top->row);
        else
            removeUnwanted(*top, wanted);
    }
    for (auto& [path, content] : properties) {
        // Needed for unchanged items as well, because it moves the row at which the next new
        // sibling goes.
        WfPropertyItem* item = itemForPath(path, content.isInlineWithParent);
        if (item->content == content)
            continue;
        item->content = std::move(content);
        // This can add or remove a row below the item, but leaves the item's own row alone, so the
        // indexes emitted next are right.
        updatePicture(*item);
        emit dataChanged(indexOf(*item, Name), indexOf(*item, Value));
    }
    // Sent once the whole tree is up to date, so that a receiver never sees a half-finished
    // refresh.
    if (m_itemsChanged)
        emit sigItemsChanged();
}

// Creates missing parents on the way, with empty content until an element for them arrives. An
// item that exists keeps its place, even if its inline flag or its position in the description has
// changed.
WfPropertyItem* WfPropertyModel::itemForPath(const QString& path, bool isInlineWithParent) {
    if (path.isEmpty())
        return &m_root;
    // Also for an item that is there: new siblings of its parent come behind that.
    WfPropertyItem* parent = itemForPath(parentPath(path));
    WfPropertyItem* item = m_itemsByPath.value(path);
    if (!item) {
        // An inline item becomes a sibling of its parent, and goes higher still while the item
        // reached is inline too. If "A/B" is in row 0 of "A", a new inline "A/B/C" goes to row 1
        // of "A", but keeps its path.
        for (bool goesUp = isInlineWithParent; goesUp && parent->parent; goesUp = parent->content.isInlineWithParent)
            parent = parent->parent;
        auto added = std::make_unique<WfPropertyItem>();
        added->path = path;
        item = insertItem(*parent, m_nextRows.value(parent), std::move(added));
    }
    m_nextRows[item->parent] = item->row + 1;
    return item;
}

// `row` must lie between 0 and the number of children. Ids start at 1 and only grow, so an old
// index finds no item instead of a wrong one.
WfPropertyItem* WfPropertyModel::insertItem(WfPropertyItem& parent, int row, std::unique_ptr<WfPropertyItem> added) {
    WfPropertyItem* item = added.get();
    item->id = ++m_lastId;
    item->parent = &parent;
    m_itemsByPath.insert(item->path, item);
    m_itemsById.insert(item->id, item);
    beginInsertRows(indexOf(parent), row, row);
    parent.children.insert(parent.children.begin() + row, std::move(added));
    // The rows behind the new one have moved, and indexes are built from the stored numbers. They
    // must be right before endInsertRows(), when views begin to ask again.
    for (size_t next = size_t(row); next < parent.children.size(); ++next)
        parent.children[next]->row = int(next);
    endInsertRows();
    m_itemsChanged = true;
    return item;
}

// Goes from the last row to the first, so a removal doesn't shift rows still to be checked.
// Neighbours go in one step: if rows 1 to 3 of five are unwanted, they are removed together and
// the loop continues at row 0. The picture row is spared because no element describes it;
// updatePicture() decides about it.
void WfPropertyModel::removeUnwanted(WfPropertyItem& parent, const QSet<QString>& wanted) {
    const auto isWanted = [&](int row) {
        const WfPropertyItem& child = *parent.children[size_t(row)];
        return wanted.contains(child.path) || &child == parent.shownPicture();
    };
    for (int last = int(parent.children.size()) - 1; last >= 0; --last) {
        if (isWanted(last)) {
            removeUnwanted(*parent.children[size_t(last)], wanted);
            continue;
        }
        int first = last;
        while (first > 0 && !isWanted(first - 1))
            --first;
        removeItems(parent, first, last);
        last = first;
    }
}

/// Answers the first of them, with all below it.
std::unique_ptr<WfPropertyItem> WfPropertyModel::removeItems(WfPropertyItem& parent, int first, int last) {
    // Both hashes hold plain pointers, so the whole subtree has to leave them before it is
    // deleted. A hidden picture needs no visit, as it left them when it was hidden.
    const std::function<void(const WfPropertyItem&)> forget = [&](const WfPropertyItem& item) {
        m_itemsByPath.remove(item.path);
        m_itemsById.remove(item.id);
        for (const auto& child : item.children)
            forget(*child);
    };
    beginRemoveRows(indexOf(parent), first, last);
    const auto begin = parent.children.begin();
    std::for_each(begin + first, begin + last + 1, [&](const auto& child) { forget(*child); });
    // Taken out before erase(), which deletes all that the range still owns.
    std::unique_ptr<WfPropertyItem> taken = std::move(parent.children[size_t(first)]);
    parent.children.erase(begin + first, begin + last + 1);
    for (size_t next = size_t(first); next < parent.children.size(); ++next)
        parent.children[next]->row = int(next);
    endRemoveRows();
    m_itemsChanged = true;
    return taken;
}

/// The picture of a category in a palette is a row of its own, which the user can hide.
void WfPropertyModel::updatePicture(WfPropertyItem& category) {
    if (category.content.type != PropertyType::category || !category.parent ||
        category.parent->content.type != PropertyType::palette)
        return;
    // A hidden picture is updated where it waits, so a refresh doesn't bring back what the user
    // has hidden. A new one starts out shown.
    WfPropertyItem* picture = category.shownPicture() ? category.shownPicture() : category.hiddenPicture.get();
    if (category.content.image.isEmpty()) {
        if (category.shownPicture())
            removeItems(category, picture->row, picture->row);
        category.hiddenPicture.reset();
        return;
    }
    if (!picture) {
        auto added = std::make_unique<WfPropertyItem>();
        added->path = category.picturePath();
        picture = insertItem(category, int(category.children.size()), std::move(added));
    }
    // The picture stands in the value, not in `image`, and valueData() turns it into an icon from
    // there.
    picture->content.type = PropertyType::image;
    picture->content.value = category.content.image;
}

// One of the two pictures must exist, as insertItem() uses the pointer unchecked; setData() makes
// sure of it. Hiding drops the id and showing assigns a new one, so indexes of the row don't
// survive.
void WfPropertyModel::togglePicture(WfPropertyItem& category) {
    if (const WfPropertyItem* picture = category.shownPicture())
        category.hiddenPicture = removeItems(category, picture->row, picture->row);
    else
        insertItem(category, int(category.children.size()), std::move(category.hiddenPicture));
    emit sigItemsChanged();
}

// Stores the id and not the address, so an index kept too long leads to a failed lookup and not to
// deleted memory.
QModelIndex WfPropertyModel::indexOf(const WfPropertyItem& item, int column) const {
    return &item == &m_root ? QModelIndex() : createIndex(item.row, column, item.id);
}

QModelIndex WfPropertyModel::indexOfPath(const QString& path, int column) const {
    const WfPropertyItem* item = m_itemsByPath.value(path);
    return item ? indexOf(*item, column) : QModelIndex();
}

QModelIndex WfPropertyModel::indexOfId(quintptr id, int column) const {
    const WfPropertyItem* item = m_itemsById.value(id);
    return item ? indexOf(*item, column) : QModelIndex();
}

const WfPropertyItem* WfPropertyModel::itemAt(const QModelIndex& index) const {
    return index.isValid() ? m_itemsById.value(index.internalId()) : &m_root;
}

const WfPropertyItem* WfPropertyModel::itemOfPath(const QString& path) const {
    return m_itemsByPath.value(path);
}

int WfPropertyModel::rowCount(const QModelIndex& parent) const {
    const WfPropertyItem* item = itemAt(parent);
    return item ? int(item->children.size()) : 0;
}

QModelIndex WfPropertyModel::index(int row, int column, const QModelIndex& parent) const {
    const WfPropertyItem* item = itemAt(parent);
    const bool exists = item && row >= 0 && size_t(row) < item->children.size() && column >= Name && column <= Value;
    return exists ? indexOf(*item->children[size_t(row)], column) : QModelIndex();
}

QModelIndex WfPropertyModel::parent(const QModelIndex& index) const {
    const WfPropertyItem* item = itemAt(index);
    // For a top-level item this reaches the root, for which indexOf() gives the invalid index that
    // Qt expects.
    return item && item->parent ? indexOf(*item->parent) : QModelIndex();
}

QVariant WfPropertyModel::headerData(int section, Qt::Orientation, int role) const {
    return role == Qt::DisplayRole ? QVariant(QStringList{tr("名称"), tr("值")}.value(section)) : QVariant();
}

QVariant WfPropertyModel::data(const QModelIndex& index, int role) const {
    const WfPropertyItem* item = index.isValid() ? itemAt(index) : nullptr;
    if (!item)
        return {};
    if (role == Qt::ToolTipRole || role == Qt::WhatsThisRole)
        return item->content.comment;
    // For a category with a picture this role tells in both columns whether the picture is shown;
    // setData() with the same role switches it.
    if (role == Qt::UserRole && (item->shownPicture() || item->hiddenPicture))
        return item->shownPicture() ? Qt::Checked : Qt::Unchecked;
    // Asked before the columns part, so a top-level row is grey across its whole width, whatever
    // the type of its value.
    if (role == Qt::BackgroundRole && item->parent == &m_root)
        return QColor(Qt::gray);
    if (index.column() == Value)
        return valueData(*item, role);
    if (role == Qt::DecorationRole)
        return item->isWithin(PropertyType::tree) ? propertyIcon(item->picture()) : QVariant();
    return role == Qt::DisplayRole ? item->content.name : QVariant();
}

QVariant WfPropertyModel::valueData(const WfPropertyItem& item, int role) const {
    const PropertyContent& content = item.content;
    const bool isMixed = item.isMixed();
    switch (role) {
    case Qt::DisplayRole:
        // Types without a text here show their state by a check box, an icon or a background. A
        // pictured boolean gets its text only when mixed, since it has no icon then.
        switch (content.type) {
        case PropertyType::boolean:
        case PropertyType::button:
        case PropertyType::radio:
        case PropertyType::entityColor:
        case PropertyType::colorRef: return {};
        case PropertyType::boolPictured: return isMixed ? content.value : QVariant();
        default: return content.value;
        }
    case Qt::DecorationRole:
        if (isMixed || !item.isLeaf())
            return {};
        if (content.type == PropertyType::entityColor)
            return colorTextIcon(content.value);
        return propertyIcon(content.type == PropertyType::image ? content.value : item.picture());
    case Qt::BackgroundRole:
        if (content.type == PropertyType::colorRef)
            return colorOfColorRef(content.value);
        return content.isEnabled ? QColor(Qt::white)
                                 : QApplication::palette().color(QPalette::Disabled, QPalette::Base);
    case Qt::CheckStateRole:
        if (content.type != PropertyType::boolean && content.type != PropertyType::radio)
            return {};
        if (isMixed)
            return Qt::PartiallyChecked;
        return QVariant(content.value).toBool() ? Qt::Checked : Qt::Unchecked;
    case Qt::UserRole:
        if (content.type == PropertyType::boolPictured)
            return QVariant(content.value).toBool();
        // The display text of such a colour is empty, so its text is handed out here.
        return content.type == PropertyType::entityColor ? content.value : QVariant();
    default: return {};
    }
}

Qt::ItemFlags WfPropertyModel::flags(const QModelIndex& index) const {
    const WfPropertyItem* item = index.isValid() ? itemAt(index) : nullptr;
    if (!item)
        return Qt::ItemIsEnabled;
    const Qt::ItemFlags flags = QAbstractItemModel::flags(index);
    // Comes before the test for leaves, as a category with a shown picture has a child and would
    // get no extra flag.
    if (item->shownPicture() || item->hiddenPicture)
        return flags | Qt::ItemIsUserCheckable;
    if (!item->isLeaf() || index.column() != Value || item->isLocked() || item->content.type == PropertyType::image)
        return flags;
    // A boolean is switched by its check box and so opens no editor. Radio values do count as
    // editable.
    return flags | (item->content.type == PropertyType::boolean ? Qt::ItemIsUserCheckable : Qt::ItemIsEditable);
}

bool WfPropertyModel::setData(const QModelIndex& index, const QVariant& value, int role) {
    WfPropertyItem* item = index.isValid() ? m_itemsById.value(index.internalId()) : nullptr;
    if (!item)
        return false;
    // The given value is ignored: each call switches between shown and hidden.
    if (role == Qt::UserRole && (item->shownPicture() || item->hiddenPicture)) {
        togglePicture(*item);
        return true;
    }
    // Check states arrive as numbers, where 0 is unchecked and the others count as true.
    const QString text = role == Qt::CheckStateRole ? propertyText(value.toBool()) : value.toString();
    const QString& present = index.column() == Value ? item->content.value : item->content.name;
    return text == present || applyValue(item->path, text);
}

void WfPropertyModel::setCurrentItem(const QString& path) {
    // Choosing an item uses the same way as an edit, with a special text as value, so the refresh
    // callback runs after it too.
    if (!path.isEmpty())
        applyValue(path, OdPropSource::kSetCurrent);
}

bool WfPropertyModel::applyValue(const QString& path, const QString& value) {
    // The owner may end the dialog, and this model with it.
    const QPointer<WfPropertyModel> self(this);
    // A copy, because deleting the model during the call would destroy the function that is
    // running.
    const Apply apply = m_apply;
    bool isTaken = false;
    // `self` has to be tested before m_refresh, which is gone with the model. A deleted model or a
    // missing refresh callback counts as success, a missing apply callback as failure.
    guarded([&] { isTaken = apply && apply(path, value) && (!self || !m_refresh || m_refresh()); });
    return isTaken;
}

bool WfPropertyModel::propertyValues(const WfPropertyItem& item, QStringList& values, QStringList& icons) const {
    const QString list = item.content.extraAttributes.value("values");
    if (list.isEmpty())
        return m_values && m_values(item.path, values, icons);
    // The first character is the separator: ";a;b" gives "a" and "b". No icons are filled in on
    // this way.
    values = list.mid(1).split(list.front());
    // The text for mixed values is not in the list, so it is added in front to let a combo box
    // show the present state.
    if (item.isMixed())
        values.prepend(item.content.value);
    return true;
}
