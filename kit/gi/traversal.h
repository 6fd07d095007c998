#pragma once

#include "kit/gi/style.h"

#include <vector>

class OdGiDrawable;

/// Something that is being drawn and holds what is drawn now.
struct OdGiContainer {
    OdDbObjectId entity; ///< Reference, dimension, table, leader ...; null for a transient drawable.
    OdDbObjectId block;  ///< The block that it shows; null for parts of its own, such as attributes.
    OdGiStyle style;     ///< What the contents inherit.
};

/// Where the vectorizer stands. Coordinates handed to a sink are local: `toWorld` takes them to the space in which
/// the traversal began.
struct OdGiTraversal {
    OdDbObjectId entity;                    ///< Knows its database. Null for a transient drawable.
    const OdGiDrawable* drawable = nullptr; ///< Only for a transient drawable.
    std::vector<OdGiContainer> stack;       ///< Innermost last.
    OdGeMatrix3d toWorld;
    bool transformed = false; ///< False promises that `toWorld` is the identity.
    int64_t marker = -1;      ///< The selection marker that a drawable has set.
    bool alongFaces = false;  ///< What comes now are the edges or the filling of what went to face().
    bool acrossFaces = false; ///< What comes now are lines on round faces, not where these meet others.

    /// Resolves a style through all containers.
    OdGiAppearance resolve(const OdGiStyle& style) const;
};
