/*
 * Runs system functions by name and checks what reaches the fakes: keys pressed, requests to the
 * desktop, and levels of sound and display. A name is either an entry of the function table or key
 * codes joined by "+"; anything else is only logged as unknown. The tests call settle() after a
 * function that may ask something of the desktop, and only then read and empty the records, so
 * that one case doesn't leak into the next.
 */
#include "ActionTest.h"
#include "Models/SystemFunctions.h"

#include <QCoreApplication>

using SystemActionsTest = ActionTest;

TEST_F(SystemActionsTest, KnowsEveryFunctionAndPressesKeyShortcuts) {
    for (const SystemFunction &function : systemFunctions)
        system.runSystemFunction(function.name.toString(), input);
    settle();
    // Empties the keys of the whole table run; otherwise they would stand before those of "55+3"
    // in the comparison below.
    input.take();
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.startsWith("Unknown")) << line.constData();

    system.runSystemFunction("55+3", input);
    // Names are matched by case: the table has this function in capitals, so the small letters
    // make it unknown.
    system.runSystemFunction("night_mode_on_function", input);
    EXPECT_EQ(input.take(), "+55:cmd +3:cmd -3:cmd -55:cmd");
    EXPECT_EQ(log.take(), QList<QByteArray>({"Unknown system action: night_mode_on_function"}));
}

TEST_F(SystemActionsTest, DoesWhatTheNameSays) {
    const struct {
        const char *name;
        QString pressed;
        QStringList asked;
    } cases[] = {
        {"NIGHT_MODE_ON_FUNCTION", "", {"dark"}},
        {"WIFI_OFF_FUNCTION", "", {"wifi off"}},
        {"PAUSE_FUNCTION", "+49: -49:", {}},
        {"LAP_LOCK_FUNCTION", "+59:ctrl +55:ctrl+cmd +12:ctrl+cmd -12:ctrl+cmd -55:ctrl+cmd -59:ctrl", {}},
        {"LAP_SLEEP_FUNCTION", "", {"sleep"}},
        {"COPY_FUNCTION", "+55:cmd +8:cmd -8:cmd -55:cmd", {}},
        {"WINDOW_SNAP_TOP_FUNCTION", "", {}},
    };
    // The third part is called expected because a binding named asked would hide the fixture's
    // asked(), which the loop calls.
    for (const auto &[name, pressed, expected] : cases) {
        system.runSystemFunction(name, input);
        settle();
        EXPECT_EQ(input.take(), pressed) << name;
        EXPECT_EQ(asked(), expected) << name;
    }
}

TEST_F(SystemActionsTest, TellsWhenTheDesktopCantTurnDark) {
    int failures = 0;
    const Subscription listening = system.appearanceFailures.add(main, [&] { ++failures; });
    // The count runs on through both rounds, so the order matters: the round without an error must
    // leave it at 0, and the one with an error must raise it to 1.
    for (const QString error : {"", "no such theme is installed"}) {
        desktop.error = error;
        system.runSystemFunction("NIGHT_MODE_ON_FUNCTION", input);
        settle();
        EXPECT_EQ(failures, !error.isEmpty());
    }
}

TEST_F(SystemActionsTest, StepsVolumeAndBrightnessWithinTheirRange) {
    const auto run = [&](const char *name) {
        system.runSystemFunction(name, input);
        settle();
    };
    output.level = 0.9f;
    run("INCREASE_VOLUME_FUNCTION");
    EXPECT_EQ(output.level, 1.f);
    run("MUTE_FUNCTION");
    EXPECT_EQ(output.level, 0.f);
    run("UNMUTE_FUNCTION");
    // Unmuting sets a middle level and doesn't bring back the 1.0 from before the mute.
    EXPECT_EQ(output.level, 0.5f);
    // Without a level that can be read there is nothing to step from, so the output must not be
    // asked for anything.
    output.level = std::nullopt;
    output.asked.clear();
    run("DECREASE_VOLUME_FUNCTION");
    EXPECT_EQ(output.asked, QStringList());

    display.level = 0.2f;
    run("DECREASE_BRIGHTNESS_FUNCTION");
    EXPECT_EQ(display.level, 0.f);
}

TEST_F(SystemActionsTest, QuitsAllApplicationsButItselfAndTheFileManager) {
    // The entries differ in why they are spared: a file manager is known by its category or by its
    // identifier, "Hidden" has no visible window, and the last one has this process's own id.
    running.set({{.name = "Notes", .processId = 1, .hasVisibleWindow = true},
                 {.name = "Files", .categories = {"FileManager"}, .processId = 2, .hasVisibleWindow = true},
                 {.name = "Caja", .identifier = "caja-browser", .processId = 4, .hasVisibleWindow = true},
                 {.name = "Files", .identifier = "nemo", .processId = 5, .hasVisibleWindow = true},
                 {.name = "Hidden", .processId = 3},
                 {.name = "Velmora", .processId = QCoreApplication::applicationPid(), .hasVisibleWindow = true}},
                0);
    system.runSystemFunction("CLOSE_ALL_APPS_FUNCTION", input);
    settle();
    EXPECT_EQ(asked(), QStringList({"quit Notes"}));
    system.runSystemFunction("MINIMIZE_ALL_WINDOW_FUNCTION", input);
    settle();
    // The fake list still holds Notes after the request to quit. Hiding spares file managers too,
    // but unlike quitting it includes the program itself.
    EXPECT_EQ(asked(), QStringList({"hide Notes", "hide Velmora"}));
}
