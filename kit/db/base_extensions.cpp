#include "kit/db/base_extensions.h"

#include "kit/db/accessors/layout.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"

namespace {

template <class Extension, class Class> void setAttached(bool attach) {
    if (attach)
        Class::desc()->addX(Extension::desc(), odCreate<Extension>());
    else
        Class::desc()->delX(Extension::desc());
}

} // namespace

OdDbObjectIterator OdDbBaseDatabasePE::layers(OdRxObject* database) const {
    return OdDbObjectIterator(OdDbDatabasePtr(database)->symbols(OdDbTableType::Layer));
}

OdDbObjectIterator OdDbBaseDatabasePE::layouts(OdRxObject* database) const {
    return OdDbObjectIterator(OdDbDatabasePtr(database)->layouts());
}

OdDbObjectIterator OdDbBaseDatabasePE::visualStyles(OdRxObject* database) const {
    OdDbObjectIdArray styles;
    if (const auto* dictionary = OdDbDatabasePtr(database)->getVisualStyleDictionaryId().data<DictionaryData>())
        for (const DictionaryData::Entry& entry : dictionary->entries)
            if (entry.object.data<VisualStyleData>())
                styles.push_back(entry.object);
    return OdDbObjectIterator(std::move(styles));
}

OdDbObjectId OdDbBaseDatabasePE::currentLayoutId(OdRxObject* database) const {
    return OdDbDatabasePtr(database)->currentLayoutId();
}

OdDbObjectId OdDbBaseDatabasePE::findLayoutNamed(OdRxObject* database, const OdString& name) const {
    return OdDbDatabasePtr(database)->findLayout(name);
}

void OdDbBaseDatabasePE::setCurrentLayout(OdRxObject* database, const OdString& name) const {
    OdDbDatabasePtr(database)->setCurrentLayout(findLayoutNamed(database, name));
}

OdString OdDbBaseDatabasePE::getFilename(OdRxObject* database) const {
    return OdDbDatabasePtr(database)->getFilename();
}

OdString OdDbBaseLayoutPE::name(OdRxObject* layout) const {
    return OdSmartPtr<OdDbLayout>(layout)->getLayoutName();
}

bool OdDbBaseLayoutPE::isModelLayout(OdRxObject* layout) const {
    return OdSmartPtr<OdDbLayout>(layout)->isModelLayout();
}

OdString OdDbBaseLayerPE::name(OdRxObject* layer) const {
    return OdSmartPtr<OdDbLayerTableRecord>(layer)->getName();
}

bool OdDbBaseLayerPE::isOff(OdRxObject* layer) const {
    return OdSmartPtr<OdDbLayerTableRecord>(layer)->isOff();
}

bool OdDbBaseLayerPE::isFrozen(OdRxObject* layer) const {
    return OdSmartPtr<OdDbLayerTableRecord>(layer)->isFrozen();
}

void OdDbBaseLayerPE::setIsOff(OdRxObject* layer, bool off) const {
    OdSmartPtr<OdDbLayerTableRecord>(layer)->setIsOff(off);
}

void OdDbBaseLayerPE::setIsFrozen(OdRxObject* layer, bool frozen) const {
    OdSmartPtr<OdDbLayerTableRecord>(layer)->setIsFrozen(frozen);
}

OdString OdDbBaseVisualStylePE::name(OdRxObject* style) const {
    return OdSmartPtr<OdDbVisualStyle>(style)->name();
}

bool OdDbBaseVisualStylePE::isInternalUseOnly(OdRxObject* style) const {
    return OdSmartPtr<OdDbVisualStyle>(style)->isInternalUseOnly();
}

void odDbAttachBaseExtensions(bool attach) {
    setAttached<OdDbBaseDatabasePE, OdDbDatabase>(attach);
    setAttached<OdDbBaseLayoutPE, OdDbLayout>(attach);
    setAttached<OdDbBaseLayerPE, OdDbLayerTableRecord>(attach);
    setAttached<OdDbBaseVisualStylePE, OdDbVisualStyle>(attach);
}
