/*
 * Decides when two property values count as equal, and collects the values of one entity for
 * display. isSameValue first requires the same variant alternative and then picks an isSame
 * overload by type, with plain == for types that have no overload of their own. The property set
 * evaluates the rows registered for the entity's kind against one Subject.
 */
#include "core/compare/engine/values.h"

#include "core/compare/engine/references_p.h"
#include "core/compare/engine/value_texts.h"
#include "kit/db/records/blocks.h"

namespace {

bool isSame(double a, double b) {
    return areClose(a, b);
}
bool isSame(WfDiffDirection a, WfDiffDirection b) {
    // The remainder folds the difference into -180 to 180, so directions meet across the full
    // turn: 359.95 and 0.02 differ by 359.93, which becomes -0.07 and is within tolerance.
    const double turn = std::abs(std::remainder(a.degrees - b.degrees, 360));
    return turn <= kDiffTolerance || areClose(a.degrees, b.degrees);
}
bool isSame(const WfDiffText& a, const WfDiffText& b) {
    return a.identity() == b.identity();
}
bool isSame(const OdGePoint2d& a, const OdGePoint2d& b) {
    // Finite points are measured by distance, so offsets of 0.08 in both x and y (about 0.113)
    // differ. Otherwise the distance would be NaN or infinite, and only areClose can find equal
    // bits.
    return std::isfinite(a.x + a.y) ? (a - b).length() <= kDiffTolerance : areClose(a.x, b.x) && areClose(a.y, b.y);
}
bool isSame(const OdGePoint3d& a, const OdGePoint3d& b) {
    const bool isFinite = std::isfinite(a.x + a.y + a.z);
    return isFinite ? (a - b).length() <= kDiffTolerance
                    : areClose(a.x, b.x) && areClose(a.y, b.y) && areClose(a.z, b.z);
}
bool isSame(const OdGeVector3d& a, const OdGeVector3d& b) {
    return areClose(a.x, b.x) && areClose(a.y, b.y) && areClose(a.z, b.z);
}
bool isSame(const OdGeScale3d& a, const OdGeScale3d& b) {
    return areClose(a.x, b.x) && areClose(a.y, b.y) && areClose(a.z, b.z);
}
template <class T> bool isSame(const std::vector<T>& a, const std::vector<T>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](const T& first, const T& second) { return isSame(first, second); });
}
bool isSame(const WfDiffPolygons& a, const WfDiffPolygons& b) {
    // Tested per coordinate, unlike single points: offsets of 0.08 in both x and y still match
    // here.
    const auto arePointsClose = [](const OdGePoint2d& p, const OdGePoint2d& q) {
        return areClose(p.x, q.x) && areClose(p.y, q.y);
    };
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [&](auto& first, auto& second) {
        return std::equal(first.begin(), first.end(), second.begin(), second.end(), arePointsClose);
    });
}
template <class T> bool isSame(const T& a, const T& b) {
    return a == b;
}

} // namespace

QString WfDiffText::shown() const {
    return isWord ? diffWord(source.toUtf8()) : source;
}

bool isSameValue(const WfDiffValue& a, const WfDiffValue& b) {
    // The index check must come first, since std::get throws when b holds another alternative.
    return a.index() == b.index() &&
           std::visit([&](const auto& value) { return isSame(value, std::get<std::decay_t<decltype(value)>>(b)); }, a);
}

WfEntityPropertySet::WfEntityPropertySet(OdDbObjectId entity) {
    const auto* record = entity.data<EntityData>();
    if (!record)
        return;
    // Set before the kind is looked up, so an entity of a kind that is not compared has no
    // properties, yet isEmpty() is false.
    m_entity = entity;
    const WfDiffTr::ComparedKind* kind = WfDiffTr::comparedKind(record->kind);
    if (!kind)
        return;
    WfDiffTr::DrawingFacts drawing(*entity.database());
    const auto* reference = record->as<BlockReferenceData>();
    if (reference)
        drawing.prepare(reference->block);
    const WfDiffTr::Subject subject(entity, drawing);
    // A hidden row is still stored, with isShown false; ShownIfAdded then turns on only
    // isShownIfAdded.
    for (const WfDiffTr::PropertyRow& row : kind->rows)
        m_properties.push_back({row.id, row.group, row.title, row.value(subject), !(row.traits & WfDiffTr::Hidden),
                                !(row.traits & WfDiffTr::Hidden) || row.traits & WfDiffTr::ShownIfAdded});
    if (reference) {
        m_namedValues = WfDiffTr::attributesOf(subject).values;
        for (NamedValue& value : WfDiffTr::dynamicValuesOf(subject).values)
            m_namedValues.push_back(std::move(value));
    }
}
