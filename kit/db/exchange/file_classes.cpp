#include "kit/db/exchange/file_classes.h"

#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"

namespace {

template <class Record, class Use> void useVariant(Record& record, Use use) {
    if (auto* table = record.template as<SymbolTableData>())
        use(table->type);
    else if (auto* underlay = record.template as<UnderlayData>())
        use(underlay->type);
    else if (auto* definition = record.template as<UnderlayDefinitionData>())
        use(definition->type);
    else if (auto* surface = record.template as<SurfaceData>())
        use(surface->type);
}

} // namespace

uint8_t variantOf(const ObjectData& record) {
    uint8_t variant = 0;
    useVariant(record, [&](auto type) { variant = uint8_t(type); });
    return variant;
}

void setVariant(ObjectData& record, uint8_t variant) {
    useVariant(record, [&](auto& type) { type = std::remove_reference_t<decltype(type)>(variant); });
}
