#pragma once

#include "kit/gs/paint/shot.h"
#include "kit/gs/scene/batch_builder.h"

namespace gs {

/// What a style comes to inside a given reference, in a given shot.
struct Look {
    OdGiAppearance appearance;
    OdGiRole role = OdGiRole::Plain;
    bool hidden = false;
    bool hidesContents = false;
    OdCmEntityColor color; ///< After the view's override.
    uint8_t fade = 0;      ///< Towards the ground.
    Pen pen;
    OdRgb face = 0; ///< Of faces, which may show their material.
    uint8_t faceAlpha = 255;
    const OdGiDashPattern* dashes = nullptr;
    double dashScale = 1;
};

/// The appearance table of one shot on one thread, filled as styles are met. It dies with the frame, which is why a
/// changed layer or switch needs no notice and touches no geometry.
class Looks {
public:
    explicit Looks(const Shot& shot) : m_shot(shot) {}

    const Look& of(const Batch& batch, uint32_t style, const Look* container) {
        const Style* key = &batch.styles[style];
        Recent& recent = m_recent[(uintptr_t(key) / sizeof(Style) + uintptr_t(container) / 16) % kRecentCount];
        if (recent.style != key || recent.container != container)
            recent = {key, container, &find(batch, *key, container)};
        return *recent.look;
    }

    /// The look with the colour that the view's override gives to this path. Good until the next call.
    const Look& along(const OdGiEntityPath& path, const Look& look);

private:
    static constexpr size_t kRecentCount = 512;
    struct Recent {
        const Style* style = nullptr;
        const Look* container = nullptr;
        const Look* look = nullptr;
    };
    struct Recolored {
        const Look* source = nullptr;
        Look look;
    };
    /// Style, container, whether it comes from an external reference, and whether it misses the annotation scale.
    using Key = std::tuple<OdGiStyle, const Look*, bool, bool>;
    struct KeyHash {
        size_t operator()(const Key& key) const {
            return StyleHash()(std::get<0>(key)) + uintptr_t(std::get<1>(key)) * 13;
        }
    };

    const Look& find(const Batch& batch, const Style& style, const Look* container);
    Look resolve(const OdGiStyle& style, const Look* container, bool external);
    bool shows(OdGiRole role) const;
    void applyPlotStyle(const Look& look, OdGiPlotPen& pen) const;
    Pen penOf(const Look& look) const;
    void setPen(Look& look) const;
    void setFace(Look& look) const;
    const OdGiDashPattern* dashesOf(OdDbObjectId linetype);

    const Shot& m_shot;
    Recent m_recent[kRecentCount];
    std::vector<Recolored> m_recolored;
    std::unordered_map<Key, Look, KeyHash> m_looks;
    std::unordered_map<OdDbObjectId, OdGiDashPattern> m_dashes;
};

} // namespace gs
