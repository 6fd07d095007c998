#pragma once

#include "kit/gs/paint/shot.h"
#include "kit/gs/view.h"

namespace gs {

/// OdGsView::select() over some shots, the topmost last.
void pick(const std::vector<Shot>& shots, OdSpan<const OdGsDCPoint> points, OdGsView::SelectionMode mode,
          const OdGiViewport& viewport, OdGsSelectionReactor& reactor);

} // namespace gs
