/*
 * Carries out the system functions that rapid tasks refer to by name. A table maps each name
 * either to keys to press or to a call that changes the computer directly; a value that isn't in
 * the table is tried as a shortcut of key codes. The same lookup also answers questions about a
 * value, such as whether it pastes, without pressing anything. The direct calls go through the
 * desktop, sound, display and running applications given to the constructor, which must outlive
 * this object.
 */
#include "Input/SystemActions.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/KeyShortcuts.h"
#include "Models/ActionShortcuts.h"
#include "Platform/Input/MacShortcuts.h"

#include <QCoreApplication>

// Each presses keys or does something else.
struct SystemActions::Function {
    QStringView name;
    // In the order in which they are handed over for pressing: modifiers first and the main key
    // last, because keysOf takes the last one as the key.
    QList<quint16> keys;
    // When null, `keys` are pressed instead. The entries are lambdas without captures, which is
    // why a plain function pointer is enough and the object comes in as the argument.
    void (*act)(SystemActions &) = nullptr;
};

namespace {

// Only for characters that KeyCodes::of knows, since the result is dereferenced without a check.
constexpr quint16 keyOf(char character) { return *KeyCodes::of(character); }

QList<quint16> withCommand(char character) { return {KeyCodes::Command, keyOf(character)}; }

void logNotImplemented(const char *side) { logLine("Window Snap ", side, " is not implemented on macOS by default."); }

// An empty `error` means success and logs nothing, so callers can pass on the result of a call as
// it is.
void logFailure(const char *text, const QString &error) {
    if (!error.isEmpty())
        logLine(text, error);
}

} // namespace

// Names must match exactly. An entry has either keys or a call; if it had both, the call would win
// in runSystemFunction, yet keysOf would still report the keys. Muting keeps no record of the
// earlier volume, so unmuting sets it to half.
const SystemActions::Function SystemActions::functions[] = {
    {u"NIGHT_MODE_ON_FUNCTION", {}, [](SystemActions &actions) { actions.setDarkMode(true); }},
    {u"NIGHT_MODE_OFF_FUNCTION", {}, [](SystemActions &actions) { actions.setDarkMode(false); }},
    {u"WIFI_ON_FUNCTION", {}, [](SystemActions &actions) { actions.setWiFiPower(true); }},
    {u"WIFI_OFF_FUNCTION", {}, [](SystemActions &actions) { actions.setWiFiPower(false); }},
    {u"SCREENSHOT_FUNCTION", {KeyCodes::Shift, KeyCodes::Command, keyOf('3')}},
    {u"MUTE_FUNCTION", {}, [](SystemActions &actions) { actions.setOutputVolume(0, "Error muting: "); }},
    {u"UNMUTE_FUNCTION", {}, [](SystemActions &actions) { actions.setOutputVolume(0.5, "Error unmuting: "); }},
    {u"PLAY_FUNCTION", {KeyCodes::Space}},
    {u"PAUSE_FUNCTION", {KeyCodes::Space}},
    {u"INCREASE_BRIGHTNESS_FUNCTION", {}, [](SystemActions &actions) { actions.stepDisplayBrightness(0.3f); }},
    {u"DECREASE_BRIGHTNESS_FUNCTION", {}, [](SystemActions &actions) { actions.stepDisplayBrightness(-0.3f); }},
    {u"INCREASE_VOLUME_FUNCTION", {}, [](SystemActions &actions) { actions.stepOutputVolume(0.3f); }},
    {u"DECREASE_VOLUME_FUNCTION", {}, [](SystemActions &actions) { actions.stepOutputVolume(-0.3f); }},
    {u"LAP_LOCK_FUNCTION", {KeyCodes::Control, KeyCodes::Command, keyOf('Q')}},
    {u"LAP_SLEEP_FUNCTION", {}, [](SystemActions &actions) { actions.sleep(); }},
    {u"LAP_SHUTDOWN_FUNCTION", {}, [](SystemActions &actions) { actions.shutDown(); }},
    {u"DELETE_FUNCTION", {KeyCodes::Delete}},
    {u"CUT_FUNCTION", withCommand('X')},
    {u"COPY_FUNCTION", withCommand('C')},
    {u"PASTE_FUNCTION", withCommand('V')},
    {u"SAVE_FUNCTION", withCommand('S')},
    {u"SAVE_AS_FUNCTION", {KeyCodes::Shift, KeyCodes::Command, keyOf('S')}},
    {u"SELECT_ALL_FUNCTION", withCommand('A')},
    {u"PRINT_FUNCTION", withCommand('P')},
    {u"NEW_BROWSER_TAB_FUNCTION", withCommand('T')},
    {u"CLOSE_BROWSER_TAB_FUNCTION", withCommand('W')},
    {u"REFRESH_FUNCTION", withCommand('R')},
    {u"CLOSE_ALL_APPS_FUNCTION", {}, [](SystemActions &actions) { actions.quitVisibleApplications(); }},
    {u"MINIMIZE_ALL_WINDOW_FUNCTION", {}, [](SystemActions &actions) { actions.hideVisibleApplications(); }},
    {u"SHOW_DESKTOP_FUNCTION", {KeyCodes::Command, KeyCodes::F3}},
    {u"TASK_MANAGER_FUNCTION", {KeyCodes::Command, KeyCodes::Option, KeyCodes::Escape}},
    {u"WINDOW_SNAP_LEFT_FUNCTION", {}, [](SystemActions &) { logNotImplemented("Left"); }},
    {u"WINDOW_SNAP_RIGHT_FUNCTION", {}, [](SystemActions &) { logNotImplemented("Right"); }},
    {u"WINDOW_SNAP_TOP_FUNCTION", {}, [](SystemActions &) { logNotImplemented("Top"); }},
    {u"WINDOW_SNAP_BOTTOM_FUNCTION", {}, [](SystemActions &) { logNotImplemented("Bottom"); }},
};

SystemActions::SystemActions(DesktopActions &desktop, RunningApplications &running, SoundOutput &output,
                             MainDisplay &display, Queue &main, Queue &worker)
    : desktop(desktop), running(running), output(output), display(display), main(main), worker(worker) {}

// The result points into the static table, so it stays valid and isn't the caller's to delete.
// Null when the name isn't there.
const SystemActions::Function *SystemActions::functionNamed(const QString &name) {
    const auto function = std::ranges::find(functions, name, &Function::name);
    return function == std::end(functions) ? nullptr : function;
}

// Also false for a value that isn't in the table, whether it is a shortcut or unknown.
bool SystemActions::pressesNoKeys(const QString &value) const {
    const Function *function = functionNamed(value);
    return function && function->act;
}

// Splits a function or a shortcut into its modifiers and its main key: "SAVE_AS_FUNCTION" gives
// Shift and Command with the key S. A function that makes a call has no keys, so it gives no
// modifiers and key 0.
std::pair<Modifiers, quint16> SystemActions::keysOf(const QString &value) {
    const Function *function = functionNamed(value);
    const QList<quint16> keys = function ? function->keys : keyCodesOf(value);
    Modifiers modifiers;
    for (const quint16 key : keys)
        modifiers |= modifierOf(key);
    return {modifiers, keys.isEmpty() ? quint16(0) : keys.last()};
}

bool SystemActions::isForDesktop(const QString &value) { return std::apply(desktopActionOf, keysOf(value)); }

// Judged by the keys and not by the name, so a shortcut of key codes for the same keys as
// "PASTE_FUNCTION" gets the same answer.
bool SystemActions::isPasting(const QString &value) {
    return std::apply(clipboardUseOf, keysOf(value)) == ClipboardUse::Pasting;
}

void SystemActions::runSystemFunction(const QString &value, Keyboard &input) {
    const Function *function = functionNamed(value);
    if (!function) {
        // The table is asked first, so key codes are only considered for values that aren't names
        // in it.
        if (isKeyCodeShortcut(value))
            return postKeyShortcut(input, value);
        return logLine("Unknown system action: ", value);
    }
    // Keys are pressed on the calling thread. A call asked for on the main thread moves to the
    // worker, so the main thread doesn't wait for it; on another thread it runs at once and is
    // over when this returns, which keeps the steps of a task in order. The posted job uses this
    // object, which must still exist by then.
    if (!function->act)
        pressKeys(input, function->keys);
    else if (main.isCurrent())
        worker.post([this, act = function->act] { act(*this); });
    else
        function->act(*this);
}

void SystemActions::setDarkMode(bool dark) {
    const QString error = desktop.setDarkAppearance(dark);
    logFailure("AppleScript error: ", error);
    // Unlike the other failures here, this one is also announced and not just logged.
    if (!error.isEmpty())
        appearanceFailures.notify();
}

void SystemActions::setWiFiPower(bool on) { logFailure("networksetup error: ", desktop.setWiFi(on)); }
void SystemActions::sleep() { logFailure("`pmset` failed: ", desktop.sleep()); }
void SystemActions::shutDown() { logFailure("AppleScript Error: ", desktop.shutDown()); }

void SystemActions::setOutputVolume(float volume, const char *failure) {
    if (const std::error_code error = output.setVolume(volume))
        logLine(failure, QString::fromStdString(error.message()));
}

void SystemActions::stepOutputVolume(float step) {
    const auto volume = output.volume();
    if (!volume)
        return logLine("Error getting volume: there is no output");
    // At the limits, a step up and a step down don't cancel out: 0.9 goes up to 1 and then down to
    // 0.7.
    const float changed = std::clamp(*volume + step, 0.f, 1.f);
    if (const std::error_code error = output.setVolume(changed))
        return logLine("Error setting volume: ", error.value());
    logLine("Volume set to: ", changed * 100, "%");
}

void SystemActions::stepDisplayBrightness(float step) {
    // Kept within 0 and 1 like the volume: 0.2 lowered by 0.3 gives 0.
    const float changed = std::clamp(display.brightness() + step, 0.f, 1.f);
    if (!display.setBrightness(changed))
        logLine("Brightness set to: ", changed * 100, "%");
}

void SystemActions::quitVisibleApplications() {
    for (const RunningApplication &application : visibleApplications()) {
        // Quitting ourselves would end the link to the device.
        if (application.processId != QCoreApplication::applicationPid())
            running.quit(application);
    }
}

// Our own program is hidden too if it has a visible window, since hiding doesn't end it.
void SystemActions::hideVisibleApplications() {
    for (const RunningApplication &application : visibleApplications())
        running.hide(application);
}

// All but the file manager.
QList<RunningApplication> SystemActions::visibleApplications() const {
    // A list of our own, so leaving entries out doesn't touch what `running` holds, and the loops
    // above go over a fixed list while programs quit or hide.
    QList<RunningApplication> applications = running.all();
    applications.removeIf([](const RunningApplication &application) {
        return !application.hasVisibleWindow || application.isFileManager();
    });
    return applications;
}
