#pragma once

#include "kit/base/string.h"

#include <exception>
#include <memory>

enum [[nodiscard]] OdResult : int{
    eOk = 0,
    eNotImplementedYet = 3,
    eNotApplicable = 4,
    eInvalidInput = 5,
    eOutOfMemory = 9,
    eInvalidArrayLength = 11,
    eInvalidIndex = 28,
    eCantSaveFormat = 50,
    eCantOpenFile = 53,
    eNoDatabase = 122,
    eNoSubentityAtMarker = 189,
    eNotInitializedYet = 255,
    eEncryptedData = 306,
    eDecryptionError = 308,
    eExtendedError = 313, ///< also the code of a cancel
    eGripOpGripHotToWarm = 316,
    eGripOpGetNewGripPoints = 317,
    eInvalidView = 401,
    eModeChanged = 466, ///< this and the next two end a wait for input
    eRightClick = 467,
    eStepBack = 468,
    eOnlyInModelSpace = 828, ///< the text takes the name of a command
    eNotThatKindOfClass = 1001,
    eFileNotFound, ///< the text takes the name of the file
    eDuplicateRecordName,
    eCannotFreezeCurrentLayer,
    eDamagedFile,
    eUnsupportedVersion,
    eNullObjectId,
    eWasErased,
    eNotOpenForWrite,
    eKeyNotFound,
    eInvalidExtents,
    eInvalidName,
    eCannotScaleNonUniformly,
    eDegenerateGeometry,
    eFileWriteError,
    eFileReadError,
    eEndOfFile,
};

/// The English text of a code; empty for the codes that end a wait for input.
OdString odResultText(OdResult code);

/// What an error carries. Derive from it to send more than a code and a text; tell kinds apart by dynamic_cast.
class OdErrorContext {
public:
    OdErrorContext(OdResult code, OdString description) : m_code(code), m_description(std::move(description)) {}
    virtual ~OdErrorContext() = default;

    OdResult code() const { return m_code; }
    /// A description that begins with "##" is not to be translated.
    const OdString& description() const { return m_description; }

private:
    OdResult m_code;
    OdString m_description;
};

/// The one exception type of the kit.
class OdError : public std::exception {
public:
    explicit OdError(OdResult code);
    OdError(OdResult code, const OdString& description);
    /// An eExtendedError.
    explicit OdError(const OdString& description);
    explicit OdError(std::shared_ptr<const OdErrorContext> context);

    OdResult code() const { return m_context->code(); }
    OdString description() const { return m_context->description(); }
    const char* what() const noexcept override { return m_what.constData(); }

    /// Whether this is no failure but one of the ways in which a wait for input ends.
    virtual bool isInputCondition() const { return code() >= eModeChanged && code() <= eStepBack; }

private:
    std::shared_ptr<const OdErrorContext> m_context;
    QByteArray m_what;
};

class OdError_NotThatKindOfClass : public OdError {
public:
    OdError_NotThatKindOfClass() : OdError(eNotThatKindOfClass) {}
};

class OdError_InvalidIndex : public OdError {
public:
    OdError_InvalidIndex() : OdError(eInvalidIndex) {}
};

class OdError_FileNotFound : public OdError {
public:
    explicit OdError_FileNotFound(const OdString& fileName);
};

class OdError_CantOpenFile : public OdError {
public:
    explicit OdError_CantOpenFile(const OdString& fileName, const OdString& reason = {});
};

/// The user gave up: Escape, a closed dialog, a stopped progress meter.
class OdEdCancel : public OdError {
public:
    OdEdCancel() : OdError(eExtendedError, OdString()) {}
    /// With the reason for giving up.
    explicit OdEdCancel(std::shared_ptr<const OdErrorContext> context) : OdError(std::move(context)) {}
    bool isInputCondition() const override { return true; }
};

/// The user only pressed Enter.
class OdEdEmptyInput : public OdError {
public:
    OdEdEmptyInput() : OdError(eExtendedError, OdString()) {}
    bool isInputCondition() const override { return true; }
};

/// The user typed something other than what was asked for.
class OdEdOtherInput : public OdError {
public:
    explicit OdEdOtherInput(const OdString& text) : OdError(eExtendedError, text) {}
    OdString string() const { return description(); }
    bool isInputCondition() const override { return true; }
};

/// The user chose a keyword of the prompt; the index counts from 0.
class OdEdKeyword : public OdError {
public:
    OdEdKeyword(int index, const OdString& keyword) : OdError(eExtendedError, keyword), m_index(index) {}
    int keywordIndex() const { return m_index; }
    OdString keyword() const { return description(); }
    bool isInputCondition() const override { return true; }

private:
    int m_index;
};

/// Where the kit sends what it has to say to a developer. Set them before the kit starts; null ones are skipped.
struct OdHooks {
    void (*assertion)(const char* expression, const char* file, int line) = nullptr;
    bool (*isAssertionGroupOn)(const char* group) = nullptr;
    void (*trace)(const OdString& text) = nullptr;
    /// Returns: the geometry goes on with a harmless result.
    void (*geometryError)(OdResult code) = nullptr;
};

OdHooks& odHooks();
void odAssertionFailed(const char* expression, const char* file, int line, const char* group = nullptr);
void odTrace(const OdString& text);
void odGeometryError(OdResult code);

/// Reports to the assertion hook, in every build, and goes on.
#define OD_ASSERT(condition) ((condition) ? void() : odAssertionFailed(#condition, __FILE__, __LINE__))
