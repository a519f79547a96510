/*
 * Lets the two side buttons of a mouse do a pair of actions taken from the user's settings.
 * ensureRunning compares the settings with isRunning and takes the buttons or gives them back;
 * while they are taken, each press and release is posted to the main queue and handled there. A
 * press looks up the active action and either runs its own branch, on the worker if it concerns
 * sound or windows, or presses the key combination from the table. Releases matter to the
 * application switcher alone, which may hold keys down between events.
 */
#include "Input/XButtonShortcutManager.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/KeyShortcuts.h"

namespace {

constexpr int secondButton = 4;
constexpr float volumeStep = 0.05f;

// What the buttons can do, by the name of the setting; of several that are on the first counts. Those without
// combinations do more than press keys.
const struct Action {
    // Both the key in the settings and the name that handleButtonDown compares with, so the two
    // places must change together. The order of words in a name need not be that of the buttons:
    // with "copyPaste" the first button pastes and the second copies.
    QString name;
    const char *first = nullptr;
    const char *second = nullptr;
} actions[] = {
    {"switchApp"},
    {"forwardorbackward", "cmd+left", "cmd+right"},
    {"undoRedo", "cmd+z", "cmd+shift+z"},
    {"copyPaste", "cmd+v", "cmd+c"},
    {"zoomInOut"},
    {"saveAs", "cmd+s", "cmd+shift+s"},
    {"screenshotPaste", "cmd+v", "cmd+ctrl+shift+3"},
    {"snipToolPaste", "cmd+v", "cmd+ctrl+shift+4"},
    {"previousNextTrack", "ctrl+cmd+left", "ctrl+cmd+right"},
    {"volumeDownUp"},
    {"mutePlayPause"},
    {"snapLeftRight"},
    {"minimizeMaximizeAll", "cmd+option+m", "fn+ctrl+f"},
    {"taskViewCloseApp", nullptr, "cmd+q"},
    {"toggleFullScreenCenter", "fn+ctrl+f", "fn+ctrl+f"},
};

const Action *activeHyperKeyAction(const Settings &settings) {
    const auto isOn = [&](const Action &action) { return settings.value(action.name) != 0; };
    const auto active = std::find_if(std::begin(actions), std::end(actions), isOn);
    // Points into the static table, so the result stays valid; null when no action is on.
    return active == std::end(actions) ? nullptr : active;
}

void nudgeOutputVolume(SoundOutput &output, bool up) {
    const auto volume = output.volume();
    if (!volume)
        return;
    // Kept between 0 and 1: a step up from 0.98 gives 1, a step down from 0.03 gives 0.
    const float changed = std::clamp(*volume + (up ? volumeStep : -volumeStep), 0.f, 1.f);
    if (!output.setVolume(changed))
        logLine("🔊 Volume ", up ? "Up" : "Down", " → ", int(changed * 100), "%");
}

void setOutputMuted(SoundOutput &output, bool muted) {
    if (!output.setMuted(muted))
        logLine(muted ? "🔇 Muted" : "🔊 Unmuted");
}

void snapFrontWindow(DesktopActions &desktop, bool right) {
    if (const QString error = desktop.snapFrontWindow(right); !error.isEmpty())
        return logLine("⚠️ Snap error: ", error);
    logLine("🪟 Window snapped ", right ? "right" : "left");
}

} // namespace

XButtonShortcutManager::XButtonShortcutManager(const AppConstants &constants, NavigationsDBManager &navigations,
                                               Permissions &permissions, ExtraButtons &buttons, InputEvents &input,
                                               DesktopActions &desktop, SoundOutput &output, Clock &clock, Queue &main,
                                               Queue &worker)
    : constants(constants), navigations(navigations), permissions(permissions), buttons(buttons), input(input),
      desktop(desktop), output(output), main(main), worker(worker), switcher(input, clock, main) {
    // The constructor itself takes no buttons. That waits for a change of user or a call of
    // ensureRunning.
    connect(&constants, &AppConstants::currentUserChanged, this, &XButtonShortcutManager::ensureRunning);
}

void XButtonShortcutManager::ensureRunning() {
    // Callers may be on any thread, while isRunning and the switcher are also used by the button
    // handlers, which run on the main queue.
    main.post([this] {
        const Settings chosen = settings();
        // Needs both the general switch and at least one action that is on; without either, the
        // buttons go back to the system.
        if (!chosen.value("smartContext") || !activeHyperKeyAction(chosen))
            return stop();
        // A different choice of action needs no restart, because handleButtonDown reads the
        // settings afresh at each press.
        if (isRunning)
            return logLine("✅ Hook already running — no action needed.");
        logLine("⚙️ Hook not running — starting now.");
        start();
    });
}

void XButtonShortcutManager::start() {
    // isRunning stays false here, so the next ensureRunning tries again.
    if (!permissions.canControlInput())
        return logLine("⚙️ Accessibility not granted yet — hook not started.");
    // The buttons may be given back from here, which their handler must not do.
    isRunning = buttons.take([this](int button, bool down) {
        main.post([this, button, down] { down ? handleButtonDown(button) : handleButtonUp(button); });
    });
    logLine(isRunning ? "✅ XButton hook started."
                      : "⚠️ Failed to create event tap — check Accessibility permission.");
}

void XButtonShortcutManager::stop() {
    // Comes first and even when nothing runs: if the settings are switched off while the first
    // button is down, Command must not stay pressed.
    switcher.releaseCommand();
    // Gives the buttons back just once per successful start, however often stop is called.
    if (std::exchange(isRunning, false))
        buttons.giveBack();
    logLine("🛑 XButton hook stopped.");
}

void XButtonShortcutManager::handleButtonDown(int button) {
    const Action *action = activeHyperKeyAction(settings());
    if (!action)
        return logLine("⚠️ No active HyperKey action found.");
    logLine("🖱️ DOWN btn", button, " → action: ", action->name);
    const bool second = button == secondButton;
    if (action->name == "switchApp") {
        // The two buttons work together: the first holds Command until it is released, and each
        // press of the second adds a Tab, which steps through the applications.
        second ? switcher.pressTab() : switcher.holdCommand();
    } else if (action->name == "volumeDownUp") {
        // Captures the sound output itself and not this object, so a job still waiting in the
        // worker doesn't need the manager to be alive.
        worker.post([&output = output, second] { nudgeOutputVolume(output, second); });
    } else if (action->name == "mutePlayPause") {
        worker.post([&output = output, second] { setOutputMuted(output, second); });
    } else if (action->name == "zoomInOut") {
        zoom(input, second);
    } else if (action->name == "snapLeftRight") {
        worker.post([&desktop = desktop, second] { snapFrontWindow(desktop, second); });
    } else if (const char *combo = second ? action->second : action->first) {
        // Reached by the actions without a branch above; a null combination does nothing.
        logLine("🔹 ", action->name, " btn", button, " → ", combo);
        postKeyComboText(input, combo);
    }
}

void XButtonShortcutManager::handleButtonUp(int button) {
    // Doesn't ask which action is active. If the settings change between press and release, the
    // keys held by the switcher are still let go.
    button == secondButton ? switcher.releaseTab() : switcher.releaseCommand();
}

// Of the user at the computer; of the first user while there is none.
Settings XButtonShortcutManager::settings() const {
    constexpr qint64 firstUser = 1;
    const qint64 user = constants.currentUserId().value_or(firstUser);
    auto settings = navigations.hyperKey.fetchSettings(user);
    // Also used when the current user has no saved settings. The comparison avoids asking twice
    // for the first user, and if there is nothing for either, the result is an empty Settings.
    if (!settings && user != firstUser)
        settings = navigations.hyperKey.fetchSettings(firstUser);
    return settings.value_or(Settings());
}

// The order and case of the names don't matter, and unknown names are skipped. Of several ordinary
// keys the last one counts: "cmd+ctrl+shift+3" becomes three modifiers and the key for 3.
void postKeyComboText(InputEvents &input, const QString &text) {
    static const QHash<QString, Modifier> modifierNames = {{"cmd", Modifier::Command},
                                                           {"shift", Modifier::Shift},
                                                           {"ctrl", Modifier::Control},
                                                           {"option", Modifier::Option},
                                                           {"fn", Modifier::Fn}};
    Modifiers modifiers;
    std::optional<quint16> key;
    for (const QString &name : text.toLower().split(u'+', Qt::SkipEmptyParts)) {
        if (const auto modifier = modifierNames.constFind(name); modifier != modifierNames.constEnd())
            modifiers |= *modifier;
        else if (const auto code = KeyCodes::fromWindowsName(name))
            key = code;
    }
    // Modifiers alone, as in "cmd+shift", press nothing.
    if (!key)
        return logLine("⚠️ Unknown key combo: ", text);
    tapKey(input, *key, modifiers);
    logLine("🎹 → ", text);
}
