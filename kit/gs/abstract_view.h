#pragma once

#include "kit/gs/view.h"

/// One face for everything that has a camera: viewport records, viewport entities, view records and Gs views. Make one
/// on the spot; it holds a reference to the object. Writing to a database object is a quiet
/// change.
class OdAbstractViewPE {
public:
    /// Raises OdError_NotThatKindOfClass for an object without a camera.
    explicit OdAbstractViewPE(const OdRxObject* view);

    /// Looks at the middle of the picture: the offset is counted in.
    OdGsCamera camera() const;
    void setCamera(const OdGsCamera& camera);

    /// As stored; the middle of the picture lies viewOffset() from it.
    OdGePoint3d target() const;
    /// From the target to the camera.
    OdGeVector3d direction() const;
    /// In eye coordinates; 0 for a Gs view.
    OdGeVector2d viewOffset() const;
    /// The eye's origin is target().
    OdGeMatrix3d worldToEye() const;
    void setView(const OdGePoint3d& target, const OdGeVector3d& direction, const OdGeVector3d& up, double fieldWidth,
                 double fieldHeight, bool perspective, const OdGeVector2d& offset = {});
    /// Takes the camera of any other object that has one.
    void setView(const OdRxObject* source) { setCamera(OdAbstractViewPE(source).camera()); }

    OdGsView::RenderMode renderMode() const;
    /// False when a Gs view can't draw that mode.
    bool setRenderMode(OdGsView::RenderMode mode);
    OdDbObjectId visualStyle() const;
    void setVisualStyle(OdDbObjectId style);

protected:
    OdRxObjectPtr m_object;
};

/// What viewport records, viewport entities and view records have besides their camera. For the Gs view of one, ask
/// OdGsLayoutHelper::viewOf().
class OdDbAbstractViewportData : public OdAbstractViewPE {
public:
    /// Raises OdError_NotThatKindOfClass for anything else.
    explicit OdDbAbstractViewportData(const OdRxObject* object);

    void getUcs(OdGePoint3d& origin, OdGeVector3d& xAxis, OdGeVector3d& yAxis) const;
    void setUcs(const OdGePoint3d& origin, const OdGeVector3d& xAxis, const OdGeVector3d& yAxis);
    double elevation() const;
    void setElevation(double elevation);
    /// Whether somebody has chosen what it shows since the drawing was opened.
    bool isMoved() const;
    void setMoved();
};
