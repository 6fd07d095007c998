#include "kit/dwg/codec/compression.h"
#include "kit/dwg/codec/reed_solomon.h"
#include "kit/dwg/codec/streams.h"

#include <gtest/gtest.h>

#include <random>

using namespace dwg;

namespace {

std::string bitsOf(const BitWriter& writer) {
    std::string text;
    for (BitReader in(writer.bytes()); in.position() < writer.position();)
        text += in.b() ? '1' : '0';
    return text;
}

/// Runs of new bytes and copies of old ones, of all the lengths and distances that have codes of their own.
Bytes compressible(std::mt19937& random, size_t size) {
    constexpr size_t kSteps[] = {1, 3, 7, 14, 19, 34, 51, 300, 600, 0x1100, 0x2100, 0x4100, 0xC000};
    const auto some = [&](size_t most) { return 1 + random() % std::min(most, kSteps[random() % std::size(kSteps)]); };
    Bytes data{1};
    while (data.size() < size) {
        const size_t distance = some(data.size());
        const bool copy = random() % 2;
        for (size_t length = some(700); length > 0; --length)
            data.push_back(copy ? data[data.size() - distance] : uint8_t(random()));
    }
    data.resize(size);
    return data;
}

} // namespace

TEST(DwgBits, TheShortestFormIsWritten) {
    const std::pair<void (*)(BitWriter&), const char*> cases[] = {
        {[](BitWriter& w) { w.bs(0); }, "10"},
        {[](BitWriter& w) { w.bs(256); }, "11"},
        {[](BitWriter& w) { w.bs(15); }, "0100001111"},
        {[](BitWriter& w) { w.bs(257); }, "000000000100000001"},
        {[](BitWriter& w) { w.bl(256); }, "0000000000000000010000000000000000"},
        {[](BitWriter& w) { w.bll(0x102); }, "0100000001000000001"},
        {[](BitWriter& w) { w.bd(1); }, "01"},
        {[](BitWriter& w) { w.dd(2.5, 2.5); }, "00"},
        {[](BitWriter& w) { w.ot(500); }, "0100000100"},
        {[](BitWriter& w) { w.h(5, 0x1F2); }, "010100100000000111110010"},
    };
    for (const auto& [write, expected] : cases) {
        BitWriter writer;
        write(writer);
        EXPECT_EQ(bitsOf(writer), expected);
    }
}

TEST(DwgBits, NumbersComeBackAtEveryBitPositionUpToTheLastByte) {
    for (unsigned shift = 1; shift <= 8; ++shift) {
        BitWriter out;
        out.bits(0, shift);
        out.rl(0);
        out.h(3, UINT64_MAX - 1);
        for (double value : {1.0 + 1e-12, 1.0 + 1e-4, -1.0})
            out.dd(value, 1);
        out.patchRl(shift, 0x89ABCDEF);
        out.bd(-0.0);

        const Bytes exact(out.bytes().begin(), out.bytes().end());
        BitReader in(exact, shift, out.position());
        EXPECT_EQ(in.rl(), 0x89ABCDEF);
        EXPECT_EQ(in.h().value, UINT64_MAX - 1);
        for (double value : {1.0 + 1e-12, 1.0 + 1e-4, -1.0})
            EXPECT_EQ(in.dd(1), value);
        EXPECT_TRUE(std::signbit(in.bd()));
        EXPECT_FALSE(in.overrun());
        in.rll();
        EXPECT_TRUE(in.overrun());
    }
}

TEST(DwgCompression, BothDialectsGiveBackWhatTheyGot) {
    std::mt19937 random(1);
    std::vector<Bytes> inputs = {Bytes(4, 0), Bytes(0xF800, 0), Bytes(0xF800)};
    std::generate(inputs.back().begin(), inputs.back().end(), [&] { return uint8_t(random()); });
    for (size_t size = 4; size < 0xF800; size += 1 + size / 8)
        inputs.push_back(compressible(random, size));
    for (const Bytes& input : inputs) {
        Bytes output(input.size());
        EXPECT_EQ(decompress2004(compress2004(input), output), input.size());
        ASSERT_TRUE(output == input) << input.size();
        output.assign(input.size(), 0xEE);
        EXPECT_EQ(decompress2007(compress2007(input), output), input.size());
        ASSERT_TRUE(output == input) << input.size();
    }
    EXPECT_LT(compress2004(inputs.back()).size(), inputs.back().size() * 3 / 4);
}

TEST(DwgCompression, ACopyFromBeforeTheStartIsDamage) {
    Bytes output(100);
    EXPECT_THROW(decompress2004(Bytes{1, 'a', 'b', 'c', 'd', 0x40, 9}, output), Damage);
    EXPECT_THROW(decompress2007(Bytes{0x20, 0, 0, 1, 'a', 0x35, 0}, output), Damage);
}

// The remainder of a lone 1 is the generator polynomial itself.
TEST(DwgReedSolomon, HasTheGeneratorsOfTheFormat) {
    const auto checksOfOne = [](const ReedSolomon& code) {
        Bytes data(code.dataSize());
        data.back() = 1;
        const Bytes word = code.follow(data, {});
        return Bytes(&word[data.size()], &word[data.size()] + 4);
    };
    EXPECT_EQ(checksOfOne(ReedSolomon::forDataPages()), (Bytes{188, 88, 97, 233}));
    EXPECT_EQ(checksOfOne(ReedSolomon::forSystemPages()), (Bytes{0x90, 0x8A, 0xB8, 0xBB}));
}
