#include "core/properties/dialogs/property_delegate.h"

#include "core/properties/dialogs/grid_proxy_model.h"
#include "core/properties/dialogs/property_controls.h"
#include "core/services/prop_services.h"
#include "core/widgets/cell_list.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QPointer>

namespace {

const WfPropertyModel& sourceOf(const QModelIndex& index) {
    return static_cast<const WfGridProxyModel*>(index.model())->source();
}

/// Null for an empty cell.
const WfPropertyItem* itemOf(const QModelIndex& index) {
    const QModelIndex cell = static_cast<const WfGridProxyModel*>(index.model())->mapToSource(index);
    return cell.isValid() ? sourceOf(index).itemAt(cell) : nullptr;
}

} // namespace

QWidget* WfPropertyDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem&,
                                          const QModelIndex& index) const {
    const WfPropertyItem* item = itemOf(index);
    if (!item || item->isLocked())
        return nullptr;
    QWidget* editor = createPropControl(sourceOf(index), *item, PropControlPlace::Cell, parent);
    auto* combo = qobject_cast<QComboBox*>(editor);
    if (!combo)
        return editor;
    // Views commit editors when these lose the focus; a choice shall count at once.
    propControlOf(editor)->edited = [this, editor] { const_cast<WfPropertyDelegate*>(this)->emitCommitData(editor); };
    // The list may be wider than the column.
    combo->view()->setMinimumWidth(combo->sizeHint().width());
    openCellList(combo);
    return editor;
}

void WfPropertyDelegate::setEditorData(QWidget* editor, const QModelIndex& index) const {
    if (const WfPropertyItem* item = itemOf(index))
        updatePropControl(*editor, sourceOf(index), *item);
}

void WfPropertyDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const {
    model->setData(index, propControlOf(editor)->value(), Qt::EditRole);
}

/// All of the cell: beside a picture there may be no room.
void WfPropertyDelegate::updateEditorGeometry(QWidget* editor, const QStyleOptionViewItem& option,
                                              const QModelIndex&) const {
    editor->setGeometry(option.rect);
}

void WfPropertyDelegate::emitCommitData(QWidget* editor) {
    const QPointer<QWidget> guard(editor);
    emit commitData(editor);
    if (guard)
        emit closeEditor(editor, NoHint);
}

/// A dialog that the editor has opened takes the focus, and doesn't end the edit.
bool WfPropertyDelegate::eventFilter(QObject* editor, QEvent* event) {
    if (event->type() == QEvent::FocusOut)
        for (const QWidget* widget = QApplication::activeModalWidget(); widget; widget = widget->parentWidget())
            if (widget == editor)
                return false;
    return QStyledItemDelegate::eventFilter(editor, event);
}

bool WfPropertyDelegate::editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                                     const QModelIndex& index) {
    // The second click of a double click comes as a press of its own, and its release doesn't get here.
    const bool isClick = event->type() == QEvent::MouseButtonRelease || event->type() == QEvent::MouseButtonDblClick;
    const WfPropertyItem* item = isClick ? itemOf(index) : nullptr;
    if (!item || item->isLocked())
        return false;
    const QPersistentModelIndex cell(index);
    const auto set = [&](const std::optional<QString>& value) {
        return value && cell.isValid() && model->setData(cell, *value, Qt::EditRole);
    };
    auto* view = const_cast<QWidget*>(option.widget);
    switch (item->content.type) {
    case PropertyType::boolean:
    case PropertyType::boolPictured: return set(propertyText(!QVariant(item->content.value).toBool()));
    case PropertyType::folder: return set(askFolder(item->content.value, view));
    case PropertyType::colorRef: return set(askColorRef(item->content.value, view));
    default: return false;
    }
}

void WfPropertyDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    constexpr QSize kSwatchSize(20, 20);
    QStyledItemDelegate::initStyleOption(option, index);
    const WfPropertyItem* item = itemOf(index);
    if (!item)
        return;
    if (!item->content.isEnabled)
        option->state &= ~QStyle::State_Enabled;
    if (item->content.type == PropertyType::entityColor)
        option->decorationSize = kSwatchSize;
    // Icons of a selected row are tinted, which would show a wrong colour.
    if (option->state & QStyle::State_Selected && !option->icon.isNull()) {
        const QPixmap plain = option->icon.pixmap(option->widget->window()->windowHandle(), option->decorationSize);
        option->icon.addPixmap(plain, QIcon::Selected);
    }
}
