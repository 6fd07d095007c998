#pragma once

#include "kit/base/string.h"
#include "kit/db/object_id.h"

/// Collects what an audit or a recovery finds. Derive from it to show the findings: each ends in printError(), the
/// totals in printInfo().
class OdAuditInfo {
public:
    struct MsgInfo {
        OdString name, value, validation, defaultValue;
        bool isError = false;
    };
    enum PrintDest { kSilent = 0, kCmdLine = 1, kFile = 2, kBoth = 3 };

    virtual ~OdAuditInfo() = default;

    bool fixErrors() const { return m_fixErrors; }
    void setFixErrors(bool fix) { m_fixErrors = fix; }
    PrintDest getPrintDest() const { return m_destination; }
    void setPrintDest(PrintDest destination) { m_destination = destination; }
    int numErrors() const { return m_errors; }
    int numFixes() const { return m_fixes; }
    void errorsFound(int count) { m_errors += count; }
    void errorsFixed(int count) { m_fixes += count; }

    /// What is at fault, what was found, what it should be, and what is done about it. Becomes the last info.
    virtual void printError(const OdString& name, const OdString& value, const OdString& validation,
                            const OdString& defaultValue);
    virtual void printInfo(const OdString& text);
    virtual const MsgInfo& getLastInfo() const { return m_last; }
    virtual void setLastInfo(const MsgInfo& info) { m_last = info; }

private:
    bool m_fixErrors = false;
    PrintDest m_destination = kSilent;
    int m_errors = 0;
    int m_fixes = 0;
    MsgInfo m_last;
};

class OdDbAuditInfo : public OdAuditInfo {
public:
    using OdAuditInfo::printError;
    /// Names the object by class and handle.
    void printError(OdDbObjectId object, const OdString& value, const OdString& validation,
                    const OdString& defaultValue);
};
