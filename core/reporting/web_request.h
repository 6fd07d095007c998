#pragma once

#include <QNetworkRequest>

#include <chrono>
#include <functional>

/// Whether an address from the settings or a server may be fetched: the network manager would also read files.
bool isWebAddress(const QUrl& address);

/// To be asked before each request, or an unknown server holds up the end of the program. See lookUpHost().
void lookUpServer(const QUrl& address, QObject* context, const std::function<void(bool isKnown)>& then);

/// A request that tells the server no more than it must, and fails after `timeout` without a byte.
QNetworkRequest webRequest(const QUrl& address, std::chrono::milliseconds timeout);
