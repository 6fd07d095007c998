/*
 * Lays out the one or two buttons of a dialog and connects their clicks straight to it.
 */
#include "core/widgets/button_group.h"

#include <QDialog>
#include <QHBoxLayout>
#include <QPushButton>

WfButtonGroup::WfButtonGroup(QDialog& dialog, const std::function<void()>& confirm, const QString& acceptText,
                             const QString& rejectText, Qt::Alignment alignment)
    // Only buttons that are in the dialog by then can become its default one.
    : QWidget(&dialog), m_first(new QPushButton(acceptText, this)),
      m_second(rejectText.isEmpty() ? nullptr : new QPushButton(rejectText, this)) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addStretch(1);
    row->addWidget(m_first);
    if (m_second)
        row->addWidget(m_second);
    // The stretch before the buttons pushes them to the right; a second, equal one behind them
    // centres the row.
    if (alignment == Qt::AlignHCenter)
        row->addStretch(1);

    m_first->setDefault(true);
    // With `confirm`, the click itself doesn't close the dialog; that is up to the function.
    if (confirm)
        connect(m_first, &QPushButton::clicked, &dialog, confirm);
    else
        connect(m_first, &QPushButton::clicked, &dialog, &QDialog::accept);
    if (m_second)
        connect(m_second, &QPushButton::clicked, &dialog, &QDialog::reject);
}
