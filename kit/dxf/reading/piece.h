#pragma once

// What the threads make of a file, each of its own pieces, and the linker then ties together.

#include "kit/base/span.h"
#include "kit/db/notices.h"
#include "kit/db/records/symbols.h"
#include "kit/dxf/groups/encoding.h"

#include <deque>

namespace dxf {

/// What is known of a file before its pieces are read.
struct FileFacts {
    Form form = Form::Text;
    OdDb::DwgVersion version = OdDb::vUnknown;
    TextCoding coding;
    std::vector<ClassData> classes;
    std::map<OdString, size_t> classesByName;
    OdString currentMlineStyle;
    /// Where others have a paragraph's width for wrapping, the program put the measured one.
    bool wrapsNoTexts = false;
};

/// Stands in for the id of a symbol that a record names, until the tables are complete. It has no database.
struct NameStub : OdDbStub {
    OdDbTableType table = OdDbTableType::Layer;
    bool isArrow = false; ///< The name of an arrow's block lacks the leading "_".
    OdString name;
    OdDbObjectId resolved;

    /// Null for a real id.
    static NameStub* of(OdDbObjectId id) {
        return id.isNull() || id.database() ? nullptr : static_cast<NameStub*>(id.stub());
    }
};

/// A record in its place in the file. The linker works on these and leaves most records untouched, which saves a trip
/// through all memory on one thread.
struct Item {
    ObjectData* record; ///< Null at the end of a section, and for what was dropped.
    OdDbObjectId id;    ///< Holds the record only if `isAttached`.
    OdDbObjectId owner; ///< As the file says, later as the linker finds.
    OdDbKind kind;
    bool isAttached;
    bool inPaperSpace;
    bool namesSymbols;      ///< Beside its layer.
    int16_t viewportNumber; ///< 1 is the overall one; 0 tells nothing.
};

/// An entry of the section ACDSDATA.
struct StoredEntry {
    OdDbObjectId object;
    QByteArray bytes;
};

struct Piece {
    Piece() = default;
    Piece(const Piece&) = delete;
    /// Destroys the records that no database has taken.
    ~Piece();

    OdSpan<Item> items;
    std::deque<NameStub> names;
    std::deque<BlockRecordData> blockHeads; ///< One for each item that begins a block.
    std::vector<StoredEntry> storedEntries;
    QByteArray thumbnail;
    std::map<std::pair<OdDbNotices::Type, OdString>, size_t> notices;
    bool needsHandles = false; ///< Some item has none, or that of another.
    bool hasMarkers = false;
    bool endsWithSection = false;
    bool endsFile = false;
};

} // namespace dxf
