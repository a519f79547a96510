/*
 * Builds a picture of the running applications from the properties that X11 windows carry, and
 * asks the window manager to act on them. A change of one of the watched properties refreshes the
 * state. Each reading describes every open window, groups the windows by application and works out
 * which is in front and which was in use before. Two things last from one reading to the next: the
 * order in which windows were used, and the applications already looked up. The actions rely on
 * the order of windows that the reading leaves behind.
 */
#include "Platform/Windows/X11RunningApplications.h"

#include "Base/Files.h"
#include "Platform/Programs/InstalledApplications.h"
#include "Platform/Session/LauncherEntry.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/WaylandRunningApplications.h"

#include <QCoreApplication>

namespace {

constexpr quint32 asThePerson = 2; // who asks the window manager
constexpr quint32 allDesktops = 0xffffffff;
constexpr int mostDialogs = 5; // one above the other

} // namespace

// Adds the time spent waiting for a turn to the time spent working, so that a program held up by a
// busy machine doesn't seem idle. With 3.4 s of work and a second number of 20000000 ns in
// schedstat, the result is 3.42 s. A process id of 0 is refused, since the clock would then be our
// own.
std::optional<Clock::Duration> RunningApplication::processorTime() const {
    clockid_t processor;
    timespec time;
    if (processId <= 0 || clock_getcpuclockid(pid_t(processId), &processor) != 0 ||
        clock_gettime(processor, &time) != 0)
        return std::nullopt;
    const qint64 waited = contentOf(QString("/proc/%1/schedstat").arg(processId)).split(' ').value(1).toLongLong();
    return std::chrono::seconds(time.tv_sec) + std::chrono::microseconds((time.tv_nsec + waited) / 1000);
}

std::optional<bool> RunningApplication::hasRested(std::optional<Clock::Duration> workBefore,
                                                  Clock::Duration time) const {
    const auto work = processorTime();
    // Without both measurements, as when the process has ended, nothing can be said either way.
    if (!work || !workBefore)
        return std::nullopt;
    // A wait for a turn is told only when it is over.
    const bool isWaiting = contentOf(QString("/proc/%1/stat").arg(processId)).contains(") R ");
    // Less than a twentieth of the time counts as rest: under 100 ms in 2 s. A process that is
    // running or waiting for a turn right now has not rested, however little the difference.
    return !isWaiting && *work - *workBefore < time / 20;
}

std::unique_ptr<RunningApplications> RunningApplications::create() {
    if (isWaylandSession())
        return std::make_unique<WaylandRunningApplications>();
    return std::make_unique<X11RunningApplications>();
}

X11RunningApplications::X11RunningApplications()
    : telling{events.x11.atom("_NET_CLIENT_LIST"), events.x11.atom("_NET_ACTIVE_WINDOW"),
              events.x11.atom("_NET_WM_STATE"), XCB_ATOM_WM_CLASS},
      state("applications", changes, [this] { return read(); }) {
    QObject::connect(&events, &X11Events::propertyChanged, [this](xcb_atom_t property) {
        if (telling.contains(property))
            state.refresh();
    });
    // Only the root window at first, for the list and the active window. The reading follows the
    // windows themselves as it finds them.
    events.followProperties({events.x11.root()});
    state.refresh();
}

void X11RunningApplications::activate(const RunningApplication &application) {
    if (application.windows.isEmpty())
        return leaveOverview(); // behind which it may already be in front
    // The reading sorts the best window to the end. If that is a dialog, the window it belongs to
    // is activated, provided it is among the application's own.
    activate(ownerOf(application.windows.last(), application.windows));
}

void X11RunningApplications::activatePrevious() {
    if (const xcb_window_t window = state.get().previous)
        activate(window);
}

void X11RunningApplications::hide(const RunningApplication &application) {
    constexpr quint32 iconic = 3;
    for (const xcb_window_t window : application.windows)
        x11.askWindowManager("WM_CHANGE_STATE", window, {iconic});
}

// A request to each window, not an end to the process: a program can still ask about unsaved work.
void X11RunningApplications::quit(const RunningApplication &application) {
    for (const xcb_window_t window : application.windows)
        x11.askWindowManager("_NET_CLOSE_WINDOW", window, {XCB_CURRENT_TIME, asThePerson});
}

// Not every window manager goes to another desktop by itself.
void X11RunningApplications::activate(xcb_window_t window) {
    leaveOverview();
    // A window shown on all desktops counts as being here, so the number that stands for all is
    // not sent as a desktop to go to.
    if (!isOnThisDesktop(window))
        x11.askWindowManager("_NET_CURRENT_DESKTOP", x11.root(), {desktopOf(window)});
    x11.askWindowManager("_NET_ACTIVE_WINDOW", window, {asThePerson});
}

X11RunningApplications::State X11RunningApplications::read() {
    const QList<quint32> open = x11.numbers(x11.root(), "_NET_CLIENT_LIST"),
                         fromBelow = x11.numbers(x11.root(), "_NET_CLIENT_LIST_STACKING");
    const quint32 active = x11.frontWindow();
    events.followProperties(open);
    // Moves the active window to the end and forgets closed ones: with A in front, A, B, C becomes
    // B, C, A.
    used.removeIf([&](xcb_window_t window) { return window == active || !open.contains(window); });
    if (open.contains(active))
        used += active;
    // Not every window manager puts the window on top that is in use.
    const auto lastUse = [&](xcb_window_t window) {
        // Pairs compare by use first, then by height in the stack. A window not yet seen in front
        // has -1 and so comes before each that was: (-1, 4) is less than (0, 1). No window at all
        // gives (-1, -1).
        return std::pair(used.indexOf(window), fromBelow.indexOf(window));
    };

    QList<RunningApplication> running;
    std::optional<RunningApplication> desktop; // if that is in front
    qsizetype frontmost = -1;
    xcb_window_t previous = XCB_NONE;
    QSet<Program> programs;
    for (const xcb_window_t window : open) {
        const Window known = describe(window, open);
        // Noted before any window is skipped, or the lookup of a skipped one would be thrown away
        // below and made again each time.
        programs += known.program;
        // It belongs to no application, though a file manager may draw it: nobody opens, minimizes or closes it.
        if (known.isOfDesktop) {
            if (window == active) {
                desktop = known.application;
                desktop->windows = {window};
            }
            continue;
        }
        // Several processes with the same identifier become one application.
        const auto isSame = [&](const auto &other) { return other.identifier == known.application.identifier; };
        const qsizetype index = std::find_if(running.begin(), running.end(), isSame) - running.begin();
        if (index == running.size())
            running += known.application;
        if (known.isStartPicture && window != active) // the application has yet to open a window
            continue;
        running[index].windows += window;
        const bool isVisible = known.isOrdinary && !hasState(window, "HIDDEN");
        running[index].hasVisibleWindow |= isVisible;
        // The visible window of another process on this desktop that was used last. As the active
        // one ranks highest, this can be the window in front itself, unless that is ours.
        if (isVisible && known.application.processId != QCoreApplication::applicationPid() && isOnThisDesktop(window) &&
            lastUse(window) > lastUse(previous))
            previous = window;
        if (window == active) {
            // If the application has several processes, the one that owns the active window stands
            // for it.
            running[index].processId = known.application.processId;
            if (hasState(window, "MODAL")) {
                const QString title = QString::fromUtf8(x11.property(window, "_NET_WM_NAME"));
                running[index].question = title.isEmpty() ? running[index].name : title; // many have none
            }
            frontmost = index;
        }
    }
    // A program may be installed or upgraded while it has no window.
    byProgram.removeIf([&](const auto &known) { return !programs.contains(known.key()); });
    for (RunningApplication &application : running) {
        if (application.windows.size() > 1)
            std::ranges::sort(application.windows, {}, [&](xcb_window_t window) {
                // Ascending, so the window to activate comes last: the active one, else one on
                // this desktop, else the one used latest. A window here thus beats one used more
                // recently on another desktop.
                return std::tuple(window == active, isOnThisDesktop(window), lastUse(window));
            });
    }
    // The index still holds, because only the windows within each application were sorted, not the
    // applications.
    return {running, frontmost < 0 ? desktop : running[frontmost], previous};
}

// Afresh each time: some programs say only after a while what a window is.
X11RunningApplications::Window X11RunningApplications::describe(xcb_window_t window, const QList<quint32> &open) {
    // The class comes from the owner, so that a dialog goes to its main window's application, but
    // the process from the window itself.
    const Program program(x11.property(ownerOf(window, open), "WM_CLASS"), x11.numbers(window, "_NET_WM_PID").value(0));
    const QList<quint32> types = x11.numbers(window, "_NET_WM_WINDOW_TYPE");
    const auto isOneOf = [&](std::initializer_list<const char *> names) {
        return std::ranges::any_of(names, [&](const char *name) {
            return types.contains(x11.atom(QByteArray("_NET_WM_WINDOW_TYPE_") + name));
        });
    };
    // A window without any type counts as an ordinary one, or older programs would seem to have
    // nothing visible.
    Window described{program, applicationOf(program), types.isEmpty() || isOneOf({"NORMAL", "DIALOG"}),
                     isOneOf({"DESKTOP", "DOCK"}), isOneOf({"SPLASH"})};
    // What applicationOf returns carries no process id.
    described.application.processId = program.second;
    if (isOneOf({"DESKTOP"})) // for which nobody has opened the file manager
        described.application.identifier.clear();
    if (described.application.processId == QCoreApplication::applicationPid())
        described.application.name = LauncherEntry::name;
    return described;
}

// The window that a dialog was opened for: an office suite's dialogs don't say which of its applications they are of.
// Every other window is its own.
xcb_window_t X11RunningApplications::ownerOf(xcb_window_t window, const QList<quint32> &open) const {
    // The limit also ends a ring of windows that name each other as owner. A window without an
    // owner yields 0, which is not among the open ones and stops the search at once.
    for (int level = 0; level < mostDialogs; ++level) {
        const xcb_window_t owner = x11.numbers(window, "WM_TRANSIENT_FOR").value(0);
        if (!open.contains(owner))
            break;
        window = owner;
    }
    return window;
}

bool X11RunningApplications::hasState(xcb_window_t window, const char *state) const {
    return x11.numbers(window, "_NET_WM_STATE").contains(x11.atom(QByteArray("_NET_WM_STATE_") + state));
}

quint32 X11RunningApplications::desktopOf(xcb_window_t window) const {
    // A window that names no desktop is taken to be on all of them, so it isn't left out as being
    // elsewhere.
    return x11.numbers(window, "_NET_WM_DESKTOP").value(0, allDesktops);
}

bool X11RunningApplications::isOnThisDesktop(xcb_window_t window) const {
    const quint32 desktop = desktopOf(window);
    return desktop == allDesktops || desktop == x11.numbers(x11.root(), "_NET_CURRENT_DESKTOP").value(0);
}

// The class holds two names, each ended by a zero: of the window and of its program.
RunningApplication X11RunningApplications::applicationOf(const Program &program) {
    if (const auto known = byProgram.constFind(program); known != byProgram.constEnd())
        return *known;

    const auto &[windowClass, processId] = program;
    // "main", zero, "Painter", zero splits into "main", "Painter" and an empty rest. "Painter" is
    // looked up first, then "main". A missing class gives empty names instead of a failure.
    const QList<QByteArray> names = windowClass.split('\0');
    const QString name = QString::fromUtf8(names.value(1));
    const QList<InstalledApplication> installed = installedApplications();
    auto entry = applicationOfClass(name, installed);
    if (!entry)
        entry = applicationOfClass(QString::fromUtf8(names.value(0)), installed);
    // The last resort, which goes by the process instead of the class.
    if (!entry)
        entry = applicationOfJavaProgram(processId, installed);
    const RunningApplication application = entry ? RunningApplication{.name = entry->name,
                                                                      .identifier = entry->identifier,
                                                                      .categories = entry->categories,
                                                                      .hasEntry = true}
                                                 : RunningApplication{.name = name, .identifier = name};
    // A lookup that found no entry is kept too, so the installed applications aren't searched for
    // it at each reading. It lasts until the program has no open window left.
    byProgram.insert(program, application);
    return application;
}
