#include "platform/instance_guard.h"
#include "tests/core_support/application_test.h"

#include <QSignalSpy>
#include <QThread>

namespace {

TEST(InstanceGuard, TextsWaitWholeUntilTheFirstInstanceIsReady) {
    const TemporaryHome home;
    InstanceGuard first("key");
    const QSignalSpy arrived(&first, &InstanceGuard::argumentHandedOver);
    ASSERT_TRUE(first.isFirstInstance({}));

    const QStringList texts = {"/图纸/a\" b\n.dwg", "", QString(20'000, 'x')};
    for (const QString& text : texts)
        EXPECT_FALSE(InstanceGuard("key").isFirstInstance(text));

    ASSERT_TRUE(waitFor([&] { return arrived.size() == texts.size(); }));
    for (const QString& text : texts)
        EXPECT_TRUE(arrived.contains({text}));
}

TEST(InstanceGuard, AStartDuringTheExitOfTheFirstRunsByItself) {
    const TemporaryHome home;
    auto first = std::make_unique<InstanceGuard>("key");
    ASSERT_TRUE(first->isFirstInstance({}));
    first->stopListening();
    bool runs = false;
    const std::unique_ptr<QThread> second(
        QThread::create([&] { runs = InstanceGuard("key").isFirstInstance("a.dwg"); }));
    second->start();
    EXPECT_FALSE(second->wait(50)) << "it must wait for the first to let go of the settings";
    first.reset();
    second->wait();
    EXPECT_TRUE(runs);
}

} // namespace
