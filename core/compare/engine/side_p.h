#pragma once

#include "core/compare/engine/parallel_p.h"
#include "core/compare/engine/references_p.h"
#include "kit/base/progress.h"
#include "kit/db/records/blocks.h"

#include <map>

namespace WfDiffTr {

struct Entry;

/// What the options select, for all kinds.
class Selections {
public:
    explicit Selections(const WfDiffOptions& options);

    const Selection& of(OdDbKind entity) const { return *m_byKind[size_t(entity)]; }
    /// For two of one class. Polylines of both kinds share only what any entity has.
    const Selection& ofBoth(const Entry& a, const Entry& b) const;
    const NamedSelection named;

private:
    const std::vector<ComparedKind> m_drawnKinds = drawnKinds();
    std::vector<Selection> m_selections;
    std::array<const Selection*, size_t(EntityData::kLastKind) + 1> m_byKind{};
};

/// What is kept of an entity while it is compared. The values themselves are read again for the few that need it.
struct Entry {
    OdDbObjectId id;
    OdDbHandle handle;
    OdDbKind kind;
    bool isBlank;  ///< It draws nothing and has no properties: there is nothing to compare.
    Digest digest; ///< Of the class, the selected values and, for a reference, what its block holds.

    const EntityData& entity() const { return *id.data<EntityData>(); }
    /// Also a table or an array.
    bool isReference() const { return entity().is<BlockReferenceData>(); }
};

/// The entities of a space or block, by rising handle.
using Entries = UntouchedVector<Entry>;

/// By what entities are looked for that are equal within the tolerances.
struct Place {
    uint64_t exact;     ///< A hash that equal entities share, though their digests may differ.
    OdGePoint2d anchor; ///< See ComparedKind.
    OdGePoint2d spot;   ///< The same; for a reference, also by what its block holds.
};

/// What belongs to a block, whatever references it has.
struct BlockFacts {
    Digest digest, exact;          ///< Of all that it holds, in any order.
    OdGePoint2d center;            ///< The mean of the anchors: at most 0.1 away in a block with equal contents.
    bool hasVisible = false;       ///< On a layer that is on.
    bool hasOnLayerZero = false;   ///< On layer "0", so that the layer of the reference decides.
    OdDbObjectIdArray innerBlocks; ///< Of its references, each once.
};

/// One of the two drawings.
class Side {
public:
    Side(const OdDbDatabase& database, const Selections& selections, OdProgress& progress);

    /// The block whose entities a reference shows. That of an external reference is the model space of its drawing.
    OdDbObjectId blockShownBy(const BlockReferenceData& reference) const;
    /// Of a block, or of the model space.
    Entries entriesOf(OdDbObjectId block) const;
    /// Of a block that a reference shows; those of an empty block when there is none.
    const BlockFacts& factsOf(OdDbObjectId block) const;
    Place placeOf(const Entry& entry) const;
    OdGePoint2d anchorOf(const Subject& subject) const;
    Subject subject(const Entry& entry) const { return {entry.id, drawingOf(entry.id)}; }
    /// Raises OdEdCancel once the user has cancelled. Reads the clock: call it per batch.
    void checkForCancel() const { m_progress.advance(0); }
    /// Neither invisible nor on a layer that is off; a reference shows as long as anything in its block does.
    bool isVisible(const EntityData& entity) const;

private:
    void gatherBlocks(OdDbObjectId modelSpace);
    /// Replaces the blocks of external references.
    void lookUpExternal(OdDbObjectIdArray& blocks);
    const DrawingFacts& drawingOf(OdDbObjectId id) const { return m_drawings.find(id.database())->second; }
    void digestBlocks();
    void digestBlock(OdDbObjectId id, BlockFacts& facts) const;
    void addVisibility(const EntityData& entity, OdDbObjectId layerId, BlockFacts& facts) const;
    EntityHash hashOf(const Subject& subject) const;

    const Selections& m_selections;
    OdProgress& m_progress;
    std::map<const OdDbDatabase*, DrawingFacts> m_drawings;          ///< With those that it refers to.
    std::unordered_map<OdDbObjectId, OdDbObjectId> m_externalSpaces; ///< By the blocks that stand for them.
    std::unordered_map<OdDbObjectId, BlockFacts> m_blocks;
};

/// Where a reference puts the contents of a block, or of the model space of an external drawing.
OdGePoint3d basePointOf(OdDbObjectId block);

/// Two entities of one class may be the same; others never are.
bool isSameClass(const Entry& a, const Entry& b);

} // namespace WfDiffTr
