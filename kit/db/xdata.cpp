/*
 * Reads and changes the extended data and extension dictionaries of records. The lookups report a
 * missing link as null and change nothing; the ensure functions create what is missing, and throw
 * when they have no valid object to start from. Extension paths begin at the dictionary id in the
 * record's extra part and are followed one key at a time.
 */
#include "kit/db/xdata.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/objects.h"

const OdResBufChain* findXData(const ObjectData& record, const OdString& application) {
    // Items are stored under the id of an application record, so the name is compared through that
    // record; an id that doesn't lead to a RegAppData is passed over.
    for (const XData& xdata : record.extra->xdata)
        if (const auto* registered = xdata.application.data<RegAppData>();
            registered && registered->name.iEquals(application))
            return &xdata.items;
    return nullptr;
}

void setXData(ObjectData& record, OdDbObjectId application, OdResBufChain items) {
    std::vector<XData>& all = record.extra.ensure().xdata;
    const auto found =
        std::find_if(all.begin(), all.end(), [&](auto& xdata) { return xdata.application == application; });
    // Empty items for an unknown application match none of the three branches, so nothing is
    // added.
    if (found != all.end() && items.empty())
        all.erase(found);
    else if (found != all.end())
        found->items = std::move(items);
    else if (!items.empty())
        all.push_back({application, std::move(items)});
}

OdDbObjectId registerApplication(OdDbDatabase& database, const OdString& name) {
    if (const OdDbObjectId known = database.findSymbol(OdDbTableType::RegApp, name); !known.isNull())
        return known;
    RegAppData application;
    application.name = name;
    return database.addSymbol(std::move(application));
}

OdDbObjectId DictionaryData::find(const OdString& name) const {
    // An entry whose object isn't valid counts as missing, and the search goes on behind it.
    for (const Entry& entry : entries)
        if (entry.name.iEquals(name) && entry.object.isValid())
            return entry.object;
    return {};
}

OdDbObjectId findInDictionary(OdDbObjectId dictionary, std::initializer_list<OdString> path) {
    for (const OdString& key : path) {
        // Once a key fails the id is null, and the remaining keys keep it null. An empty path
        // returns the starting id unchecked.
        const auto* data = dictionary.data<DictionaryData>();
        dictionary = data ? data->find(key) : OdDbObjectId();
    }
    return dictionary;
}

OdDbObjectId findExtension(const ObjectData& record, std::initializer_list<OdString> path) {
    return findInDictionary(record.extra->extensionDictionary, path);
}

OdDbObjectId ensureDictionary(OdDbObjectId parent, const OdString& name) {
    const OdDbObjectId found = findInDictionary(parent, {name});
    if (found.data<DictionaryData>())
        return found;
    if (!parent.isValid())
        throw OdError(eNullObjectId);
    return parent.database()->addToDictionary(parent, name, DictionaryData());
}

OdDbObjectId spatialFilterOf(const ObjectData& record) {
    const bool mayHaveOne = record.is<BlockReferenceData>() && record.extra->extensionDictionary.isValid();
    const OdDbObjectId filter = mayHaveOne ? findExtension(record, {"ACAD_FILTER", "SPATIAL"}) : OdDbObjectId();
    // The path may end at an object of another kind, so the type is tested before the id is
    // returned.
    return filter.data<SpatialFilterData>() ? filter : OdDbObjectId();
}

OdDbObjectId ensureExtension(OdDbObjectId object, std::initializer_list<OdString> path) {
    if (!object.isValid() || object.handle() == 0)
        throw OdError(eNoDatabase);
    OdDbDatabase& database = *object.database();
    const OdDbUndoBlock step(database);
    OdDbObjectId dictionary = object.data()->extra->extensionDictionary;
    if (!dictionary.data<DictionaryData>()) {
        DictionaryData data;
        data.hardOwner = true;
        dictionary = database.addObject(std::move(data), object);
        // findExtension reaches the new dictionary only through this id in the record.
        database.edit<ObjectData>(object)->extra.ensure().extensionDictionary = dictionary;
    }
    // With no path the extension dictionary itself is returned.
    for (const OdString& key : path)
        dictionary = ensureDictionary(dictionary, key);
    return dictionary;
}
