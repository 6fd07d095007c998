#include "core/print/setup_dialog.h"

#include "core/print/printers.h"
#include "core/services/text_helpers.h"

#include <QApplication>
#include <QChildEvent>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QPrintDialog>
#include <QPushButton>

namespace {

WfPrintSetupDialog::Presenter chosenPresenter;

struct ChosenPrinter {
    explicit ChosenPrinter(const QPrinter& printer)
        : format(printer.outputFormat()), name(printer.printerName()), file(printer.outputFileName()),
          page(printer.pageLayout()) {}

    QPrinter::OutputFormat format;
    QString name, file;
    QPageLayout page;
};

/// Begins with what is set. By itself, Qt's dialog offers an installed printer even when a file was chosen, sets each
/// printer's usual paper and margins unasked, and changes the printer for a user who gives up.
class RememberingPrintDialog : public QPrintDialog {
public:
    /// `before` is what the printer was: Qt changes it at once.
    RememberingPrintDialog(QPrinter& printer, const ChosenPrinter& before, QWidget* owner)
        : QPrintDialog(&printer, owner), m_before(before) {}

    int exec() override {
        const int result = QPrintDialog::exec();
        if (result != Accepted)
            putPrinterBack();
        else if (!m_properties || m_properties->result() != Accepted)
            usePage(*printer(), m_before.page);
        return result;
    }

    void setVisible(bool visible) override {
        QPrintDialog::setVisible(visible);
        // The file is the last one of the list, which is complete only now.
        auto* devices = findChild<QComboBox*>("printers");
        if (visible && devices && m_before.format == QPrinter::PdfFormat)
            devices->setCurrentIndex(devices->count() - 1);
    }

protected:
    void childEvent(QChildEvent* event) override {
        QPrintDialog::childEvent(event);
        auto* dialog = event->polished() ? qobject_cast<QDialog*>(event->child()) : nullptr;
        if (auto* papers = dialog ? dialog->findChild<QComboBox*>("pageSizeCombo") : nullptr) {
            m_properties = dialog;
            showPage(*dialog, *papers);
        }
    }

private:
    void putPrinterBack() const {
        if (printer()->outputFormat() == m_before.format && printer()->printerName() == m_before.name)
            return;
        printer()->setOutputFormat(m_before.format);
        if (m_before.format == QPrinter::NativeFormat)
            printer()->setPrinterName(m_before.name);
        printer()->setOutputFileName(m_before.file);
        usePage(*printer(), m_before.page);
    }
    void showPage(const QDialog& dialog, QComboBox& papers) const {
        // Of papers of one size, the usual one comes first: "A4" before "A4 Small".
        for (int i = papers.count() - 1; i >= 0; --i) {
            if (papers.itemData(i).value<QPageSize>().isEquivalentTo(m_before.page.pageSize()))
                papers.setCurrentIndex(i);
        }
        const auto* units = dialog.findChild<QComboBox*>("unitCombo");
        const QMarginsF margins = m_before.page.margins(QPageLayout::Unit(units ? units->currentData().toInt() : 0));
        for (const auto& [name, margin] : {std::pair("leftMargin", margins.left()),
                                           {"topMargin", margins.top()},
                                           {"rightMargin", margins.right()},
                                           {"bottomMargin", margins.bottom()}}) {
            if (auto* edit = dialog.findChild<QDoubleSpinBox*>(name))
                edit->setValue(margin);
        }
    }

    const ChosenPrinter m_before;
    QPointer<QDialog> m_properties; ///< Of the printer that is chosen; null until the user opens them.
};

bool showSystemDialog(QPrinter& printer, WfPrintRequest& request, QWidget* owner) {
    RememberingPrintDialog dialog(printer, ChosenPrinter(printer), owner);
    // Nothing is printed yet.
    if (const auto* buttons = dialog.findChild<QDialogButtonBox*>(); buttons && buttons->button(QDialogButtonBox::Ok)) {
        buttons->button(QDialogButtonBox::Ok)->setText(WfPrintSetupDialog::tr("确定"));
        // Before the dialog asks whether the file may be replaced.
        QObject::connect(buttons, &QDialogButtonBox::clicked, &dialog, [&dialog] {
            auto* file = dialog.findChild<QLineEdit*>("filename");
            if (file && file->isEnabled())
                file->setText(withKnownExtension(file->text(), {"pdf"}));
        });
    }
    if (dialog.exec() != QDialog::Accepted)
        return false;
    request.flags &= ~(WfPrintRequest::Selection | WfPrintRequest::PageNumbers | WfPrintRequest::CurrentPage |
                       WfPrintRequest::PrintToFile);
    switch (dialog.printRange()) {
    case QAbstractPrintDialog::Selection: request.flags |= WfPrintRequest::Selection; break;
    case QAbstractPrintDialog::PageRange: request.flags |= WfPrintRequest::PageNumbers; break;
    case QAbstractPrintDialog::CurrentPage: request.flags |= WfPrintRequest::CurrentPage; break;
    case QAbstractPrintDialog::AllPages: break;
    }
    if (!printer.outputFileName().isEmpty())
        request.flags |= WfPrintRequest::PrintToFile;
    request.fromPage = uint16_t(printer.fromPage());
    request.toPage = uint16_t(printer.toPage());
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
    QWidget* const owner = parentWidget() ? parentWidget()->window() : QApplication::activeWindow();
    WfPrintRequest request = fillNativeRequest();
    const Presenter present = chosenPresenter ? chosenPresenter : showSystemDialog;
    bool isConfirmed = present(*printer(), request, owner);
    while (isConfirmed && !request.checkPages()) {
        QMessageBox::warning(nullptr, tr("Print"), tr("The 'From' value cannot be greater than the 'To' value."),
                             QMessageBox::Ok);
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
