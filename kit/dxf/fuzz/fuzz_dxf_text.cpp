// Text files. Single records between the head of a section and its end make good seeds.

#include "kit/dxf/fuzz/fuzz_support.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzzDrawing(QByteArray(reinterpret_cast<const char*>(data), int(size)));
}
