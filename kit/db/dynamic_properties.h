#pragma once

#include "kit/db/res_buf.h"

/// The dynamic block behind a reference, which shows an anonymous copy of it once its properties were changed; null for
/// an ordinary block.
OdDbObjectId dynamicBlockOf(const struct BlockReferenceData& reference);

class OdDbDynBlockReference {
public:
    explicit OdDbDynBlockReference(OdDbObjectId reference) : m_reference(reference) {}
    /// As dynamicBlockOf() has it.
    OdDbObjectId dynamicBlockTableRecord() const;

private:
    OdDbObjectId m_reference;
};

class OdDbDynBlockTableRecord {
public:
    explicit OdDbDynBlockTableRecord(OdDbObjectId block) : m_block(block) {}
    bool isDynamicBlock() const;

private:
    OdDbObjectId m_block;
};

/// A value that the user can set for one reference of a dynamic block.
struct OdDbDynBlockReferenceProperty {
    enum UnitsType { kNoUnits, kAngular, kDistance };
    /// The internal name of the state of a flip.
    static constexpr const char* kFlipConnection = "UpdatedFlip";

    OdString name, description;
    OdResBuf value; ///< Of kRtNone where the drawing doesn't tell it.
    UnitsType unitsType = kNoUnits;
    OdString connectionName = {}; ///< Only flips have one.
};

/// In the order of the block's parameters, as the reference has stored them; nothing is evaluated. Empty for a
/// reference to an ordinary block. `isComplete` tells whether all parameters were in a form that can be read.
std::vector<OdDbDynBlockReferenceProperty> dynamicPropertiesOf(OdDbObjectId reference, bool* isComplete = nullptr);
