#include "core/filecmds/data_dialogs.h"

#include "core/quantity/model/file_index.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/label_button.h"
#include "core/widgets/message_boxes.h"

#include <QHeaderView>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

/// One below the other, with the same room above, between and below them.
void spreadOut(QDialog& dialog, std::initializer_list<QWidget*> widgets) {
    auto* column = new QVBoxLayout(&dialog);
    column->addStretch();
    for (QWidget* widget : widgets) {
        column->addWidget(widget);
        column->addStretch();
    }
    dialog.resize(scaledSize(dialog.parentWidget(), {480, 260}));
}

} // namespace

WfTableVersionCompareDialog::WfTableVersionCompareDialog(QWidget* parent) : WfDialog(parent) {
    setWindowFlag(Qt::WindowCloseButtonHint, false);
    setWindowTitle(tr("确认"));
    auto* buttons = new WfButtonGroup(
        *this, [this] { onOverwrite(); }, tr("继续打开，覆盖数据"), tr("放弃打开"));
    buttons->secondButton()->setDefault(true);
    spreadOut(*this,
              {wrappedLabel(tr("检测到正在打开的图纸存在已关联的翎岫数据，但是该数据是由更高版本的翎岫软件生成，"
                               "当前版本软件无法解析，建议升级翎岫软件后再打开图纸，防止数据丢失。请问如何处理？")),
               buttons});
    buttons->secondButton()->setFocus();
}

void WfTableVersionCompareDialog::onOverwrite() {
    if (confirmLoss(tr("确认直接覆盖？直接覆盖后图纸将会直接打开，已有的高版本数据会被清除且不可恢复。"
                       "如需保存，请升级软件到新版本将数据导出！")))
        accept();
}

WfSelectTableFileDialog::WfSelectTableFileDialog(Mode mode, const QStringList& drawings, const QList<QDateTime>& times,
                                                 QWidget* parent)
    : WfDialog(parent), m_list(new QTreeWidget) {
    const bool atOpening = mode == AtOpening;
    setWindowTitle(atOpening ? tr("图纸数据加载") : tr("从最近图纸数据文件复制"));
    const QString explanation =
        atOpening
            ? tr("我们检测到以下路径的图纸和本图纸重名，您可以选择其中一个图纸，我们会复制该图纸的翎岫数据并加载。"
                 "选择是，将复制一份；选择否或者关闭本窗体，我们为本图纸新创建一份翎岫数据。"
                 "您也可以使用加载数据功能，手动加载其他图纸数据。")
            : tr("请选择以下最近打开过的图纸，将复制图纸关联的数据。复制后将完全覆盖现图纸的所有设置和数据。");

    m_list->setHeaderLabels({tr("数据文件所属图纸"), tr("最后修改时间")});
    m_list->header()->setDefaultAlignment(Qt::AlignCenter);
    m_list->setRootIsDecorated(false);
    m_list->setTextElideMode(Qt::ElideMiddle);
    m_list->setColumnWidth(0, scaledSize(parent, {600, 0}).width());
    for (int row = 0; row < drawings.size(); ++row) {
        const QString shownPath = WfQuantityFileIndex::instance()->shownPath(drawings[row]);
        auto* line = new QTreeWidgetItem(m_list, {shownPath, times[row].toString("yyyy-M-d H:mm:ss")});
        line->setData(0, Qt::UserRole, drawings[row]);
    }
    // On request the data replace others, which a hasty Enter must not do.
    if (atOpening)
        m_list->setCurrentItem(m_list->topLevelItem(0));
    connect(m_list, &QTreeWidget::itemDoubleClicked, this, &WfSelectTableFileDialog::onConfirm);

    auto* buttons = new WfButtonGroup(
        *this, [this] { onConfirm(); }, atOpening ? tr("是") : tr("确定"), atOpening ? tr("否") : tr("取消"));

    const auto allowConfirm = [=] { buttons->firstButton()->setEnabled(!selectedPath().isEmpty()); };
    connect(m_list, &QTreeWidget::itemSelectionChanged, this, allowConfirm);
    allowConfirm();

    auto* column = new QVBoxLayout(this);
    column->addWidget(wrappedLabel(explanation));
    column->addWidget(m_list);
    column->addWidget(buttons);
    resize(scaledSize(parent, {800, 480}));
}

QString WfSelectTableFileDialog::selectedPath() const {
    // The current row may be one that only the keyboard has come to.
    const QList<QTreeWidgetItem*> selected = m_list->selectedItems();
    return selected.isEmpty() ? QString() : selected.first()->data(0, Qt::UserRole).toString();
}

void WfSelectTableFileDialog::onConfirm() {
    if (!selectedPath().isEmpty())
        accept();
}

WfImportTableDialog::WfImportTableDialog(QWidget* parent) : WfDialog(parent) {
    setWindowTitle(tr("加载数据"));
    auto* warning = new QLabel(tr("加载数据后，将覆盖现有图纸数据和设置"));
    warning->setAlignment(Qt::AlignHCenter);
    const auto button = [this](const QString& text, Choice choice) {
        auto* made = new QPushButton(text);
        connect(made, &QPushButton::clicked, this, [=] { done(choice); });
        return made;
    };
    spreadOut(*this, {warning, button(tr("从数据文件(%1)加载").arg(".cbd"), FromDataFile),
                      button(tr("从最近的图纸数据文件复制"), FromRecentDrawing)});
}
