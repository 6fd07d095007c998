#pragma once

#include "kit/gs/device.h"

/// A device with the views of one layout set up on it, as the drawing stores them. It is the given device under another
/// face: both have the same views and frame. Cameras are never written back; see OdDbAbstractViewportData.
class OdGsLayoutHelper : public OdGsDevice {
    OD_RX_CLASS(OdGsLayoutHelper, OdGsDevice, "OdGsLayoutHelper");

    /// The current layout of the context's database. Both replace the device's views and context, and raise eNoDatabase
    /// or eInvalidInput when there is nothing to show.
    static OdSmartPtr<OdGsLayoutHelper> setupActiveLayoutViews(OdGsDevice* device, OdGiDefaultContext* context);
    static OdSmartPtr<OdGsLayoutHelper> setupLayoutViews(OdDbObjectId layout, OdGsDevice* device,
                                                         OdGiDefaultContext* context);

    OdDbObjectId layoutId() const { return m_layout; }
    OdGsModel* gsModel() const { return m_model; }
    /// The view of the drawing's active viewport, else view 0.
    OdGsView* activeView() const;
    /// The view of a viewport record or viewport entity, or null.
    OdGsView* viewOf(OdDbObjectId viewport) const;

protected:
    OdGsLayoutHelper(OdGsDevice* device, OdDbObjectId layout);

    OdGsDevicePtr m_device;
    OdGsModelPtr m_model;
    OdDbObjectId m_layout;
};

/// One view for each active viewport record.
class OdGsModelLayoutHelper : public OdGsLayoutHelper {
    OD_RX_CLASS(OdGsModelLayoutHelper, OdGsLayoutHelper, "OdGsModelLayoutHelper");

    OdGsModelLayoutHelper(OdGsDevice* device, OdDbObjectId layout);

    /// For paper, which shows one tile of a divided model: the active one gets the whole device.
    void keepActiveTile();
};

/// View 0 shows the paper; the viewports follow in the layout's order. Their place, boundary, camera, frozen layers and
/// switch follow the drawing.
class OdGsPaperLayoutHelper : public OdGsLayoutHelper {
    OD_RX_CLASS(OdGsPaperLayoutHelper, OdGsLayoutHelper, "OdGsPaperLayoutHelper");

    OdGsPaperLayoutHelper(OdGsDevice* device, OdDbObjectId layout);
    OdGsView* overallView() const { return viewAt(0); }
};

using OdGsLayoutHelperPtr = OdSmartPtr<OdGsLayoutHelper>;
