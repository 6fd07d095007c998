#include "core/selection/snap_modes.h"

#include "core/app/iq_application.h"
#include "core/app/refresh_events.h"
#include "core/quantity/model/options.h"

int snapModeBits() {
    return WfOptions::instance()->value("SnapMode").toInt() & 0xFFFF;
}

void setSnapModeBits(int bits) {
    WfOptions::instance()->setValue("SnapMode", bits);
    getIqApplication()->refresh(RefreshEvent::appvarChanged, "osmode");
}
