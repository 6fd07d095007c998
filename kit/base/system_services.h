#pragma once

#include "kit/base/code_page.h"
#include "kit/base/stream.h"

class OdRxModule;

namespace Oda {
enum FileAccessMode : uint32_t { kFileRead = 0x80000000, kFileWrite = 0x40000000, kFileReadWrite = 0xC0000000 };
enum FileShareMode { kShareDenyReadWrite = 0x10, kShareDenyWrite = 0x20, kShareDenyNo = 0x40 };
enum FileCreationDisposition { kCreateAlways = 2, kOpenExisting = 3 };
} // namespace Oda

/// What the kit needs of the operating system. Complete as it is; an application overrides what it likes.
class OdRxSystemServices : public OdRxObject {
    OD_RX_CLASS(OdRxSystemServices, OdRxObject, "OdRxSystemServices");

    /// A stream for writing changes the file only at its commit(). Nothing is locked, whatever `share` says.
    virtual OdStreamBufPtr createFile(const OdString& name, Oda::FileAccessMode access = Oda::kFileRead,
                                      Oda::FileShareMode share = Oda::kShareDenyNo,
                                      Oda::FileCreationDisposition disposition = Oda::kOpenExisting);

    /// Asked for a module that is not linked in; null when there is none.
    virtual std::unique_ptr<OdRxModule> loadModuleLib(const OdString& name, bool silent);

    /// Goes to the trace hook unless overridden. May be called from any thread.
    virtual void warning(const char* group, const OdString& text);
    void warning(const char* group, const OdError& error) { warning(group, error.description()); }
    void warning(const OdError& error) { warning("", error.description()); }

    /// The code page that old programs used in the user's language.
    OdCodePageId systemCodePage() const { return m_codePage; }
    void setSystemCodePage(OdCodePageId codePage) { m_codePage = codePage; }

private:
    OdCodePageId m_codePage = odCodePageOfLocale();
};

/// Those that were set, else default ones; never null.
OdRxSystemServices* odSystemServices();
/// The caller keeps `services` alive until it sets null.
void odSetSystemServices(OdRxSystemServices* services);
