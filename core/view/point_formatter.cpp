#include "core/view/point_formatter.h"

#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/ge/matrix.h"

OdGePoint3d WfPointFormatter::toUserPoint(const OdGePoint3d& inWorld) const {
    return m_database ? m_database->ucsToWorld().inverse() * inWorld : inWorld;
}

OdGePoint3d WfPointFormatter::fromUserPoint(const OdGePoint3d& point) const {
    return m_database ? m_database->ucsToWorld() * point : point;
}

QString WfPointFormatter::format(const OdGePoint3d& point) const {
    const auto text = [this](double value) -> QString {
        return m_database ? QString(OdDbUnitsFormatter(*m_database).formatLinear(value))
                          : QString::number(value, 'f', 2);
    };
    return QStringLiteral("(%1, %2)").arg(text(point.x), text(point.y));
}
