/*
 * Carries out the shortcuts that the device triggers and starts the applications it names. A
 * shortcut's name is looked up in a table of widget functions that the constructor fills; a name
 * that isn't there falls through to SystemActions with the shortcut's Mac key. Some table entries
 * run at once in the calling thread, while those wrapped in `later` are posted to the worker, so
 * the private methods are not all run by the same thread.
 */
#include "Input/WidgetsTriggerFromDevice.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/KeyShortcuts.h"
#include "Models/Applications.h"

#include <QStandardPaths>

namespace {

constexpr auto webMail = "https://mail.google.com";
constexpr auto cloudDrive = "https://drive.google.com";
constexpr auto cloudDriveApplication = "Google Drive";

constexpr auto mediaKeyTime = 80ms;

} // namespace

WidgetsTriggerFromDevice::WidgetsTriggerFromDevice(DataCentralManager &hub, Clock &clock, InputEvents &input,
                                                   DesktopActions &desktop, AudioControlManager &audio,
                                                   ApplicationLauncher &launcher, SystemActions &system, Queue &worker)
    : clock(clock), input(input), desktop(desktop), system(system) {
    // Makes a function that merely posts the job, so trigger returns at once and its log line says
    // that the job was handed over, not that it is done. The worker is held by reference.
    const auto later = [&worker](std::function<void()> job) { return [&worker, job] { worker.post(job); }; };
    widgetFunctions = {
        {"Microphone1x1Widget", later([&audio] { audio.toggleMicrophone(); })},
        {"Audio1x1Widget", later([&audio] { audio.toggleOutputMute(); })},
        {"DesktopLock1x1Widget", later([&desktop] { desktop.lockScreen(); })},
        {"Download1x1Widget", later([this] { openDownloads(); })},
        {"GDrive1x1Widget", later([this] { openCloudDrive(); })},
        {"Gmail1x1Widget", later([&desktop] { desktop.open(QUrl(webMail)); })},
        {"Settings1x1Widget", later([&desktop] { desktop.openSystemSettings(); })},
        {"Bluetooth1x1Widget", later([&desktop] { desktop.openBluetoothSettings(); })},
        {"PlayPauseKey1x1Widget", later([this] { sendPlayPause(); })},
        {"EscKey1x1Widget", [this] { sendEscKey(); }},
        {"Snapshot1x1Widget",
         [&input] {
             // Command+Shift+3 is the macOS shortcut for a picture of the whole screen.
             pressKeys(input, {KeyCodes::Command, KeyCodes::Shift, *KeyCodes::of('3')});
         }},
        {"Camera1x1Widget", [&launcher] { launcher.open("Photo Booth"); }},
        {"Gallery1x1Widget", [&launcher] { launcher.open("Photos"); }},
        {"Music1x1Widget", [&launcher] { launcher.open("Music"); }},
    };
    hub.onMain("ShortcutsKeyData", [this](const Message &message) {
        const auto shortcut = message.as<ShortcutsKeyData>();
        if (shortcut && shortcut->method == "trigger")
            trigger(*shortcut);
    });
    hub.onMain("ApplicationCurrentData", [&launcher](const Message &message) {
        const auto wanted = message.as<CurrentApplicationDataModel>();
        if (!wanted || wanted->method != "open")
            return;
        // Just the first entry counts. With an empty list, value(0) gives a default entry whose
        // name is empty, and nothing is opened.
        if (const QString name = wanted->applicationCurrentData.value(0).applicationName; !name.isEmpty())
            launcher.open(name);
    });
}

void WidgetsTriggerFromDevice::trigger(const ShortcutsKeyData &shortcut) {
    const QString name = shortcut.keyDetails.name;
    // The table goes first: a shortcut with a widget's name never reaches its Mac key.
    if (const auto widget = widgetFunctions.constFind(name); widget != widgetFunctions.constEnd()) {
        (*widget)();
        logLine("#####----CentralManager----Triggered ", shortcut.dataType, " widget function: ", name);
    } else {
        system.runSystemFunction(shortcut.keyDetails.macKey, input.forOthers(TypedBy::Person));
    }
}

void WidgetsTriggerFromDevice::openDownloads() {
    desktop.open(QUrl::fromLocalFile(QStandardPaths::writableLocation(QStandardPaths::DownloadLocation)));
}

void WidgetsTriggerFromDevice::openCloudDrive() {
    // A failed launch doesn't end the search. If no application of that name starts, the web page
    // is opened instead.
    for (const InstalledApplication &application : installedApplications())
        if (application.name == cloudDriveApplication && desktop.launch(application).error.isEmpty())
            return;
    desktop.open(QUrl(cloudDrive));
}

void WidgetsTriggerFromDevice::sendPlayPause() {
    // An empty answer means that the command was sent. Otherwise the play key is pressed instead,
    // going down and up as on a keyboard.
    if (desktop.sendMediaCommand(MediaCommand::PlayPause).isEmpty())
        return logLine("[MediaKey] Sent via MRMediaRemote command: ", int(MediaCommand::PlayPause));
    input.postPlayKey(true);
    // Blocks the thread while the key is down, which is why the table posts this function to the
    // worker.
    clock.sleep(mediaKeyTime);
    input.postPlayKey(false);
}

void WidgetsTriggerFromDevice::sendEscKey() {
    pressKeys(input, {KeyCodes::Escape});
    logLine("[EscKey] Sent ESC");
}
