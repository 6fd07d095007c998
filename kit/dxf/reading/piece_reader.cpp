/*
 * Turns the raw records of one piece into database records and a list of items in file order, for
 * the linker to tie together. readPiece feeds a PieceReader one record at a time. The reader looks
 * the type up by name, lets refine() settle what the name leaves open, and fills a new record
 * through the function for its kind. Names without an entry become proxies, section marks or
 * stored data, or are passed over. A record that the worker can't attach stays with the piece,
 * whose destructor frees it.
 */
#include "kit/dxf/reading/piece_reader.h"

#include "kit/db/exchange/file_classes.h"
#include "kit/dxf/fields/all.h"
#include "kit/dxf/reading/field_reader.h"

namespace dxf {
namespace {

using Kind = OdDbKind;

struct RecordType {
    Kind kind;
    uint8_t variant = 0;
};

/// Where kinds share a name, refine() tells them apart.
const std::map<std::string, RecordType, std::less<>>& typesByName() {
    // emplace() keeps the first entry for a name, so the order counts: the two spellings here,
    // then the rows of the file classes, then the names that the kinds give themselves. Where
    // kinds in the last loop share a name, the lowest gets it, and the cases of refine() must name
    // that one.
    static const auto types = [] {
        std::map<std::string, RecordType, std::less<>> all{{"3DLINE", {Kind::Line}}, {"MLEADER", {Kind::MLeader}}};
        for (const FileClassRow& row : kFileClasses)
            all.emplace(row.dxfName, RecordType{row.kind, row.variant});
        for (int index = 0; index < int(Kind::ProxyObject); ++index)
            if (const auto kind = Kind(index); kind != Kind::Underlay && kind != Kind::UnderlayDefinition)
                all.emplace(dxfName(*makeRecord(kind)).toStdString(), RecordType{kind});
        return all;
    }();
    return types;
}

Kind polylineKind(int64_t flags) {
    if (flags & kPolyFaceMesh)
        return Kind::PolyFaceMesh;
    return flags & kPolygonMesh ? Kind::PolygonMesh : flags & k3dPolyline ? Kind::Polyline3d : Kind::Polyline2d;
}

Kind vertexKind(int64_t flags) {
    // A vertex with both kPolyFacePart and kMeshVertex is a corner of the mesh; with kPolyFacePart
    // alone it is a face. Polygon meshes use kMeshVertex too, so kPolyFacePart has to be tested
    // first.
    if (flags & kPolyFacePart)
        return flags & kMeshVertex ? Kind::PolyFaceMeshVertex : Kind::FaceRecord;
    return flags & kMeshVertex ? Kind::PolygonMeshVertex : flags & k3dVertex ? Kind::Vertex3d : Kind::Vertex2d;
}

Kind dimensionKind(FieldReader& io) {
    if (io.hasMarker("AcDbArcDimension"))
        return Kind::ArcDimension;
    if (io.hasMarker("AcDbRadialDimensionLarge"))
        return Kind::RadialLargeDimension;
    // The low three bits hold the type and the higher ones are flags: 162 is 128 + 32 + 2 and
    // gives 2. A number without a case counts as rotated.
    switch (io.peek(70) & 7) {
    case kAligned: return Kind::AlignedDimension;
    case kAngular: return Kind::Angular2LineDimension;
    case kDiametric: return Kind::DiametricDimension;
    case kRadial: return Kind::RadialDimension;
    case kAngular3Point: return Kind::Angular3PointDimension;
    case kOrdinate: return Kind::OrdinateDimension;
    default: return Kind::RotatedDimension;
    }
}

class PieceReader {
public:
    PieceReader(const FileFacts& facts, OdDbLoader::Worker& worker, Workbench& bench, Piece& piece)
        : m_io(facts, worker, piece), m_worker(worker), m_raw(bench.record), m_items(bench.items), m_piece(piece) {}

    void read() {
        m_io.start(m_raw);
        // Records of one type tend to come in runs, so the last lookup is kept, even one that
        // found nothing. The pointer stays valid because the map is static and const.
        if (m_raw.type != m_lastName) {
            const auto found = typesByName().find(m_lastName = m_raw.type);
            m_lastType = found == typesByName().end() ? nullptr : &found->second;
        }
        if (m_raw.type == "EOF") {
            m_piece.endsFile = true;
            return;
        }
        // Overwritten by each record but the end mark, so it ends up telling about the last of
        // them. A broken record counts here too, though it makes no item.
        m_piece.endsWithSection = m_raw.type == "ENDSEC";
        if (!m_raw.isWhole)
            return;
        if (m_lastType)
            readObject(*m_lastType);
        else
            readOther();
    }

private:
    void readOther() {
        const std::string_view type = m_raw.type;
        if (type == "SECTION" || type == "ENDSEC") {
            // An empty item, whose record is null, shows the linker where a section ends.
            m_items.push_back({});
            if (m_io.takeWord(2) == "THUMBNAILIMAGE")
                m_io.bytes(310, m_piece.thumbnail);
        } else if (type == "ACDSRECORD") {
            StoredEntry& entry = m_piece.storedEntries.emplace_back();
            m_io.field(320, entry.object);
            m_io.bytes(310, entry.bytes);
        } else if (m_io.hasMarker("AcDbEntity") || (!m_io.present(100) && m_io.present(8))) {
            // Without subclass markers there is no AcDbEntity to look for; there a layer, group 8,
            // gives an entity away.
            readObject({Kind::ProxyEntity});
        } else if (m_io.present(5)) {
            readObject({Kind::ProxyObject});
        } else if (type != "ENDTAB" && type != "ACDSSCHEMA" && type != "CLASS") {
            m_io.note(OdDbNotices::Repaired, "record that is no object");
        }
    }

    /// False for a table that drawings don't have.
    bool refine(RecordType& type) {
        switch (type.kind) {
        case Kind::Polyline2d: type.kind = polylineKind(m_io.peek(70)); break;
        case Kind::Vertex2d: type.kind = vertexKind(m_io.peek(70)); break;
        case Kind::RotatedDimension: type.kind = dimensionKind(m_io); break;
        case Kind::BlockReference:
            if (m_io.peek(70) > 1 || m_io.peek(71) > 1 || m_io.hasMarker("AcDbMInsertBlock"))
                type.kind = Kind::MInsertBlock;
            break;
        case Kind::SymbolTable:
            // The position in kTableNames becomes the variant. An unknown name gives the position
            // past the last one, which the comparison below turns down.
            type.variant = uint8_t(std::find(std::begin(kTableNames), std::end(kTableNames), m_io.takeWord(2)) -
                                   std::begin(kTableNames));
            return type.variant < kSymbolTableCount;
        default: break;
        }
        return true;
    }

    void readObject(RecordType type) {
        if (!refine(type))
            return;
        Item& item = m_items.emplace_back();
        // Sets item.record, on which all the steps below depend.
        item.kind = type.kind;
        (this->*readerOf(type.kind, AllRecords()))(item, type.variant);
        if (auto* entity = item.record->as<EntityData>()) {
            item.inPaperSpace = m_io.value(67, false);
            appearance(m_io, *entity);
        }
        if (type.kind == Kind::Viewport)
            item.viewportNumber = m_io.value(69, int16_t(0));
        // The multiline text takes its layer from the attribute, so this has to wait until the
        // attribute's own fields are read.
        if (auto* attribute = item.record->as<TaggedTextData>(); attribute && attribute->multiline)
            attribute->multiline.ensure().layer = attribute->layer;
        item.namesSymbols = m_io.namesSymbols();
        // Comes last, when the record is complete. It fails for an item without a handle or with
        // one that another record holds; the item then stays detached until the linker deals with
        // it.
        item.isAttached = m_worker.tryAttach(item.id, item.record);
        m_piece.needsHandles |= !item.isAttached;
    }

    template <class Data> void readAs(Item& item, uint8_t variant) {
        Data& record = *m_worker.createDetached<Data>();
        item.record = &record;
        // Set before exchange(), so that the fields go into a record that already has its variant.
        // 0 leaves the record as it was created.
        if (variant != 0)
            setVariant(record, variant);
        m_io.objectFrame(record, item);
        exchange(m_io, record);
    }

    using Read = void (PieceReader::*)(Item&, uint8_t);
    template <class... Data> static Read readerOf(Kind kind, RecordList<Data...>) {
        // Indexed by kind, so the list must have the order of OdDbKind, or records would be read
        // as the wrong type.
        static constexpr Read kReaders[] = {&PieceReader::readAs<Data>...};
        return kReaders[size_t(kind)];
    }

    FieldReader m_io;
    OdDbLoader::Worker& m_worker;
    RawRecord& m_raw;
    std::vector<Item>& m_items;
    Piece& m_piece;
    std::string_view m_lastName;
    const RecordType* m_lastType = nullptr;
};

} // namespace

// The items lie in the arena of a Workbench, which must therefore outlive the piece. Attached
// records belong to the database and are left alone.
Piece::~Piece() {
    for (const Item& item : items)
        if (item.record && !item.isAttached)
            destroyRecord(*item.record);
}

void readPiece(Scanner& scanner, const FileFacts& facts, OdDbLoader::Worker& worker, Workbench& bench, Piece& piece) {
    bench.items.clear();
    PieceReader reader(facts, worker, bench, piece);
    while (scanner.next(bench.record))
        reader.read();
    if (scanner.faults() > 0)
        piece.notices[{OdDbNotices::Skipped, "bytes that are no groups"}] += scanner.faults();

    // The vector is used again for the next piece, so the items are copied to the arena, where
    // they stay put. The extra one keeps the size above zero for a piece without items.
    auto* items = static_cast<Item*>(bench.arena.allocate(sizeof(Item) * (bench.items.size() + 1), alignof(Item)));
    std::uninitialized_copy(bench.items.begin(), bench.items.end(), items);
    piece.items = {items, bench.items.size()};
}

} // namespace dxf
