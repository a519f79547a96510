/*
 * Holds everything that the program would otherwise take from the desktop, as plain members that a
 * test can set or inspect. Members are built in the order they are declared and destroyed in
 * reverse, and several depend on that.
 */
#pragma once

#include "App/Surroundings.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "device/VirtualDevice.h"
#include "Platform/Input/ExtraButtons.h"
#include "Platform/Input/IdleTime.h"
#include "Platform/Session/SleepAndLock.h"
#include "Platform/Windows/Clipboard.h"
#include "support/TestClock.h"
#include "support/TestDesktopActions.h"
#include "support/TestDisplay.h"
#include "support/TestInputEvents.h"
#include "support/TestMediaPlayers.h"
#include "support/TestPermissions.h"
#include "support/TestPointerWatcher.h"
#include "support/TestReachability.h"
#include "support/TestRunningApplications.h"
#include "support/TestSecretStore.h"
#include "support/TestSound.h"
#include "support/TestTaskList.h"
#include "support/TestTextFocus.h"
#include "support/TestWebClient.h"

#include <QTemporaryDir>
#include <QVariantMap>

// A clock that the test moves, a desktop that only takes notes, empty folders for the program's data, and a device that
// answers nothing by itself.
struct TestSurroundings {
    // `settings` are the person's own.
    explicit TestSurroundings(const QVariantMap &settings);
    ~TestSurroundings();

    Surroundings all();

    // Declared first and so destroyed last: the folder is deleted only after the members below are
    // gone.
    const QTemporaryDir folder;
    TestClock clock;
    // Stands before the web client and the secret store, which are built with it.
    MainQueue main;
    SerialQueue worker{"worker"};
    VirtualBus bus;
    VirtualDevice device{bus};

    TestSoundOutput soundOutput;
    TestSoundInput soundInput;
    TestDisplay display;
    Clipboard clipboard;
    TestMediaPlayers players;
    TestDesktopActions desktop;
    TestInputEvents input;
    TestRunningApplications running;
    TestPointerWatcher pointer;
    TestTextFocus textFocus;
    // No idle time at all, as if the person had just touched something.
    struct : IdleTime {
        Clock::Duration get() const override { return {}; }
    } idleTime;
    // Keeps the handler it is given, so a test sees whether the buttons are taken and could call
    // it. Taking them succeeds unless the handler is empty.
    struct : ExtraButtons {
        bool take(Handler given) override { return bool(handler = std::move(given)); }
        void giveBack() override { handler = {}; }
        Handler handler;
    } extraButtons;
    TestReachability reachability;
    TestWebClient web{main};
    TestSecretStore secrets{main};
    TestTaskList taskList;
    TestPermissions permissions;
    SleepAndLock sleepAndLock;

private:
    // These are read before the constructor's body runs, while the variables still have their
    // former values.
    const QByteArray dataHome = qgetenv("XDG_DATA_HOME"), configHome = qgetenv("XDG_CONFIG_HOME");
};
