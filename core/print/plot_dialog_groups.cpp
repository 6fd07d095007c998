// The groups of the plot dialog that show and change one side of the working settings each.

#include "core/host/file_search.h"
#include "core/print/plot_dialog.h"
#include "core/print/plot_scale_table.h"
#include "core/services/iq_console.h"
#include "core/services/text_helpers.h"
#include "core/widgets/message_boxes.h"
#include "kit/db/host_services.h"
#include "kit/db/plot_scales.h"
#include "kit/db/plot_settings_validator.h"
#include "kit/gi/plot_style_table.h"
#include "kit/plot/page.h"

#include <QBitmap>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalBlocker>

namespace {

// Moves values between the dialog's controls and its working copy of the plot settings, one group
// at a time. A slot compares its control with the stored value, writes a difference through the
// validator or directly with edit(), then has an update method read the settings again. The
// controls thus show what the settings hold after the change, not merely what was asked for. The
// update methods block signals while they fill controls, as they would otherwise run the slots
// again. Changes to paper units, rotation or plot type also refresh other groups, whose texts or
// enabled states depend on them.
constexpr const char* kPlotTypes[] = {
    QT_TRANSLATE_NOOP("OdqPlotDialog", "Display"), QT_TRANSLATE_NOOP("OdqPlotDialog", "Extents"),
    QT_TRANSLATE_NOOP("OdqPlotDialog", "Limits"),  QT_TRANSLATE_NOOP("OdqPlotDialog", "View"),
    QT_TRANSLATE_NOOP("OdqPlotDialog", "Window"),  QT_TRANSLATE_NOOP("OdqPlotDialog", "Layout"),
};
// The position in this table is the stored number: 0 is inches, 1 is mm, 2 is pixels. Reordering
// the entries would change the meaning of stored settings; kPlotTypes is bound in the same way.
constexpr const char* kPaperUnits[] = {QT_TRANSLATE_NOOP("OdqPlotDialog", "inches"),
                                       QT_TRANSLATE_NOOP("OdqPlotDialog", "mm"),
                                       QT_TRANSLATE_NOOP("OdqPlotDialog", "pixels")};
// The one quality whose DPI the user may type. It lies just past the end of kDpiOfQuality, so
// choosing it brings no DPI of its own.
constexpr int kCustomQuality = 5;

// A number outside the table gives an empty text, which callers use to notice a stored value that
// the dialog has no entry for.
template <size_t Count> QString textAt(const char* const (&texts)[Count], int index) {
    return index >= 0 && index < int(Count) ? OdqPlotDialog::tr(texts[index]) : QString();
}

// Compares translated texts, so it undoes textAt() for entries that were filled with it. An
// unknown text gives Count, one past the last valid index: 3 for the paper units.
template <size_t Count> int indexIn(const char* const (&texts)[Count], const QString& text) {
    int index = 0;
    while (index < int(Count) && textAt(texts, index) != text)
        ++index;
    return index;
}

/// Makes an entry current, adding it where the list lacks it.
void choose(QComboBox& list, const QString& text) {
    // The match is for the whole text and heeds case. Adding an entry or making it current can
    // emit the list's signals, so callers hold a QSignalBlocker around this call.
    if (list.findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive) < 0)
        list.addItem(text);
    list.setCurrentIndex(list.findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive));
}

// Without the blocker, showing a stored flag would look like a click and call the slot that
// changes settings.
void check(QAbstractButton& button, bool checked) {
    const QSignalBlocker quiet(button);
    button.setChecked(checked);
}

void setNumber(QLineEdit& edit, const QString& text) {
    const QSignalBlocker quiet(edit);
    edit.setText(text);
}

/// Both, or nothing. What is no number stays as it was typed, until the user confirms it and is told. The fields show
/// rounded numbers: one that nobody has changed still means the stored one.
std::optional<OdGePoint2d> numbersIn(const QLineEdit& first, const QLineEdit& second,
                                     const std::pair<QString, QString>& shown, const OdGePoint2d& stored) {
    // Suppose a stored x of 1/3 is shown as 0.333333 and only y is edited. The text of x still
    // equals the shown one, so 1/3 is returned and rounding does not creep into the settings.
    const std::optional<double> x = typedNumber(first.text()), y = typedNumber(second.text());
    if (!x || !y)
        return {};
    return OdGePoint2d(first.text() == shown.first ? stored.x : *x, second.text() == shown.second ? stored.y : *y);
}

/// With more decimals than usual where the number has them: an eighth is not 0.13, nor a thousandth 0.
QString scaleText(double number, int decimals) {
    constexpr double kSame = 1e-6;
    const QString text = QString::number(number, 'f', decimals);
    // Adds one decimal per call until the text is within a millionth of the number, relative to
    // its size. 0.125 with two decimals is off by 0.005, so it is tried with three and fits. Zero
    // ends at once, because the comparison is strict.
    return std::abs(text.toDouble() - number) > kSame * std::abs(number) ? scaleText(number, decimals + 1) : text;
}

/// Where a plot looks first.
QStringList styleTablesBeside(OdDbDatabase& drawing) {
    const QString path = getIqConsole()->filePath(&drawing);
    return path.isEmpty() ? QStringList()
                          : QFileInfo(path).dir().entryList({"*.ctb", "*.stb"}, QDir::Files | QDir::Readable,
                                                            QDir::Name | QDir::IgnoreCase);
}

} // namespace

// Plot area

void OdqPlotDialog::updatePlotArea() {
    // A stored type outside the table leaves the list as it stands.
    if (const QString type = textAt(kPlotTypes, data().plotType); !type.isEmpty()) {
        const QSignalBlocker quiet(m_plotArea);
        choose(*m_plotArea, type);
    }
    // The list of views is optional: the pointer starts as null and has to be tested before use.
    if (m_views) {
        const QSignalBlocker quiet(m_views);
        if (!data().viewName.isEmpty())
            choose(*m_views, data().viewName);
        m_views->setVisible(data().plotType == kPlotView);
        // The view that is shown is the one that will be plotted.
        if (data().viewName.isEmpty() && data().plotType == kPlotView) {
            // Signals are blocked here, so selecting the first view does not reach the slot. The
            // name has to be stored explicitly on the next line.
            m_views->setCurrentIndex(0);
            (void)m_validator->setPlotViewName(*m_settings, m_views->currentText());
        }
    }
    m_window->setVisible(data().plotType == kPlotWindow);
}

void OdqPlotDialog::PlotArea_currentIndexChanged(const QString& qsText) {
    const int chosen = indexIn(kPlotTypes, qsText);
    if (chosen == data().plotType)
        return;
    if (chosen == kPlotWindow) {
        // A window needs a positive width and height. From (0,0) to (10,0) the height is 0, so the
        // dialog closes with PicksWindow before the plot type is touched.
        const OdGeVector2d size = data().windowMax - data().windowMin;
        if (!(size.x > 0 && size.y > 0))
            return done(PicksWindow);
    }
    (void)m_validator->setPlotType(*m_settings, chosen);
    if (data().plotType == kPlotLayout) {
        // The check boxes still show the state before this change, as the groups are refreshed
        // only at the end. Centring and fitting are not offered for a layout, so an offset or
        // scale that came from them is dropped here.
        if (m_centered->isChecked())
            (void)m_validator->setPlotOrigin(*m_settings, {});
        if (m_fit->isChecked())
            (void)m_validator->setUseStandardScale(*m_settings, false);
    }
    updatePlotArea();
    updatePlotOffset();
    updatePlotScale();
}

void OdqPlotDialog::PlotAreaView_currentIndexChanged(const QString& qsText) {
    (void)m_validator->setPlotViewName(*m_settings, qsText);
    updatePlotArea();
}

// Plot scale

bool OdqPlotDialog::isFitted() const {
    return odplotFits(data());
}

std::pair<QString, QString> OdqPlotDialog::scaleTexts() const {
    // This is the least number of decimals; scaleText() adds more where needed. Unit_edited()
    // compares the fields with these same texts to find out which one was edited, so both must use
    // one formatting.
    const int decimals = data().paperUnits == kPaperInches ? 2 : 4;
    // While fitting is in force the table's entry 0 supplies both numbers, and the stored pair is
    // not shown.
    const double numerator = isFitted() ? plotScaleValue(0, 0) : data().scaleNumerator;
    const double denominator = isFitted() ? plotScaleValue(0, 1) : data().scaleDenominator;
    return {scaleText(numerator, decimals), scaleText(denominator, decimals)};
}

void OdqPlotDialog::updatePlotScale() {
    constexpr double kSame = 1e-6;
    const bool isStandard = has(Data::UseStandardScale), fits = isFitted();
    // Programs number the scales differently: the stored factor is what will be plotted.
    const int stored = data().scaleType;
    // A stored type counts only if its table factor agrees with the stored factor to a millionth.
    // If the table says 0.01 and the settings 0.02, entry 0 is shown instead. Type 0 itself never
    // counts as known, nor does a factor that is zero or negative.
    const bool isKnown = isStandard && stored > 0 && stored < kOdDbPlotScaleCount &&
                         std::abs(plotScaleValue(stored, 2) - data().scaleFactor) < kSame * data().scaleFactor;
    {
        const QSignalBlocker quiet(m_scales);
        choose(*m_scales, plotScaleField(isKnown ? stored : 0, 0));
        m_scales->setEnabled(!fits);
    }
    check(*m_fit, fits);
    // Matches PlotArea_currentIndexChanged(), which switches fitting off when the layout is
    // chosen.
    m_fit->setEnabled(data().plotType != kPlotLayout);
    const auto [numerator, denominator] = scaleTexts();
    setNumber(*m_numerator, numerator);
    setNumber(*m_denominator, denominator);
    for (QWidget* control : std::initializer_list<QWidget*>{m_numerator, m_denominator, m_drawingUnit})
        control->setEnabled(!fits);
    check(*m_scaleWeights, has(Data::ScaleLineWeights));
    m_scaleWeights->setEnabled(!has(Data::ModelType));
    const QSignalBlocker quiet(m_units);
    const QString units = textAt(kPaperUnits, data().paperUnits);
    // Units outside the table are shown as millimetres; the stored number is left alone.
    choose(*m_units, units.isEmpty() ? textAt(kPaperUnits, kPaperMillimetres) : units);
}

void OdqPlotDialog::PlotScaleFitToPaper_changed() {
    // This is the state before the click. If it was fitted, the standard scale is switched off;
    // otherwise standard scale 0 is set, which stands for fitting.
    const bool fits = has(Data::UseStandardScale) && data().scaleType == 0;
    if (m_fit->isChecked() == fits)
        return;
    clearPageSetupName(true);
    if (fits)
        (void)m_validator->setUseStandardScale(*m_settings, false);
    else
        (void)m_validator->setStdScaleType(*m_settings, 0);
    updatePlotScale();
}

void OdqPlotDialog::PlotScale_currentIndexChanged(const QString& qsText) {
    int type = 0;
    while (type < kOdDbPlotScaleCount && plotScaleField(type, 0) != qsText)
        ++type;
    // Entry 0 and unknown texts change nothing. The refresh below then puts the list back to the
    // scale that the settings hold.
    if (type > 0 && type < kOdDbPlotScaleCount) {
        clearPageSetupName(true);
        (void)m_validator->setStdScaleType(*m_settings, type);
    }
    updatePlotScale();
}

void OdqPlotDialog::Unit_edited() {
    const OdGePoint2d stored(data().scaleNumerator, data().scaleDenominator);
    const auto scale = numbersIn(*m_numerator, *m_denominator, scaleTexts(), stored);
    // Returning without a refresh keeps a half-typed, zero or negative entry in the field, so that
    // the user can go on editing it.
    if (isFitted() || !scale || scale->x <= 0 || scale->y <= 0)
        return;
    if (!scale->isEqualTo(stored))
        (void)m_validator->setCustomPrintScale(*m_settings, scale->x, scale->y);
    updatePlotScale();
}

void OdqPlotDialog::PlotUnit_currentIndexChanged(const QString& qsText) {
    const int units = indexIn(kPaperUnits, qsText);
    if (units == data().paperUnits)
        return;
    // An unknown text has index 3 here and must not be stored; the refresh at the end restores the
    // list.
    if (units < int(std::size(kPaperUnits))) {
        clearPageSetupName(true);
        (void)m_validator->setPlotPaperUnits(*m_settings, units);
        // The offset is shown in paper units, so its numbers and labels change with them although
        // the stored origin need not.
        updatePlotOffset();
    }
    updatePlotScale();
}

void OdqPlotDialog::PlotScaleLineweights_changed() {
    setFlag(Data::ScaleLineWeights, m_scaleWeights->isChecked());
    updatePlotScale();
}

// Plot offset

std::pair<QString, QString> OdqPlotDialog::plotOffsetTexts() const {
    // Shows the offset of the page as it is turned, not the raw origin. If paperUnit() is 25.4, an
    // offset of 50.8 reads 2.000000 in inches.
    const OdGeVector2d offset = odgsPageOf(data()).offset / data().paperUnit();
    const int decimals = data().paperUnits == kPaperInches ? 6 : 2;
    return {QString::number(offset.x, 'f', decimals), QString::number(offset.y, 'f', decimals)};
}

void OdqPlotDialog::updatePlotOffset() {
    const bool centered = has(Data::Centered);
    const auto [x, y] = plotOffsetTexts();
    setNumber(*m_x, x);
    setNumber(*m_y, y);
    for (QLabel* label : {m_xUnit, m_yUnit})
        label->setText(textAt(kPaperUnits, data().paperUnits));
    for (QWidget* control : std::initializer_list<QWidget*>{m_x, m_y, m_xUnit, m_yUnit})
        control->setEnabled(!centered);
    check(*m_centered, centered);
    m_centered->setEnabled(data().plotType != kPlotLayout);
}

void OdqPlotDialog::PlotOffset_edited() {
    // Brought into the units of the fields, so that numbersIn() can put an unrounded value in
    // place of a text nobody has changed.
    const OdGePoint2d stored = OdGePoint2d() + odgsPageOf(data()).offset / data().paperUnit();
    std::optional<OdGePoint2d> offset = numbersIn(*m_x, *m_y, plotOffsetTexts(), stored);
    if (!offset)
        return;
    *offset = *offset * data().paperUnit();
    // The fields follow the turned page, while the origin follows the unturned paper, so a quarter
    // turn exchanges the axes. With rotation 1 and a paperUnit() of 1, typing 10 and 20 stores the
    // origin (20, 10).
    if (data().rotation % 2 != 0)
        std::swap(offset->x, offset->y);
    if (!offset->isEqualTo(data().origin)) {
        clearPageSetupName(true);
        (void)m_validator->setPlotOrigin(*m_settings, *offset);
    }
    updatePlotOffset();
}

void OdqPlotDialog::PlotOffset_changed() {
    if (m_centered->isChecked() == has(Data::Centered))
        return;
    clearPageSetupName(true);
    (void)m_validator->setPlotCentered(*m_settings, m_centered->isChecked());
    updatePlotOffset();
}

// Plot style table

void OdqPlotDialog::fillPlotStyles() {
    // Tables beside the drawing come first, then those of the validator, then built-in ones whose
    // names are not yet listed in any case.
    QStringList tables = styleTablesBeside(*m_database) + m_validator->plotStyleSheetList(m_database->appServices());
    tables.removeDuplicates();
    for (const QString& table : odgiBuiltInPlotStyleTables()) {
        if (!tables.contains(table, Qt::CaseInsensitive))
            tables << table;
    }
    if (m_database->header().vars.pstylemode)
        tables.erase(std::remove_if(tables.begin(), tables.end(),
                                    [](const QString& name) { return QFileInfo(name).suffix().toLower() != u"ctb"; }),
                     tables.end());
    const OdString& current = data().styleSheet;
    // Runs after the filter, so the table in use stays in the list even if its suffix was filtered
    // out or its file cannot be found.
    if (!current.isEmpty() && !tables.contains(current, Qt::CaseInsensitive)) {
        const bool isMissing = !odgiPlotStylesOf(data(), *m_database);
        tables.prepend(isMissing ? current + tr(" (missing)") : QString(current));
    }
    const QSignalBlocker quiet(m_styles);
    m_styles->clear();
    m_styles->addItem(tr("None"));
    m_styles->addItems(tables);
    // Matching the start finds the current table even when " (missing)" follows its name.
    m_styles->setCurrentIndex(current.isEmpty() ? 0 : m_styles->findText(current, Qt::MatchStartsWith));
    m_editStyle->setEnabled(false);
}

void OdqPlotDialog::PlotStyles_currentIndexChanged(const QString& qsText) {
    // Shared by all dialogs of the process. It becomes true the first time the check at the end is
    // reached, whether or not the message is shown.
    static bool hasAskedForFolder = false;
    const int missing = qsText.lastIndexOf(tr(" (missing)"));
    // Row 0 means no table and is told by position, as its text is translated. The mark is cut off
    // again: "old.ctb (missing)" has it at 7, which leaves "old.ctb".
    const QString name = m_styles->currentIndex() == 0 ? QString() : missing > 0 ? qsText.left(missing) : qsText;
    if (name != data().styleSheet) {
        clearPageSetupName(true);
        (void)m_validator->setCurrentStyleSheet(*m_settings, name);
        setFlag(Data::ShowPlotStyles, !data().styleSheet.isEmpty());
        // The list is built anew because a missing table is listed only while it is the current
        // one.
        return fillPlotStyles();
    }
    const bool lacksTable = (name.isEmpty() || missing > 0) && styleTablesBeside(*m_database).isEmpty();
    if (!std::exchange(hasAskedForFolder, true) && lacksTable && plotStyleFolders().isEmpty())
        showMessage(
            QMessageBox::Warning, tr("%1 警告").arg(getIqApplication()->applicationBaseName()),
            tr("You should define environment variable DDPLOTSTYLEPATHS to get plot styles in this combo box."));
}

// Shaded viewports

void OdqPlotDialog::updateShadeOptions() {
    const QSignalBlocker quietShade(m_shade), quietQuality(m_quality);
    m_shade->setCurrentIndex(data().shadeMode);
    m_quality->setCurrentIndex(data().shadeQuality);
    // Quality 0 displays 0 whatever DPI is stored; the stored number is not changed by this.
    setNumber(*m_dpi, QString::number(data().shadeQuality == 0 ? 0 : data().shadeDpi));
    m_dpi->setEnabled(data().shadeQuality == kCustomQuality);
}

void OdqPlotDialog::Shade_currentIndexChanged(int index) {
    if (index == data().shadeMode)
        return;
    m_settings->edit()->shadeMode = int16_t(index);
    clearPageSetupName(true);
    updateShadeOptions();
}

void OdqPlotDialog::Quality_currentIndexChanged(int index) {
    constexpr int kDpiOfQuality[] = {200, 150, 300, 600, 600};
    if (index == data().shadeQuality)
        return;
    {
        const auto settings = m_settings->edit();
        settings->shadeQuality = int16_t(index);
        // Quality 2 stores 300 DPI, for example. Going from 3 to 5 keeps the 600 that was stored,
        // which then is the starting value for typing.
        if (index >= 0 && index < int(std::size(kDpiOfQuality)))
            settings->shadeDpi = int16_t(kDpiOfQuality[index]);
    }
    clearPageSetupName(true);
    updateShadeOptions();
}

/// Lists and buttons that are clicked take the keyboard away for a moment, and get none themselves.
void OdqPlotDialog::focusChanged(QWidget* pOld, QWidget* pNew) {
    // Acts only when the DPI field loses the focus within this dialog. Without a new focus widget
    // the window must still be active, so switching to another window raises no message.
    if (pOld != m_dpi || !m_dpi->isEnabled() || !(pNew ? isAncestorOf(pNew) : isActiveWindow()))
        return;
    // A clicked control that takes no focus leaves pNew null, so the mouse position tells which
    // one it was. An unacceptable DPI is let pass on the way to the quality list or Cancel;
    // anything else leads to the warning.
    const auto isNext = [pNew](const QWidget* widget) { return pNew ? pNew == widget : widget->underMouse(); };
    // What is given up may be odd.
    if (m_dpi->hasAcceptableInput() || !(isNext(m_quality) || isNext(m_cancel)))
        DpiEdit_edited();
}

void OdqPlotDialog::DpiEdit_edited() {
    // An unacceptable entry never reaches the settings: the field gets the focus back and the
    // stored DPI stays.
    if (!m_dpi->hasAcceptableInput()) {
        m_dpi->setFocus();
        showMessage(QMessageBox::Warning, tr("%1 Error").arg(getIqApplication()->applicationBaseName()),
                    tr("Please enter a DPI between 100 and 600."));
        return;
    }
    const int dpi = m_dpi->text().toInt();
    if (dpi == data().shadeDpi)
        return;
    m_settings->edit()->shadeDpi = int16_t(dpi);
    clearPageSetupName(true);
    updateShadeOptions();
}

// Plot options

void OdqPlotDialog::updatePlotOptions() {
    const bool withStyles = has(Data::UsePlotStyles), isSheet = !has(Data::ModelType);
    // Plotting with styles implies line weights, so the box is ticked and locked then, even if the
    // flag for line weights is off.
    check(*m_weights, has(Data::PrintLineWeights) || withStyles);
    m_weights->setEnabled(!withStyles);
    check(*m_withStyles, withStyles);
    check(*m_paperLast, has(Data::DrawViewportsFirst));
    m_paperLast->setEnabled(isSheet);
    check(*m_hidePaper, has(Data::Hidden));
    m_hidePaper->setEnabled(isSheet);
}

void OdqPlotDialog::PlotOptions_changed() {
    const int16_t before = data().flags;
    // Must run before UsePlotStyles changes, since the box was ticked for either flag. If only
    // styles were on and the user unticks them, the box still agrees with the old flags.
    // PrintLineWeights therefore stays off, and the refresh unticks the box.
    if (m_weights->isChecked() != (has(Data::PrintLineWeights) || has(Data::UsePlotStyles)))
        setFlag(Data::PrintLineWeights, m_weights->isChecked());
    setFlag(Data::UsePlotStyles, m_withStyles->isChecked());
    setFlag(Data::DrawViewportsFirst, m_paperLast->isChecked());
    setFlag(Data::Hidden, m_hidePaper->isChecked());
    if (data().flags == before)
        return;
    clearPageSetupName(true);
    updatePlotOptions();
}

// Orientation

void OdqPlotDialog::updateOrientation() {
    const int rotation = data().rotation >= 0 && data().rotation <= 3 ? data().rotation : 0;
    // An odd rotation is a quarter turn and swaps wide and tall; 2 and 3 are upside down. Paper of
    // 297 by 210 with rotation 1 is thus shown as portrait, not reversed.
    const bool isWide = isPaperWide() != (rotation % 2 != 0), isReversed = rotation >= 2;
    {
        // Ticking one radio button can untick the other, so both have to be silent.
        const QSignalBlocker quietPortrait(m_portrait), quietLandscape(m_landscape);
        (isWide ? m_landscape : m_portrait)->setChecked(true);
    }
    check(*m_upsideDown, isReversed);
    m_picture->setPixmap(
        QPixmap(QString(":/images/plot/orientation_%1%2.png").arg(isWide ? "l" : "p", isReversed ? "_rev" : "")));
}

void OdqPlotDialog::DrawingOrientation_changed() {
    // The reverse of updateOrientation(): on paper of 210 by 297, landscape needs a quarter turn,
    // 1, and upside down adds 2, giving 3.
    const int rotation = (m_upsideDown->isChecked() ? 2 : 0) + (m_landscape->isChecked() != isPaperWide() ? 1 : 0);
    if (rotation != data().rotation) {
        clearPageSetupName(true);
        // Passes on only the bits that change, as the stored set-up may have paper of another
        // shape and so another rotation. Going from 0 to 3 turns a stored 1 into 2. This has to
        // precede setPlotRotation(), while data() still has the old rotation.
        m_stored.rotation ^= rotation ^ data().rotation;
        (void)m_validator->setPlotRotation(*m_settings, rotation);
    }
    updateOrientation();
    // The displayed offset depends on the rotation, so x and y may read differently now.
    updatePlotOffset();
}
