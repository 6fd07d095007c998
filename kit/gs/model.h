#pragma once

#include "kit/base/rx_object.h"
#include "kit/db/object_id.h"

#include <memory>
#include <vector>

class OdGiDrawable;
class OdGsView;

namespace gs {
class Scene;
class ViewContent;
} // namespace gs

/// Keeps the geometry of what was added to views with it, of any number of databases. It listens to these itself, so
/// notices about database objects are allowed but never needed. No notice paints: each marks the views, and the next
/// update() does the work once. Made by a device; GUI thread only.
class OdGsModel : public OdRxObject {
    OD_RX_CLASS(OdGsModel, OdRxObject, "OdGsModel");

    enum RenderType { kMain = 0, kDirect = 2 };
    enum InvalidationHint { kInvalidateAll = 2 };

    OdGsModel();
    ~OdGsModel() override;

    /// Invalidating a direct model leaves the drawing alone. Transient drawables lie over it in a model of any type;
    /// those of a direct model follow the hand, and lie over those of a main model, whose picture is kept.
    RenderType renderType() const { return m_renderType; }
    void setRenderType(RenderType type) { m_renderType = type; }

    /// `parent` is the drawable that draws this one, if any.
    void onAdded(const OdGiDrawable* drawable, const OdGiDrawable* parent = nullptr) { onModified(drawable, parent); }
    void onModified(const OdGiDrawable* drawable, const OdGiDrawable* parent = nullptr);
    /// Takes a transient drawable out of all views; it is not touched afterwards.
    void onErased(const OdGiDrawable* drawable, OdDbObjectId owner = {});

    /// Draws the view and its transient drawables again.
    void invalidate(OdGsView* view);
    /// Vectorizes everything anew. Display switches, layers and colours by path need no more than a view's
    /// invalidate().
    void invalidate(InvalidationHint hint);

    /// Lights up an entity wherever this model shows it. `path` is as for OdDbEntity::highlight(): outermost first, the
    /// entity last, with or without the block records between. Not counted: the last call holds.
    void highlight(const std::vector<OdDbObjectId>& path, bool on);

    /// How many batches were vectorized so far.
    size_t batchesBuilt() const;

private:
    friend class gs::ViewContent;

    RenderType m_renderType = kMain;
    std::unique_ptr<gs::Scene> m_scene;
    std::vector<OdGsView*> m_views;
};

using OdGsModelPtr = OdSmartPtr<OdGsModel>;

/// Lights up a path in all models that show its database: what odDbGraphicsServices().highlight is set to.
void odgsHighlight(const std::vector<OdDbObjectId>& path, bool on);
