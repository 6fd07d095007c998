#pragma once

#include "kit/db/records/symbols.h"
#include "kit/db/version.h"

#include <QSet>

class OdDbNotices;

/// For a writer: the names that the symbols of one table have in files of a version. Up to R14 these are capitals,
/// digits and few signs, at most 31, and must stay unique in whatever case.
class OdDbOlderNames {
public:
    /// Tells `notices` of names that lose more than their case.
    OdDbOlderNames(OdDbTableType table, OdDb::DwgVersion version, OdDbNotices& notices)
        : m_table(table), m_version(version), m_notices(notices) {}

    OdString nameOf(const SymbolData& symbol);

private:
    const OdDbTableType m_table;
    const OdDb::DwgVersion m_version;
    OdDbNotices& m_notices;
    QSet<QString> m_taken; ///< With their case folded.
};
