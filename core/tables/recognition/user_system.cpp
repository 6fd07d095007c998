/*
 * Builds the transformation into the user system from the origin and axes stored for the shown
 * space.
 */
#include "core/tables/recognition/user_system.h"

#include "kit/db/database.h"

std::optional<OdGeMatrix3d> worldToUserSystem(const OdDbDatabase& database) {
    const HeaderData& header = database.header();
    const SpaceVars& space = header.vars.tilemode ? header.model : header.paper;
    const OdGeVector3d z = space.ucsxdir.crossProduct(space.ucsydir).normalOr({});
    const OdGeVector3d x = space.ucsxdir.normalOr({});
    if (z == OdGeVector3d() || (x.isEqualTo(OdGeVector3d::kXAxis) && z.isEqualTo(OdGeVector3d::kZAxis)))
        return std::nullopt;
    // The y axis is derived from z and x, which keeps it square to both.
    return OdGeMatrix3d::coordSystem(space.ucsorg, x, z.crossProduct(x), z).tryInverse();
}
