/*
 * Changes page set-ups through setters that check their input before they touch the record.
 * Choosing a device or a paper relies on the lists that an attached OdDbPlotSettingsValidatorPE
 * supplies; without one, no device has any papers. The papers of the device asked for last are
 * kept in the validator, and stay until another device is asked for or the lists are refreshed.
 * The other setters depend on their arguments alone and share one helper that either refuses or
 * applies the change.
 */
#include "kit/db/plot_settings_validator.h"

#include "kit/db/plot_scales.h"

namespace {

using Flags = PlotSettingsData::Flags;

void setFlag(PlotSettingsData& settings, Flags flag, bool on) {
    settings.flags = int16_t(on ? settings.flags | flag : settings.flags & ~flag);
}

// Allows 1 mm either way for rounding, so a stored 209.5 x 297.4 matches a paper of 210 x 297.
bool hasSize(const OdDbPaperInfo& paper, double width, double height) {
    constexpr double kSlack = 1;
    return std::abs(paper.width - width) <= kSlack && std::abs(paper.height - height) <= kSlack;
}

void usePaper(PlotSettingsData& settings, const OdDbPaperInfo& paper) {
    // Asked before the lines below fill in a paper, so a set-up that already has one keeps its
    // units.
    if (!settings.hasPaper())
        settings.paperUnits = kPaperMillimetres;
    settings.mediaName = paper.canonicalName;
    settings.paperWidth = paper.width;
    settings.paperHeight = paper.height;
    settings.marginLeft = paper.left;
    settings.marginTop = paper.top;
    settings.marginRight = paper.right;
    settings.marginBottom = paper.bottom;
}

// The caller works out `isValid` beforehand, and the record is opened for editing only if it
// holds. A refused call therefore leaves no trace.
template <class Change> OdResult change(OdDbPlotSettings& settings, bool isValid, Change apply) {
    if (!isValid)
        return eInvalidInput;
    apply(*settings.edit());
    return eOk;
}

} // namespace

bool OdDbPlotSettingsValidator::isNoDevice(const OdString& name) {
    static const QStringList names{"", "None", kNoDevice, "无", "Нет", "Nessuna"};
    // Compares whole names without regard to case, so "NONE" is no device but "None 2" is one.
    return names.contains(name, Qt::CaseInsensitive);
}

// The reference is to the validator's own list, whose contents change with the next call for
// another device and with refreshLists().
const std::vector<OdDbPaperInfo>& OdDbPlotSettingsValidator::papersOf(const OdString& device) {
    if (device == m_device)
        return m_papers;
    // Noted before the printers are asked, so a failure is remembered too: the device then has no
    // papers until the lists are refreshed or another device has been asked for.
    m_device = device;
    m_papers.clear();
    const auto printers = queryX<OdDbPlotSettingsValidatorPE>();
    // Clears again after a failure, which may have left part of a list.
    if (!printers || isNoDevice(device) || printers->getMediaList(device, m_papers) != eOk)
        m_papers.clear();
    return m_papers;
}

void OdDbPlotSettingsValidator::refreshLists() {
    m_device = {};
    m_papers.clear();
}

QStringList OdDbPlotSettingsValidator::plotDeviceList() {
    refreshLists();
    QStringList devices;
    const auto printers = queryX<OdDbPlotSettingsValidatorPE>();
    // Without an answer the list still offers "None", which setPlotCfgName accepts as no device.
    return printers && printers->getDeviceList(devices) == eOk ? devices : QStringList("None");
}

QStringList OdDbPlotSettingsValidator::plotStyleSheetList(OdDbBaseHostAppServices* services) {
    QStringList names;
    const auto printers = queryX<OdDbPlotSettingsValidatorPE>();
    return printers && printers->getPlotStyleSheetList(names, services) == eOk ? names : QStringList();
}

QStringList OdDbPlotSettingsValidator::canonicalMediaNameList(const OdDbPlotSettings& settings) {
    QStringList names;
    for (const OdDbPaperInfo& paper : papersOf(settings.data().device))
        names << paper.canonicalName;
    return names;
}

// In the same order as canonicalMediaNameList, so that equal places mean the same paper while the
// kept list is unchanged.
QStringList OdDbPlotSettingsValidator::localeMediaNameList(const OdDbPlotSettings& settings) {
    QStringList names;
    for (const OdDbPaperInfo& paper : papersOf(settings.data().device))
        names << paper.localeName;
    return names;
}

OdResult OdDbPlotSettingsValidator::setPlotCfgName(OdDbPlotSettings& settings, const OdString& device,
                                                   const OdString& mediaName) {
    // There is no list to check against here, so whatever paper name is given is taken.
    if (isNoDevice(device)) {
        const auto edit = settings.edit();
        edit->device = kNoDevice;
        edit->mediaName = mediaName.isEmpty() ? OdString(kNoMedia) : mediaName;
        return eOk;
    }
    const std::vector<OdDbPaperInfo>& papers = papersOf(device);
    const auto find = [&](auto fits) { return std::find_if(papers.begin(), papers.end(), fits); };
    const double width = settings.data().paperWidth, height = settings.data().paperHeight;
    bool isTurned = false;
    // A name that is given must match exactly; the fallbacks below are for an empty one.
    auto paper = find([&](const OdDbPaperInfo& info) { return info.canonicalName == mediaName; });
    if (mediaName.isEmpty()) {
        paper = find([&](const OdDbPaperInfo& info) { return hasSize(info, width, height); });
        // The whole list is tried upright before any paper is tried turned. A stored 297 x 210
        // doesn't fit a paper of 210 x 297 as it lies, but does with its sides exchanged.
        if (paper == papers.end()) {
            paper = find([&](const OdDbPaperInfo& info) { return hasSize(info, height, width); });
            isTurned = paper != papers.end();
        }
        if (paper == papers.end())
            paper = find([](const OdDbPaperInfo& info) { return info.localeName.contains("A4"); });
        if (paper == papers.end())
            paper = papers.begin();
    }
    // Reached with an unknown name or with a device that has no papers, where the first paper is
    // also the end of the list. Nothing has been edited yet.
    if (paper == papers.end())
        return eInvalidInput;
    const auto edit = settings.edit();
    edit->device = device;
    usePaper(*edit, *paper);
    // The sheet now has the paper's own width and height, so the rotation has to make up for the
    // exchanged sides.
    if (isTurned)
        turnSheet(*edit);
    return eOk;
}

OdResult OdDbPlotSettingsValidator::setCanonicalMediaName(OdDbPlotSettings& settings, const OdString& mediaName) {
    // The device is handed over as a copy, because the call writes to the same field that it would
    // otherwise be reading from.
    return mediaName.isEmpty() || isNoDevice(settings.data().device)
               ? eInvalidInput
               : setPlotCfgName(settings, OdString(settings.data().device), mediaName);
}

void OdDbPlotSettingsValidator::turnSheet(PlotSettingsData& settings) {
    // Exchanges 0 with 1 and 2 with 3, so turning twice gives back the first rotation. The
    // origin's coordinates change places along with it.
    settings.rotation ^= 1;
    std::swap(settings.origin.x, settings.origin.y);
}

OdResult OdDbPlotSettingsValidator::setPlotType(OdDbPlotSettings& settings, int type) {
    // The range is checked on the int, before narrowing: 65536 would otherwise turn into 0 and
    // pass.
    return change(settings, type >= 0 && type <= 5, [&](PlotSettingsData& data) { data.plotType = int16_t(type); });
}

OdResult OdDbPlotSettingsValidator::setPlotViewName(OdDbPlotSettings& settings, const OdString& name) {
    return change(settings, true, [&](PlotSettingsData& data) { data.viewName = name; });
}

OdResult OdDbPlotSettingsValidator::setPlotWindowArea(OdDbPlotSettings& settings, const OdGePoint2d& first,
                                                      const OdGePoint2d& second) {
    // Sorts the corners: (5, 8) and (1, 2) give a window from (1, 2) to (5, 8).
    OdGeExtents2d window(first, first);
    window.addPoint(second);
    const OdGeVector2d size = window.diagonal();
    // A window without width or height is refused. The sum is finite only if both sides are, so
    // one test covers the two.
    return change(settings, size.x > 0 && size.y > 0 && std::isfinite(size.x + size.y), [&](PlotSettingsData& data) {
        data.windowMin = window.minPoint();
        data.windowMax = window.maxPoint();
    });
}

OdResult OdDbPlotSettingsValidator::setPlotOrigin(OdDbPlotSettings& settings, const OdGePoint2d& millimetres) {
    // Negative offsets are fine; only infinite and undefined ones are refused.
    return change(settings, millimetres.isFinite(), [&](PlotSettingsData& data) { data.origin = millimetres; });
}

OdResult OdDbPlotSettingsValidator::setPlotCentered(OdDbPlotSettings& settings, bool centered) {
    return change(settings, true, [&](PlotSettingsData& data) { setFlag(data, Flags::Centered, centered); });
}

OdResult OdDbPlotSettingsValidator::setPlotPaperUnits(OdDbPlotSettings& settings, int units) {
    return change(settings, units >= 0 && units <= 2,
                  [&](PlotSettingsData& data) { data.paperUnits = int16_t(units); });
}

OdResult OdDbPlotSettingsValidator::setPlotRotation(OdDbPlotSettings& settings, int rotation) {
    return change(settings, rotation >= 0 && rotation <= 3,
                  [&](PlotSettingsData& data) { data.rotation = int16_t(rotation); });
}

OdResult OdDbPlotSettingsValidator::setUseStandardScale(OdDbPlotSettings& settings, bool standard) {
    // Switches the flag alone. The scale type and the custom scale stay stored, whichever of them
    // is in use.
    return change(settings, true, [&](PlotSettingsData& data) { setFlag(data, Flags::UseStandardScale, standard); });
}

OdResult OdDbPlotSettingsValidator::setStdScaleType(OdDbPlotSettings& settings, int type) {
    // The range check also guards the index into the table.
    return change(settings, type >= 0 && type < kOdDbPlotScaleCount, [&](PlotSettingsData& data) {
        const OdDbPlotScale& scale = kOdDbPlotScales[type];
        setFlag(data, Flags::UseStandardScale, true);
        data.scaleType = int16_t(type);
        if (type == 0) // Fitted. Its own scale holds again when it no longer is.
            return;
        // The table holds its numbers as text. The factor is worked out from the two of them, so
        // that the three fields agree: "1" and "50" would give 0.02.
        data.scaleNumerator = QByteArray(scale.numerator).toDouble();
        data.scaleDenominator = QByteArray(scale.denominator).toDouble();
        data.scaleFactor = data.scaleNumerator / data.scaleDenominator;
    });
}

OdResult OdDbPlotSettingsValidator::setCustomPrintScale(OdDbPlotSettings& settings, double numerator,
                                                        double denominator) {
    // Divided before the check, which then sees the result: a zero denominator gives no finite
    // factor, and 1e-200 by 1e200 shrinks to 0. Both are refused.
    const double factor = numerator / denominator;
    return change(settings, numerator > 0 && denominator > 0 && factor > 0 && std::isfinite(factor),
                  [&](PlotSettingsData& data) {
                      // The scale type keeps its value, but without the flag the custom scale
                      // counts.
                      setFlag(data, Flags::UseStandardScale, false);
                      data.scaleNumerator = numerator;
                      data.scaleDenominator = denominator;
                      data.scaleFactor = factor;
                  });
}

OdResult OdDbPlotSettingsValidator::setCurrentStyleSheet(OdDbPlotSettings& settings, const OdString& name) {
    // The name is stored as given, without looking for it in the list of style sheets.
    return change(settings, true, [&](PlotSettingsData& data) { data.styleSheet = name; });
}
