#pragma once

#include "core/host/file_search.h"
#include "kit/db/host_services.h"
#include "kit/text/font_substitution_table.h"

/// The application's answers to the kit's questions. Owned by the application object; the kit runs while it lives.
/// What the kit may ask from worker threads is safe there.
class OdqServices : public OdDbHostAppServices {
public:
    /// Starts the kit and reads the host system variables from the settings.
    OdqServices();
    /// Writes the variables back and ends the kit.
    ~OdqServices() override;

    /// Puts the host system variables back to their defaults; answers the names of those that changed.
    QStringList resetHostSysVars();

    /// Call it in the GUI thread before a worker reads, which can't ask the options for folders itself.
    void prepareReading() { m_fileSearch.takeConfiguredFolders(); }
    /// Where the kit's work on the calling thread reports to, unless that is the GUI thread; null for nowhere.
    static void setThreadMeter(OdDbHostAppProgressMeter* meter);

    /// OSMODE is a view of the option "SnapMode", and so for the GUI thread only.
    OdResBuf variable(const OdString& name) const override;
    void setVariable(const OdString& name, const OdResBuf& value) override;

    OdString findFile(const OdString& name, const OdDbDatabase* database = nullptr,
                      FindFileHint hint = kDefault) override;
    OdString getSubstituteFont(const OdString& name, FindFileHint hint, OdCodePageId codePage) override;
    OdDbDatabasePtr readFile(const OdString& fileName, OdDbAuditInfo* auditInfo = nullptr) override;

    OdDbHostAppProgressMeter* newProgressMeter() override;
    void releaseProgressMeter(OdDbHostAppProgressMeter* meter) override;

    QStringList fileDialog(int flags, const OdString& caption, const OdString& defaultExtension,
                           const OdString& defaultName, const OdString& filter,
                           OdString* chosenFilter = nullptr) override;
    bool getPassword(const OdString& drawing, bool isXref, OdString& password) override;
    /// Loads the module that knows the printers first.
    OdDbPlotSettingsValidator* plotSettingsValidator() override;
    void auditPrintReport(OdAuditInfo* info, const OdString& line, int destination) override;

private:
    void readHostSysVars();
    void saveHostSysVars();

    FileSearch m_fileSearch;
    WfFontSubstitutionTable m_fonts;
};

/// Null without an application object.
OdqServices* getHostServices();
