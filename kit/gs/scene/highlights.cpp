#include "kit/gs/scene/highlights.h"

#include "kit/db/records/symbols.h"

namespace gs {

void Highlights::set(const OdDbObjectIdArray& path, bool on) {
    OdDbObjectIdArray entities;
    std::copy_if(path.begin(), path.end(), std::back_inserter(entities),
                 [](OdDbObjectId id) { return !id.isNull() && !id.data<BlockRecordData>(); });
    if (entities.empty())
        return;
    // An attribute that is named alone is shown by its reference.
    if (entities.front().ownerId().data<EntityData>())
        entities.insert(entities.begin(), entities.front().ownerId());
    set(m_root, entities.data(), entities.data() + entities.size(), on);
}

void Highlights::set(Node& node, const OdDbObjectId* next, const OdDbObjectId* end, bool on) {
    if (next == end) {
        m_revision += std::exchange(node.lit, on) != on;
        return;
    }
    std::unique_ptr<Node>& inner = node.inner[*next];
    if (!inner)
        inner = std::make_unique<Node>();
    set(*inner, next + 1, end, on);
    if (!inner->lit && inner->inner.empty())
        node.inner.erase(*next);
}

OdDbObjectIdArray Highlights::outermost() const {
    OdDbObjectIdArray ids;
    for (const auto& entry : m_root.inner)
        ids.push_back(entry.first);
    return ids;
}

const Highlights::Node* Highlights::find(const OdGiEntityPath& path) const {
    const Node* outer = path.container ? find(*path.container) : &m_root;
    if (!outer || outer->lit)
        return outer;
    const auto inner = outer->inner.find(path.entity);
    return inner == outer->inner.end() ? nullptr : inner->second.get();
}

} // namespace gs
