/*
 * Ties the services to the window, the permission checks and the toasts, and takes the program
 * from its start to its end. The constructor makes the connections; launch() then starts the
 * services and chooses between window and background by the arguments. The screens come later: the
 * permission checks answer in their own time, and the first change that finds them complete starts
 * the navigation and resumes the updates. Closing the window destroys its view while the services
 * go on, and reopen() brings it back. terminate() stops what must not outlive the program, and
 * blocks while the device link takes its leave.
 */
#include "App/AppDelegate.h"

#include "App/DebugLog.h"
#include "Platform/Session/FirstRun.h"
#include "Platform/Session/LauncherEntry.h"
#include "Platform/Session/LoginItem.h"
#include "Platform/Session/SingleInstance.h"

#include <QCoreApplication>

namespace {

constexpr auto quietArgument = "--without-keyboard"; // the person is at work in another window

// The check normally follows the window's first painting. This timer covers a window that isn't
// painted in time. Whichever comes second does nothing: check() returns once there is an answer,
// and while a question is open another is dropped.
constexpr auto firstPicture = 1s; // after which the start goes on without the window's first picture
constexpr auto farewell = 800ms;  // how long the link's last words may take

constexpr auto notIntoOurWindow = "Bring another program to the front: nothing is typed into this one.";
constexpr auto dictationIsCopied = "What you said is on the clipboard.";
constexpr auto dictationIsLost = "What you said could not be written: ";
// Added to 5s for a dictation that is shown in full: one of 100 characters stays for 5s + 100 *
// 40ms = 9s.
constexpr Clock::Duration readingTime = 40ms; // for each character
constexpr auto noSpeechModel = "What you said can't be typed: no speech model is ready. ./run fetches missing ones.";
constexpr auto noOtherAppearance = "Night mode can't be switched here: the desktop has no theme for it.";
constexpr auto notOpened = "It can't be opened: no program here does that.";
constexpr auto notLocked = "The screen isn't locked: no program here does that, or you have no password.";
constexpr auto maybeUnsaved = "Is everything saved? To shut the computer down, ask for it once more.";
constexpr auto cannotStore = "Your settings can't be stored on this computer. Its disk may be full.";
constexpr auto notSignedIn = "Not signed in to the calendar: ";
constexpr auto newVersionFailed = "The new version of Velmora Desk does not run here. The former one is back.";
constexpr auto pictureDue = "The device hasn't got the picture. It gets it when it is connected again.";

QString text(bool value) { return value ? "true" : "false"; }

void registerLoginItem() {
    static const QHash<LoginItem::Status, const char *> names = {
        {LoginItem::Status::notRegistered, "notRegistered"},
        {LoginItem::Status::enabled, "enabled"},
        {LoginItem::Status::requiresApproval, "requiresApproval"}};
    const LoginItem::Status status = LoginItem::status();
    logLine("##### Login item status BEFORE register: ", names[status]);
    if (status == LoginItem::Status::requiresApproval) {
        logLine("##### Login item requires user approval: the person has switched it off.");
    } else if (status == LoginItem::Status::enabled) {
        logLine("##### Login item already enabled.");
    } else if (const QString error = LoginItem::add(); error.isEmpty()) {
        logLine("##### Login item registered. New status: ", names[LoginItem::status()]);
    } else {
        logLine("##### Login item could not be registered: ", error);
    }
}

} // namespace

// The window is given pointers to `permissions`, so that has to be declared before `window` in the
// class: members are built in that order and destroyed in the reverse one.
AppDelegate::AppDelegate(Services &services)
    : services(services), permissions(services.permissions, services.preferences, services.clock, services.main),
      toasts(services.clock, services.main, services.sleepAndLock),
      window(services.clock, services.main, services.images,
             {{"navigation", QVariant::fromValue(&services.navigation)},
              {"permissions", QVariant::fromValue(&permissions)},
              {"updates", QVariant::fromValue(&services.updates)}}) {
    connect(&services.rapidTasks, &RapidTaskTrigger::validationFailed, this,
            [this](const QString &message) { toasts.show(message); });
    connect(&services.deviceImages, &DeviceImages::postponed, this, [this] { toasts.show(pictureDue); });
    connect(&services.calendar.manager, &GoogleCalendarManager::signInFailed, this,
            [this](const QString &reason) { toasts.show(notSignedIn + reason); });
    refusals = services.input.refusals.add(services.main, [this] { toasts.show(notIntoOurWindow); });
    untypedDictations = services.audio.untyped().add(services.main, [this] {
        if (const QString text = this->services.audio.lostText(); !text.isEmpty())
            toasts.show(dictationIsLost + text, 5s + text.size() * readingTime);
        else
            toasts.show(dictationIsCopied);
    });
    speechFailures = services.audio.speechFailures.add(services.main, [this] { toasts.show(noSpeechModel, 5s); });
    appearanceFailures =
        services.systemActions.appearanceFailures.add(services.main, [this] { toasts.show(noOtherAppearance); });
    openFailures = services.desktop.openFailures.add(services.main, [this] { toasts.show(notOpened); });
    lockFailures = services.desktop.lockFailures.add(services.main, [this] { toasts.show(notLocked, 5s); });
    shutDownDoubts = services.desktop.shutDownDoubts.add(services.main, [this] { toasts.show(maybeUnsaved, 5s); });
    connect(&services.databaseWatch, &DatabaseWatch::failing, this, [this] { toasts.show(cannotStore); });
    connect(&window, &MainWindow::personActs, &services.databaseWatch, &DatabaseWatch::personActs);
    connect(&window, &MainWindow::painted, this, [this] { permissions.check(); });
    connect(&permissions, &PermissionManager::settingsRequested, this, [this] {
        this->services.worker.post([&desktop = this->services.desktop] { desktop.openSystemSettings(); });
    });
    connect(&window, &MainWindow::quitPressed, this, &AppDelegate::quit);
    connect(&services.quitting, &Quitting::postponed, this, [this](const QString &reason) {
        if (!window.isVisible()) // else the update's own panel says so
            toasts.show(reason);
    });
    connect(&services.quitting, &Quitting::due, this, [] { QCoreApplication::exit(); });
    // A function and not a list, so that the answer tells how the window stands when it is called.
    services.updates.steps.argumentsForSuccessor = [this] { return argumentsForSuccessor(); };
    // The signal comes out of the view's own event filter, and hide() destroys that view. Posting
    // lets the close event finish first.
    connect(&window, &MainWindow::closed, this,
            [this] { this->services.main.post([this] { enterBackgroundMode("userClosedWindow"); }); });
}

// A start by the person shows the window and checks once. A start at login goes into the
// background and asks repeatedly if there is enough input; if not, it leaves both the window and
// the check to reopen().
void AppDelegate::launch(const QStringList &arguments) {
    const bool atLogin = arguments.contains(LoginItem::argument); // the desktop has started the program, not the person
    writeDebugLog("========== applicationDidFinishLaunching START ==========");
    writeDebugLog("launchedAtLogin: " + text(atLogin));
    // An update of the device that a crash has cut short must not hold up the screens for good.
    for (const char *flag : {"isSocUpdating", "isMtSocUpdating", "isMouseUpdating"})
        if (services.preferences.value<bool>(flag))
            services.preferences.setValue(flag, false);

    // The screens come with the answer; the window's first picture goes before them.
    if (!atLogin)
        firstCheck = services.clock.after(firstPicture, services.main, [this] { permissions.check(); });
    else if (permissions.hasEnoughInput())
        permissions.scheduleLoginCheck();
    else
        writeDebugLog("Login launch — Accessibility not granted, flow waits until the user opens the app.");

    setupWindow(atLogin, !arguments.contains(quietArgument));
    // Early enough to catch the answers to the checks above: they arrive through the main queue,
    // in a later turn than this one.
    observePermissionChanges();
    services.calculator.start();
    services.main.post([this] { services.calendar.manager.restorePreviousSignIn(); });
    // Called directly too, since a permission that was there from the start would otherwise have
    // to wait for the first `changed`, which at login is about two seconds away or more.
    startAccessibilityServices();
    services.clipboardMonitor.start();
    services.cursor.start();
    registerLoginItem();
    if (const QString error = LauncherEntry::add(); !error.isEmpty())
        logLine("##### The launcher's entry could not be written: ", error);
    services.applications.refresh();
    services.screenTime.start();
    services.metrics.start();
    // indexOf() gives -1 without the flag. The version is the argument after it; if that is
    // absent, value() gives an empty string instead of reading past the end.
    if (const auto failed = arguments.indexOf(FirstRun::returnArgument); failed >= 0)
        reportFailedVersion(arguments.value(failed + 1));
    writeDebugLog("applicationDidFinishLaunching END (loginLaunch: " + text(atLogin) + ")");
}

// `takesKeyboard` counts only for a start by the person. At login with enough input there is no
// view yet, so entering the background only frees memory and writes the log.
void AppDelegate::setupWindow(bool atLogin, bool takesKeyboard) {
    writeDebugLog("setupWindow: window created. launchedAtLogin: " + text(atLogin));
    if (!atLogin) {
        window.show(takesKeyboard);
        writeDebugLog("Manual/Xcode launch — window shown.");
    } else if (permissions.hasEnoughInput()) {
        enterBackgroundMode("loginLaunch");
    } else {
        writeDebugLog("Login launch — window stays hidden until opened (permissions dialog will show).");
    }
}

void AppDelegate::enterBackgroundMode(const QString &reason) {
    window.hide();
    writeDebugLog("Background mode ON (" + reason + ") — window invisible, UI flow keeps running");
}

// Both ways of ending go through the same request as Ctrl+Q, so they can be postponed like it. A
// second start by the desktop at login is ignored; any other brings the window up.
void AppDelegate::handleSecondStart(const QStringList &arguments) {
    if (arguments.contains(SingleInstance::quitArgument) || arguments.contains(SingleInstance::takeOverArgument))
        quit();
    else if (!arguments.contains(LoginItem::argument))
        reopen();
}

// The person has this version again.
void AppDelegate::reportFailedVersion(const QString &version) {
    services.updates.steps.giveUp(version);
    // Told at once, and again at the person's first click or key press in the window, even if that
    // window is only opened later.
    const auto tell = [this] { toasts.show(newVersionFailed); };
    tell();
    connect(&window, &MainWindow::personActs, this, tell, Qt::SingleShotConnection); // they may not have looked
}

// The program's new version starts as this one stands.
QStringList AppDelegate::argumentsForSuccessor() const {
    // A minimized window counts as not visible, so the successor is then started as at login,
    // without a window.
    if (!window.isVisible())
        return {LoginItem::argument};
    return window.hasKeyboard() ? QStringList() : QStringList(quietArgument);
}

void AppDelegate::reopen() {
    writeDebugLog("applicationShouldHandleReopen called. hasVisibleWindows: " + text(window.isVisible()) +
                  ", backgroundMode: " + text(!window.isVisible()));
    permissions.check();
    // Tested before show(), which would make it visible. Input is offered only when the window
    // comes back, not when a visible one is brought forward.
    if (!window.isVisible()) {
        writeDebugLog("Background mode OFF — window visible");
        permissions.offerInput();
    }
    window.show();
    // Window managers may leave a window where it is if the program asks for it, but not if the person does.
    for (const RunningApplication &application : services.running.all())
        if (application.processId == QCoreApplication::applicationPid())
            services.running.activate(application);
    writeDebugLog("Main window shown from Dock.");
}

void AppDelegate::observePermissionChanges() {
    connect(&permissions, &PermissionManager::changed, this, [this] {
        writeDebugLog("PermissionManager changed — hasAccessibility: " + text(permissions.hasAccessibility()) +
                      ", hasAutomation: " + text(permissions.hasAutomation()));
        if (permissions.hasAccessibility())
            startAccessibilityServices();
        // The order of the two conditions matters: exchange() sets the flag, so it may run only
        // when the permissions are complete. A permission that is lost and given back doesn't
        // start the screens a second time.
        if (permissions.isComplete() && !std::exchange(haveScreensStarted, true)) {
            services.navigation.start([this](ScreenType type) { return makeScreen(type, services); });
            services.updates.resume();
        }
    });
}

// What watches and controls the input of other programs. Runs again whenever the permissions change.
void AppDelegate::startAccessibilityServices() {
    if (!permissions.hasAccessibility()) {
        writeDebugLog("Accessibility not granted — services not started yet.");
        return;
    }
    writeDebugLog("Accessibility granted — starting focus observer, hook, scroll smoother.");
    // These two are called each time this runs with the permission given, while the flag below
    // lets the focus observer start only once.
    services.extraButtonActions.ensureRunning();
    services.scrollSmoother.start();
    if (!std::exchange(hasStartedFocusObserver, true))
        services.focus.startMonitoring();
}

void AppDelegate::terminate() {
    services.audio.takeBackPreview();
    services.input.releaseAll();
    services.calculator.stop();
    services.link.shutdownForAppTermination();
    services.clipboardMonitor.stop();
    logLine("🛑 App is quitting — cleaning up.");
    // Blocks for the whole 800ms, whether or not the link is done sooner, so that the process is
    // still there while the last message goes out.
    services.clock.sleep(farewell);
}
