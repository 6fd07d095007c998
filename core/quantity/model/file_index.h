#pragma once

#include "core/quantity/model/data_files.h"
#include "core/quantity/model/item_types.h"

#include <QDateTime>
#include <QMap>

#include <map>

class OdDbDatabase;

using WfLayoutNames = QMap<WfLayoutHandle, QString>;
WfLayoutNames layoutNamesOf(const OdDbDatabase& database);
/// Which sheet of a drawing each one of the data is. They belong together by name, since a drawing may number its
/// sheets anew, and by handle only where neither name has a namesake. Model space isn't in it.
WfLayoutMap matchLayouts(const WfLayoutNames& ofData, const WfLayoutNames& ofDrawing);

/// Which quantity file belongs to which drawing: "tables.map" in the data folder. Every change is written at once, and
/// at the start files that no entry names are taken up again. Paths that go in and out are whole.
class WfQuantityFileIndex {
public:
    static WfQuantityFileIndex* instance();
    static void destroyInstance();

    /// Empty when there is none. What startWriting() writes there has been written then.
    QString quantityFileFor(const QString& drawing) const;
    QString quantityFileForDatabase(const OdDbDatabase* database) const;
    bool isMeasured(const QString& drawing) const { return holdsMeasurements(quantityFileFor(drawing)); }
    QString newQuantityFileName(const QString& drawing) const;
    bool addMapping(const QString& drawing, const QString& file, QString* error = nullptr);
    /// Deletes the file, too.
    bool removeMapping(const QString& drawing);
    /// Another drawing gets this name. What was measured in the old one, which may have been moved, stays on offer, as
    /// if that lay in a folder with the name of its data.
    bool releaseName(const QString& drawing);

    /// See startWritingFile().
    std::shared_future<WfWrittenFile> startWriting(const QString& file, const QByteArray& bytes,
                                                   const std::function<void()>& atEnd);

    /// True only when the copy is complete.
    bool backupQuantityFile(const QString& drawing) const;
    /// Makes `bytes` the drawing's quantity data, after backing up what it had. False changes nothing; so do bytes that
    /// are no quantity data.
    bool replaceQuantityData(const QString& drawing, const QByteArray& bytes, QString* error = nullptr);
    bool copyQuantityFile(const QString& fromDrawing, const QString& toDrawing, QString* error = nullptr);

    /// Wanted drawings whose quantity file exists, the newest first, with the times of these files.
    QStringList mappedDrawings(QList<QDateTime>& times, const std::function<bool(const QString&)>& isWanted) const;
    /// Measured ones whose file has the same name, in any case and with or without ".dwg".
    QStringList drawingsWithSameName(const QString& drawing, QList<QDateTime>& times) const;
    /// Where a mapped drawing lies, or lay before another one got its name.
    QString shownPath(const QString& drawing) const;

    /// True when items lie on a sheet that the drawing lacks, and the drawing has one that gets no items.
    static bool layoutsNeedMapping(const QJsonObject& data, const OdDbDatabase& database, WfLayoutNames& dataLayouts,
                                   QMap<WfLayoutHandle, int>& counts, WfLayoutNames& drawingLayouts);

private:
    using Table = QMap<QString, QString>; ///< From a drawing's path to a file name in the data folder.

    WfQuantityFileIndex();
    std::optional<Table> readTable() const;
    /// Another process may have added to it.
    void takeStoredTable() const;
    void takeUnnamedFiles();
    QString keyOf(const QString& drawing) const;
    bool update(const std::function<void()>& change, QString* error);

    QString m_folder;
    mutable Table m_table;
    std::map<QString, std::shared_future<WfWrittenFile>> m_writes; ///< The last one of each file.
};
