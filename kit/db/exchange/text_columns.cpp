#include "kit/db/exchange/text_columns.h"

#include "kit/db/database.h"
#include "kit/db/graphics_services.h"
#include "kit/db/notices.h"
#include "kit/db/records/symbols.h"
#include "kit/db/xdata.h"
#include "kit/text/paragraph_layout.h"

using namespace OdDb;

namespace {

const char* const kFurtherColumnsEnd = "ACAD_MTEXT_COLUMNS_END";

/// In front of their values.
enum Code {
    kCount = 47,
    kWidth = 48,
    kGutter = 49,
    kHeights = 50,
    kType = 75,
    kColumns = 76,
    kReversed = 78,
    kAutoHeight = 79
};

void add(OdResBufChain& items, Code code, int64_t value) {
    items.insert(items.end(), {{1070, int64_t(code)}, {1070, value}});
}

void add(OdResBufChain& items, Code code, double value) {
    items.insert(items.end(), {{1070, int64_t(code)}, {1040, value}});
}

bool flows(const ObjectData& record) {
    const auto* text = record.as<MTextData>();
    return text && text->columns->type != 0 && text->columns->count != 1 && text->columns->width > 0;
}

bool isLeftAligned(const MTextData& text) {
    return text.attachment % 3 == 1 && !text.columns->flowReversed;
}

/// Of all together.
double widthOf(const MTextData::Columns& columns) {
    return columns.count * columns.width + (columns.count - 1) * columns.gutter;
}

/// Blanks may be underlined: whatever isn't a letter counts.
bool isBlank(const ObjectData& column, const OdDbDatabase& database) {
    const auto& text = *column.as<MTextData>();
    if (!odPlainText(text.text).isEmpty())
        return false;
    const std::vector<RecordPtr> pieces = odDbGraphicsServices().explode(text, &database);
    return std::all_of(pieces.begin(), pieces.end(), [](const RecordPtr& piece) { return piece->is<TextData>(); });
}

} // namespace

OdResBufChain columnInfoOf(const MTextData& text) {
    const MTextData::Columns& columns = *text.columns;
    if (columns.type == 0)
        return {};
    OdResBufChain items{{1000, kColumnInfoBegin}};
    add(items, kType, int64_t(columns.type));
    add(items, kAutoHeight, int64_t(columns.autoHeight));
    add(items, kColumns, int64_t(columns.count));
    add(items, kReversed, int64_t(columns.flowReversed));
    add(items, kWidth, columns.width);
    add(items, kGutter, columns.gutter);
    if (!columns.heights.empty()) {
        add(items, kHeights, int64_t(columns.heights.size()));
        for (const double height : columns.heights)
            items.emplace_back(1040, height);
    }
    items.emplace_back(1000, kColumnInfoEnd);
    return items;
}

void takeColumnInfo(MTextData& text, const OdResBufChain& info) {
    if (info.empty())
        return;
    MTextData::Columns& columns = text.columns.ensure();
    for (size_t i = 1; i + 1 < info.size(); i += 2) {
        const OdResBuf& value = info[i + 1];
        switch (info[i].getInt32()) {
        case kType: columns.type = value.getInt16(); break;
        case kAutoHeight: columns.autoHeight = value.getInt16(); break;
        case kColumns: columns.count = value.getInt16(); break;
        case kReversed: columns.flowReversed = value.getInt16(); break;
        case kWidth: columns.width = value.getDouble(); break;
        case kGutter: columns.gutter = value.getDouble(); break;
        case kHeights:
            for (i += 2; i < info.size() && info[i].restype() == 1040; ++i)
                columns.heights.push_back(info[i].getDouble());
            break;
        }
    }
    if (columns.count > 1 && text.width == columns.width)
        text.width = widthOf(columns);
}

void odSeparateTextColumns(const OdDbDatabase& database, DwgVersion version, OdDbRecordCopies& copies,
                           OdDbNotices& notices) {
    const auto columnsOf = odDbGraphicsServices().columns;
    if (version < vR13 || version >= vR2018 || !columnsOf)
        return;
    std::map<OdDbObjectId, std::map<OdDbObjectId, OdDbObjectIdArray>> furtherTexts; // by block and first text
    for (const OdDbObjectId id : database.findObjects(flows)) {
        const auto& whole = *id.data<MTextData>();
        std::vector<RecordPtr> columns = columnsOf(whole, &database);
        if (!whole.owner.data<BlockRecordData>())
            continue;
        while (columns.size() > 1 && isBlank(*columns.back(), database))
            columns.pop_back();
        if (columns.size() < 2) {
            // A program that knows no columns would centre its lines between all of them. Reading widens it again.
            if (isLeftAligned(whole) && std::abs(whole.width - widthOf(*whole.columns)) < 1e-9 * whole.width)
                copies.copyOf<MTextData>(id).width = whole.columns->width;
            continue;
        }
        auto& first = copies.copyOf<MTextData>(id);
        const auto& shown = *columns[0]->as<MTextData>();
        first.text = shown.text;
        first.width = shown.width;
        first.location = shown.location;
        first.attachment = shown.attachment;
        first.columns.reset();

        notices.add(OdDbNotices::Converted, "columns of a multiline text to texts of their own");
        OdResBufChain items = columnInfoOf(whole);
        items.emplace_back(1000, kFurtherColumnsBegin);
        add(items, kCount, int64_t(columns.size()));
        OdDbObjectIdArray& further = furtherTexts[whole.owner][id];
        for (size_t i = 1; i < columns.size(); ++i)
            items.emplace_back(1005, further.emplace_back(copies.add(std::move(columns[i]), whole.owner)));
        items.emplace_back(1000, kFurtherColumnsEnd);
        if (const OdResBufChain* present = findXData(first, "ACAD"))
            items.insert(items.begin(), present->begin(), present->end());
        setXData(first, database.findSymbol(OdDbTableType::RegApp, "ACAD"), std::move(items));
    }
    for (const auto& [block, texts] : furtherTexts) {
        OdDbObjectIdArray entities;
        for (const OdDbObjectId id : copies.recordOf(block).as<BlockRecordData>()->entities) {
            entities.push_back(id);
            if (const auto found = texts.find(id); found != texts.end())
                entities.insert(entities.end(), found->second.begin(), found->second.end());
        }
        copies.copyOf<BlockRecordData>(block).entities = std::move(entities);
    }
}
