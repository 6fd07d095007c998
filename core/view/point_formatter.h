#pragma once

#include "kit/base/string.h"
#include "kit/ge/point.h"

class OdDbDatabase;

/// Points as the user of a drawing sees them: in the user coordinate system, at the scale that he has given the shown
/// layout, in the units that the drawing writes. Without a drawing they stay as they are, and get two decimals.
class WfPointFormatter {
public:
    explicit WfPointFormatter(OdDbDatabase* database = nullptr) : m_database(database) {}

    OdGePoint3d toUserPoint(const OdGePoint3d& inWorld, bool scaled) const;
    /// The reverse of toUserPoint() without scale.
    OdGePoint3d fromUserPoint(const OdGePoint3d& point) const;
    /// "(x, y)"
    QString format(const OdGePoint3d& point) const;

private:
    OdDbDatabase* m_database;
};
