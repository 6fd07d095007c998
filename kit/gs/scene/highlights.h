#pragma once

#include "kit/gi/vectorizer_override.h"

#include <memory>
#include <unordered_map>

namespace gs {

/// The paths that are lit, as a tree from the outermost entity inwards.
class Highlights {
public:
    /// Block records in the path are passed over.
    void set(const OdDbObjectIdArray& path, bool on);

    /// The entities of spaces that are lit or hold something that is.
    OdDbObjectIdArray outermost() const;
    /// Whether the entity is lit, lies in something lit, or holds something lit. Thread-safe.
    bool concerns(const OdGiEntityPath& path) const { return find(path) != nullptr; }
    uint64_t revision() const { return m_revision; }

private:
    /// Small, since a window over a plan lights hundreds of thousands.
    struct Node {
        bool lit = false;
        std::unique_ptr<std::unordered_map<OdDbObjectId, Node>> inner; ///< Null when there is none.
    };

    void set(Node& node, const OdDbObjectId* next, const OdDbObjectId* end, bool on);
    const Node* find(const OdGiEntityPath& path) const;

    Node m_root;
    uint64_t m_revision = 0;
};

} // namespace gs
