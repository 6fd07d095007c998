#pragma once

#include "kit/base/string.h"
#include "kit/ge/point.h"
#include "kit/gi/style.h"

class IWfVectorizerOverride;
class OdDbDatabase;
class OdGiDrawable;
class OdGiRasterImage;
class OdGsView;

// What a transient drawable sees while it draws: thin faces over one sink.

enum OdGiFillType { kOdGiFillAlways = 1, kOdGiFillNever = 2 };
enum OdGiRegenType { kOdGiStandardDisplay = 2, kOdGiForExplode = 5, kOdGiForExtents = 7 };

/// How the next primitives look. Colours and weights pass through the view's override as they are set.
class OdGiSubEntityTraits {
public:
    virtual OdCmEntityColor trueColor() const = 0;
    virtual void setTrueColor(const OdCmEntityColor& color) = 0;
    virtual int color() const = 0;
    virtual void setColor(int index) = 0;
    virtual OdDbObjectId layer() const = 0;
    virtual void setLayer(OdDbObjectId layer) = 0;
    virtual void setLineType(OdDbObjectId linetype) = 0;
    virtual void setLineTypeScale(double scale) = 0;
    /// 1/100 mm, or 241 to 255 for 1 to 15 pixels.
    virtual void setLineWeight(int weight) = 0;
    virtual OdCmTransparency transparency() const = 0;
    virtual void setTransparency(const OdCmTransparency& transparency) = 0;
    virtual void setFillType(OdGiFillType type) = 0;
    /// Reported when one of the next primitives is hit; -1 for none.
    virtual void setSelectionMarker(int64_t marker) = 0;

protected:
    ~OdGiSubEntityTraits() = default;
};

/// The look of a drawable's text.
struct OdGiTextStyle {
    OdDbObjectId record; ///< The text style that names the fonts; null for the default font.
    double size = 1;
    double widthFactor = 1;
    double obliqueAngle = 0;
    double wideSize = 1; ///< A factor on East Asian characters.
};

class OdGiWorldGeometry {
public:
    virtual void polyline(OdSpan<const OdGePoint3d> points) = 0;
    /// Filled by the fill type, even-odd.
    virtual void polygon(OdSpan<const OdGePoint3d> points) = 0;
    virtual void path(const OdGiPath& path) = 0;
    /// Filled by the fill type.
    virtual void circle(const OdGePoint3d& center, double radius, const OdGeVector3d& normal) = 0;
    virtual void circle(const OdGePoint3d& first, const OdGePoint3d& second, const OdGePoint3d& third) = 0;
    /// Three points on a line give the polyline.
    virtual void circularArc(const OdGePoint3d& start, const OdGePoint3d& between, const OdGePoint3d& end) = 0;
    /// `raw` leaves %% codes alone.
    virtual void text(const OdGePoint3d& position, const OdGeVector3d& normal, const OdGeVector3d& direction,
                      const OdString& message, bool raw, const OdGiTextStyle& style) = 0;
    /// `origin` is the lower left corner, `u` and `v` span one pixel of the image. Without `transparent` its alpha is
    /// ignored. `fade` runs from 0 to 100.
    virtual void rasterImage(const OdGePoint3d& origin, const OdGeVector3d& u, const OdGeVector3d& v,
                             const OdGiRasterImage& image, bool transparent, double fade) = 0;
    /// How far a raw text of that style advances.
    virtual double textWidth(const OdString& message, const OdGiTextStyle& style) = 0;
    /// Another drawable: a transient one or an entity, in a database or not.
    virtual void draw(const OdGiDrawable* drawable) = 0;
    virtual void pushModelTransform(const OdGeMatrix3d& matrix) = 0;
    virtual void popModelTransform() = 0;

protected:
    ~OdGiWorldGeometry() = default;
};

class OdGiViewportGeometry : public OdGiWorldGeometry {
public:
    virtual void polylineEye(OdSpan<const OdGePoint3d> points) = 0;
    virtual void polygonEye(OdSpan<const OdGePoint3d> points) = 0;

protected:
    ~OdGiViewportGeometry() = default;
};

/// The camera of the view that is drawn or picked in. The eye's origin is the target; z points to the viewer.
class OdGiViewport {
public:
    virtual OdGeMatrix3d getWorldToEyeTransform() const = 0;
    virtual OdGeMatrix3d getEyeToWorldTransform() const = 0;
    /// Pixels per drawing unit in x and y at a point of the world.
    virtual OdGePoint2d getNumPixelsInUnitSquare(const OdGePoint3d& point) const = 0;
    virtual bool isPerspective() const = 0;
    /// Shrinks a point in eye coordinates by its distance; false for one behind the camera.
    virtual bool doPerspective(OdGePoint3d& point) const = 0;
    virtual OdGsView* gsView() const = 0;

protected:
    ~OdGiViewport() = default;
};

class OdGiCommonDraw {
public:
    virtual OdGiSubEntityTraits& subEntityTraits() = 0;
    virtual OdDbDatabase* database() const = 0;
    /// The view's override, or null.
    virtual IWfVectorizerOverride* vectorizerOverride() const = 0;

protected:
    ~OdGiCommonDraw() = default;
};

class OdGiWorldDraw : public OdGiCommonDraw {
public:
    virtual OdGiWorldGeometry& geometry() = 0;

protected:
    ~OdGiWorldDraw() = default;
};

class OdGiViewportDraw : public OdGiCommonDraw {
public:
    virtual OdGiViewportGeometry& geometry() = 0;
    virtual const OdGiViewport& viewport() const = 0;

protected:
    ~OdGiViewportDraw() = default;
};
