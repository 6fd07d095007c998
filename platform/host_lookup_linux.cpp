#include "platform/host_lookup.h"

#include <QTimer>

#include <atomic>
#include <memory>
#include <netdb.h>
#include <thread>

namespace {

enum class Answer { none, known, unknown };

Answer askSystem(const std::string& name) {
    addrinfo* addresses = nullptr;
    if (::getaddrinfo(name.c_str(), nullptr, nullptr, &addresses) != 0)
        return Answer::unknown;
    ::freeaddrinfo(addresses);
    return Answer::known;
}

} // namespace

void lookUpHost(const QString& name, QObject* context, const std::function<void(bool isKnown)>& then) {
    constexpr int kIntervalMs = 20;
    const auto answer = std::make_shared<std::atomic<Answer>>(Answer::none);
    // May outlive everything, so it touches nothing but its answer.
    std::thread([answer, host = name.toStdString()] { *answer = askSystem(host); }).detach();

    auto* clock = new QTimer(context);
    QObject::connect(clock, &QTimer::timeout, context, [=] {
        if (*answer == Answer::none)
            return;
        clock->stop();
        clock->deleteLater();
        then(*answer == Answer::known);
    });
    clock->start(kIntervalMs);
}
