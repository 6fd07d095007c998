/*
 * Declares the call that reads a drawing from a stream buffer into a loader.
 */
#pragma once

class OdDbLoader;
class OdStreamBuf;

namespace dxf {

void readDrawing(OdStreamBuf& stream, OdDbLoader& loader);

} // namespace dxf
