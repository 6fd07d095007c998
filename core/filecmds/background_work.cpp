#include "core/filecmds/background_work.h"

#include "core/console/console.h"
#include "core/host/host_services.h"
#include "core/widgets/progress_dialog.h"
#include "kit/base/signal_stack.h"

#include <QCoreApplication>
#include <QScopeGuard>
#include <QTimer>

#include <future>

using namespace std::chrono_literals;

namespace {

/// Work that takes less shows no dialog, which would only flash.
constexpr auto kQuietTime = 200ms;

/// Driven by the worker, read by the GUI thread.
class SharedMeter : public OdDbHostAppProgressMeter {
public:
    void start(const OdString&) override { m_steps = 0; }
    void setLimit(int steps) override { m_limit = qMax(steps, 1); }
    void meterProgress() override { ++m_steps; }
    bool isCancelled() override { return m_cancelled; }

    int percent() const { return int(qMin<qint64>(100, 100LL * m_steps / m_limit)); }
    void cancel() { m_cancelled = true; }

private:
    std::atomic<int> m_steps{0}, m_limit{100};
    std::atomic<bool> m_cancelled{false};
};

bool endsWithin(const std::future<void>& work, std::chrono::milliseconds time) {
    return work.wait_for(time) == std::future_status::ready;
}

/// False when the user cancels.
bool showProgress(const QString& text, const SharedMeter& meter, const std::future<void>& work) {
    WfProgressDialog dialog(text);
    dialog.setPercent(meter.percent());

    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, &dialog, [&] {
        dialog.setPercent(meter.percent());
        if (dialog.isVisible() && endsWithin(work, 0ms))
            dialog.accept();
    });
    timer.start(15ms);
    return execDialog(dialog) == QDialog::Accepted;
}

} // namespace

void runInBackground(const QString& text, const std::function<void()>& work) {
    SharedMeter meter;
    std::future<void> result = std::async(std::launch::async, [&] {
        const OdSignalStack forCrashReports;
        OdqServices::setThreadMeter(&meter);
        const auto reset = qScopeGuard([] { OdqServices::setThreadMeter(nullptr); });
        work();
    });
    const auto stopWork = qScopeGuard([&] {
        meter.cancel();
        // The worker may be waiting for this thread, with a question for the user.
        while (result.valid() && !endsWithin(result, 10ms))
            QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents | QEventLoop::ExcludeSocketNotifiers);
    });
    if (!endsWithin(result, kQuietTime) && !showProgress(text, meter, result))
        throw OdEdCancel();
    result.get();
}
