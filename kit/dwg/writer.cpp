#include "kit/base/parallel.h"
#include "kit/base/progress.h"
#include "kit/db/exchange/complete.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/db/exchange/version_limits.h"
#include "kit/dwg/container/data_store.h"
#include "kit/dwg/container/section_frame.h"
#include "kit/dwg/dwg_format_p.h"
#include "kit/dwg/fields/header.h"
#include "kit/dwg/info_sections.h"
#include "kit/dwg/objects/object_writer.h"

#include <deque>

namespace dwg {
namespace {

class Writer {
public:
    Writer(const OdDbWriteJob& job, const FileStart& start)
        : m_job(job), m_header(completeHeader(job.database)), m_plan(job, start),
          m_io(m_plan), m_handles{m_plan.handseed(), m_plan.viewportHeaders().entry(0),
                                  m_plan.viewportHeaders().table(), m_plan.roots()} {
        m_contents.start = start;
    }

    void write() {
        writeObjects();
        writeHeader();
        writeClassList();
        writeInfo();
        m_io.flushNotices(m_job.notices);
        writeFile(m_contents, [this](ByteSpan piece) { m_job.stream.write(piece); });
    }

private:
    /// What one thread makes of its batches.
    struct alignas(64) Worker {
        explicit Worker(const WritePlan& plan) : io(plan) {}
        FieldWriter io;
        Bytes batch;
        OdArena finished;
        std::vector<StoredRecord> stored;
    };

    void keep(Section section, Bytes bytes) { m_contents.sections[section] = m_kept.emplace_back(std::move(bytes)); }

    ByteSpan writeBatch(Worker& worker, size_t batch) {
        const OdDbObjectIdArray& objects = m_plan.objects();
        worker.batch.clear();
        for (size_t i = batch * kObjectsPerBatch; i < std::min(objects.size(), (batch + 1) * kObjectsPerBatch); ++i) {
            const ObjectData& record = m_plan.recordOf(objects[i]);
            m_contents.places[i] = {objects[i].handle(), worker.batch.size()};
            writeObject(worker.io, m_plan, objects[i], worker.batch);
            if (const ByteSpan data = bytesOf(storedDataOf(record, m_io.version())); !data.empty())
                worker.stored.push_back({objects[i].handle(),
                                         record.is<EntityData>() ? StoredRecord::Body : StoredRecord::Thumbnail,
                                         {data.begin(), data.end()}});
        }
        auto* copy = static_cast<uint8_t*>(worker.finished.allocate(worker.batch.size(), 1));
        std::copy(worker.batch.begin(), worker.batch.end(), copy);
        return {copy, worker.batch.size()};
    }

    void writeObjects() {
        const size_t count = m_plan.objects().size();
        m_contents.places.reserve(count + 1 + m_plan.viewportHeaders().viewports().size());
        m_contents.places.resize(count);
        std::deque<Worker> workers;
        while (workers.size() < odWorkerCount())
            workers.emplace_back(m_plan);
        std::vector<ByteSpan> batches(divideUp(count, kObjectsPerBatch));
        OdProgress progress(m_job.meter, "Saving drawing", count);
        odParallelFor(batches.size(), [&](size_t batch, unsigned worker) {
            batches[batch] = writeBatch(workers[worker], batch);
            progress.advance(kObjectsPerBatch);
        });
        joinBatches(batches);

        std::vector<StoredRecord> stored;
        for (Worker& worker : workers) {
            worker.io.flushNotices(m_job.notices);
            std::move(worker.stored.begin(), worker.stored.end(), std::back_inserter(stored));
        }
        std::sort(stored.begin(), stored.end(), [](auto& a, auto& b) { return a.handle < b.handle; });
        keep(Section::DataStore, makeDataStore(stored));
    }

    void joinBatches(const std::vector<ByteSpan>& batches) {
        Bytes start;
        ObjectPlaces viewportHeaders;
        if (m_io.since(vR2004))
            put<uint32_t>(start, kObjectsMark);
        else
            viewportHeaders = writeViewportHeaders(m_io, start);
        std::vector<size_t> offsets{start.size()};
        for (ByteSpan batch : batches)
            offsets.push_back(offsets.back() + batch.size());
        if (offsets.back() > INT32_MAX)
            throw OdError(eCantSaveFormat, "The drawing is too large for a DWG file.");

        ObjectPlaces& places = m_contents.places;
        auto* section = static_cast<uint8_t*>(m_memory.allocate(offsets.back()));
        std::copy(start.begin(), start.end(), section);
        odParallelFor(batches.size(), [&](size_t batch, unsigned) {
            std::copy(batches[batch].begin(), batches[batch].end(), section + offsets[batch]);
            for (ObjectPlace& place : OdSpan<ObjectPlace>(places).subspan(batch * kObjectsPerBatch, kObjectsPerBatch))
                place.offset += offsets[batch];
        });
        m_contents.sections[Section::Objects] = {section, offsets.back()};
        for (const ObjectPlace& header : viewportHeaders)
            places.insert(
                std::find_if(places.begin(), places.end(), [&](auto& place) { return place.handle > header.handle; }),
                header);
    }

    void writeHeader() {
        noteVersionLimits(m_header, m_io.version(), m_job.notices);
        m_io.referencesInData = m_io.until(vR2004);
        headerVariables(m_io, m_header, m_handles);
        // Behind the last variable stand numbers without meaning.
        BitWriter& end = m_io.referencesInData ? m_io.out.data : m_io.out.handles;
        for (int i = 0; i < 4; ++i)
            end.bs(UINT16_MAX);
        for (int i = 0; m_io.since(vR2004) && i < 2; ++i)
            end.bl(0);
        keep(Section::Header, makeFrame(m_io.out, kHeaderSentinel, m_contents.start));
        m_io.out.clear();

        auto root = m_contents.rootHandles.begin();
        *root++ = m_handles.seed;
        for (OdDbObjectId table : m_header.tables)
            *root++ = table.handle();
        *root++ = m_handles.viewportHeaders;
        *root++ = m_header.namedObjects.handle();
        for (const char* name : {"ACAD_MLINESTYLE", "ACAD_GROUP"})
            *root++ = m_job.database.namedObject(name).handle();
    }

    void writeClassList() {
        writeClasses(m_io, m_plan.classes());
        Bytes section = makeFrame(m_io.out, kClassesSentinel, m_contents.start);
        if (m_io.since(vR2004))
            put<uint64_t>(section, 0);
        keep(Section::Classes, std::move(section));
    }

    void writeInfo() {
        const HeaderVars& vars = m_header.vars;
        m_contents.updateDay = uint32_t(vars.tdupdate.days);
        m_contents.updateMilliseconds = uint32_t(vars.tdupdate.milliseconds);
        keep(Section::Template, makeTemplate(vars.measurement, m_io.version()));
        keep(Section::AuxHeader, makeAuxHeader(vars, m_handles.seed, m_contents.start));
        keep(Section::SummaryInfo, makeSummaryInfo(m_header, m_io));
        keep(Section::AppInfo, makeAppInfo());
        if (m_job.options.thumbnail)
            choosePreview();

        const auto& carried = m_job.database.fileInfo().carriedSections;
        const auto project = carried.find(kVbaProject);
        if (project != carried.end() && m_io.since(vR2004))
            m_contents.sections[Section::VbaProject] = bytesOf(project->second);
        else if (project != carried.end())
            m_io.note(OdDbNotices::Lost, "VBA project");
        if (m_io.until(vR2000) && !summaryIsInRecord(m_job.database))
            m_io.note(OdDbNotices::Lost, "summary information");
    }

    void choosePreview() {
        const OdDbFileInfo& info = m_job.database.fileInfo();
        if (!info.thumbnailPng.isEmpty() && m_io.since(vR2013))
            m_contents.preview = {Preview::Png, bytesOf(info.thumbnailPng)};
        else if (!info.thumbnailBitmap.isEmpty())
            m_contents.preview = {Preview::Bitmap, bytesOf(info.thumbnailBitmap)};
        else if (!info.thumbnailMetafile.isEmpty())
            m_contents.preview = {Preview::Metafile, bytesOf(info.thumbnailMetafile)};
        else if (!info.thumbnailPng.isEmpty())
            m_contents.preview = {Preview::Bitmap, m_kept.emplace_back(bitmapOfPng(info.thumbnailPng))};
    }

    const OdDbWriteJob& m_job;
    const HeaderData m_header;
    const WritePlan m_plan;
    FieldWriter m_io; ///< for what is no object
    HeaderHandles m_handles;
    FileContents m_contents;
    std::deque<Bytes> m_kept;
    OdArena m_memory;
};

} // namespace

void writeDrawing(const OdDbWriteJob& job) {
    const DwgVersion version = job.options.version;
    if (version < vR13 || versionOfTag(versionTag(version)) != version)
        throw OdError(eNotImplementedYet, "DWG files of this version can't be written.");
    const OdCodePageId codePage = job.database.fileInfo().codePage;
    const bool usable = codePage != CP_UNDEFINED && codePage != CP_ANSI_1200;
    Writer(job, newFileStart(version, usable ? codePage : CP_ANSI_1252)).write();
}

} // namespace dwg
