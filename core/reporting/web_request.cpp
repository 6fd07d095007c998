#include "core/reporting/web_request.h"

#include "platform/host_lookup.h"

#include <QNetworkProxyFactory>

bool isWebAddress(const QUrl& address) {
    return (address.scheme() == "http" || address.scheme() == "https") && !address.host().isEmpty();
}

void lookUpServer(const QUrl& address, QObject* context, const std::function<void(bool isKnown)>& then) {
    // Behind a proxy, only the proxy may know the server.
    const QNetworkProxy proxy = QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(address)).value(0);
    lookUpHost(proxy.hostName().isEmpty() ? address.host(QUrl::FullyEncoded) : proxy.hostName(), context, then);
}

QNetworkRequest webRequest(const QUrl& address, std::chrono::milliseconds timeout) {
    QNetworkRequest request(address);
    request.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    request.setRawHeader("Accept-Language", "*");
    request.setTransferTimeout(int(timeout.count()));
    return request;
}
