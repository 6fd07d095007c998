#pragma once

#include "kit/base/string.h"
#include "kit/ge/point.h"

class OdDbDatabase;

/// Points as the user of a drawing reads and types them: in the user coordinate system and in drawing units, whatever
/// the measuring scale, written as the drawing has it. Without a drawing they stay as they are, and get two decimals.
class WfPointFormatter {
public:
    explicit WfPointFormatter(OdDbDatabase* database = nullptr) : m_database(database) {}

    OdGePoint3d toUserPoint(const OdGePoint3d& inWorld) const;
    OdGePoint3d fromUserPoint(const OdGePoint3d& point) const;
    /// "(x, y)"
    QString format(const OdGePoint3d& point) const;

private:
    OdDbDatabase* m_database;
};
