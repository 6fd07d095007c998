#include "core/properties/dialogs/grid_proxy_model.h"
#include "core/properties/dialogs/property_controls.h"
#include "core/properties/dialogs/property_widgets.h"
#include "core/services/prop_services.h"
#include "kit/base/registry.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/hand.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QTest>
#include <QTreeView>

namespace {

using PropertyDialogs = ApplicationTest;

OdPropServices& services() {
    return *OdPropServices::cast(odrxSysRegistry()->getAt("OdPropServices").get());
}

QString wrapped(const QString& lines) {
    return "<Properties>" + lines + "</Properties>";
}

template <class Widget> Widget& as(QWidget& widget) {
    return dynamic_cast<Widget&>(widget);
}

void activate(QWidget& combo, int index) {
    as<QComboBox>(combo).setCurrentIndex(index);
    emit as<QComboBox>(combo).activated(index);
}

void typeInto(QWidget& edit, const QString& text) {
    as<QLineEdit>(edit).selectAll();
    QTest::keyClicks(&edit, text);
    QTest::keyClick(&edit, Qt::Key_Return);
}

TEST_F(PropertyDialogs, EachTypeHasItsEditorAndSendsItsValueAsText) {
    const auto stepUp = [](QWidget& box) {
        as<QAbstractSpinBox>(box).stepUp();
        QTest::keyClick(&box, Qt::Key_Return);
    };
    const auto click = [](QWidget& button) { as<QAbstractButton>(button).click(); };
    const struct {
        const char* type;
        QString value;
        PropertyAttributes more;
        std::function<void(QWidget&)> edit;
        const char* sent;
    } cases[] = {
        {"string", "a&\"<墙\uffff", {}, [](QWidget& w) { typeInto(w, "b&amp;"); }, "b&amp;"},
        {"unheard-of", "x", {}, [](QWidget& w) { typeInto(w, "y"); }, "y"},
        {"double", "0.125", {{"Step", "-0.5"}}, stepUp, "0.625"},
        {"distance", "0.125", {}, [](QWidget& w) { typeInto(w, "7"); }, "7"},
        {"int", "-3", {{"Min", "-5"}, {"Max", "-2"}}, stepUp, "-2"},
        {"int", "-3", {{"Step", "0"}}, [](QWidget& w) { typeInto(w, "12"); }, "12"},
        {"bool", "false", {}, click, "true"},
        {"boolPictured", "true", {{"checkable", "true"}}, click, "false"},
        {"button", "", {}, click, "true"},
        {"radio", "false", {}, click, "true"},
        {"combo", "b", {{"Values", "|a|b|c"}}, [](QWidget& w) { activate(w, 2); }, "c"},
        {"combo", "b", {}, [](QWidget& w) { activate(w, 1); }, "from the source"},
        {"odColor", "红", {}, [](QWidget& w) { activate(w, as<QComboBox>(w).findText("蓝")); }, "蓝"},
        {"linetype", "ByLayer", {{"Values", ";ByLayer;Dash"}}, [](QWidget& w) { activate(w, 1); }, "Dash"},
        {"lineweight", "默认", {}, [](QWidget& w) { activate(w, as<QComboBox>(w).findText("0.25 mm")); }, "0.25 mm"},
        {"transparency", "0", {}, [](QWidget& w) { activate(w, as<QComboBox>(w).findText("50")); }, "50"},
        {"folder", "/", {}, [](QWidget& w) { typeInto(*w.findChild<QLineEdit*>(), "/tmp"); }, "/tmp"},
        {"bool", "*多种*", {}, [](QWidget& w) { typeInto(*as<QComboBox>(w).lineEdit(), "true"); }, "true"},
    };

    WfPropertyModel model;
    QStringList sent;
    model.setApplyCallback([&](const QString& path, const QString& value) {
        sent << path + '=' + value;
        return true;
    });
    model.setValuesCallback([](const QString& path, QStringList& values, QStringList&) {
        values = path.endsWith("/combo11") ? QStringList{"b", "from the source"} : QStringList();
        return !values.isEmpty();
    });
    QString lines;
    int number = 0;
    const auto nameOf = [](const char* type, int number) { return type + QString::number(number); };
    for (const auto& [type, value, more, edit, result] : cases) {
        QString line = propertyLine("All", nameOf(type, number++), type, {{"Value", value}});
        for (const auto& [name, text] : more)
            line.replace(" />", QString(" %1=\"%2\" />").arg(name, text));
        lines += line;
    }
    ASSERT_TRUE(model.applyPropertyValue(wrapped(lines), "All"));
    QWidget host;
    auto* widgets = new WfPropertyWidgets(model, &host);
    widgets->buildPropertyWidgets("All", false);
    host.show();

    number = 0;
    for (const auto& [type, value, more, edit, result] : cases) {
        const QString path = "All/" + nameOf(type, number++);
        auto* control = host.findChild<QWidget*>(path);
        ASSERT_TRUE(control) << path.toStdString();
        QCoreApplication::processEvents();
        sent.clear();
        edit(*control);
        QCoreApplication::processEvents();
        ASSERT_FALSE(sent.isEmpty()) << path.toStdString();
        EXPECT_EQ(sent.first(), path + '=' + result);
    }
}

TEST_F(PropertyDialogs, ItemsKeepTheirPlacesWhileOthersComeAndGo) {
    WfPropertyModel model;
    const auto show = [&](const QStringList& names) {
        QString lines = propertyLine({}, "G", "category");
        for (const QString& name : names)
            lines += propertyLine("G", name, "string", {{"Hidden", propertyText(name == "hidden")}});
        model.applyPropertyValue(wrapped(lines), "G");
        QStringList shown;
        for (const auto& item : model.itemOfPath("G")->children)
            shown << item->content.name;
        return shown.join(' ');
    };
    EXPECT_EQ(show({"a", "b", "hidden", "c"}), "a b c");
    const QPersistentModelIndex last = model.indexOfPath("G/c");
    const QModelIndex stale = model.indexOfPath("G/b");
    EXPECT_EQ(show({"a", "c"}), "a c");
    EXPECT_EQ(last.row(), 1);
    EXPECT_FALSE(stale.data().isValid() || stale.parent().isValid());
    EXPECT_EQ(show({"a", "b", "c", "d"}), "a b c d");
    EXPECT_EQ(last.row(), 2);
    EXPECT_EQ(model.rowCount(), 1);

    EXPECT_FALSE(model.applyPropertyValue("<Properties>", "G"));
    EXPECT_EQ(last.data(), "c");

    const QString inlineLines =
        propertyLine("G", "a", "string") + propertyLine("G/a", "x", "string", {{"InlineWithParent", "1"}});
    model.applyPropertyValue(wrapped(inlineLines), "G");
    EXPECT_EQ(model.indexOfPath("G/a/x").parent(), model.indexOfPath("G"));
}

TEST_F(PropertyDialogs, AListOfPicturesHasOneForEachValue) {
    const char* list = ":true=:/a.png:false=:/b.png";
    EXPECT_EQ(pictureOf(list, "true"), ":/a.png");
    EXPECT_EQ(pictureOf(list, "false"), ":/b.png");
    EXPECT_EQ(pictureOf(list, "*"), "");
    EXPECT_EQ(pictureOf(":/a.png", "true"), ":/a.png");
}

TEST_F(PropertyDialogs, AGridHasARowForEachWholeGroupAndFollowsRowByRow) {
    WfPropertyModel model;
    const auto row = [](const QString& path, const QString& value) {
        return propertyLine(path, "A", "string", {{"Value", value}}) + propertyLine(path + "/part", "B", "bool");
    };
    const auto show = [&](const QString& lines) {
        model.applyPropertyValue(wrapped(propertyLine({}, "T", "grid") + lines), "T");
    };
    show(row("T/1", "one") + row("T/2", "two") + propertyLine("T/3", "A", "string") + row("T/2/inner", "deep"));
    WfGridProxyModel table(model, "T", nullptr);
    ASSERT_EQ(table.rowCount(), 2);
    EXPECT_EQ(table.columnCount(), 2);
    EXPECT_EQ(table.headerData(1, Qt::Horizontal, Qt::DisplayRole), "B");
    EXPECT_EQ(table.index(0, 0, table.index(1, 0)).data(), "deep");
    EXPECT_EQ(table.rowPath(table.index(1, 1)), "T/2");

    const QPersistentModelIndex second = table.index(1, 0);
    const QModelIndex stale = table.index(0, 0);
    show(row("T/0", "zero") + row("T/2", "changed") + row("T/4", "four"));
    EXPECT_EQ(second.row(), 1);
    EXPECT_EQ(second.data(), "changed");
    EXPECT_EQ(table.rowCount(second), 0);
    EXPECT_EQ(table.index(2, 0).data(), "four");
    EXPECT_FALSE(stale.parent().isValid() || table.mapToSource(stale).isValid());
    show({});
    EXPECT_EQ(table.rowCount(), 0);
    EXPECT_EQ(table.columnCount(), 2);
}

/// A table whose rows leave when they are switched off, and a button that ends the dialog.
struct Rows : OdPropSource {
    bool getXml(QString& xml) override {
        xml += propertyLine("D", "T", "grid");
        for (const QString& name : names)
            xml += propertyLine("D/T/" + name, "On", "bool", {{"Value", "true"}});
        xml += propertyLine("D", "Buttons", "category", {{"Layout", "hor"}, {"Alignment", "right"}});
        xml += propertyLine("D/Buttons", "Ok", "button", {{"Enabled", propertyText(!names.isEmpty())}});
        return isReadable;
    }
    bool setValue(const QString& path, const QString& value, int& actions) override {
        if (value == kSetCurrent) {
            current = path;
            return false;
        }
        actions = path.endsWith("Ok") ? Accept : RefreshAll;
        names.removeOne(path.section('/', 2, 2));
        return true;
    }

    QStringList names{"a", "b", "c"};
    QString current;
    bool isReadable = true;
};

TEST_F(PropertyDialogs, AClickMayTakeItsOwnRowAway) {
    Rows rows;
    const QString id = services().openDialog("%ls - Rows");
    EXPECT_FALSE(services().popLayout(id));
    EXPECT_TRUE(services().pushLayout(id));
    EXPECT_TRUE(services().addSource(id, &rows, "D/T", {}, "title=Some Rows"));
    EXPECT_TRUE(services().popLayout(id));
    EXPECT_TRUE(services().addSource(id, &rows, "D/Buttons"));
    const AtNextDialog user([&](QDialog& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "properties_tests - Rows");
        EXPECT_EQ(dialog.findChild<QGroupBox*>()->title(), "Some Rows");
        auto& view = *dialog.findChild<QTreeView*>();
        auto& ok = *dialog.findChild<QPushButton*>("D/Buttons/Ok");
        const auto clickRow = [&](int row) {
            const QPoint place = view.visualRect(view.model()->index(row, 0)).center();
            Hand::click(*view.viewport(), place);
            QCoreApplication::processEvents();
        };
        clickRow(1);
        EXPECT_EQ(rows.names.join(' '), "a c");
        EXPECT_EQ(view.model()->rowCount(), 2);
        EXPECT_NE(rows.current, "D/T/b");
        clickRow(1);
        clickRow(0);
        EXPECT_FALSE(ok.isEnabled());
        rows.names << "d";
        services().refreshSources(id, &rows, false);
        ok.click();
    });
    EXPECT_TRUE(services().execDialog(id));
    EXPECT_TRUE(services().closeDialog(id));
    EXPECT_FALSE(services().closeDialog(id));
}

TEST_F(PropertyDialogs, ASourceThatCantBeReadLeavesNoTrace) {
    Rows rows;
    rows.isReadable = false;
    const QString id = services().openDialog("Rows");
    EXPECT_FALSE(services().addSource(id, &rows, "D/T"));
    EXPECT_FALSE(services().addSource(id, nullptr, "D/T"));
    EXPECT_FALSE(services().refreshSources(id, nullptr, false));
    services().closeDialog(id);
    EXPECT_FALSE(services().addSource(id, &rows, "D/T"));
    EXPECT_FALSE(services().execDialog(id));
}

} // namespace
