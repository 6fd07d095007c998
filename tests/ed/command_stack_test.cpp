#include "kit/ed/command_stack.h"
#include "kit/ed/ex_command_context.h"
#include "kit/ed/string_io.h"

#include <gtest/gtest.h>

namespace {

class Command : public OdEdCommand {
public:
    Command(
        const char* group, const char* name, std::function<void()> work = [] {})
        : m_group(group), m_name(name), m_work(std::move(work)) {}

    QString groupName() const override { return m_group; }
    QString globalName() const override { return m_name; }
    QString localName() const override { return "本地" + m_name; }
    void execute(OdEdCommandContext&) override { m_work(); }

private:
    QString m_group, m_name;
    std::function<void()> m_work;
};

class CommandStack : public testing::Test, public OdEdCommandStackReactor {
protected:
    CommandStack() { stack.addReactor(this); }

    void commandWillStart(OdEdCommand&, OdEdCommandContext&) override { log += "start "; }
    void commandEnded(OdEdCommand&, OdEdCommandContext&) override { log += "ended"; }
    void commandCancelled(OdEdCommand&, OdEdCommandContext&) override { log += "cancelled"; }
    void commandFailed(OdEdCommand&, OdEdCommandContext&) override { log += "failed"; }
    OdEdCommandPtr unknownCommand(const QString& name, OdEdCommandContext&) override {
        return name == u"alias" ? stack.lookupCmd("plot") : nullptr;
    }

    OdEdCommandStack stack;
    OdDbCommandContextPtr context = odCreate<ExDbCommandContext>(ExStringIO::create({}), nullptr);
    std::string log;
};

TEST_F(CommandStack, ALaterGroupHidesAnEarlierOneUntilItIsRemoved) {
    stack.addCommand(odCreate<Command>("A", "plot"));
    stack.addCommand(odCreate<Command>("B", "PLOT"));
    EXPECT_EQ(stack.lookupCmd("Plot")->groupName(), "B");
    stack.removeCmd("b", "plot");
    EXPECT_EQ(stack.lookupCmd("本地plot")->groupName(), "A");
    EXPECT_FALSE(stack.lookupCmd("本地plot", OdEdCommandStack::kGlobal));
    EXPECT_FALSE(stack.lookupCmd("_plot"));
}

TEST_F(CommandStack, TellsCancelsFromFailuresAndThrowsThemOn) {
    const std::pair<std::exception_ptr, const char*> cases[] = {
        {std::make_exception_ptr(OdEdCancel()), "start cancelled"},
        {std::make_exception_ptr(OdError(eRightClick)), "start cancelled"},
        {std::make_exception_ptr(OdError(eExtendedError)), "start failed"},
        {std::make_exception_ptr(std::bad_alloc()), "start failed"},
    };
    for (const auto& entry : cases) {
        log.clear();
        stack.addCommand(odCreate<Command>("A", "plot", [&] { std::rethrow_exception(entry.first); }));
        EXPECT_THROW(stack.executeCommand("plot", *context), std::exception);
        EXPECT_EQ(log, entry.second);
    }
}

TEST_F(CommandStack, RunsWhatAReactorOffersForAnUnknownNameEvenIfItRemovesItself) {
    stack.addCommand(odCreate<Command>("A", "plot", [this] { stack.removeCmd("A", "plot"); }));
    stack.executeCommand("nonsense", *context);
    EXPECT_EQ(log, "");
    stack.executeCommand("alias", *context);
    EXPECT_EQ(log, "start ended");
}

} // namespace
