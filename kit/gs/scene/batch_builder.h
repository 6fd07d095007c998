#pragma once

#include "kit/gs/scene/batch.h"

#include <map>
#include <unordered_map>

namespace gs {

struct StyleHash {
    size_t operator()(const OdGiStyle& style) const {
        return std::hash<OdDbObjectId>()(style.layer) * 31 + std::hash<OdDbObjectId>()(style.linetype) * 17 +
               size_t(style.color.color()) * 131 + size_t(style.lineWeight) * 7 + size_t(style.role) +
               size_t(style.transparency.word()) * 3 + std::hash<float>()(style.linetypeScale);
    }
};

/// The sink that fills batches, one after the other. Its arrays grow once and are used again.
class BatchBuilder : public OdGiPrimitiveSink {
public:
    /// Closes the entity that was drawn since the last call; null for a transient drawable.
    void endEntity(OdDbObjectId entity);
    /// Hands out what was drawn, not yet indexed, and starts anew.
    Batch take();

    bool enter(const OdGiTraversal& at) override;
    void leave(const OdGiTraversal& at) override;
    bool instance(const OdGiTraversal& at, const OdGiInstance& instance, const OdGiStyle& style) override;
    void polyline(const OdGiTraversal& at, OdSpan<const OdGePoint3d> points, const OdGiStyle& style) override;
    void path(const OdGiTraversal& at, const OdGiPath& path, bool dashEachSegment, const OdGiStyle& style) override;
    void text(const OdGiTraversal& at, const OdGiTextRun& run, const OdGiStyle& style) override;
    void fill(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override;
    void face(const OdGiTraversal& at, OdSpan<const OdGiPath> loops, const OdGiStyle& style) override;
    void shape(const OdGiTraversal& at, const std::shared_ptr<const OdGiShape>& shape, OdSpan<const uint32_t> faces,
               const OdGiStyle& style) override;
    void hatch(const OdGiTraversal& at, const OdGiHatch& hatch, const OdGiStyle& style) override;
    void picture(const OdGiTraversal& at, const OdGiPicture& picture, const OdGiStyle& style) override;
    void point(const OdGiTraversal& at, const OdGePoint3d& position, OdSpan<const OdGiPath> figure, double size,
               const OdGiStyle& style) override;
    void infiniteLine(const OdGiTraversal& at, const OdGePoint3d& base, const OdGeVector3d& direction, bool bothWays,
                      const OdGiStyle& style) override;

private:
    Primitive& add(Primitive::Kind kind, const OdGiTraversal& at, const OdGiStyle& style, Range range, uint32_t detail);
    uint32_t styleIndex(const Style& style);
    Range scalesOf(OdDbObjectId entity);
    uint32_t partIndex(const OdGiTraversal& at);
    /// A null transform is the identity.
    StoredPath store(const PathView& path, const OdGeMatrix3d* transform);
    Range store(OdSpan<const OdGiPath> loops, const OdGeMatrix3d* transform);

    Batch m_batch;
    std::unordered_multimap<OdGiStyle, uint32_t, StyleHash> m_styles;
    uint32_t m_lastStyle = kNone;
    std::vector<Range> m_entered; ///< The scales of the entities that are being drawn, from the outermost on.
    std::map<OdDbObjectIdArray, Range> m_scales;
    OdDbObjectId m_outermost;
};

} // namespace gs
