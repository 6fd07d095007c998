#pragma once

#include "core/measure/symbols/symbol_search.h"
#include "kit/base/span.h"
#include "kit/base/string.h"

#include <QHash>

#include <set>

/// One thing that an entity draws, reduced to the few points by which copies of it are told from anything else.
struct WfGeometryItem {
    /// Those before Rectangle are curves, which equal their reverse. Those from Ring on go round: they look the same
    /// wherever they start, and have the lower left corner of their box before their points.
    enum Kind : uint8_t {
        Polyline,
        Arc,
        Spline,
        Rectangle,
        Ellipse,
        Text,
        Picture,
        Dot,
        EndlessLine,
        Ring,
        Fill,
        Hatch
    };

    Kind kind;
    bool isFrozen;
    int name; ///< The number of a text or of the name of a pattern; 0 for none.
    uint32_t firstPoint, pointCount, firstId, idCount;
    double height = 0; ///< Of the first point.

    bool isCurve() const { return kind < Rectangle; }
    bool isRing() const { return kind >= Ring; }
    bool isLike(const WfGeometryItem& other) const {
        return kind == other.kind && name == other.name && pointCount == other.pointCount;
    }
};

/// What entities draw, in drawing order.
struct WfGeometryItems {
    std::vector<WfGeometryItem> items;
    std::vector<OdGePoint2d> points;   ///< Of all items, in the world.
    OdDbObjectIdArray ids;             ///< The paths of all items; neighbours may share one.
    std::vector<OdGeExtents2d> places; ///< By item, where texts were turned; else empty.

    OdSpan<const OdGePoint2d> pointsOf(const WfGeometryItem& item) const {
        return {points.data() + item.firstPoint, item.pointCount};
    }
    WfEntityPath pathOf(const WfGeometryItem& item) const {
        const auto first = ids.begin() + item.firstId;
        return {first, first + item.idCount};
    }
    void append(const WfGeometryItems& more);
};

/// What to do with what a layer hides that is off.
enum class WfHiddenItems { Skipped, Taken };

/// Which way texts run: as the sample's do, or any way where that is nothing but a text. Then all are turned upright
/// around the origin, and their places are noted.
enum class WfTextDirections { Same, Any };

/// Records what entities draw in place of drawing it. Of a whole drawing it keeps only what could be a part of the
/// sample: a plan may draw millions of things, and a symbol has ten.
class WfEntityGeometryCollector {
public:
    WfEntityGeometryCollector(const OdDbObjectIdArray& sample, double tolerance,
                              WfHiddenItems hidden = WfHiddenItems::Skipped,
                              WfTextDirections directions = WfTextDirections::Same);

    const WfGeometryItems& sampleItems() const { return m_sampleItems; }
    WfGeometryItems collect(const OdDbObjectIdArray& entities) const;
    /// Of all that is shown, less the sample itself.
    WfGeometryItems collectFromModelSpace(const OdDbDatabase& database) const;

private:
    class Sink;

    void collectSample(const OdDbObjectIdArray& sample);
    void noteSize(WfGeometryItem item);
    bool mayMatch(const WfGeometryItem& item, OdSpan<const OdGePoint2d> points) const;
    OdDbObjectIdArray shownEntities(const OdDbDatabase& database) const;

    std::set<OdDbObjectId> m_sample;
    double m_sizeStep;
    WfHiddenItems m_hidden;
    bool m_turnsTexts = false;
    QHash<OdString, int> m_names;
    WfGeometryItems m_sampleItems;
    std::vector<bool> m_sizes; ///< By a hash of kind, name and size, so a few strangers pass.
};
