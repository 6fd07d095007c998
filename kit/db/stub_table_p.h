#pragma once

#include "kit/base/arena.h"
#include "kit/db/object_id.h"

#include <atomic>

/// The stubs of a database by handle. Many threads may find and add at once, without a lock.
///
/// Handles mostly count up from 1, so a handle is its own bucket: neighbours in a file are neighbours in memory. The
/// bits above the table's size are mixed in with a secret, so that no file can be built to collide.
class StubTable {
public:
    StubTable();
    ~StubTable();
    StubTable(const StubTable&) = delete;

    /// Not while other threads use the table.
    void reserve(size_t count);
    size_t capacity() const { return m_mask + 1; }

    OdDbStub* find(OdDbHandle handle) const { return findIn(bucket(handle).load(std::memory_order_acquire), handle); }

    OdDbStub* findOrAdd(OdDbHandle handle, OdDbDatabase* database, OdArena& arena) {
        std::atomic<OdDbStub*>& head = bucket(handle);
        OdDbStub* first = head.load(std::memory_order_acquire);
        OdDbStub* added = nullptr;
        do {
            if (OdDbStub* found = findIn(first, handle))
                return found;
            if (!added)
                added = arena.create<OdDbStub>(OdDbStub{handle, database});
            added->nextInBucket = first;
        } while (!head.compare_exchange_weak(first, added, std::memory_order_acq_rel));
        return added;
    }

    /// In the order of the buckets, which is often that of the handles.
    template <class Use> void forEach(Use use, size_t firstBucket = 0, size_t buckets = SIZE_MAX) const {
        for (size_t index = firstBucket; index <= m_mask && index - firstBucket < buckets; ++index)
            for (OdDbStub* stub = m_buckets[index].load(std::memory_order_relaxed); stub; stub = stub->nextInBucket)
                use(*stub);
    }

private:
    std::atomic<OdDbStub*>& bucket(OdDbHandle handle) const {
        return m_buckets[(handle + ((handle >> m_bits) * m_secret >> (64 - m_bits))) & m_mask];
    }
    static OdDbStub* findIn(OdDbStub* stub, OdDbHandle handle) {
        while (stub && stub->handle != handle)
            stub = stub->nextInBucket;
        return stub;
    }

    std::atomic<OdDbStub*>* m_buckets = nullptr;
    unsigned m_bits = 0;
    size_t m_mask = 0;
    uint64_t m_secret;
};
