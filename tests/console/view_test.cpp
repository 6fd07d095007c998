/*
 * Checks what commands show in a view while they wait for input, and that it is gone once they
 * end. The fixture's recording views stand in for real ones; acts queued with atWait run inside
 * the waits of the command started after them.
 */
#include "kit/db/records/curves.h"
#include "kit/ed/graph_tracker.h"
#include "tests/console/recording_view.h"
#include "tests/core_support/console_test.h"

#include <QLineEdit>

namespace {

class InView : public ConsoleTest {
protected:
    RecordingViews views;
};

TEST_F(InView, ATrackerIsShownForItsRequestOnlyAndSurvivesNestedOnes) {
    OdGiDrawablePtr frame;
    const auto shown = [] { return odCast<GraphTrackerBase>(tab().commandState().tracker.get()); };
    define("corners", [](auto& context) {
        context.userIO().getPoint("");
        context.userIO().getPoint("", OdEd::kGptRectFrame);
    });
    // The words 1,1 answer the first point, so this runs in the second request and starts a nested
    // command there.
    atWait([&] {
        frame = shown()->drawable();
        console().executeCommand("corners 5,5");
    });
    atWait([&] {
        EXPECT_EQ(shown()->basePoint(), OdGePoint3d(5, 5, 0));
        tab().cancelCommand();
    });
    // The inner command is cancelled and the outer wait is back. A successful erase proves that
    // the frame is in the view, so it is added again.
    atWait([&] {
        EXPECT_EQ(shown()->drawable(), frame.get());
        EXPECT_TRUE(views.gsView->erase(frame));
        views.gsView->add(frame, views.model);
        tab().cancelCommand();
    });
    console().executeCommand("corners 1,1");
    EXPECT_EQ(notes, "corners(corners(cancel)cancel)");
    EXPECT_FALSE(views.gsView->erase(frame));
    EXPECT_FALSE(shown());
}

TEST_F(InView, AStringTrackerSeesTheTypingAndMayOutliveItsView) {
    struct Tracker : OdEdStringTracker {
        int addDrawables(OdGsView*) override { return log += "add ", 1; }
        void removeDrawables(OdGsView*) override { log += "remove"; }
        void setValue(const QString& text) override { log += text + u' '; }
        void setCursor(bool) override {}
        QString log;
    };
    OdStaticRxObject<Tracker> tracker;
    define("text", [&](auto& context) { context.userIO().getString("", 0, {}, {}, &tracker); });
    atWait([this] {
        commandLine().setText("a");
        // The view goes away in mid-request; the tracker must still get "ab" and its removal.
        views.gsView = nullptr;
        type("ab");
    });
    console().executeCommand("text");
    // Text set after the request must not reach the tracker's log.
    commandLine().setText("later");
    EXPECT_EQ(tracker.log, "add a ab remove");
}

TEST_F(InView, ACancelledSelectionLeavesNothingHighlighted) {
    const OdDbObjectId line = drawing->appendEntity(drawing->getModelSpaceId(), LineData());
    atWait([this] {
        EXPECT_EQ(views.highlighted, 1);
        tab().cancelCommand();
    });
    // The handle is passed in hexadecimal.
    console().executeCommand("handle " + QString::number(line.handle(), 16));
    EXPECT_EQ(views.highlighted, 0);
}

} // namespace
