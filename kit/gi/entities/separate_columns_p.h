#pragma once

#include "kit/db/records/texts.h"

#include <unordered_map>
#include <unordered_set>

struct SeparateColumn {
    double width = 0, gutter = 0;
    bool isLast = false;
};

/// The width that lines are wrapped at, which files before 2018 keep beside that of the text. 0 where there is none.
double columnWidthOf(const MTextData& text);

/// In files before 2018 each column of a text is an entity that holds that column's part, and is as wide as all of them
/// together. The first one alone knows the others and the true width, so its block is searched for it, once.
class SeparateColumns {
public:
    /// Null for a text that is no such column.
    const SeparateColumn* find(const MTextData& text, OdDbObjectId id);

private:
    void addColumnsOf(OdDbObjectId first);

    std::unordered_set<OdDbObjectId> m_searchedBlocks;
    std::unordered_map<OdDbObjectId, SeparateColumn> m_columns;
};
