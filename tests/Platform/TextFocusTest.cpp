#include "Platform/Windows/TextFocus.h"
#include "Base/MainQueue.h"
#include "Base/SystemClock.h"
#include "support/OtherProgram.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusConnectionInterface>

namespace {

// A program that starts may have its focus before it can tell of it, so it is asked when it has come to the front.
bool isFoundWriting(TextFocus &focus, const OtherProgram &program) {
    if (!program.comesToTheFront())
        return false;
    focus.ask(program.processId());
    return waitUntil([&] { return focus.isIn(program.processId()) == true; });
}

} // namespace

TEST(TextFocus, KnowsWhetherAnotherProgramTakesText) {
    SystemClock clock;
    MainQueue main;
    const auto focus = TextFocus::create(clock, main);
    settle();
    qint64 process = 0;
    const auto becomes = [&](bool isText) { return waitUntil([&] { return focus->isIn(process) == isText; }); };
    {
        OtherProgram other("other");
        process = other.processId();
        ASSERT_TRUE(isFoundWriting(*focus, other));
        other.tell("button");
        EXPECT_TRUE(becomes(false));
        other.tell("text");
        EXPECT_TRUE(becomes(true));
    }
    EXPECT_TRUE(becomes(false)) << "it has ended";
}

TEST(TextFocus, LeavesWhatIsSelected) {
    SystemClock clock;
    MainQueue main;
    const auto focus = TextFocus::create(clock, main);
    settle();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(*focus, other));
    QProcess::execute("xdotool", {"type", "mine"});
    QProcess::execute("xdotool", {"key", "ctrl+a"});
    ASSERT_TRUE(waitUntil([&] { return other.text() == "mine"; }));
    std::thread([&] { focus->leaveSelection(other.processId()); }).join();
    QProcess::execute("xdotool", {"type", "!"});
    EXPECT_TRUE(waitUntil([&] { return other.text() == "mine!"; })) << other.text().toStdString();
}

TEST(TextFocus, AsksAProgramThatHadItsFocusBeforeWeListened) {
    SystemClock clock;
    MainQueue main;
    auto focus = TextFocus::create(clock, main);
    settle();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(*focus, other));
    focus.reset();

    focus = TextFocus::create(clock, main);
    focus->ask(other.processId());
    EXPECT_NE(focus->isIn(other.processId()), false) << "it has not answered yet";
    EXPECT_TRUE(waitUntil([&] { return focus->isIn(other.processId()) == true; }));
}

TEST(TextFocus, AsksAProgramAgainThatWasTooBusyToAnswer) {
    SystemClock time;
    TestClock clock;
    MainQueue main;
    auto focus = TextFocus::create(time, main);
    settle();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(*focus, other));
    other.setStopped(true);

    focus = TextFocus::create(clock, main);
    focus->ask(other.processId());
    clock.advance(2s);
    EXPECT_EQ(focus->isIn(other.processId()), false);
    other.setStopped(false);
    clock.advance(5s);
    EXPECT_EQ(focus->isIn(other.processId()), true);
}

TEST(TextFocus, TriesAgainWhenTheBusWasSlowToStart) {
    QDBusConnectionInterface &session = *QDBusConnection::sessionBus().interface();
    session.startService("org.a11y.Bus");
    const pid_t launcher = pid_t(session.servicePid("org.a11y.Bus").value());
    ASSERT_GT(launcher, 0);
    SystemClock clock;
    MainQueue main;
    kill(launcher, SIGSTOP);
    const auto focus = TextFocus::create(clock, main);
    settle();
    kill(launcher, SIGCONT);

    EXPECT_TRUE(isFoundWriting(*focus, OtherProgram("other")));
}
