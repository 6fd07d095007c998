#include "core/print/margins_dialog.h"

#include "core/services/text_helpers.h"
#include "core/widgets/button_group.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/named.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPrinter>
#include <QPushButton>

namespace {

struct Row {
    const char *editName, *text;
    const char *labelName, *unitName;
};

constexpr Row kRows[] = {
    {"lineEditLeftMargin", QT_TRANSLATE_NOOP("WfPrintMarginsDialog", "左边距："), "label", "label_3"},
    {"lineEditTopMargin", QT_TRANSLATE_NOOP("WfPrintMarginsDialog", "上边距："), "label_2", "label_4"},
    {"lineEditRightMargin", QT_TRANSLATE_NOOP("WfPrintMarginsDialog", "右边距："), "label_6", "label_7"},
    {"lineEditBottomMargin", QT_TRANSLATE_NOOP("WfPrintMarginsDialog", "下边距："), "label_5", "label_8"},
};

} // namespace

WfPrintMarginsDialog::WfPrintMarginsDialog(QPrinter& printer, QWidget* parent) : WfDialog(parent), m_printer(printer) {
    setObjectName("WfPrintMarginsDialog");
    setWindowTitle(tr("页边距设置"));
    auto* column = new QVBoxLayout(this);
    column->setSpacing(6);
    column->setContentsMargins(11, 11, 11, 11);
    auto* grids = new QHBoxLayout;
    grids->setSpacing(6);
    column->addLayout(grids, 1);
    const QMarginsF margins = printer.pageLayout().margins(QPageLayout::Millimeter);
    const double values[] = {margins.left(), margins.top(), margins.right(), margins.bottom()};
    QGridLayout* grid = nullptr;
    for (size_t i = 0; i < m_edits.size(); ++i) {
        const Row& row = kRows[i];
        const int line = int(i % 2);
        if (line == 0) {
            grid = new QGridLayout;
            grid->setSpacing(6);
            grids->addLayout(grid);
        }
        m_edits[i] = named(row.editName, new QLineEdit(QString::number(values[i], 'g', 6)));
        grid->addWidget(named(row.labelName, new QLabel(tr(row.text))), line, 0);
        grid->addWidget(m_edits[i], line, 1);
        grid->addWidget(named(row.unitName, new QLabel(tr("毫米"))), line, 2);
    }

    auto* frame = named("frame", new QFrame);
    frame->setFrameStyle(QFrame::StyledPanel | QFrame::Raised);
    column->addWidget(frame);
    auto* buttons = new WfButtonGroup(
        *this, [this] { onOkClicked(); }, tr("确定"), tr("取消"), Qt::AlignRight);
    buttons->firstButton()->setObjectName("pushButtonOK");
    buttons->secondButton()->setObjectName("pushButtonCancel");
    (new QVBoxLayout(frame))->addWidget(buttons);
    resize(425, 126);
}

bool WfPrintMarginsDialog::setMargins() {
    constexpr double kLeastRoom = 1;
    double values[4]{};
    for (size_t i = 0; i < m_edits.size(); ++i) {
        const std::optional<double> typed = typedNumber(m_edits[i]->text());
        if (!typed)
            return false;
        values[i] = *typed;
    }
    // Qt takes margins that meet each other.
    const QMarginsF margins(values[0], values[1], values[2], values[3]);
    const QRectF room = m_printer.pageLayout().fullRect(QPageLayout::Millimeter).marginsRemoved(margins);
    return room.width() >= kLeastRoom && room.height() >= kLeastRoom &&
           m_printer.setPageMargins(margins, QPageLayout::Millimeter);
}

void WfPrintMarginsDialog::onOkClicked() {
    if (setMargins())
        return accept();
    showInformationMessage(tr("设置失败，请检查是否超出打印机允许范围值！"));
}
