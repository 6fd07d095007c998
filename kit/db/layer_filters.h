#pragma once

#include "kit/base/string.h"
#include "kit/db/object_id.h"

/// A choice of layers: by an expression, or as a group of ids.
struct OdLyLayerFilter {
    OdString name;
    /// Terms joined by " OR ", each with conditions such as NAME=="A-*" AND OFF=="FALSE". Empty lets all pass.
    OdString expression;
    bool isIdFilter = false;
    OdDbObjectIdArray layers; ///< Of a group.
    std::vector<OdLyLayerFilter> nested;
    OdDbObjectId key; ///< Tells it from the other filters of its drawing.

    /// By this filter alone, whatever those around it say.
    bool passes(OdDbObjectId layer) const;
};

/// The tree of a drawing's filters as it was when the manager was made: "All", and below it "All Used Layers" and those
/// that the drawing stores. Which one is current is remembered while the drawing is open, and isn't saved.
class OdLyLayerFilterManager {
public:
    explicit OdLyLayerFilterManager(OdDbDatabase& database);

    const OdLyLayerFilter& root() const { return m_root; }
    const OdLyLayerFilter& current() const;
    void setCurrent(const OdLyLayerFilter& filter);

private:
    OdDbDatabase& m_database;
    OdLyLayerFilter m_root;
};
