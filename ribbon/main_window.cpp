/*
 * Puts the ribbon where QMainWindow has its menu bar and connects its window buttons, while a
 * FramelessHelper takes over moving, resizing and maximising. The window's margins tell whether
 * there is a border: makeRoomForBorder() sets them when the window's state changes, and
 * paintEvent() draws a line where they leave room.
 */
#include "ribbon/main_window.h"

#include "ribbon/bar.h"
#include "ribbon/frameless_helper.h"
#include "ribbon/window_button_group.h"

#include <QEvent>
#include <QFile>
#include <QPainter>

/// Outside of any namespace, as Qt demands. A static library's resources don't register by themselves.
static void registerThemes() {
    Q_INIT_RESOURCE(themes);
}

namespace {

QString readSheet(const char* name) {
    QFile file(QString(":/theme/resource/%1.qss").arg(name));
    // A sheet that can't be opened counts as empty, and the other one still applies.
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

const char* sheetOf(SARibbonMainWindow::RibbonTheme theme) {
    switch (theme) {
    case SARibbonMainWindow::Office2013Theme: return "office2013";
    case SARibbonMainWindow::WrenfelTheme: return "wrenfel";
    default: return "default";
    }
}

} // namespace

SARibbonMainWindow::SARibbonMainWindow(QWidget* parent, RibbonTheme theme)
    : QMainWindow(parent), m_ribbonBar(new SARibbonBar(this)) {
    // Before setRibbonTheme(), which reads its sheets from these resources.
    registerThemes();
    setRibbonTheme(theme);
    setMenuWidget(m_ribbonBar);
    makeRoomForBorder();

    // The window is its parent and deletes it.
    auto* frameless = new FramelessHelper(this, m_ribbonBar->titleArea());
    const SAWindowButtonGroup* buttons = m_ribbonBar->windowButtons();
    connect(buttons, &SAWindowButtonGroup::minimizeClicked, this, &QWidget::showMinimized);
    connect(buttons, &SAWindowButtonGroup::maximizeClicked, frameless, &FramelessHelper::toggleMaximized);
    connect(buttons, &SAWindowButtonGroup::closeClicked, this, &QWidget::close);
    connect(this, &QWidget::windowTitleChanged, m_ribbonBar->titleArea(), qOverload<>(&QWidget::update));
}

/// A maximised window needs no border, and its buttons shall reach the corner of the screen.
void SARibbonMainWindow::makeRoomForBorder() {
    const int border = isMaximized() || isFullScreen() ? 0 : 1;
    setContentsMargins(border, border, border, border);
}

void SARibbonMainWindow::changeEvent(QEvent* event) {
    if (event->type() == QEvent::WindowStateChange)
        makeRoomForBorder();
    QMainWindow::changeEvent(event);
}

void SARibbonMainWindow::paintEvent(QPaintEvent* event) {
    QMainWindow::paintEvent(event);
    if (contentsMargins().isNull())
        return;
    QPainter painter(this);
    painter.setPen("#A9B4C2");
    // The outline reaches one pixel beyond the rectangle's width and height: in a window of 640 by
    // 400 it must be 639 by 399 to stay inside.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void SARibbonMainWindow::setRibbonTheme(RibbonTheme theme) {
    // Replaces the whole sheet, so nothing of the previous theme stays. The theme comes last
    // because later rules win over equally specific ones.
    m_ribbonBar->setStyleSheet(readSheet("common") + readSheet(sheetOf(theme)));
}
