#pragma once

// Up to 2013 a text has no field for columns. Extended data describes them, and where there are several, each is a text
// of its own.

#include "kit/db/exchange/record_copies.h"
#include "kit/db/records/texts.h"
#include "kit/db/version.h"

class OdDbDatabase;
class OdDbNotices;

/// The items with which the description begins and ends, and the one before those that name the further columns.
inline constexpr const char *kColumnInfoBegin = "ACAD_MTEXT_COLUMN_INFO_BEGIN",
                            *kColumnInfoEnd = "ACAD_MTEXT_COLUMN_INFO_END",
                            *kFurtherColumnsBegin = "ACAD_MTEXT_COLUMNS_BEGIN";

/// Empty for a text without columns.
OdResBufChain columnInfoOf(const MTextData& text);
void takeColumnInfo(MTextData& text, const OdResBufChain& info);

/// For a writer: makes texts of the columns into which others flow.
void odSeparateTextColumns(const OdDbDatabase& database, OdDb::DwgVersion version, OdDbRecordCopies& copies,
                           OdDbNotices& notices);
