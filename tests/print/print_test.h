#pragma once

#include "core/print/printers.h"
#include "tests/core_support/view_test.h"
#include "tests/support/printed_page.h"

/// Printers that write PDF files. They take A4, A3 and Letter, with margins as Qt gives them, and print in colour.
class PaperlessPrinters : public WfPrinters {
public:
    explicit PaperlessPrinters(const QString& target) : m_target(target) { setPrinters(this); }
    ~PaperlessPrinters() override { setPrinters(nullptr); }

    QStringList names() const override { return installed; }
    QString defaultName() const override { return installed.value(0); }
    std::unique_ptr<QPrinter> create(const QString& name) const override;
    QList<QPageSize> papers(const QString& name) const override;
    WfPrinterModes modes(const QString& name) const override;

    QStringList installed{"Office", "Plotter"};
    QString small = "None"; ///< One that takes only A4, and prints only in grey.

private:
    QString m_target;
};

/// The plan of ShownViewTest, and a printer whose only page is the file page().
class PrintTest : public ShownViewTest {
protected:
    PrintTest() {
        // As in the program, but the plan has services of its own.
        plan.database->appServices()->setVariable("LWDEFAULT", {OdResBuf::kRtInt32, int64_t(0)});
    }
    QString pagePath() const { return m_folder.filePath("page.pdf"); }

private:
    QTemporaryDir m_folder;

protected:
    PaperlessPrinters installedPrinters{pagePath()};
};
