/*
 * Gives typed access to dimensions, leaders and multileaders. The dimension kinds differ only in
 * class and record type and take their getters from one base, whose measurement works on whichever
 * record is behind it. Leaders stand outside that family: one is a curve with its own points and
 * variables, the other an entity whose lines and text sit in a nested context.
 */
#pragma once

#include "kit/db/accessors/text_entities.h"
#include "kit/db/dim_vars.h"
#include "kit/db/records/dimensions.h"

class OdDbDimension : public OdDbEntity {
    OD_DB_CLASS(OdDbDimension, OdDbEntity, "AcDbDimension", DimensionData);

    OdDbObjectId dimBlockId() const { return data().block; }
    OdDbObjectId dimensionStyle() const { return data().style; }
    // Worked out from the entity and its style on each call and returned by value: changing the
    // result changes neither of them, and a loop should keep one copy.
    DimVars dimVars() const { return effectiveDimVars(data(), data().style); }
    OdGePoint3d textPosition() const;
    double textRotation() const { return data().textRotation; }
    /// The override; empty means the measurement.
    OdString dimensionText() const { return data().text; }
    /// Radians for angles; lengths with DIMLFAC.
    double getMeasurement() const;
};

class OdDbRotatedDimension : public OdDbDimension {
    // Adds no getters; the class and its record type are what set this kind apart, as with the
    // other kinds below.
    OD_DB_CLASS(OdDbRotatedDimension, OdDbDimension, "AcDbRotatedDimension", RotatedDimensionData);
};

class OdDbAlignedDimension : public OdDbDimension {
    OD_DB_CLASS(OdDbAlignedDimension, OdDbDimension, "AcDbAlignedDimension", AlignedDimensionData);
};

class OdDbArcDimension : public OdDbDimension {
    OD_DB_CLASS(OdDbArcDimension, OdDbDimension, "AcDbArcDimension", ArcDimensionData);
};

class OdDbRadialDimension : public OdDbDimension {
    OD_DB_CLASS(OdDbRadialDimension, OdDbDimension, "AcDbRadialDimension", RadialDimensionData);
};

class OdDbDiametricDimension : public OdDbDimension {
    OD_DB_CLASS(OdDbDiametricDimension, OdDbDimension, "AcDbDiametricDimension", DiametricDimensionData);
};

class OdDbOrdinateDimension : public OdDbDimension {
    OD_DB_CLASS(OdDbOrdinateDimension, OdDbDimension, "AcDbOrdinateDimension", OrdinateDimensionData);
};

class OdDb2LineAngularDimension : public OdDbDimension {
    OD_DB_CLASS(OdDb2LineAngularDimension, OdDbDimension, "AcDb2LineAngularDimension", Angular2LineDimensionData);
};

class OdDb3PointAngularDimension : public OdDbDimension {
    OD_DB_CLASS(OdDb3PointAngularDimension, OdDbDimension, "AcDb3PointAngularDimension", Angular3PointDimensionData);
};

class OdDbRadialDimensionLarge : public OdDbDimension {
    OD_DB_CLASS(OdDbRadialDimensionLarge, OdDbDimension, "AcDbRadialDimensionLarge", RadialLargeDimensionData);
};

class OdDbLeader : public OdDbCurve {
    OD_DB_CLASS(OdDbLeader, OdDbCurve, "AcDbLeader", LeaderData);

    // Valid indexes for vertexAt() run from 0 to one below this count.
    size_t numVertices() const { return data().points.size(); }
    /// Raises eInvalidIndex.
    OdGePoint3d vertexAt(size_t index) const;
    bool isSplined() const { return data().splined; }
    bool hasArrowHead() const { return data().arrowhead; }
    // Repeats what OdDbDimension does, since a leader derives from OdDbCurve and can't inherit it.
    DimVars dimVars() const { return effectiveDimVars(data(), data().style); }
    int annoType() const { return data().annotationType; }
    OdDbObjectId annotationObjId() const { return data().annotation; }
};

class OdDbMLeader : public OdDbEntity {
    OD_DB_CLASS(OdDbMLeader, OdDbEntity, "AcDbMLeader", MLeaderData);

    // The order is fixed: contentType() casts the stored number straight to this enum, so 1 has to
    // stay the block and 2 the paragraph text. Inserting a value in between would shift the
    // meaning of stored records.
    enum ContentType { kNoneContent, kBlockContent, kMTextContent, kToleranceContent };
    ContentType contentType() const { return ContentType(data().look.contentType); }
    // Each result can be passed to vertices(); the indexes are stored values and need not run from
    // 0 without gaps.
    std::vector<int> getLeaderLineIndexes() const;
    /// From the arrow to where the lines of that side meet; empty for an unknown line.
    OdGePoint3dArray vertices(int lineIndex) const;
    /// Outside the database; null without a text.
    OdSmartPtr<OdDbMText> mtext() const;
    OdDbObjectId blockContentId() const { return data().context.block->block; }
};

/// The text of a multileader as a paragraph of its own.
MTextData paragraphOf(const MLeaderTextData& text, double textHeight);
