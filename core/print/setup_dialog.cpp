#include "core/print/setup_dialog.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QMessageBox>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>

namespace {

WfPrintSetupDialog::Presenter chosenPresenter;

bool showSystemDialog(QPrinter& printer, WfPrintRequest& request, QWidget* owner) {
    QPrintDialog dialog(&printer, owner);
    // Nothing is printed yet.
    if (const auto* buttons = dialog.findChild<QDialogButtonBox*>(); buttons && buttons->button(QDialogButtonBox::Ok))
        buttons->button(QDialogButtonBox::Ok)->setText(WfPrintSetupDialog::tr("确定"));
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
