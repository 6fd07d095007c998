#pragma once

#include "core/compare/engine/result.h"

class OdDbDatabase;
class OdDbHostAppProgressMeter;

/// Compares the model spaces of two drawings: what changed from the first to the second.
///
/// It only reads records, on all processors, so neither drawing may be edited meanwhile. Any thread may run it.
class WfDrawingComparer {
public:
    WfDrawingComparer(const OdDbDatabase& first, const OdDbDatabase& second, const WfDiffOptions& options)
        : m_first(first), m_second(second), m_options(options) {}

    /// Raises OdEdCancel when the user cancels, so a result is always complete. `meter` may be null.
    WfDiffResult run(OdDbHostAppProgressMeter* meter = nullptr) const;

private:
    const OdDbDatabase &m_first, &m_second;
    const WfDiffOptions m_options;
};
