#pragma once

#include "kit/gi/entities/text_drawing_p.h"

/// The end of a dimension line or leader: the drawing's block, or a standard shape where that is missing or empty.
class Arrowhead {
public:
    /// A null block is the filled arrow.
    Arrowhead(OdDbObjectId block, double size);
    static Arrowhead tick(double size);

    /// How far before the tip the line ends. Ticks and small dots sit on the line, and give 0.
    double length() const;
    /// The tip is at the plane's origin and points along its x axis.
    void draw(Painter& painter, const TextPlane& plane, const OdGiStyle& style) const;

private:
    OdDbObjectId m_block;
    QString m_name; ///< In capitals, without its underscore.
    double m_size;
};
