#pragma once

#include "kit/ge/point.h"

#include <QString>

#include <optional>

class IqView;
class WfQuantityScaleManager;

// What a drawing itself says of the scale that its measuring needs: real millimetres for each unit of a layout.

struct WfStatedScale {
    double factor;
    QString reason; ///< A sentence for the user.

    QString proposal() const;
};

/// For the layout that the view shows: by the unit of the drawing, and on a sheet by its largest viewport, too. Nothing
/// where that is the scale without which one measures.
std::optional<WfStatedScale> statedScale(const IqView& view, const WfQuantityScaleManager& scales);

/// For what a sheet shows at a point, when that lies in a viewport whose scale isn't the measuring scale of the sheet.
std::optional<double> otherScaleAt(const IqView& view, const WfQuantityScaleManager& scales, const OdGePoint3d& point);
