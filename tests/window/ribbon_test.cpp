#include "ribbon/bar.h"
#include "ribbon/category.h"
#include "ribbon/main_window.h"
#include "ribbon/pannel.h"
#include "ribbon/tool_button.h"
#include "ribbon/tool_tip.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/hand.h"

#include <QAction>
#include <QApplication>
#include <QHelpEvent>
#include <QMenu>
#include <QScreen>
#include <QTest>
#include <QTimer>

namespace {

class RibbonWidgets : public testing::Test {
protected:
    SARibbonToolButton* addButton(const QString& caption, const QString& toolTip = {}) {
        auto* action = new QAction(caption, panel);
        action->setToolTip(toolTip);
        return panel->addLargeAction(action);
    }

    void show(int width) {
        window.setGeometry(0, 0, width, 300);
        window.show();
        QApplication::processEvents();
    }

    static void hover(QWidget* button) {
        QHelpEvent event(QEvent::ToolTip, {}, {});
        QApplication::sendEvent(button, &event);
    }

    SARibbonMainWindow window;
    SARibbonCategory* page = window.ribbonBar()->addCategoryPage("Page");
    SARibbonPannel* panel = page->addPannel("Panel");
};

TEST_F(RibbonWidgets, ALongCaptionBreaksAndTheRibbonMakesRoom) {
    const QWidget* button = addButton("Restore the first layers");
    show(600);
    EXPECT_LT(button->width(), button->fontMetrics().horizontalAdvance("Restore the first layers"));
    EXPECT_GE(button->height(), button->sizeHint().height());
    EXPECT_LE(panel->height(), page->height());
}

TEST_F(RibbonWidgets, AButtonIsHiddenWithItsAction) {
    const QToolButton* button = addButton("One");
    show(600);
    for (const bool visible : {false, true}) {
        button->defaultAction()->setVisible(visible);
        EXPECT_EQ(button->isVisible(), visible);
    }
}

TEST_F(RibbonWidgets, AButtonIsNotLitAnyMoreWhenTheMouseLeftItForItsMenu) {
    QToolButton* button = addButton("Recent");
    QMenu menu;
    menu.addAction("One");
    button->defaultAction()->setMenu(&menu);
    show(600);
    button->setAttribute(Qt::WA_UnderMouse);
    QCursor::setPos(window.mapToGlobal(window.rect().bottomRight()));
    // Again and again: when the machine is slow, the hand slips after the menu has closed, and opens it once more.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, &menu, &QWidget::close);
    user.start(20);
    Hand::click(*button);
    EXPECT_FALSE(button->underMouse());
}

TEST_F(RibbonWidgets, InANarrowWindowTheArrowLeadsToTheLastButton) {
    const QWidget* last = nullptr;
    for (int i = 0; i < 20; ++i)
        last = addButton("Button");
    show(300);
    ASSERT_EQ(window.width(), 300);
    ASSERT_TRUE(last->visibleRegion().isEmpty());

    QToolButton* right = page->findChildren<QToolButton*>(QString(), Qt::FindDirectChildrenOnly).last();
    for (int clicks = 0; right->isVisible() && clicks < 20; ++clicks)
        right->click();
    EXPECT_FALSE(right->isVisible());
    EXPECT_EQ(last->visibleRegion(), QRegion(last->rect()));
}

TEST_F(RibbonWidgets, ButtonsTurnSmallWhileThatMakesThePageFit) {
    const QWidget* last = nullptr;
    for (int i = 0; i < 9; ++i)
        last = addButton("Go");
    show(300);
    EXPECT_EQ(last->visibleRegion(), QRegion(last->rect()));
    const int smallHeight = last->height();
    window.resize(800, window.height());
    EXPECT_TRUE(QTest::qWaitFor([&] { return last->height() > 2 * smallHeight; }));
}

TEST_F(RibbonWidgets, OneToolTipFollowsTheMouseBelowTheBarUntilAClick) {
    QWidget* first = addButton("First", QString("A long text. ").repeated(30));
    QWidget* second = addButton("Second", "Short.");
    QWidget* mute = addButton("Mute");
    show(600);

    hover(mute);
    EXPECT_FALSE(SARibbonToolTip::current());
    hover(first);
    const QPointer<SARibbonToolTip> tip = SARibbonToolTip::current();
    ASSERT_TRUE(tip);
    const QSize large = tip->size();
    hover(second);
    ASSERT_EQ(SARibbonToolTip::current(), tip);
    EXPECT_EQ(tip->title() + tip->text(), "SecondShort.");
    EXPECT_LT(tip->height(), large.height());
    EXPECT_LT(tip->width(), large.width());
    EXPECT_EQ(tip->pos(), QPoint(second->mapToGlobal({}).x(),
                                 window.ribbonBar()->mapToGlobal({0, window.ribbonBar()->height()}).y()));

    Hand::click(window);
    EXPECT_FALSE(SARibbonToolTip::current());
}

TEST_F(RibbonWidgets, AToolTipStaysOnTheScreenAndGoesAfterTheMouse) {
    QWidget* button = addButton("One");
    const QRect screen = window.screen()->geometry();
    showRibbonToolTip(screen.bottomRight(), "Title", "Text", {}, button);
    const QWidget* tip = SARibbonToolTip::current();
    EXPECT_TRUE(screen.contains(QRect(tip->pos(), tip->size())));

    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(button, &leave);
    EXPECT_TRUE(SARibbonToolTip::current());
    EXPECT_TRUE(waitFor([] { return !SARibbonToolTip::current(); }));
}

} // namespace
