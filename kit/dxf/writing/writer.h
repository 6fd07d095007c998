/*
 * Offers the call that writes a job's drawing as DXF.
 */
#pragma once

struct OdDbWriteJob;

namespace dxf {

void writeDrawing(const OdDbWriteJob& job);

} // namespace dxf
