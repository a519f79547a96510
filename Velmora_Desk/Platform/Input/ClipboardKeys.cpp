#include "Platform/Input/ClipboardKeys.h"

#include "Base/Files.h"
#include "Base/KeyCodes.h"
#include "Platform/Input/X11Keys.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

#include <QDir>

namespace {

// Where Control and V do something else than paste, also with Shift, by the class of the windows.
const QByteArrayList selectionPrograms = {"XTerm", "UXTerm", "KOI8RXTerm", "URxvt", "Rxvt", "Emacs", "Gvim"};

// What draws a terminal within a larger program.
constexpr const char *terminalLibraries[] = {"/libvte-", "/konsolepart.so", "/libqtermwidget"};

// Terminals that draw all by themselves: GNOME's Wayland session doesn't tell that they are in front.
const QByteArrayList silentTerminals = {"kitty", "alacritty", "foot", "footclient"};

bool isSilentTerminalOpen() {
    const QByteArray inThisSession = "WAYLAND_DISPLAY=" + qgetenv("WAYLAND_DISPLAY");
    return std::ranges::any_of(QDir("/proc").entryList({"[0-9]*"}), [&](const QString &process) {
        const QString folder = "/proc/" + process;
        return silentTerminals.contains(contentOf(folder + "/comm").trimmed()) &&
               contentOf(folder + "/environ").split('\0').contains(inThisSession);
    });
}

bool mayHoldTerminal(qint64 process) {
    const QByteArray libraries = contentOf(QString("/proc/%1/maps").arg(process));
    return std::ranges::any_of(terminalLibraries, [&](const char *library) { return libraries.contains(library); });
}

} // namespace

std::pair<quint16, Modifiers> ClipboardKeys::keyFor(quint16 letter) const {
    const bool isPasting = letter == KeyCodes::of('V');
    if (isPasting && pasting >= WithShiftAndInsert)
        return {KeyCodes::Insert, Modifier::Shift};
    if (letter == KeyCodes::of('C') && copying == WithInsert)
        return {KeyCodes::Insert, Modifier::Command};
    return {letter, Modifiers(Modifier::Command).setFlag(Modifier::Shift, isPasting && pasting == AlsoWithShift)};
}

ClipboardKeys ClipboardKeys::inFront(const X11Keys &keys, const RunningApplications &running, const TextFocus &focus) {
    const X11Connection &x11 = keys.x11;
    if (selectionPrograms.contains(x11.property(x11.frontWindow(), "WM_CLASS").split('\0').value(1)))
        return {OfSelection, FromSelection};
    const Pasting usual = keys.canWriteV() ? Usual : WithShiftAndInsert;
    const auto front = running.frontmost();
    if (!front) // or it is another program that tells nothing: most paste with Shift and Insert, too
        return isSilentTerminalOpen() ? ClipboardKeys{OfSelection, FromSelection} : ClipboardKeys{WithControl, usual};
    const std::optional<bool> isInTerminal = front->isTerminal() ? true : focus.isInTerminal(front->processId);
    if (isInTerminal == true)
        return {OfSelection, AlsoWithShift};
    return {isInTerminal || !mayHoldTerminal(front->processId) ? WithControl : WithInsert, usual};
}
