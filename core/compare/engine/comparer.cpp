#include "core/compare/engine/comparer.h"

WfDiffResult WfDrawingComparer::run(OdDbHostAppProgressMeter*) const {
    return {};
}
