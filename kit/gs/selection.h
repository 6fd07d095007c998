#pragma once

#include "kit/base/smart_ptr.h"
#include "kit/db/object_id.h"
#include "kit/ge/matrix.h"

class OdGiDrawable;
class OdGiViewport;

/// One step of the way to something that was hit: the entity, then the block record and the reference that hold it,
/// outwards, and last the block of the space. An attribute's parent is its reference. A transient drawable that was
/// added to the view has no parent. Lives for one call of the reactor.
class OdGiPathNode {
public:
    OdGiPathNode(OdDbObjectId id, const OdGiDrawable* drawable, const OdGiPathNode* parent,
                 const OdGeMatrix3d* modelToWorld = nullptr, int64_t marker = -1);

    /// Null for a transient drawable.
    OdDbObjectId persistentDrawableId() const { return m_id; }
    /// The object itself, also for an entity.
    const OdGiDrawable* transientDrawable() const;
    const OdGiPathNode* parent() const { return m_parent; }
    /// What the drawable set for the primitive; -1 for none.
    int64_t selectionMarker() const { return m_marker; }
    /// The product of the references' transforms; null for the identity.
    const OdGeMatrix3d* modelToWorld() const { return m_modelToWorld; }

private:
    OdDbObjectId m_id;
    mutable OdSmartPtr<OdGiDrawable> m_drawable;
    const OdGiPathNode* m_parent;
    const OdGeMatrix3d* m_modelToWorld;
    int64_t m_marker;
};

/// The short form of a hit.
struct OdGiDrawableDesc {
    const OdGiDrawableDesc* parent = nullptr;
    OdDbObjectId persistentId;
    const OdGiDrawable* transientDrawable = nullptr;
};

/// Hears of the hits of OdGsView::select(), one call per path and marker. It must not change the drawing or the view.
class OdGsSelectionReactor {
public:
    enum Answer : uint32_t {
        kContinue = 0,
        kStop = 1,
        kSkipDrawable = 2, ///< No further marker of this drawable at this path.
        kStopAtPoint = 3,  ///< Stops in point mode, else like kSkipDrawable.
        kNotHandled = 0x80000000
    };

    virtual ~OdGsSelectionReactor() = default;
    /// False when it wants only what was added to the view: of the drawing, a window may hold millions.
    virtual bool takesDrawing() const { return true; }
    /// Whether a window that doesn't hold a whole reference takes what it holds of its contents.
    virtual bool takesParts() const { return false; }
    virtual uint32_t selected(const OdGiPathNode&, const OdGiViewport&) { return kNotHandled; }
    /// Asked after kNotHandled; false stops.
    virtual bool selected(const OdGiDrawableDesc&) { return true; }
};
