#include "core/widgets/progress_dialog.h"

#include "core/services/command_tr.h"
#include "core/widgets/dpi_adaptation.h"

#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

WfProgressDialog::WfProgressDialog(const QString& text, QWidget* parent) : WfDialog(parent), m_bar(new QProgressBar) {
    setObjectName("WfProgressDialog");
    setWindowTitle(WfCommandTr::tr("请等待..."));
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    auto* cancel = new QPushButton(WfCommandTr::tr("取消"));
    cancel->setAutoDefault(false);
    cancel->setFocusPolicy(Qt::NoFocus);
    connect(cancel, &QPushButton::clicked, this, &QDialog::reject);

    auto* column = new QVBoxLayout(this);
    column->addWidget(label);
    column->addWidget(m_bar);
    column->addWidget(cancel, 0, Qt::AlignRight);
    resize(scaledSize(parent, {400, 110}));
}

void WfProgressDialog::setPercent(int percent) {
    m_bar->setValue(percent);
}
