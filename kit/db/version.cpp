/*
 * Translates between version codes, file tags and release names by searching one table with
 * different tests. The searches return the first match, so the rows must stay in ascending order
 * of both code and tag. A failed search becomes an empty string or nullopt.
 */
#include "kit/db/version.h"

namespace OdDb {
namespace {

struct Release {
    DwgVersion version;
    std::string_view tag, name;
};

constexpr Release kReleases[] = {
    {vR9, "AC1004", "R9"},      {vR10, "AC1006", "R10"},    {vR12, "AC1009", "R12"},    {vR13, "AC1012", "R13"},
    {vR14, "AC1014", "R14"},    {vR2000, "AC1015", "2000"}, {vR2004, "AC1018", "2004"}, {vR2007, "AC1021", "2007"},
    {vR2010, "AC1024", "2010"}, {vR2013, "AC1027", "2013"}, {vR2018, "AC1032", "2018"},
};

template <class Test> const Release* findRelease(Test test) {
    for (const Release& release : kReleases)
        if (test(release))
            return &release;
    return nullptr;
}

std::optional<DwgVersion> versionOf(const Release* release) {
    return release ? std::optional(release->version) : std::nullopt;
}

} // namespace

std::string_view versionTag(DwgVersion version) {
    const Release* release = findRelease([&](auto& r) { return r.version == version; });
    return release ? release->tag : "";
}

std::optional<DwgVersion> versionOfTag(std::string_view tag) {
    if (tag.size() < 5 || tag.substr(0, 2) != "AC")
        return std::nullopt;
    if (tag[3] == '.')
        return vR9;
    if (tag == "AC1500")
        return vR2000;
    if (tag == "AC402a" || tag == "AC402b")
        return vR2004;
    if (tag.size() != 6 || tag.substr(2, 2) != "10")
        return std::nullopt;
    // Rounds up: "AC1013" has no row, so the first tag not below it, "AC1014", gives vR14.
    // Comparing as text works because length and prefix were checked above.
    return versionOf(findRelease([&](auto& r) { return r.tag >= tag; }));
}

std::string_view releaseName(DwgVersion version) {
    // Rounds up too, so code 17 gives "R13", whereas versionTag needs an exact match. vUnknown is
    // -1 and would match the first row, hence the test below.
    const Release* release = findRelease([&](auto& r) { return r.version >= version; });
    return release && version != vUnknown ? release->name : "";
}

std::optional<DwgVersion> versionOfRelease(std::string_view name) {
    return versionOf(findRelease([&](auto& r) { return r.name == name; }));
}

} // namespace OdDb
