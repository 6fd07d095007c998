/*
 * Handles records whose kind is known only at run time. visitRecord() turns the kind into the
 * record's own type, and generic visitors then go through its fields, so a new kind needs no code
 * here unless it owns parts or is tied to other objects. differingFields() and swapFields() number
 * the fields by the same walk, which is why a bit set by one means the same field to the other.
 * Copying builds on cloneRecord(): detachedCopy() cuts the ties of a clone, and replaceParts()
 * uses that for vertices and attributes.
 */
#include "kit/db/record_ops.h"

#include "kit/base/arena.h"
#include "kit/db/fields.h"
#include "kit/db/stored_fields.h"
#include "kit/db/xdata.h"

namespace {

template <class Data> using Plain = std::decay_t<Data>;

// Goes down through groups, lists and rare values until it meets ids. A record is passed as both
// sides of the field pair, so the second value is ignored.
struct IdWalker {
    const std::function<void(OdDbObjectId&)>& use;

    template <class T> void operator()(std::string_view, T& value, T&) { walk(value); }

    template <class T> void walk(T& value) {
        if constexpr (std::is_same_v<T, OdDbObjectId>) {
            if (!value.isNull())
                use(value);
        } else if constexpr (std::is_same_v<T, OdResBuf>) {
            // An extended value holds an id only in one of its alternatives. It goes back through
            // walk() so that the test for null applies here too.
            if (auto* id = std::get_if<OdDbObjectId>(&value.value()))
                walk(*id);
        } else if constexpr (kHasFields<T>) {
            forEachFieldPair(value, value, *this);
        } else if constexpr (kIsList<T>) {
            for (auto& element : value)
                walk(element);
        } else if constexpr (kIsRare<T>) {
            // Tested first, so that ensure() is called only where there is content to walk.
            if (value)
                walk(value.ensure());
        }
    }
};

/// Counts the fields of a record, going into those that are plain groups of fields: undoing one variable of the header,
/// or the elevation of a viewport, must not take back a quiet change of its neighbour.
template <class Action> struct FieldCounter {
    Action action;
    // Runs on through nested groups. A list takes one index as a whole, however long it is, so the
    // numbering does not depend on the contents.
    size_t index = 0;

    template <class T> void operator()(std::string_view, T& a, T& b) {
        if constexpr (kHasFields<Plain<T>>)
            forEachFieldPair(a, b, *this);
        else
            action(index++, a, b);
    }
};

struct MarkIfDifferent {
    FieldSet& fields;
    template <class T> void operator()(size_t index, const T& a, const T& b) { fields.set(index, !sameValue(a, b)); }
};

// Swapping again with the same set restores both records, so one set serves to undo and to redo.
struct SwapIfMarked {
    const FieldSet& fields;
    template <class T> void operator()(size_t index, T& a, T& b) {
        if (fields.test(index))
            std::swap(a, b);
    }
};

} // namespace

// Deletes through the type that makeRecord() allocated, so that the fields of the derived record
// are destroyed too.
void RecordDeleter::operator()(ObjectData* record) const {
    visitRecord(*record, [](auto& data) { delete &data; });
}

RecordPtr makeRecord(OdDbKind kind) {
    return AllRecords::withDefault(kind, [](auto data) { return makeRecord(std::move(data)); });
}

RecordPtr cloneRecord(const ObjectData& record) {
    return visitRecord(record, [](const auto& data) { return makeRecord(data); });
}

// The caller still owns the source record, which is left moved-from and must be destroyed in its
// own way.
ObjectData* moveRecord(ObjectData&& record, OdArena& arena) {
    return visitRecord(record,
                       [&](auto& data) -> ObjectData* { return arena.create<Plain<decltype(data)>>(std::move(data)); });
}

// Runs the destructor but frees no memory, which stays with the arena. A record held by a
// RecordPtr must not come here, as its deleter would destroy it a second time.
void destroyRecord(ObjectData& record) {
    visitRecord(record, [](auto& data) { std::destroy_at(&data); });
}

void forEachId(ObjectData& record, const std::function<void(OdDbObjectId&)>& use) {
    IdWalker walker{use};
    visitRecord(record, [&](auto& data) { walker.walk(data); });
}

FieldSet differingFields(const ObjectData& a, const ObjectData& b) {
    FieldSet fields;
    FieldCounter<MarkIfDifferent> counter{{fields}};
    // The type found for `a` is used for `b` without a check, so records of different kinds would
    // be read wrongly.
    visitRecord(a, [&](const auto& data) { forEachFieldPair(data, static_cast<decltype(data)>(b), counter); });
    return fields;
}

void swapFields(ObjectData& a, ObjectData& b, const FieldSet& fields) {
    FieldCounter<SwapIfMarked> counter{{fields}};
    visitRecord(a, [&](auto& data) { forEachFieldPair(data, static_cast<decltype(data)>(b), counter); });
}

OdDbObjectIdArray partsOf(const ObjectData& record) {
    OdDbObjectIdArray parts;
    if (const auto* owner = record.as<VertexOwnerData>()) {
        parts = owner->vertices;
        parts.push_back(owner->sequenceEnd);
    } else if (const auto* reference = record.as<BlockReferenceData>(); reference && !reference->attributes.empty()) {
        parts = reference->attributes;
        parts.push_back(reference->sequenceEnd);
    }
    // Drops invalid ids for both cases at once, the end of the sequence included, and keeps the
    // order of the rest.
    parts.erase(std::remove_if(parts.begin(), parts.end(), [](OdDbObjectId id) { return !id.isValid(); }), parts.end());
    return parts;
}

void replaceParts(ObjectData& record, const std::function<OdDbObjectId(RecordPtr)>& add) {
    const auto replace = [&](OdDbObjectIdArray& parts, OdDbObjectId& end, bool needsEnd) {
        OdDbObjectIdArray copies;
        // A part that is no vertex, face or attribute, or whose data is not found, is left out of
        // the new list.
        for (const OdDbObjectId part : parts)
            if (part.data<VertexData>() || part.data<FaceRecordData>() || part.data<AttributeData>())
                copies.push_back(add(detachedCopy(*part.data())));
        parts = std::move(copies);
        SequenceEndData newEnd;
        newEnd.layer = record.as<EntityData>()->layer;
        const auto* oldEnd = end.data<SequenceEndData>();
        // Looks at the new list, not the old one: a block reference whose attributes were all left
        // out gets a null end, while a polyline without vertices still gets one. The end made from
        // scratch takes the layer of the record.
        end = needsEnd || !parts.empty() ? add(detachedCopy(oldEnd ? *oldEnd : newEnd)) : OdDbObjectId();
    };
    if (auto* owner = record.as<VertexOwnerData>())
        replace(owner->vertices, owner->sequenceEnd, true);
    else if (auto* reference = record.as<BlockReferenceData>())
        replace(reference->attributes, reference->sequenceEnd, false);
}

bool hasOwnerAmong(const ObjectData& record, const std::unordered_set<OdDbObjectId>& owners) {
    constexpr int kDeepestOwner = 64; // Owners may go round in a ring.
    OdDbObjectId owner = record.owner;
    // Starts at the owner, so the record itself is not compared. After 64 owners without a match
    // the answer is false.
    for (int depth = 0; depth < kDeepestOwner && !owner.isNull(); ++depth, owner = owner.ownerId())
        if (owners.count(owner))
            return true;
    return false;
}

RecordPtr detachedCopy(const ObjectData& record) {
    RecordPtr copy = cloneRecord(record);
    copy->owner = {};
    copy->erased = false;
    if (copy->extra) {
        // A clipped reference goes on naming the original's filter, as it does with the attributes, until it enters a
        // drawing and gets copies.
        if (!spatialFilterOf(record).isValid())
            copy->extra.ensure().extensionDictionary = {};
        copy->extra.ensure().reactors.clear();
    }
    // These kinds name related objects in fields of their own. A hatch loses the flag together
    // with its sources, so that it does not claim to follow boundaries it no longer names. The
    // text of a multileader is read from the original, since the copy may have lost its extension
    // dictionary above.
    if (auto* hatch = copy->as<HatchData>()) {
        hatch->associative = false;
        for (HatchLoopData& loop : hatch->loops)
            loop.sources.clear();
    } else if (auto* image = copy->as<RasterImageData>()) {
        image->definitionReactor = {};
    } else if (auto* solid = copy->as<Solid3dData>()) {
        solid->history = {};
    } else if (auto* leader = copy->as<MLeaderData>(); leader && leader->context.text) {
        // It may stand in a field of the extension dictionary only.
        leader->context.text.ensure().text = labelTextOf(*record.as<MLeaderData>());
    }
    return copy;
}
