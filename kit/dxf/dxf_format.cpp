#include "kit/dxf/dxf_format.h"

#include "kit/dxf/groups/scanner.h"
#include "kit/dxf/reading/reader.h"
#include "kit/dxf/writing/writer.h"

OdDbFileFormat odDxfFormat() {
    return {dxf::looksLikeDxf, dxf::readDrawing,
            [](OdDb::SaveType type) { return type == OdDb::kDxf || type == OdDb::kDxb; }, dxf::writeDrawing};
}
