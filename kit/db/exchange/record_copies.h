#pragma once

#include "kit/db/record_ops.h"
#include "kit/db/records/objects.h"

#include <deque>
#include <unordered_map>

/// For a writer: what the file has in the place of records that it can't hold as they are, and the objects that only
/// the file has. The drawing stays as it is.
class OdDbRecordCopies {
public:
    /// New objects take the handles from `handseed` on.
    explicit OdDbRecordCopies(OdDbHandle& handseed) : m_handseed(handseed) {}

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

    /// The id lives as long as this.
    OdDbObjectId add(RecordPtr record, OdDbObjectId owner) {
        record->owner = owner;
        const OdDbStub stub{m_handseed++, owner.database(), record.get()};
        return m_newObjects.emplace_back(&m_made.emplace_back(NewObject{std::move(record), stub}).stub);
    }
    /// What a dictionary holds by a name; made where nothing of its kind is there.
    template <class Data> OdDbObjectId entryOf(OdDbObjectId dictionary, const OdString& name) {
        const OdDbObjectId present = recordOf(dictionary).as<DictionaryData>()->find(name);
        if (present.data<Data>())
            return present;
        RecordPtr entry = makeRecord<Data>();
        entry->extra.ensure().reactors = {dictionary};
        auto& entries = copyOf<DictionaryData>(dictionary).entries;
        const auto isOther = [&](const DictionaryData::Entry& entry) { return entry.object == present; };
        entries.erase(std::remove_if(entries.begin(), entries.end(), isOther), entries.end());
        return entries.emplace_back(DictionaryData::Entry{name, add(std::move(entry), dictionary)}).object;
    }
    /// By rising handle.
    const OdDbObjectIdArray& newObjects() const { return m_newObjects; }

private:
    struct NewObject {
        RecordPtr record;
        OdDbStub stub;
    };

    OdDbHandle& m_handseed;
    std::unordered_map<OdDbObjectId, RecordPtr> m_copies;
    std::deque<NewObject> m_made;
    OdDbObjectIdArray m_newObjects;
};
