#include "core/widgets/dpi_adaptation.h"

#include <QEvent>

namespace {

/// Qt has already taken the device pixel ratio out of a screen's logical resolution.
double scaleOf(double dotsPerInch) {
    return dotsPerInch / 96;
}

} // namespace

double dpiScale(const QWidget* widget) {
    const QScreen* screen = widget->screen();
    return screen ? scaleOf(screen->logicalDotsPerInch()) : 1;
}

QSize scaledSize(const QWidget* widget, QSize size) {
    return size * dpiScale(widget);
}

QSize fittedToScreen(const QWidget* widget, QSize size) {
    // How large the frame is, the window manager tells only once it is shown.
    constexpr QSize kRoomForFrame(16, 48);
    const QScreen* screen = widget->screen();
    return screen ? size.boundedTo(screen->availableSize() - kRoomForFrame) : size;
}

WfAdaptationHandler::WfAdaptationHandler(QWidget* window, const QStringList& classNames)
    : QObject(window), m_classNames(classNames) {
    window->installEventFilter(this);
}

void WfAdaptationHandler::OnScreenLogicalDotsChanged(double dotsPerInch) {
    if (m_screen)
        rescale(scaleOf(dotsPerInch));
}

bool WfAdaptationHandler::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Show)
        return false;
    auto* window = static_cast<QWidget*>(watched);
    window->removeEventFilter(this);
    for (const QString& className : qAsConst(m_classNames))
        adaptChildren(className);
    recordWidget(window);
    attachToScreen(window->screen());
    return false;
}

void WfAdaptationHandler::adaptChildren(const QString& className) {
    for (QWidget* child : parent()->findChildren<QWidget*>()) {
        if (child->inherits(className.toLatin1()))
            recordWidget(child);
    }
}

void WfAdaptationHandler::recordWidget(QWidget* widget) {
    widget->updateGeometry();
    // On a page that hasn't been shown yet, a widget still has the size that it was born with.
    m_records.push_back({widget, widget->isVisibleTo(widget->window()) ? widget->size() : widget->sizeHint()});
}

void WfAdaptationHandler::attachToScreen(QScreen* screen) {
    if (!screen)
        return;
    m_screen = screen;
    connect(screen, &QScreen::logicalDotsPerInchChanged, this, &WfAdaptationHandler::OnScreenLogicalDotsChanged);
    OnScreenLogicalDotsChanged(screen->logicalDotsPerInch());
}

void WfAdaptationHandler::rescale(double scale) {
    for (const Record& record : m_records) {
        if (record.widget)
            record.widget->setMinimumSize(fittedToScreen(record.widget, record.size * scale));
    }
    emit dpiScaleChanged(scale);
}
