#include "kit/base/parallel.h"
#include "kit/base/progress.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/dwg/container/data_store.h"
#include "kit/dwg/container/object_map.h"
#include "kit/dwg/container/section_frame.h"
#include "kit/dwg/dwg_format_p.h"
#include "kit/dwg/fields/blocks.h"
#include "kit/dwg/fields/header.h"
#include "kit/dwg/info_sections.h"
#include "kit/dwg/objects/leftovers.h"
#include "kit/dwg/objects/object_reader.h"

#include <deque>
#include <set>

namespace dwg {
namespace {

constexpr const char* kSpaceNames[] = {"*Model_Space", "*Paper_Space"};

class Reader {
public:
    Reader(ByteSpan bytes, const FileStart& start, OdDbLoader& loader)
        : m_loader(loader), m_file(openFile(bytes, start)), m_io(start, loader.worker(), m_handles.roots) {}

    void read() {
        for (const std::string& damage : m_file.damage)
            m_loader.damage(QString::fromStdString(damage));
        findObjects();
        m_loader.expectObjects(m_places.size());
        attempt("classes", [this] { readClasses(openSection(Section::Classes, kClassesSentinel), m_classes); });
        readHeader();
        readObjects();
        readStoredData();
        readInfo();
        absorbOlderForms(m_loader, m_olderForms);
    }

private:
    /// Returns whether it went well.
    template <class Work> bool attempt(const char* part, Work work) {
        try {
            work();
            return true;
        } catch (const Damage& damage) {
            m_loader.damage(QStringLiteral("damaged %1: %2").arg(part, damage.what()));
            return false;
        }
    }

    FieldReader& openSection(Section section, const Sentinel& sentinel) {
        const FramedSection framed = openFrame(m_file.sections[section], sentinel, m_file.start);
        if (!framed.intact && (section == Section::Header || !m_loader.isRecovering()))
            throw Damage("the checksum is wrong");
        if (!framed.intact)
            m_loader.notices().add(OdDbNotices::Repaired, "classes with a wrong checksum, read as they are");
        m_io.in = framed.streams;
        m_io.referencesInData = m_io.until(vR2004);
        return m_io;
    }

    bool leadsToObject(const ObjectPlace& place) const {
        try {
            return openObject(m_file.sections[Section::Objects], place.offset, m_io.version()).handle == place.handle;
        } catch (const Damage&) {
            return false;
        }
    }

    void mendObjectMap(bool intact) {
        const auto wrong = std::stable_partition(m_places.begin(), m_places.end(),
                                                 [this](auto& place) { return leadsToObject(place); });
        if (intact && wrong == m_places.end())
            return;
        // The last place of a handle counts. A find may be an old copy of an object, but is better than a wrong place,
        // which stays only so that the loss is told.
        ObjectPlaces places(wrong, m_places.end());
        for (const ObjectPlace& found : searchObjects(m_file.sections[Section::Objects], m_io.version()))
            places.push_back(found);
        places.insert(places.end(), m_places.begin(), wrong);
        sortPlaces(m_places = std::move(places));
        m_loader.notices().add(OdDbNotices::Repaired, "object map, completed by a search for objects");
    }

    void findObjects() {
        ObjectMap map = readObjectMap(m_file.sections[Section::Handles]);
        m_places = std::move(map.places);
        if (m_loader.isRecovering())
            mendObjectMap(map.intact);
        else if (!map.intact)
            m_loader.damage("damaged object map");
        if (m_places.empty())
            throw OdError(eDamagedFile, "The DWG file is damaged: no object can be found in it.");
    }

    void readHeader() {
        const bool whole = attempt("header variables", [this] {
            headerVariables(openSection(Section::Header, kHeaderSentinel), m_loader.header(), m_handles);
            if (m_io.in.overrun())
                throw Damage("they are cut off");
        });
        if (!whole) {
            m_loader.header() = {};
            m_handles = {};
            m_io.later.clear();
        }
        m_loader.setHandseed(std::max(m_handles.seed, m_places.back().handle + 1));
        if (m_handles.roots.modelSpace.isNull())
            findRoots();
    }

    /// Without the header variables, the two tables that name the spaces and the special line types are asked, and
    /// without these the names of the spaces.
    void findRoots();

    void readObjects() {
        std::deque<ObjectReader> readers;
        for (unsigned worker = 0; worker < odWorkerCount(); ++worker)
            readers.emplace_back(m_file, m_classes, m_handles.roots, m_loader, worker);

        OdArena memory;
        const OdSpan<LinkEntry> entries(static_cast<LinkEntry*>(memory.allocate(m_places.size() * sizeof(LinkEntry))),
                                        m_places.size());
        OdProgress progress(m_loader.meter(), "Loading drawing", m_places.size());
        // Large objects tend to stand together, and one thread must not get them all.
        const size_t batchSize = std::clamp<size_t>(m_places.size() / (64 * readers.size()), 64, kObjectsPerBatch);
        odParallelFor(divideUp(m_places.size(), batchSize), [&](size_t batch, unsigned worker) {
            const size_t end = std::min(m_places.size(), (batch + 1) * batchSize);
            for (size_t i = batch * batchSize; i < end; ++i)
                new (&entries[i]) LinkEntry(readers[worker].read(m_places[i]));
            progress.advance(batchSize);
        });

        OdDbObjectIdArray owners;
        for (const ObjectReader& reader : readers) {
            owners.insert(owners.end(), reader.owners().begin(), reader.owners().end());
            m_olderForms.insert(m_olderForms.end(), reader.olderForms().begin(), reader.olderForms().end());
        }
        std::sort(owners.begin(), owners.end());
        const OdDbObjectIdArray newSpaces = makeLostSpaces();
        dropLeftovers(m_loader, entries, linkMembers(m_loader, m_io.version(), owners, m_places, entries));
        for (OdDbObjectId space : newSpaces)
            adoptSymbol(m_loader, space);
        findNamedObjects(entries);
        for (ObjectReader& reader : readers) {
            reader.reportUnknown();
            reader.finish();
        }
        for (const auto& work : m_io.later)
            work(m_loader.database());
        numberAnonymousBlocks();
        for (ObjectReader& reader : readers)
            reader.finish();
    }

    OdDbObjectIdArray makeLostSpaces();
    void findNamedObjects(OdSpan<const LinkEntry> entries);
    void numberAnonymousBlocks();

    void readStoredData() {
        std::vector<StoredRecord> records;
        attempt("data store", [&] { readDataStore(m_file.sections[Section::DataStore], records); });
        for (const StoredRecord& stored : records) {
            ObjectData* record = OdDbLoader::record(m_loader.database().getOdDbObjectId(stored.handle));
            if (auto* solid = record && stored.schema == StoredRecord::Body ? record->as<ModelerData>() : nullptr) {
                solid->body = toByteArray(stored.data);
                solid->binaryBody = true;
            } else if (record) {
                record->extra.ensure().storedData = toByteArray(stored.data);
            }
        }
    }

    void readInfo() {
        HeaderData& header = m_loader.header();
        header.vars.measurement = readMeasurement(m_file.sections[Section::Template]);
        try {
            readSummaryInfo(m_file.sections[Section::SummaryInfo], m_io, header.summary);
        } catch (const Damage&) {
            m_loader.notices().add(OdDbNotices::Skipped, "unreadable summary information");
        }

        OdDbFileInfo& info = m_loader.fileInfo();
        const Preview& preview = m_file.preview;
        (preview.kind == Preview::Png        ? info.thumbnailPng
         : preview.kind == Preview::Metafile ? info.thumbnailMetafile
                                             : info.thumbnailBitmap) = toByteArray(preview.picture);
        if (const ByteSpan project = m_file.sections[Section::VbaProject]; !project.empty())
            info.carriedSections[kVbaProject] = toByteArray(project);
    }

    OdDbLoader& m_loader;
    OpenFile m_file;
    HeaderHandles m_handles;
    FieldReader m_io; ///< for what is no object
    ObjectPlaces m_places;
    std::vector<FileClass> m_classes;
    OdDbObjectIdArray m_olderForms;
};

void Reader::findRoots() {
    Roots& roots = m_handles.roots;
    OdDbObjectId spacesByName[2];
    m_io.referencesInData = false; // as the header variables had it
    for (const ObjectPlace& place : m_places) {
        try {
            const ObjectFrame frame = openObject(m_file.sections[Section::Objects], place.offset, m_io.version());
            const ObjectType* type = typeOfCode(frame.type);
            constexpr OdDbKind kAsked[] = {OdDbKind::SymbolTable, OdDbKind::Linetype, OdDbKind::BlockRecord};
            if (!frame.intact || !type ||
                std::find(std::begin(kAsked), std::end(kAsked), type->kind) == std::end(kAsked))
                continue;
            const RecordPtr record = peekObject(m_io, frame, *type);
            if (const auto* linetype = record->as<LinetypeData>(); linetype && linetype->name.iEquals("Continuous"))
                roots.continuous = m_io.idOf(frame.handle);
            if (const auto* block = record->as<BlockRecordData>()) {
                for (const size_t space : {0, 1})
                    if (spacesByName[space].isNull() && block->name.iEquals(kSpaceNames[space]))
                        spacesByName[space] = m_io.idOf(frame.handle);
            }
            const auto* table = record->as<SymbolTableData>();
            if (table && table->type == OdDbTableType::Block)
                std::tie(roots.modelSpace, roots.paperSpace) = std::tie(table->records[0], table->records[1]);
            if (table && table->type == OdDbTableType::Linetype)
                std::tie(roots.byBlock, roots.byLayer) = std::tie(table->records[0], table->records[1]);
        } catch (const Damage&) {
            // told when the object is read
        }
    }
    OdDbObjectId* const spaces[] = {&roots.modelSpace, &roots.paperSpace};
    for (const size_t space : {0, 1})
        if (spaces[space]->isNull())
            *spaces[space] = spacesByName[space].isNull() ? m_loader.newId() : spacesByName[space];
}

/// The entities of a space may be there although its record is not.
OdDbObjectIdArray Reader::makeLostSpaces() {
    OdDbObjectIdArray made;
    for (const auto& [id, name] :
         {std::pair{m_handles.roots.modelSpace, kSpaceNames[0]}, {m_handles.roots.paperSpace, kSpaceNames[1]}}) {
        if (id.isNull() || id.isValid())
            continue;
        m_loader.worker().create<BlockRecordData>(id)->name = name;
        made.push_back(id);
        m_loader.notices().add(OdDbNotices::Repaired, "missing record of a space");
    }
    return made;
}

void Reader::findNamedObjects(OdSpan<const LinkEntry> entries) {
    OdDbObjectId& root = m_loader.header().namedObjects;
    for (const LinkEntry* entry = entries.begin(); !root.data<DictionaryData>() && entry != entries.end(); ++entry)
        if (entry->owner.isNull() && entry->id.data<DictionaryData>())
            root = entry->id;
}

/// Some programs store no more than the first letter of an anonymous block's name, or one number twice. A damaged file
/// may have no name at all.
void Reader::numberAnonymousBlocks() {
    std::set<OdString, OdLessNoCase> names;
    std::vector<BlockRecordData*> nameless;
    for (OdDbObjectId id : m_loader.database().symbols(OdDbTableType::Block)) {
        auto* block = OdDbLoader::record<BlockRecordData>(id);
        if (block->name.isEmpty())
            block->name = "*U";
        if (block->name.startsWith('*') && (block->name.size() <= 2 || !names.insert(block->name).second))
            nameless.push_back(block);
    }
    int number = 0;
    for (BlockRecordData* block : nameless) {
        const OdString start = nameInRecord(*block);
        do
            block->name = start + QString::number(number++);
        while (!names.insert(block->name).second);
    }
}

} // namespace

void readDrawing(OdStreamBuf& stream, OdDbLoader& loader) {
    const ByteSpan bytes = stream.contents();
    const FileStart start = readFileStart(bytes).value();
    if (start.version < vR13)
        throw OdError(eUnsupportedVersion, "DWG files from before R13 can't be read.");
    if (start.encrypted)
        throw OdError(eEncryptedData);
    OdDbFileInfo& info = loader.fileInfo();
    info.type = kDwg;
    info.version = start.version;
    info.savedByVersion = start.savedBy;
    info.maintenance = start.maintenance;
    info.codePage = odCodePageFromNumber(start.codePage);
    Reader(bytes, start, loader).read();
}

} // namespace dwg
