/*
 * Writes the result of a comparison into a drawing's quantity table as coloured clouds.
 * markDifferences picks the document, the open drawing's own or one loaded for the purpose;
 * replaceClouds then clears the old clouds and adds new ones from kMarks, and save reports the
 * outcome to the user.
 */
#include "core/compare/marking.h"

#include "core/compare/engine/value_texts.h"
#include "core/drawing/drawing_helpers.h"
#include "core/filecmds/open_drawing.h"
#include "core/quantity/model/detail_item.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"

namespace {

struct Mark {
    WfDiffKind kind;
    // Pointer to the member of WfDiffItem that holds the entity in the marked drawing; it also
    // tells which drawing the row is for.
    OdDbObjectId WfDiffItem::*side;
    const char* colorOption;
    const char* suffix;
};

// Modified has two rows because the entity exists in both drawings, and each gets its own colour
// and suffix. Added exists only in the second drawing, Deleted only in the first.
constexpr Mark kMarks[] = {
    {WfDiffKind::Added, &WfDiffItem::second, "DiffColor_New", QT_TRANSLATE_NOOP("WfDiffTr", "-新增")},
    {WfDiffKind::Modified, &WfDiffItem::second, "DiffColor_Modify2", QT_TRANSLATE_NOOP("WfDiffTr", "-修改后")},
    {WfDiffKind::Modified, &WfDiffItem::first, "DiffColor_Modify1", QT_TRANSLATE_NOOP("WfDiffTr", "-被修改")},
    {WfDiffKind::Deleted, &WfDiffItem::first, "DiffColor_Delete", QT_TRANSLATE_NOOP("WfDiffTr", "-被删除")},
};

void removeClouds(WfQuantityDetailTable& table) {
    WfQuantityItemList clouds;
    // Collected first and removed afterwards, so that the list is not changed while it is being
    // walked.
    for (WfQuantityDetailItem* item : table.items()) {
        if (item->type() == WfItemType::difference)
            clouds.append(item);
    }
    table.removeItems(clouds);
}

void addCloud(WfQuantityDetailTable& table, const IqView& view, OdDbObjectId entity, const QColor& color,
              const QString& category) {
    const OdGeExtents3d box = entityExtents(*entity.database(), entity.handle(), view.getActiveModelGsView());
    // An entity without valid extents gets no cloud, as there is no box to draw around.
    if (!box.isValidExtents())
        return;
    std::unique_ptr<WfQuantityDetailItem> cloud = table.createItem(WfItemType::difference);
    table.prepareItem(cloud.get(), &view);
    // The minimum and maximum points are opposite corners, so the other two go between them to
    // make an outline rather than a zigzag.
    cloud->createSubItem(WfItemType::difference)
        ->setPointList({box.minPoint(), box.corner(2), box.maxPoint(), box.corner(1)});
    cloud->setValue("_lncolor_", color);
    cloud->setCategory(category);
    table.addItem(std::move(cloud));
}

void replaceClouds(WfQuantityDetailTable& table, const WfDiffList& differences, const IqView& view,
                   OdDbObjectId WfDiffItem::*side) {
    // Must outlive the removal and all additions, hence a named local that lasts to the end of the
    // function.
    const WfQuantityReloadScope reload(table);
    removeClouds(table);
    for (const Mark& mark : kMarks) {
        if (mark.side != side)
            continue;
        const QColor color = WfOptions::instance()->value(mark.colorOption).value<QColor>();
        const QString suffix = diffWord(mark.suffix);
        for (const WfDiffItem& item : differences.items()) {
            if (item.kind == mark.kind)
                addCloud(table, view, item.*side, color, item.typeName() + suffix);
        }
    }
}

bool save(WfQuantityModel& document, const OdDbDatabase& drawing) {
    const bool isSaved = document.save(&drawing);
    const QString text =
        isSaved ? document.takeOverwriteNotice()
                : WfTableTr::tr("图纸 %1 的标记未能保存：%2").arg(drawing.getFilename(), document.saveError());
    // A successful save without an overwrite notice stays silent; a failure always has text.
    if (!text.isEmpty())
        showInformationMessage(text);
    return isSaved;
}

} // namespace

bool markDifferences(const WfDiffList& differences, const IqView& view, OdDbDatabase& compared, bool isSecond) {
    const auto side = isSecond ? &WfDiffItem::second : &WfDiffItem::first;
    OdDbDatabase* open = findOpenDrawing(compared.getFilename());
    // An open drawing has its document in memory already. Changing that one shows the clouds at
    // once and keeps a second copy from being saved beside it.
    if (WfQuantityModel* document = quantityModelOf(open)) {
        replaceClouds(*document->detailTable(), differences, view, side);
        return save(*document, *open);
    }
    WfQuantityModel document;
    // A failed load does not stop the marking: the user is told where the original data was kept,
    // and the clouds go into whatever was loaded.
    if (!document.load(&compared))
        showInformationMessage(WfTableTr::tr("图纸 %1 的测量数据未能完整读取，原数据文件已保留：%2")
                                   .arg(compared.getFilename(), document.keptFile()));
    replaceClouds(*document.detailTable(), differences, view, side);
    return save(document, compared);
}
