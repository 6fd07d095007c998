#include "core/measure/adjustments/export_to_drawing_command.h"

#include "core/filecmds/open_drawing.h"
#include "core/filecmds/write_drawing.h"
#include "core/layers/layer_operations.h"
#include "core/measure/adjustments/export_to_drawing_dialog.h"
#include "core/quantity/marks/mark_drawing.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/data_files.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/command_tr.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/kit_texts.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"
#include "kit/db/records/blocks.h"
#include "kit/db/records/texts.h"

#include <QPointer>
#include <QRegularExpression>

namespace {

/// The block of a living layout; null when the drawing has lost it.
OdDbObjectId spaceOf(const OdDbDatabase& database, WfLayoutHandle layout) {
    const OdDbObjectId block = layout == 0 ? database.getModelSpaceId() : database.getOdDbObjectId(layout);
    const auto* record = block.data<BlockRecordData>();
    return record && record->layout.isValid() ? block : OdDbObjectId();
}

/// A text of a drawing takes "%%" for the start of a code, and "%%%" for the sign itself. Its files take \U+2205 and
/// \M+1B2E2 for characters, so the backslash of such letters goes by its number.
QString withoutCodes(QString text) {
    static const QRegularExpression kSigns(R"(%(?=%|\\[UMum]\+)|(?<=%)%)"), kBackslashes(R"(\\(?=[UMum]\+))");
    return text.replace(kSigns, "%%%").replace(kBackslashes, "%%092");
}

TextData textOf(const WfQuantityDetailSubItem& part, OdDbObjectId layer) {
    const WfQuantityDetailItem& item = *part.item();
    TextData text;
    text.text = withoutCodes(part.text());
    text.position = part.position().convert2d();
    text.height = item.value("_theight_").toDouble();
    text.color = entityColorOf(item.value("_tdcolor_").value<QColor>());
    text.layer = layer;
    return text;
}

/// Another name than the drawing's own, whose measurements would be lost.
WfSaveTarget askTarget(const OdDbDatabase& database) {
    for (;;) {
        const WfSaveTarget target = askDwgSaveAsPath(
            WfCommandTr::tr("图纸另存为"), suggestEditedFileName(database.getFilename()), database.fileInfo().version);
        if (target.path.isEmpty() || !isSamePath(target.path, database.getFilename()))
            return target;
        showInformationMessage(WfCommandTr::tr("不能覆盖当前图纸，请选择其他文件名。"));
    }
}

/// The drawing is as before when this answers false.
bool saveWithTexts(OdDbDatabase& database, const WfQuantityDetailTable& table, const WfSaveTarget& target) {
    database.startTransaction();
    try {
        if (writeTextMarksToDrawing(database, table) > 0) {
            showMarks(database); // The texts lie on the layers of their marks, and would be off with them.
            saveDrawingOnlyAs(database, target);
            database.endTransaction();
            return true;
        }
        database.abortTransaction();
        showInformationMessage(WfCommandTr::tr("未保存图形。"));
    } catch (...) {
        const QString reason = currentExceptionIsInputCondition() ? QString() : currentExceptionText();
        database.abortTransaction();
        if (!reason.isEmpty())
            showFailureMessage(WfCommandTr::tr("保存到图纸失败。") + unwrittenFileLine(target.path, reason));
    }
    return false;
}

} // namespace

int writeTextMarksToDrawing(OdDbDatabase& database, const WfQuantityDetailTable& table) {
    WfQuantityMarkManager* marks = marksOf(table.model());
    int written = 0;
    for (const WfQuantityDetailItem* item : table.items()) {
        const OdDbObjectId space = spaceOf(database, item->layoutHandle());
        if (item->type() != WfItemType::text || space.isNull())
            continue;
        const OdDbObjectId layer = marks ? marks->markLayerId(item->layerName()) : OdDbObjectId();
        for (const WfQuantityDetailSubItem* part : item->subItems())
            database.appendEntity(space, textOf(*part, layer));
        ++written;
    }
    return written;
}

void WfExportToDrawingCommand::run(OdDbCommandContext& context) {
    const OdDbDatabasePtr database = context.database();
    const QPointer<WfQuantityModel> document = quantityModelOf(database);
    if (!document)
        return;
    WfExportToDrawingDialog dialog;
    if (execDialog(dialog) != QDialog::Accepted)
        return;
    const WfSaveTarget target = askTarget(*database);
    if (target.path.isEmpty() || !document)
        return;

    // The old file must have its measurements before the table is emptied for the new one.
    if (!document->save(database))
        return showErrorMessage(document->saveError());
    OdDbDatabase* holder = findOpenDrawing(target.path);
    if (holder && !closeDrawing(holder))
        return;
    if (!document)
        return;
    const bool isReplacing = holder || QFileInfo::exists(target.path);
    if (!saveWithTexts(*database, *document->detailTable(), target) || !document)
        return;

    document->detailTable()->clear();
    renameQuantityData(*database, isReplacing);
    if (!document)
        return;
    if (document->detailTable()->itemCount() > 0)
        showMarks(*database); // Here they may have been hidden, too.
    document->setSaveAsPromptState(WfQuantityModel::kNothingOwed);
}
