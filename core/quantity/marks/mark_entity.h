#pragma once

#include "kit/db/drawable.h"
#include "kit/ge/extents.h"
#include "kit/gi/draw_context.h"

class WfQuantityDetailItem;
class WfQuantityDetailSubItem;
class WfQuantityMarkManager;

/// Shows one part of a measured item over the drawing. It never enters the drawing's database. The manager makes it,
/// and calls forget() before the part dies, so that a pointer which picking has kept stays harmless.
class WfQuantityEntity : public OdGiDrawable {
    OD_RX_CLASS(WfQuantityEntity, OdGiDrawable, "WfQuantityEntity");

    /// Null for a type that has no mark.
    static OdSmartPtr<WfQuantityEntity> create(WfQuantityMarkManager& manager, WfQuantityDetailSubItem& subItem,
                                               bool secondView);

    /// Null once it is forgotten.
    WfQuantityDetailSubItem* subItem() const { return m_subItem; }
    void forget() { m_subItem = nullptr; }
    /// Reads the part anew. The layers and styles that it needs are made here, never while drawing.
    void rebuild();
    /// Without the label.
    virtual OdGeExtents3d extents() const;

    uint32_t setAttributes(OdGiSubEntityTraits* traits) const override;
    bool worldDraw(OdGiWorldDraw* context) const override;

protected:
    /// Fills m_points, and what else the kind keeps.
    virtual void readGeometry() = 0;
    /// The mark's colour is set.
    virtual void draw(OdGiWorldDraw& context) const = 0;

    const WfQuantityDetailItem& item() const;
    bool isShown() const;
    bool isLit() const;
    bool isFirstPart() const;
    double number(const char* key) const;
    /// Opacity, width and line style by their keys; null takes opaque, thinnest, solid.
    void setPen(OdGiSubEntityTraits& traits, const char* opacityKey, const char* widthKey, const char* styleKey) const;
    void setLabelPen(OdGiSubEntityTraits& traits, const char* colorKey) const;
    /// Where the user has put it, or in the middle.
    void drawLabel(OdGiWorldDraw& context) const;
    OdGiTextStyle textStyle() const;
    QStringList labelLines() const;

    WfQuantityMarkManager* m_manager = nullptr;
    WfQuantityDetailSubItem* m_subItem = nullptr;
    bool m_secondView = false;
    OdGePoint3dArray m_points;

private:
    OdDbObjectId m_layer;
    mutable QString m_valueText;
};
using WfQuantityEntityPtr = OdSmartPtr<WfQuantityEntity>;
