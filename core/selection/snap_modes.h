#pragma once

#include "kit/db/geometry/snap_points.h"

/// The user's choice of snap modes: the option "SnapMode", read anew at each call.
int snapModeBits();
/// Stores it, and tells the snap bar and others.
void setSnapModeBits(int bits);

constexpr int modeBit(OdDb::OsnapMode mode) {
    return 1 << (mode + 1);
}
