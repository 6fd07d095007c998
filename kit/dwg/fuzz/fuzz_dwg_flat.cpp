// Whole files of R13 to 2000. Small drawings of these versions make good seeds.

#include "kit/dwg/fuzz/fuzz_support.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzzContainer(data, size, {OdDb::vR13, OdDb::vR14, OdDb::vR2000});
}
