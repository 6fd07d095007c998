/*
 * Reads a whole drawing: first the prelude, then the rest in pieces on many threads, then the
 * linking of what they made. The facts are complete before the threads start and stay unchanged
 * while they run. A thread writes to its own Workbench and to the Piece of the index it was given,
 * so it doesn't matter which piece is done first. Pieces behind the end mark are then taken back,
 * and the others are described, linked and reported in file order.
 */
#include "kit/dxf/reading/reader.h"

#include "kit/base/parallel.h"
#include "kit/base/progress.h"
#include "kit/dxf/reading/linker.h"
#include "kit/dxf/reading/piece_reader.h"
#include "kit/dxf/reading/prelude.h"

namespace dxf {
namespace {

constexpr size_t kSmallestPiece = 128 << 10, kLargestPiece = 1 << 20;
constexpr size_t kUsualRecordSize = 100;

/// Takes back the records of the pieces behind the one with the end of the file, and returns the others.
OdSpan<Piece> upToEnd(std::vector<Piece>& pieces) {
    // The search leaves out the last piece, so without an end mark it stops there and nothing is
    // taken back. With the mark in the third of five pieces, the last two lose their records: the
    // ids let go of them, and the cleared isAttached leaves them to ~Piece.
    const auto last = std::find_if(pieces.begin(), pieces.end() - 1, [](const Piece& piece) { return piece.endsFile; });
    for (auto piece = last + 1; piece != pieces.end(); ++piece)
        for (Item& item : piece->items)
            if (std::exchange(item.isAttached, false))
                item.id.stub()->data = nullptr;
    return {pieces.data(), size_t(last - pieces.begin()) + 1};
}

void report(OdSpan<Piece> pieces, OdDbLoader& loader) {
    for (const Piece& piece : pieces) {
        for (const auto& [notice, count] : piece.notices) {
            if (notice.first == OdDbNotices::Skipped)
                loader.damage(notice.second, count);
            else
                loader.notices().add(notice.first, notice.second, count);
        }
    }
    if (pieces.back().endsFile)
        return;
    if (pieces.back().endsWithSection)
        loader.notices().add(OdDbNotices::Repaired, "missing mark at the end of the file");
    else
        loader.damage("the end of the file, which is cut off");
}

void describeFile(OdSpan<Piece> pieces, const FileFacts& facts, OdDbFileInfo& info) {
    bool hasMarkers = false;
    for (const Piece& piece : pieces) {
        hasMarkers |= piece.hasMarkers;
        if (!piece.thumbnail.isEmpty())
            info.thumbnailBitmap = piece.thumbnail;
    }
    info.type = facts.form == Form::Text ? OdDb::kDxf : OdDb::kDxb;
    // If the header tells no version, subclass markers decide between R2000 and R12.
    info.version = facts.version != OdDb::vUnknown ? facts.version : hasMarkers ? OdDb::vR2000 : OdDb::vR12;
    info.savedByVersion = info.version;
    info.codePage = facts.coding.codePage;
}

} // namespace

void readDrawing(OdStreamBuf& stream, OdDbLoader& loader) {
    const Source source(stream.contents());
    const size_t size = source.bytes().size();
    OdProgress progress(loader.meter(), "Reading", size);
    loader.expectObjects(size / kUsualRecordSize);

    // Declared before the pieces and so destroyed after them, as ~Piece still goes through items
    // in these arenas.
    std::vector<Workbench> benches(odWorkerCount());
    FileFacts facts;
    Piece prelude;
    const char* const start = readPrelude(source, loader, facts, prelude);
    // Several pieces for each worker even out the load: 16 MiB on 8 workers gives pieces of about
    // 512 KiB, while 1 MiB would give 32 KiB and is raised to 128 KiB.
    const auto parts = source.split(start, std::clamp(size / odWorkerCount() / 4, kSmallestPiece, kLargestPiece));
    std::vector<Piece> all(parts.size());
    // Swapping deques moves no element, so ids that point to the header's stubs stay valid.
    all.front().names.swap(prelude.names);
    all.front().notices.swap(prelude.notices);

    odParallelFor(parts.size(), [&](size_t index, unsigned worker) {
        const std::string_view part = parts[index];
        Scanner scanner(part, source.form(), index + 1 == parts.size());
        readPiece(scanner, facts, loader.worker(worker), benches[worker], all[index]);
        // A copy doesn't lie in the stream's pages, so there is nothing to drop for it.
        if (!source.isCopy() && part.size() >= kLargestPiece)
            stream.dropPages({reinterpret_cast<const uint8_t*>(part.data()), part.size()});
        progress.advance(part.size());
    });

    const OdSpan<Piece> pieces = upToEnd(all);
    describeFile(pieces, facts, loader.fileInfo());
    linkPieces(loader, facts, pieces);
    report(pieces, loader);
}

} // namespace dxf
