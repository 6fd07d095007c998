/*
 * Drives measuring commands by a list of acts that a test notes before it starts the command. A
 * timer looks at the front act every millisecond; the act tells by its result whether its kind of
 * wait had come and it was done, and only then is it removed. Clicks, keys and checks of the hint
 * are noted through `atWait`, those for dialogs through `atDialog`, and both share the one list,
 * so their order holds across commands and dialogs. Acts left over at the end fail the test.
 */
#include "tests/core_support/measure_test.h"

#include "core/drawing/navigation.h"
#include "core/mainwindow/main_window.h"
#include "core/services/iq_quantity_table_system.h"
#include "tests/core_support/hand.h"

#include <QAbstractButton>
#include <QApplication>

MeasureTest::MeasureTest() {
    mainWindow().resize(1800, 1100); // With room for the docks that measuring opens.
    view().renderWidget()->setFixedSize(1280, 720);
    QApplication::processEvents();
    // 1280 / 320 = 720 / 180 = 4 pixels to a unit. Around (80, 40) that shows x from -80 to 240
    // and y from -50 to 130.
    gsView().setView({80, 40, 1}, {80, 40, 0}, OdGeVector3d::kYAxis, 320, 180);
    finishCameraMove(view());
    table().scaleManager()->markScaleSetForLayout(0);
    connect(&m_user, &QTimer::timeout, this, &MeasureTest::doNextAct);
    m_user.start(1);
}

MeasureTest::~MeasureTest() {
    EXPECT_EQ(m_acts.size(), 0u) << "the command ended early";
}

void MeasureTest::doNextAct() {
    // The act stays in front while it runs. The timer is silent until it returns, so an act that
    // runs an event loop isn't begun twice.
    if (!m_acts.empty() && !Hand::isBusy() && m_acts.front()())
        m_acts.pop_front();
}

void MeasureTest::atWait(std::function<void()> act, const QString& ofCommand) {
    m_acts.push_back([act, ofCommand] {
        const CommandState& state = tab().commandState();
        const bool isDue = state.awaits(InputWait::Point) && (ofCommand.isEmpty() || state.commandName == ofCommand);
        // Decided before the act, which may itself end the wait or the command.
        if (isDue)
            act();
        return isDue;
    });
}

void MeasureTest::atDialog(std::function<void(QDialog&)> act) {
    // Seen twice, since a dialog comes to the top for a moment between two that it opens.
    m_acts.push_back([act, seen = QPointer<QDialog>()]() mutable {
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        // The first look at a dialog compares it with null and only remembers it; the second finds
        // it equal and acts. Another dialog in between starts this anew, and without a dialog
        // nothing is due.
        const bool isDue = std::exchange(seen, dialog) == dialog && dialog;
        if (isDue)
            act(*dialog);
        return isDue;
    });
}

std::vector<double> MeasureTest::lengths() {
    std::vector<double> all;
    for (const WfQuantityDetailItem* item : table().items())
        all.push_back(std::round(item->value("length").toDouble() * 1e6) / 1e3);
    return all;
}

QAbstractButton* MeasureTest::button(const QWidget& parent, const QString& text) {
    for (QAbstractButton* candidate : parent.findChildren<QAbstractButton*>()) {
        if (candidate->text().startsWith(text))
            return candidate;
    }
    return nullptr;
}

QAbstractButton* MeasureTest::option(const QString& text) {
    return button(*console().drawToolbar(), text);
}

bool MeasureTest::shows(OdRgb color, const OdGePoint2d& near) {
    const QImage around = screen().copy(QRect(pixelOf(OdGePoint3d(near)) - QPoint(3, 3), QSize(7, 7)));
    // Smoothed lines are darker than their colour.
    const auto hasHue = [color](QRgb pixel) {
        // For yellow, a pixel of (180, 170, 20) agrees, while (180, 170, 90) has too much blue.
        const auto agrees = [](int shown, int wanted) { return wanted > 127 ? shown > 100 : shown < 60; };
        return agrees(qRed(pixel), qRed(color)) && agrees(qGreen(pixel), qGreen(color)) &&
               agrees(qBlue(pixel), qBlue(color));
    };
    for (int index = 0; index < 7 * 7; ++index) {
        if (hasHue(around.pixel(index % 7, index / 7)))
            return true;
    }
    return false;
}

void MeasureTest::clickAt(const std::vector<OdGePoint2d>& points) {
    for (const OdGePoint2d& at : points) {
        // One act for each point, so that each click waits until the command asks for a point
        // again.
        atWait([at] {
            point(at);
            click(pixelOf(OdGePoint3d(at)));
        });
    }
}

void MeasureTest::dragBetween(const OdGePoint2d& from, const OdGePoint2d& to) {
    atWait([=] { drag(pixelOf(OdGePoint3d(from)), pixelOf(OdGePoint3d(to)), Qt::LeftButton); });
}

void MeasureTest::pressKey(Qt::Key pressed) {
    atWait([pressed] { key(pressed); });
}

void MeasureTest::clickOption(const QString& text) {
    atWait([text] { Hand::click(*option(text), {8, option(text)->height() / 2}); });
}

void MeasureTest::rightClick() {
    // The middle of the render area, which is (80, 40) in the drawing.
    atWait([] { click({640, 360}, Qt::RightButton); });
}

void MeasureTest::escape() {
    atWait([] { tab().cancelCommand(); });
}

void MeasureTest::expectHint(const QString& part) {
    atWait([part] { EXPECT_TRUE(view().hintText().contains(part)) << qPrintable(view().hintText()); });
}
