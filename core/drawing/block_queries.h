#pragma once

// What recognition, comparison and the adjustments need to know of block references and hatches.

#include "kit/db/object_id.h"

#include <QList>
#include <QPolygonF>
#include <QString>

class OdResBuf;
struct HatchData;
struct OdDbDynBlockReferenceProperty;

/// A named value of a block reference.
struct WfBlockPropertyValue {
    QString name, value, defaultValue, description;
};

/// The block that the user defined, where the reference shows an anonymous copy of it; null for an ordinary block.
OdDbObjectId dynamicBlockDefinition(OdDbObjectId reference);
/// That definition, else the block that the reference names.
OdDbObjectId effectiveBlockId(OdDbObjectId reference);

/// One for each attribute definition of the block, with the reference's own text where it has one.
QList<WfBlockPropertyValue> blockAttributeDefinitions(OdDbObjectId reference);

/// The values that the user can set for a reference of a dynamic block; empty for any other.
QList<WfBlockPropertyValue> dynamicBlockProperties(OdDbObjectId reference);
/// Angles are in degrees.
QString dynamicPropertyValueText(const OdDbDynBlockReferenceProperty& property, const OdResBuf& value);

/// One polygon for each loop, in the hatch's plane. Arcs become 24 points; ellipses and splines are left out.
QList<QPolygonF> hatchLoopsToPolygons(const HatchData& hatch);
