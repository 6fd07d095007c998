#include "core/widgets/property_dialog.h"

#include <QPushButton>

WfPropertyDialog::WfPropertyDialog(QWidget* parent) : WfDialog(parent), m_layouts{new QVBoxLayout(this)} {
    currentLayout()->setContentsMargins(4, 0, 4, 4);
}

bool WfPropertyDialog::removeWidget(QWidget* widget) {
    if (!widget || !currentLayout())
        return false;
    currentLayout()->removeWidget(widget);
    return true;
}

QBoxLayout* WfPropertyDialog::addLayout(QBoxLayout* layout, int stretch) {
    QBoxLayout* outer = currentLayout();
    if (!outer)
        return nullptr;
    if (!layout && qobject_cast<QVBoxLayout*>(outer))
        layout = new QHBoxLayout;
    else if (!layout)
        layout = new QVBoxLayout;
    outer->addLayout(layout, stretch);
    m_layouts << layout;
    return layout;
}

bool WfPropertyDialog::popLayout() {
    if (m_layouts.size() == 1)
        return false;
    m_layouts.removeLast();
    return true;
}

void WfPropertyDialog::addButtonBox(QDialogButtonBox::StandardButtons buttons) {
    if (!buttons || !m_layouts.first())
        return;
    auto* box = new QDialogButtonBox(buttons);
    // Queued, so that an editor that has the focus commits its value first.
    connect(box, &QDialogButtonBox::accepted, this, &QDialog::accept, Qt::QueuedConnection);
    connect(box, &QDialogButtonBox::rejected, this, &QDialog::reject, Qt::QueuedConnection);
    m_layouts.first()->addWidget(box);
    // Else it may be any button of the pages above.
    if (QPushButton* ok = box->button(QDialogButtonBox::Ok))
        ok->setDefault(true);
}
