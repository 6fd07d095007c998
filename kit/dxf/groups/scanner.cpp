/*
 * Turns the bytes of a file into records. Source takes off the marks at the start and unifies
 * encoding and line ends, split() cuts the result into pieces, and a Scanner walks through a
 * piece. It reads one group ahead: m_head keeps the group 0 that ended the last record and begins
 * the next. Records only point into the bytes, so these and the Source must outlive them. Text
 * goes on after a fault, while a binary piece ends there.
 */
#include "kit/dxf/groups/scanner.h"

#include "kit/base/numbers.h"

#include <QTextCodec>
#include <QtEndian>

namespace dxf {
namespace {

constexpr int kComment = 999;
constexpr size_t kProbeSize = 1 << 16;
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";

bool startsWith(std::string_view text, std::string_view start) {
    return text.substr(0, start.size()) == start;
}

bool isDigit(char letter) {
    return letter >= '0' && letter <= '9';
}

/// Lines are short: a call of memchr would cost more than looking at a few words.
const char* findLineEnd(const char* next, const char* end) {
    constexpr uint64_t kOnes = 0x0101010101010101;
    for (; end - next >= 8; next += 8) {
        // A line feed becomes a zero byte, and the next line sets the top bit of such bytes. A
        // borrow can mark higher bytes wrongly, so only the lowest mark counts, which needs the
        // little-endian order. A line feed at index 2 gives bit 23, and 23 / 8 is 2.
        const uint64_t word = qFromLittleEndian<quint64>(next) ^ (kOnes * '\n');
        if (const uint64_t found = (word - kOnes) & ~word & (kOnes * 0x80))
            return next + __builtin_ctzll(found) / 8;
    }
    return std::find(next, end, '\n');
}

// A value "0" is followed by a code, and the name of a record is never a number.
const char* findTextRecord(const char* from, const char* end) {
    const char* zero = nullptr;
    for (const char* lineEnd = findLineEnd(from, end); lineEnd != end;) {
        const char* start = lineEnd + 1;
        lineEnd = findLineEnd(start, end);
        const std::string_view line = trimmed({start, size_t(lineEnd - start)});
        if (zero && !line.empty() && !odParseInt(line))
            return zero;
        zero = line == "0" ? start : nullptr;
    }
    return end;
}

} // namespace

std::string_view trimmed(std::string_view text) {
    // Compared as unsigned, since bytes beyond ASCII could be negative as char and would be cut
    // off.
    while (!text.empty() && uint8_t(text.front()) <= ' ')
        text.remove_prefix(1);
    while (!text.empty() && uint8_t(text.back()) <= ' ')
        text.remove_suffix(1);
    return text;
}

// The binary sentinel is enough. Of a text, the first 64 KiB must begin with a SECTION, or with a
// record of at least two groups found without a fault.
bool looksLikeDxf(OdSpan<const uint8_t> contents) {
    const Source source(contents.subspan(0, kProbeSize));
    if (source.form() != Form::Text)
        return true;
    Scanner scanner(source.bytes(), Form::Text, true);
    RawRecord first;
    return scanner.next(first) && (first.type == "SECTION" || (scanner.faults() == 0 && first.groups.size() > 1));
}

Source::Source(OdSpan<const uint8_t> contents)
    : m_bytes(reinterpret_cast<const char*>(contents.data()), contents.size()) {
    if (startsWith(m_bytes, kBinarySentinel)) {
        m_bytes.remove_prefix(kBinarySentinel.size());
        // A file begins with the code 0. If the second byte is 0 too, codes take two bytes;
        // otherwise it is already a letter of the value.
        m_form = m_bytes.size() > 1 && m_bytes[1] == 0 ? Form::Binary : Form::ShortCodeBinary;
        return;
    }
    // QByteArray counts in int, and UTF-16 can grow by half in UTF-8.
    const bool fitsCopy = m_bytes.size() < INT_MAX / 4;
    if (startsWith(m_bytes, kUtf8Mark)) {
        m_bytes.remove_prefix(kUtf8Mark.size());
        m_isUnicode = true;
    } else if (fitsCopy && (startsWith(m_bytes, "\xFF\xFE") || startsWith(m_bytes, "\xFE\xFF"))) {
        m_copy = QTextCodec::codecForName("UTF-16")->toUnicode(m_bytes.data(), int(m_bytes.size())).toUtf8();
        m_bytes = {m_copy.constData(), size_t(m_copy.size())};
        m_isUnicode = true;
    }
    if (fitsCopy && m_bytes.substr(0, kProbeSize).find('\n') == m_bytes.npos) {
        // m_bytes may point into the old m_copy. The new array is complete before that goes, and
        // m_bytes must be set again right after.
        m_copy = QByteArray(m_bytes.data(), int(m_bytes.size())).replace('\r', '\n');
        m_bytes = {m_copy.constData(), size_t(m_copy.size())};
    }
}

// The pieces follow each other without gaps up to the end of the file, and all but the last have
// at least `size` bytes. In a binary file `start` must be where a group begins, because the walker
// starts there.
std::vector<std::string_view> Source::split(const char* start, size_t size) const {
    const char* const end = m_bytes.data() + m_bytes.size();
    std::vector<std::string_view> pieces;
    // Nothing marks a record in a binary file: it has to be walked through.
    Scanner walker({start, m_form == Form::Text ? 0 : size_t(end - start)}, m_form, true);
    RawRecord skipped;
    while (size_t(end - start) > size) {
        while (walker.position() < start + size && walker.next(skipped)) {
        }
        const char* cut = m_form == Form::Text ? findTextRecord(start + size, end) : walker.position();
        if (cut == end)
            break;
        pieces.emplace_back(start, cut - start);
        start = cut;
    }
    pieces.emplace_back(start, end - start);
    return pieces;
}

Scanner::Scanner(std::string_view piece, Form form, bool endsFile)
    : m_next(piece.data()), m_end(m_next + piece.size()), m_form(form), m_endsFile(endsFile) {
    // Drops whatever comes before the first group 0.
    do {
        m_recordStart = m_next;
        m_hasHead = nextGroup(m_head);
    } while (m_hasHead && m_head.code != 0);
    if (!m_hasHead)
        m_recordStart = m_end;
}

inline std::string_view Scanner::nextLine() {
    const char* start = m_next;
    const char* end = findLineEnd(start, m_end);
    // Steps over the line feed only if there is one, so that m_next stays within the piece.
    m_next = end + (end != m_end);
    while (end != start && end[-1] == '\r')
        --end;
    return {start, size_t(end - start)};
}

/// Looks for the next line that is a number.
bool Scanner::nextUnusualCode(int32_t& code) {
    // A run of lines that are no numbers counts as one fault, however long; empty lines count as
    // none.
    for (bool isFirst = true; m_next != m_end;) {
        const std::string_view line = trimmed(nextLine());
        if (const auto number = odParseInt(line)) {
            // A code out of range passes as a comment: next() drops it together with its value,
            // and the rhythm holds.
            code = *number >= 0 && *number < kCodeCount ? int32_t(*number) : kComment;
            return true;
        }
        if (!line.empty())
            m_faults += std::exchange(isFirst, false);
    }
    return false;
}

inline bool Scanner::nextTextGroup(Group& group) {
    // Nearly all files pad their codes to three columns.
    const char* at = m_next;
    const auto isColumn = [](char letter) { return letter == ' ' || isDigit(letter); };
    // More than four bytes must be left, as at[4] is looked at after a carriage return. Codes of
    // four digits take the slow way.
    if (m_end - at > 4 && isDigit(at[2]) && (at[0] == ' ' ? isColumn(at[1]) : isDigit(at[0]) && isDigit(at[1])) &&
        at[3 + (at[3] == '\r')] == '\n') {
        // The low four bits of a blank are 0, like those of the digit 0, so " 70" gives 0, 7 and
        // 0.
        group.code = (at[0] & 15) * 100 + (at[1] & 15) * 10 + (at[2] & 15);
        m_next += 4 + (at[3] == '\r');
    } else if (!nextUnusualCode(group.code)) {
        return false;
    }
    if (m_next == m_end)
        return false;
    const std::string_view value = nextLine();
    group.data = value.data();
    group.size = uint32_t(std::min<size_t>(value.size(), INT_MAX / 4));
    return true;
}

bool Scanner::nextBinaryGroup(Group& group) {
    const auto left = [this] { return size_t(m_end - m_next); };
    const auto stop = [this] {
        m_next = m_end;
        return false;
    };
    if (left() < 2)
        return stop();
    group.code = m_form == Form::ShortCodeBinary ? uint8_t(*m_next++) : kLongCodeMark;
    if (group.code == kLongCodeMark) {
        // Two bytes for the code and at least one of the value, so that the length of a chunk can
        // be read below.
        if (left() < 3)
            return stop();
        group.code = qFromLittleEndian<quint16>(m_next);
        m_next += 2;
    }
    const OdDxfCode::Type type = group.code < kCodeCount ? OdDxfCode::type(group.code) : OdDxfCode::Unknown;
    // Without a type the length of the value is unknown, and so is where the next group begins.
    if (type == OdDxfCode::Unknown) {
        ++m_faults;
        return stop();
    }
    // A text ends with a zero byte, which isText adds to the size. If there is none, the text
    // fills all that is left, and the check below refuses it.
    const bool isText = type != OdDxfCode::BinaryChunk && binaryWidth(type) == 0;
    const size_t size = isText                           ? strnlen(m_next, std::min<size_t>(left(), INT_MAX / 4))
                        : type == OdDxfCode::BinaryChunk ? uint8_t(*m_next++)
                                                         : binaryWidth(type);
    if (size + isText > left())
        return stop();
    group.data = m_next;
    group.size = uint32_t(size);
    m_next += size + isText;
    return true;
}

bool Scanner::next(RawRecord& record) {
    if (!m_hasHead)
        return false;
    record.type = trimmed(m_head.bytes());
    record.groups.clear();
    record.codes.reset();
    // Whatever follows the end of the file is not ours.
    for (Group group; record.type != "EOF";) {
        // Moves along with each group, so that it points to the code 0 of the next record when the
        // loop returns.
        m_recordStart = m_next;
        if (!nextGroup(group))
            break;
        if (group.code == 0) {
            m_head = group;
            return record.isWhole = true;
        }
        if (group.code != kComment) {
            record.groups.push_back(group);
            record.codes[size_t(group.code)] = true;
        }
    }
    // No group 0 followed. The last record is still given out, and counts as whole unless the
    // piece ends the file, since other pieces were cut where a record begins.
    m_hasHead = false;
    m_recordStart = m_end;
    record.isWhole = !m_endsFile;
    return true;
}

} // namespace dxf
