#pragma once

#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Hub/DeviceImages.h"
#include "Hub/ProfilePush.h"
#include "Hub/SleepReport.h"
#include "Hub/StoredSettings.h"
#include "Input/DrawPadHandler.h"
#include "Input/MouseDataHandler.h"
#include "Input/MouseScrollSmoother.h"
#include "Input/RapidTaskTrigger.h"
#include "Input/TextFromDevice.h"
#include "Input/TouchGestures.h"
#include "Input/WidgetsTriggerFromDevice.h"
#include "Input/XButtonShortcutManager.h"
#include "Link/USBMonitor.h"
#include "Link/UsbCentralManager.h"
#include "Observers/BrightnessObserver.h"
#include "Observers/CalcStateListener.h"
#include "Observers/ClipboardMonitor.h"
#include "Observers/CursorMonitorService.h"
#include "Observers/GlobalFocusObserver.h"
#include "Observers/MediaController.h"
#include "Observers/ScreenTimeRequestHandler.h"
#include "Observers/ScreenTimeTracker.h"
#include "Observers/SystemMetricsService.h"
#include "Observers/VolumeObserver.h"
#include "Platform/Windows/Backlight.h"
#include "Platform/Files/Places.h"
#include "Platform/Session/SessionWatcher.h"
#include "Platform/Sound/SoundServer.h"
#include "State/ApplicationLists.h"
#include "State/InstallationSettings.h"
#include "Views/Kit/ImageCache.h"
#include "Views/Screens.h"
#include "Voice/AudioDataHandler.h"
#include "Voice/VoiceModelDownloadService.h"

// Every long-lived object of the program, each made once, from top to bottom, and ended from bottom to top.
struct Services {
    Services();
    // What the workers still have to do needs all that stands below them.
    ~Services() {
        slowWorker.end();
        worker.end();
    }

    // Time, threads and the console.
    SystemClock clock;
    MainQueue main;
    SerialQueue worker{"worker"}; // for what would hold up the main thread

    // The desktop.
    SoundServer sound{clock, main};
    Backlight display;
    Clipboard clipboard;
    const std::unique_ptr<MediaPlayers> players = MediaPlayers::create();
    const std::unique_ptr<DesktopActions> desktop = DesktopActions::create(*players, clock, main);
    const std::unique_ptr<InputEvents> input = InputEvents::create(*desktop, clock, main, worker);
    const std::unique_ptr<RunningApplications> running = RunningApplications::create();
    const std::unique_ptr<PointerWatcher> pointer = PointerWatcher::create();
    const std::unique_ptr<TextFocus> textFocus = TextFocus::create(clock, main);
    const std::unique_ptr<IdleTime> idleTime = IdleTime::create();
    const std::unique_ptr<ExtraButtons> extraButtons = ExtraButtons::create();
    const std::unique_ptr<WheelFilter> wheel = WheelFilter::create();
    DesktopPermissions permissions;
    const HostFigures figures;
    SleepAndLock sleepAndLock;
    SessionWatcher session{sleepAndLock};

    // What is stored and shared.
    const InstallationSettings settings;
    Preferences preferences{Places::dataFolder() + "/velmora-desk.ini"};
    AppConstants constants;
    DBCentralManager db{Places::dataFolder() + "/VelmoraDataBase.db"};
    const std::unique_ptr<Tables> allTables;
    Tables &tables = *allTables;
    ApplicationLists applications{constants, tables.otherApplications, worker, main};
    NavigationManager navigation{main};

    // The device.
    DataCentralManager hub{main, [this](const QByteArray &line) { link.usbManager.sendLine(line); }};
    AudioDataHandler audio{hub, constants, preferences, clock, main, *input, clipboard};
    UsbBus usb;
    USBMonitor usbMonitor{main, usb};
    UsbCentralManager link;
    const DeviceSync::Needs syncNeeds;
    DeviceSync sync{syncNeeds};
    StoredSettings storedSettings{hub, tables, main, worker};
    ScreenTimeRequestHandler screenTimeRequests{hub, tables.screenTime};
    SleepReport sleepReport{hub, constants, navigation, clock, main};
    ProfilePush profilePush{syncNeeds, sync, display, sound.output(), worker};
    DeviceImages deviceImages{hub, main, [this](const ImageFileData &header, const QString &file, DeviceImages::Done done) {
                            link.usbManager.sendImageFile(header, file, std::move(done));
                        }};

    // What the device asks this computer to do.
    SlowWorker slowWorker{clock, main};
    ApplicationLauncher launcher{slowWorker, *desktop, *running, clock};
    SystemActions systemActions{*input, *desktop, *running, sound.output(), display, main, worker};
    AudioControlManager audioControl{hub, constants, sound.input(), sound.output()};
    WidgetsTriggerFromDevice widgets{hub, clock, *input, *desktop, audioControl, launcher, systemActions, worker};
    MouseDataHandler mouse{hub, clock, *input};
    DrawPadHandler drawPad{hub, clock, *input};
    TouchGestures gestures{hub, clock, main, *input, [this](const ShortcutsKeyData &shortcut) { widgets.trigger(shortcut); }};
    RapidActionRunner rapidActions{slowWorker, launcher, systemActions, *input, *desktop, clipboard};
    RapidTaskTrigger rapidTasks{hub, constants, tables.rapidActions, rapidActions, slowWorker, main};
    TextFromDevice textFromDevice{hub, *input, clipboard,
                                  [this](Clock::Duration time) { clipboardMonitor.ignoreClipboardFor(time); }};
    XButtonShortcutManager extraButtonActions{constants, tables.navigations, permissions, *extraButtons, *input,
                                              *desktop, sound.output(), clock, main, worker};
    MouseScrollSmoother scrollSmoother{permissions, *running, wheel.get(), *input, clock, main};

    // What the computer is doing, told to the device.
    MediaController media;
    BrightnessObserver brightness{hub, main, constants, display};
    VolumeObserver volume{hub, main, constants, sound.output()};
    GlobalFocusObserver focus{hub, clock, main, constants, tables.applications, *running, *textFocus, *pointer};
    CalcStateListener calculator{hub, clock, main, *running};
    ClipboardMonitor clipboardMonitor{hub, clock, main, clipboard};
    CursorMonitorService cursor{hub, clock, main, *pointer};
    ScreenTimeTracker screenTime{clock, *idleTime, tables.screenTime};
    SystemMetricsService metrics{hub, clock, figures};

    // What the screens work with.
    ImageCache images;
    VoiceModelDownloadService voiceModels{settings.text("voiceModelManifestAddress", "downloading speech models"), main};
    SideMenuViewModel sideMenu{main, [this](const QString &id) { return makeMenuScreen(id, screens); }};
    const ScreenServices screens{
        main, clock, navigation, sideMenu, constants, applications, preferences, tables, usb, usbMonitor, link, hub, sync,
        [this](const QString &name, std::function<void(bool)> done) { profilePush.syncDummyData(name, std::move(done)); }};
};
