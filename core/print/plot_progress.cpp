#include "core/print/plot_progress.h"

#include "core/services/command_tr.h"
#include "core/services/iq_application.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/dpi_adaptation.h"

#include <QApplication>
#include <QLabel>
#include <QProgressBar>
#include <QVBoxLayout>

WfPlotProgress::WfPlotProgress() {
    m_time.start();
}

WfPlotProgress::~WfPlotProgress() = default;

void WfPlotProgress::start(const OdString&) {
    m_steps = 0;
}

void WfPlotProgress::show() {
    QWidget* parent = QApplication::activeModalWidget() ? QApplication::activeModalWidget() : dialogParent();
    m_dialog = std::make_unique<WfDialog>(parent);
    m_dialog->setObjectName("WfPlotProgress");
    m_dialog->setWindowTitle(WfCommandTr::tr("请等待..."));
    m_dialog->setModal(true);
    m_bar = new QProgressBar;
    auto* buttons = new WfButtonGroup(
        *m_dialog, [this] { m_dialog->reject(); }, WfCommandTr::tr("取消"), {}, Qt::AlignRight);
    // Esc and the close button cancel, too.
    QObject::connect(m_dialog.get(), &QDialog::rejected, [this] { m_isCancelled = true; });
    auto* column = new QVBoxLayout(m_dialog.get());
    column->addWidget(new QLabel(WfCommandTr::tr("请等待 - 打印中...")));
    column->addWidget(m_bar);
    column->addWidget(buttons);
    m_dialog->resize(scaledSize(parent, {400, 110}));
}

bool WfPlotProgress::isCancelled() {
    constexpr int kQuietMs = 500;
    if (m_time.elapsed() < kQuietMs)
        return false;
    if (!m_dialog)
        show();
    if (!m_isCancelled && !m_dialog->isVisible())
        m_dialog->show();
    m_bar->setValue(100 * m_steps / std::max(m_limit, 1));
    QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers);
    return m_isCancelled;
}
