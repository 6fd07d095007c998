#pragma once

#include "kit/db/records/all.h"
#include "kit/gi/entities/separate_columns_p.h"
#include "kit/gi/vectorizer.h"
#include "kit/text/text_font.h"

#include <unordered_map>

struct ExternalDrawing;

/// The vectorizer as the code for the single kinds sees it: where it stands, and short ways to its sink.
class Painter {
public:
    Painter(OdGiPrimitiveSink& sink, const OdGiVectorizerOptions& options);

    // Walking

    void drawEntity(OdDbObjectId id);
    void drawBlock(OdDbObjectId block);
    /// What an entity is made of, without enter() and leave(). It need not be in `database`, which may be null.
    void drawRecord(const EntityData& entity, const OdDbDatabase* database);
    /// True when the result holds for one camera only.
    bool drawDrawable(const OdGiDrawable& drawable);
    /// Shows a block for the current entity; its contents inherit from `style`.
    void showBlock(const OdGiInstance& instance, const OdGiStyle& style);
    /// Draws entities that belong to the current one, such as attributes.
    void drawParts(const OdDbObjectIdArray& parts, const OdGiStyle& style);

    // The drawing of the current entity

    const OdDbDatabase* database() const { return m_database; }
    void useDatabase(const OdDbDatabase* database);
    /// Without a drawing, those of a new one.
    const HeaderVars& vars() const;
    OdGiStyle styleOf(const EntityData& entity) const;
    const OdTextFont& font(OdDbObjectId textStyle);
    const OdFontFinder& fontFinder();
    bool showsFills() const { return vars().fillmode && !unfilled; }

    // Primitives

    void line(const OdGePoint3d& from, const OdGePoint3d& to, const OdGiStyle& style);
    void polyline(OdSpan<const OdGePoint3d> points, const OdGiStyle& style);
    void path(const OdGiPath& path, const OdGiStyle& style, bool dashEachSegment = false);
    void fill(const OdGiPath& loop, const OdGiStyle& style) { sink.fill(at, {&loop, 1}, style); }
    /// Filled where the drawing shows fills, else its outline.
    void solid(OdGiPath loop, const OdGiStyle& style);
    /// What a thickness adds to a path: its copy at the far end, and the sides between the two.
    void extrude(OdGiPath path, const OdGeVector3d& offset, const OdGiStyle& style);
    /// The same for a filled outline, which has a face at both ends.
    void extrudeSolid(const OdGiPath& outline, const OdGeVector3d& offset, const OdGiStyle& style);
    /// For pictures that show faces; see OdGiPrimitiveSink::face().
    void face(OdSpan<const OdGiPath> loops, const OdGiStyle& style);
    void face(OdSpan<const OdGePoint3d> corners, const OdGiStyle& style);

    OdGiPrimitiveSink& sink;
    const OdGiVectorizerOptions options;
    OdGiTraversal at;
    OdGiPath scratch; ///< Spares an allocation for each entity. Not to be held across other calls than primitives.
    SeparateColumns separateColumns;

    // A transient drawable's wishes for the entities that it draws.
    bool unfilled = false;

private:
    class Inside;
    bool mayEnter(OdDbObjectId block) const;

    const OdDbDatabase* m_database = nullptr;
    const ExternalDrawing* m_external = nullptr; ///< When m_database was read as an external reference.
    std::optional<OdFontFinder> m_fontFinder;
    std::unordered_map<OdDbObjectId, const OdTextFont*> m_fonts;
    OdDbObjectIdArray m_openBlocks;
    size_t m_nestedEntities = 0;
    int m_drawableDepth = 0;
};

/// Lets what is drawn within a scope lie in other coordinates.
class TransformScope {
public:
    TransformScope(OdGiTraversal& at, const OdGeMatrix3d& toLocal)
        : m_at(at), m_toWorld(at.toWorld), m_transformed(at.transformed) {
        if (toLocal == OdGeMatrix3d::kIdentity)
            return;
        at.toWorld *= toLocal;
        at.transformed = true;
    }
    ~TransformScope() {
        m_at.toWorld = m_toWorld;
        m_at.transformed = m_transformed;
    }
    TransformScope(const TransformScope&) = delete;

private:
    OdGiTraversal& m_at;
    OdGeMatrix3d m_toWorld;
    bool m_transformed;
};

/// Gives a variable a value for the length of a scope.
template <class T> class ValueScope {
public:
    ValueScope(T& variable, T value) : m_variable(variable), m_outer(std::exchange(variable, std::move(value))) {}
    ~ValueScope() { m_variable = std::move(m_outer); }
    ValueScope(const ValueScope&) = delete;

private:
    T& m_variable;
    T m_outer;
};

// The look of a part of an entity. What the part has "by block" is the entity's own.

OdGiStyle withColor(OdGiStyle style, OdCmEntityColor color);
OdGiStyle withPen(OdGiStyle style, OdCmEntityColor color, OdDbObjectId linetype, OdLineWeight weight);
OdGiStyle withRole(OdGiStyle style, OdGiRole role);
OdGiStyle undashed(OdGiStyle style);
const OdTextFont& fontOf(OdDbObjectId textStyle, const OdFontFinder& finder);
