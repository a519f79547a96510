/*
 * Runs rapid tasks, which are lists of steps, with test doubles for the desktop, the running
 * programs, the input and the clock. run() hands the steps to the runner and waits for it;
 * input.take(), asked() and stopped then tell what was typed, what was requested and why a task
 * ended. The whenAsked hooks change the world while a task is under way, for example by bringing a
 * program to the front after some seconds. Hooks and fields keep their values between runs of one
 * test, so a later run depends on what earlier lines have set.
 */
#include "Input/RapidActionRunner.h"
#include "ActionTest.h"
#include "Base/SystemClock.h"
#include "Input/RapidTaskValidation.h"

#include <QProcess>

#include <unistd.h>

using namespace RapidSection;

class RapidActionRunnerTest : public ActionTest {
protected:
    RapidActionRunnerTest() {
        installEntry("Firefox", "Name=Firefox\nExec=true %u\nCategories=WebBrowser;");
        // Makes Firefox the handler of https links, which is how the runner finds the browser when
        // no opened program can take the link.
        writeFile(qEnvironmentVariable("XDG_CONFIG_HOME") + "/mimeapps.list",
                  "[Default Applications]\nx-scheme-handler/https=Firefox.desktop\n");
        install("Notes");
        // Firefox is at index 0 and in front, Notes at index 1. The tests below use these indexes
        // directly, and programs they add start at index 2.
        running.set({{.name = "Firefox", .identifier = "Firefox", .categories = {"WebBrowser"}},
                     {.name = "Notes", .identifier = "Notes"}},
                    0);
    }

    // The shortcut comes before the name, since many steps need nothing else. The name is what
    // messages to the person show.
    static RapidActionSequenceModel step(const QString &type, const QString &mac, const QString &name = {},
                                         const QString &windows = {}) {
        return {.ActionType = type, .ActionName = name, .ActionShortcut = mac, .ActionShortcutWindows = windows};
    }

    // Runs a task and returns how long it took.
    Clock::Duration run(const QList<RapidActionSequenceModel> &actions) {
        // The simulated clock is read here, so tests can expect exact durations, and a wait of 30s
        // does not hold up the test run.
        const Clock::Duration start = clock.elapsed();
        runner.runRapidActions(actions, [this](const QString &message) { stopped += message; });
        settle();
        return clock.elapsed() - start;
    }

    // Grows over several runs in a test, so it is emptied with std::exchange or clear() where a
    // later run needs a fresh look.
    QStringList stopped;
    RapidActionRunner runner{worker, launcher, system, input, textFocus};
};

TEST_F(RapidActionRunnerTest, RunsTheStepsInTheOrderOfTheirPositions) {
    // The list is out of order on purpose. The steps without a position come before position 1, so
    // key 0 is pressed first. The unknown type is logged and skipped, and the task goes on.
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
    // An empty shortcut makes the runner fall back on the Windows shortcut or the name. The count
    // in "Tab (X2)" is read in either case of the letter, and zero presses nothing. What cannot be
    // resolved, such as "cmd+c", presses no key either.
    const struct {
        RapidActionSequenceModel action;
        QString pressed;
    } cases[] = {
        {step(macros, "Enter"), "+36 -36"},
        {step(macros, "", "", "CTRL+C"),
         "+55:cmd +8:cmd -8:cmd -55:cmd"}, // was made a system function before it was run
        {step(macros, "", "Tab (X2)"), "+48: -48: +48: -48:"},
        {step(macros, "", "Tab (x0)"), ""},
        {step(systemActions, "", "Instant Voice Search"), "+48: -48:"},
        {step(macros, "cmd+c"), ""},
        {step(macros, "", "Nothing"), ""},
    };
    for (const auto &[action, pressed] : cases) {
        run({action});
        EXPECT_EQ(input.take(), pressed) << action.ActionName.toStdString();
    }
}

TEST_F(RapidActionRunnerTest, ShortensOnlyTheFirstPauseAfterOpeningAnApplication) {
    const auto open = step(applications, "", "Open Notes");
    // The first pause is cut from 5s to 800ms and the second runs in full: 800 + 5000 = 5800ms.
    EXPECT_EQ(run({open, step(delays, "5"), step(delays, "5")}), 5800ms);
    // The cut is an upper limit, so a pause that is already shorter keeps its length.
    EXPECT_EQ(run({open, step(delays, "0.5")}), 500ms);
    // A pause that is no number takes no time and does not use up the cut, which then falls to the
    // 5s behind it.
    EXPECT_EQ(run({open, step(delays, "abc"), step(delays, "5")}), 800ms);
    // A key between opening and pause ends the cut. The keys may take time too, so this asks for
    // at least 5s.
    EXPECT_GE(run({open, step(macros, "1"), step(delays, "5")}), 5s);
    EXPECT_EQ(run({step(delays, "-5"), step(delays, "nan"), step(delays, "inf")}), 0ms);
    EXPECT_TRUE(asked().contains("activate Notes"));
}

TEST_F(RapidActionRunnerTest, StopsWhenTheApplicationThatItOpensIsNotInFront) {
    install("Late");
    running.letsActivate = false;
    const QString gone = "Rapid task stopped: 'Open X' is not available on this Mac.";
    // Installed programs that never come to the front are waited for 30s. One that is not
    // installed stops the task at once. The text and key behind it must not reach whatever is in
    // front instead.
    for (const auto &[application, waited] : {std::pair("Notes", 30s), {"Late", 30s}, {"No Such Thing", 0s}}) {
        EXPECT_EQ(run({step(applications, application, "Open X"), step(texts, "secret"), step(macros, "55+1")}),
                  waited);
        EXPECT_EQ(input.take(), "") << application;
        EXPECT_EQ(std::exchange(stopped, {}), QStringList(gone)) << application;
    }
    EXPECT_EQ(run({step(applications, "Firefox"), step(texts, "secret")}), 0s) << "it is there";
    EXPECT_EQ(input.take(), "paste secret");

    // The second step calls this hook, which puts Notes in front after Firefox had been found
    // there. The runner must look again before it pastes, or the secret would land in Notes.
    desktop.whenAsked = [this](const QString &) { running.front = 1; }; // as if the application ended meanwhile
    run({step(applications, "Firefox", "Open X"), step(systemActions, "NIGHT_MODE_ON_FUNCTION"),
         step(texts, "secret")});
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(stopped, QStringList(gone));
}

TEST_F(RapidActionRunnerTest, PastesUntilTheProgramThatItHasOpenedTakesTheText) {
    // The first two pastes go unfetched, so "a" is pasted three times before it is taken. By then
    // the program is known to take text, and "b" needs one paste.
    input.unfetched = 2;
    run({step(applications, "Notes"), step(texts, "a"), step(texts, "b")});
    EXPECT_EQ(input.take(), "paste a paste a paste a paste b");
    // A later step of this task pastes by itself, so the clipboard is kept before the text goes
    // through it. Otherwise that step would paste "a" and not what the person had copied.
    run({step(texts, "a"), step(macros, "55+9"), step(texts, "b")});
    EXPECT_EQ(input.take(), "keep paste a +55:cmd +9:cmd -9:cmd -55:cmd paste b") << "\"Paste\" means what was copied";
    for (const char *pasting : {"54+9", "59+9", "PASTE_FUNCTION"}) {
        run({step(texts, "a"), step(macros, pasting)});
        EXPECT_TRUE(input.take().startsWith("keep paste a ")) << pasting;
    }
    // More than the runner will try, so the text is never taken. In a program that the task did
    // not open, one paste is made and the task goes on; in an opened one it stops before the key.
    input.unfetched = 1000;
    run({step(texts, "c"), step(macros, "1")});
    EXPECT_EQ(input.take(), "paste c +1: -1:") << "the person's own program";
    EXPECT_EQ(stopped, QStringList());
    run({step(applications, "Notes"), step(texts, "d"), step(macros, "1")});
    EXPECT_FALSE(input.take().contains("+1"));
    EXPECT_EQ(stopped, QStringList("Rapid task stopped: 'Notes' has not taken the text."));
}

TEST_F(RapidActionRunnerTest, GivesUpSoonOnAProgramThatIsAtRestAndTakesNoText) {
    // The id of a real process, the parent of this test, lets the runner see that the program is
    // idle. It then gives up after a second paste instead of waiting for a slow start.
    running.applications[1].processId = getppid();
    input.unfetched = 1000;
    EXPECT_LT(run({step(applications, "Notes"), step(texts, "a")}), 10s);
    EXPECT_EQ(input.take(), "paste a paste a");
    EXPECT_EQ(stopped, QStringList("Rapid task stopped: 'Notes' has not taken the text."));
}

TEST_F(RapidActionRunnerTest, TriesABusyProgramMoreOftenTheLongerItHasTakenToStart) {
    install("Film");
    input.unfetched = 1000;
    // The longer the program took to appear, the more patience it gets: 3 pastes when it was there
    // at once, 6 after 3s and 8 after 20s.
    for (const auto &[startTime, attempts] : {std::pair(0s, 3), {3s, 6}, {20s, 8}}) {
        running.set({}, -1);
        // The start time is copied into the hook, which also notes when it was set. The program
        // appears on the first query after that time has passed, and the check of front keeps it
        // from being set up twice.
        running.whenAsked = [&, startTime = startTime, start = clock.elapsed()] {
            if (running.front < 0 && clock.elapsed() - start >= startTime)
                running.set({{.name = "Film", .identifier = "Film"}}, 0);
        };
        run({step(applications, "Film"), step(texts, "a")});
        EXPECT_EQ(input.take().count("paste a"), attempts);
    }
}

TEST_F(RapidActionRunnerTest, ClosesTheDialogWithWhichAProgramHasBegunWhereNothingElseLeadsPastIt) {
    install("Letters");
    const qint64 program = getppid();
    const QString key = " +1: -1:", closing = " +53: -53:";
    // The second group is a number above the highest process id that Linux gives out, so no
    // process belongs to it.
    for (const auto group : {getpgid(program), 1 << 30}) {
        desktop.processGroup = group; // the second has only been told to open a window
        desktop.whenAsked = [&](const QString &) {
            running.set({{.name = "Letters",
                          .identifier = "Letters",
                          .processId = program,
                          .hasVisibleWindow = true,
                          .isInDialog = true}},
                        0);
        };
        // Key 53 closes the dialog after each paste. With one unfetched paste the pair of paste
        // and closing comes twice; with none it comes once. Key 1 follows only when the text has
        // been taken and the dialog closed.
        for (const auto &[unfetched, done] : {std::pair(1, QString("paste a" + closing + " paste a" + closing + key)),
                                              {0, "paste a" + closing + key}}) {
            running.set({}, -1);
            input.unfetched = unfetched;
            run({step(applications, "Letters"), step(texts, "a"), step(macros, "1")});
            EXPECT_EQ(input.take(), done);
        }
    }
}

TEST_F(RapidActionRunnerTest, TellsOfTheQuestionThatKeepsTheTextFromAProgram) {
    running.applications[1].processId = getppid(); // which rests
    running.front = 1;
    // The same must hold for a program that the task has opened and for one that was in front
    // already and has only been sent a key.
    for (const auto &first : {step(applications, "Notes"), step(macros, "2")}) {
        const QList<RapidActionSequenceModel> actions = {first, step(texts, "a"), step(macros, "1")};
        running.applications[1].question = "Welcome!";
        // The text is never taken while the question stays, so the task stops and names the
        // question instead of the program.
        input.unfetched = 1000;
        run(actions);
        EXPECT_FALSE(input.take().contains("+1"));
        EXPECT_EQ(std::exchange(stopped, {}), QStringList("Rapid task stopped: 'Welcome!' is in the way."));

        // Here the text is taken at the first paste. The open question alone is then no reason to
        // stop or to paste again.
        input.unfetched = 0;
        run(actions);
        EXPECT_EQ(input.take().count("paste a"), 1) << "it has asked for this";

        // The question goes away after 3s and the third paste is taken, so a window that shows up
        // for a moment while loading does not end the task.
        input.unfetched = 2;
        running.whenAsked = [&, start = clock.elapsed()] {
            if (clock.elapsed() - start >= 3s)
                running.applications[1].question.clear();
        };
        run(actions);
        EXPECT_EQ(input.take().count("paste a"), 3) << "it was only loading";
        EXPECT_EQ(stopped, QStringList());
        // Takes the hook away before the next round, which sets the question again and needs it to
        // stay.
        running.whenAsked = [] {};
    }
    running.applications[1].question = "Welcome!";
    input.unfetched = 1000;
    // After 1s Firefox is in front. The runner must not repeat the paste then, as it would go to a
    // program that the text was not meant for.
    running.whenAsked = [&, start = clock.elapsed()] {
        if (clock.elapsed() - start >= 1s)
            running.front = 0;
    };
    run({step(texts, "a")});
    EXPECT_EQ(input.take(), "paste a") << "the person has gone elsewhere";
}

TEST_F(RapidActionRunnerTest, KnowsADialogOfAWaylandProgramThatDoesNotSayWhoseItIs) {
    running.applications[1] = {.name = "Notes", .identifier = "Notes", .processId = 5, .hasEntry = true};
    // This window has another name and no entry of its own, but shares process id 5 with Notes.
    // That is enough to count it as part of Notes, so the text is pasted although Notes itself is
    // no longer in front.
    running.applications += {.name = "suite", .identifier = "suite", .processId = 5};
    desktop.whenAsked = [this](const QString &) { running.front = 2; };
    run({step(applications, "Notes"), step(systemActions, "NIGHT_MODE_ON_FUNCTION"), step(texts, "a")});
    EXPECT_EQ(input.take(), "paste a");
    EXPECT_EQ(stopped, QStringList());
}

TEST_F(RapidActionRunnerTest, PressesKeysOnlyOnceTheProgramThatItHasOpenedHasStarted) {
    run({step(applications, "Notes"), step(macros, "1"), step(macros, "2"), step(texts, "a")});
    // "rest" is the wait for the program to settle. It comes once, before the first key, since
    // keys sent during a start are lost without a trace, while a text tells by being fetched that
    // it has arrived.
    EXPECT_EQ(input.take(), "rest +1: -1: +2: -2: paste a");
    run({step(applications, "Notes"), step(texts, "a"), step(macros, "1")});
    EXPECT_EQ(input.take(), "paste a +1: -1:") << "what has taken a text has started";
}

TEST_F(RapidActionRunnerTest, KnowsAProgramInATerminalByTheTerminalsNewWindow) {
    installEntry("vim", "Name=Vim\nExec=sh -c vim\nTerminal=true");
    const RunningApplication terminal{
        .name = "XTerm", .identifier = "xterm", .categories = {"TerminalEmulator"}, .hasVisibleWindow = true};
    RunningApplication one = terminal, two = terminal;
    one.windows = {1};
    two.windows = {1, 2};
    running.set({one}, 0);
    // The terminal ran before with window 1. Its name says nothing about Vim, so the new window 2
    // is the sign that the program has started.
    desktop.whenAsked = [&](const QString &) { running.applications = {two}; };
    EXPECT_EQ(run({step(applications, "Vim"), step(texts, "ihello")}), 0ms);
    EXPECT_EQ(input.take(), "paste ihello");
}

TEST_F(RapidActionRunnerTest, KnowsAProgramThatWasStartedByTheEntryOfAnother) {
    install("Preferred Editor");
    QProcess program; // in a group of its own
    // setsid puts the process in a new group whose id equals its own process id, which is why
    // group and started are the same number below.
    program.setChildProcessModifier([] { setsid(); });
    program.start("sleep", {"1000"});
    ASSERT_TRUE(program.waitForStarted());
    const qint64 started = program.processId(), group = started, ended = 1 << 30, other = 1;
    // A new program counts as the opened one if its process is in the started group. If that group
    // has no process left, it has handed over to something else, and whatever comes up is
    // accepted. Group 0 tells nothing, so the runner waits its 30s and types nothing.
    const struct {
        qint64 group, processId;
        bool isIt;
        const char *what;
    } cases[] = {
        {group, started, true, "a program that it has started"},
        {group, other, false, "what somebody opens meanwhile"},
        {ended, other, true, "a program that ran already"},
        {0, other, false, "whatever comes where nothing tells what was started"},
    };
    for (const auto &[group, processId, isIt, what] : cases) {
        running.set({}, -1);
        desktop.processGroup = group;
        desktop.whenAsked = [&, processId = processId](const QString &) {
            running.set({{.name = "Letters",
                          .identifier = "letters",
                          .processId = processId,
                          .hasVisibleWindow = true,
                          .windows = {1},
                          .hasEntry = true}},
                        0);
        };
        EXPECT_EQ(run({step(applications, "Preferred Editor"), step(texts, "hello")}), isIt ? 0s : 30s) << what;
        EXPECT_EQ(input.take(), isIt ? "paste hello" : "") << what;
    }
    program.kill();
    program.waitForFinished();
}

TEST_F(RapidActionRunnerTest, WritesInNoWindowThatAProgramOpensMeanwhileWhichRanBefore) {
    install("Letters");
    running.set({{.name = "Chat", .identifier = "Chat", .hasVisibleWindow = true, .windows = {1}}}, 0);
    // Chat was running before the launch and gets window 2 during it. A new window of an older
    // program that is no terminal is not taken for the opened one, so the secret stays unwritten.
    desktop.whenAsked = [&](const QString &) { running.applications[0].windows += 2; };
    EXPECT_EQ(run({step(applications, "Letters"), step(texts, "secret")}), 30s);
    EXPECT_EQ(input.take(), "");
}

TEST_F(RapidActionRunnerTest, WaitsForTheWindowBehindAPictureThatIsShownDuringAStart) {
    install("Letters");
    running.letsActivate = false; // a picture never gets the keyboard
    desktop.whenAsked = [&](const QString &) {
        running.applications += {.name = "Letters", .identifier = "Letters", .hasVisibleWindow = true, .windows = {1}};
    };
    // The program has a window from the start, but comes to the front at 10s, as index 2 behind
    // Firefox and Notes. The text has to wait for that, not just for a window.
    running.whenAsked = [&] {
        if (clock.elapsed() >= 10s)
            running.front = 2;
    };
    EXPECT_EQ(run({step(applications, "Letters"), step(texts, "hello")}), 10s);
    EXPECT_EQ(input.take(), "paste hello");
}

TEST_F(RapidActionRunnerTest, KnowsAProgramOfAWaylandSessionOnceItIsInFront) {
    installEntry("vim", "Name=Vim\nExec=sh -c vim\nTerminal=true");
    // The list of programs may have gaps here, so a new window or process cannot be relied on.
    // What comes to the front after the launch is accepted instead, without any wait.
    running.areAllKnown = false;
    running.applications +=
        {.name = "Console", .identifier = "console", .categories = {"TerminalEmulator"}, .hasVisibleWindow = true};
    for (const auto &[application, front] : {std::pair("Notes", 1), {"Vim", 2}}) {
        running.front = 0;
        desktop.whenAsked = [&](const QString &) { running.front = front; };
        EXPECT_EQ(run({step(applications, application), step(texts, "hello")}), 0ms);
        EXPECT_EQ(input.take(), "paste hello") << application;
    }
}

TEST_F(RapidActionRunnerTest, WorksInTheProgramThatWasInFrontBeforeOurs) {
    // Carries the process id of this test, by which the runner knows its own program and sends the
    // text to the one before it.
    const RunningApplication ours{.name = "Velmora Desk", .processId = QCoreApplication::applicationPid()};
    running.set({ours, {.name = "Notes", .identifier = "Notes"}}, 0);
    running.previous = 1;
    run({step(texts, "hello"), step(macros, "36")});
    EXPECT_EQ(asked(), QStringList("activate previous"));
    EXPECT_EQ(input.take(), "paste hello +36: -36:");

    running.set(running.applications, 0);
    running.previous = 0; // no other application was in front
    // Muting needs no program and is still done. The first key then stops the task, since there is
    // no other program to go back to and typing into our own is refused.
    run({step(systemActions, "MUTE_FUNCTION"), step(macros, "48"), step(macros, "36")});
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(stopped, QStringList("Rapid task stopped: nothing is typed into this program."));
    EXPECT_EQ(output.volume(), 0) << "this was no key";

    // Reading the record empties it, so that the check below sees the requests of the next run
    // alone.
    asked();
    stopped.clear();
    run({step(systemActions, "LAP_LOCK_FUNCTION")});
    EXPECT_NE(input.take(), "") << "these keys are for the desktop";
    EXPECT_EQ(asked(), QStringList());
    EXPECT_EQ(stopped, QStringList());
}

TEST_F(RapidActionRunnerTest, HandsLinksToTheBrowserAndPastesOtherText) {
    run({step(texts, "secret words")});
    EXPECT_EQ(input.take(), "paste secret words");
    // What a task writes may be private and must not show up in the log.
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("secret"));

    installEntry("Opera", "Name=Opera\nExec=true %U");
    installEntry("Brave", "Name=Brave\nExec=true");
    running.applications += {{.name = "Opera", .identifier = "Opera"}, {.name = "Brave", .identifier = "Brave"}};
    // An opened browser gets the link itself if its entry takes addresses, as Opera's does with
    // %U. Brave's entry has no such field, and Notes is no browser, so the link goes to the
    // default, Firefox. The second link goes the same way, even after a pause.
    for (const auto &[opened, browser] :
         {std::pair("Notes", "Firefox"), {"Firefox", "Firefox"}, {"Opera", "Opera"}, {"Brave", "Firefox"}}) {
        run({step(applications, opened), step(texts, "example.com/a"), step(delays, "2"),
             step(texts, "example.com/b")});
        const QStringList done = desktop.take();
        EXPECT_EQ(done, QStringList({QString("launch %1 with http://example.com/a").arg(browser),
                                     QString("launch %1 with http://example.com/b").arg(browser)}))
            << opened;
    }
    input.take();

    // The pause behind a link is not cut to 800ms as it is behind an opened application: 2s of
    // pause and 150ms on top.
    EXPECT_EQ(run({step(texts, "chatgpt.com"), step(delays, "2"), step(macros, "", "Voice Input")}), 2150ms);
    EXPECT_EQ(input.take(), "rest +48: -48: +48: -48:");
}

TEST_F(RapidActionRunnerTest, WritesOnlyInTheBrowserThatHasTheLink) {
    QProcess firefox, messenger; // to the one that runs already
    messenger.setChildProcessModifier([] { setsid(); });
    for (QProcess *const process : {&firefox, &messenger}) {
        process->start("sleep", {"1000"});
        ASSERT_TRUE(process->waitForStarted());
    }
    // The started process is not the browser that will show the page. It ends after 1s, and the
    // Firefox that was running already comes to the front after 2s.
    desktop.processGroup = messenger.processId();
    pid_t toEnd = pid_t(desktop.processGroup);
    // By an entry that runs the browser which the person prefers; and by its own, in a Wayland session.
    for (const auto &[category, identifier, areAllKnown] :
         {std::tuple("Network", "firefox-esr", true), {"WebBrowser", "Firefox", false}}) {
        installEntry("Firefox", QByteArray("Name=Firefox\nExec=true %u\nCategories=") + category);
        running.set({{.name = "Chromium", .identifier = "Chromium", .categories = {"WebBrowser"}},
                     {.name = "Firefox",
                      .identifier = identifier,
                      .categories = {"WebBrowser"},
                      .processId = firefox.processId()}},
                    0);
        running.areAllKnown = areAllKnown;
        running.whenAsked = [&, start = clock.elapsed()] {
            // The exchange sets the id to 0 before the signal goes out, so the process is killed
            // once and the second round cannot hit a foreign process that got the same number.
            if (toEnd && clock.elapsed() - start >= 1s)
                kill(std::exchange(toEnd, 0), SIGKILL);
            if (clock.elapsed() - start >= 2s)
                running.front = 1;
        };
        run({step(texts, "example.com"), step(texts, "hello")});
        EXPECT_EQ(running.front, 1) << category;
        EXPECT_EQ(input.take(), "rest paste hello") << category;
    }
    installEntry("Firefox", "Name=Firefox\nExec=true %u\nCategories=Network");
    running.front = 0;
    running.whenAsked = [] {};
    // Neither the entry's category nor a change in front tells which browser has the link, so the
    // runner accepts the one in front and does not wait for Firefox.
    EXPECT_LT(run({step(texts, "example.com"), step(texts, "hello")}), 1s) << "nothing was seen to run: it may be any";
    for (QProcess *const process : {&firefox, &messenger}) {
        process->kill();
        process->waitForFinished();
    }
}

TEST_F(RapidActionRunnerTest, WaitsForTheBrowserBeforeItGoesOnBehindALink) {
    const QList<RapidActionSequenceModel> actions = {step(texts, "example.com", "X"), step(delays, "1"),
                                                     step(texts, "hello")};
    running.set({{.name = "Notes", .identifier = "Notes"}}, 0);
    // Firefox never appears, so the runner waits its 30s and stops before it pastes into Notes.
    // The message uses the name of the link step.
    EXPECT_EQ(run(actions), 30s);
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(std::exchange(stopped, {}), QStringList("Rapid task stopped: 'X' is not available on this Mac."));

    running.whenAsked = [&, start = clock.elapsed()] {
        if (clock.elapsed() - start >= 10s)
            running.front = 1;
    };
    desktop.whenAsked = [&](const QString &) {
        running.applications += {.name = "Firefox", .identifier = "Firefox", .categories = {"WebBrowser"}};
        running.letsActivate = false;
    };
    // Made up of 10s until the browser is in front, the pause of 1s behind the link, which starts
    // only then, and 150ms on top.
    EXPECT_EQ(run(actions), 11150ms);
    EXPECT_EQ(input.take(), "rest paste hello");
}

TEST_F(RapidActionRunnerTest, GivesABrowserTheNextLinkOnlyWhenItHasStartedWithTheOneBefore) {
    running.set({{.name = "Notes", .identifier = "Notes"}}, 0);
    QList<Clock::Duration> visits;
    desktop.whenAsked = [&](const QString &) { visits += clock.elapsed(); };
    running.whenAsked = [&] {
        // The browser shows up 5s after the first visit. The size check keeps it from being added
        // again on later queries.
        if (running.applications.size() == 1 && !visits.isEmpty() && clock.elapsed() - visits.first() >= 5s)
            running.applications += {.name = "Firefox", .identifier = "Firefox", .categories = {"WebBrowser"}};
    };
    run({step(texts, "example.com/a"), step(texts, "example.com/b")});
    ASSERT_EQ(visits.size(), 2);
    // The second link waits until the browser is there; sent earlier, it could start the browser a
    // second time.
    EXPECT_GE(visits[1] - visits[0], 5s);
    EXPECT_EQ(input.take(), "rest");
}

TEST_F(RapidActionRunnerTest, WritesOnAPageOnlyWhenThatHasItsTextField) {
    constexpr qint64 firefox = 7;
    running.applications[0].processId = firefox;
    // Firefox is able to report its text focus but reports none. The paste is made once, and since
    // nothing confirms that it went into a text field, the task stops before key 36.
    textFocus.telling = {firefox};
    const QList<RapidActionSequenceModel> actions = {step(texts, "example.com"), step(texts, "hello"),
                                                     step(macros, "36")};
    EXPECT_LT(run(actions), 20s);
    EXPECT_EQ(input.take(), "rest paste hello");
    EXPECT_EQ(std::exchange(stopped, {}), QStringList("Rapid task stopped: 'Firefox' may not have taken the text."));

    // Now the focus is in a text field of Firefox, so the same steps run through without a long
    // wait.
    textFocus.writing = firefox;
    EXPECT_LT(run(actions), 1s);
    EXPECT_EQ(input.take(), "rest paste hello +36: -36:");
    EXPECT_EQ(stopped, QStringList());
}

TEST_F(RapidActionRunnerTest, LetsAProgramWithoutAWindowHoldUpOnlyWhatNeedsOne) {
    install("Tray");
    const auto openTray = step(applications, "Tray", "X");
    // The next step opens another program and needs no window of the first, so the task moves on
    // well before the 30s limit.
    EXPECT_LE(run({openTray, step(applications, "Notes"), step(texts, "hello")}), 10s);
    EXPECT_EQ(input.take(), "paste hello");
    EXPECT_EQ(stopped, QStringList());
    // The text has no other program to go to, so the full wait applies and the task stops.
    EXPECT_EQ(run({openTray, step(texts, "hello")}), 30s);
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(stopped, QStringList("Rapid task stopped: 'X' is not available on this Mac."));
}

TEST_F(RapidActionRunnerTest, StopsWhenNoProgramOpensTheLink) {
    // The launch fails at once. The task must end there, or the second text would go to the
    // program that happens to be in front.
    desktop.error = "there is no browser";
    run({step(texts, "example.com", "X"), step(texts, "secret")});
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(stopped, QStringList("Rapid task stopped: 'X' is not available on this Mac."));
}

TEST_F(RapidActionRunnerTest, SaysBeforehandWhatCannotRun) {
    const QString notHere = "Rapid task stopped: 'X' is not available on this Mac.",
                  notAvailable = "Rapid task stopped: 'X' is not available.";
    // An empty message means that the step can run. Pauses are judged more strictly than at run
    // time: "inf" is refused here, while the runner passes over it without waiting. A step without
    // a name is called 'This action'.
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
    // The pause has to be real here, since the simulated clock would let the 60s pass at once.
    SystemClock realClock;
    {
        SlowWorker ending(realClock);
        RapidActionRunner run{ending, launcher, system, input, textFocus};
        run.runRapidActions({step(systemActions, "NIGHT_MODE_ON_FUNCTION"), step(delays, "60"), step(macros, "1")});
        run.runRapidActions({step(macros, "2")});
        // The first step has been carried out, so the task is in its pause or about to enter it
        // when the block ends. The runner is destroyed first and the worker after it, which must
        // break off the pause.
        EXPECT_TRUE(waitUntil([&] { return asked().contains("dark"); }));
    }
    // Neither key 1 behind the pause nor key 2 of the task queued behind it may be pressed any
    // more.
    EXPECT_EQ(input.take(), "");
}
