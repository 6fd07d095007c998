#include "core/view/point_formatter.h"

#include "core/drawing/view_queries.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "kit/db/database.h"
#include "kit/db/units_formatter.h"
#include "kit/ge/matrix.h"

namespace {

/// Scales lead to millimetres, but feet are written from inches. Without a scale a drawing in feet is one of inches.
double inWrittenUnits(double scale, const OdDbDatabase& database) {
    constexpr double kMillimetresPerInch = 25.4;
    return scale != 1 && OdDbUnitsFormatter(database).writesFeet() ? scale / kMillimetresPerInch : scale;
}

double scaleOfShownLayout(OdDbDatabase* database) {
    const IqView* view = viewOf(database);
    const WfQuantityModel* document = quantityModelOf(database);
    if (!view || !document)
        return 1;
    return document->detailTable()->scaleManager()->currentScaleFactor(view->activeLayoutBlockId().handle());
}

} // namespace

OdGePoint3d WfPointFormatter::toUserPoint(const OdGePoint3d& inWorld, bool scaled) const {
    if (!m_database)
        return inWorld;
    const OdGePoint3d point = m_database->ucsToWorld().inverse() * inWorld;
    return scaled ? point * inWrittenUnits(scaleOfShownLayout(m_database), *m_database) : point;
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
