#include "kit/gs/selection.h"

#include "kit/db/accessors/object.h"

OdGiPathNode::OdGiPathNode(OdDbObjectId id, const OdGiDrawable* drawable, const OdGiPathNode* parent,
                           const OdGeMatrix3d* modelToWorld, int64_t marker)
    : m_id(id), m_drawable(drawable), m_parent(parent), m_modelToWorld(modelToWorld), m_marker(marker) {}

const OdGiDrawable* OdGiPathNode::transientDrawable() const {
    // Most reactors only want the id.
    if (!m_drawable)
        m_drawable = m_id.openObject();
    return m_drawable;
}
