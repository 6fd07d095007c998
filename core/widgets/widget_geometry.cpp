#include "core/widgets/widget_geometry.h"

#include "core/services/iq_application.h"
#include "core/services/settings.h"
#include "core/widgets/dpi_adaptation.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

namespace {

QString settingsGroup(const QString& name) {
    return name.isEmpty() ? "Ui" : "Ui/" + name;
}

QSize usableSize(const QString& name, QSize defaultSize, QSize screenSize) {
    const WfSettings settings(settingsGroup(name));
    const QSize saved(settings.value("w").toInt(), settings.value("h").toInt());
    const bool isLargeEnough = saved.expandedTo(defaultSize.boundedTo({400, 300})) == saved;
    // A window that filled the screen was maximised: that is no size to go back to.
    const bool fits = saved.width() < screenSize.width() && saved.height() <= screenSize.height();
    return isLargeEnough && fits ? saved : defaultSize;
}

} // namespace

void restoreWidgetGeometry(QWidget* widget, const QString& name, int defaultWidth, int defaultHeight) {
    if (!widget)
        return;
    const QSize screenSize = QGuiApplication::primaryScreen()->size();
    const QWidget* window = name.isEmpty() ? nullptr : dialogParent();
    const QRect frame = window ? QRect(window->pos(), window->size()) : QRect({}, screenSize);
    // At a large scale even the default size may leave no room for the buttons that close the window.
    const QSize size = fittedToScreen(widget, usableSize(name, {defaultWidth, defaultHeight}, screenSize));
    widget->setGeometry(frame.x() + (frame.width() - size.width()) / 2,
                        frame.y() + (frame.height() - size.height()) / 2, size.width(), size.height());
}

void saveWidgetGeometry(const QWidget* widget, const QString& name) {
    if (!widget)
        return;
    const QRect geometry = widget->geometry();
    WfSettings settings(settingsGroup(name));
    settings.setValue("w", geometry.width());
    settings.setValue("h", geometry.height());
    settings.setValue("x", geometry.x());
    settings.setValue("y", geometry.y());
}
