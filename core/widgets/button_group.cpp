#include "core/widgets/button_group.h"

#include <QHBoxLayout>
#include <QPushButton>

WfButtonGroup::WfButtonGroup(const QString& firstText, const QString& secondText, Qt::Alignment alignment)
    : m_first(new QPushButton(firstText, this)),
      m_second(secondText.isEmpty() ? nullptr : new QPushButton(secondText, this)) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    if (alignment == Qt::AlignHCenter || alignment == Qt::AlignRight)
        row->addStretch(1);
    row->addWidget(m_first);
    if (m_second)
        row->addWidget(m_second);
    if (alignment == Qt::AlignHCenter)
        row->addStretch(1);
}
