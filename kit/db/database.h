#pragma once

#include "kit/base/code_page.h"
#include "kit/base/file_stamp.h"
#include "kit/base/stream.h"
#include "kit/db/notices.h"
#include "kit/db/record_ops.h"
#include "kit/db/records/header.h"

#include <QVariant>

class OdDbAuditInfo;
class OdDbHostAppServices;
class OdGeMatrix3d;
template <class Data> class OdDbEdit;

/// Hears of changes to a database, from edits, undo and redo alike, after they were made. It must not edit in turn.
class OdDbDatabaseReactor {
public:
    virtual ~OdDbDatabaseReactor() = default;
    /// Also when an erased object has come back.
    virtual void objectAppended(OdDbObjectId) {}
    /// Not sent for a block or table that only got a new member. A change of a vertex or attribute is sent for it
    /// alone.
    virtual void objectModified(OdDbObjectId) {}
    virtual void objectErased(OdDbObjectId) {}
    virtual void headerModified(const OdDbDatabase&) {}
    /// The database dies. Its ids can be read for the last time, but not opened.
    virtual void goodbye(const OdDbDatabase&) {}
};

/// What is known of the file that a drawing was read from or last saved to.
struct OdDbFileInfo {
    OdString name;
    OdDb::SaveType type = OdDb::kDwg;
    OdDb::DwgVersion version = OdDb::kDHL_CURRENT;
    OdDb::DwgVersion savedByVersion = OdDb::kDHL_CURRENT;
    int maintenance = 0;
    OdCodePageId codePage = CP_ANSI_1252;
    /// Of the DWG file that the references with ExtraData::onlyInViewport came from; unknown where there are none.
    OdDb::DwgVersion viewReferences = OdDb::vUnknown;
    bool hasStoredView = false; ///< Else the camera of model space is made up, and the drawing may lie outside it.
    QByteArray thumbnailBitmap; ///< A device-independent bitmap without its file header.
    QByteArray thumbnailMetafile, thumbnailPng;
    /// Parts of the file that only its own codec knows and writes back, by a name of the codec's choosing.
    std::map<OdString, QByteArray> carriedSections;
    OdFileStamp stamp;    ///< Of the file as it was last read or written.
    OdFileStamp original; ///< Of the file that was read, also when the drawing was saved elsewhere since.
    OdDbNotices notices;  ///< Of the reader, until the original is replaced.
    OdDbNotices losses;   ///< Of the writer, when the drawing was last saved.
};

struct OdDbWriteOptions {
    OdDb::SaveType type = OdDb::kDwg;
    OdDb::DwgVersion version = OdDb::kDHL_CURRENT;
    bool thumbnail = true;
    int dxfPrecision = 16; ///< Decimals; 16 and more writes every number exactly.
    /// Asked when something would be lost, before the old file is replaced. False raises OdEdCancel.
    std::function<bool(const OdDbNotices&)> acceptLosses;
};

/// How a change counts.
enum class OdDbChangeMode {
    Edit,    ///< The user's work: it can be undone and is worth saving.
    Display, ///< Can be undone, but is no reason to save: layers on and off.
    Quiet,   ///< Neither: the camera, the current layout.
    Overlay, ///< Neither, and new symbols are for what is drawn over the drawing: see overlaySymbols().
};

/// One drawing. It belongs to one thread at a time; while that thread waits, any number may read records.
/// Make one through OdDbHostAppServices. Accessors keep their database alive, ids don't.
class OdDbDatabase : public OdRxObject {
    OD_RX_CLASS(OdDbDatabase, OdRxObject, "AcDbDatabase");

    /// An empty shell, to read a file into. `services` outlives it.
    explicit OdDbDatabase(OdDbHostAppServices* services);
    ~OdDbDatabase() override;
    OdDbHostAppServices* appServices() const;

    // Files

    /// Reads a file of any format into an empty shell. Without `auditInfo` damage raises eDamagedFile; with it, what
    /// can be read is read, repaired and reported. A cancelled progress meter raises OdEdCancel.
    void readFile(OdStreamBuf* stream, OdDbAuditInfo* auditInfo = nullptr);
    /// Writes and commits the stream, which then is the drawing's file. Returns what was converted or lost.
    OdDbNotices writeFile(OdStreamBuf* stream, const OdDbWriteOptions& options);
    /// As writeFile, but the drawing keeps its name and stays edited.
    OdDbNotices writeCopy(OdStreamBuf* stream, const OdDbWriteOptions& options) const;
    const OdDbFileInfo& fileInfo() const;
    OdString getFilename() const { return fileInfo().name; }
    OdDb::DwgVersion originalFileVersion() const { return fileInfo().version; }
    OdDb::DwgVersion originalFileSavedByVersion() const { return fileInfo().savedByVersion; }

    // Objects

    /// Null when the drawing has no such object, erased or not.
    OdDbObjectId getOdDbObjectId(OdDbHandle handle) const;
    /// All objects that are not erased, by rising handle. What an erased object owns is erased with it.
    OdDbObjectIdArray allObjects() const;
    /// Those of them that pass a test, which is called from many threads.
    OdDbObjectIdArray findObjects(const std::function<bool(const ObjectData&)>& test) const;
    /// Above every handle that was ever in use.
    OdDbHandle handseed() const;

    /// Gives a record the next handle. Its owner doesn't list it yet: prefer the functions below.
    OdDbObjectId addObject(ObjectData&& record, OdDbObjectId owner);
    /// Puts an entity at the end of a block, with copies of the vertices or attributes that it lists. Without a layer
    /// it gets layer "0". Raises eInvalidInput for no block.
    OdDbObjectId appendEntity(OdDbObjectId block, EntityData&& entity);
    /// Puts a record into its table, a block with its begin and end. Raises eInvalidName, eDuplicateRecordName.
    OdDbObjectId addSymbol(SymbolData&& record);
    /// Puts an object into a dictionary, erasing the one that had the name.
    OdDbObjectId addToDictionary(OdDbObjectId dictionary, const OdString& name, ObjectData&& record);
    /// Write access to a record until the result dies. Raises for an id that isn't valid or of another kind.
    template <class Data> OdDbEdit<Data> edit(OdDbObjectId id) { return OdDbEdit<Data>(id); }
    /// Erases an object with all that it owns, or brings it back. The roots of a drawing refuse: eNotApplicable.
    OdResult erase(OdDbObjectId id, bool erased = true);
    /// Copies the model space of `source`, with all that it needs, into this model space; `source` stays as it is.
    void insert(const OdGeMatrix3d& transform, const OdDbDatabase& source);

    // Tables and dictionaries

    const HeaderData& header() const { return *m_header; }
    OdDbEdit<HeaderData> editHeader();
    OdDbObjectId tableId(OdDbTableType table) const { return header().tables[size_t(table)]; }
    /// The records that are not erased, in table order.
    OdDbObjectIdArray symbols(OdDbTableType table) const;
    /// Without regard to case; null when there is none.
    OdDbObjectId findSymbol(OdDbTableType table, const OdString& name) const;
    OdDbObjectId getNamedObjectsDictionaryId() const { return header().namedObjects; }
    /// An entry of the named objects dictionary, such as "ACAD_LAYOUT"; null when there is none.
    OdDbObjectId namedObject(const OdString& name) const;
    OdDbObjectId getLayoutDictionaryId() const { return namedObject("ACAD_LAYOUT"); }
    OdDbObjectId getPlotSettingsDictionaryId() const { return namedObject("ACAD_PLOTSETTINGS"); }
    OdDbObjectId getPlotStyleNameDictionaryId() const { return namedObject("ACAD_PLOTSTYLENAME"); }
    OdDbObjectId getVisualStyleDictionaryId() const { return namedObject("ACAD_VISUALSTYLE"); }
    /// The references that lie directly in some block and show `block`. The index behind it is built on first use.
    OdDbObjectIdArray blockReferences(OdDbObjectId block) const;
    bool isLayerInUse(OdDbObjectId layer) const;
    /// The symbols made in the mode Overlay that the drawing doesn't use, and the user hasn't changed but for switching
    /// them. Files go without them.
    OdDbObjectIdArray overlaySymbols() const;

    // Spaces

    OdDbObjectId getModelSpaceId() const { return header().modelSpace; }
    OdDbObjectId getPaperSpaceId() const { return header().paperSpace; }
    OdDbObjectId getActiveLayoutBTRId() const;
    OdDbObjectId currentLayoutId() const;
    /// In tab order, the model first.
    OdDbObjectIdArray layouts() const;
    OdDbObjectId findLayout(const OdString& name) const;
    /// A quiet change, which gives a layout that was never shown its overall viewport. Raises eKeyNotFound.
    void setCurrentLayout(OdDbObjectId layout);
    /// The current viewport record in model space; in a layout the active viewport entity, else the overall one.
    OdDbObjectId activeViewportId() const;
    /// A quiet change. Raises eInvalidInput unless it is a tile of model space or a viewport of the current layout.
    void setActiveViewport(OdDbObjectId viewport);
    bool isOverallViewportActive() const;
    /// From the current user coordinate system to the world.
    OdGeMatrix3d ucsToWorld() const;

    // System variables: see system_variables.h. Both raise eKeyNotFound, the setter also eInvalidInput.
    OdResBuf getSysVar(const OdString& name) const;
    void setSysVar(const OdString& name, const OdResBuf& value);

    // Undo. Every edit is logged; one that is made outside a block is a step of its own.

    /// Blocks nest; the outermost makes one step of all that happens in it.
    void blockUndoRecording(bool open);
    bool isUndoBlockStarted() const;
    bool hasUndo() const;
    bool hasRedo() const;
    /// Do nothing when there is no step. Raise eNotApplicable within a transaction.
    void undo();
    void redo();
    /// Adds a change to the step that was just made outside the drawing, and is no reason to save it. `swap` takes it
    /// back, and when it is called again, makes it again.
    void logOutsideChange(std::function<void()> swap);
    /// Transactions nest. Aborting takes back all that was logged since the start, and leaves nothing to redo of it.
    void startTransaction();
    void endTransaction();
    void abortTransaction();

    /// Anything has changed since reading or saving, quietly too.
    bool isChanged() const;
    /// The user has edited since reading or saving, and has not undone it all.
    bool isEdited() const;
    /// For work that no undo takes back, such as what a recovery has mended. It is worth saving.
    void markEdited();

    void addReactor(OdDbDatabaseReactor* reactor) const;
    void removeReactor(OdDbDatabaseReactor* reactor) const;

    /// Finds faults, reports each to `info`, and mends them if it asks for that.
    void auditDatabase(OdDbAuditInfo* info);

    struct Private;
    Private& privateData() const { return *d; }

private:
    std::unique_ptr<Private> d;
    const HeaderData* m_header;
};
using OdDbDatabasePtr = OdSmartPtr<OdDbDatabase>;

/// Sets how the changes within a scope count. A quiet scope stays quiet whatever is opened inside it.
class OdDbChangeScope {
public:
    OdDbChangeScope(OdDbDatabase& database, OdDbChangeMode mode);
    ~OdDbChangeScope();
    OdDbChangeScope(const OdDbChangeScope&) = delete;

private:
    OdDbDatabase& m_database;
    OdDbChangeMode m_outer;
};

/// Makes one undo step of a scope.
class OdDbUndoBlock {
public:
    explicit OdDbUndoBlock(OdDbDatabase& database) : m_database(database) { database.blockUndoRecording(true); }
    ~OdDbUndoBlock() { m_database.blockUndoRecording(false); }
    OdDbUndoBlock(const OdDbUndoBlock&) = delete;

private:
    OdDbDatabase& m_database;
};

class OdDbEditBase {
public:
    OdDbEditBase(const OdDbEditBase&) = delete;

protected:
    OdDbEditBase(OdDbObjectId id, OdDbKind first, OdDbKind last);
    explicit OdDbEditBase(ObjectData& outsideDatabase) : m_record(&outsideDatabase) {}
    ~OdDbEditBase();

    ObjectData* m_record;

private:
    OdDbObjectId m_id;
    RecordPtr m_before;
};

/// Write access to a record. When it dies, what differs is logged for undo and announced; no difference, no trace.
///     database.edit<CircleData>(id)->radius = 5;
template <class Data> class OdDbEdit : public OdDbEditBase {
public:
    explicit OdDbEdit(OdDbObjectId id) : OdDbEditBase(id, Data::kFirstKind, Data::kLastKind) {}
    explicit OdDbEdit(Data& outsideDatabase) : OdDbEditBase(outsideDatabase) {}
    Data* operator->() const { return static_cast<Data*>(m_record); }
    Data& operator*() const { return *operator->(); }
};
