/*
 * Builds the real clock, queues and desktop objects as members and hands them out together as one
 * `Surroundings` of references. Members are made in the order in which they are declared, so each
 * initializer may use only what stands above it, and they are destroyed in reverse. `all` comes
 * last, when everything that it refers to exists. Whoever holds `all` or a copy of it needs this
 * object to stay alive.
 */
#pragma once

#include "App/Surroundings.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Input/ExtraButtons.h"
#include "Platform/Input/IdleTime.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Input/PointerWatcher.h"
#include "Platform/Input/RemoteDesktop.h"
#include "Platform/Input/WheelFilter.h"
#include "Platform/Network/Reachability.h"
#include "Platform/Network/WebClient.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Programs/TaskList.h"
#include "Platform/Session/Permissions.h"
#include "Platform/Session/SecretStore.h"
#include "Platform/Session/SessionWatcher.h"
#include "Platform/Sound/MediaPlayers.h"
#include "Platform/Sound/SoundServer.h"
#include "Platform/Windows/Backlight.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

// The time, the threads and the desktop of this computer.
class RealSurroundings {
    SystemClock clock;
    MainQueue main;
    SerialQueue worker{"worker"};

    // Shared by `session`, `desktop` and `remote`, so it must stay above all three.
    SleepAndLock sleepAndLock;
    SessionWatcher session{sleepAndLock};
    SoundServer sound{clock, main};
    Backlight display;
    Clipboard clipboard;
    const std::unique_ptr<MediaPlayers> players = MediaPlayers::create();
    const std::unique_ptr<DesktopActions> desktop = DesktopActions::create(*players, sleepAndLock, clock, main);
    const std::unique_ptr<RunningApplications> running = RunningApplications::create();
    const std::unique_ptr<TextFocus> textFocus = TextFocus::create(clock, main);
    const std::unique_ptr<RemoteDesktop> remote = RemoteDesktop::create(sleepAndLock, clock, main);
    // The dereferenced arguments must exist, while `remote` goes along as a bare pointer and may
    // be null. Ownership of all of them stays here.
    const std::unique_ptr<InputEvents> input =
        InputEvents::create(*desktop, *running, *textFocus, clock, main, worker, remote.get());
    const std::unique_ptr<PointerWatcher> pointer = PointerWatcher::create();
    const std::unique_ptr<IdleTime> idleTime = IdleTime::create();
    const std::unique_ptr<ExtraButtons> extraButtons = ExtraButtons::create();
    // May be null: `all` passes this one on with get() and doesn't dereference it.
    const std::unique_ptr<WheelFilter> wheel = WheelFilter::create();
    const std::unique_ptr<Reachability> reachability = Reachability::create();
    const std::unique_ptr<WebClient> web = WebClient::create();
    const std::unique_ptr<SecretStore> secrets = SecretStore::create();
    const std::unique_ptr<TaskList> taskList = TaskList::create();
    DesktopPermissions permissions{remote.get()};

public:
    // Designated initializers must keep the order of the fields in `Surroundings`. Each `*` here
    // needs a pointer that isn't null, so a factory that may return none needs a pointer field, as
    // `wheel` has.
    const Surroundings all{
        .clock = clock,
        .main = main,
        .worker = worker,
        .soundOutput = sound.output(),
        .soundInput = sound.input(),
        .display = display,
        .clipboard = clipboard,
        .players = *players,
        .desktop = *desktop,
        .input = *input,
        .running = *running,
        .pointer = *pointer,
        .textFocus = *textFocus,
        .idleTime = *idleTime,
        .extraButtons = *extraButtons,
        .wheel = wheel.get(),
        .reachability = *reachability,
        .web = *web,
        .secrets = *secrets,
        .taskList = *taskList,
        .permissions = permissions,
        .sleepAndLock = sleepAndLock,
    };
};
