#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <utility>
#include <vector>

/// Uninitialised memory; large blocks come straight from the system on huge pages, since touching fresh memory in
/// 4 KB steps costs more than filling it. Raises std::bad_alloc. Free it with the same size.
void* odAllocateHuge(size_t size);
void odFreeHuge(void* memory, size_t size) noexcept;

/// Hands out uninitialised memory that is only freed as a whole; no destructor is ever called. One thread at a time.
/// Chunks start small and grow, so an arena that holds little costs little.
class OdArena {
public:
    OdArena() = default;
    OdArena(OdArena&& other) noexcept { swap(other); }
    OdArena& operator=(OdArena&& other) noexcept {
        OdArena(std::move(other)).swap(*this);
        return *this;
    }
    ~OdArena();

    /// `align` is a power of two.
    void* allocate(size_t size, size_t align = alignof(std::max_align_t)) {
        const uintptr_t start = (m_next + align - 1) & ~uintptr_t(align - 1);
        if (start >= m_end || size > m_end - start)
            return allocateInNewChunk(size, align);
        m_next = start + size;
        return reinterpret_cast<void*>(start);
    }

    template <class T, class... Args> T* create(Args&&... args) {
        return new (allocate(sizeof(T), alignof(T))) T(std::forward<Args>(args)...);
    }

    /// Takes over the memory of `other`, which is empty afterwards. Addresses stay valid.
    void adopt(OdArena&& other);
    size_t bytesReserved() const { return m_reserved; }

private:
    struct Chunk {
        void* memory;
        size_t size;
    };

    void* allocateInNewChunk(size_t size, size_t align);
    void swap(OdArena& other) noexcept;

    uintptr_t m_next = 0;
    uintptr_t m_end = 0;
    size_t m_reserved = 0;
    std::vector<Chunk> m_chunks;
};

template <class T> struct OdHugeAllocator {
    static_assert(alignof(T) <= alignof(std::max_align_t));
    using value_type = T;

    OdHugeAllocator() = default;
    template <class U> OdHugeAllocator(const OdHugeAllocator<U>&) {}

    T* allocate(size_t count) { return static_cast<T*>(odAllocateHuge(count * sizeof(T))); }
    void deallocate(T* memory, size_t count) noexcept { odFreeHuge(memory, count * sizeof(T)); }

    bool operator==(const OdHugeAllocator&) const { return true; }
    bool operator!=(const OdHugeAllocator&) const { return false; }
};

/// For arrays that may grow to megabytes.
template <class T> using OdHugeVector = std::vector<T, OdHugeAllocator<T>>;
