#pragma once

// The ways from a file to a database. They read in the background, and raise OdEdCancel when the user stops them.

#include "kit/db/audit.h"
#include "kit/db/database.h"

class OdDbCommandContext;

/// Reads as readOrRecover(); on failure it tells the user, in one box, and answers null. `context` may be null.
OdDbDatabasePtr readDrawingFile(OdDbCommandContext* context, const QString& path);
/// Reads a file and, when it is damaged, once more for what can be saved of it. Raises the first read's error.
/// Without progress no window opens, however long it takes: that is for a batch.
OdDbDatabasePtr readOrRecover(const QString& path, bool withProgress = true);
/// Reads what can be read, repairs it, and reports to `audit`. What was mended counts as edited, unless something is
/// missing: then the file has more of the drawing. Raises when there is nothing to save.
OdDbDatabasePtr recoverDrawingFile(const QString& path, OdDbAuditInfo& audit);

/// Reads the drawings that `database` refers to, before it is shown: else its first paint would.
void readExternalReferences(OdDbDatabase& database);

/// Names those of them that can't be found or read; empty when there is none.
QString missingReferencesText(const OdDbDatabase& database);

/// The notices of one type, a line for each kind of thing.
QStringList noticeLines(const OdDbNotices& notices, OdDbNotices::Type type, bool isBrief = false);
/// As many of the lines as fit a message box.
QString shortenedList(const QStringList& lines);

/// Keeps the findings of an audit, which may run on any thread, until there is a console to show them in.
class OdqAuditInfo : public OdDbAuditInfo {
public:
    explicit OdqAuditInfo(bool fix);

    void setLastInfo(const MsgInfo& info) override;
    /// In the console of the current drawing.
    void print() const;

private:
    std::vector<MsgInfo> m_messages;
};
