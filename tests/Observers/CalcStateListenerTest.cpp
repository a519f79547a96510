#include "Observers/CalcStateListener.h"
#include "ObserverTest.h"
#include "support/TestRunningApplications.h"

class CalcStateListenerTest : public ObserverTest {
protected:
    void show(const QList<RunningApplication> &applications, qsizetype front) {
        running.set(applications, front);
        settle();
    }

    static QByteArray message(const QByteArray &state) {
        return R"({"dataType":"calcState","method":"update","state":")" + state + "\"}";
    }

    const RunningApplication other = {.name = "Notes", .identifier = "notes", .hasVisibleWindow = true};
    const RunningApplication calculator = {
        .name = "Calculator", .identifier = "calc", .categories = {"Calculator"}, .hasVisibleWindow = true};
    const RunningApplication minimized = {.name = "Calculator", .identifier = "calc", .categories = {"Calculator"}};

    TestRunningApplications running;
    CalcStateListener listener{hub, clock, main, running};
};

TEST_F(CalcStateListenerTest, TellsOfEachChangeOnce) {
    running.set({other}, 0);
    listener.start();
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"[CalcListener] Started — running=false | focused=false | minimized=false"}));
    const struct {
        const char *what;
        QList<RunningApplication> applications;
        qsizetype front;
        const char *state; // none: nothing is sent
    } steps[] = {
        {"started in front", {other, calculator}, 1, "open"},
        {"left", {other, calculator}, 0, "closed"},
        {"minimized behind another", {other, minimized}, 0, nullptr},
        {"restored", {other, calculator}, 1, "open"},
        {"minimized", {other, minimized}, 0, "closed"},
        {"back", {other, calculator}, 1, "open"},
        {"quit", {other}, 0, "closed"},
        {"started behind another", {other, calculator}, 0, "open"},
        {"looked at", {other, calculator}, 1, nullptr},
        {"minimized, and nothing else in front", {minimized}, -1, "closed"},
        {"quit then", {}, -1, nullptr},
    };
    for (const auto &[what, applications, front, state] : steps) {
        show(applications, front);
        clock.advance(600ms);
        EXPECT_EQ(take(), state ? QList<QByteArray>({message(state)}) : QList<QByteArray>()) << what;
    }
    listener.stop();
    show({calculator}, 0);
    EXPECT_EQ(take(), QList<QByteArray>());
}

TEST_F(CalcStateListenerTest, KnowsNothingOfWhatADeviceSawThatWasAway) {
    running.set({other, calculator}, 1);
    listener.start();
    show({other, calculator}, 0);
    EXPECT_EQ(take(), QList<QByteArray>({message("closed")}));
    hub.setReceiverActive(ReceiverType::usb, false);
    show({other, calculator}, 1);
    hub.setReceiverActive(ReceiverType::usb, true);
    show({other, calculator}, 0);
    EXPECT_EQ(take(), QList<QByteArray>({message("closed")}));
}

TEST_F(CalcStateListenerTest, NeedsOnlyTheOneInFront) {
    running.areAllKnown = false;
    listener.start();
    show({other, calculator}, 1);
    EXPECT_EQ(take(), QList<QByteArray>({message("open")}));
    show({other, calculator}, 0);
    EXPECT_EQ(take(), QList<QByteArray>({message("closed")}));
}
