#pragma once

#include "core/services/analytics.h"

#include <QMutex>
#include <QQueue>
#include <QThread>
#include <QUrl>

#include <chrono>

class QNetworkAccessManager;

/// Turns usage events into the texts of the Measurement Protocol, version 1, and posts them one after the other from a
/// thread of its own. Without an address it drops them there. The object lives on that thread; the GUI thread makes it,
/// reports to it and deletes it, which drops what is unsent.
class WfGAnalytics : public QObject, public IWfAnalytics {
    Q_OBJECT

public:
    /// The delay keeps the network out of the start of the program.
    WfGAnalytics(const QUrl& address, const QString& trackingId,
                 std::chrono::milliseconds startDelay = std::chrono::milliseconds(500));
    ~WfGAnalytics() override;

    QString clientId() override { return m_clientId; }
    void trackPageView(const QString& page) override;
    void trackEvent(const QString& category, const QString& action) override;
    void trackTiming(const QString& category, const QString& variable, int value) override;

signals:
    void sig_send_one();

private slots:
    void slt_send_one();

private:
    void queueHit(const QString& fields);
    /// Empty when none is left.
    QString takeHit();
    void post(const QString& hit);
    void sendNext();

    const QUrl m_address;
    const QString m_clientId;
    const QString m_hitPrefix;
    QThread m_thread;
    QNetworkAccessManager* m_network = nullptr; ///< made, used and deleted on the thread
    bool m_isSending = false;

    QMutex m_queueMutex;
    QQueue<QString> m_hits;
};

/// The recorder for the address and the tracking id of the settings.
std::unique_ptr<IWfAnalytics> createAnalytics();
