#pragma once

#include "kit/base/color.h"
#include "kit/db/drawable.h"
#include "kit/ge/extents.h"
#include "kit/gs/model.h"

class OdGsView;

/// A frame around something in a view, such as a text that was found. It keeps its colour in a grey drawing, and lies
/// over it. Whoever shows it takes it away again.
class WfRectangleDrawable : public OdGiDrawable {
public:
    static OdSmartPtr<WfRectangleDrawable> createObject(OdGsModel* model);

    /// In the codes of entities' line weights; negative ones as in OdGiSubEntityTraits.
    void setLineWidth(int width);
    void setColor(OdCmEntityColor color);
    /// Each side of the box moves outward by `factor` times its size.
    void setExtents(const OdGeExtents3d& box, double factor = 0);
    void addToView(OdGsView& view);
    void removeFromView(OdGsView& view);

    bool worldDraw(OdGiWorldDraw* context) const override;

private:
    void redraw();

    OdSmartPtr<OdGsModel> m_model;
    OdGeExtents3d m_box;
    OdCmEntityColor m_color = OdCmEntityColor::fromIndex(1);
    int m_lineWidth = 0;
};
