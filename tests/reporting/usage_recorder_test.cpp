/*
 * Compares usage reports byte for byte as they reach a local server. The first test reads the hits
 * that a restarted program sends by itself, the others build a WfGAnalytics directly. Sending goes
 * through the event loop, so the requests are looked at only after waitFor.
 */
#include "core/reporting/usage_recorder.h"
#include "core/services/settings.h"
#include "tests/core_support/application_test.h"
#include "tests/reporting/web_server.h"

#include <QRegularExpression>

namespace {

using namespace std::chrono_literals;

struct Usage : ApplicationTest {
    Usage() { server.answers["/collect"] = webAnswer({}, "200 OK", "Set-Cookie: id=1\r\n"); }

    WebServer server;
};

// The text ends in "t=", so the fields must begin with the type of the hit, as in
// "event&sc=start".
QByteArray hit(const QByteArray& id, const QByteArray& fields) {
    return "v=1&tid=T-1&cid=" + id + "&an=WrenfelCadViewer&aid=cad.viewer&av=9.3&aip=1&t=" + fields;
}

TEST_F(Usage, AStartedProgramReportsInOrderToTheConfiguredAddress) {
    // The settings are written as part of the restart, so that the hits of the start itself
    // already go to this server.
    restart([&] {
        WfSettings settings;
        settings.setValue("Reporting/trackingId", "T-1");
        settings.setValue("Addresses/usage_en", server.address("/collect"));
        settings.setValue("Addresses/usage_zh", server.address("/collect"));
    });
    getAnalytics()->trackTiming("Drawing", "Open", -5);
    const QByteArray id = getAnalytics()->clientId().toUtf8();
    EXPECT_TRUE(QRegularExpression("^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$").match(id).hasMatch());

    ASSERT_TRUE(waitFor([&] { return server.requests.size() == 4; }));
    const QList<QByteArray> expected{hit(id, "event&sc=start"), hit(id, "pageview&dl=MainWindow"),
                                     hit(id, "event&ec=UI&ea=OpenApp"), hit(id, "timing&utc=Drawing&utv=Open&utt=-5")};
    EXPECT_EQ(server.bodies(), expected);
    // The answer to /collect sets a cookie, which must not come back with a later hit.
    for (const WebServer::Request& request : server.requests)
        EXPECT_FALSE(request.header.contains("Cookie:")) << request.header.constData();
    restart();
    EXPECT_EQ(getAnalytics()->clientId().toUtf8(), id);
}

TEST_F(Usage, TheIdOfTheSystemWins) {
    // Moves the system-wide settings into the home, where the test can write them.
    QSettings::setPath(QSettings::NativeFormat, QSettings::SystemScope, home.path("etc"));
    home.write("etc/WrenfelGA.conf", "[General]\nclientId=ours\n");
    EXPECT_EQ(WfGAnalytics({}, {}).clientId(), "ours");
}

TEST_F(Usage, ManyHitsPushTheOldestOutAndASilentServerHoldsUpNoEnd) {
    WfGAnalytics recorder(server.address("/silent"), "T-1", 0ms);
    // Of 1001 hits, one more than are kept, number 0 is dropped, and number 1 arrives first. The
    // path has no answer, so a request is still open when the recorder is destroyed.
    for (int i = 0; i < 1001; ++i)
        recorder.trackEvent("UI", QString::number(i));
    ASSERT_TRUE(waitFor([&] { return !server.requests.isEmpty(); }));
    EXPECT_TRUE(server.bodies()[0].endsWith("&ea=1")) << server.bodies()[0].constData();
}

} // namespace
