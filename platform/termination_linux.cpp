#include "platform/termination.h"

#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int kRequests[] = {SIGTERM, SIGHUP, SIGINT};

int requestPipe[2] = {-1, -1};

void noteRequest(int number) {
    const char request = char(number);
    [[maybe_unused]] const ssize_t written = ::write(requestPipe[1], &request, 1);
}

void setHandler(void (*handler)(int), int flags) {
    for (const int number : kRequests) {
        struct sigaction old {
        }, action{};
        // Who started the program may have wanted it to outlive the session.
        if (sigaction(number, nullptr, &old) != 0 || old.sa_handler == SIG_IGN)
            continue;
        action.sa_handler = handler;
        action.sa_flags = flags;
        sigaction(number, &action, nullptr);
    }
}

} // namespace

TerminationWatch::TerminationWatch() {
    if (::pipe2(requestPipe, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    m_notifier = std::make_unique<QSocketNotifier>(requestPipe[0], QSocketNotifier::Read);
    connect(m_notifier.get(), &QSocketNotifier::activated, this, &TerminationWatch::takeRequest);
    setHandler(noteRequest, int(SA_RESETHAND | SA_RESTART));
}

TerminationWatch::~TerminationWatch() {
    if (!m_notifier)
        return;
    setHandler(SIG_DFL, 0);
    m_notifier.reset();
    for (int& end : requestPipe)
        ::close(std::exchange(end, -1));
}

void TerminationWatch::takeRequest() {
    char request = SIGTERM;
    if (::read(requestPipe[0], &request, 1) != 1)
        return;
    emit terminationRequested();
    setHandler(SIG_DFL, 0);
    std::raise(request);
}
