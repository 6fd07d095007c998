#include "core/properties/dialogs/property_widgets.h"

#include "core/properties/dialogs/grid_proxy_model.h"
#include "core/properties/dialogs/property_controls.h"
#include "core/properties/dialogs/property_delegate.h"
#include "core/properties/dialogs/property_texts.h"

#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QPointer>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

constexpr char kLayersPath[] = "Layers";
constexpr char kShapeProperty[] = "shape";

bool isWidgetOfItsOwn(const WfPropertyItem& item) {
    const int type = item.content.type;
    return type == PropertyType::tree || type == PropertyType::grid || type == PropertyType::fileDialog;
}

/// A widget serves a property for as long as this stays the same.
QString shapeOf(const WfPropertyItem& item) {
    return QStringLiteral("%1 %2 %3").arg(item.path).arg(item.content.type).arg(item.isMixed());
}

/// The properties that have a widget when `parent` is shown.
std::vector<const WfPropertyItem*> shownProperties(const WfPropertyItem& parent) {
    if (isWidgetOfItsOwn(parent))
        return {&parent};
    std::vector<const WfPropertyItem*> shown;
    for (const auto& item : parent.children)
        if (item->content.type == PropertyType::tree || (item->isLeaf() && item->content.type != PropertyType::palette))
            shown.push_back(item.get());
    return shown;
}

Qt::Alignment alignmentOf(const WfPropertyItem& item) {
    return alignmentFromText(item.content.extraAttributes.value("alignment"));
}

/// Whether the control itself shows the name.
bool isButton(const WfPropertyItem& item) {
    const int type = item.content.type;
    return type == PropertyType::boolPictured || type == PropertyType::button || type == PropertyType::radio;
}

} // namespace

WfPropertyWidgets::WfPropertyWidgets(WfPropertyModel& model, QWidget* host)
    : QObject(host), m_model(model), m_host(host) {}

void WfPropertyWidgets::buildPropertyWidgets(const QString& rootPath, bool rebuild) {
    const WfPropertyItem* root = m_model.itemOfPath(rootPath);
    if (!root)
        return;
    QStringList shape{rootPath};
    for (const WfPropertyItem* property : shownProperties(*root))
        shape << shapeOf(*property);
    if (shape == m_builtShape && !rebuild) {
        for (const WfPropertyItem* property : shownProperties(*root))
            widgetFor(*property);
        return;
    }
    m_builtShape = shape;
    m_host->setUpdatesEnabled(false);
    clearHost();
    layoutProperties(*root);
    m_host->setUpdatesEnabled(true);
}

/// Controls and views only hide.
void WfPropertyWidgets::clearHost() {
    for (QWidget* child : m_host->findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
        if (child->property(kShapeProperty).isValid())
            child->hide();
        else
            delete child;
    }
    delete m_host->layout();
}

void WfPropertyWidgets::layoutProperties(const WfPropertyItem& parent) {
    auto* column = new QVBoxLayout(m_host);
    if (!qobject_cast<QGroupBox*>(m_host))
        column->setContentsMargins({});
    QBoxLayout* layout = column;
    const bool isCategory = parent.content.type == PropertyType::category;
    const Qt::Alignment alignment = isCategory ? alignmentOf(parent) : Qt::Alignment();
    if (isCategory && parent.content.extraAttributes.value("layout").startsWith("hor", Qt::CaseInsensitive)) {
        layout = new QHBoxLayout;
        column->addLayout(layout);
        if (alignment == Qt::AlignRight)
            layout->addStretch(1);
    }
    for (const WfPropertyItem* property : shownProperties(parent))
        addProperty(*property, *layout, alignment);
    if (layout == column && !isWidgetOfItsOwn(parent))
        column->addStretch(1);
}

void WfPropertyWidgets::addProperty(const WfPropertyItem& property, QBoxLayout& layout, Qt::Alignment alignment) {
    QWidget* widget = widgetFor(property);
    if (isWidgetOfItsOwn(property)) {
        layout.addWidget(widget);
        return;
    }
    QBoxLayout* row = &layout;
    if (QWidget* label = createLabel(property)) {
        row = new QHBoxLayout;
        layout.addLayout(row);
        row->addWidget(label, 1);
    }
    const Qt::Alignment own = alignmentOf(property);
    if (widget)
        row->addWidget(widget, isButton(property) ? 0 : 1, own ? own : alignment);
}

/// The one from an earlier build, if it still fits. Null for a picture.
QWidget* WfPropertyWidgets::widgetFor(const WfPropertyItem& property) {
    const QString shape = shapeOf(property);
    for (QWidget* child : m_host->findChildren<QWidget*>(property.path, Qt::FindDirectChildrenOnly)) {
        if (child->property(kShapeProperty) == shape) {
            updateWidget(*child, property);
            child->show();
            return child;
        }
        child->deleteLater();
        child->setObjectName({});
    }
    QWidget* widget = property.content.type == PropertyType::grid   ? createGrid(property)
                      : property.content.type == PropertyType::tree ? createTree(property)
                                                                    : createControl(property);
    if (!widget)
        return nullptr;
    widget->setObjectName(property.path);
    widget->setProperty(kShapeProperty, shape);
    updateWidget(*widget, property);
    return widget;
}

void WfPropertyWidgets::updateWidget(QWidget& widget, const WfPropertyItem& property) {
    if (auto* tree = qobject_cast<QTreeWidget*>(&widget)) {
        {
            const QSignalBlocker noChoice(tree);
            fillTree(*tree->invisibleRootItem(), property);
        }
        if (!tree->currentItem())
            tree->setCurrentItem(tree->topLevelItem(0));
    } else if (qobject_cast<QTreeView*>(&widget)) {
        widget.setEnabled(property.content.isEnabled);
    } else {
        updatePropControl(widget, m_model, property);
    }
}

QWidget* WfPropertyWidgets::createLabel(const WfPropertyItem& property) {
    if (property.content.type == PropertyType::image) {
        auto* picture = new QLabel(m_host);
        picture->setPixmap(QPixmap(property.content.value));
        picture->setFixedSize(picture->sizeHint());
        return picture;
    }
    if (property.content.name.isEmpty() || isButton(property) || property.content.type == PropertyType::boolean)
        return nullptr;
    auto* label = new QLabel(property.content.name, m_host);
    label->setTextFormat(Qt::PlainText);
    label->setToolTip(property.content.comment);
    label->setEnabled(!property.isLocked());
    return label;
}

QWidget* WfPropertyWidgets::createControl(const WfPropertyItem& property) {
    QWidget* control = createPropControl(m_model, property, PropControlPlace::Pane, m_host);
    if (control)
        propControlOf(control)->edited = [this, control] { controlEdited(control); };
    return control;
}

void WfPropertyWidgets::controlEdited(QWidget* control) {
    const QString path = control->objectName();
    const QPointer<QWidget> guard(control);
    const QModelIndex cell = m_model.indexOfPath(path, WfPropertyModel::Value);
    if (!cell.isValid() || m_model.setData(cell, propControlOf(control)->value(), Qt::EditRole) || !guard)
        return;
    // The value was refused.
    if (const WfPropertyItem* property = m_model.itemOfPath(path))
        updatePropControl(*control, m_model, *property);
}

QWidget* WfPropertyWidgets::createGrid(const WfPropertyItem& grid) {
    static constexpr int kWidestColumn = 240, kLayerIconSize = 32, kLeastTableHeight = 140;
    auto* view = new QTreeView(m_host);
    view->setMinimumHeight(kLeastTableHeight);
    auto* rows = new WfGridProxyModel(m_model, grid.path, view);
    view->setRootIsDecorated(false);
    view->setUniformRowHeights(true);
    view->setAllColumnsShowFocus(true);
    view->setItemDelegate(new WfPropertyDelegate(view));
    // When the current row goes, its neighbour becomes the current one. What is typed then isn't meant for that.
    const auto allowEdits = [view, isLocked = grid.isLocked()](bool allowed) {
        view->setEditTriggers(allowed && !isLocked ? QAbstractItemView::AllEditTriggers
                                                   : QAbstractItemView::NoEditTriggers);
    };
    connect(rows, &QAbstractItemModel::rowsAboutToBeRemoved, view, [allowEdits] { allowEdits(false); });
    view->setModel(rows);
    connect(rows, &QAbstractItemModel::rowsRemoved, view, [allowEdits] { allowEdits(true); });
    allowEdits(true);
    const bool isOfLayers = grid.path == kLayersPath;
    if (isOfLayers)
        view->setIconSize({kLayerIconSize, kLayerIconSize});
    const auto fitColumns = [view, rows] {
        for (int column = 0; column < rows->columnCount(); ++column) {
            view->resizeColumnToContents(column);
            view->setColumnWidth(column, std::min(view->columnWidth(column), kWidestColumn));
        }
    };
    fitColumns();
    // Other tables are short, and may have been empty.
    connect(rows, &QAbstractItemModel::modelReset, view, fitColumns);
    if (!isOfLayers)
        connect(rows, &QAbstractItemModel::rowsInserted, view, fitColumns);

    // Queued, since the owner may take rows away in answer to a click that the view is still at.
    connect(
        view->selectionModel(), &QItemSelectionModel::currentRowChanged, this,
        [this, view, rows] { m_model.setCurrentItem(rows->rowPath(view->currentIndex())); }, Qt::QueuedConnection);
    // What buttons beside the table work on shall be in sight.
    const auto chooseRow = [view, rows] {
        if (!view->currentIndex().isValid())
            view->setCurrentIndex(rows->index(0, 0));
    };
    connect(rows, &QAbstractItemModel::rowsInserted, view, chooseRow);
    chooseRow();
    return view;
}

QWidget* WfPropertyWidgets::createTree(const WfPropertyItem&) {
    auto* tree = new QTreeWidget(m_host);
    tree->setColumnCount(1);
    tree->setHeaderHidden(true);
    connect(
        tree, &QTreeWidget::itemSelectionChanged, this,
        [this, tree] {
            if (const QTreeWidgetItem* entry = tree->currentItem())
                m_model.setCurrentItem(entry->data(0, Qt::UserRole).toString());
        },
        Qt::QueuedConnection);
    return tree;
}

void WfPropertyWidgets::fillTree(QTreeWidgetItem& entry, const WfPropertyItem& parent) {
    while (entry.childCount() > int(parent.children.size()))
        delete entry.takeChild(entry.childCount() - 1);
    for (const auto& item : parent.children) {
        QTreeWidgetItem* child = entry.child(item->row) ? entry.child(item->row) : new QTreeWidgetItem(&entry);
        child->setText(0, item->content.name);
        child->setIcon(0, propertyIcon(item->picture()));
        child->setData(0, Qt::UserRole, item->path);
        child->setExpanded(true);
        fillTree(*child, *item);
        if (item->content.isCurrent)
            child->treeWidget()->setCurrentItem(child);
    }
}
