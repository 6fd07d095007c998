#include "core/widgets/multi_check_combo_box.h"

#include <QAbstractItemView>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QStandardItemModel>
#include <QStylePainter>
#include <QStyledItemDelegate>

namespace {

constexpr int kAreaKind = 2;
constexpr int kRowPadding = 6;

/// The one for menus would show which item is current in place of the ticks.
class CheckItemDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return QStyledItemDelegate::sizeHint(option, index) + QSize(0, kRowPadding);
    }
};

} // namespace

WfMultiCheckComboBox::WfMultiCheckComboBox(QWidget* parent) : WfComboBox(parent) {
    setItemDelegate(new CheckItemDelegate(this));
    view()->installEventFilter(this);
    view()->viewport()->installEventFilter(this);
    connect(this, qOverload<int>(&QComboBox::activated), this, [this](int row) {
        if (m_multiCheck && !itemAt(row)->isCheckable())
            setCheckedValue(0);
    });
}

QStandardItem* WfMultiCheckComboBox::itemAt(int row) const {
    return static_cast<QStandardItemModel*>(model())->item(row);
}

void WfMultiCheckComboBox::applyMode(QStandardItem& item) const {
    item.setCheckable(m_multiCheck);
    if (!m_multiCheck)
        item.setData({}, Qt::CheckStateRole);
}

void WfMultiCheckComboBox::addCheckItem(const QIcon& icon, const QString& text, const QVariant& data) {
    addItem(icon, text, data);
    applyMode(*itemAt(count() - 1));
}

void WfMultiCheckComboBox::setMultiCheck(bool on) {
    if (on == m_multiCheck)
        return;
    m_multiCheck = on;
    for (int row = 0; row < count(); ++row)
        applyMode(*itemAt(row));
    update();
}

QVariant WfMultiCheckComboBox::checkedValue() const {
    if (!m_multiCheck)
        return currentData();
    int sum = 0;
    for (int row = 0; row < count(); ++row) {
        if (itemAt(row)->checkState() == Qt::Checked)
            sum += itemData(row).toInt();
    }
    return sum;
}

void WfMultiCheckComboBox::setCheckedValue(const QVariant& value) {
    if (!m_multiCheck) {
        setCurrentIndex(findData(value));
        return;
    }
    for (int row = 0; row < count(); ++row) {
        if (itemAt(row)->isCheckable())
            itemAt(row)->setCheckState(value.toInt() & itemData(row).toInt() ? Qt::Checked : Qt::Unchecked);
    }
    update();
}

void WfMultiCheckComboBox::setLabelContentItems(int value, int kind) {
    setMultiCheck(true);
    addCheckItem({}, QCoreApplication::translate("WfPropertyTr", "分类"), 1);
    if (kind == kAreaKind) {
        addCheckItem({}, QCoreApplication::translate("WfPropertyTr", "周长"), 4);
        addCheckItem({}, QCoreApplication::translate("WfPropertyTr", "面积"), 2);
    } else {
        addCheckItem({}, QCoreApplication::translate("WfPropertyTr", "测量结果"), 2);
    }
    setCheckedValue(value);
}

QString WfMultiCheckComboBox::displayText() const {
    QStringList texts;
    for (int row = 0; row < count(); ++row) {
        if (itemAt(row)->checkState() == Qt::Checked)
            texts << itemText(row);
    }
    return texts.isEmpty() ? tr("无") : texts.join(tr("；"));
}

bool WfMultiCheckComboBox::toggle(int row) {
    QStandardItem* item = itemAt(row);
    if (!item || !item->isCheckable())
        return false;
    item->setCheckState(item->checkState() == Qt::Unchecked ? Qt::Checked : Qt::Unchecked);
    update();
    emit activated(row);
    return true;
}

bool WfMultiCheckComboBox::eventFilter(QObject*, QEvent* event) {
    const auto clickedRow = [&] {
        const auto& mouse = *static_cast<QMouseEvent*>(event);
        return mouse.button() == Qt::LeftButton ? view()->indexAt(mouse.pos()) : QModelIndex();
    };
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick: m_click.begin(clickedRow()); return false;
    case QEvent::MouseButtonRelease: return m_click.endsIn(clickedRow()) && toggle(clickedRow().row());
    case QEvent::KeyPress:
        return static_cast<QKeyEvent*>(event)->key() == Qt::Key_Space && toggle(view()->currentIndex().row());
    default: return false;
    }
}

void WfMultiCheckComboBox::paintEvent(QPaintEvent*) {
    QStyleOptionComboBox option;
    initStyleOption(&option);
    if (m_multiCheck) {
        const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
        option.currentText = fontMetrics().elidedText(displayText(), Qt::ElideMiddle, field.width());
    }
    QStylePainter painter(this);
    painter.setPen(palette().color(QPalette::Text));
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
}
