#include "core/print/plot_dialog.h"
#include "core/print/plot_scale_table.h"
#include "core/services/exception_guard.h"
#include "core/services/settings.h"
#include "core/widgets/fitting_scroll_area.h"
#include "kit/db/plot_scales.h"
#include "kit/db/records/symbols.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>

namespace {

constexpr char kMoreButtonStyle[] =
    "  QPushButton {  border-style: groove;  border-width: 2px;  border-radius: 10px;"
    "  width: 15px;  padding: 5px;  left: -2px;}QPushButton:pressed {  border-style: outset;}"
    "QPushButton:checked {  border-style: ridge;}";

/// Wide lists, whose names may be long.
QComboBox* wideList() {
    auto* list = new QComboBox;
    list->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    return list;
}

template <class Layout>
Layout* group(const QString& title, QGridLayout& column, int row, int cell, int rows, int cells) {
    auto* box = new QGroupBox(title);
    column.addWidget(box, row, cell, rows, cells);
    return new Layout(box);
}

template <class Layout> Layout* group(const QString& title, QVBoxLayout& column) {
    auto* box = new QGroupBox(title);
    column.addWidget(box);
    return new Layout(box);
}

} // namespace

void OdqPlotDialog::buildPanels() {
    auto* column = new QVBoxLayout(this);
    auto* panels = new QWidget;
    auto* row = new QHBoxLayout(panels);
    row->setContentsMargins({});
    // At a large scale, the buttons stay within reach.
    column->addWidget(new WfFittingScrollArea(panels));
    auto* leftPanel = new QWidget;
    m_extendedPanel = new QWidget;
    row->addWidget(leftPanel, 1);
    row->addWidget(m_extendedPanel);
    m_extendedPanel->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);

    auto* left = new QGridLayout(leftPanel);
    buildPageSetup(*left);
    buildPrinter(*left);
    buildPaper(*left);
    buildPlotArea(*left);
    buildPlotScale(*left);
    buildPlotOffset(*left);
    auto* extended = new QVBoxLayout(m_extendedPanel);
    buildPlotStyles(*extended);
    buildShading(*extended);
    buildOptions(*extended);
    buildOrientation(*extended);
    buildButtons(*column);
}

void OdqPlotDialog::buildPageSetup(QGridLayout& column) {
    auto* grid = group<QGridLayout>(tr("Page Setup"), column, 0, 0, 1, 4);
    m_pageSetups = wideList();
    m_addSetup = new QPushButton(tr("Add..."));
    grid->addWidget(new QLabel(tr("Name:")), 0, 0);
    grid->addWidget(m_pageSetups, 0, 1);
    grid->addWidget(m_addSetup, 0, 2);
}

void OdqPlotDialog::buildPrinter(QGridLayout& column) {
    auto* grid = group<QGridLayout>(tr("Printer/plotter"), column, 1, 0, 1, 4);
    m_printers = wideList();
    auto* properties = new QPushButton(tr("Properties..."));
    properties->setEnabled(false);
    m_plotter = new QLabel(tr("None"));
    m_location = new QLabel(tr("Not applicable"));
    m_description =
        new QLabel(tr("The layout will not be plotted unless a new plotter configuration name is selected."));
    m_description->setWordWrap(true);
    for (QLabel* label : {m_plotter, m_location, m_description})
        label->setTextFormat(Qt::PlainText);
    m_toFile = new QCheckBox(tr("Plot to file"));
    m_toFile->setEnabled(false);
    grid->addWidget(new QLabel(tr("Name:")), 0, 0);
    grid->addWidget(m_printers, 0, 1);
    grid->addWidget(properties, 0, 2);
    grid->addWidget(new QLabel(tr("Plotter:")), 1, 0);
    grid->addWidget(m_plotter, 1, 1, 1, 2);
    grid->addWidget(new QLabel(tr("Where:")), 2, 0);
    grid->addWidget(m_location, 2, 1, 1, 2);
    grid->addWidget(new QLabel(tr("Description:")), 3, 0, 2, 1);
    grid->addWidget(m_description, 3, 1, 2, 2);
    grid->addWidget(m_toFile, 5, 0);
}

void OdqPlotDialog::buildPaper(QGridLayout& column) {
    m_papers = wideList();
    group<QVBoxLayout>(tr("Paper size"), column, 2, 0, 1, 3)->addWidget(m_papers);
    m_copies = new QSpinBox;
    m_copies->setMinimum(1);
    group<QVBoxLayout>(tr("Number of copies"), column, 2, 3, 1, 1)->addWidget(m_copies);
}

void OdqPlotDialog::buildPlotArea(QGridLayout& column) {
    auto* grid = group<QGridLayout>(tr("Plot area"), column, 3, 0, 1, 2);
    m_plotArea = new QComboBox;
    grid->addWidget(new QLabel(tr("What to plot:")), 0, 0);
    grid->addWidget(m_plotArea, 1, 0);
    m_plotArea->addItems({tr("Display"), tr("Extents"), has(Data::ModelType) ? tr("Limits") : tr("Layout")});
    for (const OdDbObjectId id : m_database->symbols(OdDbTableType::View)) {
        const ViewData& view = *id.data<ViewData>();
        if (view.isPaperSpace == has(Data::ModelType))
            continue;
        if (!m_views) {
            m_plotArea->addItem(tr("View"));
            m_views = new QComboBox;
            m_views->hide();
            grid->addWidget(m_views, 1, 1);
        }
        m_views->addItem(view.name);
    }
    m_plotArea->addItem(tr("Window"));
    m_window = new QPushButton(tr("Window<"));
    m_window->hide();
    grid->addWidget(m_window, 1, 1);
}

void OdqPlotDialog::buildPlotScale(QGridLayout& column) {
    auto* grid = group<QGridLayout>(tr("Plot Scale"), column, 3, 2, 2, 2);
    m_fit = new QCheckBox(tr("Fit to paper"));
    m_scales = new QComboBox;
    // The metric ones first, as most use them.
    constexpr int kFirstMetric = 16;
    m_scales->addItem(plotScaleField(0, 0));
    for (int type = kFirstMetric; type < kOdDbPlotScaleCount; ++type)
        m_scales->addItem(plotScaleField(type, 0));
    for (int type = 1; type < kFirstMetric; ++type)
        m_scales->addItem(plotScaleField(type, 0));
    m_numerator = new QLineEdit;
    m_denominator = new QLineEdit;
    m_units = new QComboBox;
    m_units->addItems({tr("inches"), tr("mm")});
    m_drawingUnit = new QLabel(tr("unit"));
    m_scaleWeights = new QCheckBox(tr("Scale lineweights"));
    grid->addWidget(m_fit, 0, 0, 1, 4);
    grid->addWidget(new QLabel(tr("Scale:")), 1, 0);
    grid->addWidget(m_scales, 1, 1, 1, 3);
    grid->addWidget(m_numerator, 2, 1);
    grid->addWidget(m_units, 2, 2);
    grid->addWidget(new QLabel("="), 2, 3);
    grid->addWidget(m_denominator, 3, 1);
    grid->addWidget(m_drawingUnit, 3, 2);
    grid->addWidget(m_scaleWeights, 4, 1);
}

void OdqPlotDialog::buildPlotOffset(QGridLayout& column) {
    constexpr int kLeastWidth = 80;
    auto* grid = group<QGridLayout>(tr("Plot offset (origin set to printable area)"), column, 4, 0, 1, 2);
    m_x = new QLineEdit;
    m_x->setMinimumWidth(kLeastWidth);
    m_y = new QLineEdit;
    m_xUnit = new QLabel(tr("mm"));
    m_yUnit = new QLabel(tr("mm"));
    m_centered = new QCheckBox(tr("Center the plot"));
    grid->addWidget(new QLabel(tr("X:")), 0, 0);
    grid->addWidget(m_x, 0, 1);
    grid->addWidget(m_xUnit, 0, 2);
    grid->addWidget(m_centered, 0, 3);
    grid->addWidget(new QLabel(tr("Y:")), 1, 0);
    grid->addWidget(m_y, 1, 1);
    grid->addWidget(m_yUnit, 1, 2);
}

void OdqPlotDialog::buildPlotStyles(QVBoxLayout& column) {
    constexpr int kUsualSide = 20, kTooLarge = 50, kUsualLength = 24;
    auto* row = group<QHBoxLayout>(tr("Plot style table (pen assignments)"), column);
    m_styles = wideList();
    m_styles->setMinimumContentsLength(kUsualLength);
    m_styles->addItem(tr("None"));
    m_styles->adjustSize();
    m_editStyle = new QPushButton;
    m_editStyle->setIcon(QIcon(":/images/plot/style.png"));
    m_editStyle->setToolTip(tr("Edit..."));
    const int height = m_styles->height();
    const int side = height == 0 || height > kTooLarge ? kUsualSide : height;
    m_editStyle->setFixedSize(side, side);
    row->addWidget(m_styles);
    row->addWidget(m_editStyle);
}

void OdqPlotDialog::buildShading(QVBoxLayout& column) {
    auto* grid = group<QGridLayout>(tr("Shaded viewport options"), column);
    m_shade = new QComboBox;
    m_shade->addItems({tr("As displayed"), tr("Wireframe"), tr("Hidden"), tr("Rendered")});
    m_quality = new QComboBox;
    m_quality->addItems({tr("Draft"), tr("Preview"), tr("Normal"), tr("Presentation"), tr("Maximum"), tr("Custom")});
    m_dpi = new QLineEdit;
    m_dpi->setValidator(new QIntValidator(100, 600, m_dpi));
    int line = 0;
    for (const auto& [label, control] : std::initializer_list<std::pair<QString, QWidget*>>{
             {tr("Shade plot"), m_shade}, {tr("Quality"), m_quality}, {tr("DPI"), m_dpi}}) {
        grid->addWidget(new QLabel(label), line, 0);
        grid->addWidget(control, line++, 1);
    }
}

void OdqPlotDialog::buildOptions(QVBoxLayout& column) {
    auto* rows = group<QVBoxLayout>(tr("Plot options"), column);
    for (const auto& [box, text] :
         std::initializer_list<std::pair<QCheckBox*&, QString>>{{m_weights, tr("Plot object lineweights")},
                                                                {m_withStyles, tr("Plot with plot styles")},
                                                                {m_paperLast, tr("Plot paperspace last")},
                                                                {m_hidePaper, tr("Hide Paperspace objects")},
                                                                {m_saveChanges, tr("Save changes to layout")}}) {
        box = new QCheckBox(text);
        rows->addWidget(box);
    }
}

void OdqPlotDialog::buildOrientation(QVBoxLayout& column) {
    auto* grid = group<QGridLayout>(tr("Drawing orientation"), column);
    m_portrait = new QRadioButton(tr("Portrait"));
    m_landscape = new QRadioButton(tr("Landscape"));
    m_upsideDown = new QCheckBox(tr("Plot upside-Down"));
    m_picture = new QLabel;
    m_picture->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    grid->addWidget(m_portrait, 0, 0);
    grid->addWidget(m_landscape, 1, 0);
    grid->addWidget(m_upsideDown, 2, 0);
    grid->addWidget(m_picture, 0, 1, 2, 1);
}

void OdqPlotDialog::buildButtons(QVBoxLayout& column) {
    constexpr int kSide = 20;
    auto* buttons = new QDialogButtonBox;
    m_apply = buttons->addButton(tr("Apply to Layout"), QDialogButtonBox::ActionRole);
    m_ok = buttons->addButton(tr("OK"), QDialogButtonBox::ActionRole);
    m_cancel = buttons->addButton(tr("Cancel"), QDialogButtonBox::ActionRole);
    m_more = buttons->addButton(QString(), QDialogButtonBox::ActionRole);
    m_more->setCheckable(true);
    m_more->setStyleSheet(kMoreButtonStyle);
    column.addWidget(buttons, 0, Qt::AlignRight);
    // The program's style sheet makes all buttons of dialogs wide when it first meets them.
    m_more->ensurePolished();
    m_more->setFixedSize(kSide, kSide);
    for (QPushButton* button : findChildren<QPushButton*>())
        button->setAutoDefault(button == m_ok);
    m_ok->setDefault(true);

    const bool extended = WfSettings("Ui/Plot").value("extended", false).toBool();
    m_extendedPanel->setVisible(extended);
    m_more->setChecked(extended);
    updateMoreButton(extended);
    link(buttons, &QDialogButtonBox::clicked, &OdqPlotDialog::ButtonBox_clicked);
}

template <class Sender, class Signal, class... Arguments>
void OdqPlotDialog::link(Sender* sender, Signal signal, void (OdqPlotDialog::*slot)(Arguments...)) {
    connect(sender, signal, this,
            [this, slot](Arguments... arguments) { guarded([&] { (this->*slot)(arguments...); }); });
}

void OdqPlotDialog::connectControls() {
    using Self = OdqPlotDialog;
    const std::initializer_list<std::pair<QComboBox*, void (Self::*)(const QString&)>> lists{
        {m_pageSetups, &Self::PageSetup_currentIndexChanged}, {m_printers, &Self::PrinterPlotter_currentIndexChanged},
        {m_papers, &Self::PaperSizes_currentIndexChanged},    {m_plotArea, &Self::PlotArea_currentIndexChanged},
        {m_views, &Self::PlotAreaView_currentIndexChanged},   {m_scales, &Self::PlotScale_currentIndexChanged},
        {m_units, &Self::PlotUnit_currentIndexChanged}};
    for (const auto& [list, slot] : lists) {
        if (list)
            link(list, &QComboBox::currentTextChanged, slot);
    }
    link(m_styles, &QComboBox::textActivated, &Self::PlotStyles_currentIndexChanged);
    link(m_shade, qOverload<int>(&QComboBox::currentIndexChanged), &Self::Shade_currentIndexChanged);
    link(m_quality, qOverload<int>(&QComboBox::currentIndexChanged), &Self::Quality_currentIndexChanged);
    link(qApp, &QApplication::focusChanged, &Self::focusChanged);

    const std::initializer_list<std::pair<QLineEdit*, void (Self::*)()>> edits{{m_numerator, &Self::Unit_edited},
                                                                               {m_denominator, &Self::Unit_edited},
                                                                               {m_x, &Self::PlotOffset_edited},
                                                                               {m_y, &Self::PlotOffset_edited}};
    for (const auto& [edit, slot] : edits)
        link(edit, &QLineEdit::editingFinished, slot);

    const std::initializer_list<std::pair<QAbstractButton*, void (Self::*)()>> switches{
        {m_fit, &Self::PlotScaleFitToPaper_changed},      {m_scaleWeights, &Self::PlotScaleLineweights_changed},
        {m_centered, &Self::PlotOffset_changed},          {m_weights, &Self::PlotOptions_changed},
        {m_withStyles, &Self::PlotOptions_changed},       {m_paperLast, &Self::PlotOptions_changed},
        {m_hidePaper, &Self::PlotOptions_changed},        {m_portrait, &Self::DrawingOrientation_changed},
        {m_upsideDown, &Self::DrawingOrientation_changed}};
    for (const auto& [button, slot] : switches)
        link(button, &QAbstractButton::toggled, slot);

    const std::initializer_list<std::pair<QPushButton*, void (Self::*)()>> buttons{
        {m_addSetup, &Self::PageSetupButtonAdd_clicked},
        {m_window, &Self::PlotAreaWindowButton_clicked},
        {m_editStyle, &Self::PlotStyleEditButton_clicked}};
    for (const auto& [button, slot] : buttons)
        link(button, &QPushButton::clicked, slot);
}
