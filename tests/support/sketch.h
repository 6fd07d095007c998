#pragma once

#include "kit/db/accessors/object.h"
#include "kit/db/host_services.h"
#include "kit/db/records/all.h"
#include "kit/gs/picture.h"
#include "kit/gs/selection.h"

constexpr OdRgb kWhite = 0xFFFFFF, kBlack = 0, kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;

/// A new drawing, and short ways to fill it.
class Sketch {
public:
    Sketch();

    /// Into the block that was last begun, else into model space. Colour 256 is by layer, 0 by block.
    template <class Data> OdDbObjectId add(Data entity, int color = 256, OdDbObjectId layer = {}) {
        entity.color = OdCmEntityColor::fromIndex(color);
        entity.layer = layer;
        return database->appendEntity(m_block, std::move(entity));
    }
    OdDbObjectId beginBlock(const QString& name);
    void drawInto(OdDbObjectId block) { m_block = block; }
    void endBlock() { m_block = database->getModelSpaceId(); }

    OdDbObjectId layer(const QString& name, int color);
    OdDbObjectId linetype(const QString& name, const std::vector<double>& dashes);
    OdDbObjectId annotationScale(const QString& name);
    /// Makes an entity annotative, with a representation in each of these scales.
    OdDbObjectId representIn(const OdDbObjectIdArray& scales, OdDbObjectId entity);
    void setAnnotationScale(OdDbObjectId viewport, OdDbObjectId scale);
    /// The first paper layout, as an A4 sheet across with its overall viewport; what is added next goes onto it.
    OdDbObjectId beginSheet();

    /// 200 by 200 pixels that show (0, 0) to (200, 200), on white.
    OdGsLayoutHelperPtr show(bool useOpenGL = false);

    OdDbDatabasePtr database;

private:
    OdDbObjectId m_block;
};

LineData line(OdGePoint2d from, OdGePoint2d to);
CircleData circle(OdGePoint2d center, double radius);
PolylineData polyline(std::vector<OdGePoint2d> points, std::vector<double> bulges = {}, bool closed = false);
std::vector<OdGePoint2d> rectangle(double x, double y, double width, double height);
HatchData solidHatch(const std::vector<std::vector<OdGePoint2d>>& loops);
TextData text(const QString& string, OdGePoint2d position, double height);
BlockReferenceData reference(OdDbObjectId block, OdGePoint2d position, OdGeScale3d scale = {}, double rotation = 0);
ViewportData viewport(OdGePoint2d center, OdGeVector2d size, OdGePoint2d looksAt, double fieldHeight);

/// Updates the device; the colour where view 0 shows a point.
OdRgb colorAt(OdGsDevice& device, double x, double y);

/// A transient drawable that draws what it is told to.
class Overlay : public OdGiDrawable {
public:
    explicit Overlay(std::function<void(OdGiWorldDraw&)> draw) : m_draw(std::move(draw)) {}
    bool worldDraw(OdGiWorldDraw* context) const override {
        ++timesDrawn;
        m_draw(*context);
        return true;
    }

    mutable int timesDrawn = 0;

private:
    std::function<void(OdGiWorldDraw&)> m_draw;
};

struct Picked {
    OdDbObjectIdArray path; ///< From the entity outwards.
    const OdGiDrawable* transient;
    int64_t marker;
    OdGeMatrix3d toWorld;
};

/// Points are in the view's world.
std::vector<Picked> pick(OdGsView& view, const std::vector<OdGePoint2d>& points,
                         OdGsView::SelectionMode mode = OdGsView::kCrossing, uint32_t answer = 0);
/// The innermost entity of each.
OdDbObjectIdArray entitiesOf(const std::vector<Picked>& picked);
