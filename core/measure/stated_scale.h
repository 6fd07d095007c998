#pragma once

#include "kit/ge/point.h"

#include <QString>

#include <optional>
#include <set>

class IqView;
class WfQuantityDetailItem;
class WfQuantityScaleManager;

// What a drawing itself says of the scale that its measuring needs: real millimetres for each unit of a layout.

struct WfStatedScale {
    /// One; or two of which either may be meant, and then none is proposed.
    std::vector<double> factors;
    QString reason; ///< A sentence for the user, with the unit that it takes the drawing to have.

    bool isCertain() const { return factors.size() == 1; }
    QString text() const;
    QString proposal() const;
};

/// What the shown layout lacks: the scale of a viewport that was measured with another one, or else any, which the
/// drawing's unit tells, and on a sheet its largest viewport, too. Nothing where that is the scale that it has.
std::optional<WfStatedScale> statedScale(const IqView& view, const WfQuantityScaleManager& scales);

/// The viewport of a sheet that shows something at the point; 0 or less where there is none.
int viewportUnder(const OdGePoint3d& point, const IqView& view);
/// Those in which parts of the item lie.
std::set<int> viewportsUnder(const WfQuantityDetailItem& item, const IqView& view);
/// When it isn't the one with which the sheet is measured.
std::optional<WfStatedScale> otherScaleOf(int viewport, const IqView& view, const WfQuantityScaleManager& scales);
/// Drawing units that a unit of the sheet stands for.
double reductionIn(int viewport, const IqView& view);
