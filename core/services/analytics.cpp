#include "core/services/analytics.h"

namespace {

IWfAnalytics* theSink = nullptr;

} // namespace

IWfAnalytics* getAnalytics() {
    return theSink;
}

void setAnalytics(IWfAnalytics* sink) {
    theSink = sink;
}

void trackUsage(const QString& category, const QString& action) {
    if (theSink)
        theSink->trackEvent(category, action);
}
