#pragma once

// Questions about what a drawing's view shows. Without a view they answer nothing and change nothing.

#include "kit/db/object_id.h"
#include "kit/ge/extents.h"
#include "kit/ge/matrix.h"

class IqView;
class OdGsView;

/// False only when there is a view, and it doesn't look straight down.
bool isTopView(OdDbDatabase* database);
/// Keeps target and field, unless nothing would be seen. False without a view.
bool setTopView(OdDbDatabase* database);

/// The Gs view in whose coordinates the shown layout is measured: the active tile of model space, or the sheet.
OdGsView* layoutGsView(const IqView& view);
/// The Gs views that show the same space as `gsView`: all tiles of model space; on a sheet, itself. None for null.
std::vector<OdGsView*> gsViewsSharingSpace(const IqView& view, OdGsView* gsView);
/// Makes the viewport that `gsView` shows the active one; false when it was that already.
bool activateViewport(IqView& view, const OdGsView& gsView);
/// The index of the topmost viewport at a pixel of the device; IqView::kActiveViewport when that is the active one.
int viewportAt(const IqView& view, const OdGePoint2d& pixel);
/// Makes it the active one.
bool activateViewportAt(IqView& view, const OdGePoint2d& pixel);

/// From the world of `from` to the places where one sees its things in the world of `to`, which is looked at from
/// above. Both views belong to one device.
OdGeMatrix3d matrixBetween(const OdGsView& from, const OdGsView& to);

/// The field around the target, in the world's x and y.
OdGeExtents2d viewFieldRect(const OdGsView& view);
/// Bounds included; a view that is turned by a quarter has width and height swapped.
bool isPointInViewField(const IqView& view, int viewport, const OdGePoint3d& point);

struct WfLayoutViewport {
    OdDbObjectId viewport;
    int viewIndex; ///< In the view's device.
    OdGeExtents2d field;
};

/// The viewports of the paper layout that is shown, without the overall one.
std::vector<WfLayoutViewport> layoutViewports(OdDbDatabase* database);

/// The other two corners of the rectangle that is upright on the screen or, for a null view, in the world.
void screenRectCorners(const IqView* view, const OdGePoint3d& first, const OdGePoint3d& opposite, OdGePoint3d& second,
                       OdGePoint3d& fourth);
