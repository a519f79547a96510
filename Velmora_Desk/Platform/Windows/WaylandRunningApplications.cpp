#include "Platform/Windows/WaylandRunningApplications.h"

#include "Platform/Programs/InstalledApplications.h"

#include <QFileInfo>
#include <QTimer>

namespace {

const QString dbus = "org.freedesktop.DBus";

// A program that has just come may be too busy to answer, or give its window a title only later.
constexpr auto secondLook = 2s;

// An office suite is one program with an entry for each of its parts, which only the titles of its windows name.
std::optional<InstalledApplication> entryOf(const QStringList &programNames, const QString &title) {
    const QList<InstalledApplication> installed = installedApplications();
    for (const QString &name : programNames) {
        if (const auto entry = applicationOfClass(name, installed))
            return entry;
    }
    const auto named = std::ranges::find_if(installed, [&](const InstalledApplication &entry) {
        return title.endsWith(" - " + entry.name) || title.endsWith(" — " + entry.name);
    });
    return named == installed.end() ? std::nullopt : std::optional(*named);
}

RunningApplication applicationBehind(const AccessibleElement &window) {
    const AccessibleElement program{window.bus, window.program, "/org/a11y/atspi/accessible/root"};
    const qint64 processId = program.processId();
    const QString command = QFileInfo(QString("/proc/%1/exe").arg(processId)).symLinkTarget().section('/', -1);
    const QString told = program.name(), name = told.isEmpty() ? command : told;
    if (const auto entry = entryOf({name, command}, window.name()))
        return {entry->name, entry->identifier, entry->categories, processId, true, {}, true};
    return {.name = name, .identifier = name, .processId = processId, .hasVisibleWindow = true};
}

} // namespace

WaylandRunningApplications::WaylandRunningApplications() : front("front", changes, [this] { return read(); }) {
    front.refresh();
}

std::optional<RunningApplication> WaylandRunningApplications::frontmost() const {
    const auto ofX11 = X11RunningApplications::frontmost();
    return ofX11 ? ofX11 : front.get();
}

void WaylandRunningApplications::activatePrevious() {
    if (const auto own = X11RunningApplications::frontmost())
        hide(*own);
}

void WaylandRunningApplications::activeChanged(const QDBusMessage &event) {
    front.refreshAfter(
        [this, isActive = event.arguments().value(1).toInt() == 1, program = event.service(), path = event.path()] {
            const auto isIt = [&](const ActiveWindow &window) {
                return window.element.program == program && window.element.path == path;
            };
            if (!isActive)
                active.removeIf(isIt);
            else if (std::ranges::none_of(active, isIt))
                active += ActiveWindow{{bus, program, path}};
        });
    QTimer::singleShot(secondLook, this, [this] { front.refresh(); });
}

void WaylandRunningApplications::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (now.isEmpty())
        front.refreshAfter([this, program] {
            active.removeIf([&](const ActiveWindow &window) { return window.element.program == program; });
        });
}

std::optional<RunningApplication> WaylandRunningApplications::read() {
    if (!bus.isConnected())
        connectToBus();
    if (active.isEmpty())
        return std::nullopt;
    auto &[window, application] = active.last();
    if (!application.hasEntry)
        application = applicationBehind(window);
    return application;
}

void WaylandRunningApplications::connectToBus() {
    // Qt's programs tell of the state only along with the others.
    bus = AccessibleElement::connectToBus("velmora-front",
                                          {"object:state-changed:active", "window:activate", "window:deactivate"});
    bus.connect({}, {}, "org.a11y.atspi.Event.Object", "StateChanged", {"active"}, {}, this,
                SLOT(activeChanged(QDBusMessage)));
    bus.connect(dbus, {}, dbus, "NameOwnerChanged", this, SLOT(ownerChanged(QString, QString, QString)));
    active.clear();
    for (const AccessibleElement &program : AccessibleElement::programs(bus)) {
        if (const auto window = program.findActiveWindow())
            active += ActiveWindow{*window};
    }
}
