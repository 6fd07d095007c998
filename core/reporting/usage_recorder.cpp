#include "core/reporting/usage_recorder.h"

#include "core/reporting/web_request.h"
#include "core/services/addresses.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QTimer>
#include <QUuid>

namespace {

constexpr int kMaxWaitingHits = 1000;
constexpr std::chrono::seconds kPostTimeout(10);

/// One for all users of this computer when the administrator has set it, else one for this user.
QString storedClientId() {
    constexpr char kOrganization[] = "WrenfelGA";
    constexpr char kKey[] = "clientId";
    if (const QString id = QSettings(QSettings::SystemScope, kOrganization).value(kKey).toString(); !id.isEmpty())
        return id;

    QSettings settings(QSettings::UserScope, kOrganization);
    if (const QString id = settings.value(kKey).toString(); !id.isEmpty())
        return id;
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    settings.setValue(kKey, id);
    settings.sync();
    return settings.status() == QSettings::NoError ? id : "unknown_ga_id";
}

QString hitPrefix(const QString& trackingId, const QString& clientId) {
    const QString version = WfOptions::appVersion().remove(' ').replace("rc", ".");
    return "v=1&tid=" + trackingId + "&cid=" + clientId + "&an=WrenfelCadViewer&aid=cad.viewer&av=" + version +
           "&aip=1";
}

} // namespace

WfGAnalytics::WfGAnalytics(const QUrl& address, const QString& trackingId, std::chrono::milliseconds startDelay)
    : m_address(address), m_clientId(storedClientId()), m_hitPrefix(hitPrefix(trackingId, m_clientId)) {
    moveToThread(&m_thread);
    QTimer::singleShot(startDelay, &m_thread, [this] { m_thread.start(); });
    connect(this, &WfGAnalytics::sig_send_one, this, &WfGAnalytics::slt_send_one, Qt::QueuedConnection);
    queueHit("&t=event&sc=start");
}

WfGAnalytics::~WfGAnalytics() {
    // It may never have been started: a batch runs no event loop.
    m_thread.quit();
    m_thread.wait();
}

void WfGAnalytics::trackPageView(const QString& page) {
    queueHit("&t=pageview&dl=" + page);
}

void WfGAnalytics::trackEvent(const QString& category, const QString& action) {
    queueHit("&t=event&ec=" + category + "&ea=" + action);
}

void WfGAnalytics::trackTiming(const QString& category, const QString& variable, int value) {
    queueHit("&t=timing&utc=" + category + "&utv=" + variable + "&utt=" + QString::number(value));
}

void WfGAnalytics::queueHit(const QString& fields) {
    {
        const QMutexLocker lock(&m_queueMutex);
        m_hits.enqueue(m_hitPrefix + fields);
        if (m_hits.size() > kMaxWaitingHits)
            m_hits.dequeue();
    }
    emit sig_send_one();
}

QString WfGAnalytics::takeHit() {
    const QMutexLocker lock(&m_queueMutex);
    return m_hits.isEmpty() ? QString() : m_hits.dequeue();
}

void WfGAnalytics::slt_send_one() {
    while (!m_isSending) {
        const QString hit = takeHit();
        if (hit.isEmpty())
            return;
        if (!m_address.isEmpty())
            post(hit);
    }
}

void WfGAnalytics::post(const QString& hit) {
    if (!m_network) {
        m_network = new QNetworkAccessManager;
        connect(&m_thread, &QThread::finished, m_network, &QObject::deleteLater);
    }
    m_isSending = true;
    lookUpServer(m_address, m_network, [this, hit](bool isKnown) {
        if (!isKnown) {
            sendNext();
            return;
        }
        QNetworkRequest request = webRequest(m_address, kPostTimeout);
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        QNetworkReply* reply = m_network->post(request, hit.toUtf8());
        connect(reply, &QNetworkReply::finished, this, &WfGAnalytics::sendNext);
        connect(reply, &QNetworkReply::finished, reply, &QObject::deleteLater);
    });
}

void WfGAnalytics::sendNext() {
    m_isSending = false;
    slt_send_one();
}

std::unique_ptr<IWfAnalytics> createAnalytics() {
    const QUrl address(configuredAddress("usage"));
    const QString trackingId = WfSettings("Reporting").value("trackingId").toString();
    return std::make_unique<WfGAnalytics>(isWebAddress(address) ? address : QUrl(), trackingId);
}
