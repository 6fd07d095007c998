#include "core/quantity/panel/tree_delegates.h"

#include "core/quantity/model/detail_item.h"
#include "core/quantity/panel/detail_tree_model.h"
#include "core/services/appearance.h"
#include "core/widgets/cell_list.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/typed_text.h"
#include "core/widgets/value_inputs.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMetaProperty>
#include <QPainter>
#include <QPointer>

namespace {

constexpr int kTextMargin = 6, kRowPadding = 4, kButtonIndent = 10;
constexpr int kTextFlags = Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine;

void paintFocusFrame(QPainter& painter, const QRect& cell, bool withFillHandle) {
    const QColor color = colorByIndex(UiColor::treeMarker);
    const int gap = withFillHandle ? 10 : 0;
    painter.fillRect(cell.left(), cell.top(), cell.width(), 2, color);
    painter.fillRect(cell.left(), cell.top(), 2, cell.height(), color);
    painter.fillRect(cell.right() - 1, cell.top(), 2, cell.height() - gap, color);
    painter.fillRect(cell.left(), cell.bottom() - 1, cell.width() - gap, 2, color);
    if (withFillHandle)
        painter.fillRect(WfQuantityTreeDelegate::fillHandleRect(cell), color);
}

/// Nothing for a column into which one types freely.
std::optional<QStringList> choicesOf(const WfQuantityColumn& column, const WfQuantityDetailItem& item) {
    if (column.role() == WfQuantityColumn::kLayer)
        return column.valueChoices(item.category());
    if (column.role() == WfQuantityColumn::kScale)
        return column.valueChoices(QString::number(item.layoutHandle()));
    if (column.dataType() == WfQuantityColumn::kList)
        return QStringList{QString()} + column.valueChoices(item.category());
    return {};
}

} // namespace

WfQuantityTreeDelegate::WfQuantityTreeDelegate(QAbstractItemView* view) : QStyledItemDelegate(view), m_view(*view) {}

QColor WfQuantityTreeDelegate::background(const QModelIndex& index, bool isSelected) {
    if (index.data(WfQuantityBaseTreeModel::kHighlightedRole).toBool())
        return colorByIndex(UiColor::highlight);
    if (isSelected)
        return colorByIndex(UiColor::treeSelectedRow);
    const bool isGroup = index.data(WfQuantityBaseTreeModel::kIdRole).toInt() < 0;
    return colorByIndex(isGroup ? UiColor::treeTopLevelRow : UiColor::treeRow);
}

void WfQuantityTreeDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                                   const QModelIndex& index) const {
    const QRect& cell = option.rect;
    painter->fillRect(cell, background(index, option.state & QStyle::State_Selected));
    painter->fillRect(cell.right(), cell.top(), 1, cell.height(), colorByIndex(UiColor::treeCellBorder));
    if (const QString text = index.data().toString(); !text.isEmpty()) {
        const QRect room = cell.adjusted(kTextMargin, 0, -kTextMargin, 0);
        painter->save();
        painter->setPen(colorByIndex(UiColor::treeText));
        painter->drawText(room, kTextFlags, option.fontMetrics.elidedText(text, Qt::ElideRight, room.width()));
        painter->restore();
    }
    if (option.state & QStyle::State_HasFocus)
        paintFocusFrame(*painter, cell, hasFillHandle(index));
}

QSize WfQuantityTreeDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
    return {option.fontMetrics.horizontalAdvance(index.data().toString()) + 2 * kTextMargin + 1,
            option.fontMetrics.height() + kRowPadding};
}

void WfQuantityTreeDelegate::setEditorData(QWidget* editor, const QModelIndex& index) const {
    if (editor->isHidden())
        QStyledItemDelegate::setEditorData(editor, index);
}

void WfQuantityTreeDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const {
    const auto& rows = static_cast<const WfQuantityBaseTreeModel&>(*model);
    const QString input = editor->metaObject()->userProperty().read(editor).toString();
    QString formula;
    QVariant value;
    const WfQuantityColumn& column = *rows.columns()[index.column()];
    if (column.dataType() != WfQuantityColumn::kNumber || input == index.data(Qt::EditRole).toString() ||
        evaluateCellInput(rows.cellsAt(index), input, formula, value, column.unit())) {
        model->setData(index, input);
        return;
    }
    // After the editor has closed: a box would take its focus, and so commit it once more.
    QTimer::singleShot(0, this, [view = QPointer(&m_view), cell = QPersistentModelIndex(index), input] {
        // The message takes the keyboard. From another program one comes back to the cell.
        const bool isStaying = view && view->isVisible() &&
                               (!QApplication::activeWindow() || view->isAncestorOf(QApplication::focusWidget()));
        const QString fault = commaFault(input);
        showInformationMessage(fault.isEmpty() ? badCellInputText() : fault);
        if (!isStaying || !view || !cell.isValid())
            return;
        view->setCurrentIndex(cell);
        view->edit(cell);
        if (QLineEdit* field = fieldOf(view->indexWidget(cell))) {
            field->setText(input);
            field->selectAll();
        }
    });
}

void WfQuantityTreeDelegate::updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                                                  const QModelIndex&) const {
    editor->setFixedSize(option.rect.size().expandedTo({8, 8}));
    editor->move(option.rect.topLeft());
}

QWidget* WfQuantityDetailTableTreeDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                                         const QModelIndex& index) const {
    const auto& rows = static_cast<const WfQuantityDetailTableTreeModel&>(*index.model());
    const WfQuantityColumn& column = *rows.columns()[index.column()];
    std::optional<QStringList> choices = choicesOf(column, *rows.itemAt(index));
    if (!choices)
        return WfQuantityTreeDelegate::createEditor(parent, option, index);

    // A value that the list has lost must survive a look at the list.
    const QString current = index.data().toString();
    if (!choices->contains(current))
        choices->prepend(current);
    QComboBox* box = opensList(index) ? new WfComboBox(parent) : new WfNameComboBox(parent);
    box->addItems(*choices);
    box->setCurrentIndex(choices->indexOf(current));
    auto* self = const_cast<WfQuantityDetailTableTreeDelegate*>(this);
    connect(box, qOverload<int>(&QComboBox::currentIndexChanged), self, [self, box] { emit self->commitData(box); });
    openCellList(box);
    // Not yet for the key that opens the editor: it may only begin what is searched for.
    QTimer::singleShot(0, box, [self, box] {
        connect(box, qOverload<int>(&QComboBox::activated), self, [self, box] { emit self->closeEditor(box); });
    });
    return box;
}

void WfQuantityDetailTableTreeDelegate::setEditorData(QWidget* editor, const QModelIndex& index) const {
    const bool isNew = editor->isHidden();
    WfQuantityTreeDelegate::setEditorData(editor, index);
    // What is typed replaces the text, as in all cells.
    if (const auto* box = qobject_cast<QComboBox*>(editor); box && box->isEditable() && isNew)
        box->lineEdit()->selectAll();
}

/// Up and Down lead to the next row, as from all cells into which one types. The list would put one of its names in the
/// place of what has been typed.
bool WfQuantityDetailTableTreeDelegate::eventFilter(QObject* editor, QEvent* event) {
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event) : nullptr;
    const bool isArrow = key && !(key->modifiers() & Qt::AltModifier) && //
                         (key->key() == Qt::Key_Up || key->key() == Qt::Key_Down);
    if (!isArrow || !qobject_cast<WfNameComboBox*>(editor))
        return WfQuantityTreeDelegate::eventFilter(editor, event);
    event->ignore();
    return true;
}

bool WfQuantityDetailTableTreeDelegate::opensList(const QModelIndex& index) const {
    const auto& rows = static_cast<const WfQuantityDetailTableTreeModel&>(*index.model());
    const WfQuantityColumn& column = *rows.columns()[index.column()];
    return column.role() != WfQuantityColumn::kLayer && rows.itemAt(index) && choicesOf(column, *rows.itemAt(index));
}

void WfQuantityCollectTableTreeDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                                               const QModelIndex& index) const {
    WfQuantityTreeDelegate::paint(painter, option, index);
    if (index.column() + 1 != index.model()->columnCount())
        return;
    painter->save();
    painter->setPen(colorByIndex(UiColor::treeMarker));
    painter->drawText(option.rect.adjusted(kButtonIndent, 0, 0, 0), kTextFlags, deleteLabel());
    painter->restore();
}

int WfQuantityCollectTableTreeDelegate::buttonAt(int x) const {
    return x >= kButtonIndent && x <= kButtonIndent + view().fontMetrics().horizontalAdvance(deleteLabel()) ? 0 : -1;
}
