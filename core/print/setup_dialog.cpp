#include "core/print/setup_dialog.h"

#include "core/host/host_dialogs.h"
#include "core/print/plot_settings_validator_module.h"
#include "core/print/printers.h"
#include "core/services/command_tr.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/named.h"
#include "kit/base/error.h"

#include <QComboBox>
#include <QFormLayout>
#include <QRadioButton>

namespace {

/// Margins and copies have inputs of their own elsewhere.
class WfPrintSetupDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfPrintSetupDialog)

public:
    WfPrintSetupDialog(QPrinter& printer, const QString& pdf);

private:
    bool isFile() const { return m_devices->currentText() == kPdfDevice; }
    void fillPapers();
    void confirm();

    QPrinter& m_printer;
    QString m_pdf;
    QPageLayout m_page;
    QComboBox *m_devices, *m_papers;
    QRadioButton* m_landscape;
};

WfPrintSetupDialog::WfPrintSetupDialog(QPrinter& printer, const QString& pdf)
    : m_printer(printer), m_pdf(printer.outputFileName().isEmpty() ? pdf : printer.outputFileName()),
      m_page(printer.pageLayout()), m_devices(named("printers", new QComboBox)),
      m_papers(named("papers", new QComboBox)), m_landscape(named("landscape", new QRadioButton(tr("横向")))) {
    setWindowTitle(tr("打印机设置"));
    QStringList devices = printers().names();
    devices.removeAll(kPdfDevice);
    m_devices->addItems(devices << kPdfDevice);
    const int current = m_devices->findText(printer.printerName(), Qt::MatchFixedString);
    const bool printsToFile = printer.outputFormat() == QPrinter::PdfFormat || current < 0;
    m_devices->setCurrentIndex(printsToFile ? devices.size() - 1 : current);
    fillPapers();

    auto* portrait = new QRadioButton(tr("纵向"));
    (m_page.orientation() == QPageLayout::Landscape ? m_landscape : portrait)->setChecked(true);
    auto* orientations = new QHBoxLayout;
    for (QRadioButton* orientation : {portrait, m_landscape})
        orientations->addWidget(orientation);
    auto* form = new QFormLayout;
    form->addRow(tr("打印机："), m_devices);
    form->addRow(tr("纸张："), m_papers);
    form->addRow(tr("方向："), orientations);
    auto* column = new QVBoxLayout(this);
    column->addLayout(form);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this, [this] { confirm(); }));
    connect(m_devices, qOverload<int>(&QComboBox::currentIndexChanged), this, &WfPrintSetupDialog::fillPapers);
}

/// The paper that is set stays, also where a printer doesn't list it.
void WfPrintSetupDialog::fillPapers() {
    const QPageSize chosen = m_papers->count() > 0 ? m_papers->currentData().value<QPageSize>() : m_page.pageSize();
    m_papers->clear();
    int current = -1;
    for (const QPageSize& paper : papersOf(m_devices->currentText())) {
        m_papers->addItem(paperSizeField(paper.id(), 0), QVariant::fromValue(paper));
        // Of papers of one size, the usual one comes first: "A4" before "A4 Small".
        if (paper == chosen || (current < 0 && paper.isEquivalentTo(chosen)))
            current = m_papers->count() - 1;
    }
    if (current < 0)
        m_papers->insertItem(0, chosen.name(), QVariant::fromValue(chosen));
    m_papers->setCurrentIndex(qMax(current, 0));
}

void WfPrintSetupDialog::confirm() {
    QString file;
    if (isFile()) {
        file = askForPdf(m_pdf);
        if (file.isEmpty())
            return;
    }
    m_printer.setOutputFormat(isFile() ? QPrinter::PdfFormat : QPrinter::NativeFormat);
    if (!isFile())
        m_printer.setPrinterName(m_devices->currentText());
    m_printer.setOutputFileName(file);
    m_page.setPageSize(m_papers->currentData().value<QPageSize>());
    m_page.setOrientation(m_landscape->isChecked() ? QPageLayout::Landscape : QPageLayout::Portrait);
    usePage(m_printer, m_page);
    accept();
}

} // namespace

bool askForPrinter(QPrinter& printer, const QString& pdf) {
    WfPrintSetupDialog dialog(printer, pdf);
    return execDialog(dialog) == QDialog::Accepted;
}

QString askForPdf(const QString& proposal) {
    try {
        return askFileToSave(WfCommandTr::tr("打印到 PDF 文件"), proposal, "PDF (*.pdf)|*.pdf||", "pdf").paths.front();
    } catch (const OdEdCancel&) {
        return {};
    }
}
