#pragma once

#include "core/services/settings.h"
#include "kit/base/variant.h"
#include "kit/db/res_buf.h"

#include <optional>

/// What modules may ask of the application: values that outlive the run, and console commands. It is the protocol
/// extension of the host services: `ExAppServices::cast(hostServices)`. GUI thread only.
class ExAppServices : public OdRxObject {
    OD_RX_CLASS(ExAppServices, OdRxObject, "ExAppServices");

    /// Without a console these two do nothing.
    OdVariant executeCommand(const QString& command, bool echo = true, OdDbDatabase* database = nullptr);
    void postponeCommand(const QString& command, bool echo = true, OdDbDatabase* database = nullptr, int delayMs = 0);

    /// The value under "Options/" and `key` in the settings, as the type `code`: a truth value, a whole number, a real
    /// or a text. Nothing when it is absent or no such value.
    std::optional<OdResBuf> readRegistryValue(const QString& key, int code) const;
    /// Values of other types are not written.
    void writeRegistryValue(const QString& key, const OdResBuf& value);

private:
    WfSettings m_settings{"Options"};
};

void registerExAppServices();
void unregisterExAppServices();
