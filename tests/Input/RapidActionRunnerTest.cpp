#include "Input/RapidActionRunner.h"
#include "ActionTest.h"
#include "Base/SystemClock.h"
#include "Input/RapidTaskValidation.h"

#include <QElapsedTimer>

using namespace RapidSection;

class RapidActionRunnerTest : public ActionTest {
protected:
    RapidActionRunnerTest() {
        install("Firefox", "WebBrowser;");
        install("Notes");
        running.set({{.name = "Firefox", .identifier = "Firefox"}, {.name = "Notes", .identifier = "Notes"}}, 0);
    }

    static RapidActionSequenceModel step(const QString &type, const QString &mac, const QString &name = {},
                                         const QString &windows = {}) {
        return {.ActionType = type, .ActionName = name, .ActionShortcut = mac, .ActionShortcutWindows = windows};
    }

    // Runs a task and returns how long it took.
    Clock::Duration run(const QList<RapidActionSequenceModel> &actions) {
        const Clock::Duration start = clock.elapsed();
        runner.runRapidActions(actions);
        settle();
        return clock.elapsed() - start;
    }

    RapidActionRunner runner{worker, launcher, system, input, desktop};
};

const QString commandT = "+55:cmd +17:cmd -17:cmd -55:cmd";

TEST_F(RapidActionRunnerTest, RunsTheStepsInTheOrderOfTheirPositions) {
    QList<RapidActionSequenceModel> actions = {step(macros, "3"), step(macros, "1"), step(macros, "2"), step("?", "4"),
                                               step(macros, "0")};
    actions[0].PositionId = 3;
    actions[1].PositionId = 1;
    actions[2].PositionId = 2;
    run(actions);
    EXPECT_EQ(input.take(), "+0: -0: +1: -1: +2: -2: +3: -3:");
    EXPECT_TRUE(log.take().contains("Unknown action type: ?"));
}

TEST_F(RapidActionRunnerTest, PressesKeysAndTabs) {
    const struct {
        RapidActionSequenceModel action;
        QString pressed;
        Clock::Duration took;
    } cases[] = {
        {step(macros, "Enter"), "+36 -36", 0ms},
        {step(macros, "", "", "CTRL+C"), "+55:cmd +8:cmd -8:cmd -55:cmd", 0ms}, // a system function by then
        {step(macros, "", "Tab (X2)"), "+48: -48: +48: -48:", 600ms},
        {step(macros, "", "Tab (x0)"), "", 0ms},
        {step(systemActions, "", "Instant Voice Search"), "+48: -48:", 300ms},
        {step(macros, "cmd+c"), "", 0ms},
        {step(macros, "", "Nothing"), "", 0ms},
    };
    for (const auto &[action, pressed, took] : cases) {
        EXPECT_EQ(run({action}), took) << action.ActionName.toStdString();
        EXPECT_EQ(input.take(), pressed) << action.ActionName.toStdString();
    }
}

TEST_F(RapidActionRunnerTest, ShortensOnlyTheFirstPauseAfterOpeningAnApplication) {
    const auto open = step(applications, "", "Open Notes");
    EXPECT_EQ(run({open, step(delays, "5"), step(delays, "5")}), 5800ms);
    EXPECT_EQ(run({open, step(delays, "0.5")}), 500ms);
    EXPECT_EQ(run({open, step(delays, "abc"), step(delays, "5")}), 800ms);
    EXPECT_EQ(run({step(delays, "-5"), step(delays, "nan"), step(delays, "inf")}), 0ms);
    EXPECT_TRUE(asked().contains("activate Notes"));
}

TEST_F(RapidActionRunnerTest, GivesAnApplicationTimeToComeToTheFront) {
    running.letsActivate = false;
    EXPECT_EQ(run({step(applications, "Notes")}), 3s);
    EXPECT_EQ(run({step(applications, "Firefox")}), 0s) << "it is there";
}

TEST_F(RapidActionRunnerTest, OpensLinksAndPastesOtherText) {
    run({step(texts, "secret words")});
    EXPECT_EQ(input.take(), "paste secret words");
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("secret"));

    run({step(applications, "Notes"), step(texts, "example.com")});
    EXPECT_EQ(asked(), QStringList({"open http://example.com", "activate Notes"}));
    EXPECT_EQ(input.take(), "");

    EXPECT_EQ(run({step(applications, "Firefox"), step(texts, "chatgpt.com"), step(macros, "", "Voice Input")}),
              150ms + 620ms + 600ms);
    EXPECT_EQ(input.take(), commandT + " paste chatgpt.com +117: -117: +36: -36: +48: -48: +48: -48:");
}

TEST_F(RapidActionRunnerTest, SaysBeforehandWhatCannotRun) {
    const QString notHere = "Rapid task stopped: 'X' is not available on this Mac.",
                  notAvailable = "Rapid task stopped: 'X' is not available.";
    const struct {
        RapidActionSequenceModel action;
        QString message;
    } cases[] = {
        {step(applications, "Notes", "X"), ""},
        {step(applications, "No Such Thing", "X"), notHere},
        {step(applications, "", ""), "Rapid task stopped: 'This action' is not available on this Mac."},
        {step(systemActions, "WINDOW_SNAP_LEFT_FUNCTION", "X"), ""},
        {step(systemActions, "NO_FUNCTION", "X"), notHere},
        {step(macros, "55+8", "X"), ""},
        {step(macros, "", "X", "CTRL+C"), ""},
        {step(macros, "Forward Delete", "X"), ""},
        {step(macros, "", "Voice Input"), ""},
        {step(macros, "", "Tab (x0)"), "Rapid task stopped: 'Tab (x0)' is not available on this Mac."},
        {step(macros, "", "X"), notHere},
        {step(texts, " ", "X"), ""},
        {step(delays, "0.5", "X"), ""},
        {step(delays, "2s", "X"), notAvailable},
        {step(delays, "inf", "X"), notAvailable},
        {step("SYSTEM_ACTION", "COPY_FUNCTION", "X"), notHere},
        {step("", "", "X"), "Rapid task stopped: invalid action type."},
    };
    for (const auto &[action, message] : cases)
        EXPECT_EQ(validateRapidActions({step(delays, "1"), action}, installedApplications()), message)
            << action.ActionType.toStdString() << " " << action.ActionShortcut.toStdString();
}

TEST_F(RapidActionRunnerTest, EndsInTheMiddleOfAPauseWhenTheProgramDoes) {
    SystemClock realClock;
    QElapsedTimer timer;
    {
        SlowWorker ending(realClock);
        RapidActionRunner run{ending, launcher, system, input, desktop};
        run.runRapidActions({step(delays, "60"), step(macros, "1")});
        run.runRapidActions({step(macros, "2")});
        std::this_thread::sleep_for(20ms);
        timer.start();
    }
    EXPECT_LT(timer.elapsed(), 5000);
    EXPECT_EQ(input.take(), "");
}
