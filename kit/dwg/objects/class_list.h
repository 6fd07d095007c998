#pragma once

#include "kit/db/records/record.h"
#include "kit/dwg/container/container.h"

namespace dwg {

class FieldReader;
class FieldWriter;

/// One entry of a file's list of classes. Objects name their class by its number.
struct FileClass {
    uint16_t number = 0;
    ClassData data;
    uint32_t instances = 0;
    uint32_t release = 0, maintenance = 0; ///< of the program that gave the class its form
};

/// Reads from the streams of `io`. Appends to `classes`, so that those before a Damage are kept.
void readClasses(FieldReader& io, std::vector<FileClass>& classes);
void writeClasses(FieldWriter& io, const std::vector<FileClass>& classes);

} // namespace dwg
