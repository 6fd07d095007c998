#pragma once

#include "kit/base/color.h"
#include "kit/db/object_id.h"

/// An entity as it is reached in a picture: through which references, dimensions or tables. Lives for one call.
struct OdGiEntityPath {
    OdDbObjectId entity;                       ///< Knows its database, handle and class.
    const OdGiEntityPath* container = nullptr; ///< The next one outwards; null for an entity of a space.
};

/// The application's say in how one view looks. The switches are read at every paint for a drawing, and while it draws
/// for a transient drawable, which may clear them around its own drawing. Written on the GUI thread between paints;
/// the operations are called from many threads at once and must only read.
class IWfVectorizerOverride {
public:
    virtual ~IWfVectorizerOverride() = default;

    /// May replace a resolved colour. Asked once per paint for all that look alike.
    virtual void overrideColor(OdCmEntityColor& color) = 0;
    virtual void overrideLineWeight(int& lineWeight) = 0;

    /// True when overridePathColor() is to be asked for every entity of a paint.
    virtual bool colorsByPath() const { return false; }
    /// May replace the colour after overrideColor(), by where the entity stands.
    virtual void overridePathColor(const OdGiEntityPath&, OdCmEntityColor&) {}

    bool gray = false;
    bool lineWeightsOff = false;
    bool polylineWidthsOff = false;
    bool fillsOff = false;
    bool paperOff = false;
    OdCmEntityColor grayColor{128, 128, 128};
};

/// Does what the switches say and no more.
class OdGiSwitchOverride : public IWfVectorizerOverride {
public:
    void overrideColor(OdCmEntityColor& color) override {
        if (gray)
            color = grayColor;
    }
    void overrideLineWeight(int& lineWeight) override {
        if (lineWeightsOff)
            lineWeight = 0;
    }
};
