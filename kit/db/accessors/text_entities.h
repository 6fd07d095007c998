#pragma once

#include "kit/db/accessors/entity.h"
#include "kit/db/records/shapes.h"
#include "kit/db/records/texts.h"

class OdDbText : public OdDbEntity {
    OD_DB_CLASS(OdDbText, OdDbEntity, "AcDbText", TextData);

    /// Of a multiline attribute: its paragraph, with codes.
    OdString textString() const;
};

class OdDbProxyEntity : public OdDbEntity {
    OD_DB_CLASS(OdDbProxyEntity, OdDbEntity, "AcDbProxyEntity", ProxyEntityData);
};

/// Drawn from its stored graphics.
class OdDbArcAlignedText : public OdDbProxyEntity {
    OD_RX_CLASS(OdDbArcAlignedText, OdDbProxyEntity, "AcDbArcAlignedText");

    /// Empty when the file gave its contents in a form that we only carry.
    OdString textString() const;
};
