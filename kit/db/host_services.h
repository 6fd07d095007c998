#pragma once

#include "kit/base/progress.h"
#include "kit/db/database.h"

#include <QStringList>

class OdAuditInfo;
class OdDbPlotSettingsValidator;

/// A setting of the kit that belongs to the user, not to a drawing.
struct OdRegistryVariable {
    const char* name;
    OdResBuf defaultValue; ///< Its code is the variable's type.
};

/// All of them, in a fixed order.
const std::vector<OdRegistryVariable>& odRegistryVariables();

/// What the kit asks of the program around it, as far as no drawing is needed. The defaults suit a tool without a user.
class OdDbBaseHostAppServices : public OdRxObject {
    OD_RX_CLASS(OdDbBaseHostAppServices, OdRxObject, "OdDbBaseHostAppServices");

    enum FindFileHint {
        kDefault = 0,
        kFontFile = 1,
        kCompiledShapeFile = 2,
        kTrueTypeFontFile = 3,
        kEmbeddedImageFile = 4,
        kXRefDrawing = 5,
        kPatternFile = 6,
        kTXApplication = 7,
        kTextureMapFile = 10,
    };
    enum FileDialogFlags { kFileDialogSave = 1, kFileDialogSeveral = 8 };

    /// Looks at the path itself, then beside the drawing, taking backslashes as slashes and any case. Not found gives
    /// an empty text, but for fonts the name that was asked for. Called from any thread.
    virtual OdString findFile(const OdString& name, const OdDbDatabase* database = nullptr,
                              FindFileHint hint = kDefault);
    /// The font to take for one that was not found; empty leaves the choice to the kit. Called from any thread.
    virtual OdString getSubstituteFont(const OdString& name, FindFileHint hint, OdCodePageId codePage);

    /// May give null. Asked for and driven on the thread that does the work; never touched after its release.
    virtual OdDbHostAppProgressMeter* newProgressMeter() { return nullptr; }
    virtual void releaseProgressMeter(OdDbHostAppProgressMeter*) {}

    /// `filter` is "description|pattern|...||". Raises OdEdCancel, or eNotApplicable where nobody can be asked.
    /// For saving, `chosenFilter` gets the description and pattern that the user picked, joined by "|".
    virtual QStringList fileDialog(int flags, const OdString& caption, const OdString& defaultExtension,
                                   const OdString& defaultName, const OdString& filter,
                                   OdString* chosenFilter = nullptr);
    virtual bool getPassword(const OdString& /*drawing*/, bool /*isXref*/, OdString& /*password*/) { return false; }
    /// Shows the last message of `info`.
    virtual void auditPrintReport(OdAuditInfo* /*info*/, const OdString& /*line*/, int /*destination*/) {}
};

class OdDbHostAppServices : public OdDbBaseHostAppServices {
    OD_RX_CLASS(OdDbHostAppServices, OdDbBaseHostAppServices, "OdDbHostAppServices");

    enum Measurement { kEnglish = 0, kMetric = 1 };

    OdDbHostAppServices();
    ~OdDbHostAppServices() override;

    /// A new drawing, or without default contents an empty shell to read into.
    virtual OdDbDatabasePtr createDatabase(bool defaultContents = true, Measurement measurement = kEnglish);
    /// Opens the file through the system services and reads it; see OdDbDatabase::readFile.
    virtual OdDbDatabasePtr readFile(const OdString& fileName, OdDbAuditInfo* auditInfo = nullptr);

    /// A registry variable, by name in any case. Both raise eKeyNotFound. Reading is safe on any thread.
    virtual OdResBuf variable(const OdString& name) const;
    /// Converts numbers to the variable's type; raises eInvalidInput for a value that doesn't fit it.
    virtual void setVariable(const OdString& name, const OdResBuf& value);

    /// Made on first use, and owned here. GUI thread only.
    virtual OdDbPlotSettingsValidator* plotSettingsValidator();

private:
    mutable std::mutex m_mutex;
    OdResBufChain m_variables;
    OdSmartPtr<OdDbPlotSettingsValidator> m_validator;
};

/// A progress meter of the host for the length of a scope.
class OdDbScopedMeter {
public:
    explicit OdDbScopedMeter(OdDbBaseHostAppServices* services);
    ~OdDbScopedMeter();
    OdDbScopedMeter(const OdDbScopedMeter&) = delete;
    /// May be null.
    OdDbHostAppProgressMeter* get() const { return m_meter; }

private:
    OdDbBaseHostAppServices* m_services;
    OdDbHostAppProgressMeter* m_meter;
};
