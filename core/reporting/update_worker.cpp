#include "core/reporting/update_worker.h"

#include "core/reporting/installer_signature.h"
#include "core/reporting/web_request.h"

#include <QNetworkAccessManager>
#include <QRandomGenerator>
#include <QTimer>

namespace {

constexpr std::chrono::seconds kSilenceTimeout(30);
constexpr qint64 kBufferSize = 4 << 20;

struct Limits {
    int minDelay, maxDelay; ///< in seconds, to which up to one more comes
    qint64 maxSize;
};

Limits limitsOf(int request) {
    return request == ThreadWorker::versionFile ? Limits{2, 5, 1 << 20} : Limits{1, 4, qint64(2) << 30};
}

} // namespace

void ThreadWorker::doWork(int nMessage, const QString& sparam) {
    if (m_request != none)
        return;
    m_request = nMessage;
    const Limits limits = limitsOf(nMessage);
    const int delay = QRandomGenerator::global()->bounded(limits.minDelay * 1000, (limits.maxDelay + 1) * 1000);
    QTimer::singleShot(m_hasDelays ? delay : 0, this, [=] {
        lookUpServer(sparam, this, [=](bool isKnown) {
            if (isKnown)
                send(sparam);
            else
                finish("the server's name is unknown", true);
        });
    });
}

void ThreadWorker::send(const QUrl& address) {
    if (!m_network)
        m_network = new QNetworkAccessManager(this);
    QNetworkRequest request = webRequest(address, kSilenceTimeout);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    m_received = 0;
    m_text.clear();
    m_reply = m_network->get(request);
    m_reply->setReadBufferSize(kBufferSize); // else a fast server's installer waits in the memory for a slow disk
    connect(m_reply, &QNetworkReply::readyRead, this, &ThreadWorker::onReadyRead);
    connect(m_reply, &QNetworkReply::finished, this, &ThreadWorker::onReplyFinished);
}

bool ThreadWorker::isTooLarge() const {
    const qint64 announced = m_reply->header(QNetworkRequest::ContentLengthHeader).toLongLong();
    return std::max(m_received, announced) > limitsOf(m_request).maxSize;
}

void ThreadWorker::onReadyRead() {
    const QByteArray bytes = m_reply->readAll();
    m_received += bytes.size();
    if (isTooLarge())
        m_reply->abort();
    else if (m_request == installer)
        emit readyWriteFile(bytes);
    else
        m_text += bytes;
}

QString ThreadWorker::fault() const {
    constexpr int kOk = 200;
    if (isTooLarge())
        return "the answer is too large";
    if (m_reply->error() != QNetworkReply::NoError)
        return m_reply->errorString();
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    return status == kOk ? QString() : "the server answered with status " + QString::number(status);
}

void ThreadWorker::onReplyFinished() {
    if (m_reply->bytesAvailable() > 0 && m_reply->error() == QNetworkReply::NoError)
        onReadyRead();
    const QString why = fault();
    m_reply->deleteLater();
    finish(why.isEmpty() ? QString::fromUtf8(m_text) : why, !why.isEmpty());
}

void ThreadWorker::verify(const QString& installer, int versionNumber, const QByteArray& publisherKey) {
    emit verified(installer, isSignedInstaller(installer, versionNumber, publisherKey));
}

void ThreadWorker::finish(const QString& result, bool hasFailed) {
    emit resultReady(std::exchange(m_request, none), result, hasFailed);
}
