#include "platform/crash_report.h"

#include <QFile>

#include <atomic>
#include <charconv>
#include <csignal>
#include <cstdint>
#include <execinfo.h>
#include <fcntl.h>
#include <string_view>
#include <unistd.h>

// The handler runs in a broken process: it allocates nothing, takes no lock and makes only signal-safe calls.

namespace {

struct FatalSignal {
    int number;
    const char* description;
};

constexpr FatalSignal kFatalSignals[] = {
    {SIGSEGV, "SIGSEGV, invalid memory access"}, {SIGBUS, "SIGBUS, bus error"}, {SIGFPE, "SIGFPE, arithmetic error"},
    {SIGILL, "SIGILL, illegal instruction"},     {SIGABRT, "SIGABRT, aborted"},
};

// Never freed, since the program may crash while its static objects are destroyed.
const char* reportPath;
const char* reportTitle;

void put(int file, std::string_view text) {
    [[maybe_unused]] const ssize_t written = ::write(file, text.data(), text.size());
}

void putNumber(int file, std::uintptr_t number, int base) {
    char digits[24];
    const char* end = std::to_chars(digits, std::end(digits), number, base).ptr;
    put(file, {digits, size_t(end - digits)});
}

void putFile(int file, const char* path) {
    const int source = ::open(path, O_RDONLY);
    char buffer[4096];
    for (ssize_t size; (size = ::read(source, buffer, sizeof buffer)) > 0;)
        put(file, {buffer, size_t(size)});
    ::close(source);
}

void writeReport(int file, const siginfo_t& info) {
    put(file, reportTitle);
    put(file, "\nSignal: ");
    for (const FatalSignal& fatal : kFatalSignals) {
        if (fatal.number == info.si_signo)
            put(file, fatal.description);
    }
    const bool causedByFault = info.si_code > 0;
    if (causedByFault) {
        put(file, "\nAddress: 0x");
        putNumber(file, reinterpret_cast<std::uintptr_t>(info.si_addr), 16);
    }
    put(file, "\nThread: ");
    putNumber(file, ::gettid(), 10);
    put(file, ::gettid() == ::getpid() ? " (main)" : " (worker)");

    put(file, "\n\nCalls, innermost first:\n");
    void* frames[128];
    ::backtrace_symbols_fd(frames, ::backtrace(frames, std::size(frames)), file);
    put(file, "\nProcess:\n");
    putFile(file, "/proc/self/status");
    put(file, "\nMemory map:\n");
    putFile(file, "/proc/self/maps");
}

void writeCrashDump(int number, siginfo_t* info, void*) {
    static std::atomic_flag reporting = ATOMIC_FLAG_INIT;
    while (reporting.test_and_set())
        ::pause(); // another thread crashed first and is about to end the process

    ::unlink(reportPath);
    const int file = ::open(reportPath, O_WRONLY | O_CREAT | O_EXCL, 0600);
    if (file >= 0) {
        writeReport(file, *info);
        ::close(file);
        put(STDERR_FILENO, "The program has crashed. A report is in ");
        put(STDERR_FILENO, reportPath);
        put(STDERR_FILENO, "\n");
    }
    ::signal(number, SIG_DFL);
    ::raise(number);
}

} // namespace

void installCrashDumpHandler(const QString& path, const QString& title) {
    reportPath = qstrdup(QFile::encodeName(path));
    reportTitle = qstrdup(title.toUtf8());

    // The first backtrace loads a library, which the handler must not do.
    void* frame;
    ::backtrace(&frame, 1);

    // After a stack overflow the handler needs a stack of its own.
    static char handlerStack[128 * 1024];
    stack_t stack{};
    stack.ss_sp = handlerStack;
    stack.ss_size = sizeof handlerStack;
    ::sigaltstack(&stack, nullptr);

    struct sigaction action {};
    action.sa_sigaction = writeCrashDump;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const FatalSignal& fatal : kFatalSignals)
        ::sigaddset(&action.sa_mask, fatal.number);
    for (const FatalSignal& fatal : kFatalSignals)
        ::sigaction(fatal.number, &action, nullptr);
}
