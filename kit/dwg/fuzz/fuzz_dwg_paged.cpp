// Whole files of 2004, and of 2010 and later. Small drawings of these versions make good seeds.

#include "kit/dwg/fuzz/fuzz_support.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzzContainer(data, size, {OdDb::vR2004, OdDb::vR2010, OdDb::vR2013, OdDb::vR2018});
}
