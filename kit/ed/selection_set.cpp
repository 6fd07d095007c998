#include "kit/ed/selection_set.h"

#include <algorithm>

namespace {

template <class Paths> auto findPath(Paths& paths, const OdDbFullSubentPath& path) {
    return std::find_if(paths.begin(), paths.end(), [&](const auto& entry) { return entry.path == path; });
}

OdDbObjectId ownerOf(const OdDbFullSubentPath& path) {
    return path.objectIds.empty() ? OdDbObjectId() : path.objectIds.front();
}

} // namespace

OdDbObjectIdArray OdDbSelectionSet::objectIdArray() const {
    OdDbObjectIdArray ids;
    ids.reserve(m_members.size());
    for (const Member& member : m_members)
        ids.push_back(member.id);
    return ids;
}

const OdDbSelectionSet::Member* OdDbSelectionSet::find(OdDbObjectId id) const {
    const auto place = m_places.find(id);
    return place == m_places.end() ? nullptr : &*place->second;
}

bool OdDbSelectionSet::isMember(const OdDbFullSubentPath& path) const {
    const Member* member = find(ownerOf(path));
    return member && findPath(member->paths, path) != member->paths.end();
}

OdDbSelectionSet::Member& OdDbSelectionSet::memberFor(OdDbObjectId id, const OdDbSelectionMethodPtr& method) {
    const auto [place, isNew] = m_places.try_emplace(id);
    if (isNew)
        place->second = m_members.insert(m_members.end(), {id, method, {}});
    return *place->second;
}

void OdDbSelectionSet::append(OdDbObjectId id, const OdDbSelectionMethodPtr& method) {
    if (!id.isNull())
        memberFor(id, method);
}

void OdDbSelectionSet::append(const OdDbFullSubentPath& path, const OdDbSelectionMethodPtr& method) {
    if (!ownerOf(path).isNull() && !isMember(path))
        memberFor(ownerOf(path), method).paths.push_back({path, method});
}

void OdDbSelectionSet::append(const OdDbObjectIdArray& ids) {
    for (OdDbObjectId id : ids)
        append(id);
}

void OdDbSelectionSet::append(const Member& member) {
    append(member.id, member.method);
    for (const Path& part : member.paths)
        append(part.path, part.method);
}

void OdDbSelectionSet::append(const OdDbSelectionSet& other) {
    for (const Member& member : other.m_members)
        append(member);
}

void OdDbSelectionSet::remove(OdDbObjectId id) {
    if (auto place = m_places.extract(id))
        m_members.erase(place.mapped());
}

void OdDbSelectionSet::remove(const OdDbFullSubentPath& path) {
    if (!isMember(path))
        return;
    const OdDbObjectId id = ownerOf(path);
    std::vector<Path>& paths = m_places[id]->paths;
    paths.erase(findPath(paths, path));
    if (paths.empty())
        remove(id);
}

void OdDbSelectionSet::remove(const OdDbObjectIdArray& ids) {
    for (OdDbObjectId id : ids)
        remove(id);
}

void OdDbSelectionSet::remove(const Member& member) {
    if (member.paths.empty())
        return remove(member.id);
    // A copy, since the member may be one of this set.
    for (const Path& part : std::vector(member.paths))
        remove(part.path);
}

void OdDbSelectionSet::remove(const OdDbSelectionSet& other) {
    if (&other == this)
        return clear();
    for (const Member& member : other.m_members)
        remove(member);
}

void OdDbSelectionSet::clear() {
    m_members.clear();
    m_places.clear();
}
