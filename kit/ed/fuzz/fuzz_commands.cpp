// Command lines and DIESEL expressions may come from scripts and customization files of strangers.

#include "kit/ed/diesel.h"
#include "kit/ed/string_io.h"

namespace {

/// Every name is its own value.
class EchoService : public OdDieselService {
    std::optional<QString> variable(const QString& name) const override { return name; }
    std::optional<QString> environmentValue(const QString& name) const override { return name; }
    std::optional<QString> documentProperty(const QString& name) const override { return name; }
    OdDbUnitsFormatter unitsFormatter() const override { return {}; }
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const QString text = QString::fromUtf8(reinterpret_cast<const char*>(data), int(size));
    odDieselEvaluate(text, EchoService());
    for (const ExStringIOPtr words = ExStringIO::create(text); !words->isEmpty();)
        words->nextWord(size % 2 ? OdEd::kGstAllowSpaces : 0);
    return 0;
}
