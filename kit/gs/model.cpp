#include "kit/gs/model.h"

#include "kit/gs/scene/scene.h"
#include "kit/gs/view_p.h"

OdGsModel::OdGsModel() : m_scene(std::make_unique<gs::Scene>()) {}

OdGsModel::~OdGsModel() = default;

void OdGsModel::onModified(const OdGiDrawable* drawable, const OdGiDrawable* parent) {
    if (!drawable)
        return;
    for (OdGsView* view : m_views) {
        gs::ViewContent& content = view->state().content;
        // The database has told the scene already, but the colour that the view's override gives may have changed.
        if (!drawable->id().isNull())
            ++view->state().revision;
        else if (!content.markModified(drawable))
            content.markModified(parent);
    }
}

void OdGsModel::onErased(const OdGiDrawable* drawable, OdDbObjectId) {
    for (OdGsView* view : m_views)
        view->state().content.erase(drawable, {});
}

void OdGsModel::invalidate(OdGsView* view) {
    if (!view)
        return;
    // What is drawn through a direct model never lies in the picture of the drawing.
    if (m_renderType == kDirect)
        view->state().content.markAllTransients(true);
    else
        view->invalidate();
}

void OdGsModel::invalidate(InvalidationHint) {
    if (m_renderType != kDirect)
        m_scene->invalidateAll();
    for (OdGsView* view : m_views)
        invalidate(view);
}

void OdGsModel::highlight(const std::vector<OdDbObjectId>& path, bool on) {
    m_scene->highlights().set(path, on);
}

size_t OdGsModel::batchesBuilt() const {
    return m_scene->batchesBuilt();
}

void odgsHighlight(const std::vector<OdDbObjectId>& path, bool on) {
    gs::Scene::highlightEverywhere(path, on);
}
