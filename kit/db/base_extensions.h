#pragma once

// Protocol extensions for code that holds a drawing or its objects as plain OdRxObjects:
//     if (const auto extension = OdDbBaseDatabasePE::cast(object)) extension->layers(object);
// Each raises OdError_NotThatKindOfClass for an object of another class than the one that it is attached to.

#include "kit/db/accessors/object.h"

class OdDbBaseDatabasePE : public OdRxObject {
    OD_RX_CLASS(OdDbBaseDatabasePE, OdRxObject, "OdDbBaseDatabasePE");

    /// In table order.
    OdDbObjectIterator layers(OdRxObject* database) const;
    /// In tab order.
    OdDbObjectIterator layouts(OdRxObject* database) const;
    OdDbObjectIterator visualStyles(OdRxObject* database) const;
    OdDbObjectId currentLayoutId(OdRxObject* database) const;
    OdDbObjectId findLayoutNamed(OdRxObject* database, const OdString& name) const;
    /// Raises eKeyNotFound.
    void setCurrentLayout(OdRxObject* database, const OdString& name) const;
    OdString getFilename(OdRxObject* database) const;
};

class OdDbBaseLayoutPE : public OdRxObject {
    OD_RX_CLASS(OdDbBaseLayoutPE, OdRxObject, "OdDbBaseLayoutPE");

    OdString name(OdRxObject* layout) const;
    bool isModelLayout(OdRxObject* layout) const;
};

class OdDbBaseLayerPE : public OdRxObject {
    OD_RX_CLASS(OdDbBaseLayerPE, OdRxObject, "OdDbBaseLayerPE");

    OdString name(OdRxObject* layer) const;
    bool isOff(OdRxObject* layer) const;
    bool isFrozen(OdRxObject* layer) const;
    void setIsOff(OdRxObject* layer, bool off) const;
    void setIsFrozen(OdRxObject* layer, bool frozen) const;
};

class OdDbBaseVisualStylePE : public OdRxObject {
    OD_RX_CLASS(OdDbBaseVisualStylePE, OdRxObject, "OdDbBaseVisualStylePE");

    OdString name(OdRxObject* style) const;
    bool isInternalUseOnly(OdRxObject* style) const;
};

/// Called by odInitialize() and odUninitialize().
void odDbAttachBaseExtensions(bool attach);
