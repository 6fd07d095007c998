#pragma once

#include <QAbstractPrintDialog>

#include <functional>

/// What the printer's set-up is asked, and what it answers. Pages count as in 16-bit fields.
struct WfPrintRequest {
    enum Flag : uint32_t {
        Selection = 0x1,
        PageNumbers = 0x2,
        NoSelection = 0x4,
        NoPageNumbers = 0x8,
        PrintToFile = 0x20,
        SetupDialog = 0x40,
        ReturnsDevice = 0x100,
        CopiesInDevice = 0x40000,
        ToFileDisabled = 0x80000,
        CurrentPage = 0x400000,
        NoCurrentPage = 0x800000,
    };
    uint32_t flags = SetupDialog | ReturnsDevice | CopiesInDevice;
    uint16_t fromPage = 0, toPage = 0, minPage = 0, maxPage = 0, copies = 1;

    /// Mends a range that ends before it begins, and answers false for one.
    bool checkPages();
};

/// Lets the user choose a printer and its paper, without printing. Its own window is never shown: it runs a form of
/// ours, since Qt's print dialog knows nothing of what was chosen before.
class WfPrintSetupDialog : public QAbstractPrintDialog {
    Q_OBJECT
    Q_PROPERTY(PrintDialogOptions options READ options WRITE setDialogOptions)

public:
    /// Shows the form for a printer; false when the user gives up.
    using Presenter = std::function<bool(QPrinter& printer, WfPrintRequest& request, QWidget* owner)>;

    /// The printer outlives the dialog.
    explicit WfPrintSetupDialog(QPrinter* printer, QWidget* parent = nullptr);

    /// Null brings back our form.
    static void setPresenter(Presenter presenter);

    int exec() override;
    void done(int result) override;

    PrintDialogOptions options() const { return enabledOptions(); }
    void setDialogOptions(PrintDialogOptions options) { setEnabledOptions(options); }
    WfPrintRequest fillNativeRequest() const;
    void readNativeResult(const WfPrintRequest& result);

signals:
    void accepted(QPrinter* printer);
};
