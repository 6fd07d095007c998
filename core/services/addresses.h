#pragma once

#include "core/services/options.h"
#include "core/services/settings.h"

/// A web or mail address of the maker, from the setting "Addresses/<name>_en" or "Addresses/<name>_zh" as the language
/// asks. All are empty by default: don't show a link that has none.
inline QString configuredAddress(const QString& name) {
    return WfSettings("Addresses").value(name + (isEnglishUi() ? "_en" : "_zh")).toString();
}
