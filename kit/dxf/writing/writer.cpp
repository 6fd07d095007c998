/*
 * Turns the drawing of a write job into a DXF file, text or binary, section after section.
 * FileWriter settles a WritePlan first, and what follows reads from it. Fields gather in the
 * buffer of m_io, and flush() moves them to the stream. A long list of records goes through batch
 * writers instead, which format in parallel; their buffers are flushed in list order, so the file
 * doesn't depend on the number of threads.
 */
#include "kit/dxf/writing/writer.h"

#include "kit/base/parallel.h"
#include "kit/base/progress.h"
#include "kit/dxf/writing/field_writer.h"
#include "kit/dxf/writing/record_writer.h"
#include "kit/dxf/writing/sections.h"

#include <deque>

namespace dxf {
namespace {

constexpr size_t kBatchSize = 1024, kBatchesPerWorker = 8;

// In the order they are written, each with the first version that gets it; for R10 the list ends
// after Ucs.
constexpr std::pair<Table, DwgVersion> kTables[] = {
    {Table::Viewport, vR10}, {Table::Linetype, vR9},  {Table::Layer, vR9},
    {Table::TextStyle, vR9}, {Table::View, vR9},      {Table::Ucs, vR10},
    {Table::RegApp, vR12},   {Table::DimStyle, vR12}, {Table::Block, vR13}};

size_t entityCount(const OdDbDatabase& database) {
    size_t count = 0;
    for (const OdDbObjectId block : database.symbols(Table::Block))
        count += block.data<BlockRecordData>()->entities.size();
    return count;
}

class FileWriter {
public:
    explicit FileWriter(const OdDbWriteJob& job)
        : m_job(job), m_database(job.database), m_progress(job.meter, "Writing", entityCount(job.database)),
          m_plan(job), m_io(m_plan) {}

    void write() {
        // Straight to the stream: what m_io holds gets there only with a later flush, so the
        // sentinel stays in front.
        if (m_plan.form != Form::Text)
            m_job.stream.write(kBinarySentinel.data(), kBinarySentinel.size());
        const QByteArray& thumbnail = m_database.fileInfo().thumbnailBitmap;
        section("HEADER", true, [&] { writeHeader(m_io); });
        section("CLASSES", m_io.knows(vR13), [&] { writeClasses(m_io); });
        section("TABLES", true, [&] { writeTables(); });
        section("BLOCKS", true, [&] { writeAll(blockContents()); });
        section("ENTITIES", true, [&] {
            // Entities of any other block go into BLOCKS, by way of blockContents().
            for (const OdDbObjectId space : {m_database.getModelSpaceId(), m_database.getPaperSpaceId()})
                writeAll(m_plan.blockOf(space).entities);
        });
        section("OBJECTS", m_io.knows(vR13), [&] { writeAll(m_plan.objects()); });
        section("ACDSDATA", m_io.knows(vR2013) && !m_plan.stored().empty(), [&] { writeDataStore(m_io); });
        section("THUMBNAILIMAGE", m_io.knows(vR2000) && m_job.options.thumbnail && !thumbnail.isEmpty(), [&] {
            m_io.field(90, thumbnail.size());
            m_io.bytes(310, thumbnail);
        });
        m_io.field(0, "EOF");
        flush(m_io);
    }

private:
    template <class Write> void section(const char* name, bool isPresent, Write writeContents) {
        if (!isPresent)
            return;
        m_io.field(0, "SECTION");
        m_io.field(2, name);
        writeContents();
        m_io.field(0, "ENDSEC");
    }

    void flush(FieldWriter& io) {
        m_job.stream.write(io.out.contents());
        io.out.clear();
    }

    void writeTables() {
        const HeaderData& header = m_database.header();
        for (const auto& [table, since] : kTables) {
            if (!m_io.knows(since))
                continue;
            writeObject(m_io, m_database.tableId(table));
            for (const OdDbObjectId id : m_plan.symbols(table))
                if (m_io.knows(vR13) || (id != header.linetypeByLayer && id != header.linetypeByBlock))
                    writeObject(m_io, id);
            m_io.field(0, "ENDTAB");
        }
    }

    // Each block gives its begin, entities and end: one with 3 entities adds 5 ids. Model and
    // paper space add just begin and end, since ENTITIES has their contents, and before R12
    // nothing.
    OdDbObjectIdArray blockContents() const {
        OdDbObjectIdArray ids;
        for (const OdDbObjectId id : m_io.living(m_plan.symbols(Table::Block))) {
            const BlockRecordData& block = m_plan.blockOf(id);
            const bool isInEntities = id == m_database.getModelSpaceId() || id == m_database.getPaperSpaceId();
            if (isInEntities && !m_io.knows(vR12))
                continue;
            ids.push_back(block.begin);
            if (!isInEntities)
                ids.insert(ids.end(), block.entities.begin(), block.entities.end());
            ids.push_back(block.end);
        }
        return ids;
    }

    /// In rounds: while the batches of one are formatted, those of the round before go to the stream.
    void writeAll(OdSpan<const OdDbObjectId> ids) {
        if (ids.size() <= kBatchSize)
            return writeBatch(m_io, ids);
        // The batches bypass m_io, so what it holds has to reach the stream before them.
        flush(m_io);
        const size_t batches = kBatchesPerWorker * odWorkerCount();
        while (m_formatting.size() < batches) {
            m_formatting.emplace_back(m_plan);
            m_waiting.emplace_back(m_plan);
        }
        const auto flushWaiting = [&] {
            std::for_each(m_waiting.begin(), m_waiting.end(), [&](auto& io) { flush(io); });
        };
        for (; !ids.empty(); ids = ids.subspan(batches * kBatchSize)) {
            // Task 0 alone touches the stream, and each other task has a writer of its own. With 2
            // workers a round is 16 batches, so 20000 ids take two rounds: 16384, then 3616 in 3
            // full batches, one of 544 and 12 empty ones. That relies on subspan() stopping at the
            // end of the list.
            odParallelFor(1 + batches, [&](size_t task, unsigned) {
                task == 0 ? flushWaiting()
                          : writeBatch(m_formatting[task - 1], ids.subspan((task - 1) * kBatchSize, kBatchSize));
            });
            // The writers just flushed are empty and take the next round.
            m_formatting.swap(m_waiting);
        }
        // The last round has been formatted but not yet written.
        flushWaiting();
    }

    void writeBatch(FieldWriter& io, OdSpan<const OdDbObjectId> ids) {
        for (const OdDbObjectId id : ids)
            writeObject(io, id);
        m_progress.advance(ids.size());
    }

    /// Threads must not share a line of the cache.
    struct alignas(64) BatchWriter : FieldWriter {
        using FieldWriter::FieldWriter;
    };

    const OdDbWriteJob& m_job;
    const OdDbDatabase& m_database;
    OdProgress m_progress;
    // Declared before m_io, which is built from it: members are initialised in this order.
    const WritePlan m_plan;
    FieldWriter m_io;
    std::deque<BatchWriter> m_formatting, m_waiting;
};

} // namespace

void writeDrawing(const OdDbWriteJob& job) {
    constexpr DwgVersion kVersions[] = {vR9, vR10, vR12, vR13, vR14, vR2000, vR2004, vR2007, vR2010, vR2013, vR2018};
    // Refused before a FileWriter exists, so the stream stays untouched.
    if (std::find(std::begin(kVersions), std::end(kVersions), job.options.version) == std::end(kVersions))
        throw OdError(eNotImplementedYet);
    FileWriter(job).write();
}

} // namespace dxf
