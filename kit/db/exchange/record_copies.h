#pragma once

#include "kit/db/record_ops.h"

#include <unordered_map>

/// For a writer: what the file has in the place of records that it can't hold as they are. The drawing stays as it is.
class OdDbRecordCopies {
public:
    bool empty() const { return m_copies.empty(); }
    const ObjectData& recordOf(OdDbObjectId id) const {
        const auto found = m_copies.empty() ? m_copies.end() : m_copies.find(id);
        return found == m_copies.end() ? *id.data() : *found->second;
    }
    /// To be changed; made when it is first asked for.
    template <class Data> Data& copyOf(OdDbObjectId id) {
        RecordPtr& copy = m_copies[id];
        if (!copy)
            copy = cloneRecord(*id.data());
        return *copy->as<Data>();
    }

private:
    std::unordered_map<OdDbObjectId, RecordPtr> m_copies;
};
