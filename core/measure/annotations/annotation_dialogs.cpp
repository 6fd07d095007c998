#include "core/measure/annotations/annotation_dialogs.h"

#include "core/widgets/button_group.h"
#include "core/widgets/dpi_adaptation.h"

#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

namespace {

struct Numbering {
    QString prefix, suffix;
    int startNumber = 1, increment = 1;
};

Numbering& lastNumbering() {
    static Numbering numbering;
    return numbering;
}

QSpinBox* createNumberBox(int highest, int value) {
    auto* box = new QSpinBox;
    box->setRange(1, highest);
    box->setValue(value);
    return box;
}

} // namespace

WfInputDialog::WfInputDialog(QWidget* parent) : WfDialog(parent), m_text(new QLineEdit) {
    setWindowTitle(tr("单行文字"));
    auto* column = new QVBoxLayout(this);
    column->setMargin(8);
    column->addStretch();
    column->addWidget(new QLabel(tr("请输入需要的单行文字：")));
    column->addWidget(m_text);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this));
    m_text->setFocus();
    resize(scaledSize(parent, {400, 180}));
}

QString WfInputDialog::text() const {
    return m_text->text();
}

WfTextIndexDialog::WfTextIndexDialog(QWidget* parent)
    : WfDialog(parent), m_prefix(new QLineEdit(lastNumbering().prefix)),
      m_suffix(new QLineEdit(lastNumbering().suffix)),
      m_startNumber(createNumberBox(99999, lastNumbering().startNumber)),
      m_increment(createNumberBox(100, lastNumbering().increment)) {
    setWindowTitle(tr("编号文字"));
    auto* grid = new QGridLayout;
    const std::pair<QString, QWidget*> rows[] = {{tr("编号前缀："), m_prefix},
                                                 {tr("编号后缀："), m_suffix},
                                                 {tr("起始编号："), m_startNumber},
                                                 {tr("每次递增："), m_increment}};
    int row = 0;
    for (const auto& [label, field] : rows) {
        grid->addWidget(new QLabel(label), row, 0);
        grid->addWidget(field, row++, 1);
    }
    auto* centred = new QHBoxLayout;
    centred->addStretch();
    centred->addLayout(grid);
    centred->addStretch();

    auto* column = new QVBoxLayout(this);
    column->setMargin(8);
    column->addLayout(centred);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this));
    resize(scaledSize(parent, {300, 240}));
}

WfTextIndexDialog::~WfTextIndexDialog() {
    lastNumbering() = {m_prefix->text(), m_suffix->text(), m_startNumber->value(), m_increment->value()};
}

QString WfTextIndexDialog::textAfter(int placed) const {
    return m_prefix->text() + QString::number(m_startNumber->value() + placed * m_increment->value()) +
           m_suffix->text();
}
