#include "Platform/Windows/WaylandRunningApplications.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Platform/DBus.h"
#include "Platform/Programs/InstalledApplications.h"
#include "Platform/Programs/ProcessGroup.h"
#include "Platform/Windows/Compositor.h"

#include <QStandardPaths>
#include <QTimer>

namespace {

const QString dbus = "org.freedesktop.DBus";

// Runs in KWin, which knows every window. 5 and 6 have different names for the same. Of an office suite, only the end
// of a window's title tells which of its applications it belongs to, and that comes late. A dialog has the title of its
// main window.
constexpr auto kwinScript = R"(
const followed = new Set();
let told = "";
const mainOf = window => window.transientFor ? mainOf(window.transientFor) : window;
const titleOf = window => window ? mainOf(window).caption.replace(/ <\d+>\u200e?$/, "") : ""; // KWin counts equal ones
const endOf = title => title.split(/ [-\u2014] /).slice(1).pop() || "";
function tell(window) {
    const text = name => window ? String(window[name]) : "";
    told = endOf(titleOf(window));
    callDBus("%1", "/front", "", "frontChanged",
             text("pid"), text("desktopFileName"), text("resourceClass"), titleOf(window), text("internalId"));
}
function follow(window) {
    tell(window);
    if (!window || followed.has(String(window.internalId)))
        return;
    followed.add(String(window.internalId));
    window.captionChanged.connect(() => { if (window.active && endOf(titleOf(window)) !== told) tell(window); });
}
(workspace.windowActivated || workspace.clientActivated).connect(follow);
follow(workspace.activeWindow || workspace.activeClient);
)";

// Gives the keyboard to the main window of the dialog that has it. KWin leaves it to one that needs an answer.
constexpr auto kwinLeavingDialog = R"(
const mainOf = window => window.transientFor ? mainOf(window.transientFor) : window;
const property = workspace.windowActivated ? "activeWindow" : "activeClient";
if (workspace[property] && workspace[property].transientFor)
    workspace[property] = mainOf(workspace[property]);
)";

void runInKWin(const QString &name, const QString &script) {
    const QString file = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + '/' + name + ".js";
    if (const QString error = saveFile(file, script.toUtf8()); !error.isEmpty())
        return logLine("⚠️ KWin can't be asked for its windows: ", error);
    const auto ask = [&](const QString &method, const QVariantList &arguments) {
        DBus::ask(QDBusConnection::sessionBus(), "org.kde.KWin", "/Scripting", "org.kde.kwin.Scripting", method,
                  arguments);
    };
    ask("unloadScript", {name}); // of an earlier time
    ask("loadScript", {file, name});
    ask("start", {});
}

// A program that has just come may be too busy to answer, or give its window a title only later.
constexpr auto secondLook = 2s;

// An office suite is one program with an entry for each of its parts, which only the titles of its windows name.
std::optional<InstalledApplication> entryOf(const QStringList &programNames, const QString &title) {
    const QList<InstalledApplication> installed = installedApplications();
    std::optional<InstalledApplication> known;
    for (const QString &name : programNames) {
        if (!known)
            known = applicationOfClass(name, installed);
    }
    const auto named = std::ranges::find_if(installed, [&](const InstalledApplication &entry) {
        return (!known || known->command == entry.command) &&
               (title.endsWith(" - " + entry.name) || title.endsWith(" — " + entry.name));
    });
    return named == installed.end() ? known : std::optional(*named);
}

// The services that a program offers: by them the desktop starts it, and they are named like its entry.
QStringList servicesOf(qint64 processId) {
    const QDBusConnection session = QDBusConnection::sessionBus();
    QStringList names = DBus::callBus(session, "ListNames").arguments().value(0).toStringList();
    names.removeIf([&](const QString &name) {
        return name.startsWith(':') ||
               DBus::callBus(session, "GetConnectionUnixProcessID", {name}).arguments().value(0) != processId;
    });
    return names;
}

// `names` are what the program calls itself, as far as it does. None for the one that draws the frames of X11 windows
// in GNOME: it tells of them as if they were its own.
std::optional<RunningApplication> runningAs(qint64 processId, QStringList names, const QString &title) {
    names += programOf(processId);
    names.removeAll({});
    if (names.contains("mutter-x11-frames"))
        return std::nullopt;
    auto entry = entryOf(names, title);
    if (!entry) // as with GNOME's terminal, whose windows are a server's
        entry = entryOf(servicesOf(processId), title);
    if (entry)
        return RunningApplication{entry->name, entry->identifier, entry->categories, processId, true, {}, true};
    const QString name = names.value(0);
    return RunningApplication{.name = name, .identifier = name, .processId = processId, .hasVisibleWindow = true};
}

std::optional<RunningApplication> applicationBehind(const AccessibleElement &window) {
    const AccessibleElement program{window.bus, window.program, AccessibleElement::root};
    return runningAs(program.processId(), {program.name()}, window.name());
}

} // namespace

WaylandRunningApplications::WaylandRunningApplications() : front("front", changes, [this] { return read(); }) {
    front.refresh();
}

QList<RunningApplication> WaylandRunningApplications::all() const {
    QList<RunningApplication> all = X11RunningApplications::all();
    if (const auto starting = front.get(); starting && !starting->hasVisibleWindow)
        all += *starting;
    return all;
}

std::optional<RunningApplication> WaylandRunningApplications::frontmost() const {
    if (const auto ofX11 = X11RunningApplications::frontmost())
        return ofX11;
    const auto other = front.get();
    return other && other->hasVisibleWindow ? other : std::nullopt;
}

void WaylandRunningApplications::activate(const RunningApplication &application) {
    if (application.windows.isEmpty() && isKWin())
        front.refreshAfter([this] { isDialogInTheWay = true; });
    else
        X11RunningApplications::activate(application);
}

void WaylandRunningApplications::activatePrevious() {
    if (const auto own = X11RunningApplications::frontmost())
        hide(*own);
}

void WaylandRunningApplications::activeChanged(const QDBusMessage &event) {
    front.refreshAfter(
        [this, isActive = event.arguments().value(1).toInt() == 1, program = event.service(), path = event.path()] {
            setActive({bus, program, path}, isActive);
        });
    QTimer::singleShot(secondLook, this, [this] { front.refresh(); });
}

void WaylandRunningApplications::setActive(const AccessibleElement &element, bool isActive) {
    const auto isIt = [&](const ActiveWindow &window) {
        return window.element.program == element.program && window.element.path == element.path;
    };
    if (!isActive)
        active.removeIf(isIt);
    else if (std::ranges::none_of(active, isIt))
        active += ActiveWindow{element};
}

void WaylandRunningApplications::programsChanged() {
    const auto look = [this] { front.refreshAfter([this] { areProgramsNew = true; }); };
    look();
    QTimer::singleShot(secondLook, this, look);
}

void WaylandRunningApplications::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (now.isEmpty())
        front.refreshAfter([this, program] {
            active.removeIf([&](const ActiveWindow &window) { return window.element.program == program; });
            greeted.remove(program);
        });
}

void WaylandRunningApplications::frontChanged(const QString &processId, const QString &entry,
                                              const QString &windowClass, const QString &title, const QString &window) {
    front.refreshAfter([=, this] {
        inKWin.reset();
        if (!processId.isEmpty())
            inKWin = runningAs(processId.toLongLong(), {entry, windowClass}, title);
        if (inKWin)
            inKWin->ownWindow = quint32(qHash(window));
    });
}

std::optional<RunningApplication> WaylandRunningApplications::read() {
    if (isKWin()) {
        if (!std::exchange(isKWinAsked, true))
            askKWin();
        if (std::exchange(isDialogInTheWay, false))
            runInKWin("velmora-desk-leave-dialog", kwinLeavingDialog);
        return inKWin;
    }
    if (!bus.isConnected())
        connectToBus();
    if (std::exchange(areProgramsNew, false))
        greetPrograms();
    while (!active.isEmpty() && active.last().element.isNoWindow()) // dialogs may go without a word
        active.removeLast();
    if (active.isEmpty())
        return std::nullopt;
    auto &[window, application] = active.last();
    if (!application || !application->hasEntry)
        application = applicationBehind(window);
    if (application) {
        application->isInDialog = window.isDialog(false);
        application->question = window.isDialog(true) ? window.name() : QString();
        application->ownWindow = quint32(qHash(window.path));
        application->hasVisibleWindow &= !window.isStartPicture(); // asked last: one that starts answers late
    }
    return application;
}

void WaylandRunningApplications::askKWin() {
    QDBusConnection session = QDBusConnection::sessionBus();
    session.registerObject("/front", this, QDBusConnection::ExportScriptableSlots);
    runInKWin("velmora-desk-front", QString(kwinScript).arg(session.baseService()));
}

void WaylandRunningApplications::connectToBus() {
    bus = AccessibleElement::connectToBus("velmora-front");
    // Qt's programs tell of the state only along with the others.
    requested = AccessibleEvents({"object:state-changed:active", "window:activate", "window:deactivate"});
    bus.connect({}, {}, "org.a11y.atspi.Event.Object", "StateChanged", {"active"}, {}, this,
                SLOT(activeChanged(QDBusMessage)));
    bus.connect("org.a11y.atspi.Registry", AccessibleElement::root, "org.a11y.atspi.Event.Object", "ChildrenChanged",
                this, SLOT(programsChanged()));
    bus.connect(dbus, {}, dbus, "NameOwnerChanged", this, SLOT(ownerChanged(QString, QString, QString)));
    active.clear();
    greeted.clear();
    areProgramsNew = true;
}

// A window may have got the keyboard before its program was on the bus, and nobody tells that later.
void WaylandRunningApplications::greetPrograms() {
    requested.request(bus); // one that suffers from being asked may be among them
    for (const AccessibleElement &program : AccessibleElement::programs(bus)) {
        if (greeted.contains(program.program))
            continue;
        const auto window = program.findActiveWindow();
        if (window || !program.name().isEmpty())
            greeted += program.program;
        if (window)
            setActive(*window, true);
    }
}
