#include "core/print/plot_progress.h"

#include "core/services/command_tr.h"
#include "core/widgets/progress_dialog.h"

#include <QCoreApplication>

WfPlotProgress::WfPlotProgress() {
    m_time.start();
}

WfPlotProgress::~WfPlotProgress() = default;

void WfPlotProgress::start(const OdString&) {
    m_steps = 0;
}

void WfPlotProgress::show() {
    m_dialog = std::make_unique<WfProgressDialog>(WfCommandTr::tr("请等待 - 打印中..."));
    m_dialog->setModal(true);
    QObject::connect(m_dialog.get(), &QDialog::rejected, [this] { m_isCancelled = true; });
}

bool WfPlotProgress::isCancelled() {
    constexpr int kQuietMs = 500;
    if (m_time.elapsed() < kQuietMs)
        return false;
    if (!m_dialog)
        show();
    if (!m_isCancelled && !m_dialog->isVisible())
        m_dialog->show();
    m_dialog->setPercent(100 * m_steps / std::max(m_limit, 1));
    QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
    return m_isCancelled;
}
