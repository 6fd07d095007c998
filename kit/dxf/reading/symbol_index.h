#pragma once

#include "kit/db/exchange/loader.h"
#include "kit/dxf/reading/piece.h"

#include <QHash>
#include <QSet>

namespace dxf {

/// The symbol tables of a drawing that is being read. It makes the tables and records that a file uses but lacks.
class SymbolIndex {
public:
    explicit SymbolIndex(OdDbLoader& loader) : m_loader(loader) {}

    /// The first table of each type counts.
    bool addTable(OdDbObjectId table);
    /// Lists a record in its table, and returns that. Null when another has its name.
    OdDbObjectId add(OdDbObjectId record);
    /// The record is found by both names from now on.
    void rename(OdDbObjectId block, const OdString& name);
    OdDbObjectId find(OdDbTableType table, const OdString& name) const;
    /// The block of that name, made when there is none.
    OdDbObjectId block(const OdString& name);
    /// The record that a name stands for. What is undefined is made or replaced; only blocks and coordinate systems
    /// may come out as null.
    OdDbObjectId resolve(const NameStub& stub);

private:
    template <class Data> OdDbObjectId findOrMake(const OdString& name, Data data = {});
    OdDbObjectId standIn(const NameStub& stub);
    SymbolTableData& table(OdDbTableType type);

    OdDbLoader& m_loader;
    std::array<QHash<QString, OdDbObjectId>, kSymbolTableCount> m_byName;
    std::array<QSet<QString>, kSymbolTableCount> m_undefined;
};

/// R12 has its own names for the two spaces.
OdString modernBlockName(const OdString& name);

} // namespace dxf
