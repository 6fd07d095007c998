#pragma once

#include "kit/base/span.h"
#include "kit/ge/point.h"

#include <QByteArray>

#include <string_view>
#include <vector>

/// One record of a solid modeller's body. What it holds lies in the BodyRecords and in the bytes of the body.
struct BodyRecord {
    // Positions count the numbers that came before.
    struct Link {
        int record; ///< Below 0 for none.
        uint32_t position;
    };
    struct Word {
        std::string_view text;
        uint32_t position;
    };

    std::string_view special, kind; ///< An "ellipse-curve" is a "curve"; a "face" is both.
    OdSpan<const Link> links;
    OdSpan<const double> numbers;
    OdSpan<const Word> words; ///< Binary switches read "reversed" and "forward".

    /// 0 behind the last one.
    double number(size_t position) const { return position < numbers.size() ? numbers[position] : 0; }
    OdGeVector3d vector(size_t position) const {
        return {number(position), number(position + 1), number(position + 2)};
    }
    OdGePoint3d point(size_t position) const { return OdGePoint3d() + vector(position); }
    /// Where the numbers of its own begin: behind the links that all records have.
    size_t dataStart() const {
        size_t start = 0;
        for (const Link& link : links)
            if (words.empty() || link.position <= words[0].position)
                start = link.position;
        return start;
    }
};

/// The records up to the end of a body, or up to where it is damaged, from its text or its binary form alike.
class BodyRecords {
public:
    BodyRecords(const QByteArray& body, bool binary);

    const std::vector<BodyRecord>& all() const { return m_records; }
    /// False where records are missing that others speak of.
    bool isComplete() const;
    size_t indexOf(const BodyRecord& record) const { return size_t(&record - m_records.data()); }
    /// The first of a kind that the record is linked to. Its place among the links differs between versions.
    const BodyRecord* linked(const BodyRecord& record, std::string_view kind) const;
    const BodyRecord* target(const BodyRecord::Link& link) const {
        return size_t(link.record) < m_records.size() ? &m_records[size_t(link.record)] : nullptr;
    }

    /// What stands between braces within a record.
    struct Part {
        const BodyRecord* record = nullptr;
        size_t brace = 0; ///< Of the record's words; the next one is the kind of the part.

        explicit operator bool() const { return record; }
        std::string_view kind() const;
        /// Where its numbers begin.
        size_t start() const { return record->words[brace + 1].position; }
        /// The words within its own braces, without those within inner ones, but with the inner opening braces.
        std::vector<size_t> words() const;
    };
    /// The part that begins at a word; where that only refers to another one, this one.
    Part partAt(const BodyRecord& record, size_t word) const;
    /// The first one of a record.
    Part firstPart(const BodyRecord& record) const;

    /// The same for bodies that differ only in their place, colours and other attributes.
    const QByteArray& fingerprint() const { return m_fingerprint; }

private:
    class Parser;

    QByteArray m_body;
    std::vector<BodyRecord> m_records;
    std::vector<BodyRecord::Link> m_links;
    std::vector<double> m_numbers;
    std::vector<BodyRecord::Word> m_words;
    std::vector<Part> m_parts;
    QByteArray m_fingerprint;
};
