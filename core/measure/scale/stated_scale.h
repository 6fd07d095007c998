#pragma once

#include <QString>

#include <optional>
#include <vector>

class IqView;
class OdDbDatabase;
class WfQuantityDetailTable;
class WfQuantityScaleManager;

// What a drawing itself says of the scale that its measuring needs: real millimetres for each unit of a layout.

struct WfStatedScale {
    /// One. Otherwise none is proposed: any of several may be meant, or none is likely.
    std::vector<double> factors;
    QString reason;         ///< A sentence for the user, with the unit that it takes the drawing to have.
    double drawingUnit = 0; ///< Where another scale tells it. See WfQuantityScaleManager.

    bool isCertain() const { return factors.size() == 1; }
    QString text() const;
    QString proposal() const;
};

/// The share by which a scale may be off that was measured by hand, or at a length that is written rounded.
inline constexpr double kMeasuredByHand = 0.03;

/// One that somebody has typed or measured.
struct WfChosenScale {
    double factor;
    double drawingUnit = 0; ///< Where it tells it. See WfQuantityScaleManager.
};

/// What the shown layout lacks: the scale of a viewport that was measured with another one, or else any, which the
/// drawing's unit tells, and on a sheet its largest viewport, too. Nothing where that is the scale that it has.
std::optional<WfStatedScale> statedScale(const IqView& view, const WfQuantityScaleManager& scales);

/// Why the shown layout, for which nobody has set a scale, is right without one. Empty where the drawing doesn't say
/// so.
QString reasonForNone(const IqView& view, const WfQuantityScaleManager& scales);

/// Millimetres of a unit on the paper of the layout that is shown: feet and inches are drawn in inches, and a sheet may
/// count in them.
double paperUnit(const IqView& view);
/// Real millimetres for a unit, when "1:48" is typed where the paper has this unit. Also who writes "1:1219.2", and
/// so has converted it already, means 48.
double factorOfRatio(double ratio, double paperUnit);

/// What the dimensions of model space say against a scale that was typed, as a fact to be judged. Empty when they may
/// agree, up to this share. The scale may be that of a viewport, which shows so many units of the model on one of the
/// sheet.
QString objectionTo(double factor, bool isRatio, const OdDbDatabase& database, double reduction = 1,
                    double tolerance = 0.005);

/// The same for a scale of the shown sheet, which is to get another factor: what the viewports say in which something
/// was measured with it.
QString objectionTo(const WfChosenScale& chosen, int scaleId, const IqView& view, const WfQuantityDetailTable& table);

/// Millimetres of a unit of the drawing, as a scale tells them that was typed for the shown sheet. 0 when it may be
/// several, when the drawing says otherwise, or the model is shown.
double unitToldBy(double scale, const IqView& view, const WfQuantityScaleManager& scales);

/// When it isn't the one with which the sheet is measured. Without a reason.
std::optional<WfStatedScale> otherScaleOf(int viewport, const IqView& view, const WfQuantityScaleManager& scales);
