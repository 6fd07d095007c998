/*
 * Builds a drawing's tree of layer filters and decides whether a layer passes one of them. The
 * manager's constructor goes down from the layer table through extension dictionaries, turning
 * records into nodes that the manager owns. The database remembers the current filter by its key
 * alone, which is looked up in the tree at each request. Testing a layer opens it anew, so the
 * answer follows the layer's present properties even though the tree is a copy.
 */
#include "kit/db/layer_filters.h"

#include "kit/base/wildcard.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database_p.h"
#include "kit/db/records/objects.h"
#include "kit/db/xdata.h"

namespace {

using Layer = OdDbLayerTableRecord;
constexpr int kDeepestNesting = 32;

// An empty text, "0" and "false" in whatever case are false; other texts are true.
bool isTrue(const OdString& value) {
    return QVariant(value).toBool();
}

struct Keyword {
    const char* name;
    bool (*holds)(const Layer&, const OdString& value);
};

// NAME alone takes wildcards, while LINETYPE and PLOTSTYLENAME want the exact text. Flags are
// compared with the value, so OFF=="FALSE" finds the layers that are on.
constexpr Keyword kKeywords[] = {
    {"NAME", [](const Layer& l, const OdString& v) { return odWildcardMatch(l.getName(), v); }},
    {"USED", [](const Layer& l, const OdString& v) { return l.isInUse() == isTrue(v); }},
    {"OFF", [](const Layer& l, const OdString& v) { return l.isOff() == isTrue(v); }},
    {"FROZEN", [](const Layer& l, const OdString& v) { return l.isFrozen() == isTrue(v); }},
    {"LOCKED", [](const Layer& l, const OdString& v) { return l.isLocked() == isTrue(v); }},
    {"PLOTTABLE", [](const Layer& l, const OdString& v) { return l.isPlottable() == isTrue(v); }},
    {"COLOR", [](const Layer& l, const OdString& v) { return l.color().color() == v.toUInt(); }},
    {"LINETYPE", [](const Layer& l, const OdString& v) { return symbolName(l.linetypeObjectId()) == v; }},
    {"LINEWEIGHT", [](const Layer& l, const OdString& v) { return l.lineWeight() == v.toInt(); }},
    {"PLOTSTYLENAME", [](const Layer& l, const OdString& v) { return l.plotStyleName() == v; }},
};

/// Split at its quotes, an expression has what leads up to a value at the even places, and the values at the odd ones.
bool satisfies(const Layer& layer, const OdString& expression) {
    // NAME=="A-*" AND OFF=="FALSE" gives five parts: NAME==, A-*, AND OFF== with a space before
    // it, FALSE and an empty rest. The loop takes them in pairs and leaves the rest out. An empty
    // expression is a single part, so the loop doesn't run and the layer passes.
    const QStringList parts = expression.split('"');
    bool termHolds = true;
    for (int index = 0; index + 1 < parts.size(); index += 2) {
        if (parts[index].startsWith(" OR ")) {
            // The term before this OR is complete, and one term that holds is enough.
            if (termHolds)
                return true;
            termHolds = true;
        }
        const QString word = parts[index].section(' ', -1).remove('(').remove("==");
        // An unknown word or an empty value leaves the term as it was.
        for (const Keyword& keyword : kKeywords)
            if (word == keyword.name && !parts[index + 1].isEmpty())
                termHolds = termHolds && keyword.holds(layer, parts[index + 1]);
    }
    return termHolds;
}

void addStoredFilters(OdLyLayerFilter& parent, OdDbObjectId holder, int depth) {
    const auto* dictionary =
        holder.isValid() ? findExtension(*holder.data(), {"ACLYDICTIONARY"}).data<DictionaryData>() : nullptr;
    // A dictionary counts only for the holder that owns it, and the depth limit bounds the
    // recursion.
    if (!dictionary || dictionary->owner.ownerId() != holder || depth > kDeepestNesting)
        return;
    // An object entered under several names becomes one filter.
    std::set<OdDbObjectId> seen;
    for (const DictionaryData::Entry& entry : dictionary->entries) {
        const auto* record = entry.object.data<XrecordData>();
        const OdResBuf* name = record ? findGroup(record->items, 300) : nullptr;
        if (!name || record->owner.data() != dictionary || !seen.insert(entry.object).second)
            continue;
        OdLyLayerFilter filter{name->getString()};
        filter.key = entry.object;
        // An expression may be spread over several items, which are joined in their order. Ids
        // that don't lead to a layer are dropped.
        for (const OdResBuf& item : record->items) {
            if (item.restype() == 1)
                filter.isIdFilter = item.getString() == "AcLyLayerGroup";
            else if (item.restype() == 301)
                filter.expression += item.getString();
            else if (item.getObjectId().data<LayerData>())
                filter.layers.push_back(item.getObjectId());
        }
        // The filter is filled while it is still a local, then moved into its parent with all that
        // is below it.
        addStoredFilters(filter, entry.object, depth + 1);
        parent.nested.push_back(std::move(filter));
    }
}

// Searches depth first and answers with a pointer into the tree, so it lasts no longer than the
// tree. The root has a null key, so a null key finds the root.
const OdLyLayerFilter* findFilter(const OdLyLayerFilter& filter, OdDbObjectId key) {
    if (filter.key == key)
        return &filter;
    for (const OdLyLayerFilter& nested : filter.nested)
        if (const OdLyLayerFilter* found = findFilter(nested, key))
            return found;
    return nullptr;
}

} // namespace

bool OdLyLayerFilter::passes(OdDbObjectId id) const {
    const auto layer = id.open<Layer>();
    return layer && (isIdFilter ? std::count(layers.begin(), layers.end(), id) > 0 : satisfies(*layer, expression));
}

OdLyLayerFilterManager::OdLyLayerFilterManager(OdDbDatabase& database) : m_database(database), m_root{"All"} {
    const OdDbObjectId table = database.tableId(OdDbTableType::Layer);
    m_root.nested.push_back({"All Used Layers", "USED==\"TRUE\""});
    // This filter has no record of its own, so the table's id serves as its key.
    m_root.nested.back().key = table;
    addStoredFilters(m_root, table, 0);
}

const OdLyLayerFilter& OdLyLayerFilterManager::current() const {
    // A key that the tree doesn't have, such as that of a filter erased before this manager was
    // made, falls back to the root.
    const OdLyLayerFilter* found = findFilter(m_root, m_database.privateData().currentLayerFilter);
    return found ? *found : m_root;
}

void OdLyLayerFilterManager::setCurrent(const OdLyLayerFilter& filter) {
    m_database.privateData().currentLayerFilter = filter.key;
}
