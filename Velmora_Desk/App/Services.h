/*
 * Holds the program's services as members and wires them together through their initializers.
 * Messages from the device come in through `link` and go to `hub`, which the handlers and
 * observers are given; what `hub` sends goes back out through `link`. `tables`, `constants` and
 * `preferences` are the state that many of them share. A member may take a reference only to what
 * stands above it; where two need each other, one reaches the other through a lambda that looks it
 * up when called. Moving a member therefore means checking both its own initializer and those of
 * its users.
 */
#pragma once

#include "App/Screens.h"
#include "App/Surroundings.h"
#include "Base/SerialQueue.h"
#include "Calendar/CalendarBridge.h"
#include "Hub/DefaultRapidTasksManager.h"
#include "Hub/DeviceImages.h"
#include "Hub/LevelsFromDevice.h"
#include "Hub/ProfilePush.h"
#include "Hub/SleepReport.h"
#include "Input/DrawPadHandler.h"
#include "Input/MouseDataHandler.h"
#include "Input/MouseScrollSmoother.h"
#include "Input/RapidTaskTrigger.h"
#include "Input/TextFromDevice.h"
#include "Input/TouchGestures.h"
#include "Input/WidgetsTriggerFromDevice.h"
#include "Input/XButtonShortcutManager.h"
#include "Link/UsbCentralManager.h"
#include "Link/USBMonitor.h"
#include "Observers/BrightnessObserver.h"
#include "Observers/CalcStateListener.h"
#include "Observers/ClipboardMonitor.h"
#include "Observers/CursorMonitorService.h"
#include "Observers/GlobalFocusObserver.h"
#include "Observers/MediaController.h"
#include "Observers/NetworkMonitor.h"
#include "Observers/ScreenTimeRequestHandler.h"
#include "Observers/ScreenTimeTracker.h"
#include "Observers/SystemMetricsService.h"
#include "Observers/VolumeObserver.h"
#include "Persistence/DatabaseFlush.h"
#include "Persistence/DatabaseWatch.h"
#include "Platform/Files/Places.h"
#include "State/ApplicationLists.h"
#include "State/ImageCache.h"
#include "State/InstallationSettings.h"
#include "State/Quitting.h"
#include "Updates/UpdateCenter.h"
#include "ViewModels/Applications/ApplicationAdder.h"
#include "ViewModels/Feedback/FeedbackService.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/Personalize/UserWallpapers.h"
#include "ViewModels/Profiles/UserProfiles.h"
#include "ViewModels/RapidTasksViewModel.h"
#include "ViewModels/ScreenServices.h"
#include "Views/Feedback/FeedbackDialog.h"
#include "Views/Voice/VoiceModelDownloadDialog.h"
#include "Voice/AudioDataHandler.h"

// Every long-lived object of the program, each made once, from top to bottom, and ended from bottom to top. The
// program, its tests and the pictures of its screens all use this one list.
struct Services : Surroundings {
    // Copies the references, not the objects behind them. `allTables`, `link`, `syncNeeds` and
    // `media` get their values in the constructor's initializer list, yet are still made at their
    // place in this order. The signals are connected in the body, when every member exists.
    explicit Services(const Surroundings &surroundings);
    // The body ends both workers while all members are still alive; only then are the members
    // destroyed.
    ~Services();

    // What is stored and shared.
    const InstallationSettings settings;
    Preferences preferences{Places::dataFolder() + "/velmora-desk.ini"};
    AppConstants constants;
    Quitting quitting;
    // Must stay above `allTables`, whose initializer opens a transaction on it.
    DBCentralManager db{Places::dataFolder() + "/VelmoraDataBase.db"};
    DatabaseFlush databaseFlush{clock, db};
    // If the transaction fails before the tables are made, they are made without one, so that
    // `tables` below has an object to refer to.
    const std::unique_ptr<Tables> allTables;
    Tables &tables = *allTables;
    // When it reports a renewed file, the constructor's connections reload the preferences, clear
    // the current user, refresh the applications and reset a live connection, so that nothing from
    // the old file lives on in memory.
    DatabaseWatch databaseWatch{tables, main};
    ApplicationLists applications{constants, tables.otherApplications, worker, main};
    NavigationManager navigation{main, db.changes};

    // The device.
    DataCentralManager hub{main, [this](const QByteArray &line) { link.usbManager.sendLine(line); }};
    // Stands between `hub`, which it uses, and `link`, which is given a reference to it.
    AudioDataHandler audio{hub,     constants, preferences, clock, input.forOthers(TypedBy::Dictation),
                           running, textFocus, clipboard};
    // Above the link, which says at its end what has become of a picture on its way.
    DeviceImages deviceImages{hub, main,
                              [this](const ImageFileData &header, const QString &file, StreamSender::Done done) {
                                  link.usbManager.sendImageFile(header, file, std::move(done));
                              }};
    UsbBus usb;
    USBMonitor usbMonitor{main, usb};
    // Its callbacks reach `hub`, above, and `sync`, below. Those that use `sync` may run only
    // while `sync` exists, so not during the making of this member nor after `sync` has ended. In
    // the other direction, `hub` and `deviceImages` may send only once this is made.
    UsbCentralManager link;
    // One bundle for `sync`, `levels`, `settingsPush` and `profilePush`, so it stands above all
    // four. Its function for the device's identity gives an empty string while no device is
    // connected.
    const DeviceSync::Needs syncNeeds;
    DeviceSync sync{syncNeeds};
    LevelsFromDevice levels{syncNeeds, sync, display, soundOutput};
    ScreenTimeRequestHandler screenTimeRequests{hub, tables.screenTime};
    SleepReport sleepReport{hub, constants, navigation, clock, main};
    // Above `profilePush` and `defaultRapidTasks`, and further down the application services,
    // which all take a reference to it.
    SettingsPush settingsPush{syncNeeds, sync, display, soundOutput};
    ProfilePush profilePush{syncNeeds, sync, settingsPush};
    DefaultRapidTasksManager defaultRapidTasks{tables, constants, sync, settingsPush};

    // What the device asks this computer to do.
    SlowWorker slowWorker{clock, "rapid tasks"};
    // Asks the table for the installed applications on each call instead of keeping a list, so it
    // sees those added since the start.
    ApplicationLauncher launcher{worker,  slowWorker,
                                 desktop, running,
                                 clock,   [this] { return tables.otherApplications.installedApplications(); }};
    SystemActions systemActions{desktop, running, soundOutput, display, main, worker};
    AudioControlManager audioControl{hub, constants, soundInput, soundOutput};
    WidgetsTriggerFromDevice widgets{hub, clock, input, desktop, audioControl, launcher, systemActions, worker};
    MouseDataHandler mouse{hub, clock, input};
    DrawPadHandler drawPad{hub, clock, input};
    // Hands shortcuts to `widgets`, so a gesture takes the same path as a widget's trigger.
    TouchGestures gestures{hub, clock, main, input,
                           [this](const ShortcutsKeyData &shortcut) { widgets.trigger(shortcut); }};
    RapidActionRunner rapidActions{slowWorker, launcher, systemActions, input.forOthers(TypedBy::Task), textFocus};
    RapidTaskTrigger rapidTasks{hub, constants, tables.rapidActions, launcher, rapidActions, slowWorker, main};
    // `clipboardMonitor` is declared further down, so the lambda may be called only after that is
    // made. It has the monitor ignore the given text for the given time.
    TextFromDevice textFromDevice{hub, input, [this](Clock::Duration time, const QString &text) {
                                      clipboardMonitor.ignoreClipboardFor(time, text);
                                  }};
    XButtonShortcutManager extraButtonActions{constants, tables.navigations, permissions, extraButtons, input,
                                              desktop,   soundOutput,        clock,       main,         worker};
    MouseScrollSmoother scrollSmoother{permissions, running, wheel, input, clock, main};

    // What the computer is doing, told to the device.
    MediaController media;
    BrightnessObserver brightness{hub, main, constants, display, tables.brightness};
    VolumeObserver volume{hub, main, constants, soundOutput};
    // On each Android handshake the constructor's connection has this and `media` tell their state
    // anew, as a device that starts over can't be expected to remember it.
    GlobalFocusObserver focus{hub, clock, main, constants, tables.applications, running, textFocus, pointer};
    CalcStateListener calculator{hub, clock, main, running};
    ClipboardMonitor clipboardMonitor{hub, clock, main, clipboard};
    CursorMonitorService cursor{hub, clock, main, pointer};
    // Gets no `hub`, so it can't answer the device itself. It meets `screenTimeRequests`, which
    // does have one, in `tables.screenTime`.
    ScreenTimeTracker screenTime{clock, idleTime, tables.screenTime};
    const HostFigures figures;
    SystemMetricsService metrics{hub, clock, figures};

    // The person's calendar.
    CalendarBridge calendar{
        CalendarSettings::from(settings), hub, tables.calendarReminders, secrets, web, desktop, clock, main, worker};

    // What keeps the device and the program up to date.
    UpdateCenter updates{{.run = {.main = main,
                                  .clock = clock,
                                  .preferences = preferences,
                                  .link = link,
                                  .usb = usb,
                                  .hub = hub,
                                  .sync = sync,
                                  .quitting = quitting},
                          .settings = settings,
                          .constants = constants,
                          .navigation = navigation,
                          .versions = tables.deviceVersions,
                          .worker = worker,
                          .reachability = reachability}};

    // What the screens work with.
    ImageCache images;
    ApplicationLookup applicationLookup{constants, applications, tables, settingsPush, worker};
    // The services from here to `userWallpapers` build on each other: this needs
    // `applicationLookup`, and both `applicationAdder` and `userWallpapers` need this.
    PersonalizeViewModel personalize{{constants, applicationLookup, tables, sync, settingsPush, clock, main}};
    ApplicationAdder applicationAdder{
        {constants, tables, settingsPush, deviceImages, personalize, clock, worker, main}};
    UserWallpapers userWallpapers{personalize, constants, deviceImages, main};
    NetworkMonitor network{reachability};
    VoiceModelDownloadService voiceModels{settings.text("voiceModelManifestAddress"), preferences, main};
    VoiceModelDownloadDialog voiceModelDialog{{voiceModels, network, desktop, preferences, clock, main, worker}};
    // `menuItems` gets a `Services` that is only partly built. It just stores factories, and none
    // of them may run before the members below are made.
    SideMenuViewModel sideMenu{main, db.changes, menuItems(*this)};
    // Gathers references for the screens and the view models below, so all that it names must
    // stand above. `syncDummyData` is bound to the address of `profilePush` and is valid only as
    // long as that lives.
    ScreenServices screens{.main = main,
                           .clock = clock,
                           .worker = worker,
                           .navigation = navigation,
                           .sideMenu = sideMenu,
                           .constants = constants,
                           .applications = applications,
                           .preferences = preferences,
                           .tables = tables,
                           .usb = usb,
                           .usbMonitor = usbMonitor,
                           .link = link,
                           .hub = hub,
                           .sync = sync,
                           .settingsPush = settingsPush,
                           .syncDummyData = std::bind_front(&ProfilePush::syncDummyData, &profilePush)};
    RapidTasksViewModel rapidTasksViewModel{screens, defaultRapidTasks, personalize};
    DeviceReset deviceReset{screens};
    // Takes `deviceReset` as well as `screens`, so it comes after both.
    UserProfiles profiles{screens, deviceReset};
    FeedbackService feedbackService{settings, clock, web};
    // Made last and so destroyed first. A change of owner cancels it, through a connection in the
    // constructor.
    FeedbackDialog feedback{feedbackService, clock, main};
};
