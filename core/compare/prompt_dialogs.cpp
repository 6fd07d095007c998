/*
 * Two small dialogs that ask by check boxes and act on nothing themselves. The caller reads the
 * answers through the getters while the dialog object still exists, and it is up to the caller to
 * store or follow them.
 */
#include "core/compare/prompt_dialogs.h"

#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/label_button.h"

#include <QCheckBox>
#include <QVBoxLayout>

WfHiddenEntityPromptDialog::WfHiddenEntityPromptDialog(QWidget* parent)
    : WfDialog(parent), m_known(new QCheckBox(tr("我已知晓，下次不再提示"))) {
    setWindowTitle(tr("隐藏图形"));
    auto* buttons = new WfButtonGroup(*this, {}, tr("确定"), {});
    auto* column = new QVBoxLayout(this);
    column->addWidget(
        wrappedLabel(tr("本条对比结果中，有图形被隐藏，可能是所属图纸未被显示或所属图层被隐藏，可自行调整。")));
    column->addStretch();
    // The box was created without a parent; the layout hands it to the dialog, which then deletes
    // it.
    column->addWidget(m_known);
    column->addStretch();
    column->addWidget(buttons);
    resize(scaledSize(parent, {400, 240}));
}

bool WfHiddenEntityPromptDialog::promptAgain() const {
    // The box says the opposite of the answer: left unticked, as it starts, it gives true.
    return !m_known->isChecked();
}

WfSaveDiffLabelDialog::WfSaveDiffLabelDialog(QWidget* parent)
    : WfDialog(parent), m_markFirst(new QCheckBox(tr("标记图纸1"))), m_markSecond(new QCheckBox(tr("标记图纸2"))) {
    setWindowTitle(tr("标记图纸"));
    auto* buttons = new WfButtonGroup(*this);
    // Drawing 2 starts unticked. Nothing here keeps the user from unticking both, so a caller may
    // get false twice.
    m_markFirst->setChecked(true);
    auto* column = new QVBoxLayout(this);
    for (const QString& text :
         {tr("图纸对比后，可将对比结果标记到图纸中。"), tr("在图纸1中标记：在图纸2中被删除或被修改的图形。"),
          tr("在图纸2中标记：相对图纸1新增或修改的图形。"), tr("标记后用翎岫打开图纸可看到标记结果。")})
        column->addWidget(wrappedLabel(text));
    column->addWidget(m_markFirst);
    column->addWidget(m_markSecond);
    column->addStretch();
    column->addWidget(buttons);
    resize(scaledSize(parent, {400, 240}));
}

bool WfSaveDiffLabelDialog::isMarkDrawing1Checked() const {
    return m_markFirst->isChecked();
}

bool WfSaveDiffLabelDialog::isMarkDrawing2Checked() const {
    return m_markSecond->isChecked();
}
