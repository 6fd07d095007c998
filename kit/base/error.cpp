#include "kit/base/error.h"

OdString odResultText(OdResult code) {
    switch (code) {
    case eOk: return "No error";
    case eNotImplementedYet: return "Not implemented yet";
    case eNotApplicable: return "Not applicable";
    case eInvalidInput: return "Invalid input";
    case eOutOfMemory: return "Out of memory";
    case eInvalidArrayLength: return "Invalid array length";
    case eInvalidIndex: return "Invalid index";
    case eCantSaveFormat: return "Can't save this format";
    case eCantOpenFile: return "Can't open file";
    case eNoDatabase: return "No Database";
    case eNoSubentityAtMarker: return "No sub-entity at this marker";
    case eNotInitializedYet: return "Not initialized yet";
    case eEncryptedData: return ".dwg file is encrypted";
    case eDecryptionError: return "HostApp cannot decrypt data";
    case eExtendedError: return "Extended error";
    case eGripOpGripHotToWarm: return "GripHotToWarm";
    case eGripOpGetNewGripPoints: return "GetNewGripPoints";
    case eInvalidView: return "Invalid View";
    case eModeChanged:
    case eRightClick:
    case eStepBack: return {};
    case eOnlyInModelSpace: return "%ls only valid in Model Space.";
    case eNotThatKindOfClass: return "Not that kind of class";
    case eFileNotFound: return "File \"%ls\" not found";
    case eDuplicateRecordName: return "Duplicate record name";
    case eCannotFreezeCurrentLayer: return "Current layer can't be frozen";
    case eDamagedFile: return "Damaged file";
    case eUnsupportedVersion: return "Unsupported version";
    case eNullObjectId: return "Null object id";
    case eWasErased: return "Object was erased";
    case eNotOpenForWrite: return "Not open for write";
    case eKeyNotFound: return "Key not found";
    case eInvalidExtents: return "Invalid extents";
    case eInvalidName: return "Invalid name";
    case eCannotScaleNonUniformly: return "Can't scale non-uniformly";
    case eDegenerateGeometry: return "Degenerate geometry";
    case eFileWriteError: return "Can't write file";
    case eFileReadError: return "Can't read file";
    case eEndOfFile: return "Unexpected end of file";
    }
    return "Error " + QString::number(code);
}

OdError::OdError(OdResult code) : OdError(code, odResultText(code)) {}

OdError::OdError(OdResult code, const OdString& description)
    : OdError(std::make_shared<OdErrorContext>(code, description)) {}

OdError::OdError(const OdString& description) : OdError(eExtendedError, description) {}

OdError::OdError(std::shared_ptr<const OdErrorContext> context)
    : m_context(std::move(context)), m_what(m_context->description().toUtf8()) {}

OdError_FileNotFound::OdError_FileNotFound(const OdString& fileName)
    : OdError(eFileNotFound, OdString::format(odResultText(eFileNotFound), {fileName})) {}

OdError_CantOpenFile::OdError_CantOpenFile(const OdString& fileName, const OdString& reason)
    : OdError(eCantOpenFile, OdString::format(reason.isEmpty() ? "%ls \"%ls\"" : "%ls \"%ls\": %ls",
                                              {odResultText(eCantOpenFile), fileName, reason})) {}

OdHooks& odHooks() {
    static OdHooks hooks;
    return hooks;
}

void odAssertionFailed(const char* expression, const char* file, int line, const char* group) {
    const OdHooks& hooks = odHooks();
    if (group && hooks.isAssertionGroupOn && !hooks.isAssertionGroupOn(group))
        return;
    if (hooks.assertion)
        hooks.assertion(expression, file, line);
}

void odTrace(const OdString& text) {
    if (odHooks().trace)
        odHooks().trace(text);
}

void odGeometryError(OdResult code) {
    if (odHooks().geometryError)
        odHooks().geometryError(code);
}
