#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/panel/classification_panel.h"
#include "core/quantity/panel/collect_table_dialog.h"
#include "core/quantity/panel/collect_tree.h"
#include "core/quantity/panel/table_tab.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/widgets/message_boxes.h"
#include "tests/core_support/console_test.h"
#include "tests/core_support/printers.h"

#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QTabWidget>
#include <QToolButton>
#include <QtTest/qtestkeyboard.h>

namespace {

WfClassificationPanel& classification() {
    return *getIqConsole()->drawToolbar()->findChild<WfClassificationPanel*>();
}

class SummaryOfADrawing : public ConsoleTest {
protected:
    SummaryOfADrawing() {
        classification().showCollectTable();
        document.options()->setValue("category", "墙");
        addCount();
        summary.recompute();
    }

    static void addCount() { addItem(WfItemType::count)->createSubItem(WfItemType::count); }

    static WfQuantityCollectTableDialog& dialog() {
        return *dialogParent()->findChild<WfQuantityCollectTableDialog*>();
    }
    static int pageCount() { return dialog().findChild<QTabWidget*>()->count(); }

    static void closeTheDrawing() {
        const auto dontSave = [] {
            if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget()))
                box->button(QMessageBox::No)->click();
        };
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, dontSave);
        user.start(1);
        EXPECT_TRUE(console().closeDatabase(console().currentDatabase()));
    }

    WfQuantityModel& document = *getIqQuantityTableSystem()->currentModel();
    WfQuantityCollectTable& summary = *document.collectTable(0);
};

TEST_F(SummaryOfADrawing, ClosesAtEscWhichIsAShortcutOfTheConsoleAsWell) {
    dialogParent()->show();
    QApplication::setActiveWindow(&dialog());
    ASSERT_TRUE(dialog().isVisible());
    QTest::keyClick(dialog().findChild<WfQuantityCollectTableTree*>(), Qt::Key_Escape);
    EXPECT_FALSE(dialog().isVisible());
}

TEST_F(SummaryOfADrawing, KeepsTheKeysFromWhatIsSelectedInTheDrawing) {
    WfQuantityColumnManager& columns = *summary.columnManager();
    std::unique_ptr<WfQuantityColumn> price = columns.createColumn("单价");
    price->setDataType(WfQuantityColumn::kNumber);
    columns.addColumn(std::move(price));
    summary.row(0, 0)->setValue("单价", 5);
    QApplication::setActiveWindow(&dialog());
    auto& tree = *dialog().findChild<WfQuantityCollectTableTree*>();
    tree.setFocus();
    for (const char* code : {"单价", "count"}) {
        tree.setCurrentIndex(tree.model()->index(0, columns.indexOfColumn(code)));
        QKeyEvent question(QEvent::ShortcutOverride, Qt::Key_Delete, {});
        question.ignore();
        QCoreApplication::sendEvent(&tree, &question);
        ASSERT_TRUE(question.isAccepted()) << "Del would delete the measurement: " << code;
        QTest::keyClick(&tree, Qt::Key_Delete);
    }
    EXPECT_FALSE(summary.row(0, 0)->value("单价").isValid());

    const AtNextDialog user([](QDialog& opened) {
        EXPECT_EQ(opened.parentWidget(), &dialog()) << opened.windowTitle().toStdString();
        opened.reject();
    });
    showInformationMessage("The keys go back to the summary.");
}

TEST_F(SummaryOfADrawing, GoesOnlyWhenTheUserAgreesThatItsEntriesGo) {
    WfQuantityCollectTable* own = document.addCollectTable();
    own->setGroupFields({"subject"});
    own->recompute();
    own->addManualRow({"by hand"}, 0);
    dialog().showTable(own);
    for (const int answer : {QMessageBox::No, QMessageBox::Yes}) {
        EXPECT_EQ(pageCount(), 2);
        const AtNextDialog user([=](QDialog& opened) {
            auto& box = dynamic_cast<QMessageBox&>(opened);
            EXPECT_TRUE(box.text().contains("其中 1 行")) << box.text().toStdString();
            EXPECT_EQ(box.defaultButton(), box.button(QMessageBox::No));
            box.button(QMessageBox::StandardButton(answer))->click();
        });
        for (QAction* action : dialog().findChildren<QAction*>())
            if (action->text() == "删除汇总表")
                action->trigger();
    }
    EXPECT_EQ(pageCount(), 1);
}

struct Opener {
    const char* name;
    const char* text;
    std::function<QWidget*()> place;
};

void PrintTo(const Opener& opener, std::ostream* out) {
    *out << opener.name;
}

struct ClosedUnder : SummaryOfADrawing, testing::WithParamInterface<Opener> {};

TEST_P(ClosedUnder, ADialogThatClosesToo) {
    const auto close = [](QDialog&) { QMetaObject::invokeMethod(qApp, closeTheDrawing, Qt::QueuedConnection); };
    const AtNextDialog user(close);
    for (auto* button : GetParam().place()->findChildren<QToolButton*>())
        if (button->text() == GetParam().text || button->toolTip() == GetParam().text)
            QMetaObject::invokeMethod(button, "click", Qt::QueuedConnection);
    EXPECT_TRUE(waitFor([] { return console().openDatabases().isEmpty() && !QApplication::activeModalWidget(); }));
    EXPECT_EQ(pageCount(), 0);
}

QWidget* dockPage() {
    return dialogParent()->findChild<WfQuantityTableTab*>();
}
QWidget* summaryDialog() {
    return dialogParent()->findChild<WfQuantityCollectTableDialog*>();
}
QWidget* classificationPanel() {
    return &classification();
}

INSTANTIATE_TEST_SUITE_P(
    , ClosedUnder,
    testing::Values(Opener{"NewColumn", "新建列", dockPage}, Opener{"Columns", "列管理", dockPage},
                    Opener{"Export", "导出Excel", dockPage}, Opener{"SummaryExport", "导出Excel", summaryDialog},
                    Opener{"NewRow", "新增分类", summaryDialog}, Opener{"NewTable", "新建汇总表", summaryDialog},
                    Opener{"NewOwnColumn", "新建列", summaryDialog}, Opener{"OwnColumns", "列管理", summaryDialog},
                    Opener{"Settings", "分类面板设置", classificationPanel}),
    [](const auto& info) { return std::string(info.param.name); });

TEST_F(SummaryOfADrawing, FollowsOtherDataAndOtherDrawings) {
    auto& fields = *document.findChild<WfDrawToolbarData*>();
    WfQuantityColumnManager& columns = *document.detailTable()->columnManager();
    std::unique_ptr<WfQuantityColumn> floor = columns.createColumn("楼层");
    floor->setDefaultValue("1F");
    columns.addColumn(std::move(floor));
    fields.setFields({"楼层"}, {"count"});
    addCount();
    document.collectTable(1)->recompute();
    EXPECT_EQ(fields.currentValue("count"), 1.0);
    EXPECT_EQ(pageCount(), 2);
    columns.findColumn("楼层")->setCode("层");
    EXPECT_EQ(fields.classifyFields(), QStringList{"层"});
    EXPECT_EQ(fields.currentValue("count"), 1.0);

    document.load(drawing); // There is no file, so that all goes.
    EXPECT_EQ(fields.classifyFields(), QStringList{"category"});
    EXPECT_EQ(pageCount(), 1);
    document.announceLayout(7);
    QCoreApplication::processEvents();

    addDrawing("/plans/Other.dwg");
    EXPECT_NE(getIqQuantityTableSystem()->currentModel(), &document);
    EXPECT_EQ(pageCount(), 1);
    closeTheDrawing();
    closeTheDrawing();
    EXPECT_EQ(pageCount(), 0);
}

TEST_F(SummaryOfADrawing, ALongNameWidensNoField) {
    dialogParent()->show();
    auto& fields = *document.findChild<WfDrawToolbarData*>();
    const int width = classification().sizeHint().width();
    fields.setCurrentValue("category", QString(200, u'墙'));
    fields.setFields({"category"}, {});
    EXPECT_TRUE(waitFor([] { return classification().findChild<QComboBox*>()->currentText().size() == 200; }));
    EXPECT_EQ(classification().sizeHint().width(), width);
}

TEST_F(SummaryOfADrawing, ThePanelShowsWhatItsRowHasInAList) {
    std::unique_ptr<WfQuantityColumn> surface = summary.columnManager()->createColumn("面层");
    surface->setDataType(WfQuantityColumn::kList);
    surface->setListValues({{"", {"瓷砖"}}});
    summary.columnManager()->addColumn(std::move(surface));
    summary.row(0, 0)->setValue("面层", "瓷砖");
    document.findChild<WfDrawToolbarData*>()->setFields({"category"}, {"面层"});
    EXPECT_TRUE(waitFor([] { return classification().findChildren<QLabel*>().last()->text() == "瓷砖"; }));
}

TEST_F(SummaryOfADrawing, AFieldTakesWhatIsTypedAndRefusesWhatNoItemCanHave) {
    document.findChild<WfDrawToolbarData*>()->setFields({"category", "thick", "_layernm"}, {"count"});
    document.detailTable()->readDrawingLayers(*drawing);
    QCoreApplication::processEvents();
    const auto enter = [&](int row, const QString& text) {
        auto* field = classification().findChildren<WfCategoryComboBox*>()[row];
        field->lineEdit()->setText(text);
        field->lineEdit()->setModified(true);
        emit field->lineEdit()->editingFinished();
        QCoreApplication::processEvents();
        return field->currentText();
    };
    EXPECT_EQ(enter(0, " 墙体 "), "墙体");
    EXPECT_EQ(enter(1, "=0.1*2"), "0.2");
    EXPECT_EQ(enter(1, "inf"), "0.2");
    EXPECT_EQ(enter(1, ""), "");
    EXPECT_FALSE(document.options()->value("thick").isValid());
    EXPECT_EQ(enter(2, "0"), ""); // The drawing has that layer.
}

} // namespace
