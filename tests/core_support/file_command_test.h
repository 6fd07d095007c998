#pragma once

#include "core/services/iq_console.h"
#include "kit/db/database.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/printers.h"

#include <QMessageBox>

#include <deque>

/// Drawings in a temporary home, and a user who answers dialogs in a given order. Any other dialog fails the test.
class FileCommandTest : public ApplicationTest, public QObject {
protected:
    FileCommandTest();
    ~FileCommandTest() override;

    static OdDbDatabase* current() { return console().currentDatabase(); }
    static void run(const QStringList& words) { console().executeWords(words); }
    static QString transcript();

    /// A drawing of so many lines, as DWG or DXF by its suffix. Answers its path.
    QString makeDrawing(const QString& name, int lines = 3, const std::function<void(OdDbDatabase&)>& add = {}) const;
    OdDbDatabase* open(const QString& path) const;
    static OdDbObjectId addLine(OdDbDatabase& database);
    static void addReferenceTo(const QString& file, OdDbDatabase& database);
    static size_t entityCount(const OdDbDatabase& database);
    static OdDbDatabasePtr read(const QString& path);
    QStringList filesIn(const QString& folder) const;

    void expectDialog(std::function<void(QDialog&)> act) { m_acts.push_back(std::move(act)); }
    void expectBox(const QString& partOfText, QMessageBox::StandardButton answer = QMessageBox::Ok);
    void expectButton(const QString& text);
    /// An empty path cancels.
    void expectFileDialog(const QString& path, const QString& filter = {});
    bool allDialogsCame() const { return m_acts.empty(); }
    static void click(QDialog& dialog, const QString& buttonText);

private:
    void timerEvent(QTimerEvent* event) override;

    std::deque<std::function<void(QDialog&)>> m_acts;
};
