/*
 * Shows a single checkbox, ticked from the start, above a few lines of explanation. The button
 * group calls confirm(), which accepts the dialog only while the box is ticked.
 */
#include "core/measure/adjustments/export_to_drawing_dialog.h"

#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"

#include <QCheckBox>
#include <QLabel>
#include <QVBoxLayout>

WfExportToDrawingDialog::WfExportToDrawingDialog(QWidget* parent)
    : WfDialog(parent), m_texts(new QCheckBox(tr("单行文字（含编号文字）"))) {
    constexpr int kIndent = 12;
    setWindowTitle(tr("保存到图纸"));
    m_texts->setChecked(true);
    auto* kinds = new QHBoxLayout;
    kinds->addSpacing(kIndent);
    kinds->addWidget(m_texts);

    auto* column = new QVBoxLayout(this);
    column->addWidget(new QLabel(tr("请选择要保存的类型")));
    column->addLayout(kinds);
    column->addStretch();
    for (const QString& line : {tr("说明："), tr("1.目前仅支持部分翎岫数据类型保存到图纸，请根据需要进行选择。"),
                                tr("2.保存到图纸后，图纸将发生改动，需立即另存图纸，请勿直接覆盖当前图纸。"),
                                tr("3.我们会将当前图纸关闭，并打开保存的新图纸。"),
                                tr("4.如需继续操作当前图纸，请自行再打开，翎岫数据会自动加载。"), QString()})
        column->addWidget(new QLabel(line));
    column->addWidget(new WfButtonGroup(*this, [this] { confirm(); }));
    // The scaled 300 by 300 is a lower bound: where the labels need more room in either direction,
    // the size hint wins.
    resize(scaledSize(parent, {300, 300}).expandedTo(sizeHint()));
}

bool WfExportToDrawingDialog::isTextChecked() const {
    return m_texts->isChecked();
}

// With nothing ticked a message appears and the dialog stays open. The command relies on this: it
// takes acceptance to mean that texts are wanted, and doesn't ask isTextChecked().
void WfExportToDrawingDialog::confirm() {
    if (isTextChecked())
        accept();
    else
        showInformationMessage(tr("请选择要保存的数据类型。"));
}
