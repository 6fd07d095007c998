/*
 * Shows the layer model as a flat list whose icons work as switches. The delegate paints icons and
 * swatches from the model's kValueRole and turns a full click on an icon into setData(), upon
 * which the model changes the drawing and refreshes its rows. Painting and clicking share
 * isSwitch() and kSquare, so a cell reacts just where it shows an icon.
 */
#include "core/layers/layer_tree_view.h"

#include "core/layers/layer_tree_model.h"
#include "core/widgets/cell_click.h"
#include "core/widgets/style_pickers.h"
#include "core/widgets/theme_icon.h"

#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace {

using Model = WfLayerTreeModel;

/// The height of a row, and the side of the square at the left of a cell that holds its icon and takes the clicks.
constexpr int kSquare = 32;
constexpr int kIconSize = 24, kSwatchSize = 18, kLeastColumnWidth = 40;

// A mark layer offers no freeze switch: its cell in that column stays without an icon and ignores
// clicks.
bool isSwitch(const QModelIndex& index) {
    return index.column() == Model::kOn ||
           (index.column() == Model::kFrozen && !index.data(Model::kIsMarkLayerRole).toBool());
}

// The square sits at the cell's top left, however wide the cell is. An icon of 24 gets a margin of
// (32 - 24) / 2 = 4, a swatch of 18 one of 7.
QRect centredInSquare(const QRect& cell, int side) {
    const int margin = (kSquare - side) / 2;
    return {cell.left() + margin, cell.top() + margin, side, side};
}

class WfLayerTreeDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return {QStyledItemDelegate::sizeHint(option, index).width(), kSquare};
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem withoutFocus = option;
        withoutFocus.state &= ~QStyle::State_HasFocus;
        QStyledItemDelegate::paint(painter, withoutFocus, index);

        const QRect& cell = option.rect;
        const QVariant value = index.data(Model::kValueRole);
        if (isSwitch(index)) {
            // The bool is the array index, so the icon for false must come first in both arrays.
            const QIcon& icon = (index.column() == Model::kOn ? m_onIcons : m_frozenIcons)[value.toBool()];
            icon.paint(painter, centredInSquare(cell, kIconSize));
        } else if (index.column() == Model::kColor) {
            drawColorSwatch(*painter, centredInSquare(cell, kSwatchSize), value.value<QColor>());
        }
        const QColor grid(216, 216, 216);
        // A QRect made of two corners includes both, so these are lines one pixel thick, along the
        // bottom and the right edge.
        painter->fillRect(QRect(cell.bottomLeft(), cell.bottomRight()), grid);
        painter->fillRect(QRect(cell.topRight(), cell.bottomRight()), grid);
    }

    bool editorEvent(QEvent* event, QAbstractItemModel* model, const QStyleOptionViewItem& option,
                     const QModelIndex& index) override {
        // The cast holds for mouse events only, so this may be called just from the mouse cases
        // below.
        const auto isOnSwitch = [&] {
            const auto& mouse = *static_cast<QMouseEvent*>(event);
            return mouse.button() == Qt::LeftButton && isSwitch(index) && mouse.x() < option.rect.left() + kSquare;
        };
        switch (event->type()) {
        case QEvent::MouseButtonPress:
        // A press beside the icon passes an invalid index, so that no click starts there.
        case QEvent::MouseButtonDblClick: m_click.begin(isOnSwitch() ? index : QModelIndex()); break;
        case QEvent::MouseButtonRelease:
            if (m_click.endsIn(index) && isOnSwitch())
                model->setData(index, !index.data(Model::kValueRole).toBool(), Model::kValueRole);
            break;
        default: break;
        }
        // The event counts as not handled, which leaves the selection of rows to the view.
        return false;
    }

private:
    WfCellClick m_click;
    const QIcon m_onIcons[2] = {QIcon(themeIconPath("layer_off")), QIcon(themeIconPath("layer_on"))};
    const QIcon m_frozenIcons[2] = {QIcon(themeIconPath("layer_unfrozon")), QIcon(themeIconPath("layer_frozon"))};
};

} // namespace

WfLayerTreeView::WfLayerTreeView(WfLayerTreeModel* model, QWidget* parent) : QTreeView(parent), m_model(model) {
    setObjectName("LayerView");
    model->setParent(this);
    setModel(model);
    setItemDelegate(new WfLayerTreeDelegate(this));
    setContextMenuPolicy(Qt::CustomContextMenu);
    setUniformRowHeights(true);
    setRootIsDecorated(false);
    setFrameShape(NoFrame);
    // The names of a drawing tend to begin alike.
    setTextElideMode(Qt::ElideMiddle);

    // The name gives way, so that the switches are in sight in a narrow dock.
    header()->setStretchLastSection(false);
    header()->setSectionsMovable(false);
    // This sets all sections at once, so the exception for the name has to follow it.
    header()->setSectionResizeMode(QHeaderView::Fixed);
    header()->setSectionResizeMode(Model::kName, QHeaderView::Stretch);
    for (const int column : {Model::kOn, Model::kFrozen, Model::kColor})
        setColumnWidth(column, std::max(kLeastColumnWidth, header()->sectionSizeHint(column)));
}

void WfLayerTreeView::refreshRows() {
    m_model->fill();
}

/// People blink a layer to see what is on it: the second of two quick clicks counts like the first.
void WfLayerTreeView::mouseDoubleClickEvent(QMouseEvent* event) {
    // The event keeps its type, which is why the delegate's editorEvent() treats
    // MouseButtonDblClick like a press.
    mousePressEvent(event);
}
