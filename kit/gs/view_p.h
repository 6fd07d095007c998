#pragma once

#include "kit/gs/view.h"
#include "kit/gs/view_content.h"

namespace gs {

struct DeviceState;

/// What the picture of a view's drawing was made from: while it is the same, so is the picture.
struct Stamp {
    using Switches = std::tuple<bool, bool, bool, bool, bool, uint32_t, bool>;

    OdGeMatrix3d worldToDevice;
    uint64_t revision = 0;
    Switches switches;

    bool operator==(const Stamp& other) const {
        return worldToDevice == other.worldToDevice && revision == other.revision && switches == other.switches;
    }
};

struct ViewState {
    explicit ViewState(OdGsView& view) : view(view), content(view) {}

    Stamp stamp() const;
    uint64_t overlayRevision() const { return content.overlayRevision() + borderRevision; }
    bool fillsDevice() const { return !paper && lowerLeft == OdGePoint2d() && upperRight == OdGePoint2d(1, 1); }

    /// Brings geometry up to date; the shots below need that. False when the deadline came first.
    bool refresh(QDeadlineTimer deadline = QDeadlineTimer::Forever);
    /// Also on a screen: only a preview goes without the sheet.
    bool showsPlot() const;
    /// Nothing for a wireframe, which every plot is.
    std::optional<Shading> shading() const;
    /// Without items.
    Shot emptyShot() const;
    Shot drawingShot() const;
    Shot transientShot(OdGsModel::RenderType type) const;
    /// Nothing unless the view shows a sheet.
    std::optional<Shot> sheetShot();
    void addOverlayShots(std::vector<Shot>& shots, OdRgb highlightColor) const;
    /// Looks how far line types reach, when something has changed.
    void followLinetypes();
    /// Takes place, boundary, camera, switch and changes of layers from the viewport entity, when that has changed.
    void followViewport();

    OdGsView& view;
    std::weak_ptr<DeviceState> device;
    OdGsClientViewInfo info;
    ViewContent content;
    OdGsModelPtr ownModel; ///< For what is added without one.

    OdGsCamera camera; ///< As it was asked for.
    OdGePoint2d lowerLeft, upperRight{1, 1};
    OdGsViewPtr paper; ///< With it, the two corners and the boundary are in its world.
    OdGiPath boundary;
    bool followsViewport = false;
    OdGsCamera followedCamera; ///< As the viewport has it; whoever moves this one stores it there in the end.

    bool visible = true, borderVisible = false;
    Pen border;
    OdGsView::RenderMode mode = OdGsView::k2DOptimized;
    OdDbObjectId visualStyle;
    std::optional<double> weightScale;
    std::vector<OdDbObjectId> frozenLayers;
    std::unordered_map<OdDbObjectId, OdDbLayerOverride> layerOverrides;
    OdGsView::DisplayFilter filter;
    std::unique_ptr<IWfVectorizerOverride> hook;
    uint64_t revision = 0, borderRevision = 0;

    Stamp refreshedFor;
    uint64_t followedRevision = 0, linetypesRevision = 0;
    double ornamentReach = 0; ///< At a line type scale of 1.
    Batch sheet;
    Stamp measuredFor;
    OdGeExtents3d measured; ///< In the axes of the eye, from the origin of the world.
};

} // namespace gs
