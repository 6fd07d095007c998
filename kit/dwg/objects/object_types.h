#pragma once

#include "kit/db/exchange/file_classes.h"

namespace dwg {

/// Type codes that have no record.
constexpr uint16_t kViewportHeaderTable = 70, kViewportHeader = 71;
/// These hold nothing but their handle.
constexpr uint16_t kEmptyTable = 54, kEmptyEntry = 55;
/// Objects of a class that the writing program didn't know.
constexpr uint16_t kProxyEntity = 498, kProxyObject = 499;
constexpr uint16_t kFirstClass = 500;

/// How files name a kind of record: by a fixed type code, by an entry in their list of classes, or by either.
struct ObjectType {
    OdDbKind kind;
    uint16_t code = 0;   ///< 0: always by class
    uint8_t variant = 0; ///< see variantOf()
    OdDb::DwgVersion codeSince = OdDb::vR13;
    const FileClassRow* fileClass = nullptr;

    bool isEntity() const { return kind <= EntityData::kLastKind; }
    bool goesByClass(OdDb::DwgVersion version) const { return code == 0 || version < codeSince; }
};

/// All three give null for what has no record of its own.
const ObjectType* typeOfCode(uint16_t code);
/// References of a mechanical design program, and views derived from models: stored like ours, with a viewport behind
/// them.
bool isViewportReference(const ClassData& entry);
const ObjectType* typeOfClass(const ClassData& entry);
const ObjectType* typeOf(const ObjectData& record);

/// For the fixed codes that have no record.
ClassData classOfCode(uint16_t code);

} // namespace dwg
