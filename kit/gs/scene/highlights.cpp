/*
 * Keeps the lit paths in nested hash maps, one level per entity. Setting walks down from the root,
 * flips the last node and prunes on the way back, while lookup resolves the outermost container
 * first and works inwards. The revision steps only when a flag really flips.
 */
#include "kit/gs/scene/highlights.h"

#include "kit/db/records/symbols.h"

#include <QVarLengthArray>

namespace gs {

void Highlights::set(const OdDbObjectIdArray& path, bool on) {
    QVarLengthArray<OdDbObjectId, 16> entities;
    for (const OdDbObjectId id : path) {
        if (id.isNull() || id.data<BlockRecordData>())
            continue;
        // An attribute that is named alone is shown by its reference.
        if (entities.empty() && id.ownerId().data<EntityData>())
            entities.append(id.ownerId());
        entities.append(id);
    }
    // A path of nothing but nulls and block records must not reach the root, or it would light
    // everything.
    if (!entities.empty())
        set(m_root, entities.cbegin(), entities.cend(), on);
}

void Highlights::set(Node& node, const OdDbObjectId* next, const OdDbObjectId* end, bool on) {
    if (next == end) {
        m_revision += std::exchange(node.lit, on) != on;
        return;
    }
    if (!node.inner)
        node.inner = std::make_unique<std::unordered_map<OdDbObjectId, Node>>();
    const auto inner = node.inner->try_emplace(*next).first;
    set(inner->second, next + 1, end, on);
    // Only nodes that are lit or hold something stay, so for find mere presence is an answer.
    if (!inner->second.lit && !inner->second.inner)
        node.inner->erase(inner);
    if (node.inner->empty())
        node.inner.reset();
}

OdDbObjectIdArray Highlights::outermost() const {
    OdDbObjectIdArray ids;
    if (m_root.inner)
        for (const auto& entry : *m_root.inner)
            ids.push_back(entry.first);
    return ids;
}

// A lit container is returned for everything inside it.
const Highlights::Node* Highlights::find(const OdGiEntityPath& path) const {
    const Node* outer = path.container ? find(*path.container) : &m_root;
    if (!outer || outer->lit || !outer->inner)
        return outer && outer->lit ? outer : nullptr;
    const auto inner = outer->inner->find(path.entity);
    return inner == outer->inner->end() ? nullptr : &inner->second;
}

} // namespace gs
