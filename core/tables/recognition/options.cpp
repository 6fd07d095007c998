/*
 * Sets a wider tolerance, assigns texts by overlap and drops outsized ones; other defaults stay.
 */
#include "core/tables/recognition/options.h"

WfTableIdentifyOptions vardellOrmTableOptions() {
    WfTableIdentifyOptions options;
    options.tolerance = 0.6000000000000001;
    options.textInCellMode = WfTableIdentifyOptions::kMostlyInside;
    options.textHeightOutlierFactor = 6;
    return options;
}
