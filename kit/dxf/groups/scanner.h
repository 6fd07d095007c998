#pragma once

#include "kit/base/span.h"
#include "kit/dxf/groups/encoding.h"

#include <bitset>
#include <vector>

namespace dxf {

/// A code and its value, which is still as the file has it.
struct Group {
    const char* data;
    uint32_t size;
    int32_t code;

    std::string_view bytes() const { return {data, size}; }
};

/// The groups from one group 0 up to the next.
struct RawRecord {
    std::string_view type;
    std::vector<Group> groups;
    std::bitset<kCodeCount> codes; ///< Which occur.
    bool isWhole = false;          ///< Else the bytes ended within it.
};

bool looksLikeDxf(OdSpan<const uint8_t> contents);
std::string_view trimmed(std::string_view text);

/// The groups of a file. Text in UTF-16 or with lone carriage returns is copied into the usual form.
class Source {
public:
    explicit Source(OdSpan<const uint8_t> contents);

    Form form() const { return m_form; }
    std::string_view bytes() const { return m_bytes; }
    /// The file says by a mark that it is Unicode, whatever its version.
    bool isUnicode() const { return m_isUnicode; }
    bool isCopy() const { return !m_copy.isEmpty(); }

    /// Cuts the bytes from `start` on into pieces of about `size` that begin with a record.
    std::vector<std::string_view> split(const char* start, size_t size) const;

private:
    QByteArray m_copy;
    std::string_view m_bytes;
    Form m_form = Form::Text;
    bool m_isUnicode = false;
};

/// Walks through the records of a piece of a file.
class Scanner {
public:
    /// `endsFile`: no record follows the piece, so that its last one may be cut off.
    Scanner(std::string_view piece, Form form, bool endsFile);

    /// False at the end.
    bool next(RawRecord& record);
    /// Where the record that next() will give begins.
    const char* position() const { return m_recordStart; }
    /// How often the rhythm of codes and values broke.
    size_t faults() const { return m_faults; }

private:
    bool nextGroup(Group& group) { return m_form == Form::Text ? nextTextGroup(group) : nextBinaryGroup(group); }
    bool nextTextGroup(Group& group);
    bool nextBinaryGroup(Group& group);
    bool nextUnusualCode(int32_t& code);
    std::string_view nextLine();

    const char* m_next;
    const char* m_end;
    const char* m_recordStart;
    Form m_form;
    bool m_endsFile;
    bool m_hasHead = false;
    Group m_head{};
    size_t m_faults = 0;
};

} // namespace dxf
