#include "ribbon/tool_tip.h"

#include "ribbon/metrics.h"

#include <QApplication>
#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QPointer>
#include <QScreen>

namespace {

constexpr int kHideDelayMs = 300;

QPointer<SARibbonToolTip> latestToolTip;

int lifeTimeMs(const QString& text) {
    return 120'000 + 40 * std::max(0, text.size() - 100);
}

} // namespace

SARibbonToolTip::SARibbonToolTip(QWidget* parent)
    : QFrame(parent, Qt::ToolTip | Qt::BypassGraphicsProxyWidget), m_title(new QLabel), m_icon(new QLabel),
      m_text(new QLabel) {
    setObjectName("qtntooltip_label");
    setAttribute(Qt::WA_DeleteOnClose);
    m_title->setObjectName("Title");
    m_title->setTextFormat(Qt::PlainText);
    m_text->setWordWrap(true);

    const int padding = scaledRibbonPixels(this, RibbonMetrics::padding);
    auto* grid = new QGridLayout(this);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setContentsMargins(3 * padding, 3 * padding, 3 * padding, 3 * padding);
    grid->setSpacing(2 * padding);
    grid->addWidget(m_title, 0, 0, 1, 2);
    grid->addWidget(m_icon, 1, 0, Qt::AlignTop);
    grid->addWidget(m_text, 1, 1, Qt::AlignTop);

    for (QTimer* timer : {&m_hideTimer, &m_lifeTimer})
        connect(timer, &QTimer::timeout, this, &QWidget::close);
    qApp->installEventFilter(this);
}

SARibbonToolTip* SARibbonToolTip::current() {
    return latestToolTip && latestToolTip->isVisible() ? latestToolTip.data() : nullptr;
}

QString SARibbonToolTip::title() const {
    return m_title->text();
}

QString SARibbonToolTip::text() const {
    return m_text->text();
}

void SARibbonToolTip::refill(const QString& title, const QString& text, const QIcon& icon) {
    ensurePolished();
    m_title->setText(title);
    m_icon->setPixmap(icon.pixmap(scaledRibbonPixels(this, RibbonMetrics::largeIcon)));
    m_icon->setVisible(!icon.isNull());
    m_text->setText(text);
    const int unwrapped = m_text->fontMetrics().size(0, text).width() + 1;
    const int width = std::min(unwrapped, scaledRibbonPixels(this, RibbonMetrics::toolTipTextWidth));
    // The label never answers less than its least height, which is still that of the previous text.
    m_text->setMinimumSize(0, 0);
    m_text->setFixedSize(width, m_text->heightForWidth(width));
    layout()->activate();

    m_hideTimer.stop();
    m_lifeTimer.start(lifeTimeMs(text));
}

void SARibbonToolTip::placeAt(QPoint point, const QWidget* widget) {
    const QScreen* screen = QGuiApplication::screenAt(point);
    const QRect room = (screen ? screen : widget->screen())->geometry();
    move(std::max(room.left(), std::min(point.x(), room.right() + 1 - width())),
         std::max(room.top(), std::min(point.y(), room.bottom() + 1 - height())));
}

void SARibbonToolTip::scheduleHide() {
    if (!m_hideTimer.isActive())
        m_hideTimer.start(kHideDelayMs);
}

bool SARibbonToolTip::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::FocusIn:
    case QEvent::FocusOut:
    case QEvent::WindowActivate:
    case QEvent::WindowDeactivate:
    case QEvent::Wheel: close(); break;
    case QEvent::Leave: scheduleHide(); break;
    default: break;
    }
    return false;
}

void showRibbonToolTip(QPoint point, const QString& title, const QString& text, const QIcon& icon, QWidget* widget) {
    SARibbonToolTip* tip = SARibbonToolTip::current();
    if (text.isEmpty()) {
        if (tip)
            tip->scheduleHide();
        return;
    }
    if (!tip)
        latestToolTip = tip = new SARibbonToolTip(widget);
    tip->refill(title, text, icon);
    tip->placeAt(point, widget);
    tip->show();
}
