/*
 * Packs a page into literals and copies of earlier output, and unpacks it again. When packing,
 * findMatches cuts the data into steps, and each step becomes a copy code, a long-run code if it
 * has many literals, and the literals in their stored order. Unpacking goes through the same
 * sequence until the input is used up or the output is full. Both sides keep track of whether the
 * last run of literals was empty, because that decides what the next small code means.
 */
#include "kit/dwg/codec/compression.h"
#include "kit/dwg/codec/compression_p.h"

namespace dwg {
namespace {

constexpr size_t kPiece = 32;
using Order = std::array<uint8_t, kPiece>;

// Literals are stored in pieces of up to 32 bytes. A piece is cut into groups of these sizes, stored last to first.
constexpr std::string_view kGroups[kPiece + 1] = {
    "",      "1",      "11",  "111",  "4",     "14",     "141",  "1141",  "8",      "18",      "181",
    "1181",  "48",     "148", "1481", "11481", "88",     "818",  "1881",  "11188",  "488",     "1488",
    "11488", "111488", "888", "8188", "18188", "118188", "4888", "14888", "114888", "1488811", "8888"};

/// For each size of a piece: where each of its bytes is stored.
constexpr std::array<Order, kPiece + 1> storedPlaces() {
    std::array<Order, kPiece + 1> places{};
    for (size_t size = 0; size <= kPiece; ++size) {
        size_t done = 0;
        // Size 5 has the groups "14": plain byte 0 goes to stored place 4, and plain bytes 1 to 4
        // go to places 0 to 3. Within a group the bytes keep their order.
        for (char digit : kGroups[size]) {
            const auto group = size_t(digit - '0');
            for (size_t i = 0; i < group; ++i)
                places[size][done + i] = uint8_t(size - done - group + i);
            done += group;
        }
    }
    return places;
}
constexpr auto kStoredPlaces = storedPlaces();

void readLiterals(ByteSpan stored, Window& window) {
    for (size_t start = 0; start < stored.size(); start += kPiece) {
        const ByteSpan piece = stored.subspan(start, kPiece);
        Order plain;
        for (size_t i = 0; i < piece.size(); ++i)
            plain[i] = piece[kStoredPlaces[piece.size()][i]];
        window.literals({plain.data(), piece.size()});
    }
}

void writeLiterals(Bytes& out, ByteSpan plain) {
    for (size_t start = 0; start < plain.size(); start += kPiece) {
        const ByteSpan piece = plain.subspan(start, kPiece);
        Order stored;
        for (size_t i = 0; i < piece.size(); ++i)
            stored[kStoredPlaces[piece.size()][i]] = piece[i];
        append(out, {stored.data(), piece.size()});
    }
}

// Codes 0 to 14 stand for runs of 8 to 22. Code 15 adds a byte, and a byte of 0xFF adds words up
// to and including the first that isn't 0xFFFF: 15, 0xFF and the word 22 give 23 + 255 + 22 = 300.
size_t readLongRun(ByteReader& in, uint8_t code) {
    size_t run = size_t(code) + 8;
    if (code != 15)
        return run;
    const uint8_t byte = in.u8();
    run += byte;
    for (uint16_t word = byte == 0xFF ? 0xFFFF : 0; word == 0xFFFF;)
        run += word = in.u16();
    return run;
}

// Needs a run of at least 8, or the first subtraction wraps around.
void writeLongRun(Bytes& out, size_t run) {
    out.push_back(uint8_t(std::min<size_t>(run - 8, 15)));
    if (run < 23)
        return;
    run -= 23;
    out.push_back(uint8_t(std::min<size_t>(run, 0xFF)));
    if (run < 0xFF)
        return;
    for (run -= 0xFF; run >= 0xFFFF; run -= 0xFFFF)
        put<uint16_t>(out, 0xFFFF);
    // The reader expects a word behind a byte of 0xFF even if nothing is left to add: 278 becomes
    // 15, 0xFF and the word 0.
    put<uint16_t>(out, run);
}

/// Carries out one copy and returns the length of the short run of literals behind it.
size_t readCopy(ByteReader& in, size_t code, Window& window) {
    // The upper four bits choose the form, and above 2 they are the length itself. The lower three
    // bits of `last` hold the run, the upper five the high bits of distance or length.
    const size_t form = code >> 4;
    const size_t low = form < 2 ? in.u8() : form == 2 ? in.u16() : 0;
    const size_t middle = form == 2 && code & 8 ? in.u8() : 0;
    const size_t last = in.u8();
    if (form == 0)
        window.copy(low + ((last & 0x78) << 5) + 1, (code & 15) + 19 + (last & 0x80 ? 16 : 0));
    else if (form == 1)
        window.copy(low + ((last & 0xF8) << 5) + 1, (code & 15) + 3);
    else if (form > 2)
        window.copy((code & 15) + ((last & 0xF8) << 1) + 1, form);
    else if (code & 8)
        window.copy(low + 1, (code & 7) + (middle << 3) + ((last & 0xF8) << 8) + 0x100);
    else
        window.copy(low, (code & 7) + (last & 0xF8));
    return last & 7;
}

void writeCopy(Bytes& out, const Step& step, bool afterCopy) {
    // Three bits can't hold a run of 8 or more, so the copy says 0 and compress2007 puts a
    // long-run code behind it.
    const size_t run = step.literals.size() < 8 ? step.literals.size() : 0;
    const size_t offset = step.distance - 1;
    const size_t length = step.length;
    if (length <= 14 && step.distance <= 0x200) {
        put<uint8_t>(out, length << 4 | (offset & 15), offset >> 4 << 3 | run);
    } else if (length <= 18 && step.distance <= 0x2000) {
        put<uint8_t>(out, 0x10 | (length - 3), offset, offset >> 8 << 3 | run);
    } else if (length >= 19 && length <= 50 && step.distance <= 0x1000) {
        const size_t extra = length - 19;
        // Directly behind a copy, length 30 at distance 700 without literals becomes 0xFB, 0xBB,
        // 0x10. It reads back as 11 + 19 and 0xBB + 0x200 + 1.
        put<uint8_t>(out, (afterCopy ? 0xF0 : 0) | (extra & 15), offset, (extra & 16) << 3 | offset >> 8 << 3 | run);
    } else if (length < 0x100) {
        // The distance itself is stored here, not one less, so this form reaches no farther than
        // 0xFFFF.
        put<uint8_t>(out, 0x20 | (length & 7), step.distance, step.distance >> 8, (length & 0xF8) | run);
    } else {
        const size_t extra = length - 0x100;
        put<uint8_t>(out, 0x28 | (extra & 7), offset, offset >> 8, extra >> 3, extra >> 11 << 3 | run);
    }
}

} // namespace

size_t decompress2007(ByteSpan packed, OdSpan<uint8_t> out) {
    ByteReader in(packed);
    Window window(out);
    const uint8_t first = in.u8();
    // A page has nothing to copy at first, so it opens with literals. A run below 8 comes as a
    // code 0x20 with three more bytes, of which only the last counts.
    size_t run = first >> 4 == 2 ? in.take(3)[2] & 7 : readLongRun(in, first);
    for (;;) {
        readLiterals(in.take(run), window);
        if (!in.left() || !window.room())
            return window.size();
        uint8_t code = in.u8();
        // Directly behind a copy, small codes start literals, and the copy that has them elsewhere is marked 0xF0.
        if (run == 0 && code >> 4 == 0) {
            run = readLongRun(in, code);
            continue;
        }
        if (run == 0 && code >> 4 == 15)
            code &= 15;
        run = readCopy(in, code, window);
    }
}

Bytes compress2007(ByteSpan data) {
    Bytes out;
    out.reserve(data.size() + 16);
    bool afterCopy = false;
    // The search starts at byte 1 because unused slots of its table read as place 0: byte 0 would
    // match itself at distance 0.
    findMatches(data, {0xFFFF, 1, 0}, [&](const Step& step) {
        const size_t run = step.literals.size();
        if (step.length)
            writeCopy(out, step, afterCopy);
        else if (run < 8)
            put<uint8_t>(out, 0x20, 0, 0, run);
        if (run >= 8)
            writeLongRun(out, run);
        writeLiterals(out, step.literals);
        afterCopy = run == 0;
    });
    return out;
}

} // namespace dwg
