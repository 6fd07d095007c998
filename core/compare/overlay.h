#pragma once

#include "core/compare/engine/result.h"
#include "core/view/rectangle_drawable.h"
#include "kit/db/database.h"
#include "kit/gs/layout_helper.h"

/// The private copies of the drawings that are compared.
struct WfComparedDrawings {
    OdDbDatabasePtr first, second;
};

/// Two drawings on one device: a Gs view of each, the second over the first and with its camera.
class WfDiffOverlay {
public:
    enum ViewMode {
        kAll, ///< Drawing 1 with what differs in drawing 2: what is equal is drawn once.
        kFirst,
        kSecond,
        kDifferences
    };

    /// Sets up both views on the device, empty. Both drawings must show their model space.
    OdGsLayoutHelperPtr attach(const WfComparedDrawings& drawings, OdGsDevice* device, OdGiDefaultContext* context);
    /// Lets go of device and drawings.
    void clear() { *this = {}; }
    bool isAttached() const { return m_device.get(); }

    void show(const WfDiffList& differences, ViewMode mode);
    /// What show() puts on the screen, in the order of drawing.
    std::vector<OdDbObjectId> shownEntities(const WfDiffList& differences, ViewMode mode) const;
    /// The colours of the options, for the entities of both drawings. The result must live until the next call or
    /// clear(), and change only between paints.
    void setColors(const WfDiffResult& result);
    /// Before every paint.
    void syncCamera();
    /// Frames the entities of a difference, and goes there.
    void focus(const WfDiffItem& item);

private:
    /// Model spaces or single entities, for each of the two views.
    struct Contents {
        std::vector<OdDbObjectId> first, second;
    };
    Contents contentsOf(const WfDiffList& differences, ViewMode mode) const;
    OdGeExtents3d frame(OdSmartPtr<WfRectangleDrawable>& rectangle, OdDbObjectId entity);

    WfComparedDrawings m_drawings;
    OdGsLayoutHelperPtr m_device;
    OdGsViewPtr m_firstView, m_secondView;
    OdSmartPtr<WfRectangleDrawable> m_firstFrame, m_secondFrame;
};
