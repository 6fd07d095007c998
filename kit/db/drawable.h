#pragma once

#include "kit/base/rx_object.h"
#include "kit/db/object_id.h"

class OdGiSubEntityTraits;
class OdGiViewportDraw;
class OdGiWorldDraw;

/// Something that a view can show: an object of a drawing, or a transient thing such as a mark or a rubber band.
class OdGiDrawable : public OdRxObject {
    OD_RX_CLASS(OdGiDrawable, OdRxObject, "AcGiDrawable");

    enum SetAttributesFlags : uint32_t {
        kDrawableNone = 0,
        kDrawableIsAnEntity = 1, ///< The rules of layers and line types apply.
        kDrawableIsInvisible = 16,
        kDrawableViewDependent = 256, ///< Drawn anew when the camera changes.
    };

    virtual uint32_t setAttributes(OdGiSubEntityTraits*) const { return kDrawableNone; }
    /// False asks for viewportDraw() in every viewport.
    virtual bool worldDraw(OdGiWorldDraw* context) const = 0;
    virtual void viewportDraw(OdGiViewportDraw*) const {}
    /// Null for a transient one.
    virtual OdDbObjectId id() const { return {}; }
};
using OdGiDrawablePtr = OdSmartPtr<OdGiDrawable>;
