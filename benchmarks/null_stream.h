#pragma once

#include "kit/base/stream.h"

/// Counts what is written, so that the disk is no part of the figure.
class NullStream : public OdStreamBuf {
public:
    OdString fileName() const override { return {}; }
    uint64_t length() override { return m_length; }
    uint64_t tell() const override { return m_length; }
    void seek(uint64_t) override {}
    size_t read(void*, size_t) override { return 0; }
    void write(const void*, size_t size) override { m_length += size; }
    OdSpan<const uint8_t> contents() override { return {}; }

private:
    uint64_t m_length = 0;
};
