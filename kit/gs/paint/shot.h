#pragma once

#include "kit/db/extra_values.h"
#include "kit/gi/context.h"
#include "kit/gi/vectorizer_override.h"
#include "kit/gs/paint/canvas.h"
#include "kit/gs/paint/projection.h"

#include <unordered_map>

namespace gs {

/// A batch, or some of its entities, at the top of a view.
struct Item {
    const Batch* batch = nullptr;
    OdDbObjectId block; ///< Null for a transient drawable.
    const OdGiDrawable* transient = nullptr;
    std::vector<uint32_t> entities; ///< Rising; empty for all.
};

/// How faces show in a shot that has them.
struct Shading {
    bool lit = false;   ///< Else they have the colour of the ground, and only hide what lies behind.
    bool toned = false; ///< By warm and cool tones in place of light and shade.
    bool smooth = false;
    bool edges = true;
    // With edges, and without a visual style as hidden lines have them.
    bool acrossFaces = false;                 ///< Also lines on round faces, not only where these meet others.
    bool silhouettes = true;                  ///< Also where round faces turn away from the eye.
    std::optional<OdCmEntityColor> edgeColor; ///< Where all have one, whatever their faces.
    std::optional<OdCmEntityColor> faceColor; ///< The same of faces.
    bool materials = false;                   ///< Faces have the colours of theirs.
    bool layerMaterials = true;               ///< Also of those that only their layer names.
    bool discardsBackFaces = false;
    double opacity = 1; ///< Of all faces; below 1, they hide nothing.
    OdGeMatrix3d worldToDevice;
    OdGePoint2d center; ///< Where the eye looks, on the device.
};

/// How many pixels wide a line of some weight in 1/100 mm is.
struct WeightScale {
    double factor = 0;
    bool isTrue = true; ///< Else no paper gives lines a size, and they only need to be told apart.

    double widthOf(int weight) const {
        // Up to here a line is thin. The next weight shows by half a pixel, and each further one by a little more.
        constexpr int kLastThin = 25, kAhead = 10;
        if (isTrue)
            return factor * weight;
        return weight > kLastThin ? factor * (weight + kAhead) : std::round(factor * weight);
    }
};

/// All that decides how some items look in one view at one moment. Made on the GUI thread, then only read.
struct Shot {
    std::vector<Item> items;
    /// Of an overlay's first shots, which seldom change: over the same drawing, the same number is the same picture.
    std::optional<uint64_t> restingRevision;

    Projection projection;
    QRect window;          ///< The view's pixels on the device.
    OdGiRings boundary;    ///< Clips further, unless it is empty.
    double viewHeight = 1; ///< In pixels, before cutting to the device.
    double margin = 0;     ///< In pixels: how far wide pens reach beyond their geometry.

    OdPalette palette{};
    OdRgb background = 0;
    std::optional<OdRgb> backdrop; ///< Painted over the whole window first.
    std::optional<Pen> border;
    std::optional<Shading> shading; ///< Without it, a wireframe.
    std::optional<OdRgb> highlight; ///< Everything is painted as lit in this colour.

    WeightScale weights;
    int defaultWeight = 0; ///< 1/100 mm.
    double pixelRatio = 1;
    double linetypeScale = 1;
    double ornamentReach = 0; ///< How far the shapes and texts of line types reach, before their lines' own scales.
    /// How far, from 0 to 1, locked layers and blocks of other databases than `database` go towards the ground.
    double lockedFade = 0, externalFade = 0;
    const OdDbDatabase* database = nullptr;
    /// Hides annotative objects that have no representation in it; null shows all.
    OdDbObjectId annotationScale;
    bool plotting = false;
    bool asPlotted = false;                     ///< Shows what a plot shows, be it on a screen.
    const OdGiPlotStyles* plotStyles = nullptr; ///< For the drawing alone, not for what lies over it.
    /// Null for transient drawables, which have passed it while they drew.
    IWfVectorizerOverride* hook = nullptr;
    std::vector<OdDbObjectId> frozenLayers;
    std::unordered_map<OdDbObjectId, OdDbLayerOverride> layerOverrides;
    std::function<bool(const OdGiEntityPath&)> filter;
};

} // namespace gs
