#pragma once

#include <QString>

/// The sink of usage events. Its calls return at once and never fail.
class IWfAnalytics {
public:
    virtual ~IWfAnalytics() = default;

    virtual QString clientId() = 0;
    virtual void trackPageView(const QString& page) = 0;
    virtual void trackEvent(const QString& category, const QString& action) = 0;
    virtual void trackTiming(const QString& category, const QString& variable, int value) = 0;
};

/// Null when nothing is recorded.
IWfAnalytics* getAnalytics();
/// The caller keeps owning the sink, and sets null before it dies.
void setAnalytics(IWfAnalytics* sink);

/// Reports an event when there is a sink.
void trackUsage(const QString& category, const QString& action);
