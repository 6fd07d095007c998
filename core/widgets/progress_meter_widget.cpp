#include "core/widgets/progress_meter_widget.h"

#include "core/widgets/dpi_adaptation.h"

#include <QCoreApplication>
#include <QProgressBar>
#include <QThread>
#include <QVBoxLayout>

namespace {

QList<WfProgressMeterWidget*> livingMeters;

} // namespace

WfProgressMeterWidget::WfProgressMeterWidget(QWidget* parent) : QWidget(parent), m_bar(new QProgressBar) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(6, 6, 6, 6);
    layout->addWidget(m_bar);
    QRect frame({}, scaledSize(parent, {360, 36}));
    frame.moveCenter(parent->rect().center());
    setGeometry(frame);
    setAutoFillBackground(true);
    connect(this, &WfProgressMeterWidget::sig_updateValue, this, &WfProgressMeterWidget::updateValue);
    livingMeters << this;
}

WfProgressMeterWidget::~WfProgressMeterWidget() {
    livingMeters.removeAll(this);
}

void WfProgressMeterWidget::start(const OdString&) {
    m_count = 0;
    report(0);
}

void WfProgressMeterWidget::setLimit(int steps) {
    m_count = 0;
    m_limit = qMax(steps, 1);
}

void WfProgressMeterWidget::meterProgress() {
    const int before = percent();
    ++m_count;
    if (percent() != before)
        report(percent());
}

void WfProgressMeterWidget::updateValue(int percent) {
    m_bar->setValue(percent);
}

void WfProgressMeterWidget::report(int percent) {
    emit sig_updateValue(percent);
    // The window repaints, but no click, key or second start begins anything in the middle of the work.
    if (QThread::currentThread() == thread())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::ExcludeSocketNotifiers);
}

int WfProgressMeterWidget::percent() const {
    return qRound(qMin(100.0, 100.0 * m_count / m_limit));
}

void deleteProgressMeter(const OdDbHostAppProgressMeter* meter) {
    const auto found = std::find(livingMeters.cbegin(), livingMeters.cend(), meter);
    if (found != livingMeters.cend())
        delete *found;
}

void deleteAllProgressMeters() {
    qDeleteAll(std::exchange(livingMeters, {}));
}
