#pragma once

#include "kit/dwg/codec/bytes.h"

namespace dwg {

/// The check bytes that every page of a 2007 file carries: codewords of 255 bytes, data first.
class ReedSolomon {
public:
    static constexpr size_t kWordSize = 255;

    static const ReedSolomon& forSystemPages();
    static const ReedSolomon& forDataPages();

    size_t dataSize() const { return kWordSize - m_checkSize; }
    size_t checkSize() const { return m_checkSize; }
    size_t wordsFor(size_t size) const { return divideUp(size, dataSize()); }

    /// Codewords whose bytes take turns. `filler` completes the last one.
    Bytes interleave(ByteSpan data, ByteSpan filler) const;
    /// The data in one piece, then the check bytes of all codewords.
    Bytes follow(ByteSpan data, ByteSpan filler) const;
    /// The first `size` data bytes of a page of `words` interleaved codewords.
    Bytes deinterleave(ByteSpan page, size_t words, size_t size) const;

private:
    using Checks = std::array<uint8_t, 16>;
    using Word = std::array<uint8_t, kWordSize>;

    ReedSolomon(unsigned fieldPolynomial, size_t checkSize);
    Word encode(ByteSpan data, ByteSpan filler) const;

    size_t m_checkSize;
    std::array<Checks, 256> m_multiples{}; ///< of the generator polynomial, without its leading 1
};

} // namespace dwg
