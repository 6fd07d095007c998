#pragma once

#include "kit/base/string.h"

#include <map>
#include <mutex>
#include <vector>

/// What a reader or writer has to tell about a file. Equal notices are counted. Any thread may add.
class OdDbNotices {
public:
    enum Type {
        Skipped,   ///< Something in the file could not be read, and is gone.
        Repaired,  ///< Something was wrong or missing, and was mended.
        Unknown,   ///< An object is kept without being understood.
        Converted, ///< The target holds something in a simpler form.
        Lost,      ///< The target can't hold something.
    };
    struct Notice {
        Type type;
        OdString text;
        size_t count;
        bool isDrawn; ///< False for objects that only other objects need.
    };

    OdDbNotices() = default;
    OdDbNotices(const OdDbNotices& other);
    OdDbNotices& operator=(const OdDbNotices& other);

    /// `text` names a kind of thing ("MULTILEADER", "undefined layer"), so that notices add up.
    void add(Type type, const OdString& text, size_t count = 1, bool isDrawn = true);
    /// Ordered by type, then by text.
    std::vector<Notice> all() const;
    size_t count(Type type) const;
    static const char* typeName(Type type);

private:
    struct Count {
        size_t count = 0;
        bool isDrawn = true;
    };
    using Counts = std::map<std::pair<Type, OdString>, Count>;
    Counts counts() const;

    mutable std::mutex m_mutex;
    Counts m_counts;
};
