#pragma once

#include "kit/base/color.h"
#include "kit/db/object_id.h"
#include "kit/ge/point.h"

#include <cstring>
#include <variant>

/// A text of a property. Words of the program's own are kept as their source text, which compares equal in every
/// language and is translated only when it is shown.
struct WfDiffText {
    QString source;
    bool isWord = false;
    QString key; ///< Compared in place of the text, unless it is null.

    QString shown() const;
    const QString& identity() const { return key.isNull() ? source : key; }
};

/// An angle in degrees that tells a direction: 360 is 0.
struct WfDiffDirection {
    double degrees = 0;
};

using WfDiffPolygons = std::vector<std::vector<OdGePoint2d>>;

/// The value of one property; empty where an entity has none.
using WfDiffValue = std::variant<std::monostate, bool, int, double, WfDiffDirection, WfDiffText, OdCmEntityColor,
                                 OdGePoint2d, OdGePoint3d, OdGeVector3d, OdGeScale3d, std::vector<double>,
                                 std::vector<OdGePoint2d>, std::vector<OdGePoint3d>, WfDiffPolygons>;

inline bool hasValue(const WfDiffValue& value) {
    return value.index() != 0;
}

/// How far apart equal numbers and points may be, in whatever unit they are.
inline constexpr double kDiffTolerance = 0.1;

/// Equal bits are close, also of what is no number.
inline bool areClose(double a, double b, double tolerance = kDiffTolerance) {
    return std::abs(a - b) <= tolerance || memcmp(&a, &b, sizeof a) == 0;
}

/// Numbers and points need only be close.
bool isSameValue(const WfDiffValue& a, const WfDiffValue& b);

/// All comparable properties of one entity, for looking at; a comparison evaluates only what the options select.
class WfEntityPropertySet {
public:
    struct Property {
        int id = 0;
        const char *group = "", *title = ""; ///< Source texts, to be translated in the context "WfDiffTr".
        WfDiffValue value;
        bool isShown = true;
        bool isShownIfAdded = true; ///< When drawing 1 lacks the entity.
    };
    /// An attribute, or a property of a dynamic block.
    struct NamedValue {
        const char* group = "";
        QString name;
        WfDiffText value;
    };

    /// Of a missing entity.
    WfEntityPropertySet() = default;
    explicit WfEntityPropertySet(OdDbObjectId entity);

    OdDbObjectId entity() const { return m_entity; }
    bool isEmpty() const { return m_entity.isNull(); }
    /// In the order in which they are shown, groups together: the same ones for each entity of a kind.
    const std::vector<Property>& properties() const { return m_properties; }
    const std::vector<NamedValue>& namedValues() const { return m_namedValues; }

private:
    OdDbObjectId m_entity;
    std::vector<Property> m_properties;
    std::vector<NamedValue> m_namedValues;
};
