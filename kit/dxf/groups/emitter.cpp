/*
 * Appends groups to one growing buffer, in text form or one of two binary forms. Each value
 * function gets a place from begin(), writes there, and passes the pointer behind its value to
 * end() or endText(); only then does the group count. A pointer from begin() is good until the
 * next begin(), which may move the buffer.
 */
#include "kit/dxf/groups/emitter.h"

#include "kit/base/numbers.h"

#include <QtEndian>

#include <algorithm>
#include <charconv>
#include <cmath>

namespace dxf {
namespace {

// The frame is the code and the end of the value: at most four digits and two line feeds in text.
constexpr size_t kNumberRoom = 48, kFrameRoom = 8;
// Makes 254 hexadecimal digits in text, and a length that fits one byte in binary.
constexpr int kChunkSize = 127;

/// Reals always have a point.
char* formatReal(char* out, double value, int decimals) {
    const bool isModest = std::abs(value) < 1e15;
    char* end;
    // Catches negative zero too, which is written without its sign.
    if (value == 0)
        return std::copy_n("0.0", 3, out);
    if (isModest && value == double(int64_t(value))) {
        end = std::to_chars(out, out + kNumberRoom, int64_t(value)).ptr;
        return std::copy_n(".0", 2, end);
    }
    if (isModest && decimals >= Emitter::kExact && std::abs(value) > 1)
        return odFormatDouble(out, value);
    // Cuts trailing zeros but leaves one behind the point: with four decimals, 2.5 goes from
    // "2.5000" to "2.5".
    if (isModest && decimals < Emitter::kExact) {
        end = std::to_chars(out, out + kNumberRoom, value, std::chars_format::fixed, std::max(decimals, 0)).ptr;
        while (decimals > 0 && end[-1] == '0' && end[-2] != '.')
            --end;
    } else {
        end = odFormatDouble(out, value);
    }
    // Puts in a missing point, before an exponent if there is one: 2.6 with no decimals was
    // rounded to "3" and becomes "3.0".
    char* const mark = std::find_if(out, end, [](char letter) { return letter == '.' || letter == 'e'; });
    if (mark != end && *mark == '.')
        return end;
    std::copy_backward(mark, end, end + 2);
    std::copy_n(".0", 2, mark);
    return end + 2;
}

} // namespace

void Emitter::grow(size_t room) {
    m_capacity = std::max({2 * m_capacity, m_size + room, size_t(1) << 14});
    std::unique_ptr<char[]> larger(new char[m_capacity]);
    std::copy_n(m_buffer.get(), m_size, larger.get());
    m_buffer = std::move(larger);
}

inline char* Emitter::begin(int code, size_t room) {
    if (m_capacity - m_size < room + kFrameRoom)
        grow(room + kFrameRoom);
    char* out = m_buffer.get() + m_size;
    if (m_form == Form::Text) {
        // Codes are padded to three columns, and the leading 1 makes 1071 come out right; this
        // holds for codes below 2000.
        const auto number = unsigned(code);
        if (number >= 1000)
            *out++ = '1';
        out[0] = number < 100 ? ' ' : char('0' + number / 100 % 10);
        out[1] = number < 10 ? ' ' : char('0' + number / 10 % 10);
        out[2] = char('0' + number % 10);
        out[3] = '\n';
        return out + 4;
    }
    // From 255 on, the mark goes first and two bytes follow: 1000 becomes FF E8 03.
    if (m_form == Form::ShortCodeBinary) {
        *out++ = char(std::min<int>(code, kLongCodeMark));
        if (code < kLongCodeMark)
            return out;
    }
    qToLittleEndian(quint16(code), out);
    return out + 2;
}

inline void Emitter::endText(char* next) {
    *next = m_form == Form::Text ? '\n' : '\0';
    end(next + 1);
}

void Emitter::text(int code, std::string_view bytes) {
    endText(std::copy(bytes.begin(), bytes.end(), begin(code, bytes.size())));
}

void Emitter::real(int code, double value) {
    value = std::isnan(value) ? 0 : std::isinf(value) ? std::copysign(1e99, value) : value;
    char* out = begin(code, kNumberRoom);
    if (m_form == Form::Text)
        return endText(formatReal(out, value, m_decimals));
    qToLittleEndian(value, out);
    end(out + sizeof value);
}

void Emitter::integer(int code, int64_t value) {
    const OdDxfCode::Type type = OdDxfCode::type(code);
    // Done for text as well, so that all forms carry the same number: 70000 under a 16-bit code
    // becomes 4464.
    value = cutToWidth(value, type);
    char* out = begin(code, kNumberRoom);
    if (m_form == Form::Text)
        return endText(std::to_chars(out, out + kNumberRoom, value).ptr);
    // Writes eight bytes but keeps only the width of the type. The low bytes come first, so the
    // next group may overwrite the rest.
    qToLittleEndian(qint64(value), out);
    end(out + binaryWidth(type));
}

void Emitter::handle(int code, uint64_t value) {
    char* out = begin(code, kNumberRoom);
    // Starts at the highest digit that isn't zero: for 2A the top bit is 5, so the shifts are 4
    // and 0. The `| 1` gives 0 its single digit, as __builtin_clzll is undefined for 0.
    for (int shift = (63 - __builtin_clzll(value | 1)) & ~3; shift >= 0; shift -= 4)
        *out++ = "0123456789ABCDEF"[value >> shift & 15];
    endText(out);
}

void Emitter::chunks(int code, const QByteArray& bytes) {
    for (int start = 0; start == 0 || start < bytes.size(); start += kChunkSize) {
        const QByteArray chunk = bytes.mid(start, kChunkSize);
        if (m_form == Form::Text) {
            text(code, chunk.toHex().toUpper().constData());
            continue;
        }
        char* out = begin(code, kChunkSize + 1);
        *out = char(chunk.size());
        end(std::copy(chunk.begin(), chunk.end(), out + 1));
    }
}

} // namespace dxf
