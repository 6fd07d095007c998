#pragma once

#include "kit/base/color.h"
#include "kit/db/object_id.h"
#include "kit/gi/path.h"

#include <cstdint>
#include <memory>
#include <vector>

/// Which display switch a primitive obeys.
enum class OdGiRole : uint8_t {
    Plain,
    Hatch,          ///< Gone while fills are off.
    WithWeights,    ///< The body of a wide polyline: gone while polyline widths are off.
    WithoutWeights, ///< The thin centre line of a wide polyline: shown only while widths are off.
    Mask,           ///< Painted in the colour of the ground: wipeouts, text masks.
    // These keep their colour where it is that of the ground, too.
    Frame,       ///< Of wipeouts, images and clips.
    ScreenFrame, ///< The same, left out of plots.
    Pasted,      ///< From another program, on a ground of its own.
};

/// Line weights from here on mean 1 to 15 pixels at any zoom.
constexpr int kOdGiFirstPixelWeight = 241;

/// How a primitive asks to look, as the file has it: by layer and by block are still open, so that one picture of a
/// block serves all its references and a changed layer needs no new geometry.
struct OdGiStyle {
    OdDbObjectId layer;    ///< Null: on no layer, always shown.
    OdDbObjectId linetype; ///< Null: by layer.
    OdCmEntityColor color;
    OdCmTransparency transparency;
    float linetypeScale = 1; ///< The entity's own; 0 draws solid whatever the line type (texts, hatches, arrows).
    int16_t lineWeight = -1; ///< 1/100 mm; -1 by layer, -2 by block, -3 default.
    OdGiRole role = OdGiRole::Plain;
    uint8_t plotStyleType = 0; ///< 0 by layer, 1 by block, 2 the normal one, 3 plotStyle.
    OdDbObjectId plotStyle;
    OdDbObjectId material; ///< Of faces. Null: by layer.

    bool operator==(const OdGiStyle& other) const {
        return layer == other.layer && linetype == other.linetype && color == other.color &&
               transparency == other.transparency && linetypeScale == other.linetypeScale &&
               lineWeight == other.lineWeight && role == other.role && plotStyleType == other.plotStyleType &&
               plotStyle == other.plotStyle && material == other.material;
    }
};

/// A style with nothing left open.
struct OdGiAppearance {
    OdDbObjectId layer;                    ///< The layer that counts: inside a reference, layer "0" is the reference's.
    OdDbObjectId linetype;                 ///< Null: continuous.
    OdDbObjectId plotStyle;                ///< Null: the normal one.
    OdDbObjectId material;                 ///< Null: none but the colour.
    OdCmEntityColor color;                 ///< An index or RGB.
    int16_t lineWeight = kLnWtByLwDefault; ///< That, or 1/100 mm.
    uint8_t alpha = 255;
    bool off = false;    ///< The layer is off: hides this, but of a block's contents only what lies on that layer.
    bool frozen = false; ///< The layer is frozen: hides this and all inside it.
    bool plottable = true;
    bool ownMaterial = false; ///< The material doesn't come from a layer.
};

/// Resolves a style inside the reference that looks like `container` (null in a space), by the tables of the style's
/// own database as they are now. Only reads, so that many threads may call it at once.
OdGiAppearance odgiResolve(const OdGiStyle& style, const OdGiAppearance* container);

/// A line type in the units of its definition.
struct OdGiDashPattern {
    /// The strokes of a shape or text, x along the line, counted from the start of the pattern.
    struct Ornament {
        double distance = 0;           ///< Where on the line it is attached.
        std::vector<OdGiPath> strokes; ///< Relative to that point, scaled, turned and offset.
        /// On a line that runs to the left; empty for what doesn't keep upright.
        std::vector<OdGiPath> backwards;
    };
    std::vector<double> dashes; ///< Above 0 a dash, below 0 a gap, 0 a dot.
    std::vector<Ornament> ornaments;
    double reach = 0; ///< How far they lie from their points on the line at most.
};

/// The pattern of a line type record; without dashes for a continuous one. Thread-safe like odgiResolve().
OdGiDashPattern odgiDashPattern(OdDbObjectId linetype);
