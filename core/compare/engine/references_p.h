#pragma once

#include "core/compare/engine/kinds_p.h"

namespace WfDiffTr {

/// What differs from reference to reference: its attributes, and its values of a dynamic block's properties.
struct NamedValues {
    std::vector<WfEntityPropertySet::NamedValue> values;
    bool isComplete = true; ///< Some files keep parameters of dynamic blocks in a form that can't be read.
};

/// Those of the block's definitions, then those without a definition.
NamedValues attributesOf(const Subject& reference);
NamedValues dynamicValuesOf(const Subject& reference);

/// Names may repeat: the n-th value of a name belongs to the n-th of that name on the other side, which is null when
/// there is none.
const WfDiffText* partnerOf(const std::vector<WfEntityPropertySet::NamedValue>& values, size_t index,
                            const std::vector<WfEntityPropertySet::NamedValue>& others);

/// What the options select of the named values.
struct NamedSelection {
    explicit NamedSelection(const WfDiffOptions& options);

    bool areEqual(const Subject& a, const Subject& b) const;
    void addTo(EntityHash& hash, const Subject& reference) const;

    bool attributes, dynamicValues;
};

} // namespace WfDiffTr
