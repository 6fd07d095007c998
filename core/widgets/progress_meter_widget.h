#pragma once

#include "kit/base/progress.h"

#include <QWidget>

class QProgressBar;

/// Shows nothing and has no state, so any number of threads may share one.
using WfNullProgressMeter = OdDbHostAppProgressMeter;

/// The kit's progress as a bar in the middle of `parent`. Made and deleted on the GUI thread; one thread at a time, any
/// thread, may drive it.
class WfProgressMeterWidget : public QWidget, public OdDbHostAppProgressMeter {
    Q_OBJECT

public:
    explicit WfProgressMeterWidget(QWidget* parent);
    ~WfProgressMeterWidget() override;

    void start(const OdString& text = {}) override;
    void setLimit(int steps) override;
    void meterProgress() override;

signals:
    void sig_updateValue(int percent);

public slots:
    void updateValue(int percent);

private:
    int percent() const;
    void report(int percent);

    QProgressBar* m_bar;
    int m_limit = 100;
    qint64 m_count = 0;
};

/// Deletes `meter` when it is a living meter widget; it need not point to anything any more.
void deleteProgressMeter(const OdDbHostAppProgressMeter* meter);
/// For modules whose reading was cut off; our own readers delete theirs.
void deleteAllProgressMeters();
