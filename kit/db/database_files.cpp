/*
 * Reads a drawing from a stream into an empty database and writes it back, through formats that
 * must have been set beforehand. Reading picks the format by the stream's contents, writing by the
 * type in the options; where several would do, the first in the list is taken. A loader fills the
 * database, the drawing is completed, and an audit follows if one was asked for. writeFile is
 * writeCopy plus the bookkeeping that makes the stream the drawing's own file.
 */
#include "kit/db/audit.h"
#include "kit/db/database_p.h"
#include "kit/db/exchange/complete.h"
#include "kit/db/exchange/file_paths.h"
#include "kit/db/exchange/loader.h"
#include "kit/db/file_format.h"
#include "kit/db/host_services.h"

namespace {

std::vector<OdDbFileFormat>& formats() {
    static std::vector<OdDbFileFormat> all;
    return all;
}

// The result points into the list, so it holds only until the formats are set anew.
template <class Test> const OdDbFileFormat* findFormat(Test test) {
    const auto found = std::find_if(formats().begin(), formats().end(), test);
    return found == formats().end() ? nullptr : &*found;
}

/// Tells the audit what the reader had to skip or mend.
void reportNotices(const OdDbNotices& notices, OdDbAuditInfo& info) {
    for (const OdDbNotices::Notice& notice : notices.all()) {
        if (notice.type == OdDbNotices::Unknown)
            continue;
        // The reader has already dealt with these, so found and fixed rise together: a count of 3
        // adds 3 to both but prints one line.
        info.errorsFound(int(notice.count));
        info.errorsFixed(int(notice.count));
        info.printError(OdString("File"), notice.text, QString("%1 time(s)").arg(notice.count),
                        OdDbNotices::typeName(notice.type));
    }
}

} // namespace

void odDbSetFileFormats(std::vector<OdDbFileFormat> all) {
    formats() = std::move(all);
}

const OdDbFileInfo& OdDbDatabase::fileInfo() const {
    return d->file;
}

void OdDbDatabase::readFile(OdStreamBuf* stream, OdDbAuditInfo* auditInfo) {
    if (!stream || !header().modelSpace.isNull())
        throw OdError(eInvalidInput);
    const OdDbFileFormat* format =
        findFormat([&](auto& candidate) { return candidate.recognises(stream->contents()); });
    if (!format)
        throw OdError(eUnsupportedVersion, "Not a DWG or DXF drawing");

    d->file.name = stream->fileName();
    d->file.stamp = OdFileStamp(d->file.name);
    // A link may lead elsewhere by the time it is written to.
    d->file.original = OdFileStamp(QFileInfo(d->file.name).canonicalFilePath());
    {
        const OdDbScopedMeter meter(d->services);
        OdDbLoader loader(*this, auditInfo != nullptr, meter.get());
        loader.header().vars.insunits = 0; // until the file names a unit
        try {
            format->read(*stream, loader);
        } catch (const OdError&) {
            stream->requireIntact(); // the better explanation
            throw;
        }
        // The reader may have raised nothing on a damaged stream, so this is asked again before
        // completeDrawing builds on the records.
        stream->requireIntact();
        completeDrawing(loader);
    }
    if (auditInfo) {
        reportNotices(d->file.notices, *auditInfo);
        auditInfo->setFixErrors(true);
        // Quiet changes are not logged, so undo can't take the mending back.
        const OdDbChangeScope quiet(*this, OdDbChangeMode::Quiet);
        auditDatabase(auditInfo);
    }
    d->isChanged = false;
}

OdDbNotices OdDbDatabase::writeCopy(OdStreamBuf* stream, const OdDbWriteOptions& options) const {
    if (!stream || header().modelSpace.isNull())
        throw OdError(eInvalidInput);
    const OdDbFileFormat* format = findFormat([&](auto& candidate) { return candidate.writesType(options.type); });
    if (!format)
        throw OdError(eCantSaveFormat);

    OdDbNotices notices;
    {
        const OdDbScopedMeter meter(d->services);
        format->write({*this, *stream, options, overlaySymbols(), notices, meter.get()});
    }
    // Without acceptLosses the losses are accepted and only returned. Raising here skips the
    // commit.
    if (notices.count(OdDbNotices::Lost) > 0 && options.acceptLosses && !options.acceptLosses(notices))
        throw OdEdCancel();
    stream->commit();
    return notices;
}

OdDbNotices OdDbDatabase::writeFile(OdStreamBuf* stream, const OdDbWriteOptions& options) {
    OdDbNotices notices = writeCopy(stream, options);
    {
        // A failed or cancelled copy has raised before this point, which leaves the paths and the
        // file info as they were.
        const OdDbChangeScope quiet(*this, OdDbChangeMode::Quiet);
        for (const auto& [id, path] : odMovedFilePaths(*this, stream->fileName()))
            *odFilePathOf(*edit<ObjectData>(id)) = path;
    }
    d->file.name = stream->fileName();
    d->file.type = options.type;
    d->file.version = options.version;
    d->file.savedByVersion = OdDb::kDHL_CURRENT;
    d->file.stamp = OdFileStamp(d->file.name);
    d->file.losses = notices;
    // Only a save over the file that was read renews its stamp and drops the reader's notices.
    if (odIsSameFile(d->file.name, d->file.original.path)) {
        d->file.original = OdFileStamp(d->file.original.path);
        d->file.notices = {};
    }
    d->savedEditState = d->log.settle();
    // Cleared after the path edits above, because even a quiet change sets it.
    d->isChanged = false;
    return notices;
}
