#pragma once

#include <QObject>

#include <memory>

class QSocketNotifier;

/// Tells when the system asks the process to end, as it does at a log-out or a shutdown. When the receivers have
/// returned, the process dies of that request. A second request kills it at once. One object for the whole process.
class TerminationWatch : public QObject {
    Q_OBJECT

public:
    TerminationWatch();
    ~TerminationWatch() override;

signals:
    void terminationRequested();

private:
    void takeRequest();

    std::unique_ptr<QSocketNotifier> m_notifier;
};
