/*
 * Turns the names read from a file into record ids, with one hash of folded names per table type
 * kept beside the drawing's own tables. resolve looks a name up and falls back to standIn, which
 * goes through findOrMake to create a record or pick a default; findOrMake lists what it creates
 * with add. Table records are made on first need, so a record can be added before its table is
 * known.
 */
#include "kit/dxf/reading/symbol_index.h"

#include "kit/db/records/all.h"

namespace dxf {
namespace {

using Table = OdDbTableType;

// Names are compared without case or outer blanks, so " Walls" and "WALLS" share one key.
QString keyOf(const QString& name) {
    return name.trimmed().toCaseFolded();
}

Table tableOfSymbol(const ObjectData& symbol) {
    return visitRecord(symbol, [](const auto& data) {
        using Data = std::decay_t<decltype(data)>;
        // The lambda is compiled for each record type that visitRecord can pass, so those without
        // a kTable need a value to return as well.
        if constexpr (std::is_base_of_v<SymbolData, Data>)
            return Data::kTable;
        return Table::Block;
    });
}

} // namespace

OdString modernBlockName(const OdString& name) {
    return name.iEquals("$MODEL_SPACE") ? "*Model_Space" : name.iEquals("$PAPER_SPACE") ? "*Paper_Space" : name;
}

bool SymbolIndex::addTable(OdDbObjectId table) {
    OdDbObjectId& place = m_loader.header().tables[size_t(table.data<SymbolTableData>()->type)];
    // A table that table() has made holds the place too, so one that arrives after the first
    // record of its type is turned down.
    if (place.isNull())
        place = table;
    return place == table;
}

SymbolTableData& SymbolIndex::table(Table type) {
    OdDbObjectId& id = m_loader.header().tables[size_t(type)];
    // id refers to the header's slot, so this assignment also enters the new table in the header.
    if (id.isNull())
        m_loader.worker().create<SymbolTableData>(id = m_loader.newId())->type = type;
    return *OdDbLoader::record<SymbolTableData>(id);
}

OdDbObjectId SymbolIndex::add(OdDbObjectId id) {
    SymbolData& symbol = *OdDbLoader::record<SymbolData>(id);
    const Table type = tableOfSymbol(symbol);
    OdDbObjectId& named = m_byName[size_t(type)][keyOf(symbol.name)];
    // Tiles share their name, shape files have none, and anonymous blocks may lack their number.
    const bool mayRepeat = type == Table::Viewport || symbol.name.isEmpty() ||
                           (type == Table::Block && symbol.name.size() == 2 && symbol.name.startsWith('*'));
    // The first record keeps the name. A permitted repeat is only listed in the table; any other
    // is turned away with its owner untouched.
    if (named.isNull())
        named = id;
    else if (!mayRepeat)
        return {};
    // table() fills an empty header slot, so it has to run before the slot is read as the owner.
    table(type).records.push_back(id);
    return symbol.owner = m_loader.header().tables[size_t(type)];
}

void SymbolIndex::rename(OdDbObjectId block, const OdString& name) {
    OdDbLoader::record<BlockRecordData>(block)->name = name;
    // A block already entered under the new name is no longer found by it.
    m_byName[size_t(Table::Block)][keyOf(name)] = block;
}

OdDbObjectId SymbolIndex::find(Table table, const OdString& name) const {
    return m_byName[size_t(table)].value(keyOf(name));
}

template <class Data> OdDbObjectId SymbolIndex::findOrMake(const OdString& name, Data data) {
    if (const OdDbObjectId found = find(Data::kTable, name); !found.isNull())
        return found;
    const OdDbObjectId id = m_loader.newId();
    // add takes its key from the record, so the name must be set first. As find has just missed
    // that key, add can't turn the record away.
    data.name = name;
    *m_loader.worker().create<Data>(id) = std::move(data);
    add(id);
    return id;
}

OdDbObjectId SymbolIndex::block(const OdString& name) {
    return findOrMake<BlockRecordData>(name);
}

OdDbObjectId SymbolIndex::standIn(const NameStub& stub) {
    const OdString& name = stub.name;
    // Notes a name once per table type, and not at all if it is the default's own name.
    const auto report = [&](const char* what, const char* unlessNamed) {
        QSet<QString>& known = m_undefined[size_t(stub.table)];
        if (!name.iEquals(unlessNamed) && !known.contains(keyOf(name))) {
            known.insert(keyOf(name));
            m_loader.notices().add(OdDbNotices::Repaired, what);
        }
    };
    // Layers and applications are made under the name asked for, while line types, text styles and
    // dimension styles share one default record: an unknown line type "DASHX" comes out as
    // Continuous.
    switch (stub.table) {
    case Table::Layer: report("undefined layer", "0"); return findOrMake<LayerData>(name);
    case Table::RegApp: report("undefined application", "ACAD"); return findOrMake<RegAppData>(name);
    case Table::Linetype:
        for (const char* builtIn : {"ByLayer", "ByBlock"})
            if (name.iEquals(builtIn))
                return findOrMake<LinetypeData>(builtIn);
        report("undefined line type", "Continuous");
        return findOrMake<LinetypeData>("Continuous");
    case Table::TextStyle: {
        report("undefined text style", "Standard");
        TextStyleData style;
        style.font = "txt";
        return findOrMake("Standard", style);
    }
    case Table::DimStyle: {
        if (!name.startsWith('*')) // "*UNNAMED" is what R12 calls the variables of the header
            report("undefined dimension style", "Standard");
        DimStyleData style;
        style.vars = m_loader.header().dim;
        // The header's dimension variables may still hold name stubs in place of ids. Resolving
        // them can lead back into this method for another table.
        forEachId(style, [this](OdDbObjectId& id) { id = NameStub::of(id) ? resolve(*NameStub::of(id)) : id; });
        return findOrMake("Standard", style);
    }
    // An arrow name is tried again with an underscore, so "DOT" finds "_DOT".
    case Table::Block: return stub.isArrow ? find(Table::Block, '_' + name) : OdDbObjectId();
    default: return {};
    }
}

OdDbObjectId SymbolIndex::resolve(const NameStub& stub) {
    const OdDbObjectId found = find(stub.table, stub.name);
    return found.isNull() ? standIn(stub) : found;
}

} // namespace dxf
