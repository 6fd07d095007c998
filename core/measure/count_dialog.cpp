#include "core/measure/count_dialog.h"

#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/icon_pickers.h"
#include "core/widgets/message_boxes.h"

#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

namespace {

QString& lastImagePath() {
    static QString path;
    return path;
}

} // namespace

WfMeasureCountDialog::WfMeasureCountDialog(Purpose purpose, const QString& category, QWidget* parent)
    : WfDialog(parent), m_name(new QLineEdit(category.isEmpty() ? tr("个数") : category)),
      m_pictures(new WfIconGroupWidget) {
    setWindowTitle(tr("测量个数"));
    m_name->setPlaceholderText(tr("请输入名称"));
    if (!lastImagePath().isEmpty())
        m_pictures->selectIconPath(lastImagePath());

    auto* form = new QFormLayout;
    form->addRow(tr("名称："), m_name);
    form->addRow(tr("形状："), m_pictures);
    auto* confirmButton = new QPushButton(purpose == CreateItem ? tr("创建") : tr("开始测量"));
    confirmButton->setDefault(true);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(confirmButton);
    auto* column = new QVBoxLayout(this);
    column->addLayout(form);
    column->addLayout(buttons);
    resize(scaledSize(parent, {540, 320}));
    connect(confirmButton, &QPushButton::clicked, this, &WfMeasureCountDialog::confirm);
}

WfMeasureCountDialog::~WfMeasureCountDialog() {
    lastImagePath() = imagePath();
}

QString WfMeasureCountDialog::name() const {
    return m_name->text().trimmed();
}

QString WfMeasureCountDialog::imagePath() const {
    return m_pictures->selectedIconPath();
}

void WfMeasureCountDialog::confirm() {
    if (!name().isEmpty())
        return accept();
    m_name->setFocus();
    showInformationMessage(m_name->placeholderText());
}
