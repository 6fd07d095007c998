#pragma once

#include "kit/ge/point.h"

#include <QByteArray>

#include <string>
#include <vector>

/// One record of a solid modeller's body, from its text or its binary form alike.
struct BodyRecord {
    struct Word {
        std::string text;
        size_t position; ///< How many numbers came before it.
    };

    std::string type;            ///< From the special to the general: "ellipse-curve".
    std::vector<int> links;      ///< Indexes of other records; below 0 for none.
    std::vector<double> numbers; ///< Those behind the last link that came before any word.
    std::vector<Word> words;     ///< Binary switches read "reversed" and "forward".

    bool is(std::string_view general) const {
        return type.size() >= general.size() &&
               type.compare(type.size() - general.size(), general.size(), general) == 0;
    }

    /// 0 behind the last one.
    double number(size_t index) const { return index < numbers.size() ? numbers[index] : 0; }
    OdGeVector3d vector(size_t index) const { return {number(index), number(index + 1), number(index + 2)}; }
    OdGePoint3d point(size_t index) const { return OdGePoint3d() + vector(index); }
};

/// The records up to the end of the body, or up to where it is damaged.
std::vector<BodyRecord> readBodyRecords(const QByteArray& body, bool binary);
