/*
 * Looks things up in dictionaries by key, by object or by a stored name. Drawing variables are
 * text entries of one dictionary under the named objects, with a function to read them and one to
 * write them. The current annotation scale joins two lookups: the variable CANNOSCALE gives a
 * name, which is then searched for in the scale list.
 */
#include "kit/db/accessors/objects.h"

#include "kit/db/xdata.h"

std::vector<DictionaryData::Entry> OdDbDictionary::entriesByName() const {
    std::vector<DictionaryData::Entry> valid;
    std::copy_if(data().entries.begin(), data().entries.end(), std::back_inserter(valid),
                 [](auto& entry) { return entry.object.isValid(); });
    // Case is ignored; names that differ only in case keep their stored order, since the sort is
    // stable.
    std::stable_sort(valid.begin(), valid.end(), [](auto& a, auto& b) { return a.name.iCompare(b.name) < 0; });
    return valid;
}

OdString OdDbVisualStyle::name() const {
    const OdString key = dictionaryKey(objectId());
    return key.isEmpty() ? data().name : key;
}

OdString dictionaryKey(OdDbObjectId object) {
    // An owner that is no dictionary gives null here, and so an empty key.
    if (const auto* dictionary = object.ownerId().data<DictionaryData>())
        for (const DictionaryData::Entry& entry : dictionary->entries)
            if (entry.object == object)
                return entry.name;
    return {};
}

std::optional<OdString> dictionaryVariable(const OdDbDatabase& database, const OdString& name) {
    const auto* variable =
        findInDictionary(database.getNamedObjectsDictionaryId(), {kVariablesKey, name}).data<DictionaryVarData>();
    return variable ? std::optional(variable->value) : std::nullopt;
}

void setDictionaryVariable(OdDbDatabase& database, const OdString& name, const OdString& value) {
    // One undo step covers the dictionary and entry that may be made here and the new value.
    const OdDbUndoBlock step(database);
    const OdDbObjectId variables = ensureDictionary(database.getNamedObjectsDictionaryId(), kVariablesKey);
    OdDbObjectId variable = findInDictionary(variables, {name});
    // An entry that is missing or of another kind is replaced by a new one, so that the edit below
    // finds a DictionaryVarData.
    if (!variable.data<DictionaryVarData>())
        variable = database.addToDictionary(variables, name, DictionaryVarData());
    database.edit<DictionaryVarData>(variable)->value = value;
}

OdDbObjectId findAnnotationScale(const OdDbDatabase& database, const OdString& name) {
    if (const auto* scales = database.namedObject("ACAD_SCALELIST").data<DictionaryData>())
        for (const DictionaryData::Entry& entry : scales->entries)
            if (const auto* scale = entry.object.data<ScaleData>(); scale && scale->name.iEquals(name))
                return entry.object;
    return {};
}

OdDbObjectId currentAnnotationScale(const OdDbDatabase& database) {
    // A drawing without the variable counts as "1:1"; the result is still null when the list has
    // no such scale.
    return findAnnotationScale(database, dictionaryVariable(database, "CANNOSCALE").value_or("1:1"));
}
