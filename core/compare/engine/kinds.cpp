/*
 * Joins the tables of all comparable kinds into one list, built on first use, and works out which
 * rows of a kind the options leave to compare. A Selection holds pointers into the table rather
 * than copies, so the ComparedKind it is made from must outlive it, as those in comparedKinds()
 * do.
 */
#include "core/compare/engine/kinds_p.h"

namespace WfDiffTr {

namespace {

std::vector<ComparedKind> makeKinds() {
    std::vector<ComparedKind> all = {referenceKind()};
    for (auto& kinds : {curveKinds(), textKinds(), dimensionKinds(), leaderKinds(), fillKinds()})
        all.insert(all.end(), kinds.begin(), kinds.end());
    return all;
}

bool isSelected(const PropertyRow& row, const char* family, const WfDiffOptions& options) {
    for (const QString& suffix : QString(row.options).split(' ', Qt::SkipEmptyParts)) {
        // A null family leads to keys such as "_Color", which no flag has, so all rows of a kind
        // without options pass.
        const int flag = WfDiffOptions::find(family, suffix);
        if (flag >= 0 && !options.isOn(flag))
            return false;
    }
    return true;
}

} // namespace

const std::vector<ComparedKind>& comparedKinds() {
    static const std::vector<ComparedKind> kinds = makeKinds();
    return kinds;
}

const ComparedKind* comparedKind(OdDbKind kind) {
    for (const ComparedKind& compared : comparedKinds()) {
        if (compared.kind == kind)
            return &compared;
    }
    return nullptr;
}

PropertyRows allRows(PropertyRows common, PropertyRows own) {
    common.insert(common.end(), own.begin(), own.end());
    // Groups stand in the order in which they first appear.
    std::vector<QByteArray> groups;
    const auto placeOf = [&](const PropertyRow& row) {
        return std::find(groups.begin(), groups.end(), QByteArray(row.group)) - groups.begin();
    };
    for (const PropertyRow& row : common) {
        if (size_t(placeOf(row)) == groups.size())
            groups.push_back(row.group);
    }
    // Being stable, the sort keeps common rows before the kind's own within a group: general,
    // geometry, then an own general row end as general, general, geometry.
    std::stable_sort(common.begin(), common.end(), [&](auto& a, auto& b) { return placeOf(a) < placeOf(b); });
    return common;
}

Selection::Selection(const ComparedKind& selected, const WfDiffOptions& options)
    : kind(selected), isOn(!selected.family || options.isOn(selected.family)) {
    for (const PropertyRow& row : kind.rows) {
        if (isOn && isSelected(row, kind.family, options))
            rows.push_back(&row);
    }
    // What follows from other values takes the most work and decides the least.
    std::stable_partition(rows.begin(), rows.end(), [](const PropertyRow* row) { return !(row->traits & Derived); });
}

bool areNear(const std::vector<OdGePoint3d>& a, const std::vector<OdGePoint3d>& b) {
    // With both ends given, lists of different lengths are unequal, and two empty ones are near.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](auto& p, auto& q) { return p.isEqualTo(q, kNearTolerance); });
}

} // namespace WfDiffTr
