// Binary files, without the sentinel that they begin with.

#include "kit/dxf/fuzz/fuzz_support.h"
#include "kit/dxf/groups/encoding.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzzDrawing(QByteArray(dxf::kBinarySentinel.data(), int(dxf::kBinarySentinel.size())) +
                       QByteArray(reinterpret_cast<const char*>(data), int(size)));
}
