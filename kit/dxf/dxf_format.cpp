#include "kit/dxf/dxf_format.h"

#include "kit/dxf/groups/scanner.h"
#include "kit/dxf/reading/reader.h"

OdDbFileFormat odDxfFormat() {
    return {dxf::looksLikeDxf, dxf::readDrawing, [](OdDb::SaveType) { return false; }, nullptr};
}
