#include "core/quantity/panel/export_dialogs.h"

#include "core/drawing/drawing_queries.h"
#include "core/host/host_dialogs.h"
#include "core/quantity/model/item_types.h"
#include "core/services/kit_texts.h"
#include "core/widgets/button_group.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/database.h"

#include <QCheckBox>
#include <QDir>
#include <QLabel>
#include <QRegularExpression>
#include <QVBoxLayout>

WfExportExcelOptionDialog::WfExportExcelOptionDialog(QWidget* parent)
    : WfDialog(parent), m_backLinks(new QCheckBox(tr("导出翎索"))) {
    setWindowTitle(tr("导出选项"));
    m_backLinks->setChecked(true);
    auto* note = new QLabel(tr("注：使用翎索在excel中可以反查到图形。"));
    note->setObjectName("Note");

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_backLinks);
    layout->addWidget(note);
    layout->addStretch();
    layout->addSpacing(48);
    layout->addWidget(new WfButtonGroup(*this));
}

bool WfExportExcelOptionDialog::withBackLinks() const {
    return m_backLinks->isChecked();
}

QString workbookProposal(const QString& name, const OdDbDatabase& drawing) {
    const QString layout = layoutNameOfBlock(drawing, drawing.getActiveLayoutBTRId().handle());
    const QString file = QString("%1-%2.xlsx").arg(name, layout).replace(QRegularExpression(R"([/\\])"), "-");
    return drawing.getFilename().isEmpty() ? file : QFileInfo(drawing.getFilename()).dir().filePath(file);
}

QString askForWorkbookPath(const QString& proposal, const QWidget& page) {
    const QString filter = WfTableTr::tr("表格文件(*.xlsx)") + "|*.xlsx||";
    return askFileToSave(WfTableTr::tr("保存表格"), proposal, filter, "xlsx", &page).paths.front();
}

void reportWorkbookExport(const QString& path, bool isWritten, const QString& error) {
    if (isWritten)
        showFileLinkMessage(WfTableTr::tr("导出Excel成功！文件路径为："), path);
    else
        showErrorMessage(WfTableTr::tr("导出Excel失败。") + unwrittenFileLine(path, error));
}
