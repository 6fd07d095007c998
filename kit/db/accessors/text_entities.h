#pragma once

#include "kit/db/accessors/shape_entities.h"
#include "kit/db/records/texts.h"

class OdDbText : public OdDbEntity {
    OD_DB_CLASS(OdDbText, OdDbEntity, "AcDbText", TextData);

    /// Of a multiline attribute: its paragraph, with codes.
    OdString textString() const;
    void setTextString(const OdString& text);
    OdGePoint3d position() const;
    void setPosition(const OdGePoint3d& position);
    OdGePoint3d alignmentPoint() const;
    double height() const { return data().height; }
    void setHeight(double height) { edit()->height = height; }
    double rotation() const { return data().rotation; }
    double oblique() const { return data().oblique; }
    double widthFactor() const { return data().widthFactor; }
    OdGeVector3d normal() const { return data().normal; }
    double thickness() const { return data().thickness; }
    TextData::HorizontalMode horizontalMode() const { return data().horizontalMode; }
    TextData::VerticalMode verticalMode() const { return data().verticalMode; }
    bool isMirroredInX() const { return data().generation & TextData::MirroredInX; }
    bool isMirroredInY() const { return data().generation & TextData::MirroredInY; }
    OdDbObjectId textStyle() const { return data().style; }
};

class OdDbAttribute : public OdDbText {
    OD_DB_CLASS(OdDbAttribute, OdDbText, "AcDbAttribute", AttributeData);

    OdString tag() const { return data().tag; }
    bool isInvisible() const { return data().flags & Data::Invisible; }
    bool isConstant() const { return data().flags & Data::Constant; }
};

class OdDbAttributeDefinition : public OdDbText {
    OD_DB_CLASS(OdDbAttributeDefinition, OdDbText, "AcDbAttributeDefinition", AttributeDefinitionData);

    OdString tag() const { return data().tag; }
    bool isInvisible() const { return data().flags & Data::Invisible; }
    bool isConstant() const { return data().flags & Data::Constant; }
    OdString prompt() const { return data().prompt; }
};

class OdDbMText : public OdDbEntity {
    OD_DB_CLASS(OdDbMText, OdDbEntity, "AcDbMText", MTextData);

    OdString contents() const { return data().text; }
    OdGePoint3d location() const { return data().location; }
    double textHeight() const { return data().textHeight; }
    /// In the text's plane.
    double rotation() const;
    OdGeVector3d direction() const { return data().direction; }
    OdGeVector3d normal() const { return data().normal; }
    OdDbObjectId textStyle() const { return data().style; }
    /// 0 left, 1 centre, 2 right.
    int horizontalMode() const { return (data().attachment - 1) % 3; }
    /// 3 top, 2 middle, 1 bottom.
    int verticalMode() const { return 3 - (data().attachment - 1) / 3; }
    /// With columns: all of them and their gutters.
    double width() const;
    /// Raises eInvalidIndex.
    double getColumnHeight(size_t column) const;
};

/// Drawn from its stored graphics.
class OdDbArcAlignedText : public OdDbProxyEntity {
    OD_RX_CLASS(OdDbArcAlignedText, OdDbProxyEntity, "AcDbArcAlignedText");

    /// Empty when the file gave its contents in a form that we only carry.
    OdString textString() const;
};

class OdDbFcf : public OdDbEntity {
    OD_DB_CLASS(OdDbFcf, OdDbEntity, "AcDbFcf", ToleranceData);
};
