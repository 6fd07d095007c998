/*
 * Shows two compared drawings as two views on one device, the second lying over the first.
 * attach() comes first, since the other steps work on the views and frames it creates. show() then
 * fills the views with what contentsOf() picks for the mode, and setColors() installs a colouring
 * that looks up the kind of each entity while it is drawn. Navigation concerns the first view;
 * syncCamera() carries it over to the second. focus() frames an item's entities and zooms the
 * first view to them.
 */
#include "core/compare/overlay.h"

#include "core/drawing/drawing_helpers.h"
#include "core/drawing/navigation.h"
#include "core/services/options.h"
#include "core/view/vectorizer_override.h"
#include "kit/db/accessors/layout.h"
#include "kit/gi/vectorizer.h"

#include <QColor>

namespace {

constexpr int kFrameWeight = 242;
constexpr double kFrameMargin = 0.2, kFocusMargin = 4;
/// The least width of a frame for its height, and the other way round.
constexpr double kSlimmestFrame = 0.25;

OdCmEntityColor colorOption(const char* key) {
    return OdCmEntityColor::fromRgb(WfOptions::instance()->value(key).value<QColor>().rgb());
}

/// Seen from above, north is up; a spatial drawing stands as it was saved.
OdGeVector3d upVectorFor(const OdGsView& view) {
    // Parallel includes the opposite direction, so a view from straight below gets the Y axis as
    // well. A plan that was saved turned loses its turn.
    const bool isPlan = (view.position() - view.target()).isParallelTo(OdGeVector3d::kZAxis);
    return isPlan ? OdGeVector3d::kYAxis : view.upVector();
}

/// Else the frame around a level or upright line would lie on it.
OdGeExtents3d withoutSlimSide(const OdGeExtents3d& box) {
    // There is nothing to widen without an entity, and the diagonal of an invalid box means
    // nothing.
    if (!box.isValidExtents())
        return box;
    const OdGeVector3d size = box.diagonal();
    const double least = std::max(size.x, size.y) * kSlimmestFrame;
    const OdGeVector3d missing(std::max(0.0, least - size.x) / 2, std::max(0.0, least - size.y) / 2, 0);
    return {box.minPoint() - missing, box.maxPoint() + missing};
}

/// `all` takes what was left out of the comparison, too.
std::vector<OdDbObjectId> entitiesIn(const WfDiffList& differences, OdDbObjectId WfDiffItem::*side, bool all) {
    std::vector<OdDbObjectId> entities;
    for (const WfDiffItem& item : differences.items()) {
        // An item has a null id on the side where it has no entity, as one that was added has for
        // the first drawing.
        if ((all || isDifference(item.kind)) && !(item.*side).isNull())
            entities.push_back(item.*side);
    }
    return entities;
}

/// Called on many threads at once, while nothing changes the result.
WfVectorizerOverride::Coloring coloring(const WfDiffResult& result, bool isFirst) {
    // The options are read here, once for each colouring. A colour changed later shows after the
    // next setColors().
    const OdCmEntityColor none = colorOption("DiffColor_None");
    std::map<WfDiffKind, OdCmEntityColor> colors = {
        {WfDiffKind::Same, colorOption("DiffColor_Same")},
        {WfDiffKind::Added, colorOption("DiffColor_New")},
        {WfDiffKind::Deleted, colorOption("DiffColor_Delete")},
        {WfDiffKind::Modified, colorOption(isFirst ? "DiffColor_Modify1" : "DiffColor_Modify2")},
        {WfDiffKind::NotSelected, none},
        {WfDiffKind::Unsupported, none},
    };
    // The colours are copied into the function, but the result is only referred to: it has to
    // outlive the colouring, and a change of it shows at the next drawing. A kind that isn't in
    // the map leaves `color` untouched.
    return [&result, colors = std::move(colors)](const OdGiEntityPath& path, OdCmEntityColor& color) {
        // What was left out because it is hidden keeps its own.
        if (const auto found = colors.find(result.kindOf(path)); found != colors.end())
            color = found->second;
    };
}

} // namespace

OdGsLayoutHelperPtr WfDiffOverlay::attach(const WfComparedDrawings& drawings, OdGsDevice* device,
                                          OdGiDefaultContext* context) {
    // Drops the views and frames of an earlier device before new ones are made.
    clear();
    m_drawings = drawings;
    m_device = OdGsLayoutHelper::setupActiveLayoutViews(device, context);
    // A drawing may have been saved with its model space in several tiles.
    while (m_device->numViews() > 1)
        m_device->eraseView(m_device->viewAt(m_device->numViews() - 1));
    m_firstView = m_device->viewAt(0);
    // The view that is left may have been one tile of several, covering just its part of the
    // window.
    m_firstView->setViewport({0, 0}, {1, 1});
    // Replaces the up vector alone; position, target and field are handed back as they were.
    m_firstView->setView(m_firstView->position(), m_firstView->target(), upVectorFor(*m_firstView),
                         m_firstView->fieldWidth(), m_firstView->fieldHeight());

    // By its viewport record a view knows the drawing whose line type scale it has to use.
    const OdDbObjectIdArray viewports = activeViewportRecords(*drawings.second);
    m_secondView = m_device->createView({viewports.empty() ? OdDbObjectId() : viewports.front()});
    // Added after the first view, and therefore drawn over it.
    m_device->addView(m_secondView);
    syncCamera();

    m_firstFrame = WfRectangleDrawable::createObject(m_device->gsModel());
    m_secondFrame = WfRectangleDrawable::createObject(m_device->gsModel());
    m_firstFrame->setColor(OdCmEntityColor::fromRgb(QColor(Qt::magenta).rgb()));
    m_secondFrame->setColor(OdCmEntityColor::fromRgb(QColor(Qt::blue).rgb()));
    for (const auto& rectangle : {m_firstFrame, m_secondFrame})
        rectangle->setLineWidth(kFrameWeight);
    return m_device;
}

WfDiffOverlay::Contents WfDiffOverlay::contentsOf(const WfDiffList& differences, ViewMode mode) const {
    // A model space stands for everything in it, while the lists name single entities. With
    // `kDifferences` a modified item gives one entity to each view, an added one just to the
    // second.
    const OdDbObjectId firstSpace = m_drawings.first->getModelSpaceId(),
                       secondSpace = m_drawings.second->getModelSpaceId();
    switch (mode) {
    case kAll: return {{firstSpace}, entitiesIn(differences, &WfDiffItem::second, true)};
    case kFirst: return {{firstSpace}, {}};
    case kSecond: return {{}, {secondSpace}};
    case kDifferences: break;
    }
    return {entitiesIn(differences, &WfDiffItem::first, false), entitiesIn(differences, &WfDiffItem::second, false)};
}

void WfDiffOverlay::show(const WfDiffList& differences, ViewMode mode) {
    // This throws out the frames as well, which is why they are added anew each time. Both belong
    // to the first view, even the one around the second drawing's entity.
    m_firstView->eraseAll();
    m_secondView->eraseAll();
    m_firstFrame->addToView(*m_firstView);
    m_secondFrame->addToView(*m_firstView);
    const Contents contents = contentsOf(differences, mode);
    for (const OdDbObjectId id : contents.first)
        m_firstView->add(id.openObject(), m_device->gsModel());
    for (const OdDbObjectId id : contents.second)
        m_secondView->add(id.openObject(), m_device->gsModel());
}

std::vector<OdDbObjectId> WfDiffOverlay::shownEntities(const WfDiffList& differences, ViewMode mode) const {
    std::vector<OdDbObjectId> entities;
    // Asks contentsOf() just as show() does, so that the two can't disagree. The first view's
    // entities come first because the second view is drawn over them.
    const Contents contents = contentsOf(differences, mode);
    for (const auto* ofView : {&contents.first, &contents.second}) {
        for (const OdDbObjectId id : *ofView) {
            // An id of an entity stands for itself; that of a model space is replaced by its
            // contents in their drawing order.
            const std::vector<OdDbObjectId> drawn =
                id.data<EntityData>() ? std::vector<OdDbObjectId>{id} : odgiDrawOrder(id);
            entities.insert(entities.end(), drawn.begin(), drawn.end());
        }
    }
    return entities;
}

void WfDiffOverlay::setColors(const WfDiffResult& result) {
    // Each view needs its own colouring, since modified entities have one colour in the first
    // drawing and another in the second.
    setComparisonColoring(*m_firstView, coloring(result, true));
    setComparisonColoring(*m_secondView, coloring(result, false));
}

void WfDiffOverlay::syncCamera() {
    // Takes over the viewport as well as the camera; with either one differing, equal points of
    // the drawings would not coincide.
    OdGePoint2d lowerLeft, upperRight;
    m_firstView->getViewport(lowerLeft, upperRight);
    m_secondView->setViewport(lowerLeft, upperRight);
    m_secondView->setCamera(m_firstView->camera());
}

OdGeExtents3d WfDiffOverlay::frame(OdSmartPtr<WfRectangleDrawable>& rectangle, OdDbObjectId entity) {
    // The database comes from the entity's id, so this serves both drawings. Only the frame gets
    // the widened box; the caller receives the entity's true extents.
    const OdGeExtents3d box =
        entity.isNull() ? OdGeExtents3d() : entityExtents(*entity.database(), entity.handle(), m_firstView);
    rectangle->setExtents(withoutSlimSide(box), kFrameMargin);
    return box;
}

void WfDiffOverlay::focus(const WfDiffItem& item) {
    // Joins the boxes of both sides, so that a moved entity is seen at its old and new place: 0 to
    // 10 and 50 to 60 along X make 0 to 60.
    OdGeExtents3d both = frame(m_firstFrame, item.first);
    both.addExt(frame(m_secondFrame, item.second));
    zoomToBox(both, *m_firstView, kFocusMargin);
}
