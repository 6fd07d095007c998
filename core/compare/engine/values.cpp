#include "core/compare/engine/values.h"

#include "core/compare/engine/value_texts.h"

QString WfDiffText::shown() const {
    return isWord ? diffWord(source.toUtf8()) : source;
}

bool isSameValue(const WfDiffValue&, const WfDiffValue&) {
    return true;
}

WfEntityPropertySet::WfEntityPropertySet(OdDbObjectId entity) : m_entity(entity) {}
