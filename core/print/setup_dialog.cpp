#include "core/print/setup_dialog.h"

#include "core/print/plot_settings_validator_module.h"
#include "core/print/printers.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/named.h"

#include <QComboBox>
#include <QFileInfo>
#include <QFormLayout>
#include <QRadioButton>

namespace {

WfPrintSetupDialog::Presenter chosenPresenter;

/// Begins with what is set, and changes the printer only when the user confirms it. Margins and copies have inputs of
/// their own elsewhere.
class PrinterForm : public WfDialog {
public:
    PrinterForm(QPrinter& printer, QWidget* parent);

private:
    bool isFile() const { return m_devices->currentText() == kPdfDevice; }
    void fillPapers();
    void confirm();

    QPrinter& m_printer;
    QPageLayout m_page;
    QComboBox *m_devices, *m_papers;
    QRadioButton* m_landscape;
};

PrinterForm::PrinterForm(QPrinter& printer, QWidget* parent)
    : WfDialog(parent), m_printer(printer), m_page(printer.pageLayout()), m_devices(named("printers", new QComboBox)),
      m_papers(named("papers", new QComboBox)),
      m_landscape(named("landscape", new QRadioButton(WfPrintSetupDialog::tr("横向")))) {
    setWindowTitle(WfPrintSetupDialog::tr("打印机设置"));
    QStringList devices = printers().names();
    devices.removeAll(kPdfDevice);
    m_devices->addItems(devices << kPdfDevice);
    const int current = m_devices->findText(printer.printerName(), Qt::MatchFixedString);
    const bool printsToFile = printer.outputFormat() == QPrinter::PdfFormat || current < 0;
    m_devices->setCurrentIndex(printsToFile ? devices.size() - 1 : current);
    fillPapers();

    auto* portrait = new QRadioButton(WfPrintSetupDialog::tr("纵向"));
    (m_page.orientation() == QPageLayout::Landscape ? m_landscape : portrait)->setChecked(true);
    auto* orientations = new QHBoxLayout;
    for (QRadioButton* orientation : {portrait, m_landscape})
        orientations->addWidget(orientation);
    auto* form = new QFormLayout;
    form->addRow(WfPrintSetupDialog::tr("打印机："), m_devices);
    form->addRow(WfPrintSetupDialog::tr("纸张："), m_papers);
    form->addRow(WfPrintSetupDialog::tr("方向："), orientations);
    auto* column = new QVBoxLayout(this);
    column->addLayout(form);
    column->addStretch();
    column->addWidget(new WfButtonGroup(*this, [this] { confirm(); }));
    connect(m_devices, qOverload<int>(&QComboBox::currentIndexChanged), this, &PrinterForm::fillPapers);
}

/// The paper that is set stays, also where a printer doesn't list it.
void PrinterForm::fillPapers() {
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

void PrinterForm::confirm() {
    QString file;
    if (isFile()) {
        const QString old = m_printer.outputFileName();
        file = askForPdf(old.isEmpty() ? QFileInfo(m_printer.docName()).completeBaseName() + ".pdf" : old);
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

bool showPrinterForm(QPrinter& printer, WfPrintRequest& request, QWidget* owner) {
    PrinterForm form(printer, owner);
    if (execDialog(form) != QDialog::Accepted)
        return false;
    request.flags &= ~(WfPrintRequest::Selection | WfPrintRequest::PageNumbers | WfPrintRequest::CurrentPage |
                       WfPrintRequest::PrintToFile);
    if (!printer.outputFileName().isEmpty())
        request.flags |= WfPrintRequest::PrintToFile;
    return true;
}

} // namespace

bool WfPrintRequest::checkPages() {
    if (!(flags & PageNumbers) || fromPage <= toPage)
        return true;
    fromPage = toPage = 1;
    return false;
}

WfPrintSetupDialog::WfPrintSetupDialog(QPrinter* printer, QWidget* parent) : QAbstractPrintDialog(printer, parent) {
    setEnabledOptions(PrintToFile | PrintPageRange | PrintShowPageSize | PrintCollateCopies);
}

void WfPrintSetupDialog::setPresenter(Presenter presenter) {
    chosenPresenter = std::move(presenter);
}

WfPrintRequest WfPrintSetupDialog::fillNativeRequest() const {
    WfPrintRequest request;
    const auto add = [&](bool condition, WfPrintRequest::Flag flag) {
        if (condition)
            request.flags |= flag;
    };
    const bool hasRange = isOptionEnabled(PrintPageRange);
    const int last = hasRange ? maxPage() : 0, first = hasRange ? minPage() : 0;
    add(!isOptionEnabled(PrintSelection), WfPrintRequest::NoSelection);
    add(!isOptionEnabled(PrintToFile), WfPrintRequest::ToFileDisabled);
    if (isOptionEnabled(PrintSelection) && printRange() == Selection)
        request.flags |= WfPrintRequest::Selection;
    else if (hasRange && printRange() == PageRange)
        request.flags |= WfPrintRequest::PageNumbers;
    else if (isOptionEnabled(PrintCurrentPage) && printRange() == CurrentPage)
        request.flags |= WfPrintRequest::CurrentPage;
    add(uint16_t(first) == 0 && uint16_t(last) == 0, WfPrintRequest::NoPageNumbers);
    add(!isOptionEnabled(PrintCurrentPage), WfPrintRequest::NoCurrentPage);
    add(!printer()->outputFileName().isEmpty(), WfPrintRequest::PrintToFile);
    request.minPage = request.maxPage = 1;
    request.fromPage = uint16_t(qMax(fromPage(), minPage()));
    request.toPage = toPage() > 0 ? uint16_t(qMin(toPage(), maxPage())) : 1;
    request.copies = uint16_t(printer()->copyCount());
    return request;
}

void WfPrintSetupDialog::readNativeResult(const WfPrintRequest& result) {
    if (!(result.flags & WfPrintRequest::Selection) && result.flags & WfPrintRequest::PageNumbers)
        return;
    setPrintRange(result.flags & WfPrintRequest::Selection     ? Selection
                  : result.flags & WfPrintRequest::CurrentPage ? CurrentPage
                                                               : AllPages);
    printer()->setFromTo(0, 0);
}

int WfPrintSetupDialog::exec() {
    QWidget* const owner = parentWidget() ? parentWidget()->window() : callingWindow();
    WfPrintRequest request = fillNativeRequest();
    const Presenter present = chosenPresenter ? chosenPresenter : showPrinterForm;
    bool isConfirmed = present(*printer(), request, owner);
    while (isConfirmed && !request.checkPages()) {
        showMessage(QMessageBox::Warning, tr("Print"), tr("The 'From' value cannot be greater than the 'To' value."));
        isConfirmed = present(*printer(), request, owner);
    }
    if (isConfirmed)
        readNativeResult(request);
    done(isConfirmed ? Accepted : Rejected);
    return isConfirmed ? Accepted : Rejected;
}

void WfPrintSetupDialog::done(int result) {
    QAbstractPrintDialog::done(result);
    if (result == Accepted)
        emit accepted(printer());
}
