#include "core/compare/detail_panel.h"

#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/style_pickers.h"

#include <QHeaderView>
#include <QPainter>
#include <QPushButton>
#include <QStyledItemDelegate>
#include <QTableWidget>
#include <QVBoxLayout>

namespace {

using Table = WfEntityDiffProperties;

constexpr int kRowRole = Qt::UserRole, kColorRole = Qt::UserRole + 1;

/// Shows a colour as a square; one that comes from elsewhere has only its name.
class WfDiffViewTableDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyledItemDelegate::paint(painter, option, index);
        const QVariant word = index.data(kColorRole);
        const std::optional<OdCmEntityColor> color =
            word.isValid() ? OdCmEntityColor::fromWord(word.toUInt()) : std::nullopt;
        if (!color || !hasSwatch(*color))
            return;
        const int margin = option.rect.height() / 6, side = option.rect.height() - 2 * margin;
        const QRect swatch(option.rect.left() + std::max(margin, (option.rect.width() - side) / 2),
                           option.rect.top() + margin, side, side);
        drawColorSwatch(*painter, swatch, color->isNone() ? QColor(Qt::white) : QColor(color->rgb()));
        if (!color->isNone())
            return;
        painter->save();
        painter->setPen(Qt::black);
        painter->drawLine(swatch.topRight(), swatch.bottomLeft());
        painter->restore();
    }

    static bool hasSwatch(OdCmEntityColor color) { return !color.isByBlock() && !color.isByLayer(); }
};

} // namespace

WfDiffViewPropertyWidget::WfDiffViewPropertyWidget(QWidget* parent)
    : WfDialog(parent), m_table(new QTableWidget(0, 3)), m_toggle(new QPushButton(tr("隐藏相同项"))) {
    setWindowTitle(tr("详细差异"));
    setAttribute(Qt::WA_DeleteOnClose);
    m_toggle->setAutoDefault(false);
    connect(m_toggle, &QPushButton::clicked, this, &WfDiffViewPropertyWidget::toggleEqualRows);

    m_table->setHorizontalHeaderLabels({tr("对比项"), tr("图纸1"), tr("图纸2")});
    m_table->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    m_table->horizontalHeader()->setHighlightSections(false);
    m_table->verticalHeader()->hide();
    // Points take two lines in a narrow window.
    m_table->verticalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    m_table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_table->setItemDelegate(new WfDiffViewTableDelegate(m_table));
    connect(m_table, &QTableWidget::cellDoubleClicked, this, &WfDiffViewPropertyWidget::openArrayRow);

    auto* column = new QVBoxLayout(this);
    column->addWidget(m_toggle, 0, Qt::AlignLeft);
    column->addWidget(m_table, 1);
    resize(scaledSize(parent, {400, 600}));
}

void WfDiffViewPropertyWidget::setEntities(OdDbObjectId first, OdDbObjectId second) {
    m_properties.compare(WfEntityPropertySet(first), WfEntityPropertySet(second));
    rebuildRows();
}

void WfDiffViewPropertyWidget::setArrayRow(const WfEntityDiffProperties& table, int row) {
    m_properties.compareElements(table, row);
    m_table->horizontalHeaderItem(0)->setText({});
    rebuildRows();
}

void WfDiffViewPropertyWidget::toggleEqualRows() {
    m_showAllRows = !m_showAllRows;
    m_toggle->setText(m_showAllRows ? tr("隐藏相同项") : tr("显示相同项"));
    rebuildRows();
}

/// A group's header is only listed above one of its rows.
std::vector<int> WfDiffViewPropertyWidget::listedRows() const {
    const bool showAll = m_showAllRows || m_properties.isOneSideMissing();
    std::vector<int> rows;
    int header = -1;
    for (int row = 0; row < m_properties.rowCount(); ++row) {
        if (m_properties.isGroupHeader(row)) {
            header = row;
        } else if (showAll || !m_properties.isEqual(row)) {
            if (header >= 0)
                rows.push_back(std::exchange(header, -1));
            rows.push_back(row);
        }
    }
    return rows;
}

void WfDiffViewPropertyWidget::rebuildRows() {
    const std::vector<int> rows = listedRows();
    m_table->setRowCount(int(rows.size()));
    for (int i = 0; i < int(rows.size()); ++i)
        fillRow(i, rows[size_t(i)]);
}

void WfDiffViewPropertyWidget::fillRow(int tableRow, int row) {
    const bool isHeader = m_properties.isGroupHeader(row);
    const bool differs = !isHeader && !m_properties.isOneSideMissing() && !m_properties.isEqual(row);
    for (const Table::Column column : {Table::Name, Table::First, Table::Second}) {
        auto* cell = new QTableWidgetItem(m_properties.valueText(row, column));
        cell->setData(kRowRole, row);
        if (const std::optional<OdCmEntityColor> color = m_properties.color(row, column)) {
            cell->setData(kColorRole, color->color());
            cell->setText(WfDiffViewTableDelegate::hasSwatch(*color) ? QString() : colorText(*color));
        }
        if (isHeader)
            cell->setBackground(QColor(215, 215, 215));
        else
            cell->setTextAlignment(Qt::AlignCenter);
        if (differs && column != Table::Name)
            cell->setForeground(Qt::red);
        m_table->setItem(tableRow, column, cell);
    }
}

void WfDiffViewPropertyWidget::openArrayRow(int tableRow) {
    const int row = m_table->item(tableRow, 0)->data(kRowRole).toInt();
    if (!m_properties.isList(row))
        return;
    auto* elements = new WfDiffViewPropertyWidget(this);
    elements->setArrayRow(m_properties, row);
    elements->exec();
}
