#pragma once

#include "kit/db/accessors/layout.h"

#include <QStringList>

class OdDbBaseHostAppServices;

/// A paper that a device takes. Lengths are in millimetres.
struct OdDbPaperInfo {
    OdString canonicalName; ///< As drawings store it.
    OdString localeName;    ///< As users see it.
    double width = 0, height = 0;
    double left = 0, top = 0, right = 0, bottom = 0; ///< The least margins.
};

/// What the validator asks of the program about printers. Attach a derived object to the validator's class.
class OdDbPlotSettingsValidatorPE : public OdRxObject {
    OD_RX_CLASS(OdDbPlotSettingsValidatorPE, OdRxObject, "OdDbPlotSettingsValidatorPE");

    virtual OdResult getDeviceList(QStringList& devices) = 0;
    /// eInvalidInput for a device that can't be used.
    virtual OdResult getMediaList(const OdString& device, std::vector<OdDbPaperInfo>& papers) = 0;
    /// Appends file names.
    virtual OdResult getPlotStyleSheetList(QStringList& names, OdDbBaseHostAppServices* services) = 0;
};

/// Changes page set-ups so that they stay plottable. What it refuses, with eInvalidInput, stays as it was.
class OdDbPlotSettingsValidator : public OdRxObject {
    OD_RX_CLASS(OdDbPlotSettingsValidator, OdRxObject, "OdDbPlotSettingsValidator");

    static constexpr const char* kNoDevice = "none_device";
    static constexpr const char* kNoMedia = "none_user_media";
    /// Programs have several names for none.
    static bool isNoDevice(const OdString& name);

    /// Asked anew each time; the papers of a device are kept until then.
    QStringList plotDeviceList();
    QStringList plotStyleSheetList(OdDbBaseHostAppServices* services);
    void refreshLists();

    QStringList canonicalMediaNameList(const OdDbPlotSettings& settings);
    QStringList localeMediaNameList(const OdDbPlotSettings& settings);

    /// "None" and an empty name stand for no device, and leave paper and margins alone. Without a paper's name takes
    /// the device's paper of the stored size, turning the sheet where it must, else its A4, else its first.
    OdResult setPlotCfgName(OdDbPlotSettings& settings, const OdString& device, const OdString& mediaName = {});
    OdResult setCanonicalMediaName(OdDbPlotSettings& settings, const OdString& mediaName);

    /// The same sheet on paper that lies the other way round.
    static void turnSheet(PlotSettingsData& settings);

    OdResult setPlotType(OdDbPlotSettings& settings, int type);
    OdResult setPlotViewName(OdDbPlotSettings& settings, const OdString& name);
    /// Takes two corners in any order.
    OdResult setPlotWindowArea(OdDbPlotSettings& settings, const OdGePoint2d& first, const OdGePoint2d& second);
    OdResult setPlotOrigin(OdDbPlotSettings& settings, const OdGePoint2d& millimetres);
    OdResult setPlotCentered(OdDbPlotSettings& settings, bool centered);
    OdResult setPlotPaperUnits(OdDbPlotSettings& settings, int units);
    OdResult setPlotRotation(OdDbPlotSettings& settings, int rotation);
    OdResult setUseStandardScale(OdDbPlotSettings& settings, bool standard);
    /// Type 0 fits the drawing to the paper.
    OdResult setStdScaleType(OdDbPlotSettings& settings, int type);
    OdResult setCustomPrintScale(OdDbPlotSettings& settings, double numerator, double denominator);
    OdResult setCurrentStyleSheet(OdDbPlotSettings& settings, const OdString& name);

private:
    const std::vector<OdDbPaperInfo>& papersOf(const OdString& device);

    OdString m_device;
    std::vector<OdDbPaperInfo> m_papers;
};
