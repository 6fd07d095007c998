#include "core/tables/recognition/user_system.h"

#include "kit/db/database.h"

std::optional<OdGeMatrix3d> worldToUserSystem(const OdDbDatabase& database) {
    const HeaderData& header = database.header();
    const SpaceVars& space = header.vars.tilemode ? header.model : header.paper;
    const OdGeVector3d z = space.ucsxdir.crossProduct(space.ucsydir).normalOr({});
    if (z == OdGeVector3d())
        return std::nullopt;
    const OdGeVector3d x = space.ucsxdir.normalOr({});
    const OdGeMatrix3d toWorld = OdGeMatrix3d::coordSystem(space.ucsorg, x, z.crossProduct(x), z);
    return toWorld.isIdentity() ? std::nullopt : toWorld.tryInverse();
}
