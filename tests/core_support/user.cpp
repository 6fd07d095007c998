/*
 * Does a list of noted steps by a timer that runs in whichever event loop is active, so that it
 * reaches into dialogs and waiting commands. Each step has a condition, asked until it holds, and
 * an act, which is done once. `walk()` turns the loop until the list is empty. When a step isn't
 * due in time, `giveUp()` fails the test and closes what is open, so that the nested loops return
 * to `walk()`.
 */
#include "tests/core_support/user.h"

#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/services/iq_application.h"
#include "tests/core_support/hand.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QTabBar>
#include <QWindow>
#include <QtTest/qtestkeyboard.h>
#include <gtest/gtest.h>

namespace {

constexpr int kPatienceMs = 60'000;

struct Spot {
    QWidget* widget = nullptr;
    QPoint position;
};

Spot spotOf(const QString& caption) {
    // Tabs come before buttons and need the whole caption, buttons only its start: "Layer" finds a
    // button "Layer..." but no tab "Layers". An `&` for a shortcut counts as part of a button's
    // text.
    for (QTabBar* bar : frontWindow().findChildren<QTabBar*>()) {
        for (int index = 0; bar->isVisible() && index < bar->count(); ++index) {
            if (bar->tabText(index) == caption)
                return {bar, bar->tabRect(index).center()};
        }
    }
    for (QAbstractButton* button : frontWindow().findChildren<QAbstractButton*>()) {
        // At the left, where a radio button has its circle.
        if (button->isVisible() && button->isEnabled() && button->text().startsWith(caption))
            return {button, {8, button->height() / 2}};
    }
    return {};
}

} // namespace

QWidget& frontWindow() {
    return QApplication::activeModalWidget() ? *QApplication::activeModalWidget() : *dialogParent();
}

bool User::walk() {
    m_patience.setRemainingTime(kPatienceMs);
    startTimer(1);
    // The last step leaves the list before its act, but that runs inside this call, so `walk()`
    // returns only after it.
    while (!m_steps.empty())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return !m_hasGivenUp;
}

void User::timerEvent(QTimerEvent* event) {
    if (Hand::isBusy())
        return;
    // Asked before the patience, so a step that is due is done even if it comes late.
    if (!m_steps.front().isDue()) {
        if (m_patience.hasExpired()) {
            killTimer(event->timerId());
            giveUp();
        }
        return;
    }
    // Taken out first: when the act opens a dialog, the timer in the dialog's loop must find the
    // next step in front.
    const std::function<void()> act = std::move(m_steps.front().act);
    m_steps.pop_front();
    // Each step has its own 60 seconds, counted from before the act of the previous one.
    m_patience.setRemainingTime(kPatienceMs);
    // A new timer, since this one is silent until the act returns.
    killTimer(event->timerId());
    if (!m_steps.empty())
        startTimer(1);
    act();
}

void User::giveUp() {
    ADD_FAILURE() << "waited in vain for " << qPrintable(m_steps.front().what) << " in the window "
                  << qPrintable(frontWindow().windowTitle());
    // Stays set, so later walks answer false as well.
    m_hasGivenUp = true;
    m_steps.clear();
    // `QDialog::done` is named outright to pass by an override that might ask or refuse. Each
    // dialog closed uncovers the one below, until no modal dialog is left.
    while (auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
        dialog->QDialog::done(QDialog::Rejected);
    getOdqConsole()->currentTab()->cancelCommand();
}

void User::then(std::function<void()> act) {
    m_steps.push_back({{}, [] { return true; }, std::move(act)});
}

void User::waitsFor(const QString& what, std::function<bool()> condition) {
    m_steps.push_back({what, std::move(condition), [] {}});
}

void User::clicks(const QString& caption) {
    m_steps.push_back({caption, [=] { return spotOf(caption).widget; },
                       [caption] {
                           // Looked for again, so no pointer is kept from the check.
                           const Spot spot = spotOf(caption);
                           Hand::click(*spot.widget, spot.position);
                       }});
}

void User::clicks(const QString& what, const Finder& find) {
    m_steps.push_back({what, [=] { return find() && find()->isVisible(); }, [find] { Hand::click(*find()); }});
}

void User::enters(const QString& text, const Finder& field) {
    m_steps.push_back({"a field for " + text, field, [=] {
                           QWidget& widget = *field();
                           type(widget, text);
                           press(widget, Qt::Key_Return);
                       }});
}

void User::turnWheelForward(QWidget& widget, const QPoint& position) {
    // 120 is one notch of the wheel.
    QWheelEvent event(widget.mapTo(widget.window(), position), widget.mapToGlobal(position), {}, {0, 120}, {}, {},
                      Qt::NoScrollPhase, false);
    QApplication::sendEvent(widget.window()->windowHandle(), &event);
}

void User::type(QWidget& field, const QString& text) {
    // Selects the old text, so that the first letter replaces it. An empty `text` leaves it there,
    // selected.
    press(field, Qt::Key_A, Qt::ControlModifier);
    for (const QChar letter : text)
        press(field, Qt::Key_unknown, {}, letter);
}

void User::press(QWidget& widget, Qt::Key key, Qt::KeyboardModifiers modifiers, const QString& text) {
    // There is no window manager that does it.
    QApplication::setActiveWindow(widget.window());
    widget.setFocus();
    QTest::sendKeyEvent(QTest::Click, &widget, key, text, modifiers);
}
