/*
 * Exercises the widget helpers against a running application, from message boxes and dialog
 * geometry to screen scaling and the texts of property lists. Calls that block in a modal dialog
 * are preceded by an AtNextDialog object whose callback checks the box and answers it. Tests that
 * need the main window or a drawing use the Widgets fixture, while the dialog builder and the text
 * conversions run as plain tests. The text tests convert in both directions, so that whatever a
 * list offers can be typed back in.
 */
#include "core/host/host_services.h"
#include "core/mainwindow/main_window.h"
#include "core/properties/dialogs/property_texts.h"
#include "core/services/prop_services.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/property_dialog.h"
#include "core/widgets/widget_geometry.h"
#include "kit/base/registry.h"
#include "tests/core_support/application_test.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

namespace {

using Widgets = ApplicationTest;

// The reference stays valid after the temporary smart pointers here are gone, because the registry
// keeps the object under its name.
OdPropServices& propServices() {
    return *OdPropServices::cast(odrxSysRegistry()->getAt("OdPropServices").get());
}

TEST_F(Widgets, AQuestionShowsNamesAsTheyAreAndEscapeIsNo) {
    // Set up before the question is asked, since askQuestion does not return until the box is
    // answered.
    const AtNextDialog user([](QDialog& box) {
        EXPECT_EQ(dynamic_cast<QMessageBox&>(box).textFormat(), Qt::PlainText);
        QTest::keyClick(&box, Qt::Key_Escape);
    });
    // Under Qt's automatic text format this name could be taken for an image tag and vanish from
    // the question.
    EXPECT_EQ(askQuestion("<img src=a>.dwg?"), QMessageBox::No);
}

TEST_F(Widgets, TheServicesMessageBoxAnswersTheIndexOfItsButton) {
    const AtNextDialog user([](QDialog& dialog) {
        auto& box = dynamic_cast<QMessageBox&>(dialog);
        EXPECT_EQ(box.icon(), QMessageBox::Warning);
        // The place of %ls is filled with the program name, while %1, which QString::arg would
        // replace, has to come through untouched.
        EXPECT_EQ(box.text(), "app_tests: 图纸 50%1");
        box.defaultButton()->click();
    });
    // Buttons count from 0, so clicking the default one and getting 1 shows that the entry written
    // with a tilde is the default.
    EXPECT_EQ(propServices().messageBox("%ls Warning", "%ls: 图纸 50%1", {"Yes", "~No"}), 1);
}

TEST_F(Widgets, ADialogOpensOverTheMainWindowInItsLastUsableSize) {
    // The centre of this window is (100 + 800, 50 + 450) = (900, 500), and the expected positions
    // below follow from it: a 500 by 400 dialog starts at (900 - 250, 500 - 200) = (650, 300).
    mainWindow().setGeometry(100, 50, 1600, 900);
    QDialog dialog;
    const auto restoredAfterSaving = [&](QSize size) {
        dialog.resize(size);
        saveWidgetGeometry(&dialog, "Plot");
        restoreWidgetGeometry(&dialog, "Plot", 550, 450);
        return dialog.geometry();
    };
    EXPECT_EQ(restoredAfterSaving({500, 400}), QRect(650, 300, 500, 400));
    // A saved size that is too small or too large to use gives way to the default of 550 by 450,
    // centred at (625, 275).
    EXPECT_EQ(restoredAfterSaving({20, 20}), QRect(625, 275, 550, 450));
    EXPECT_EQ(restoredAfterSaving({30000, 400}), QRect(625, 275, 550, 450));

    // Even a default larger than the screen must end up wholly on it.
    restoreWidgetGeometry(&dialog, {}, 30000, 30000);
    EXPECT_TRUE(dialog.screen()->geometry().contains(dialog.geometry()));
}

TEST_F(Widgets, ADialogThatDiesWhileItIsShownHearsNoMoreOfItsFields) {
    int heard = 0;
    auto* dialog = new WfDialog;
    auto* field = new QLineEdit(dialog);
    QObject::connect(field, &QLineEdit::editingFinished, [&heard] { ++heard; });
    dialog->show();
    QApplication::setActiveWindow(dialog);
    field->setFocus();
    // A line edit reports editingFinished when it loses focus, which deleting the dialog brings
    // about. Without focus here the count would stay 0 for the wrong reason.
    ASSERT_TRUE(field->hasFocus());
    delete dialog;
    EXPECT_EQ(heard, 0);
}

TEST_F(Widgets, AdaptationScalesFromTheRecordedSizesAndSkipsTheDead) {
    QWidget window;
    auto* button = new QPushButton(&window);
    auto* doomed = new QPushButton(&window);
    auto* label = new QLabel(&window);
    button->resize(80, 21);
    auto* handler = new WfAdaptationHandler(&window, {"QPushButton"});
    window.show();
    // Deleted after the handler was built and before the first scaling, so the handler must cope
    // with a button that is gone.
    delete doomed;
    // This density stands for a factor of 1, at which the sizes come out as they were recorded.
    const double dots = 96 * window.screen()->devicePixelRatio();
    handler->OnScreenLogicalDotsChanged(1.5 * dots);
    // 80 * 1.5 = 120 and 21 * 1.5 = 31.5, rounded up to 32.
    EXPECT_EQ(button->minimumSize(), QSize(120, 32));
    handler->OnScreenLogicalDotsChanged(dots);
    // Going back gives exactly 80 by 21, which holds only if scaling starts from the recorded size
    // and not from the last result.
    EXPECT_EQ(button->minimumSize(), QSize(80, 21));
    // The label's class is not in the handler's list, so its minimum size is left alone.
    EXPECT_EQ(label->minimumSize(), QSize(0, 0));
}

TEST(PropertyDialog, NestsRowsAndColumnsAndKeepsItsButtonsBelow) {
    WfPropertyDialog dialog;
    // Nested layouts alternate, a row first and then a column inside it.
    EXPECT_TRUE(qobject_cast<QHBoxLayout*>(dialog.addLayout()));
    EXPECT_TRUE(qobject_cast<QVBoxLayout*>(dialog.addLayout()));
    // Added while two nested layouts are open, yet it must land in the dialog's own layout, as the
    // second item below the content.
    dialog.addButtonBox(QDialogButtonBox::Ok);
    EXPECT_TRUE(dialog.popLayout() && dialog.popLayout());
    // The outermost layout cannot be popped, so a third call reports false.
    EXPECT_FALSE(dialog.popLayout());
    EXPECT_TRUE(qobject_cast<QDialogButtonBox*>(dialog.layout()->itemAt(1)->widget()));

    const AtNextDialog user([](QDialog& shown) { shown.findChild<QPushButton*>()->click(); });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
}

TEST(PropertyTexts, WhatTheListsOfferReadsBack) {
    QStringList colors = colorTexts() << "8"
                                      << "12,34,56"
                                      << "前景";
    // The entry that leads to a custom colour is not a colour itself and has nothing to read back.
    colors.removeOne("自定义...");
    for (const QString& text : colors)
        EXPECT_EQ(entityColorText(colorFromText(text).value()), text);
    for (const QString& text : lineweightTexts())
        EXPECT_EQ(lineweightText(lineweightFromText(text).value()), text);
    for (const QString& text : transparencyTexts())
        EXPECT_EQ(transparencyText(transparencyFromText(text)), text);
    EXPECT_EQ(colorToQColor(colorFromText("红").value()), QColor(Qt::red));
    EXPECT_EQ(lineweightText(lineweightByIndex(7)), "0.25 mm");
    // Half of 255 is 127.5, cut to 127.
    EXPECT_EQ(transparencyFromText("50").alpha(), 127);
}

TEST(PropertyTexts, WhatNoDrawingCanHoldIsRefused) {
    // Among these are the text for several values, numbers that are no colour index, a component
    // above 255 and triples with a part left out.
    for (const char* text : {"", "*多种*", "999", "-7", "0", "256,0,0", "1,2", "1,,2"})
        EXPECT_FALSE(colorFromText(text)) << text;
    EXPECT_FALSE(lineweightFromText("0.26 mm"));
    // Transparency has no empty result as the other two have, so a refusal shows in its method.
    EXPECT_EQ(transparencyFromText("101").method(), OdCmTransparency::kErrorValue);
}

TEST_F(Widgets, LinetypesAreOfferedByName) {
    const OdDbDatabasePtr drawing = getHostServices()->createDatabase();
    // A new drawing lists just Continuous here, although ByBlock can be looked up as a record too.
    EXPECT_EQ(linetypeNames(drawing, false), QStringList("Continuous"));
    EXPECT_EQ(recordDisplayName(findLinetype(drawing, "ByBlock")), "ByBlock");
    EXPECT_TRUE(findLinetype(drawing, "Dashed").isNull());
}

} // namespace
