/*
 * Hands the public drawing calls to a painter behind a pointer, and works out in which order a
 * block's entities are drawn. That is storage order without invalid ids, sorted anew by handle
 * when the block has a draw-order table with entries.
 */
#include "kit/db/xdata.h"
#include "kit/gi/painter_p.h"

class OdGiVectorizer::Private : public Painter {
    using Painter::Painter;
};

OdGiVectorizer::OdGiVectorizer(OdGiPrimitiveSink& sink, const OdGiVectorizerOptions& options)
    : m_private(std::make_unique<Private>(sink, options)) {}

// Has to stand below the definition of Private, since the unique_ptr needs the complete type to
// delete it.
OdGiVectorizer::~OdGiVectorizer() = default;

void OdGiVectorizer::draw(OdDbObjectId entity) {
    m_private->drawEntity(entity);
}

void OdGiVectorizer::drawBlock(OdDbObjectId block) {
    m_private->drawBlock(block);
}

bool OdGiVectorizer::draw(const OdGiDrawable& drawable) {
    return m_private->drawDrawable(drawable);
}

std::vector<OdDbObjectId> odgiDrawOrder(OdDbObjectId block) {
    std::vector<OdDbObjectId> order;
    const auto* record = block.data<BlockRecordData>();
    if (!record)
        return order;
    order.reserve(record->entities.size());
    std::copy_if(record->entities.begin(), record->entities.end(), std::back_inserter(order),
                 [](OdDbObjectId id) { return id.isValid(); });

    const auto* table = findExtension(*record, {"ACAD_SORTENTS"}).data<SortentsTableData>();
    if (!table || table->entries.empty())
        return order;
    std::unordered_map<OdDbObjectId, OdDbHandle> listed;
    for (const SortentsTableData::Entry& entry : table->entries)
        listed[entry.entity] = entry.sortHandle;
    std::vector<std::pair<OdDbHandle, OdDbObjectId>> keyed;
    // An entity without an entry sorts by its own handle. With entities 10, 20 and 30 and sort
    // handle 15 for 30, the keys are 9, 19 and 14, which gives 10, 30, 20.
    for (const OdDbObjectId id : order) {
        const auto found = listed.find(id);
        // Sort handle 0 puts an entity on top of all others.
        keyed.emplace_back((found == listed.end() ? id.handle() : found->second) - 1, id);
    }
    std::sort(keyed.begin(), keyed.end());
    std::transform(keyed.begin(), keyed.end(), order.begin(), [](const auto& entry) { return entry.second; });
    return order;
}
