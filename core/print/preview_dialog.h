#pragma once

#include "core/print/saved_view_state.h"
#include "core/widgets/dialog.h"

#include <QFrame>
#include <QPageSize>
#include <QPointer>

#include <functional>
#include <memory>

class IqView;
class OdGsView;
class QCheckBox;
class QComboBox;
class QLineEdit;
class QPrinter;
class QPushButton;
class QSpinBox;
class WfQuantityModel;

/// The sheet in the print preview, with its margins as dashed lines.
class WfPageBox : public QFrame {
public:
    explicit WfPageBox(QWidget* parent);

    /// In pixels.
    void setMargins(int left, int top, int right, int bottom);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QMargins m_margins;
};

/// Shows a drawing as it will come out of the printer, and prints it. The drawing is live: mouse, wheel and view
/// commands work on it while the dialog is open, and leave no trace in the drawing.
class WfPrintPreviewDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfPrintPreviewDialog(OdDbDatabase& database, QWidget* parent = callingWindow());
    ~WfPrintPreviewDialog() override;

    QPrinter& printer() const { return *m_printer; }
    void showPreviewHint();
    /// Drawing units for a millimetre of paper, as typed; -1 when that is no scale.
    double parsePrintScale() const;
    void updatePrintScaleFields();
    void applyPrintScale();

protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void done(int result) override;
    void buildForm();
    void connectControls();
    void choosePrinter();
    void showPage();
    void proposePage();
    void fillPage(OdGsView& page);
    void showSheet(OdGsView& page);
    void showTrueToScale(OdGsView& page);
    void layOutToolbar();
    void layOutPage();
    void showAtScale(double unitsPerMillimetre);
    void followView();
    void onPrinterSetup();
    void onMarginSetup();
    void onStartPrint();
    void onCopiesChanged(int copies);
    void onGrayModeToggled(bool on);
    void onLineWeightToggled(bool on);
    void onZoomAll();
    void onZoomWindow();
    /// Asks before a second print replaces the first one, and for another name where it mustn't.
    bool mayWriteFile();
    /// Shows a hint while `work` takes its time.
    void whileWaiting(const std::function<void()>& work);

    WfSavedViewState m_savedState; ///< The first to be made and the last to die.
    OdDbDatabasePtr m_database;
    std::unique_ptr<QPrinter> m_printer;
    IqView* m_view = nullptr; ///< Lives as long as m_viewWidget.
    QPointer<QWidget> m_viewWidget;
    WfPageBox* m_page = nullptr;
    QString m_printedFile; ///< Since the last set-up, which has asked before an older file is replaced.
    /// For sheets like this one: what somebody has chosen, else its own. Invalid where neither is known, null for a
    /// model.
    QPageSize* m_sheetPaper = nullptr;
    bool m_isPrinting = false, m_isPicking = false, m_isLayingOut = false;
    double m_typedScale = 0;          ///< What the sheet keeps when the page changes, until the user zooms; 0 for none.
    bool m_isSheetAsProposed = false; ///< The user has neither zoomed nor typed a scale.

    QFrame *m_toolbar, *m_framePreview;
    QPushButton *m_printSetup, *m_marginSetup, *m_startPrint, *m_zoomAll, *m_zoomWindow;
    QSpinBox* m_copies;
    QCheckBox *m_gray, *m_lineWeight;
    QComboBox* m_resolution;
    QLineEdit *m_scaleMillimetres, *m_scaleUnits;
};
