#include "core/selection/snap_modes.h"

#include "core/services/iq_application.h"
#include "core/services/options.h"
#include "core/services/refresh_events.h"

int snapModeBits() {
    return WfOptions::instance()->value("SnapMode").toInt() & 0xFFFF;
}

void setSnapModeBits(int bits) {
    WfOptions::instance()->setValue("SnapMode", bits);
    getIqApplication()->refresh(RefreshEvent::appvarChanged, "osmode");
}
