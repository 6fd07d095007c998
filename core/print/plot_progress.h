#pragma once

#include "kit/base/progress.h"

#include <QElapsedTimer>

#include <memory>

class WfProgressDialog;

/// Shows how far a plot has come, and a button to cancel it. Short plots show nothing. While it is on the screen it
/// blocks all other input, so that nothing changes the drawing under the plot. GUI thread only.
class WfPlotProgress : public OdDbHostAppProgressMeter {
public:
    WfPlotProgress();
    ~WfPlotProgress() override;

    void start(const OdString& text = {}) override;
    void setLimit(int steps) override { m_limit = steps; }
    void meterProgress() override { ++m_steps; }
    bool isCancelled() override;
    /// True once the user has cancelled, also after the plot.
    bool wasCancelled() const { return m_isCancelled; }

private:
    void show();

    QElapsedTimer m_time;
    int m_limit = 100, m_steps = 0;
    bool m_isCancelled = false;
    std::unique_ptr<WfProgressDialog> m_dialog;
};
