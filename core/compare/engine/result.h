#pragma once

#include "core/compare/engine/options.h"
#include "kit/db/object_id.h"

struct OdGiEntityPath;

enum class WfDiffKind : uint8_t {
    Same, ///< No item has this kind.
    Added,
    Deleted,
    Modified,
    NotSelected, ///< The options leave out its kind.
    Hidden,
    Unsupported, ///< Both draw nothing, so that nothing can be compared.
};

/// Whether something changed, rather than was left out.
constexpr bool isDifference(WfDiffKind kind) {
    return kind == WfDiffKind::Added || kind == WfDiffKind::Deleted || kind == WfDiffKind::Modified;
}

/// "新增", "删除", ... as the user reads it; empty for `Same`.
QString diffKindText(WfDiffKind kind);
/// "直线", "圆", ...; empty for no entity.
QString diffTypeName(OdDbObjectId entity);

/// One difference between the two drawings. Small and free to copy, for there may be millions.
struct WfDiffItem {
    OdDbObjectId first, second; ///< The entity in drawing 1 and in drawing 2; null where it has none.
    int32_t contents = -1;      ///< Of a modified block reference: where WfDiffResult::blocks has its contents.
    WfDiffKind kind = WfDiffKind::Same;
    bool ownPropertiesDiffer = false; ///< Of a modified block reference: not only what its block holds.

    QString typeName() const { return diffTypeName(first.isNull() ? second : first); }
};

/// The differences between two spaces or two blocks. Reading is safe on any thread.
class WfDiffList {
public:
    WfDiffList() = default;
    explicit WfDiffList(std::vector<WfDiffItem> items);

    /// By the rising handles of drawing 1, then what has a handle that only drawing 2 uses.
    const std::vector<WfDiffItem>& items() const { return m_items; }
    /// The item that holds this entity of either drawing, at the cost of a hash; null when it didn't change.
    const WfDiffItem* find(OdDbObjectId entity) const;

private:
    std::vector<WfDiffItem> m_items;
    std::vector<uint32_t> m_slots; ///< A hash table of positions in m_items, from 1.
};

/// What a comparison found. It names entities by their ids, so it must not be used after their drawings are gone.
struct WfDiffResult {
    WfDiffList modelSpace;
    /// For pairs of blocks whose contents differ.
    std::vector<WfDiffList> blocks;

    /// How to colour an entity where it stands, called for each one that is drawn, on many threads. `Same` also for
    /// what no list holds; `Hidden` keeps its own colour. Whether `Modified` means before or after tells its drawing.
    ///
    /// What an added, deleted, left out or unsupported container holds goes with it. Within a modified reference the
    /// contents of its own pair of blocks decide; what didn't change there is modified when the reference itself is.
    WfDiffKind kindOf(const OdGiEntityPath& path) const;
};

/// What one comparison window works with.
struct WfDiffContext {
    WfDiffOptions options;
    WfDiffResult result;
};
