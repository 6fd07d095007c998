/*
 * Keeps values for modules as text in the settings, turns them back into typed values, and passes
 * commands to the console. The text doesn't record its type, so a reader has to name the type code
 * it expects. Registering attaches one service object to the host services' class, and
 * unregistering lets go of it.
 */
#include "core/host/app_services.h"

#include "core/host/host_services.h"
#include "core/services/extension_registration.h"
#include "core/services/iq_console.h"
#include "kit/base/numbers.h"

namespace {

// Serves as the default when reading, so that a missing key differs from a stored empty text.
const QLatin1String kUndefinedMarker("<<<$$$undefined$$$>>>");

std::optional<ExtensionRegistration> registration;

// Reading and writing both pass through here, so "a\b" and "a/b" name the same value.
QString settingsKey(QString key) {
    return key.replace('\\', '/');
}

template <class Integer> std::optional<OdResBuf> readInteger(const QString& text, int code) {
    bool isNumber = false;
    // Text such as "1.5" or "abc" is no whole number and gives nothing.
    const int number = text.toInt(&isNumber);
    return isNumber ? std::optional(OdResBuf(code, int64_t(Integer(number)))) : std::nullopt;
}

// Empty for types without a text form, which makes writeRegistryValue leave the settings
// untouched.
std::optional<QString> storedText(const OdResBuf& value) {
    switch (value.restype()) {
    case OdResBuf::kDxfBool: return value.getBool() ? "true" : "false";
    // The number is written with its sign: 200 becomes "-56", and readInteger gives -56 back.
    case OdResBuf::kDxfInt8: return QString::number(int8_t(value.getInt64()));
    case OdResBuf::kRtInt16: return QString::number(value.getInt16());
    case OdResBuf::kRtInt32: return QString::number(value.getInt32());
    case OdResBuf::kRtDouble: return odFormatDouble(value.getDouble());
    case OdResBuf::kRtString: return value.getString();
    default: return {};
    }
}

} // namespace

OdVariant ExAppServices::executeCommand(const QString& command, bool echo, OdDbDatabase* database) {
    IqConsole* console = getIqConsole();
    return console ? console->executeCommand(command, echo, database) : OdVariant();
}

void ExAppServices::postponeCommand(const QString& command, bool echo, OdDbDatabase* database, int delayMs) {
    if (IqConsole* console = getIqConsole())
        console->postponeCommand(command, echo, database, delayMs);
}

std::optional<OdResBuf> ExAppServices::readRegistryValue(const QString& key, int code) const {
    const QString text =
        key.isEmpty() ? kUndefinedMarker : m_settings.value(settingsKey(key), kUndefinedMarker).toString();
    if (text == kUndefinedMarker)
        return {};
    switch (code) {
    // Any text besides "1" and "true" in any case reads as false, not as absent.
    case OdResBuf::kDxfBool: return OdResBuf(code, int64_t(text == "1" || text.toLower() == "true"));
    case OdResBuf::kDxfInt8: return readInteger<int8_t>(text, code);
    case OdResBuf::kRtInt16: return readInteger<int16_t>(text, code);
    case OdResBuf::kRtInt32: return readInteger<int32_t>(text, code);
    case OdResBuf::kRtString: return OdResBuf(code, OdString(text));
    case OdResBuf::kRtDouble: {
        const std::optional<double> number = odParseDouble(QStringView(text));
        return number ? std::optional(OdResBuf(code, *number)) : std::nullopt;
    }
    default: return {};
    }
}

void ExAppServices::writeRegistryValue(const QString& key, const OdResBuf& value) {
    const std::optional<QString> text = storedText(value);
    if (text && !key.isEmpty())
        m_settings.setValue(settingsKey(key), *text);
}

void registerExAppServices() {
    // A repeated call changes nothing; after unregistering, a new object is made.
    if (!registration)
        registration.emplace(ExAppServices::desc(), odCreate<ExAppServices>(), OdDbBaseHostAppServices::desc());
}

void unregisterExAppServices() {
    registration.reset();
}
