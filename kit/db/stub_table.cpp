/*
 * Sets up, grows and frees the buckets of the table. The stubs live in the caller's arena, so
 * growing relinks them in place and pointers to them stay good.
 */
#include "kit/db/stub_table_p.h"

#include <QRandomGenerator>

#include <cstring>

// Made odd, so the multiplier can't be 0 and the product loses none of the handle's bits.
StubTable::StubTable() : m_secret(QRandomGenerator::global()->generate64() | 1) {
    reserve(256);
}

StubTable::~StubTable() {
    odFreeHuge(m_buckets, capacity() * sizeof *m_buckets);
}

void StubTable::reserve(size_t count) {
    if (m_buckets && count <= capacity())
        return;
    // At least 1, as bucket() shifts by 64 - m_bits and a shift by 64 is undefined. A count of 300
    // gives 9 bits, or 512 buckets.
    unsigned bits = 1;
    while ((size_t(1) << bits) < count)
        ++bits;
    const size_t bytes = sizeof *m_buckets << bits;
    auto* buckets = static_cast<std::atomic<OdDbStub*>*>(std::memset(odAllocateHuge(bytes), 0, bytes));

    std::atomic<OdDbStub*>* old = std::exchange(m_buckets, buckets);
    const size_t oldCount = old ? capacity() : 0;
    m_bits = bits;
    m_mask = (size_t(1) << bits) - 1;
    for (size_t index = 0; index < oldCount; ++index) {
        for (OdDbStub* stub = old[index]; stub;) {
            OdDbStub* next = stub->nextInBucket;
            // bucket() already works with the new size here, so the members have to be set before
            // this loop. The exchange makes the stub the head and links the former head behind it.
            stub->nextInBucket = bucket(stub->handle).exchange(stub, std::memory_order_relaxed);
            stub = next;
        }
    }
    if (old)
        odFreeHuge(old, oldCount * sizeof *old);
}
