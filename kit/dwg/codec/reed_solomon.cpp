/*
 * Computes Reed-Solomon check bytes and arranges the codewords in pages. The constructor builds
 * the generator polynomial and a table of its multiples, so that encode can divide a codeword with
 * one lookup for each data byte. Both page layouts are built from encode, while deinterleave only
 * picks out data bytes and doesn't look at the check bytes.
 */
#include "kit/dwg/codec/reed_solomon.h"

namespace dwg {
namespace {

uint8_t multiply(unsigned a, unsigned b, unsigned fieldPolynomial) {
    unsigned product = 0;
    for (; b; b >>= 1) {
        if (b & 1)
            product ^= a;
        // The polynomial's own bit 8 cancels the bit that is shifted out, so `a` stays below 256:
        // for 0x11D, 0x80 becomes 0x100 ^ 0x11D = 0x1D.
        a = a << 1 ^ (a & 0x80 ? fieldPolynomial : 0);
    }
    return uint8_t(product);
}

} // namespace

const ReedSolomon& ReedSolomon::forSystemPages() {
    static const ReedSolomon code(0x169, 16);
    return code;
}

const ReedSolomon& ReedSolomon::forDataPages() {
    static const ReedSolomon code(0x11D, 4);
    return code;
}

ReedSolomon::ReedSolomon(unsigned fieldPolynomial, size_t checkSize) : m_checkSize(checkSize) {
    // The generator's roots are the first powers of 1/2.
    const unsigned half = fieldPolynomial >> 1;
    Bytes generator{1};
    for (uint8_t root = uint8_t(half); generator.size() <= checkSize; root = multiply(root, half, fieldPolynomial)) {
        generator.push_back(0);
        // Multiplies by (x + root), highest power first. Going backwards keeps generator[i - 1] at
        // its old value until it has been used.
        for (size_t i = generator.size() - 1; i > 0; --i)
            generator[i] ^= multiply(generator[i - 1], root, fieldPolynomial);
    }
    for (unsigned factor = 0; factor < 256; ++factor)
        for (size_t i = 0; i < checkSize; ++i)
            m_multiples[factor][i] = multiply(generator[i + 1], factor, fieldPolynomial);
}

ReedSolomon::Word ReedSolomon::encode(ByteSpan data, ByteSpan filler) const {
    Word word;
    // `filler` must hold at least the bytes that `data` lacks.
    std::copy_n(filler.begin(), dataSize() - data.size(), std::copy(data.begin(), data.end(), word.begin()));
    __uint128_t remainder = 0; // the highest power in the lowest byte
    for (size_t i = 0; i < dataSize(); ++i)
        remainder = remainder >> 8 ^ load<__uint128_t>(m_multiples[uint8_t(remainder) ^ word[i]].data());
    std::memcpy(&word[dataSize()], &remainder, m_checkSize);
    return word;
}

Bytes ReedSolomon::interleave(ByteSpan data, ByteSpan filler) const {
    const size_t words = wordsFor(data.size());
    Bytes page(words * kWordSize);
    for (size_t n = 0; n < words; ++n) {
        const Word word = encode(data.subspan(n * dataSize(), dataSize()), filler);
        for (size_t i = 0; i < kWordSize; ++i)
            page[i * words + n] = word[i];
    }
    return page;
}

Bytes ReedSolomon::follow(ByteSpan data, ByteSpan filler) const {
    Bytes page(data.begin(), data.end());
    for (size_t start = 0; start < data.size(); start += dataSize()) {
        // The filler counts in the last check bytes but isn't stored in the page.
        const Word word = encode(data.subspan(start, dataSize()), filler);
        append(page, ByteSpan(word).subspan(dataSize()));
    }
    return page;
}

Bytes ReedSolomon::deinterleave(ByteSpan page, size_t words, size_t size) const {
    // These two limits keep every index below inside the page.
    if (words > page.size() / kWordSize || size > words * dataSize())
        throw Damage("a page is cut off");
    Bytes data(size);
    for (size_t n = 0, done = 0; done < size; ++n)
        for (size_t i = 0; i < dataSize() && done < size; ++i)
            data[done++] = page[i * words + n];
    return data;
}

} // namespace dwg
