#include "Platform/Windows/AccessibleTextFocus.h"

#include "Platform/DBus.h"

#include <QDBusArgument>
#include <QDBusVariant>

namespace {

const QString busName = "velmora-accessibility";
const QString accessible = "org.a11y.atspi.Accessible";
const QString events = "org.a11y.atspi.Event.Object";
const QString registry = "org.a11y.atspi.Registry";
const QString dbus = "org.freedesktop.DBus";

// By their numbers on the bus: combo box, password text, terminal, text, entry.
constexpr uint textRoles[] = {11, 40, 60, 61, 79};
constexpr uint editable = 1 << 7; // among the first 32 states

} // namespace

std::unique_ptr<TextFocus> TextFocus::create(Clock &clock, Queue &main) {
    return std::make_unique<AccessibleTextFocus>(clock, main);
}

AccessibleTextFocus::AccessibleTextFocus(Clock &clock, Queue &main)
    : clock(clock), main(main), writing("focus", changes, [this] { return read(); }) {
    writing.refresh();
}

AccessibleTextFocus::~AccessibleTextFocus() { QDBusConnection::disconnectFromBus(busName); }

void AccessibleTextFocus::focusChanged(const QDBusMessage &event) {
    QString &element = focused[event.service()];
    const bool hasGot = event.arguments().value(1).toInt() == 1;
    if (!hasGot && element != event.path())
        return; // another one has got it already
    element = hasGot ? event.path() : QString();
    lookAt(event.service(), element);
}

void AccessibleTextFocus::ownerChanged(const QString &program, const QString &, const QString &now) {
    if (now.isEmpty() && focused.remove(program))
        lookAt(program, {});
}

// One that has just started tells of its focus some time before it can answer for it.
void AccessibleTextFocus::programsChanged() {
    secondLook = clock.after(100ms, main, [this] {
        for (const auto &[program, element] : focused.asKeyValueRange())
            lookAt(program, element);
    });
}

void AccessibleTextFocus::lookAt(const QString &program, const QString &element) {
    {
        const std::lock_guard lock(mutex);
        changed.insert(program, element);
    }
    writing.refresh();
}

QSet<qint64> AccessibleTextFocus::read() {
    if (!bus.isConnected())
        connectToBus();
    QHash<QString, QString> elements;
    {
        const std::lock_guard lock(mutex);
        elements.swap(changed);
    }
    for (const auto &[program, element] : elements.asKeyValueRange()) {
        if (element.isEmpty() || !takesText(program, element))
            processes.remove(program);
        else
            processes.insert(program,
                             DBus::ask(bus, dbus, "/", dbus, "GetConnectionUnixProcessID", {program}).toLongLong());
    }
    return QSet<qint64>(processes.begin(), processes.end());
}

void AccessibleTextFocus::connectToBus() {
    // Programs only speak on the bus while somebody is known to listen.
    const auto session = QDBusConnection::sessionBus();
    DBus::ask(session, "org.a11y.Bus", "/org/a11y/bus", DBus::properties, "Set",
              {"org.a11y.Status", "IsEnabled", QVariant::fromValue(QDBusVariant(true))});
    const QString address =
        DBus::ask(session, "org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress").toString();

    bus = QDBusConnection::connectToBus(address, busName);
    bus.connect({}, {}, events, "StateChanged", {"focused"}, {}, this, SLOT(focusChanged(QDBusMessage)));
    bus.connect(dbus, {}, dbus, "NameOwnerChanged", this, SLOT(ownerChanged(QString, QString, QString)));
    bus.connect(registry, "/org/a11y/atspi/accessible/root", events, "ChildrenChanged", this, SLOT(programsChanged()));
    DBus::ask(bus, registry, "/org/a11y/atspi/registry", registry, "RegisterEvent",
              {"object:state-changed:focused", QStringList(), QString()});
}

// Whether an element is a text input, or part of one.
bool AccessibleTextFocus::takesText(QString program, QString element) const {
    const auto ask = [&](const QString &interface, const QString &method, const QVariantList &arguments = {}) {
        return DBus::ask(bus, program, element, interface, method, arguments);
    };
    for (int level = 0; level < 6; ++level) {
        const QVariant role = ask(accessible, "GetRole");
        if (!role.isValid())
            return false;
        const auto states = qdbus_cast<QList<uint>>(ask(accessible, "GetState"));
        if (std::find(std::begin(textRoles), std::end(textRoles), role.toUInt()) != std::end(textRoles) ||
            states.value(0) & editable)
            return true;

        const QVariant parent = ask(DBus::properties, "Get", {accessible, "Parent"}).value<QDBusVariant>().variant();
        if (!parent.canConvert<QDBusArgument>())
            return false;
        const auto reference = parent.value<QDBusArgument>();
        QDBusObjectPath path;
        reference.beginStructure();
        reference >> program >> path;
        reference.endStructure();
        element = path.path();
    }
    return false;
}
