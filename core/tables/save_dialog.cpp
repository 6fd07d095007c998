/*
 * Asks where extracted tables are to be saved. The widgets hold the whole state: the constructor
 * fills in proposals, and savePath, openAfterSave and createNewWorkbook read the widgets when
 * called. The save button leads to onSave, which accepts the dialog once there is a path and any
 * overwriting is confirmed; otherwise it stays open with the entries kept.
 */
#include "core/tables/save_dialog.h"

#include "core/services/text_helpers.h"
#include "core/widgets/button_group.h"
#include "core/widgets/message_boxes.h"

#include <QCheckBox>
#include <QDir>
#include <QFileDialog>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

// Only the last extension is replaced, so "a.b.dwg" becomes "a.b.xlsx" in the same folder. Without
// a drawing the field stays empty instead of proposing a bare ".xlsx".
QString workbookBeside(const QString& drawing) {
    const QFileInfo file(drawing);
    return drawing.isEmpty() ? QString() : file.dir().filePath(file.completeBaseName() + ".xlsx");
}

// Returns the widget with its own type, so that members can be created and named in the
// initialiser list.
template <class Widget> Widget* named(Widget* widget, const char* name) {
    widget->setObjectName(name);
    return widget;
}

} // namespace

WfExtractTableDialog::WfExtractTableDialog(const QString& drawing, QWidget* parent)
    : WfDialog(parent), m_path(named(new QLineEdit(workbookBeside(drawing)), "lineEditPath")),
      m_addSheet(named(new QCheckBox(tr("导出到Excel新工作表")), "checkBoxAddSheet")),
      m_openExcel(named(new QCheckBox(tr("保存后打开Excel文件")), "checkBoxOpenExcel")) {
    setObjectName("WfExtractTableDialog");
    setWindowTitle(tr("保存表格"));
    resize(462, 180);
    m_addSheet->setChecked(true);
    m_openExcel->setChecked(true);

    auto* explore = named(new QToolButton, "btnExplore");
    explore->setText("...");
    auto* group = named(new QGroupBox(tr("保存路径")), "groupBox");
    auto* pathRow = new QHBoxLayout;
    pathRow->addWidget(m_path);
    pathRow->addWidget(explore);
    auto* groupLayout = new QVBoxLayout(group);
    groupLayout->addLayout(pathRow);

    auto* buttons = new WfButtonGroup(
        *this, [this] { onSave(); }, tr("保存"));
    buttons->firstButton()->setObjectName("btnNext");
    buttons->secondButton()->setObjectName("btnCancel");

    // The widgets made without a parent get one through the layouts, and are deleted with the
    // dialog.
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(group);
    layout->addWidget(m_addSheet);
    layout->addWidget(m_openExcel);
    layout->addStretch();
    layout->addWidget(buttons);

    connect(explore, &QToolButton::clicked, this, &WfExtractTableDialog::onBrowse);
}

// onSave checks this same result, so the question about overwriting concerns the very path that
// callers get.
QString WfExtractTableDialog::savePath() const {
    return withKnownExtension(m_path->text().trimmed(), {"xlsx"});
}

bool WfExtractTableDialog::openAfterSave() const {
    return m_openExcel->isChecked();
}

bool WfExtractTableDialog::createNewWorkbook() const {
    return !m_addSheet->isChecked();
}

void WfExtractTableDialog::onBrowse() {
    // Whether a file may be replaced is asked once, when the path is settled.
    const QFileDialog::Options options =
        QFileDialog::DontResolveSymlinks | QFileDialog::DontUseCustomDirectoryIcons | QFileDialog::DontConfirmOverwrite;
    const QString path =
        QFileDialog::getSaveFileName(this, tr("保存表格"), m_path->text(), tr("表格文件(*.xlsx)"), nullptr, options);
    // Cancelling gives an empty path, and what was typed before must survive that.
    if (!path.isEmpty())
        m_path->setText(path);
}

void WfExtractTableDialog::onSave() {
    // Puts the cursor where a correction is needed, before a message sends the user back.
    m_path->setFocus();
    const QString path = savePath();
    if (path.isEmpty())
        return showInformationMessage(tr("请输入保存路径。"));
    // Adding a sheet keeps the existing data, so the question is asked just when a new workbook
    // would replace a file.
    const bool replaces = createNewWorkbook() && QFileInfo::exists(path);
    if (!replaces || confirmLoss(tr("文件%1已存在，是否要覆盖原有数据？").arg(path)))
        accept();
}
