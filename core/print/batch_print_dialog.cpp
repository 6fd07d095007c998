#include "core/print/batch_print_dialog.h"

#include "core/widgets/button_group.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/named.h"
#include "kit/db/records/symbols.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>

namespace {

constexpr int kIndent = 20;

QString textOf(const OdGePoint3d& point) {
    return QString("(%1, %2)").arg(point.x, 0, 'f', 2).arg(point.y, 0, 'f', 2);
}

void addRow(QBoxLayout& column, int indent, QWidget* first, QWidget* second = nullptr) {
    auto* row = new QHBoxLayout;
    row->setContentsMargins(indent, 0, 0, 0);
    row->setSpacing(6);
    row->addWidget(first, 1);
    if (second)
        row->addWidget(second);
    column.addLayout(row);
}

} // namespace

WfBatchPrintOptionDialog::WfBatchPrintOptionDialog(QWidget* parent) : WfDialog(parent) {
    setObjectName("WfBatchPrintOptionDialog");
    setWindowTitle(tr("批量打印"));
    auto* selectLayer = named("btnSelectLayer", new QPushButton(tr("选择图层")));
    auto* selectRange = named("btnSelectRange", new QPushButton(tr("选择范围")));
    auto* buttons = new WfButtonGroup(
        *this, [this] { onConfirmClicked(); }, tr("识别"));
    buttons->firstButton()->setObjectName("btnIdentity");
    buttons->secondButton()->setObjectName("btnCancel");
    auto* total = named("rbTotalDrawing", new QRadioButton(tr("整张图纸")));
    m_partialArea = named("rbRangeDrawing", new QRadioButton(tr("图纸部分区域")));
    m_layerText = named("labelLayerText", new QLabel);
    m_areaText = named("labelRangeText", new QLabel);
    // Layer names come out of the drawing.
    m_layerText->setTextFormat(Qt::PlainText);
    m_layerText->setWordWrap(true);
    total->setChecked(true);

    auto* column = new QVBoxLayout(this);
    column->setSpacing(6);
    column->setContentsMargins(11, 11, 11, 11);
    addRow(*column, 0, named("label", new QLabel(tr("第一步：选择图框所在图层"))), selectLayer);
    addRow(*column, kIndent, m_layerText);
    column->addStretch();
    addRow(*column, 0, named("label_3", new QLabel(tr("第二步：选择要批量打印的图纸区域"))));
    addRow(*column, kIndent, total);
    addRow(*column, kIndent, m_partialArea, selectRange);
    addRow(*column, kIndent, m_areaText);
    column->addStretch();
    column->addWidget(buttons);
    resize(366, 284);

    using Self = WfBatchPrintOptionDialog;
    connect(selectLayer, &QPushButton::clicked, this, &Self::onSelectLayerClicked);
    connect(selectRange, &QPushButton::clicked, this, &Self::onSelectRangeClicked);
    connect(m_partialArea, &QRadioButton::toggled, this, &Self::onRangeToggled);
}

void WfBatchPrintOptionDialog::finish(Action action) {
    m_action = action;
    accept();
}

bool WfBatchPrintOptionDialog::isPartialArea() const {
    return m_partialArea->isChecked();
}

void WfBatchPrintOptionDialog::setSelectedLayers(const OdDbObjectIdArray& layers) {
    m_layers = layers;
    QStringList names;
    for (const OdDbObjectId id : layers) {
        if (const auto* layer = id.data<LayerData>())
            names << layer->name;
    }
    m_layerText->setText(layers.empty() ? QString() : tr("已选图层：") + names.join(", "));
}

void WfBatchPrintOptionDialog::setPartialArea(bool partial) {
    const QSignalBlocker quiet(m_partialArea);
    m_partialArea->setChecked(partial);
}

void WfBatchPrintOptionDialog::setArea(const OdGePoint3d& first, const OdGePoint3d& second) {
    m_hasArea = true;
    m_areaText->setText(tr("已选区域坐标：") + textOf(first) + ", " + textOf(second));
}

void WfBatchPrintOptionDialog::onRangeToggled() {
    if (isPartialArea() && !m_hasArea)
        finish(PicksArea);
}

void WfBatchPrintOptionDialog::onConfirmClicked() {
    if (m_layers.empty())
        showInformationMessage(tr("请选择边框图层！"));
    else if (isPartialArea() && !m_hasArea)
        showInformationMessage(tr("请选择范围！"));
    else
        finish(Confirmed);
}
