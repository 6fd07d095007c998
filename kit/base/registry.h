#pragma once

#include "kit/base/rx_object.h"

#include <map>
#include <mutex>

/// Objects by their exact name. Safe to use from any thread.
class OdRxDictionary : public OdRxObject {
    OD_RX_CLASS(OdRxDictionary, OdRxObject, "AcRxDictionary");

    /// Returns the object that is replaced.
    OdRxObjectPtr putAt(const OdString& name, OdRxObject* object);
    OdRxObjectPtr getAt(const OdString& name) const;
    OdRxObjectPtr remove(const OdString& name);

private:
    mutable std::mutex m_mutex;
    std::map<OdString, OdRxObjectPtr> m_objects;
};

/// The process-wide registry of services.
OdRxDictionary* odrxSysRegistry();
