#include "core/properties/dock/measure_layer_edit.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/widgets/draw_toolbar_widget.h"
#include "core/widgets/height_inputs.h"
#include "core/widgets/icon_pickers.h"
#include "core/widgets/multi_check_combo_box.h"
#include "core/widgets/page_panel_widget.h"
#include "core/widgets/style_pickers.h"
#include "tests/core_support/hand.h"
#include "tests/window/window_test.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTabWidget>
#include <QTest>
#include <QTimer>
#include <QWheelEvent>

namespace {

using InputWidgets = WindowTest;

/// There is no window manager that does it.
void focus(QWidget& widget) {
    QApplication::setActiveWindow(widget.window());
    widget.setFocus();
}

bool turnWheel(QWidget& widget, QPoint angle, Qt::KeyboardModifiers modifiers = {}) {
    QWheelEvent event({}, {}, {}, angle, {}, modifiers, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&widget, &event);
    return event.isAccepted();
}

TEST_F(InputWidgets, TheWheelStepsOnlyWithTheFocus) {
    QWidget form;
    QLineEdit other(&form);
    WfIntSpinBox box(&form);
    QSpinBox plain(&form);
    box.setMaximum(5000);
    form.show();
    focus(other);
    EXPECT_FALSE(turnWheel(box, {0, 120}));
    EXPECT_FALSE(turnWheel(plain, {0, 120}));
    EXPECT_EQ(box.value() + plain.value(), 0);

    focus(box);
    turnWheel(box, {0, 60});
    turnWheel(box, {0, 60});
    turnWheel(box, {0, 120}, Qt::ControlModifier);
    turnWheel(box, {0, 120}, Qt::ShiftModifier);
    turnWheel(box, {0, 120}, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(turnWheel(box, {120, 0}));
    EXPECT_EQ(box.value(), 1111);
}

TEST_F(InputWidgets, APointIsAPointWhateverTheDesktopSpeaks) {
    const QLocale usual;
    const struct {
        QLocale::Language language;
        const char* typed;
        double value;
        const char* shown;
    } cases[] = {{QLocale::German, "2.5", 2.5, "2.50"},
                 {QLocale::German, "2,5", 2.5, "2.50"},
                 {QLocale::English, "2.5", 2.5, "2.50"},
                 {QLocale::English, "1,2505", 1.25, "1.25"}};
    for (const auto& [language, typed, value, shown] : cases) {
        QLocale::setDefault(language);
        WfDoubleSpinBox box;
        box.setMaximum(5000);
        box.selectAll();
        QTest::keyClicks(&box, typed);
        QTest::keyClick(&box, Qt::Key_Return);
        EXPECT_EQ(box.value(), value) << typed << " in " << qPrintable(QLocale().name());
        EXPECT_EQ(box.text(), shown);
    }
    QLocale::setDefault(usual);
}

TEST_F(InputWidgets, WhatMayBeAThousandGivesTheOldNumberBackAndSaysWhyUnlessTheFieldHasGone) {
    for (const bool isEntered : {false, true}) {
        QDialog form(&mainWindow());
        WfDoubleSpinBox box(&form);
        box.setDecimals(4);
        box.setValue(7.5);
        form.show();
        focus(box);
        box.selectAll();
        QTest::keyClicks(&box, "1,250");
        if (isEntered) {
            bool isExplained = false;
            const AtNextDialog user([&](QDialog& message) {
                isExplained = true;
                message.accept();
            });
            QTest::keyClick(&box, Qt::Key_Return);
            EXPECT_TRUE(waitFor([&] { return isExplained; }));
        } else {
            form.reject();
            QCoreApplication::processEvents();
            EXPECT_FALSE(QApplication::activeModalWidget());
        }
        EXPECT_EQ(box.value(), 7.5);
    }
}

TEST_F(InputWidgets, ANumberFieldCommitsWhenItIsLeft) {
    const struct {
        const char* typed;
        QVariant value;
        const char* shown;
        QVariantList emitted;
    } cases[] = {
        {"3.14159", 3.14159, "3.14m", {3.14}},
        {"12.35", 12.346, "12.35m", {}},
        {"2*3", 12.346, "12.35m", {}},
        {"1,5", 1.5, "1.50m", {1.5}},
        {"200m", 200, "200.00m", {200}},
        {"200 m", 200, "200.00m", {200}},
        {"200mm", 12.346, "12.35m", {}},
        {"2m50", 12.346, "12.35m", {}},
        {"200cm", 12.346, "12.35m", {}},
        {"nan", 12.346, "12.35m", {}},
        {"10000.4", 10000.4, "10000.40m", {10000.4}},
        {"10000.6", 10000, "10000.00m", {10000}},
        {"-1", 0.5, "0.50m", {0.5}},
        {"=sum(a)", "=sum(a)", "=sum(a)", {"=sum(a)"}},
        {"", {}, "", {QVariant()}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        QWidget form;
        QLineEdit other(&form);
        WfCalculateLineEdit field(&form, 0.5, 10000, 1, false, true);
        auto& edit = *field.findChild<QLineEdit*>();
        field.setSuffix("m");
        field.setCalculatedValue(12.346);
        QVariantList emitted;
        QObject::connect(&field, &WfCalculateLineEdit::editingFinished, [&](const QVariant& v) { emitted << v; });
        form.show();
        focus(field);
        ASSERT_EQ(edit.text(), "12.35");
        edit.setText(c.typed);
        QTest::keyClick(&edit, Qt::Key_Return);
        focus(other);
        EXPECT_TRUE(field.calculatedValue() == c.value);
        EXPECT_EQ(edit.text(), c.shown);
        EXPECT_TRUE(emitted == c.emitted);
    }
}

TEST_F(InputWidgets, HeightsMayBeOfAnySizeAboveNothing) {
    const struct {
        const char *typed, *shown, *higher, *muchLower;
        double height;
    } cases[] = {{"0.35", "0.35", "0.39", "0.13", 0.35},
                 {"0.000123456", "0.000123", "0.00014", "0.00005", 0.000123456},
                 {"12.345", "12.3", "14", "5", 12.345},
                 {"1234567.8", "1234568", "1400000", "500000", 1234567.8},
                 {"0", "7", "7.7", "2.7", 7}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        QWidget form;
        QLineEdit other(&form);
        WfHeightSpinBox box(&form);
        WfHeightEdit field(&form);
        box.setValue(7);
        field.setCalculatedValue(7.0);
        form.show();
        for (QWidget* input : std::initializer_list<QWidget*>{&box, &field}) {
            auto& edit = *input->findChild<QLineEdit*>();
            focus(*input);
            edit.selectAll();
            QTest::keyClicks(&edit, c.typed);
            focus(other);
            EXPECT_EQ(edit.text(), c.shown);
            EXPECT_EQ(input == &box ? box.value() : field.calculatedValue().toDouble(), c.height);
            focus(*input);
            QTest::keyClick(&edit, Qt::Key_Return);
            EXPECT_EQ(input == &box ? box.value() : field.calculatedValue().toDouble(), c.height) << "Enter";
            focus(*input);
            turnWheel(*input, {0, 120});
            EXPECT_EQ(edit.text(), c.higher);
            turnWheel(*input, {0, -120});
            turnWheel(*input, {0, -120}, Qt::ControlModifier);
            EXPECT_EQ(edit.text(), c.muchLower);
        }
    }
}

TEST_F(InputWidgets, PartsOfANotchMakeOneStepTogetherAndRoundNothing) {
    QWidget form;
    WfCalculateLineEdit field(&form);
    field.setCalculatedValue(0.123456);
    form.show();
    focus(field);
    turnWheel(field, {0, 60});
    EXPECT_EQ(field.calculatedValue(), 0.123456);
    turnWheel(field, {0, 60});
    EXPECT_EQ(field.calculatedValue(), 1.12);
}

TEST_F(InputWidgets, MarksStayOffTheDrawingsOwnLayers) {
    WfMeasureLayerEdit edit;
    edit.setLayerNames({"Marks", "Other"}, {}, {"0"});
    const QSignalSpy changes(&edit, &WfMeasureLayerEdit::sig_valueChanged);
    const auto enter = [&](const QString& name) {
        auto* combo = edit.findChild<QComboBox*>();
        combo->setEditText(name);
        QFocusEvent leave(QEvent::FocusOut);
        QApplication::sendEvent(combo, &leave);
        return edit.layerName();
    };
    for (const char* refused : {"0", "A<B", " "})
        EXPECT_EQ(enter(refused), "Marks");
    EXPECT_EQ(changes.size(), 0);
    EXPECT_EQ(enter(" Pipes "), "Pipes");
    EXPECT_EQ(changes.size(), 1);
}

TEST_F(InputWidgets, AClickAnywhereInARowTicksItAndKeepsTheListOpen) {
    WfMultiCheckComboBox box;
    box.setLabelContentItems(3, 2);
    EXPECT_EQ(box.displayText(), "分类；面积");
    box.show();
    box.showPopup();
    const QSignalSpy activated(&box, qOverload<int>(&QComboBox::activated));
    const int perimeterRow = box.view()->visualRect(box.model()->index(1, 0)).center().y();
    Hand::click(*box.view()->viewport(), {box.width() / 2, perimeterRow});
    EXPECT_EQ(box.checkedValue().toInt(), 7);
    EXPECT_EQ(activated.size(), 1);
    EXPECT_TRUE(box.view()->isVisible());
    box.setCheckedValue(0);
    EXPECT_EQ(box.displayText(), "无");
}

TEST_F(InputWidgets, OnlyALeftClickOpensAPicker) {
    WfColorLabel color;
    WfIconLabel icon;
    int dialogs = 0;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        QWidget* dialog = Hand::isBusy() ? nullptr : QApplication::activeModalWidget();
        dialogs += dialog && dialog->close();
    });
    user.start(1);
    for (QWidget* label : std::initializer_list<QWidget*>{&color, &icon}) {
        label->resize(60, 30);
        label->show();
        const QPoint middle = label->rect().center();
        dialogs = 0;
        Hand::click(*label, middle, Qt::RightButton);
        Hand::drag(*label, middle, {middle.x(), label->height() + 10});
        EXPECT_EQ(dialogs, 0) << label->metaObject()->className();
        Hand::click(*label);
        EXPECT_EQ(dialogs, 1) << label->metaObject()->className();
    }
}

TEST_F(InputWidgets, OptionsScrollWhereTheDrawingsLeaveThemNoRoom) {
    QTabWidget drawings;
    auto* toolbar = new WfDrawToolbarWidget(drawings);
    QWidget options;
    options.setFixedSize(120, 300);
    for (const auto& [height, isWhole] : {std::pair(200, false), {600, true}}) {
        drawings.resize(400, height);
        drawings.show();
        toolbar->attach(options);
        QApplication::processEvents();
        EXPECT_LE(toolbar->geometry().bottom(), height);
        EXPECT_EQ(toolbar->height() > options.height(), isWhole);
        EXPECT_GE(toolbar->width(), options.width());
    }
    options.setParent(nullptr);
}

TEST_F(InputWidgets, OneLegendIsSelectedAcrossAllGroups) {
    const QString folder = ":/legend/images/legend_pics/";
    WfIconLabel label;
    label.setIconPath(folder + "5/rocket_red.png");
    label.show();
    const QSignalSpy changes(&label, &WfIconLabel::icon_path_changed);
    const AtNextDialog user([&](QDialog& dialog) {
        auto* pages = dialog.findChild<WfPagePanelWidget*>();
        EXPECT_EQ(pages->pageCount(), 8);
        EXPECT_EQ(pages->currentPageIndex(), 4);
        pages->setCurrentPage(7);
        Hand::click(*pages->pageAt(7)->findChild<WfIconPanelWidget*>(), {80, 80});
        dialog.accept();
    });
    Hand::click(label);
    EXPECT_EQ(label.iconPath(), folder + "8/hamburger_cyan.png");
    EXPECT_EQ(changes.size(), 1);
}

} // namespace
