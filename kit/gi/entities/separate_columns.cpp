/*
 * Recovers the columns of a text from marked sections in its extended data. sectionOf() cuts out a
 * section and valueOf() reads a number in it; SeparateColumns uses both to record every column
 * that a first column lists, keyed by entity, and answers later lookups from that record.
 */
#include "kit/gi/entities/separate_columns_p.h"

#include "kit/base/span.h"
#include "kit/db/records/symbols.h"
#include "kit/db/xdata.h"

namespace {

constexpr int kWidth = 48, kGutter = 49;

/// The items between two marks of a text's extended data.
OdSpan<const OdResBuf> sectionOf(const MTextData& text, const QString& name) {
    // The section ends at the next string item, whatever it says, or at the end of the data. The
    // span points into the text's own data and must not outlive it.
    const OdResBufChain* items = findXData(text, "ACAD");
    if (!items)
        return {};
    const auto isMark = [](const OdResBuf& item) { return item.restype() == 1000; };
    const auto begin = std::find_if(items->begin(), items->end(), [&](const OdResBuf& item) {
        return isMark(item) && item.getString() == "ACAD_MTEXT_" + name + "_BEGIN";
    });
    if (begin == items->end())
        return {};
    return {&*begin + 1, size_t(std::find_if(begin + 1, items->end(), isMark) - begin - 1)};
}

/// The number that follows a code.
double valueOf(OdSpan<const OdResBuf> items, int code) {
    // A value is a pair of items: 1070 with 48, then 1040 with 2.5, gives 2.5 for code 48.
    for (size_t i = 1; i < items.size(); ++i) {
        if (items[i].restype() == 1040 && items[i - 1].restype() == 1070 && items[i - 1].getInt16() == code)
            return items[i].getDouble();
    }
    return 0;
}

} // namespace

double columnWidthOf(const MTextData& text) {
    return valueOf(sectionOf(text, "COLUMN_INFO"), kWidth);
}

const SeparateColumn* SeparateColumns::find(const MTextData& text, OdDbObjectId id) {
    const auto* block = text.owner.data<BlockRecordData>();
    if (!block || (sectionOf(text, "COLUMNS").empty() && sectionOf(text, "DEFINED_HEIGHT").empty()))
        return nullptr;
    // The insertion succeeds only the first time, so a block is searched once and later changes to
    // it aren't noticed.
    if (m_searchedBlocks.insert(text.owner).second) {
        for (const OdDbObjectId entity : block->entities)
            addColumnsOf(entity);
    }
    const auto found = m_columns.find(id);
    return found == m_columns.end() ? nullptr : &found->second;
}

void SeparateColumns::addColumnsOf(OdDbObjectId first) {
    const auto* text = first.data<MTextData>();
    const OdSpan<const OdResBuf> others = text ? sectionOf(*text, "COLUMNS") : OdSpan<const OdResBuf>();
    if (others.empty())
        return;
    const SeparateColumn column{columnWidthOf(*text), valueOf(sectionOf(*text, "COLUMN_INFO"), kGutter)};
    // The pointer stays good while more columns are added, since an unordered_map doesn't move its
    // elements. If no other column is listed, the first is also the last.
    SeparateColumn* last = &(m_columns[first] = column);
    for (const OdResBuf& item : others) {
        if (item.restype() == 1005)
            last = &(m_columns[item.getObjectId()] = column);
    }
    last->isLast = true;
}
