#include "core/filecmds/edited_drawing.h"

#include "core/filecmds/write_drawing.h"
#include "core/quantity/model/model.h"
#include "core/services/command_tr.h"
#include "core/services/exception_guard.h"
#include "core/services/iq_console.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/kit_texts.h"
#include "core/widgets/dialog.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"

namespace {

/// Yes, No or, at the close, Cancel.
int askSaveEditedDrawing(const QString& drawing, bool atClose) {
    QString text =
        WfCommandTr::tr("图纸 %1 已被修改，是否另存一份？\n如果不保存，下次打开图纸您所做的修改将丢失。").arg(drawing);
    if (!atClose)
        text += "\n\n" + WfCommandTr::tr("如您本次暂不保存，我们后续会在关闭图纸时再次提醒您。");
    QMessageBox box(QMessageBox::Question, QCoreApplication::translate("WfMessageBox", "图纸保存"), text,
                    QMessageBox::Yes | QMessageBox::No | (atClose ? QMessageBox::Cancel : QMessageBox::NoButton),
                    callingWindow());
    box.setTextFormat(Qt::PlainText);
    box.setButtonText(QMessageBox::Yes, WfCommandTr::tr("另存为"));
    box.setButtonText(QMessageBox::No, WfCommandTr::tr("暂不保存"));
    box.setDefaultButton(QMessageBox::Yes);
    return execQuestion(box);
}

/// False when the user gives up, or has been told why it failed.
bool saveCopy(OdDbDatabase* database) {
    const WfSaveTarget target =
        askDwgSaveAsPath(WfCommandTr::tr("图纸另存为"), suggestEditedFileName(getIqConsole()->filePath(database)),
                         database->fileInfo().version);
    if (target.path.isEmpty())
        return false;
    try {
        confirmReplacingMeasurements(*database, target.path);
        saveDrawingAs(*database, target);
    } catch (...) {
        if (!currentExceptionIsInputCondition())
            showErrorMessage(unwrittenFileText(target.path, currentExceptionText()));
        return false;
    }
    if (WfQuantityModel* model = quantityModelOf(database))
        model->setSaveAsPromptState(WfQuantityModel::kSavedUnderNewName);
    return true;
}

} // namespace

void saveEditedDrawingAs(OdDbDatabase* database) {
    WfQuantityModel* model = quantityModelOf(database);
    if (!model)
        return;
    if (model->saveAsPromptState() == WfQuantityModel::kSavedUnderNewName)
        model->setSaveAsPromptState(WfQuantityModel::kOwedAgain);
    if (model->saveAsPromptState() != WfQuantityModel::kNothingOwed)
        return;
    model->setSaveAsPromptState(WfQuantityModel::kDeclined);
    if (askSaveEditedDrawing(getIqConsole()->filePath(database), false) == QMessageBox::Yes)
        saveCopy(database);
}

WfEditedDrawings::WfEditedDrawings() {
    getIqApplication()->registerSharedObject(qobject_interface_iid<IqEditedDrawings*>(), this);
}

WfEditedDrawings::~WfEditedDrawings() {
    getIqApplication()->unregisterSharedObject(qobject_interface_iid<IqEditedDrawings*>(), this);
}

bool WfEditedDrawings::isCopyOwed(OdDbDatabase* database) const {
    const WfQuantityModel* model = quantityModelOf(database);
    const int state = model ? model->saveAsPromptState() : WfQuantityModel::kNothingOwed;
    return (state == WfQuantityModel::kDeclined || state == WfQuantityModel::kOwedAgain) && database->isEdited();
}

bool WfEditedDrawings::offerCopy(OdDbDatabase* database) {
    while (true) {
        const int answer = askSaveEditedDrawing(getIqConsole()->filePath(database), true);
        if (answer != QMessageBox::Yes)
            return answer == QMessageBox::No;
        if (saveCopy(database))
            return true;
    }
}
