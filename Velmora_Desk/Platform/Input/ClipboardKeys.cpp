#include "Platform/Input/ClipboardKeys.h"

#include "Base/Files.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"
#include "Platform/X11Connection.h"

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

ClipboardKeys ClipboardKeys::inFront(const X11Connection &x11, const RunningApplications &running,
                                     const TextFocus &focus) {
    if (selectionPrograms.contains(x11.property(x11.frontWindow(), "WM_CLASS").split('\0').value(1)))
        return {OfSelection, FromSelection};
    const auto front = running.frontmost();
    if (!front) // or it is another program that tells nothing: most paste with Shift and Insert, too
        return isSilentTerminalOpen() ? ClipboardKeys{OfSelection, FromSelection} : ClipboardKeys();
    const std::optional<bool> isInTerminal = front->isTerminal() ? true : focus.isInTerminal(front->processId);
    if (isInTerminal == true)
        return {OfSelection, AlsoWithShift};
    return {isInTerminal || !mayHoldTerminal(front->processId) ? WithControl : WithInsert, Usual};
}
