/*
 * Answers what became of an entity wherever it is drawn, and gives the words for kinds of
 * difference and types of entity. A WfDiffList builds a hash table over its items in its
 * constructor, and lookups only read it. `kindOf` follows an entity's path from the outermost
 * container inwards and looks each step up in one list: first that of model space, then that of
 * the pair of blocks that a modified reference points to. As soon as a step settles all that lies
 * within it, the remaining steps take over its answer.
 */
#include "core/compare/engine/result.h"

#include "core/compare/engine/value_texts.h"
#include "kit/db/records/shapes.h"
#include "kit/gi/vectorizer_override.h"

namespace {

/// What is known of an entity on the way from a space into nested references.
struct Place {
    // The answer for the entity itself. It can differ from `rest`: a reference is Modified even
    // when only something in its block changed.
    WfDiffKind kind = WfDiffKind::Same;
    WfDiffKind rest = WfDiffKind::Same; ///< What holds for contents without an item of their own.
    // Where to look up the next step inwards. Null while `coversContents` is false means that
    // nothing within has an item, so `rest` applies.
    const WfDiffList* contents = nullptr;
    bool coversContents = false; ///< `kind` holds for all that it contains.
};

bool isComparedReference(OdDbObjectId id) {
    const auto* record = id.data();
    return record && record->kind == OdDbKind::BlockReference;
}

// Recurses to the outermost container before it looks at the entity. Take a reference that only
// moved, with `ownPropertiesDiffer` set and `contents` -1: a line in its block finds no list, so
// it takes `rest`, which is Modified.
Place walk(const WfDiffResult& result, const OdGiEntityPath& path) {
    const Place outer = path.container ? walk(result, *path.container) : Place{{}, {}, &result.modelSpace};
    if (outer.coversContents)
        return outer;
    const WfDiffItem* item = outer.contents ? outer.contents->find(path.entity) : nullptr;
    // Unchanged itself, so it takes what its containers hand down, and so does everything within
    // it.
    if (!item)
        return {outer.rest, outer.rest, nullptr, true};
    // Only a modified block reference has a list of its own to go on with. Any other item decides
    // for all that it contains.
    if (item->kind != WfDiffKind::Modified || !isComparedReference(path.entity))
        return {item->kind, item->kind, nullptr, true};
    // Once a reference on the way differs by itself, `rest` stays Modified for the unchanged
    // contents of references nested deeper.
    return {WfDiffKind::Modified, item->ownPropertiesDiffer ? WfDiffKind::Modified : outer.rest,
            item->contents < 0 ? nullptr : &result.blocks[size_t(item->contents)]};
}

const char* typeNameOf(const EntityData& entity) {
    struct TypeName {
        OdDbKind kind;
        const char* text;
    };
    static constexpr TypeName kNames[] = {
        {OdDbKind::Point, QT_TRANSLATE_NOOP("WfDiffTr", "点")},
        {OdDbKind::Line, QT_TRANSLATE_NOOP("WfDiffTr", "直线")},
        {OdDbKind::Circle, QT_TRANSLATE_NOOP("WfDiffTr", "圆")},
        {OdDbKind::Arc, QT_TRANSLATE_NOOP("WfDiffTr", "圆弧")},
        {OdDbKind::Ellipse, QT_TRANSLATE_NOOP("WfDiffTr", "椭圆")},
        {OdDbKind::Polyline, QT_TRANSLATE_NOOP("WfDiffTr", "多段线")},
        {OdDbKind::Polyline3d, QT_TRANSLATE_NOOP("WfDiffTr", "三维多段线")},
        {OdDbKind::Helix, QT_TRANSLATE_NOOP("WfDiffTr", "螺旋")},
        {OdDbKind::Spline, QT_TRANSLATE_NOOP("WfDiffTr", "样条曲线")},
        {OdDbKind::Xline, QT_TRANSLATE_NOOP("WfDiffTr", "构造线")},
        {OdDbKind::Ray, QT_TRANSLATE_NOOP("WfDiffTr", "射线")},
        {OdDbKind::Text, QT_TRANSLATE_NOOP("WfDiffTr", "文字")},
        {OdDbKind::MText, QT_TRANSLATE_NOOP("WfDiffTr", "多行文字")},
        {OdDbKind::RotatedDimension, QT_TRANSLATE_NOOP("WfDiffTr", "转角标注")},
        {OdDbKind::Angular2LineDimension, QT_TRANSLATE_NOOP("WfDiffTr", "角度标注")},
        {OdDbKind::ArcDimension, QT_TRANSLATE_NOOP("WfDiffTr", "弧长标注")},
        {OdDbKind::RadialDimension, QT_TRANSLATE_NOOP("WfDiffTr", "半径标注")},
        {OdDbKind::RadialLargeDimension, QT_TRANSLATE_NOOP("WfDiffTr", "折弯标注")},
        {OdDbKind::DiametricDimension, QT_TRANSLATE_NOOP("WfDiffTr", "直径标注")},
        {OdDbKind::OrdinateDimension, QT_TRANSLATE_NOOP("WfDiffTr", "坐标标注")},
        {OdDbKind::AlignedDimension, QT_TRANSLATE_NOOP("WfDiffTr", "对齐标注")},
        {OdDbKind::Angular3PointDimension, QT_TRANSLATE_NOOP("WfDiffTr", "三点角度标注")},
        {OdDbKind::Leader, QT_TRANSLATE_NOOP("WfDiffTr", "引线")},
        {OdDbKind::MLeader, QT_TRANSLATE_NOOP("WfDiffTr", "多重引线")},
        {OdDbKind::Hatch, QT_TRANSLATE_NOOP("WfDiffTr", "填充")},
        {OdDbKind::BlockReference, QT_TRANSLATE_NOOP("WfDiffTr", "块参照")},
        {OdDbKind::Wipeout, QT_TRANSLATE_NOOP("WfDiffTr", "区域覆盖")},
        // Those from here on have no comparable properties.
        {OdDbKind::Table, QT_TRANSLATE_NOOP("WfDiffTr", "表格")},
        {OdDbKind::Ole2Frame, QT_TRANSLATE_NOOP("WfDiffTr", "OLE")},
        {OdDbKind::Solid3d, QT_TRANSLATE_NOOP("WfDiffTr", "三维实体")},
        {OdDbKind::Surface, QT_TRANSLATE_NOOP("WfDiffTr", "曲面")},
        {OdDbKind::PolyFaceMesh, QT_TRANSLATE_NOOP("WfDiffTr", "网格")},
        {OdDbKind::SubDMesh, QT_TRANSLATE_NOOP("WfDiffTr", "网格")},
        {OdDbKind::Region, QT_TRANSLATE_NOOP("WfDiffTr", "面域")},
        {OdDbKind::AttributeDefinition, QT_TRANSLATE_NOOP("WfDiffTr", "属性定义")},
    };
    // Plain and NURBS surfaces pass over the table and get the last word, although their kind has
    // an entry.
    const auto* surface = entity.as<SurfaceData>();
    const bool isOtherSurface = surface && (surface->type == SurfaceData::Plain || surface->type == SurfaceData::Nurbs);
    for (const TypeName& name : kNames) {
        if (name.kind == entity.kind && !isOtherSurface)
            return name.text;
    }
    return QT_TRANSLATE_NOOP("WfDiffTr", "其他");
}

// Works on the address behind the id. The lowest bits of the product depend only on the lowest
// bits of the address, which vary little between aligned records, so the shift drops them. `mask`
// must be a power of two less one.
size_t slotOf(OdDbObjectId id, size_t mask) {
    return (reinterpret_cast<uintptr_t>(id.stub()) * 0x9E3779B97F4A7C15u >> 20) & mask;
}

} // namespace

QString diffKindText(WfDiffKind kind) {
    // The value of the kind is the index, so the texts must keep the order of WfDiffKind.
    static constexpr const char* kTexts[] = {"",
                                             QT_TRANSLATE_NOOP("WfDiffTr", "新增"),
                                             QT_TRANSLATE_NOOP("WfDiffTr", "删除"),
                                             QT_TRANSLATE_NOOP("WfDiffTr", "修改"),
                                             QT_TRANSLATE_NOOP("WfDiffTr", "未勾选"),
                                             QT_TRANSLATE_NOOP("WfDiffTr", "隐藏"),
                                             QT_TRANSLATE_NOOP("WfDiffTr", "不支持")};
    return diffWord(kTexts[size_t(kind)]);
}

QString diffTypeName(OdDbObjectId entity) {
    const auto* record = entity.data<EntityData>();
    return record ? diffWord(typeNameOf(*record)) : QString();
}

WfDiffList::WfDiffList(std::vector<WfDiffItem> items) : m_items(std::move(items)) {
    if (m_items.empty())
        return;
    // A power of two, so that a mask can wrap the slots, and at most half of them get filled: 3
    // items enter up to 6 ids into 16 slots. Probing relies on free slots to end.
    size_t size = 4;
    while (size < 4 * m_items.size()) // An item may have two entities.
        size *= 2;
    m_slots.resize(size);
    // Moves on to the next free slot on a collision. Of two items with the same id, the earlier
    // one is found.
    const auto enter = [&](OdDbObjectId id, uint32_t position) {
        size_t slot = slotOf(id, size - 1);
        while (m_slots[slot])
            slot = (slot + 1) & (size - 1);
        m_slots[slot] = position;
    };
    for (uint32_t i = 0; i < m_items.size(); ++i) {
        for (const OdDbObjectId id : {m_items[i].first, m_items[i].second}) {
            // Counted from 1 because 0 marks a free slot.
            if (!id.isNull())
                enter(id, i + 1);
        }
    }
}

const WfDiffItem* WfDiffList::find(OdDbObjectId entity) const {
    // Without slots the mask would wrap around. A null id must not get further either, as it would
    // equal the missing side of an added or deleted item.
    if (m_slots.empty() || entity.isNull())
        return nullptr;
    const size_t mask = m_slots.size() - 1;
    for (size_t slot = slotOf(entity, mask); m_slots[slot]; slot = (slot + 1) & mask) {
        const WfDiffItem& item = m_items[m_slots[slot] - 1];
        if (item.first == entity || item.second == entity)
            return &item;
    }
    return nullptr;
}

WfDiffKind WfDiffResult::kindOf(const OdGiEntityPath& path) const {
    return walk(*this, path).kind;
}
