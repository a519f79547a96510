/*
 * Runs the permission manager against a desktop whose answers a test can change, with a clock that
 * the test moves. An answer arrives in a later turn, which settle() or an advance of the clock
 * brings about. Some tests build further managers on the same preferences, to see what the next
 * start of the program would know.
 */
#include "App/PermissionManager.h"
#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

namespace {

struct TestPermissions : Permissions {
    std::atomic<bool> input = true;
    std::atomic<Automation::Answer> answer = Automation::Granted;
    bool wayland = false;
    std::atomic<Question> question = Question::Never;
    std::atomic<int> questions = 0;

    bool canControlInput() override { return input; }
    Automation canAutomate() override {
        ++questions;
        // The log of a failed try has to repeat this 7.
        return {answer, 7};
    }
    bool isWayland() override { return wayland; }
    Question questionForInput() override { return question; }
    void askForInput() override { input = true; }
};

} // namespace

class PermissionManagerTest : public testing::Test {
protected:
    CapturedLog log;
    TestClock clock;
    MainQueue main;
    TestPermissions desktop;
    QTemporaryDir folder;
    Preferences preferences{folder.filePath("preferences.ini")};
    PermissionManager permissions{desktop, preferences, clock, main};
};

TEST_F(PermissionManagerTest, KnowsNothingUntilTheFirstAnswerAndThenAllAtOnce) {
    QList<bool> complete;
    // Notes the state at every signal: a list of just one true means one signal, with nothing half
    // known before it.
    QObject::connect(&permissions, &PermissionManager::changed, [&] { complete += permissions.isComplete(); });
    permissions.check();
    EXPECT_FALSE(permissions.hasCompletedInitialCheck());
    settle();
    EXPECT_EQ(complete, QList<bool>({true}));
}

TEST_F(PermissionManagerTest, SaysThatTheSessionHasNoBusInsteadOfAskingOnAndOn) {
    desktop.answer = Permissions::Automation::NoBus;
    permissions.scheduleLoginCheck();
    clock.advance(2s);
    EXPECT_TRUE(permissions.hasCompletedInitialCheck() && permissions.lacksBus());
    EXPECT_FALSE(permissions.isComplete());
}

TEST_F(PermissionManagerTest, FollowsWhatIsGivenAndTakenLater) {
    desktop.answer = Permissions::Automation::Denied;
    permissions.check();
    settle();
    EXPECT_FALSE(permissions.isComplete());
    desktop.answer = Permissions::Automation::Granted;
    // Nobody calls check() again: the manager has to notice by itself, a new grant within 6 s and
    // lost input within 2 s.
    clock.advance(6s);
    EXPECT_TRUE(permissions.isComplete());
    desktop.input = false;
    clock.advance(2s);
    EXPECT_FALSE(permissions.hasAccessibility());
}

TEST_F(PermissionManagerTest, AtLoginItWaitsForTheDesktopButNotForEver) {
    desktop.answer = Permissions::Automation::Failed;
    permissions.scheduleLoginCheck();
    // The first question comes after 2 s and another every 3 s: 1 + 18 make 19. The next 3 s bring
    // the twentieth and last, after which the check counts as done.
    clock.advance(2s + 18 * 3s);
    EXPECT_EQ(desktop.questions, 19);
    EXPECT_TRUE(log.take().constLast().endsWith("System Events not ready (code 7), retry 19/20"));
    clock.advance(3s);
    EXPECT_TRUE(permissions.hasCompletedInitialCheck());
    EXPECT_FALSE(permissions.hasAutomation());
    EXPECT_TRUE(log.take().constLast().endsWith("gave up after 20 attempts"));
}

TEST_F(PermissionManagerTest, WhoGoesOnInWaylandIsNotAskedAgain) {
    desktop.input = false;
    desktop.wayland = true;
    permissions.check();
    clock.advance(2s);
    EXPECT_FALSE(permissions.isComplete());
    permissions.goOnInWayland();
    EXPECT_TRUE(permissions.isComplete());
    EXPECT_FALSE(permissions.hasAccessibility());

    preferences.clear(); // as every sync does
    // A new manager still knows the choice, so it must be kept where clear() doesn't reach.
    EXPECT_TRUE(PermissionManager(desktop, preferences, clock, main).hasEnoughInput());
    // The choice counts in Wayland alone: in another session the lack of input matters again.
    desktop.wayland = false;
    EXPECT_FALSE(permissions.hasEnoughInput());
}

TEST_F(PermissionManagerTest, WhoStartsTheProgramAnewCanLetTheDesktopAsk) {
    desktop.input = false;
    desktop.wayland = true;
    desktop.question = Permissions::Question::Once;
    preferences.setValue("computer/goesOnInWayland", true);
    PermissionManager atLogin(desktop, preferences, clock, main);
    atLogin.scheduleLoginCheck();
    clock.advance(2s);
    // With the choice stored, a start at login is content; check() below isn't, as long as the
    // desktop can still put its question.
    EXPECT_TRUE(atLogin.isComplete());

    PermissionManager byHand(desktop, preferences, clock, main);
    byHand.check();
    settle();
    EXPECT_FALSE(byHand.isComplete());
    EXPECT_TRUE(byHand.canAskForInput());
    byHand.goOnInWayland();
    EXPECT_TRUE(byHand.isComplete());
    byHand.offerInput();
    EXPECT_FALSE(byHand.isComplete()) << "who opens the window again may think otherwise";
    EXPECT_TRUE(PermissionManager(desktop, preferences, clock, main).hasEnoughInput()) << "or close it, and log in anew";
    byHand.askForInput();
    clock.advance(2s);
    // Input is there by now, so the offer reopens nothing.
    byHand.offerInput();
    EXPECT_TRUE(byHand.isComplete());
}
