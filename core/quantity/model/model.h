#pragma once

#include "core/quantity/model/data_files.h"
#include "core/quantity/model/item_types.h"
#include "core/services/options.h"

#include <memory>
#include <utility>

class OdDbDatabase;
class WfQuantityCollectTable;
class WfQuantityDetailTable;

/// The quantity document of one drawing: options, detail table and summary tables, and their file. GUI thread only.
///
/// It never replaces a file whose content it hasn't read, unless that was backed up first.
class WfQuantityModel : public QObject {
    Q_OBJECT

public:
    enum LoadState { NoFile, Loaded, Damaged, Unreadable, Newer };
    enum SaveAsPromptState { kNothingOwed, kDeclined, kSavedUnderNewName, kOwedAgain };

    WfQuantityModel();
    ~WfQuantityModel() override;

    WfOptions* options() const { return m_options.get(); }
    WfQuantityDetailTable* detailTable() const { return m_detailTable.get(); }

    /// Replaces all contents. With `drop`, what lies in a paper layout that is no key of the map is left out. False
    /// when there is a file that could not be read completely: see loadState() and keptFile().
    bool load(const OdDbDatabase* database, const WfLayoutMap& layoutMap = {}, bool drop = false);
    LoadState loadState() const { return m_loadState; }
    /// Where the bytes are that load() could not take.
    const QString& keptFile() const { return m_keptFile; }
    /// False when changes could not be saved: see saveError(). A drawing that was only looked at gets no file, unless
    /// `createEmpty`; one without a name never does.
    bool save(const OdDbDatabase* database, bool createEmpty = false) {
        return startSaving(database, createEmpty) && finishSaving();
    }
    /// The same without waiting for the disk. sigSavingEnded() tells how a write that was begun has ended.
    bool startSaving(const OdDbDatabase* database, bool createEmpty = false);
    bool isSaving() const { return m_write.has_value(); }
    const QString& saveError() const { return m_saveError; }
    /// For the user, once: that saves have replaced what another process had written, and where that is now.
    QString takeOverwriteNotice() { return std::exchange(m_overwriteNotice, {}); }
    /// Whether it holds what its file may lack.
    bool isChanged() const;
    void markChanged() { m_areDataChanged = true; }
    /// Worth saving, but no reason to replace what another process has measured meanwhile: how the tables look, or a
    /// scale with which nothing is measured yet.
    void markYieldingChange() { m_hasYieldingChange = true; }

    /// Whether lines show their weights is the drawing's to say until the user chooses. Called again when the user has
    /// told the drawing otherwise, which overrules an earlier choice.
    void followLineWeightDisplay(const OdDbDatabase& database);
    /// Announces every item as changed, after a change of scale or unit.
    void refreshMarks();
    WfLayoutHandle currentLayout() const { return m_currentLayout; }
    const QString& currentLayoutName() const { return m_currentLayoutName; }
    void announceLayout(WfLayoutHandle layout, const QString& name = {});
    int saveAsPromptState() const { return m_saveAsPromptState; }
    void setSaveAsPromptState(int state) { m_saveAsPromptState = state; }

    int collectTableCount() const { return int(m_collectTables.size()); }
    WfQuantityCollectTable* collectTable(int index) const;
    /// It has no rows until it gets group fields.
    WfQuantityCollectTable* addCollectTable();
    void removeCollectTable(WfQuantityCollectTable* table);
    WfQuantityCollectTable* findCollectTable(const QStringList& groupFields) const;
    QString newCollectTableName() const;

signals:
    void sigCollectTableAdded(WfQuantityCollectTable* table);
    void sigCollectTableRemoved(WfQuantityCollectTable* table);
    void sigCollectTableNameChanged(WfQuantityCollectTable* table);
    void sigLayoutChanged(quint64 layout);
    /// Unless somebody has waited for it: save(), load().
    void sigSavingEnded(bool isSaved);

private:
    /// Bytes on their way to the disk.
    struct Write {
        std::shared_future<WfWrittenFile> file;
        QString drawing, overwriteNotice;
        // What is changed again when they don't get there.
        bool areDataChanged, hasYieldingChange;
        QJsonObject savedOptions;
    };
    LoadState read(const QString& file, const OdDbDatabase* database, const WfLayoutMap& layoutMap, bool drop,
                   bool& isUpToDate);
    /// Has the user asked for the scale again where the drawing states another unit than the one that its data had.
    void checkUnit(const OdDbDatabase& database, double unitOfData, bool isFromElsewhere);
    bool startWriting(const OdDbDatabase& database, const QString& drawing, QString file);
    /// True also when there is nothing to wait for.
    bool finishSaving();
    void markSaved();

    bool m_areDataChanged = false, m_hasYieldingChange = false;
    QJsonObject m_savedOptions;
    std::unique_ptr<WfOptions> m_options;
    std::unique_ptr<WfQuantityDetailTable> m_detailTable;
    std::vector<std::unique_ptr<WfQuantityCollectTable>> m_collectTables;
    WfLayoutHandle m_currentLayout = 0;
    QString m_currentLayoutName;
    int m_saveAsPromptState = kNothingOwed;

    bool m_wasLoaded = false;
    LoadState m_loadState = NoFile;
    OdFileStamp m_file;      ///< As it was last read or written.
    QString m_drawing;       ///< For which that was.
    QString m_protectedFile; ///< One that could be neither read nor backed up, or is of a newer program.
    QString m_keptFile, m_saveError, m_overwriteNotice;
    std::optional<Write> m_write;
};
