#pragma once

#include <optional>
#include <string_view>

namespace OdDb {

enum SaveType { kDwg = 0, kDxf = 1, kDxb = 2 /* binary DXF */ };

/// Versions of the file formats. The codes between these belong to beta releases and older programs.
enum DwgVersion {
    vUnknown = -1,
    vR9 = 11,
    vR10 = 13,
    vR12 = 16,
    vR13 = 19,
    vR14 = 21,
    vR2000 = 23,
    vR2004 = 25,
    vR2007 = 27,
    vR2010 = 29,
    vR2013 = 31,
    vR2018 = 33,
    kDHL_CURRENT = vR2018,
};

/// The tag at the start of a file, such as "AC1032"; empty for a code without one.
std::string_view versionTag(DwgVersion version);
/// The tags of beta releases give the release that followed; those before R9 give R9.
std::optional<DwgVersion> versionOfTag(std::string_view tag);
/// "R12", "2018" and so on.
std::string_view releaseName(DwgVersion version);
std::optional<DwgVersion> versionOfRelease(std::string_view name);

} // namespace OdDb
