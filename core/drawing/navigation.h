#pragma once

// Moving the camera: what the mouse and the view commands have in common.

#include "kit/ge/extents.h"

class IqView;
class OdGsView;
class QPointF;

/// Fits the view to a box of the world, enlarged on each side by `margin` times its size. A box without width or
/// height on the screen changes nothing.
void zoomToBox(const OdGeExtents3d& box, OdGsView& view, double margin);
/// The same for a window that is upright on the screen, however the view is turned.
void zoomToWindow(const OdGePoint3d& corner, const OdGePoint3d& opposite, OdGsView& view);
/// That window in eye coordinates.
OdGeExtents3d eyeBoxOf(const OdGePoint3d& corner, const OdGePoint3d& opposite, const OdGsView& view);
/// Zooms so that `base` keeps its place on the screen. There is a limit to zooming in.
void zoomAtPoint(OdGsView& view, double factor, const OdGePoint3d& base);
bool isAtZoomLimit(const OdGsView& view);
/// Moves the picture by so many device pixels.
void panByScreenOffset(OdGsView& view, double dx, double dy);
/// Takes in all that the view shows of the space of `gsView`; in a comparison that is both drawings. False when there
/// is nothing to show.
bool zoomToExtents(const IqView& view, OdGsView& gsView);
/// Writes the camera into the viewport that `gsView` shows, where it outlasts a change of layout and is saved with the
/// drawing. That is no edit. A print preview stores nothing.
void storeViewInDrawing(const IqView& view, const OdGsView& gsView);
/// The same after a move: what is seen now has been chosen, and stays in sight when the window changes.
void storeMove(const IqView& view, OdGsView& gsView);

/// After an edit that may have moved all of model space, along with the stored view: the screen goes there, too, where
/// it would hardly show the drawing any more. Else it stays, and is stored.
void keepDrawingInSight(IqView& view);

/// The Gs view that panning and zooming move: the active one, or the paper while the active viewport is locked.
OdGsView* navigatedGsView(const IqView& view);
/// Stores the camera of navigatedGsView(), tells whoever follows it, and has it painted.
void finishCameraMove(IqView& view);

// Whole moves, for the mouse. Positions and offsets are in pixels of the render widget.

void panView(IqView& view, const QPointF& offset);
void zoomView(IqView& view, double factor, const QPointF& position);
void zoomViewExtents(IqView& view);
