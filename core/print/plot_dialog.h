#pragma once

#include "core/widgets/dialog.h"
#include "kit/db/accessors/layout.h"

#include <functional>

class OdDbPlotSettingsValidator;
class QAbstractButton;
class QCheckBox;
class QComboBox;
class QGridLayout;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;
class QSpinBox;
class QVBoxLayout;

/// Shows and edits the page set-up of a drawing's current layout. It works on a copy, which reaches the layout only
/// when the user applies it. The plot command runs it again and again: exec() answers a `Result`.
class OdqPlotDialog : public WfDialog {
    Q_OBJECT

public:
    enum Result { Cancelled, Plots, PicksWindow };

    /// Keeps the drawing alive. Raises eNotApplicable without a layout, eNotInitializedYet without a validator.
    explicit OdqPlotDialog(OdDbDatabase& database, QWidget* parent = callingWindow());
    ~OdqPlotDialog() override;

    OdDbObjectId layoutId() const { return m_layout; }
    OdDbPlotSettings& plotSettings() const { return *m_settings; }
    OdDbPlotSettingsValidator& validator() const { return *m_validator; }
    int copies() const;

    // These show groups of the working settings again: plot_dialog_groups.cpp.

    void updatePlotArea();
    void updatePlotOffset();
    void updatePlotScale();

public slots:
    void PageSetup_currentIndexChanged(const QString& qsText);
    void PageSetupButtonAdd_clicked();
    void PrinterPlotter_currentIndexChanged(const QString& qsText);
    void PaperSizes_currentIndexChanged(const QString& qsText);
    void PlotArea_currentIndexChanged(const QString& qsText);
    void PlotAreaView_currentIndexChanged(const QString& qsText);
    void PlotAreaWindowButton_clicked();
    void PlotOffset_edited();
    void PlotOffset_changed();
    void PlotScaleFitToPaper_changed();
    void PlotScale_currentIndexChanged(const QString& qsText);
    void Unit_edited();
    void PlotUnit_currentIndexChanged(const QString& qsText);
    void PlotScaleLineweights_changed();
    void PlotStyles_currentIndexChanged(const QString& qsText);
    void PlotStyleEditButton_clicked() {} ///< The button is never enabled.
    void Shade_currentIndexChanged(int index);
    void Quality_currentIndexChanged(int index);
    void focusChanged(QWidget* pOld, QWidget* pNew);
    void DpiEdit_edited();
    void PlotOptions_changed();
    void DrawingOrientation_changed();
    void ButtonBox_clicked(QAbstractButton* pButton);

private:
    using Data = PlotSettingsData;

    /// Says what is wrong with a field when the user confirms them.
    bool takesNumbers();

    // plot_dialog_layout.cpp
    void buildPanels();
    void buildPageSetup(QGridLayout& column);
    void buildPrinter(QGridLayout& column);
    void buildPaper(QGridLayout& column);
    void buildPlotArea(QGridLayout& column);
    void buildPlotScale(QGridLayout& column);
    void buildPlotOffset(QGridLayout& column);
    void buildPlotStyles(QVBoxLayout& column);
    void buildShading(QVBoxLayout& column);
    void buildOptions(QVBoxLayout& column);
    void buildOrientation(QVBoxLayout& column);
    void buildButtons(QVBoxLayout& column);
    void connectControls();
    /// Has a control call a slot, which may throw.
    template <class Sender, class Signal, class... Arguments>
    void link(Sender* sender, Signal signal, void (OdqPlotDialog::*slot)(Arguments...));

    void updateAll();
    void clearPageSetupName(bool refresh);
    void fillPageSetups();
    void fillPrinters();
    void proposePage();
    void fillPaperSizes();
    /// Whether the list of papers begins with the one that the set-up was stored with.
    bool offersStoredPaper() const;
    void updatePrinterInfo();
    void changePaper(const std::function<void()>& change);
    void useDevice(const OdString& device);
    void useStoredPaper();
    void useUnitsOfPaper(int units);
    void fillPlotStyles();
    void updateShadeOptions();
    void updatePlotOptions();
    void updateOrientation();
    void updateMoreButton(bool shown);
    void showExtendedPanel(bool shown);
    void applyToLayout();

    const Data& data() const { return m_settings->data(); }
    bool has(Data::Flags flag) const { return data().flags & flag; }
    void setFlag(Data::Flags flag, bool on);
    bool isPaperWide() const { return data().paperWidth > data().paperHeight; }
    /// True when fitting to the paper is in force.
    bool isFitted() const;
    OdString device() const;
    OdString pageSetupName() const;
    std::pair<QString, QString> plotOffsetTexts() const;
    std::pair<QString, QString> scaleTexts() const;

    OdDbDatabasePtr m_database;
    OdDbObjectId m_layout;
    OdSmartPtr<OdDbPlotSettings> m_settings;
    OdDbPlotSettingsValidator* m_validator;
    Data m_stored;                 ///< The set-up as it was before a device was chosen, turned as the user turns it.
    bool m_hasChosenPaper = false; ///< The user has, and not the one of `m_stored`.

    // Children, which live as long as the dialog.
    QWidget* m_extendedPanel;
    QComboBox *m_pageSetups, *m_printers, *m_papers, *m_plotArea, *m_views = nullptr, *m_scales, *m_units, *m_styles,
                                                                  *m_shade, *m_quality;
    QLabel *m_plotter, *m_location, *m_description, *m_xUnit, *m_yUnit, *m_drawingUnit, *m_picture;
    QCheckBox *m_toFile, *m_fit, *m_scaleWeights, *m_centered, *m_weights, *m_withStyles, *m_paperLast, *m_hidePaper,
        *m_saveChanges, *m_upsideDown;
    QPushButton *m_addSetup, *m_window, *m_editStyle, *m_apply, *m_ok, *m_cancel, *m_more;
    QSpinBox* m_copies;
    QLineEdit *m_x, *m_y, *m_numerator, *m_denominator, *m_dpi;
    QRadioButton *m_portrait, *m_landscape;
};
