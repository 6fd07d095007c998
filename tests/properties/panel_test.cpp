#include "tests/properties/panel_test.h"

#include "core/mainwindow/main_window.h"
#include "core/properties/dock/prop_system.h"
#include "core/services/iq_quantity_table_system.h"
#include "kit/ge/line_seg.h"

#include <QApplication>
#include <QKeyEvent>

PropertyPanel::PropertyPanel() {
    mainWindow().resize(1200, 1000);
    getIqPropSystem()->showPanel();
    QApplication::processEvents();
}

WfPropertyPanelWidget& PropertyPanel::panel() {
    return *static_cast<OdqPropSystem*>(getIqPropSystem())->currentPanel();
}

WfQuantityDetailItem* PropertyPanel::addLine(double y) {
    WfQuantityDetailItem* item = addLength({20, y, 0}, {180, y, 0});
    item->setValue("_theight_", 5);
    return item;
}

WfQuantityColumn* PropertyPanel::addColumn(const QString& code, int dataType) {
    std::unique_ptr<WfQuantityColumn> column = table().columnManager()->createColumn(code);
    column->setDataType(dataType);
    return table().columnManager()->addColumn(std::move(column));
}

QString PropertyPanel::shownKeys() {
    QStringList keys;
    for (const WfPropertyField* field : panel().fields())
        keys << field->key();
    return keys.join(' ');
}

QLineEdit& PropertyPanel::textOf(const QString& key) {
    auto* edit = qobject_cast<QLineEdit*>(&editor(key));
    return edit ? *edit : *editor(key).findChild<QLineEdit*>();
}

void PropertyPanel::focus(QWidget& widget) {
    // No window manager does it.
    QApplication::setActiveWindow(widget.window());
    widget.setFocus();
    EXPECT_TRUE(widget.hasFocus());
}

void PropertyPanel::leaveField() {
    focus(*view().renderWidget());
}

void PropertyPanel::typeInto(const QString& key, const QString& text) {
    focus(textOf(key));
    textOf(key).selectAll();
    QKeyEvent typed(QEvent::KeyPress, text.isEmpty() ? Qt::Key_Delete : Qt::Key_unknown, {}, text);
    QApplication::sendEvent(&textOf(key), &typed);
}

void PropertyPanel::enter(const QString& key, const QString& text) {
    typeInto(key, text);
    leaveField();
}
