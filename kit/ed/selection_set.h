#pragma once

#include "kit/base/rx_object.h"
#include "kit/db/subent_path.h"
#include "kit/ge/point.h"

#include <list>
#include <unordered_map>

/// How something was selected on the screen.
struct OdDbVisualSelection {
    enum Mode { kPoint, kBox, kWindow, kCrossing, kFence, kWPoly, kCPoly };

    OdDbObjectId viewportId;
    Mode mode = kPoint;
    OdGePoint3dArray points;
};

/// Shared by all that one pick has found; null for what was selected by other means.
using OdDbSelectionMethodPtr = std::shared_ptr<const OdDbVisualSelection>;

class OdDbSelectionSet;
using OdDbSelectionSetPtr = OdSmartPtr<OdDbSelectionSet>;

/// Selected entities of one drawing, in the order of their first selection. It must not outlive the drawing.
class OdDbSelectionSet : public OdRxObject {
    OD_RX_CLASS(OdDbSelectionSet, OdRxObject, "OdDbSelectionSet");

    struct Path {
        OdDbFullSubentPath path;
        OdDbSelectionMethodPtr method;
    };
    struct Member {
        OdDbObjectId id;
        OdDbSelectionMethodPtr method; ///< of its first selection
        std::vector<Path> paths;       ///< the selected parts; none when it was only selected as a whole
    };

    explicit OdDbSelectionSet(OdDbDatabase* database) : m_database(database) {}

    OdDbDatabase* database() const { return m_database; }
    const std::list<Member>& members() const { return m_members; }
    OdDbObjectIdArray objectIdArray() const;
    virtual int numEntities() const { return int(m_members.size()); }
    bool isEmpty() const { return numEntities() == 0; }
    /// Null when `id` isn't selected.
    const Member* find(OdDbObjectId id) const;
    bool isMember(OdDbObjectId id) const { return find(id); }
    bool isMember(const OdDbFullSubentPath& path) const;

    /// What is selected already keeps its place and method. A null id and an empty path are ignored.
    void append(OdDbObjectId id, const OdDbSelectionMethodPtr& method = nullptr);
    /// A path belongs to its first id.
    void append(const OdDbFullSubentPath& path, const OdDbSelectionMethodPtr& method = nullptr);
    void append(const OdDbObjectIdArray& ids);
    void append(const Member& member);
    void append(const OdDbSelectionSet& other);

    void remove(OdDbObjectId id);
    /// With its last path the id goes too.
    void remove(const OdDbFullSubentPath& path);
    void remove(const OdDbObjectIdArray& ids);
    /// Its paths, or the id when it has none.
    void remove(const Member& member);
    void remove(const OdDbSelectionSet& other);
    virtual void clear();

private:
    Member& memberFor(OdDbObjectId id, const OdDbSelectionMethodPtr& method);

    OdDbDatabase* m_database;
    std::list<Member> m_members;
    std::unordered_map<OdDbObjectId, std::list<Member>::iterator> m_places;
};
