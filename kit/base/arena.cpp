/*
 * Gets raw memory from the system and hands it out in pieces. Blocks below 1 MB come from operator
 * new, larger ones from mmap(), and freeing tells them apart by size alone. An arena moves m_next
 * towards m_end in its current chunk and opens another when a request doesn't fit; m_chunks lists
 * what the destructor has to free.
 */
#include "kit/base/arena.h"

#include <algorithm>

#include <sys/mman.h>

namespace {

constexpr size_t kHugePage = 2 << 20;
constexpr size_t kSmallestHugeBlock = kHugePage / 2;
constexpr size_t kFirstChunk = 16 << 10;
/// An arena that holds this much is likely to fill a huge page.
constexpr size_t kSmallArena = 256 << 10;
constexpr size_t kLargestChunk = 8 * kHugePage;
// Keeps later sums, such as adding the alignment or a huge page, from overflowing.
constexpr size_t kLargestRequest = SIZE_MAX / 4;

constexpr size_t roundUp(size_t value, size_t step) {
    return (value + step - 1) / step * step;
}

} // namespace

void* odAllocateHuge(size_t size) {
    if (size < kSmallestHugeBlock)
        return ::operator new(size);
    if (size > kLargestRequest)
        throw std::bad_alloc();

    // Huge pages need an aligned address: map one more than needed and give back what sticks out.
    size = roundUp(size, kHugePage);
    void* const mapping = mmap(nullptr, size + kHugePage, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapping == MAP_FAILED)
        throw std::bad_alloc();
    // An aligned mapping gives a lead of 0, which munmap() would reject as a length. The tail is
    // never empty, as the lead is less than a huge page.
    const size_t lead = roundUp(uintptr_t(mapping), kHugePage) - uintptr_t(mapping);
    char* const block = static_cast<char*>(mapping) + lead;
    if (lead)
        munmap(mapping, lead);
    munmap(block + size, kHugePage - lead);
#ifdef MADV_HUGEPAGE
    madvise(block, size, MADV_HUGEPAGE);
#endif
    return block;
}

void odFreeHuge(void* memory, size_t size) noexcept {
    if (size < kSmallestHugeBlock)
        ::operator delete(memory);
    else
        munmap(memory, roundUp(size, kHugePage));
}

OdArena::~OdArena() {
    for (const Chunk& chunk : m_chunks)
        odFreeHuge(chunk.memory, chunk.size);
}

void* OdArena::allocateInNewChunk(size_t size, size_t align) {
    if (size > kLargestRequest)
        throw std::bad_alloc();
    // With small requests the chunks take 16, 16, 32, 64 and 128 KB, then 2, 4, 8 and at most 16
    // MB.
    const size_t usual = m_reserved < kSmallArena ? std::max(m_reserved, kFirstChunk)
                                                  : std::min(roundUp(m_reserved, kHugePage), kLargestChunk);
    // A large request gets a chunk of its own, so that the rest of the current one isn't wasted.
    const bool isAlone = size + align > usual / 2;
    const size_t chunkSize = isAlone ? size + align : usual;

    // The list grows first: if push_back() threw after the allocation, nobody would own the new
    // block.
    if (m_chunks.size() == m_chunks.capacity())
        m_chunks.reserve(2 * m_chunks.size() + 8);
    m_chunks.push_back({odAllocateHuge(chunkSize), chunkSize});
    m_reserved += chunkSize;

    const uintptr_t chunk = uintptr_t(m_chunks.back().memory);
    const uintptr_t start = roundUp(chunk, align);
    if (!isAlone) {
        m_next = start + size;
        m_end = chunk + chunkSize;
    }
    return reinterpret_cast<void*>(start);
}

void OdArena::adopt(OdArena&& other) {
    m_chunks.insert(m_chunks.end(), other.m_chunks.begin(), other.m_chunks.end());
    m_reserved += other.m_reserved;
    if (other.m_end - other.m_next > m_end - m_next) {
        m_next = other.m_next;
        m_end = other.m_end;
    }
    // The assignment below frees whatever `other` still lists, and those chunks belong to this
    // arena now.
    other.m_chunks.clear();
    other = OdArena();
}

void OdArena::swap(OdArena& other) noexcept {
    std::swap(m_next, other.m_next);
    std::swap(m_end, other.m_end);
    std::swap(m_reserved, other.m_reserved);
    m_chunks.swap(other.m_chunks);
}
