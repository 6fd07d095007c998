#include "kit/base/file_mapping_p.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <mutex>

#include <sys/mman.h>
#include <unistd.h>

/// What the signal handler knows of a mapping; it can take no lock. A slot without an end is free.
struct FileMapping::Slot {
    std::atomic<uintptr_t> begin{0}, end{0};
    std::atomic<bool> hasLostPages{false};
};

namespace {

const uintptr_t g_pageSize = sysconf(_SC_PAGESIZE);
std::array<FileMapping::Slot, 32> g_slots;
struct sigaction g_formerAction;
std::mutex g_mutex;

bool isFree(const FileMapping::Slot& slot) {
    return slot.end == 0;
}

bool areAllFree() {
    return std::all_of(g_slots.begin(), g_slots.end(), isFree);
}

void onBusError(int number, siginfo_t* info, void*) {
    const auto address = uintptr_t(info->si_addr), page = address / g_pageSize * g_pageSize;
    const bool isFault = info->si_code > 0;
    for (FileMapping::Slot& slot : g_slots) {
        const uintptr_t end = slot.end;
        if (!isFault || address < slot.begin || address >= end)
            continue;
        slot.hasLostPages = true;
        if (mmap(reinterpret_cast<void*>(page), end - page, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED, -1,
                 0) != MAP_FAILED)
            return;
    }
    // A fault comes again by itself, and then reaches the former handler.
    sigaction(number, &g_formerAction, nullptr);
    if (!isFault)
        raise(number);
}

void installHandler() {
    struct sigaction action {};
    action.sa_sigaction = onBusError;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigaction(SIGBUS, &action, &g_formerAction);
}

void removeHandler() {
    struct sigaction current {};
    if (sigaction(SIGBUS, nullptr, &current) == 0 && current.sa_sigaction == onBusError)
        sigaction(SIGBUS, &g_formerAction, nullptr);
}

} // namespace

FileMapping::FileMapping(int descriptor, size_t size) {
    const std::lock_guard lock(g_mutex);
    const auto slot = std::find_if(g_slots.begin(), g_slots.end(), isFree);
    void* const memory = slot == g_slots.end() ? MAP_FAILED : mmap(nullptr, size, PROT_READ, MAP_SHARED, descriptor, 0);
    if (memory == MAP_FAILED)
        return;
    if (areAllFree())
        installHandler();
    m_bytes = {static_cast<const uint8_t*>(memory), size};
    m_slot = &*slot;
    m_slot->hasLostPages = false;
    m_slot->begin = uintptr_t(m_bytes.begin());
    m_slot->end = uintptr_t(m_bytes.end());
}

FileMapping::~FileMapping() {
    if (!m_slot)
        return;
    {
        const std::lock_guard lock(g_mutex);
        m_slot->end = 0;
        if (areAllFree())
            removeHandler();
    }
    munmap(const_cast<uint8_t*>(m_bytes.data()), m_bytes.size());
}

bool FileMapping::hasLostPages() const {
    return m_slot && m_slot->hasLostPages;
}

void FileMapping::dropPages(OdSpan<const uint8_t> part) const {
    const uintptr_t first =
        (std::max(uintptr_t(part.begin()), uintptr_t(m_bytes.begin())) + g_pageSize - 1) / g_pageSize;
    const uintptr_t last = std::min(uintptr_t(part.end()), uintptr_t(m_bytes.end())) / g_pageSize;
    if (first < last)
        madvise(reinterpret_cast<void*>(first * g_pageSize), (last - first) * g_pageSize, MADV_DONTNEED);
}
