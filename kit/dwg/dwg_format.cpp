/*
 * Bundles recognition by file start, reading, the test of the save type, and writing.
 */
#include "kit/dwg/dwg_format.h"

#include "kit/dwg/dwg_format_p.h"

OdDbFileFormat odDwgFormat() {
    return {[](OdSpan<const uint8_t> contents) { return dwg::readFileStart(contents).has_value(); }, dwg::readDrawing,
            [](OdDb::SaveType type) { return type == OdDb::kDwg; }, dwg::writeDrawing};
}
