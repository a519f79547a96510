#include "Platform/Windows/WaylandRunningApplications.h"

#include "Platform/Programs/InstalledApplications.h"

#include <QFileInfo>

namespace {

const QString dbus = "org.freedesktop.DBus";

RunningApplication applicationBehind(const AccessibleElement &program) {
    const qint64 processId = program.processId();
    const QString name = program.name(), command = QFileInfo(QString("/proc/%1/exe").arg(processId)).symLinkTarget();
    const QList<InstalledApplication> installed = installedApplications();
    for (const QString &known : {name, QFileInfo(command).fileName()}) {
        if (const auto entry = applicationOfClass(known, installed))
            return {entry->name, entry->identifier, entry->categories, processId, true, {}, true};
    }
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

void WaylandRunningApplications::activeChanged(const QDBusMessage &event) {
    front.refreshAfter(
        [this, isActive = event.arguments().value(1).toInt() == 1, program = event.service(), path = event.path()] {
            const auto isIt = [&](const AccessibleElement &window) {
                return window.program == program && window.path == path;
            };
            if (!isActive)
                active.removeIf(isIt);
            else if (std::ranges::none_of(active, isIt))
                active += {bus, program, path};
        });
}

void WaylandRunningApplications::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (now.isEmpty())
        front.refreshAfter([this, program] {
            active.removeIf([&](const AccessibleElement &window) { return window.program == program; });
            programs.remove(program);
        });
}

std::optional<RunningApplication> WaylandRunningApplications::read() {
    if (!bus.isConnected())
        connectToBus();
    if (active.isEmpty())
        return std::nullopt;
    const QString program = active.constLast().program;
    if (!programs.contains(program))
        programs.insert(program, applicationBehind({bus, program, "/org/a11y/atspi/accessible/root"}));
    return programs[program];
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
            active += *window;
    }
}
