/*
 * Stacks a header button over a body that a click hides or shows; the body's grid has captions in
 * column 0 and editors in column 1. Each added row can raise the width that labelWidth() reports,
 * so the owner adds all rows first, then gives one common width back through setLabelWidth().
 */
#include "core/properties/dock/property_group_panel.h"

#include "core/widgets/theme_icon.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr int kRowHeight = 24;
/// Columns may have names of any length.
constexpr int kWidestLabel = 130;

} // namespace

WfPropertyGroupPanel::WfPropertyGroupPanel(const QString& title, QWidget* parent)
    : QWidget(parent), m_header(new QPushButton(title)), m_body(new QWidget), m_grid(new QGridLayout(m_body)) {
    m_header->setObjectName("GroupHeader");
    m_header->setFocusPolicy(Qt::NoFocus);
    // isHidden() tells only whether the body itself was folded; isVisible() would also be false
    // while a parent is not shown yet.
    connect(m_header, &QPushButton::clicked, this, [this] { setExpanded(m_body->isHidden()); });

    m_grid->setContentsMargins(12, 0, 4, 4);
    m_grid->setSpacing(4);
    m_grid->setColumnStretch(1, 1);

    auto* layout = new QVBoxLayout(this);
    layout->setMargin(0);
    layout->setSpacing(4);
    layout->addWidget(m_header);
    layout->addWidget(m_body);
    setExpanded(true);
}

QString WfPropertyGroupPanel::title() const {
    return m_header->text();
}

void WfPropertyGroupPanel::addRow(const QString& label, QWidget* editor) {
    // An empty QGridLayout already counts one row, so the first editor lands in row 1.
    const int row = m_grid->rowCount();
    m_grid->setRowMinimumHeight(row, kRowHeight);
    if (!label.isEmpty()) {
        auto* caption = new QLabel(m_body);
        caption->setTextFormat(Qt::PlainText);
        caption->setText(caption->fontMetrics().elidedText(label, Qt::ElideMiddle, kWidestLabel));
        m_grid->addWidget(caption, row, 0);
        m_labelWidth = std::max(m_labelWidth, caption->sizeHint().width());
    }
    // The full label, even where the caption is elided or absent.
    editor->setAccessibleName(label);
    // A limited maximum width or a fixed policy marks an editor that keeps its size and sits at
    // the left.
    const bool hasOwnWidth =
        editor->maximumWidth() < QWIDGETSIZE_MAX || editor->sizePolicy().horizontalPolicy() == QSizePolicy::Fixed;
    // Long names in a list must not widen the panel.
    if (!hasOwnWidth)
        editor->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_grid->addWidget(editor, row, 1, hasOwnWidth ? Qt::AlignLeft : Qt::Alignment());
}

void WfPropertyGroupPanel::setExpanded(bool expanded) {
    m_header->setIcon(QIcon(themeIconPath(expanded ? "scroll_down" : "scroll_right")));
    m_body->setVisible(expanded);
}

void WfPropertyGroupPanel::setLabelWidth(int width) {
    m_grid->setColumnMinimumWidth(0, width);
}
